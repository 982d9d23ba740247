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

    // Both functions may be empty.
    ReferencePicker(Choices choices, Completion completion, QWidget* parent = nullptr);
    // Offers all entries of a kind in the project of the selected entry.
    explicit ReferencePicker(const EntryType& kind, QWidget* parent = nullptr);
    void SetChoices(Choices choices) { m_choices = std::move(choices); }
    // For choices that are told apart by their place: equal texts stay, and typing one does not pick it. `meant` gives
    // the index of the present choice. After textActivated, currentIndex is that of the picked one.
    void PickByPosition(std::function<int()> meant);

    // The edit that holds the text; it is filled and read like every other edit. A choice from the list counts as
    // typed, and also emits textActivated.
    CNotifyChangeEdit& GetEdit() const { return *static_cast<CNotifyChangeEdit*>(lineEdit()); }
    // The names on offer, in sight only while the user chooses.
    QListView& GetList() const { return *m_list; }

    // Offers all names.
    void showPopup() override;
    // Closes the list and takes the name that the user has marked. Escape closes it without taking one.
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
    // Shows the list with the names that contain `part`. False when there are none.
    bool Offer(const QString& part);
    void PlaceList();
    void Mark(int row);
    void CloseList();
    // True when the list has used the key.
    bool TakeListKey(const QKeyEvent& key);

    Choices m_choices;
    std::function<int()> m_meant;
    QListView* m_list;
    QStringListModel* m_offered;
    // The places of the offered names among all names.
    std::vector<int> m_places;
    // What stood in the field before the user marked a name.
    std::optional<QString> m_typed;
};
