// Which key runs which command. Where a key has several rows, the first one wins.
#pragma once

#include <QKeyEvent>
#include <vector>

class Accelerators {
public:
    // Reads the table from the resources.
    Accelerators();
    // 0 when the key runs no command.
    int FindCommand(const QKeyEvent& event) const;

private:
    struct Row {
        QKeyCombination Key;
        int Command;
    };
    std::vector<Row> m_rows;
};
