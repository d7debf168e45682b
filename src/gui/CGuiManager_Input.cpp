/*
 * Turns the input records of a frame into GUI events and decides which panels get them.
 * HandleInputEvent gathers the events, lets the manager's hook see them, lets the pointer act, and
 * then routes them one by one. Route picks the receivers and Deliver holds back what a panel
 * shouldn't see; the two share the bits in m_pressesSeen, which tell whose press a hold or release
 * belongs to.
 */
#include "gui/CGuiManager.h"

#include "gui/CGuiPanel.h"
#include "input/CActionTrigger.h"
#include "input/KeysAndMouse.h"
#include "platform/win32/input/DirectInput.h"

#include <utility>

namespace {

struct Axis {
    int action;
    GuiEvent negative;
    GuiEvent positive;
};

constexpr Axis Axes[] = {
    {GuiAction::Horizontal, GuiEvent::Left, GuiEvent::Right},
    {GuiAction::RightHorizontal, GuiEvent::RightStickLeft, GuiEvent::RightStickRight},
    {GuiAction::Vertical, GuiEvent::Down, GuiEvent::Up},
    {GuiAction::RightVertical, GuiEvent::RightStickDown, GuiEvent::RightStickUp},
};

constexpr std::pair<int, GuiEvent> PageKeys[] = {{DIK_PRIOR, GuiEvent::PageUp},
                                                 {DIK_NEXT, GuiEvent::PageDown}};

GuiEvent EventOf(int action, int32_t value) {
    // Within this range the sign gives the direction. Any other value keeps the number of its
    // action as the event. Zero doesn't get here, since the caller skips it.
    for (const Axis& axis : Axes)
        if (axis.action == action && value >= -ACTION_HELD && value <= ACTION_HELD)
            return value < 0 ? axis.negative : axis.positive;
    return static_cast<GuiEvent>(action);
}

// Triggers and directions aren't among these: some panels close on a release whose press opened them.
bool BelongsToItsPress(GuiEvent id) {
    return id <= GuiEvent::SecondaryButton || (id >= GuiEvent::Accept && id <= GuiEvent::Alternate);
}

} // namespace

void CGuiManager::HandleInputEvent(const CActionTrigger* triggers) {
    // Gathered before any handler runs, so what a handler does can't change the events of this
    // frame.
    std::vector<std::pair<GuiEvent, long>> events;
    for (int action = 0; action < GuiAction::Count; ++action)
        if (const int32_t value = triggers[action].m_nValue)
            events.emplace_back(EventOf(action, value), value);
    for (size_t index = 0; index < std::size(PageKeys); ++index) {
        const auto [key, id] = PageKeys[index];
        const bool isDown = g_KeyState[key] & KeyDown;
        // Stores the new state and yields the old one: the first frame of a key gives a press,
        // later ones a hold. Its release sends nothing.
        const bool wasDown = std::exchange(m_pageKeysWereDown[index], isDown);
        if (isDown)
            events.emplace_back(id, wasDown ? ACTION_HELD : ACTION_PRESSED);
    }

    m_MouseInfo.Update(triggers);
    for (const auto& [id, value] : events)
        InputEventPassThrough(id, value);
    m_MouseInfo.DoMouseEvents();
    for (const auto& [id, value] : events)
        Route(id, value);
}

void CGuiManager::Route(GuiEvent id, long value) {
    // Each panel forgets the last press, also those that won't get this one. Otherwise a panel
    // whose release went to a modal panel would still hold its bit and react to the release of a
    // later press.
    if (BelongsToItsPress(id) && value == ACTION_PRESSED)
        ForEachPanel(m_Panels,
                     [id](CGuiPanel& panel) { panel.m_pressesSeen.reset(static_cast<size_t>(id)); });

    CGuiPanel* modal = nullptr;
    // The last match wins, so this finds the topmost modal panel that takes input. If none does,
    // the other panels get the event.
    for (CGuiPanel* panel : m_ModalStack)
        if (panel && panel->TakesInput())
            modal = panel;

    if (modal) {
        Deliver(*modal, id, value);
    } else {
        ForEachPanel(m_Panels, [&](CGuiPanel& panel) {
            if (!IsModal(&panel) && panel.TakesInput())
                Deliver(panel, id, value);
        });
    }
    // Runs after each event, so a panel that one event closed for good doesn't get the next.
    RemoveMarkedPanels(Sweep::KeepDeferred);
}

// Without this care a message box would close on the release of the very button that opened it.
void CGuiManager::Deliver(CGuiPanel& panel, GuiEvent id, long value) {
    if (BelongsToItsPress(id)) {
        // A reference into the bitset, not a copy: the assignment below changes the panel's own
        // bit.
        auto sawPress = panel.m_pressesSeen[static_cast<size_t>(id)];
        // A press needs a panel that has been on the screen long enough, a hold or release one
        // that got the press.
        if (value == ACTION_PRESSED ? !panel.IsSeen() : !sawPress)
            return;
        // Stored before the handler runs, since the panel may be gone afterwards.
        sawPress = value != ACTION_RELEASED;
    }
    panel.HandleInputEvent(id, value);
}

bool CGuiManager::HitCheckMouse(int x, int y, CGuiPanel** panel) {
    const auto isShown = [](CGuiPanel* candidate) {
        return candidate && candidate->GetVisible() && !candidate->m_nState.layoutMissing;
    };
    CGuiObject* hit = nullptr;
    // A top modal panel that is shown shuts out all others, even where the point misses it.
    // Otherwise the panels are tried from front to back until one is hit.
    if (CGuiPanel* modal = TopModalPanel(); isShown(modal)) {
        hit = modal->HitCheckMouse(x, y);
    } else {
        for (int index = m_Panels.GetCount() - 1; index >= 0 && !hit; --index)
            if (isShown(m_Panels[index]))
                hit = m_Panels[index]->HitCheckMouse(x, y);
    }
    CGuiPanel* found = hit ? hit->AsCGuiPanel() : nullptr;
    if (panel)
        *panel = found;
    return found;
}
