#include "reports/CBerichtstext.h"

#include "accounts/Kontoverweis.h"
#include "bookings/Hauptbuch.h"
#include "expr/Betragsformel.h"
#include "output/CBericht.h"
#include "project/CProjekt.h"
#include "resources/menus.h"
#include "tree/Changes.h"
#include "util/Split.h"

namespace {

constexpr int LongestLine = 32000;

std::vector<CString> GetLines(CString text) {
    text.Remove('\r');
    return SplitLines(text, LongestLine);
}

class Textkontext : public Formelkontext {
public:
    Textkontext(const CBerichtstext& text, CBericht_erstellen& request) : m_text(text), m_request(request) {}
    // A text has no amount, and nothing above or below it has.
    double GetWert(const CString&) override { return 0; }
    double GetSaldo(const CString& account, bool carriedIn) override {
        m_request.AltGelesen |= carriedIn;
        auto document = m_text.GetDocument();
        if (document && !document->FindByName<CKonto>(m_text, account))
            m_request.FehlendeKonten.insert(account.Trimmed());
        return GetFormelsaldo(m_text, account, carriedIn);
    }

private:
    const CBerichtstext& m_text;
    CBericht_erstellen& m_request;
};

}  // namespace

// clang-format off
const EntryType CBerichtstext::Type = Describe<CBerichtstext>("Berichtstext")
    .field("Text", &CBerichtstext::Text)
    .children("Berichteintrag", &CBerichtstext::Berichteintraege).oldTags(CBerichtelement::OldTags)
        .takes<CKontoauswertung>().takes<CKonto_Summe>()
    .record(1, "Text")
    .record(2, "Text, Berichteintrag, Berichteintrag:rest")
    .record(3, "Text, Berichteintrag")
    .onSpider(&CBerichtstext::AddToReport)
    .onSpider(&CBerichtstext::BenenneKontenUm)
    .menu(Menu::Berichtstext);
// clang-format on

CString CBerichtstext::GetCaption() const { return GetLines(Text).front(); }

CString CBerichtstext::FillPlaceholders(const CString& text) const {
    auto project = FindParent<CProjekt>();
    return project ? project->ReplaceProjektPlatzhalter(text) : text;
}

struct CBerichtstext::Formel {
    CString Typed, Filled;  // without and with the values of its placeholders
    bool IsAligned;
};

CString CBerichtstext::ReplaceFormulas(const CString& text,
                                       const std::function<CString(const Formel&)>& replace) const {
    CString result;
    size_t done = 0, close;
    for (size_t open = text.find('$'); open != CString::npos && (close = text.find('$', open + 1)) != CString::npos;) {
        const CString typed = text.substr(open + 1, close - open - 1), filled = FillPlaceholders(typed);
        // A currency that a placeholder brings in may be a "$" itself.
        const auto kind = filled.find_first_of("$\r\n") == CString::npos ? LiesTextformel(filled) : Textformel::Keine;
        if (kind == Textformel::Keine) {
            open = close;
            continue;
        }
        result += text.substr(done, open - done) + replace({typed, filled, kind == Textformel::Ausgerichtet});
        done = close + 1;
        open = text.find('$', done);
    }
    return result + text.substr(done);
}

bool CBerichtstext::AddToReport(CBericht_erstellen& request) {
    auto& bericht = request.Bericht;
    bool isHeading = true;
    for (auto& typed : GetLines(Text)) {
        bool isAligned = false;
        const CString computed = ReplaceFormulas(typed, [&](const Formel& formula) {
            Textkontext context(*this, request);
            isAligned |= formula.IsAligned;
            return FormatiereFormel(formula.Filled, context).value_or("$" + formula.Typed + "$");
        });
        for (auto& line : GetLines(FillPlaceholders(computed)))
            (std::exchange(isHeading, false) ? bericht.AddUeberschrift2(line) : bericht.AddText(line)).IsAligned =
                isAligned;
    }
    bericht.AddText({});
    CBericht_erstellen own{{}, bericht};
    CBerichtelement::AddTabelle(*this, Berichteintraege, own);
    return false;
}

void CBerichtstext::BenenneKontenUm(CspUmbenannt& renamed) {
    if (renamed.Kind != &CKonto::Type) return;
    const CString followed = ReplaceFormulas(Text, [&](const Formel& formula) {
        return CString("$" + GetUmbenannteFormel(*this, formula.Typed, renamed) + "$");
    });
    ChangeEntry(
        *this, [&] { Text = followed; }, ByCode);
}
