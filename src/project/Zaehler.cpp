#include "project/Zaehler.h"

#include "bookings/Anfragen.h"
#include "bookings/COrdner_Buchungen.h"
#include "project/CProjekt.h"
#include "tree/Changes.h"

namespace {

// Counters stop here.
constexpr int LastNumber = std::numeric_limits<int>::max();
int Behind(int number) { return number < LastNumber ? number + 1 : LastNumber; }

// Where a counter that has run out goes on: at the longest run of numbers that no booking carries.
int FindFreeNumbers(CProjekt& project, int CBuchung::*number) {
    std::vector<int> taken{0, LastNumber};
    ForEach<CBuchung>(project, [&](CBuchung& booking) { taken.push_back(std::max(booking.*number, 0)); });
    std::ranges::sort(taken);
    size_t widest = 0;
    for (size_t i = 1; i + 1 < taken.size(); ++i)
        if (taken[i + 1] - taken[i] > taken[widest + 1] - taken[widest]) widest = i;
    return taken[widest] + 1;
}

int* GetCounter(CProjekt& p, const CString& name) {
    return name == "Buchungs ID" ? &p.Buchungs_ID : name == "Buchungsstapel ID" ? &p.Buchungsstapel_ID : nullptr;
}

void DrawId(CProjekt& p, CGetnextID& m) {
    auto counter = GetCounter(p, m.Name);
    if (!counter) return;
    auto number = counter == &p.Buchungs_ID ? &CBuchung::ID : &CBuchung::Buchungsstapel;
    m.ID = *counter < LastNumber ? std::max(*counter, 1) : FindFreeNumbers(p, number);
    ChangeCounter(p, *counter, m.ID + 1);
}

// clang-format off
const auto g_project = Extend<CProjekt>()
    .onToTop(DrawId)
    .onToTop([](CProjekt& p, CttIDVergeben& m) {
        if (auto counter = GetCounter(p, m.Name); counter && *counter <= m.ID) ChangeCounter(p, *counter, Behind(m.ID));
    })
    .onToTop([](CProjekt& p, CResetBuchungsID& m) {
        if (p.Buchungs_ID == Behind(m.ID)) ChangeCounter(p, p.Buchungs_ID, m.ID);
    })
    .onToTop([](CProjekt& p, CttNextBuchungsnummer& m) {
        m.Belegnummer = Behind(p.nachste_Belegnummer);
        ChangeCounter(p, p.nachste_Belegnummer, m.Belegnummer);
    })
    .onToTop([](CProjekt& p, CttCurrentBuchungsnummer& m) { m.Belegnummer = p.nachste_Belegnummer; });
// clang-format on

}  // namespace

void NumberBookings(CProjekt& project) {
    const int batch = Ask<Ctt_current_Buchungsstapel>(project).Buchungsstapel;
    int& counter = project.Buchungs_ID;
    std::vector<CBuchung*> without;
    for (auto& folder : project.Ordner_Buchungen)
        ForEach<CBuchung>(folder, [&](CBuchung& booking) {
            if (booking.Buchungsstapel == -1) booking.Buchungsstapel = batch;
            booking.ErkenneKlassifizierungen();
            if (booking.ID == 0) without.push_back(&booking);
            if (booking.ID >= counter && booking.ID > 0) counter = Behind(booking.ID);
        });
    if (without.empty()) return;
    const int count = static_cast<int>(without.size());
    if (counter >= LastNumber - count) counter = FindFreeNumbers(project, &CBuchung::ID);
    // The first one gets the highest number.
    int next = counter + count;
    counter = next + 1;
    for (auto booking : without) booking->ID = next--;
}
