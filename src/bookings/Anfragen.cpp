#include "bookings/Anfragen.h"

#include "groups/CBuchungsgruppe.h"
#include "project/CProjekt.h"
#include "util/Options.h"
#include "util/Paths.h"

namespace {

// clang-format off
const auto g_group = Extend<CBuchungsgruppe>()
    .onToTop([](CBuchungsgruppe& g, CttBelegunterverzeichnis& m) {
        m.Verzeichnis = BuildFilename(g.Beleg_Unterverzeichnis, m.Verzeichnis);
        if (!m.Buchungsgruppe) m.Buchungsgruppe = &g;
    })
    .onToTop([](CBuchungsgruppe& g, CttUebernehmeBelegnummerAusDokumentdateiname& m) {
        m.Ubernehmen = g.Belegnummer_aus_Belegdateinamen_ubernehmen;
        return true;
    })
    .onToTop([](CBuchungsgruppe& g, CGetNextFilename& m) {
        m.Dateiname = g.GetNextFilename();
        return true;
    })
    .onToTop([](CBuchungsgruppe& g, CttBuchungsordnerString& m) {
        m.Text = m.Text.empty() ? g.Bezeichnung : g.Bezeichnung + "/" + m.Text;
    });

const auto g_project = Extend<CProjekt>()
    .onToTop([](CProjekt& p, Ctt_current_Buchungsstapel& m) { m.Buchungsstapel = p.GetAktuelleBuchungsstapelId(); })
    .onToTop([](CProjekt& p, CttBelegunterverzeichnis& m) {
        const CString folder = BuildFilename(g_Options.Belegverzeichnis, p.Beleg_Unterverzeichnis);
        m.Verzeichnis = BuildFilename(folder, m.Verzeichnis);
    });
// clang-format on

}  // namespace
