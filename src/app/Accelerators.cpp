#include "app/Accelerators.h"

#include <QKeySequence>

#include "platform/Resources.h"

Accelerators::Accelerators() {
    const QString table = QString::fromStdString(ReadResource("accelerators.txt").value_or(""));
    for (const QString& line : table.split(u'\n', Qt::SkipEmptyParts)) {
        const QKeySequence key(line.section(u' ', 0, 0), QKeySequence::PortableText);
        m_rows.push_back({key[0], line.section(u' ', 1).toInt()});
    }
}

int Accelerators::FindCommand(const QKeyEvent& event) const {
    const QKeyCombination key(event.modifiers() & ~Qt::KeypadModifier, Qt::Key(event.key()));
    const auto found = std::ranges::find(m_rows, key, &Row::Key);
    return found == m_rows.end() ? 0 : found->Command;
}
