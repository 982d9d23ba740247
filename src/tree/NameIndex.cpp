#include "tree/NameIndex.h"

#include <set>

#include "tree/EntryReference.h"
#include "tree/EntryType.h"
#include "util/Strings.h"

namespace {

// Where an entry stands, so that two can be compared by the order of the tree.
std::vector<int> GetPosition(const CTreeEntry& entry) {
    std::vector<int> path;
    for (auto e = &entry; e->GetParent(); e = e->GetParent()) {
        path.push_back(e->GetParentArray() ? e->GetParentArray()->IndexOf(*e) : 0);
        path.push_back(e->GetParentList() ? static_cast<int>(e->GetParentList()->Offset) : 0);
    }
    std::reverse(path.begin(), path.end());
    return path;
}

CString GetKey(const CString& name) { return MakeKey(name.Trimmed(), 255); }

CString GetFirstWord(const CString& text) {
    CString trimmed = text.Trimmed();
    int blank = trimmed.Find(' ');
    return blank < 0 ? trimmed : trimmed.Left(blank);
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

CTreeDocument::NameIndex::Names::Names(const CTreeEntry& entry)
    : Title(entry.GetTitle()), ToolTip(entry.GetToolTip()), HasNumber(ToolTip != Title && entry.IsOffered()) {}

auto CTreeDocument::NameIndex::Names::GetFit(const CString& text) const -> Fit {
    const CString whole = text.Trimmed(), word = GetFirstWord(text);
    if (whole.empty()) return {};
    const CString title = Title.Trimmed(), toolTip = ToolTip.Trimmed();
    const CString titleKey = GetKey(title), toolTipKey = GetKey(toolTip);
    auto isKey = [&](const CString& key) { return key == titleKey || key == toolTipKey; };
    return {.Exactly = whole == title || whole == toolTip,
            .ByNumber = HasNumber && (word.EqualsNoCase(toolTip) || whole.EqualsNoCase(toolTip)),
            .ByKey = isKey(GetKey(whole)),
            .ByFirstWord = word == title || word == toolTip,
            .ByKeyOfFirstWord = isKey(GetKey(word))};
}

void CTreeDocument::NameIndex::Build() {
    if (Built) return;
    m_names.clear(), m_byKey.clear(), m_byText.clear(), Offered.clear(), Ordered.clear();
    std::vector<std::pair<std::vector<int>, CTreeEntry*>> placed;
    for (auto& [entry, names] : Entries) placed.emplace_back(GetPosition(*entry), entry);
    std::sort(placed.begin(), placed.end());
    for (auto& [position, entry] : placed) {
        // What references know stays until they are told of the change.
        const Names& names = m_names.emplace_back(*entry);
        if (entry->IsOffered()) Offered.push_back(names.Title);
        m_byKey[GetKey(names.Title)].push_back(Ordered.size());
        if (names.ToolTip != names.Title) m_byKey[GetKey(names.ToolTip)].push_back(Ordered.size());
        Ordered.push_back(entry);
    }
    Built = true;
}

const std::vector<CTreeEntry*>& CTreeDocument::NameIndex::Find(const CString& text) {
    Build();
    auto [answer, isNew] = m_byText.try_emplace(text);
    auto& best = answer->second;
    if (!isNew || text.Trimmed().empty()) return best;

    // "1200 Bank" falls back to the entry named 1200.
    std::set<size_t> candidates;
    for (auto& name : {text, GetFirstWord(text)})
        if (auto found = m_byKey.find(GetKey(name)); found != m_byKey.end())
            candidates.insert(found->second.begin(), found->second.end());
    Fit bestFit;
    for (size_t i : candidates) {
        const Fit fit = candidates.size() == 1 ? Fit() : m_names[i].GetFit(text);
        if (fit > bestFit) best.clear(), bestFit = fit;
        if (fit == bestFit) best.push_back(Ordered[i]);
    }
    return best;
}

CTreeDocument::NameIndex& CTreeDocument::GetIndex(const EntryType& kind) const {
    auto& index = m_names[&kind];
    if (!index) index = std::make_unique<NameIndex>();
    return *index;
}

unsigned CTreeDocument::GetNameStamp(const EntryType& kind) const { return GetIndex(kind).Stamp; }

const std::vector<CString>& CTreeDocument::GetNames(const EntryType& kind) const {
    auto& index = GetIndex(kind);
    index.Build();
    return index.Offered;
}

const std::vector<CTreeEntry*>& CTreeDocument::GetNamedEntries(const EntryType& kind) const {
    auto& index = GetIndex(kind);
    index.Build();
    return index.Ordered;
}

CTreeEntry* CTreeDocument::FindByName(const EntryType& kind, const CTreeEntry& context, const CString& text) const {
    auto& found = GetIndex(kind).Find(text);
    if (found.size() == 1) return found.front();
    CTreeEntry* best = nullptr;
    int bestScore = -1;
    for (auto entry : found)
        if (int score = context.CountCommonAncestors(*entry); score >= bestScore) best = entry, bestScore = score;
    return best;
}

void CTreeDocument::UpdateNames(CTreeEntry* entry) {
    struct Renamed {
        CTreeEntry* Entry;
        NameIndex::Names Before;
    };
    std::vector<Renamed> renamed;
    auto check = [&](CTreeEntry& named) {
        auto& index = GetIndex(named.GetType());
        auto known = index.Entries.find(&named);
        if (known == index.Entries.end()) return false;
        auto before = std::exchange(known->second, NameIndex::Names(named));
        if (before == known->second) return false;
        index.Move();
        renamed.push_back({&named, std::move(before)});
        return true;
    };
    // Entries may be named after those above them, or after what lies below.
    if (entry && entry->GetType().Named && check(*entry))
        ForEachTreeEntry(*entry, [&](CTreeEntry& below) {
            if (below.GetType().Named) check(below);
        });
    for (auto above = entry; above && above->GetType().Named; above = above->GetParent())
        if (above != entry) check(*above);

    for (auto& [named, before] : renamed) {
        NameIndex::UpdateReferences(*this, *named, before);
        if (named != entry) UpdateAllViews({.What = Hint::Modify, .Entry = named});
    }
}

// They get its new title.
void CTreeDocument::NameIndex::UpdateReferences(CTreeDocument& document, CTreeEntry& entry, const Names& before) {
    std::unordered_map<CString, Fit> fits;
    ForEachReference(document.GetRootEntry(), entry.GetType(), [&](CTreeEntry& owner, EntryReferenceBase& reference) {
        const CString& text = reference.GetText();
        auto linked = reference.GetLinked();
        if (text.empty() || (linked && linked != &entry)) return;
        auto [known, isNew] = fits.try_emplace(text);
        Fit& fit = known->second;
        if (isNew) fit = before.GetFit(text);
        if (!linked && fit == Fit()) return;

        // Who bears the old name as well is the one that a reader of the file would find.
        auto other = document.FindByName(entry.GetType(), owner, text);
        if (other && other != &entry && Names(*other).GetFit(text) >= fit)
            reference.SetText(text);
        else
            reference.Link(entry, entry.GetTitle().Trimmed());
    });
}
