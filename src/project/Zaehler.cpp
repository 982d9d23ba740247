#include "project/Zaehler.h"

#include "bookings/COrdner_Buchungen.h"
#include "bookings/Nachrichten.h"
#include "groups/CBuchungsstapel.h"
#include "project/CProjekt.h"
#include "tree/Changes.h"

namespace {

// Counters stop here.
constexpr int LastNumber = std::numeric_limits<int>::max();
int Behind(int number) { return number < LastNumber ? number + 1 : LastNumber; }

// What the entries of one kind carry in a field.
template <class T>
std::vector<int> GetNumbers(CProjekt& project, int T::*number, std::vector<int> numbers = {}) {
    ForEach<T>(project, [&](T& entry) { numbers.push_back(std::max(entry.*number, 0)); });
    return numbers;
}

// Where a counter that has run out goes on: at the longest run of numbers that are not taken.
int FindFreeNumbers(std::vector<int> taken) {
    taken.insert(taken.end(), {0, LastNumber});
    std::ranges::sort(taken);
    size_t widest = 0;
    for (size_t i = 1; i + 1 < taken.size(); ++i)
        if (taken[i + 1] - taken[i] > taken[widest + 1] - taken[widest]) widest = i;
    return taken[widest] + 1;
}

int* GetCounter(CProjekt& p, const CString& name) {
    return name == Buchungszaehler ? &p.Buchungs_ID : name == Stapelzaehler ? &p.Buchungsstapel_ID : nullptr;
}

int FindBookingId(CProjekt& p) {
    return p.Buchungs_ID < LastNumber ? std::max(p.Buchungs_ID, 1) : FindFreeNumbers(GetNumbers(p, &CBuchung::ID));
}

// The counter may have been set back, and an ID that came again would unlock its bookings, even of a deleted batch.
int FindBatchId(CProjekt& p) {
    const auto taken = GetNumbers(p, &CBuchung::Buchungsstapel, GetNumbers(p, &CBuchungsstapel::ID, {0}));
    const int id = std::max(p.Buchungsstapel_ID, Behind(std::ranges::max(taken)));
    return id < LastNumber ? id : FindFreeNumbers(taken);
}

void DrawId(CProjekt& p, CGetnextID& m) {
    auto counter = GetCounter(p, m.Name);
    if (!counter) return;
    m.ID = counter == &p.Buchungs_ID ? FindBookingId(p) : FindBatchId(p);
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
    const int batch = project.GetAktuelleBuchungsstapelId();
    int& counter = project.Buchungs_ID;
    std::vector<CBuchung*> without;
    for (auto& folder : project.Ordner_Buchungen)
        ForEach<CBuchung>(folder, [&](CBuchung& booking) {
            // Older versions left empty bookings in the old batch when a new one began.
            if (booking.Buchungsstapel == CBuchung::OhneStapel || IstUnausgefullt(booking))
                booking.Buchungsstapel = batch;
            booking.ErkenneKlassifizierungen();
            if (booking.ID == 0) without.push_back(&booking);
            if (booking.ID >= counter && booking.ID > 0) counter = Behind(booking.ID);
        });
    if (without.empty()) return;
    const int count = static_cast<int>(without.size());
    if (counter >= LastNumber - count) counter = FindFreeNumbers(GetNumbers(project, &CBuchung::ID));
    // The first one gets the highest number.
    int next = counter + count;
    counter = next + 1;
    for (auto booking : without) booking->ID = next--;
}
