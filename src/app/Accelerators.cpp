#include "app/Accelerators.h"

#include <QKeySequence>
#include <stdexcept>

#include "controls/QtText.h"
#include "platform/ResourceNames.h"
#include "platform/Resources.h"

Accelerators::Accelerators() {
    for (CString& line : ReadResourceLines("accelerators.txt")) {
        const CString name = TakeWord(line);
        const QKeySequence key(ToQt(name), QKeySequence::PortableText);
        if (key[0].key() == Qt::Key_unknown) throw std::logic_error("No such key in accelerators.txt: " + name);
        m_rows.push_back({key[0], GetResourceNumber("Cmd::" + line)});
    }
}

int Accelerators::FindCommand(const QKeyEvent& event) const {
    const QKeyCombination key(event.modifiers() & ~Qt::KeypadModifier, Qt::Key(event.key()));
    const auto found = std::ranges::find(m_rows, key, &Row::Key);
    return found == m_rows.end() ? 0 : found->Command;
}
