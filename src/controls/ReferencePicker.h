// Picks an entry by its name: an account, a classification, a template. Typing offers the names that contain what was
// typed; any other text stays as it is.
#pragma once

#include <QComboBox>
#include <functional>

#include "controls/Edits.h"

class EntryType;
class QListView;
class QStringListModel;

class ReferencePicker : public QComboBox {
    Q_OBJECT

public:
    using Choices = std::function<std::vector<CString>()>;
    // What a typed text stands for, shown when the picker is left.
    using Completion = std::function<CString(const CString& typed)>;

    // Either may be empty.
    ReferencePicker(Choices choices, Completion completion, QWidget* parent = nullptr);
    // All entries of a kind in the project of the selected entry.
    explicit ReferencePicker(const EntryType& kind, QWidget* parent = nullptr);
    void SetChoices(Choices choices) { m_choices = std::move(choices); }
    // For choices that count by their place: repeated ones stay, and typing one does not pick it. The function gives
    // the index that is meant now, and after textActivated currentIndex is the one that was picked.
    void PickByPosition(std::function<int()> meant);

    // Holds the text; it is filled and read like every other edit. A choice from the list counts as typed, and is
    // told by textActivated too.
    CNotifyChangeEdit& GetEdit() const { return *static_cast<CNotifyChangeEdit*>(lineEdit()); }
    // The names on offer, in sight only while the user chooses.
    QListView& GetList() const { return *m_list; }

    // Offers all names.
    void showPopup() override;
    // Takes the name that the user has marked, as does whatever closes the list but Escape.
    void hidePopup() override;

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    // Fetches the names again, and leaves text and caret alone.
    void Refill();
    // Those that contain the text, if there are any.
    bool Offer(const QString& part);
    void PlaceList();
    void Mark(int row);
    void CloseList();
    // Whether the list has done something with the key.
    bool TakeListKey(const QKeyEvent& key);

    Choices m_choices;
    std::function<int()> m_meant;
    QListView* m_list;
    QStringListModel* m_offered;
    // Of the names on offer, among all.
    std::vector<int> m_places;
    // What stood in the field before the user marked a name.
    std::optional<QString> m_typed;
};
