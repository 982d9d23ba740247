#include "templates/Musterbuchung.h"

#include <QTemporaryDir>

#include "bookings/Messages.h"
#include "bookings/Nachrichten.h"
#include "groups/CBuchungsstapel.h"
#include "groups/COrdner_Buchungsstapel.h"
#include "platform/Clock.h"
#include "platform/Exceptions.h"
#include "resources/menus.h"
#include "templates/Musterprojekt.h"
#include "util/Dates.h"
#include "util/Options.h"

namespace {

class Musterbuchung : public Musterprojekt {
protected:
    // The booking that is selected afterwards.
    CBuchung& Use(const CMuster& muster, CTreeEntry& selected) {
        MusterEinfuegen(muster, &selected);
        if (!GetSelected<CBuchung>()) throw std::logic_error("no booking is selected");
        return *GetSelected<CBuchung>();
    }
    static CString Describe(const CBuchung& b) {
        CString text = b.GetBuchungstext() + " #" + std::to_string(b.ID) + " " + b.GetBelegnummer();
        for (auto& below : b.Unterbuchungen) text += " (" + Describe(below) + ")";
        return text;
    }
    void StartBatch() {
        if (Projekt.Ordner_Buchungsstapel.IsEmpty()) InsertNew<COrdner_Buchungsstapel>(Projekt);
        auto batch = std::make_unique<CBuchungsstapel>();
        batch->ID = Projekt.GetAktuelleBuchungsstapelId() + 1;
        InsertChild(Projekt.Ordner_Buchungsstapel[0], std::move(batch));
    }

    CMuster& Papier = AddMuster(Ordner, "Papier", 119, "4970", "1710");
};

}  // namespace

TEST_F(Musterbuchung, AGroupMakesTheBookingWithAllBelowIt) {
    StartBatch();
    AddBuchung(Kasse, {2024, 4, 2}, "1", "", "");
    Papier.Konten[SollSplit].Ref.SetText("1410"), Papier.Split[Soll] = 19;
    Papier.Datum_ubernehmen = Papier.Buchungstext_ubernehmen = Papier.Belegnummer_ubernehmen = true;
    Papier.Belegnummer = "Notiz", Papier.Belegnummer_vergeben = CMuster::NaechsteNummer;
    Papier.ist_offener_Posten = true;
    auto& first = AddMuster(Papier, "Porto", 10.7, "4240", "1790");
    first.Belegnummer_vergeben = CMuster::LetzteNummer;
    auto& deep = AddMuster(first, "Marke", 0, "8110", "1790");
    deep.Formel = true, deep.SBetrag = "$*2", deep.Belegnummer_vergeben = CMuster::NaechsteNummer;
    auto& second = AddMuster(Papier, "eigener Text");
    second.Buchungstext_ubernehmen = true, second.Belegnummer = "Notiz";
    Papier.Klassifizierungen = first.Klassifizierungen = {{"Bereich", "Jugend"}};
    AddUmbuchung(Papier, 19, "9100", "1420").Bezeichnung = "A";
    AddUmbuchung(Papier, 0, "9100", "1420").Bezeichnung = "B";
    AddUmbuchung(first, 7, "9100", "1420");
    EXPECT_EQ(Salden(Konto("9100")), "0, 0, 0") << "below a template they post nothing";
    EXPECT_EQ(GetBuch().GetBuchungsanzahl(Konto("9100")), 0);
    Projekt.Buchungs_ID = 20, Projekt.nachste_Belegnummer = 40;

    auto& booking = Use(Papier, Kasse.Buchungen[0]);
    EXPECT_EQ(&booking, &Kasse.Buchungen[0]);
    EXPECT_EQ(Describe(booking), "Papier #23 41 (Porto #21 41 (Marke #20 42)) (Papier #22 )");
    EXPECT_FALSE(booking.ubernehmen || booking.Buchungstext_ubernehmen || booking.Belegnummer_ubernehmen);
    EXPECT_TRUE(booking.ist_offener_Posten);
    EXPECT_EQ(booking.Konten[Soll].Ref.GetText(), "4970 Bankgebühren");
    EXPECT_EQ(booking.AbhaengigeBuchungen[0].GetCaption() + booking.AbhaengigeBuchungen[1].GetCaption(), "BA");
    EXPECT_EQ(booking.Unterbuchungen[0].GetProperty("Bereich").Trimmed(), "Jugend");
    EXPECT_FALSE(g_Session.g_bSubordinateBooking);
    auto movement = [&](const char* konto) { return GetBuch().GetSalden(Konto(konto)).Bewegung.GetSaldo(); };
    for (auto [konto, cents] :
         {std::pair("4970", 10000), {"1410", 1900}, {"1710", -11900}, {"4240", 1070}, {"8110", 2140}, {"9100", 1970}})
        EXPECT_EQ(movement(konto), cents) << konto;

    // The bookings below follow the date of the upper one, and are locked with its batch.
    Change(booking, [&] { booking.Datum = {2024, 4, 9}; });
    StartBatch();
    ForEach<CBuchung>(booking, [&](CBuchung& below) {
        EXPECT_EQ(below.GetDatum(), booking.Datum);
        EXPECT_EQ(below.Buchungsstapel, booking.Buchungsstapel);
        EXPECT_FALSE(below.CanChange());
    });
    EXPECT_TRUE(User.Said.empty());
}

