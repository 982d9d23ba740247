// Program-wide notices about entries and projects, for controls that show them. The subscriber keeps the Subscription:
// when it is destroyed, the callback goes too.
#pragma once

#include <functional>
#include <list>
#include <memory>

class CTreeDocument;
class CTreeEntry;

template <class Argument>
class Notice {
public:
    using Callback = std::function<void(Argument&)>;
    using Subscription = std::shared_ptr<Callback>;

    [[nodiscard]] Subscription Subscribe(Callback callback) {
        auto subscription = std::make_shared<Callback>(std::move(callback));
        m_callbacks.push_back(subscription);
        return subscription;
    }
    void Notify(Argument& argument) {
        for (auto it = m_callbacks.begin(); it != m_callbacks.end();) {
            auto callback = it->lock();
            if (callback)
                (*callback)(argument), ++it;
            else
                it = m_callbacks.erase(it);
        }
    }

private:
    std::list<std::weak_ptr<Callback>> m_callbacks;
};

// Changes and deletions inside a bulk change are not told one by one: g_DocumentChanged comes at its end.
extern Notice<CTreeEntry> g_EntryChanged, g_EntrySelected, g_EntryDeselected;
// Told once for a deleted subtree, before it leaves.
extern Notice<CTreeEntry> g_EntryDeleted;
// Opened: another project has come to the front. Closed: the project that was there has made room for it, or a project
// is being closed.
extern Notice<CTreeDocument> g_DocumentOpened, g_DocumentClosed;
// Something in a project changed; told once for many changes in a row.
extern Notice<CTreeDocument> g_DocumentChanged;
