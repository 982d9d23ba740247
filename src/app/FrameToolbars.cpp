#include "app/FrameToolbars.h"

#include "app/CMainFrame.h"
#include "app/CommandBar.h"
#include "app/CustomizeDialog.h"
#include "app/FrameCommands.h"
#include "controls/Icons.h"
#include "controls/Keys.h"
#include "controls/QtText.h"
#include "layout_defaults/ShippedLayout.h"
#include "platform/Settings.h"
#include "resources/menus.h"
#include "resources/strings/frame.h"
#include "resources/toolbars.h"
#include "util/Options.h"
#include "util/Version.h"

using namespace Qt::StringLiterals;

namespace {

constexpr std::pair<const char*, bool FrameToolbars::Switches::*> StoredSwitches[] = {
    {ToolbarParameters::Tooltips, &FrameToolbars::Switches::Tooltips},
    {ToolbarParameters::ShortcutKeys, &FrameToolbars::Switches::ShortcutKeys},
    {ToolbarParameters::LargeIcons, &FrameToolbars::Switches::LargeIcons},
};

// The two halves of "&Name\tF5".
QString NameIn(const QString& text) { return text.section(u'\t', 0, 0).remove(u'&').trimmed(); }
QString KeyIn(const QString& text) { return text.section(u'\t', 1).trimmed(); }

// From the prompt "Status text\n&Name\tF5", with the name in bold. `name` and `key` come from the menu item, and stand
// in for what the prompt lacks.
QString ToolTip(int command, QString name, QString key, bool withKey) {
    const QString prompt = ToQt(LoadPrompt(command));
    const QString status = prompt.section(u'\n', -2, -2), label = prompt.section(u'\n', -1);
    if (!NameIn(label).isEmpty()) name = NameIn(label);
    if (!KeyIn(label).isEmpty()) key = KeyIn(label);
    QString text = u"<nobr><b>"_s + name.toHtmlEscaped() + u"</b>"_s;
    if (withKey && !key.isEmpty()) text += u" ("_s + key.toHtmlEscaped() + u")"_s;
    text += u"</nobr>"_s;
    if (prompt.contains(u'\n') && !status.isEmpty()) text += u"<br>"_s + status.toHtmlEscaped();
    return text;
}

// These items only hold the place for a list.
bool IsPlaceholder(int command) {
    return command == Cmd::ToolbarList || command == Cmd::CaptionBar || IsRecentFileCommand(command);
}

const FrameCommands g_commands({{Cmd::CustomizeLayout, [] { g_pMainFrame->GetToolbars().Customize(); }}});

}  // namespace

FrameToolbars::FrameToolbars(CMainFrame& frame)
    : QObject(&frame),
      m_frame(frame),
      m_separator(new QAction(this)),
      m_customize(new QAction(ToQt(LoadStr(Str::Customize)), this)) {
    m_separator->setSeparator(true);
    connect(m_customize, &QAction::triggered, this, [this] { m_frame.RunFromMenu(Cmd::CustomizeLayout); });

    for (const MenuItem& menu : LoadMenuResource(Menu::Main).Items) {
        m_menus.push_back({NameIn(ToQt(menu.Text)), {}});
        AddCommands(menu.Items, {});
        if (m_menus.back().Commands.empty()) m_menus.pop_back();
    }
    for (const ToolbarResource& resource : LoadToolbars()) {
        CommandBar* bar = m_bars.emplace_back(new CommandBar(*this, resource));
        frame.addToolBar(bar);
        bar->setVisible(IsShippedVisible(resource.Id));
        if (resource.Id == Toolbar::Standard) bar->AddButtonList();
    }
    Load();
}

void FrameToolbars::AddCommands(const std::vector<MenuItem>& items, const QString& submenu) {
    for (const MenuItem& item : items) {
        const QString text = ToQt(item.Text), name = submenu + NameIn(text);
        AddCommands(item.Items, name + u": "_s);
        if (!item.Command || IsPlaceholder(item.Command)) continue;
        auto* action = new QAction(GetCommandIcon(item.Command), name, this);
        // By this number the frame finds the action when it enables and ticks its commands.
        action->setData(item.Command);
        connect(action, &QAction::triggered, this, [this, command = item.Command] { m_frame.SendCommand(command); });
        m_commands[item.Command] = {action, KeyIn(text)};
        m_menus.back().Commands.push_back(item.Command);
    }
}

QAction* FrameToolbars::GetAction(int command) const {
    const auto found = m_commands.find(command);
    return found == m_commands.end() ? nullptr : found->second.Action;
}

// The settings

void FrameToolbars::Load() {
    const Settings& settings = Settings::User();
    for (const auto& [name, on] : StoredSwitches)
        m_switches.*on = settings.GetInt(ToolbarParameters::Section, name, m_switches.*on);
    ApplySwitches();

    const bool sameVersion = settings.GetText(LastVersion::Section, LastVersion::Name) == GetProgramVersion();
    for (CommandBar* bar : m_bars) {
        const auto stored = sameVersion ? ReadToolbarButtons(bar->GetId()) : std::nullopt;
        stored ? bar->SetButtons(*stored) : bar->Reset();
    }
    // The buttons are stored as soon as the version is another one. If only the version were stored at the exit, the
    // next start would take the buttons of the old version for its own.
    if (!sameVersion) StoreButtons();
}

void FrameToolbars::StoreButtons() const {
    for (const CommandBar* bar : m_bars) WriteToolbarButtons(bar->GetId(), bar->GetButtons());
}

void FrameToolbars::Save() const {
    Settings::User().Set(LastVersion::Section, LastVersion::Name, GetProgramVersion());
    if (g_Options.Layout_beim_Beenden_speichern) StoreButtons();
}

void FrameToolbars::Reset() {
    for (CommandBar* bar : m_bars) bar->Reset();
    SetSwitches({});
}

void FrameToolbars::SetSwitches(const Switches& switches) {
    m_switches = switches;
    for (const auto& [name, on] : StoredSwitches)
        Settings::User().Set(ToolbarParameters::Section, name, int(m_switches.*on));
    ApplySwitches();
}

void FrameToolbars::ApplySwitches() {
    const int size = m_switches.LargeIcons ? CommandBar::LargeIconSize : CommandBar::IconSize;
    for (CommandBar* bar : m_bars) bar->setIconSize({size, size});
    for (const auto& [number, command] : m_commands)
        command.Action->setToolTip(ToolTip(number, command.Action->text(), command.Key, m_switches.ShortcutKeys));
    Q_EMIT SwitchesChanged();
}

// Customising

void FrameToolbars::Customize() {
    if (!IsCustomizing()) {
        m_dialog = new CustomizeDialog(*this, &m_frame);
        m_dialog->setAttribute(Qt::WA_DeleteOnClose);
        m_dialog->show();
    }
    m_dialog->raise();
    BringKeysTo(*m_dialog);
}

bool FrameToolbars::IsCustomizing() const { return m_dialog && m_dialog->isVisible(); }

void FrameToolbars::AddCustomizeItem(QMenu& menu) const { menu.addActions({m_separator, m_customize}); }
