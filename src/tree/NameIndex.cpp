#include "tree/NameIndex.h"

#include <ranges>
#include <set>

#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "util/Strings.h"

namespace {

// Puts entries into the order of the tree.
void SortByPlace(std::vector<CTreeEntry*>& entries) {
    if (entries.size() < 2) return;
    std::unordered_map<const CTreeEntry*, int> indexes;
    std::vector<std::pair<std::vector<int>, CTreeEntry*>> placed;
    for (auto entry : entries) {
        std::vector<int> path;
        for (const CTreeEntry* e = entry; e->GetParentList(); e = e->GetParent()) {
            if (int index = 0; !indexes.contains(e))
                for (auto& sibling : e->GetParentArray()->GetAll()) indexes.emplace(sibling.get(), index++);
            path.insert(path.begin(), {static_cast<int>(e->GetParentList()->Offset), indexes[e]});
        }
        placed.emplace_back(std::move(path), entry);
    }
    std::sort(placed.begin(), placed.end());
    std::ranges::copy(placed | std::views::values, entries.begin());
}

CString GetKey(const CString& name) { return MakeKey(name.Trimmed(), 255); }

CString GetFirstWord(const CString& text) {
    CString trimmed = text.Trimmed();
    int blank = trimmed.Find(' ');
    return blank < 0 ? trimmed : trimmed.Left(blank);
}

// "2110 - 2300 Income" is the title of an account that has no number, and goes by the range of those below it. The text
// still means this account where the range is another, as in a copy that came from another project.
CString GetNameBehindRange(const CString& text) {
    const CString rest = text.Trimmed().Mid(GetFirstWord(text).GetLength());
    const size_t end = rest.starts_with(" - ") ? rest.find(' ', 3) : CString::npos;
    return end == CString::npos ? CString() : CString(rest.substr(end + 1));
}

// Whether the text begins with such a range, unlike "1776 - 19 % sales tax".
bool HasRange(const CString& text) {
    const CString first = GetFirstWord(text), rest = text.Trimmed().Mid(first.GetLength());
    const CString last = rest.starts_with(" - ") ? GetFirstWord(rest.Mid(3)) : CString();
    return !last.empty() && last.find_first_not_of("0123456789") == CString::npos && StrToInt(last) >= StrToInt(first);
}

bool IsBehindRange(const EntryNames& names, const CString& text) {
    return !names.IsOffered && !names.ToolTip.empty() && GetNameBehindRange(text) == names.ToolTip;
}

// How well a text names an entry; each line outweighs all below it. Keys ignore case and tell no punctuation apart.
struct Fit {
    bool Exactly = false;
    bool BehindRange = false;
    bool ByNumber = false;  // the text begins with the number that the entry has
    bool ByKey = false;
    bool ByFirstWord = false;
    bool ByKeyOfFirstWord = false;
    auto operator<=>(const Fit&) const = default;
};

Fit GetFit(const EntryNames& names, const CString& text) {
    const CString whole = text.Trimmed(), word = GetFirstWord(text);
    const CString title = names.Title.Trimmed(), toolTip = names.ToolTip.Trimmed();
    const CString titleKey = GetKey(title), toolTipKey = GetKey(toolTip);
    auto isKey = [&](const CString& key) { return key == titleKey || key == toolTipKey; };
    return {.Exactly = whole == title || whole == toolTip,
            .BehindRange = IsBehindRange(names, text),
            .ByNumber = names.HasNumber() && (word.EqualsNoCase(toolTip) || whole.EqualsNoCase(toolTip)),
            .ByKey = isKey(GetKey(whole)),
            .ByFirstWord = word == title || word == toolTip,
            .ByKeyOfFirstWord = isKey(GetKey(word))};
}

// Every reference to an entry of that kind.
template <class F>
void ForEachReference(CTreeEntry& start, const EntryType& kind, F visit) {
    std::unordered_map<const EntryType*, std::vector<const Field*>> fields;
    auto visitEntry = [&](CTreeEntry& entry) {
        auto [known, isNew] = fields.try_emplace(&entry.GetType());
        if (isNew)
            for (auto& field : entry.GetType().GetFields())
                if (field.Target == &kind) known->second.push_back(&field);
        for (auto field : known->second) visit(entry, field->In<EntryReferenceBase>(static_cast<void*>(&entry)));
    };
    visitEntry(start);
    ForEachTreeEntry(start, visitEntry);
}

}  // namespace

EntryNames::EntryNames(const CTreeEntry& entry)
    : Title(entry.GetTitle()), ToolTip(entry.GetToolTip()), IsOffered(entry.IsOffered()) {}

