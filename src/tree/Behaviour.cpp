#include "tree/Behaviour.h"

#include <typeindex>
#include <unordered_map>

Behaviour& Behaviour::Of(const std::type_info& entryClass) {
    static std::unordered_map<std::type_index, Behaviour> all;
    return all[entryClass];
}

void Behaviour::AddAnswer(MessageWay way, int kind, SpiderHandler handler, const std::type_info& message,
                          const std::source_location& where) {
    if (FindAnswer(way, kind))
        return NoteSlip(CString("The answer to ") + message.name() + " is registered twice", where);
    auto& handlers = m_answers[static_cast<size_t>(way)];
    handlers.resize(std::max(handlers.size(), static_cast<size_t>(kind) + 1));
    handlers[kind] = std::move(handler);
}