TEST_F(Musterbuchung, ItsDateIsTheNewestOfTheGroup) {
    const ManualClock clock({2025, 6, 1, 12, 30, 0});
    g_Session.g_Buchungsdatum = {2020, 1, 1};
    EXPECT_EQ(Use(Papier, AddGruppe(GetBuchungen(), "leer")).Datum, COleDateTime(2025, 6, 1));

    AddBuchung(Kasse, {2024, 3, 1}, "1", "", "");
    auto& open = AddBuchung(AddGruppe(Kasse, "Mai"), {2024, 4, 1}, "1", "", "");
    Commit = [&] { Change(open, [&] { open.Datum = {2024, 5, 7, 15, 0, 0}; }); };
    EXPECT_EQ(Use(Papier, Kasse).Datum, COleDateTime(2024, 5, 7));
    EXPECT_EQ(g_Session.g_Buchungsdatum, COleDateTime(2024, 5, 7));

    Change(Kasse, [&] { Kasse.auswerten = false; });
    EXPECT_EQ(Use(Papier, Kasse).Datum, COleDateTime(2025, 6, 1));
}

TEST_F(Musterbuchung, BalancesAreReadAfterTheCommitAndBeforeTheBooking) {
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    auto& open = AddBuchung(Kasse, {2024, 4, 1}, "0", "1200", "8110");
    Commit = [&] { Change(open, [&] { open.Betrag_als_Zahl = 10.05; }); };
    auto fromBalance = [&](CTreeEntry& parent, const char* konto, bool negativ) -> CMuster& {
        auto& muster = AddMuster(parent, "Abschluss", 5, "1200", "9100");
        muster.Betrag_aus_Kontosaldo_bestimmen = true, muster.negativ = negativ;
        muster.Kontensaldo.Ref.SetText(konto);
        return muster;
    };
    auto& top = fromBalance(Ordner, "1200", true);
    fromBalance(top, "1200", false);
    fromBalance(top, "fehlt", true);
    auto& booking = Use(top, open);
    // 240 + 10.05 - 350 - 100, without the 1,000 from before the period.
    EXPECT_EQ(booking.GetBetrag(), 199.95);
    EXPECT_EQ(booking.Unterbuchungen[0].GetBetrag(), -199.95);
    EXPECT_EQ(booking.Unterbuchungen[1].GetBetrag(), 5);
}

