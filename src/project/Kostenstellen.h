// The cost centres of old projects are classifications today.
#pragma once

class CProjekt;

// For a project that has just been read and is in no document yet: all its cost-centre folders become one new
// classification folder, under the name that old bookings give their value.
void KonvertiereKostenstellen(CProjekt& project);
