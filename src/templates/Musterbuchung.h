// From a template to a booking, and back.
#pragma once

#include "templates/CMuster.h"

// Climbs from the selected entry. In the mode "subordinate booking" the topmost booking on the way takes the new one
// below itself, else the nearest group does; the bookings folder asks for a group. The entry that takes the new booking
// commits the open form first. Where that or a lock refuses, nothing is made and no number is drawn; else the new
// booking is selected.
struct CMuster_einfugen : CToTop {
    const CMuster& Muster;
};
// Sends CMuster_einfugen, and asks the user for a group where nothing is selected or no entry answers.
void MusterEinfuegen(const CMuster& muster, CTreeEntry* selected);

// A template of the booking with its re-postings and all bookings below it. It lies in no folder yet.
std::unique_ptr<CMuster> CreateMuster(const CBuchung& booking);