TEST_F(Musterbuchung, InTheSubordinateModeTheTopmostBookingTakesThem) {
    AddBuchung(Kasse, {2024, 4, 2}, "1", "", "");
    auto& head = AddMuster(Ordner, "Kopf");
    head.folgende_Buchungen_sind_untergeordnete_Buchungen = true;
    Papier.Klassifizierungen = {{"Bereich", "Jugend"}};
    AddUmbuchung(Papier, 19, "9100", "1420");
    auto& top = Use(head, Kasse);
    SetDatumsbereich({2024, 1, 1}, {2024, 12, 31});
    auto& old = AddBuchung(top, {2023, 1, 1}, "1", "", "");

    auto& first = Use(Papier, top);
    auto& second = Use(Papier, first.AbhaengigeBuchungen[0]);
    ASSERT_EQ(top.Unterbuchungen.GetCount(), 3u);
    EXPECT_EQ(std::pair(&top.Unterbuchungen[1], &top.Unterbuchungen[2]), std::pair(&first, &second));
    EXPECT_TRUE(second.Klassifizierungen.empty());
    for (auto below : {&first, &second}) EXPECT_EQ(below->GetDatum(), COleDateTime(2024, 4, 2));
    EXPECT_EQ(old.GetDatum(), COleDateTime(2023, 1, 1)) << "a part payment has a day of its own";
    EXPECT_EQ(Salden(Konto("9100")), "0, 38, 0");

    second.OnSelected();
    EXPECT_EQ(Use(Papier, second).GetParent(), &Kasse);
}

TEST_F(Musterbuchung, ARefusalMakesNothingAndUsesNoNumber) {
    Papier.Belegnummer_vergeben = CMuster::NaechsteNummer;
    auto& earlier = AddBuchung(Kasse, {2024, 4, 2}, "1", "", "");
    StartBatch();
    auto& accepted = AddBuchung(Kasse, {2024, 4, 2}, "1", "", "");
    Change(accepted, [&] { accepted.angenommen = true; });
    auto& open = AddBuchung(Kasse, {2024, 4, 2}, "1", "", "");
    auto& year = AddGruppe(GetBuchungen(), "2023");
    auto& inFixed = AddGruppe(year, "Bank");
    Change(year, [&] { year.fixiert = true; });

    const char *select = "Select a accounting directory.", *closed = "The account is already accepted.";
    const struct {
        CTreeEntry* Selected;
        bool Mode;
        const char* Said;  // none: the form refuses
    } cases[] = {{&inFixed, false, "Booking directory is already fixed"},
                 {&accepted, true, closed},
                 {&earlier, true, closed},
                 {&GetBuchungen(), false, select},
                 {&GetBuchungen().Buchungen[0], false, select},
                 {&Papier, true, select},
                 {nullptr, false, select},
                 {&open, false, nullptr},
                 {&open, true, nullptr}};
    for (auto& c : cases) {
        const auto changes = Document.GetChangeCount();
        User.Said.clear();
        g_Session.g_bSubordinateBooking = c.Mode;
        Refuses = !c.Said;
        MusterEinfuegen(Papier, c.Selected);
        EXPECT_EQ(User.Said, c.Said ? std::vector<CString>{c.Said} : std::vector<CString>()) << &c - cases;
        EXPECT_EQ(Document.GetChangeCount(), changes) << &c - cases;
    }
    EXPECT_EQ(Projekt.nachste_Belegnummer, 1);
    EXPECT_EQ(Projekt.Buchungs_ID, open.ID + 1);
}

TEST_F(Musterbuchung, TheVoucherOnDisplayIsAskedAboutOnceAtMost) {
    const Messages viewerInSight;
    const QTemporaryDir folder;
    const ScopedValue<COptions> options(g_Options, g_Options);
    g_Options.Belegverzeichnis = CString(folder.path().toStdString() + "/");
    g_Session.g_strLastBeleg = folder.path().toStdString() + "/B_0042.jpg";
    ASSERT_TRUE(CFilename(g_Session.g_strLastBeleg).WriteText("x"));
    Kasse.Belegnummer_aus_Belegdateinamen_ubernehmen = true;
    AddMuster(AddMuster(Papier, "Porto"), "Marke");
    User.Answers = {UserInterface::Answer::Yes, UserInterface::Answer::No};
    for (auto [questions, voucher] : {std::pair(0u, "B_0042.jpg 42"), {1u, "B_0042.jpg 42"}, {2u, " "}}) {
        auto& top = Use(Papier, Kasse);
        EXPECT_EQ(User.Said.size(), questions);
        for (auto b : {&top, &top.Unterbuchungen[0].Unterbuchungen[0]})
            EXPECT_EQ(b->Dokument + " " + b->Belegnummer, voucher);
    }
}

