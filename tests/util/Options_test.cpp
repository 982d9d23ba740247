#include "util/Options.h"

#include "OwnSettings.h"

namespace {

struct OptionsTest : testing::Test {
    OwnSettings Store;
};

TEST_F(OptionsTest, StoredForms) {
    COptions options;
    options.Sprache = 1;
    options.Monatssaldo = true;
    options.Gesamtsaldo = false;
    options.Belegverzeichnis = "/belege/";
    options.Save();
    EXPECT_EQ(Store.GetInt("COptions", "Sprache"), 1);
    EXPECT_EQ(Store.GetText("COptions", "Monatssaldo"), "Y");
    EXPECT_EQ(Store.GetText("COptions", "linker_Rand_cm"), "2.0000000000");

    COptions loaded;
    loaded.Load();
    EXPECT_EQ(loaded.Sprache, 1);
    EXPECT_TRUE(loaded.Monatssaldo);
    EXPECT_FALSE(loaded.Gesamtsaldo);
    EXPECT_EQ(loaded.Belegverzeichnis, "/belege/");
    EXPECT_EQ(loaded.Verzogerungszeit, 0.3);
}

TEST_F(OptionsTest, MissingAndOddValues) {
    for (const char* on : {"n", "yes", ""}) {
        Store.Set("COptions", "Monatssaldo", CString(on));
        COptions options;
        options.Load();
        EXPECT_TRUE(options.Monatssaldo) << on;
    }
    Store.Set("COptions", "linker_Rand_cm", CString("1,5"));
    Store.Set("COptions", "linker_Rand_fur_die_Bereichsangabe", 3);
    Store.Set("COptions", "Verzogerungszeit", CString("long"));
    COptions options;
    options.Schriftgrose_Tabellenbereich = 99;
    options.Load();
    EXPECT_EQ(options.linker_Rand_cm, 1.5);
    EXPECT_EQ(options.linker_Rand_fur_die_Bereichsangabe, 2);
    EXPECT_EQ(options.Verzogerungszeit, 0.3);
    EXPECT_EQ(options.Schriftgrose_Tabellenbereich, 10);
    EXPECT_EQ(options.Mogliche_Dateierweiterungen_der_Belege, ".tif .jpg .pdf");
}

}  // namespace
