// The assistant: an empty list in the colour of the windows.
#include "panes/PlainListPane.h"
#include "resources/panes.h"
#include "resources/strings/account_panes.h"

namespace {

class CAssistent : public PlainListPane {
public:
    CAssistent() : PlainListPane({CTreeEntryListctrl::Column()}) {
        m_list->setObjectName("AssistentListctrl");
        m_list->setHeaderHidden(true);
        m_list->WhenEmpty = LoadStr(Str::EmptyAssistant);
        m_list->viewport()->setBackgroundRole(QPalette::Window);
    }
};

const RegisterPane g_pane(Pane::Assistent, [] { return new CAssistent; });

}  // namespace