TEST_F(Musterbuchung, ABookingMadeIntoATemplatePostsTheSameAgain) {
    auto& booking = AddBuchung(Kasse, {2024, 4, 2}, "107.13", "4970", "1710");
    Change(booking, [&] {
        booking.Buchungstext = "Gebühr", booking.Belegnummer = "7";
        booking.SetKonto(SollSplit, "1410"), booking.Split[Soll] = 7.125;
        booking.Klassifizierungen = {{"Bereich", "Jugend"}};
    });
    auto& below = AddBuchung(booking, {2024, 4, 2}, "$*2+{4210}", "4240", "1710");
    Change(below, [&] { below.Buchungstext_ubernehmen = true; });
    AddUmbuchung(below, 19, "9100", "4240");
    auto movements = [](CTreeDocument& document, int64_t divisor) {
        std::vector<int64_t> cents;
        for (auto name : {"4975", "1410", "1710", "4240", "9100"}) {
            auto& konto = *document.FindByName<CKonto>(document.GetRootEntry(), name);
            cents.push_back(Hauptbuch::Get(document).GetSalden(konto).Bewegung.GetSaldo() / divisor);
        }
        return cents;
    };

    ASSERT_TRUE(booking.OnCommand(Cmd::BookingAsTemplate));
    auto& muster = Ordner.Muster[0];
    EXPECT_EQ(GetSelected<CMuster>(), &muster);
    EXPECT_EQ(muster.Bezeichnung + muster.Untermuster[0].Buchungstext + muster.Belegnummer, "GebührGebühr");
    for (auto [old, now] : {std::pair("4970", "4975"), {"4210", "4215"}}) {
        auto& konto = Konto(old);
        Change(konto, [&] { konto.ID = now; });
    }
    EXPECT_EQ(muster.Untermuster[0].SBetrag, "$*2+{4215}");
    const std::vector<int64_t> once = {10000, 713, -67139, 47417, 9009};
    EXPECT_EQ(movements(Document, 1), once);

    const QTemporaryDir folder;
    for (auto name : {"/a.pek", "/a.xpek"}) {
        const CString path = folder.path().toStdString() + name;
        CTreeDocument opened;
        ASSERT_TRUE(Document.SaveCopy(path) && opened.ReadAsTemplate(path));
        auto& project = opened.GetRoot<CProjekt>();
        auto& group = project.Ordner_Buchungen[0].Buchungsgruppen[0];
        MusterEinfuegen(project.Ordner_Muster[0].Muster[0], &group);
        EXPECT_EQ(movements(opened, 2), once) << name;
        EXPECT_EQ(group.Buchungen[0].Split[Soll], 7.125);
        EXPECT_EQ(group.Buchungen[0].GetProperty("Bereich").Trimmed(), "Jugend");
    }
    Use(muster, booking);
    EXPECT_EQ(movements(Document, 2), once);
}

TEST_F(Musterbuchung, NoFieldOfABookingIsForgotten) {
    CString empty, lost;
    for (auto& field : CBuchung::Type.GetFields()) {
        CBuchung booking;
        if (!booking.CTreeEntry::SetProperty(field.Name, "1")) continue;
        if (IstUnausgefullt(booking)) empty += field.Name + ", ";
        auto same = CMuster::Type.FindFileName(field.FileName);
        if (same && CreateMuster(booking)->GetProperty(same->Name) != booking.GetProperty(field.Name))
            lost += field.Name + ", ";
    }
    EXPECT_EQ(empty,
              "ID, Datum, übernehmen, Buchungstext_ubernehmen, Belegnummer_ubernehmen, Formel, SBetrag, "
              "ist offener Posten, Dokument, überprüft am, angenommen am, Buchungsstapel, erfasst am, Info, ")
        << "these come by themselves, or say nothing alone";
    EXPECT_EQ(lost, "Buchungstext_ubernehmen, Belegnummer, Kommentar, ") << "a template has its own";
}