// The table

void NameTable::Set(CTreeEntry& entry, EntryNames names) {
    Remove(entry);
    for (auto name : {&names.Title, &names.ToolTip})
        if (auto& bearers = m_byKey[GetKey(*name)]; bearers.empty() || bearers.back() != &entry)
            bearers.push_back(&entry);
    m_entries.emplace(&entry, std::move(names));
}

void NameTable::Remove(CTreeEntry& entry) {
    ForgetAnswers();
    const auto known = m_entries.extract(&entry);
    if (!known) return;
    for (auto name : {&known.mapped().Title, &known.mapped().ToolTip}) {
        auto bearers = m_byKey.find(GetKey(*name));
        if (bearers != m_byKey.end() && std::erase(bearers->second, &entry) && bearers->second.empty())
            m_byKey.erase(bearers);
    }
}

void NameTable::ForgetAnswers() {
    // Clearing would cost as much as the table has ever held.
    if (!m_byText.empty()) decltype(m_byText)().swap(m_byText);
}

std::vector<CTreeEntry*> NameTable::FindNamesakes(const CString& name) const {
    auto found = name.Trimmed().empty() ? m_byKey.end() : m_byKey.find(GetKey(name));
    return found == m_byKey.end() ? std::vector<CTreeEntry*>() : found->second;
}

const std::vector<CTreeEntry*>& NameTable::Find(const CString& text) {
    auto [answer, isNew] = m_byText.try_emplace(text);
    auto& best = answer->second;
    if (!isNew) return best;

    std::set<CTreeEntry*> candidates;
    for (auto entry : FindNamesakes(text)) candidates.insert(entry);
    // "1200 Bank" falls back to the entry with the number 1200. But "Assets and debts" is no "Assets", and the group
    // "2110 - 2300 Income" not its first account.
    const CString word = GetFirstWord(text);
    const bool isNumber = word.find_first_of("0123456789") != CString::npos;
    for (auto entry : FindNamesakes(word))
        if ((isNumber || m_entries.at(entry).HasNumber()) && !HasRange(text)) candidates.insert(entry);
    for (auto entry : FindNamesakes(GetNameBehindRange(text)))
        if (IsBehindRange(m_entries.at(entry), text)) candidates.insert(entry);
    Fit bestFit;
    for (auto entry : candidates) {
        const Fit fit = candidates.size() == 1 ? Fit() : GetFit(m_entries.at(entry), text);
        if (fit > bestFit) best.clear(), bestFit = fit;
        if (fit == bestFit) best.push_back(entry);
    }
    SortByPlace(best);
    return best;
}

CTreeEntry* NameTable::FindNearest(const CTreeEntry& context, const CString& text) {
    auto& found = Find(text);
    if (found.size() == 1) return found.front();
    CTreeEntry* best = nullptr;
    int bestScore = -1;
    for (auto entry : found)
        if (int score = context.CountCommonAncestors(*entry); score >= bestScore) best = entry, bestScore = score;
    return best;
}

// The index

void CTreeDocument::NameIndex::Move() {
    // No stamp comes twice, not with another root or in another project either.
    static unsigned last = 0;
    Stamp = ++last;
    m_isInOrder = false;
    Table.ForgetAnswers();
}

void CTreeDocument::NameIndex::Add(CTreeEntry& entry) {
    Table.Set(entry, EntryNames(entry));
    if (!Unfollowed.empty()) Unfollowed.emplace(&entry, std::nullopt);
    Move();
}

void CTreeDocument::NameIndex::Remove(CTreeEntry& entry) {
    // References that still have the entry's old name would go to the entry that has this name now.
    if (auto before = Unfollowed.find(&entry); before != Unfollowed.end() && before->second) FollowRenames();
    Unfollowed.erase(&entry);
    Table.Remove(entry);
    Move();
}

bool CTreeDocument::NameIndex::Update(CTreeEntry& entry) {
    auto known = Table.GetEntries().find(&entry);
    EntryNames names(entry);
    if (known == Table.GetEntries().end() || known->second == names) return false;
    Unfollowed.try_emplace(&entry, known->second);
    detail::g_renamesWait = true;
    Table.Set(entry, std::move(names));
    Move();
    return true;
}

void CTreeDocument::NameIndex::PutInOrder() {
    if (std::exchange(m_isInOrder, true)) return;
    Ordered.clear(), Offered.clear();
    for (auto& [entry, names] : Table.GetEntries()) Ordered.push_back(entry);
    SortByPlace(Ordered);
    for (auto entry : Ordered)
        if (auto& names = Table.GetEntries().at(entry); names.IsOffered) Offered.push_back(names.Title);
}

