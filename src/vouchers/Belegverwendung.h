// Which bookings and references of a project have which file as their voucher, evaluated or not. Paths count in any
// case of letters.
#pragma once

#include <map>
#include <unordered_map>

#include "vouchers/CFotoObjekt.h"

class Belegverwendung {
public:
    static const Belegverwendung& Get(CTreeDocument& document);

    // Finds the users of the file in all open projects.
    static std::vector<CFotoObjekt*> FindUsers(const CString& path);

    // The oldest first.
    std::vector<CFotoObjekt*> GetUsers(const CString& path) const;
    // How many users each of these files in one folder has.
    std::vector<int> Count(const CString& folder, std::span<const CString> names) const;

    // For CTreeDocument::Computed.
    explicit Belegverwendung(CTreeDocument& document);
    bool Update(CTreeDocument& document, uint64_t count);

private:
    using Users = std::map<int, WeakEntry<CFotoObjekt>>;  // by identity; also those that are gone
    void NoteAll(CTreeEntry& start, const CString& folder);
    void Note(CFotoObjekt& object, const CString& folder);

    CString m_base;  // the option that all folders begin with
    std::unordered_map<CString, Users> m_users;
    std::unordered_map<int, Users*> m_places;
    std::unordered_map<const CTreeEntry*, CString> m_folders;  // of the project and its groups; never followed
};
