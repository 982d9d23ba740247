#include "vouchers/Vorschau.h"

#include <gsf/gsf.h>

#include <QTemporaryDir>

#include "bookings/COrdner_Buchungen.h"
#include "groups/CBuchungsgruppe.h"
#include "platform/UserInterface.h"
#include "tree/CTreeDocument.h"
#include "tree/Changes.h"
#include "util/Files.h"
#include "util/Paths.h"

namespace fs = std::filesystem;
using namespace std::literals;

namespace {

// A script stands in for LibreOffice. It notes its calls, puts "PDF of " before the document, and fails on "bad" and on
// a name that is not plain ASCII.
class Belegvorschau : public testing::Test {
protected:
    Belegvorschau() {
        fs::create_directory(Folder / "bin");
        Put("bin/soffice",
            "#!/bin/sh\necho >> \"$(dirname \"$0\")/calls\"\nname=$(basename \"$7\")\n"
            "echo \"$name\" | LC_ALL=C grep -q '[^ -~]' && exit\n"
            "grep -q bad \"$7\" || { printf 'PDF of '; cat \"$7\"; } > \"$6/${name%.*}.pdf\"\n"
            "! grep -q slow \"$7\" || sleep 60\n");
        fs::permissions(Folder / "bin/soffice", fs::perms::owner_all);
        Put("bin/calls", "");
        qputenv("PATH", QByteArray::fromStdString(Folder / "bin:") + m_path);
    }
    ~Belegvorschau() override { qputenv("PATH", m_path); }

    // Writes a file that is a day newer than the one before.
    void Put(const std::string& name, std::string_view bytes) {
        WriteFileSafely(Folder / name, bytes);
        fs::last_write_time(Folder / name, m_time += 24h);
    }
    std::string Shown(const std::string& name) {
        CFilename file = FromRealPath(Folder / name);
        return PreparePreview(file) ? ReadWholeFile(ToRealPath(file)) : "nothing";
    }
    size_t GetCalls() const { return fs::file_size(Folder / "bin/calls"); }

    void PutMail(const std::string& name, std::initializer_list<std::pair<std::string, std::string_view>> streams) {
        GsfOutput* sink = gsf_output_stdio_new((Folder / name).c_str(), nullptr);
        GsfOutfile* mail = gsf_outfile_msole_new(sink);
        for (auto& [property, bytes] : streams) {
            GsfOutput* stream = gsf_outfile_new_child(mail, ("__substg1.0_" + property).c_str(), false);
            gsf_output_write(stream, bytes.size(), reinterpret_cast<const guint8*>(bytes.data()));
            gsf_output_close(stream), g_object_unref(stream);
        }
        gsf_output_close(GSF_OUTPUT(mail)), g_object_unref(mail), g_object_unref(sink);
    }

    const QTemporaryDir Temporary;
    const fs::path Folder = Temporary.path().toStdString();
    ScriptedUser User;

private:
    const QByteArray m_path = qgetenv("PATH");
    fs::file_time_type m_time = fs::file_time_type::clock::now() - 24h * 100;
};

TEST_F(Belegvorschau, AnOfficeFileIsConvertedOnceAndNoOtherFileIsTouched) {
    Put("z.DOCX", "invoice"), Put("z.pdf", "another voucher"), Put("z.txt", "note");
    EXPECT_EQ(Shown("z.DOCX"), "PDF of invoice");
    EXPECT_EQ(Shown("z.DOCX"), "PDF of invoice");
    EXPECT_EQ(GetCalls(), 1u);
    EXPECT_EQ(Shown("z.txt"), "nothing");
    EXPECT_EQ(Shown("z.pdf"), "another voucher");

    Put("z.DOCX", "bad");
    EXPECT_EQ(Shown("z.DOCX"), "nothing") << "the outdated preview is not shown";
    EXPECT_EQ(ReadWholeFile(Folder / "Preview_z.pdf"), "PDF of invoice") << "and stays";
    Put("z.DOCX", "new");
    EXPECT_EQ(Shown("z.DOCX"), "PDF of new");

    Put("z.xls", "sheet");
    fs::last_write_time(Folder / "z.xls", fs::last_write_time(Folder / "z.DOCX"));
    EXPECT_EQ(Shown("z.xls"), "PDF of sheet");
    EXPECT_EQ(Shown("z.DOCX"), "PDF of new");

    Put(ToUtf8("Büro.odt"), "rent");
    EXPECT_EQ(Shown(ToUtf8("Büro.odt")), "PDF of rent");
}

TEST_F(Belegvorschau, WhatCannotBeKeptIsShownAndWhatIsCancelledIsNot) {
    Put("a #1 100%.odt", "letter");
    fs::create_directory(Folder / "Preview_a #1 100%.pdf");
    EXPECT_EQ(Shown("a #1 100%.odt"), "PDF of letter");

    CTreeDocument books;
    auto& booking =
        *InsertNew<CBuchung>(*InsertNew<CBuchungsgruppe>(*InsertNew<COrdner_Buchungen>(books.GetRootEntry())));
    Put("Preview_c.pdf", "another voucher"), Put("c.odt", "offer");
    ChangeEntry(booking, [&] { booking.Dokument = FromRealPath(Folder / "Preview_c.pdf"); });
    EXPECT_EQ(Shown("c.odt"), "PDF of offer");
    EXPECT_EQ(Shown("Preview_c.pdf"), "another voucher");

    Put("b.ods", "slow");
    User.Patience = 0;
    EXPECT_EQ(Shown("b.ods"), "nothing");
    EXPECT_FALSE(fs::exists(Folder / "Preview_b.pdf"));
}

TEST_F(Belegvorschau, AMailBecomesAPageWhoseTextsAreNoMarkup) {
    PutMail("z.msg", {{"0C1A001E", "M\xFCller <m@x>"}, {"0037001F", "\xA9\x03&\0\0\0"sv}, {"1000001E", "<script>"}});
    const std::string page = Shown("z.msg");
    for (auto text : {"From:</th><td>M\xC3\xBCller &lt;m@x&gt;<", "<td>\xCE\xA9&amp;<", "<p>&lt;script&gt;<"})
        EXPECT_NE(page.find(text), page.npos) << page;
    EXPECT_EQ(ReadWholeFile(Folder / "Preview_z.html"), page);

    PutMail("empty.msg", {{"9999001E", "x"}});
    Put("cut.msg", ReadWholeFile(Folder / "z.msg").substr(0, 600));
    Put("text.msg", "");
    for (auto name : {"empty.msg", "cut.msg", "text.msg", "missing.msg"}) EXPECT_EQ(Shown(name), "nothing") << name;
}

}  // namespace