// Every text of the project is from before the first of these renames: whatever writes a text has waiting renames
// followed first.
void CTreeDocument::NameIndex::Follow(CTreeEntry& root, const EntryType& kind) {
    NameTable before = Table;
    std::unordered_map<const CTreeEntry*, EntryNames> renamed;
    for (auto& [entry, old] : std::exchange(Unfollowed, {})) {
        if (!old) {
            before.Remove(*entry);
        } else if (auto& names = Table.GetEntries().at(entry); names != *old) {
            before.Set(*entry, *old);
            renamed.emplace(entry, names);
        }
    }
    if (renamed.empty()) return;
    auto getNewNames = [&](const CTreeEntry* entry) {
        auto found = renamed.find(entry);
        return found == renamed.end() ? nullptr : &found->second;
    };

    ForEachReference(root, kind, [&](CTreeEntry& owner, EntryReferenceBase& reference) {
        const CString& text = reference.GetText();
        // An empty reference counts when it is linked: its entry was without a name for a while.
        if (text.empty() && !reference.GetLinked()) return;
        auto entry = reference.GetLinked() ? reference.GetLinked() : before.FindNearest(owner, text);
        auto names = getNewNames(entry);
        if (!names) return;
        // Another entry that had the old name as well, and still has it, is the one that a reader of the file would
        // find.
        auto other = Table.FindNearest(owner, text);
        if (other && other != entry && std::ranges::count(before.Find(text), other))
            reference.SetText(text);
        else
            reference.Link(*entry, names->Title.Trimmed());
    });

    // Formulas come last, because a formula that changes is announced, and whoever hears of it may look references up.
    CspUmbenannt message;
    message.Kind = &kind;
    message.FindNewNames = [&](const CTreeEntry& owner, const CString& text) {
        return getNewNames(before.FindNearest(owner, text));
    };
    root.Spider(message);
}

void detail::FollowWaitingRenames() {
    g_renamesWait = false;
    for (auto document : std::vector(CTreeDocument::GetOpen())) {
        std::vector<const EntryType*> kinds;
        for (auto& [kind, index] : document->m_names)
            if (!index->Unfollowed.empty()) kinds.push_back(kind);
        for (auto kind : kinds) document->GetIndex(*kind).Follow(document->GetRootEntry(), *kind);
    }
}

void FollowRenamesFor(const EntryType& kind) {
    if (!detail::g_renamesWait) return;
    if (kind.FindAnswer(MessageWay::Down, MessageKind<CspUmbenannt>()) ||
        std::ranges::any_of(kind.GetFields(), &Field::Target))
        FollowRenames();
}

// The document

CTreeDocument::NameIndex& CTreeDocument::GetIndex(const EntryType& kind) const {
    auto& index = m_names[&kind];
    if (!index) index = std::make_unique<NameIndex>();
    return *index;
}

unsigned CTreeDocument::GetNameStamp(const EntryType& kind) const { return GetIndex(kind).Stamp; }

const std::vector<CString>& CTreeDocument::GetNames(const EntryType& kind) const {
    auto& index = GetIndex(kind);
    index.PutInOrder();
    return index.Offered;
}

const std::vector<CTreeEntry*>& CTreeDocument::GetNamedEntries(const EntryType& kind) const {
    auto& index = GetIndex(kind);
    index.PutInOrder();
    return index.Ordered;
}

CTreeEntry* CTreeDocument::FindByName(const EntryType& kind, const CTreeEntry& context, const CString& text) const {
    return GetIndex(kind).Table.FindNearest(context, text);
}

std::vector<CTreeEntry*> CTreeDocument::FindNamesakes(const EntryType& kind, const CString& name) const {
    return GetIndex(kind).Table.FindNamesakes(name);
}

void CTreeDocument::UpdateNames(CTreeEntry* entry) {
    auto update = [&](CTreeEntry& e) { return e.GetType().Named && GetIndex(e.GetType()).Update(e); };
    if (!entry || !update(*entry)) return;
    // Entries may be named after those above them, or after what lies below.
    std::vector<CTreeEntry*> others;
    ForEachTreeEntry(*entry, [&](CTreeEntry& below) {
        if (update(below)) others.push_back(&below);
    });
    for (auto above = entry->GetParent(); above && update(*above); above = above->GetParent()) others.push_back(above);
    if (m_bulk == 0) FollowRenames();
    for (auto other : others) UpdateAllViews({.What = Hint::Modify, .Entry = other});
}
