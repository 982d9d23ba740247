// The guide: docs/guide.md, which is compiled in with its pictures. Beside it stand its headings, which lead to it.
#pragma once

#include <QListWidget>
#include <QTextBrowser>

class HelpWindow : public QWidget {
    Q_OBJECT

public:
    // A window of its own beside the owner.
    explicit HelpWindow(QWidget* owner);

    QListWidget& GetHeadings() { return *m_headings; }
    QTextBrowser& GetText() { return *m_text; }

Q_SIGNALS:
    // A link that leads out of the guide.
    void LinkClicked(const QUrl& link);

protected:
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void ListHeadings();
    void GoTo(const QListWidgetItem* heading);
    void OnLink(const QUrl& link);
    // Selects the heading of the text that is in sight.
    void FollowText();

    QListWidget* const m_headings;
    QTextBrowser* const m_text;
    bool m_going = false;
};
