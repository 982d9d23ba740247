#include "reports/CBerichtstext.h"

#include <ranges>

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
    return SplitQuoted(text, '\n', LongestLine);
}

// The function gets what stands between two "$". Its answer takes the place of both too; without one, all stays.
CString ReplaceFormulas(const CString& text, const std::function<std::optional<CString>(const CString&)>& replace) {
    CString result;
    size_t done = 0;
    for (size_t open, close;
         (open = text.find('$', done)) != CString::npos && (close = text.find('$', open + 1)) != CString::npos;
         done = close + 1) {
        result += text.substr(done, open - done);
        result += replace(text.substr(open + 1, close - open - 1)).value_or(text.substr(open, close + 1 - open));
    }
    return result + text.substr(done);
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

bool CBerichtstext::AddToReport(CBericht_erstellen& request) {
    auto project = FindParent<CProjekt>();
    const auto lines = GetLines(
        ReplaceFormulas(project ? project->ReplaceProjektPlatzhalter(Text) : Text, [&](const CString& formula) {
            Textkontext context(*this, request);
            return FormatiereFormel(formula, context);
        }));
    auto& bericht = request.Bericht;
    bericht.AddUeberschrift2(lines.front());
    for (auto& line : lines | std::views::drop(1)) bericht.AddText(line);
    bericht.AddText({});
    CBericht_erstellen own{{}, bericht};
    CBerichtelement::AddTabelle(*this, Berichteintraege, own);
    return false;
}

void CBerichtstext::BenenneKontenUm(CspUmbenannt& renamed) {
    if (renamed.Kind != &CKonto::Type) return;
    const CString followed = ReplaceFormulas(Text, [&](const CString& formula) {
        return CString("$" + GetUmbenannteFormel(*this, formula, renamed) + "$");
    });
    ChangeEntry(
        *this, [&] { Text = followed; }, ByCode);
}
