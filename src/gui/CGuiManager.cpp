/*
 * Keeps the order and the lifetime of the panels. One list holds them all from back to front, and
 * the modal stack names those among them that were pushed as modal. RemovePanel takes a panel out
 * at once, whereas a mark in the panel's state waits for RemoveMarkedPanels, so a handler can ask
 * for the removal of its own panel while it still runs. Adding, removing and reordering refresh
 * which panels are to be drawn.
 */
#include "gui/CGuiManager.h"

#include "core/formats/C2DA.h"
#include "engine/Hooks.h"
#include "gui/CGuiPanel.h"
#include "gui/ImageCache.h"
#include "gui/controls/CGuiLabel.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

int PositionIn(const CExoArrayList<CGuiPanel*>& list, const CGuiPanel* panel) {
    const auto place = std::ranges::find(list, panel);
    return place == list.end() ? -1 : static_cast<int>(place - list.begin());
}

void Warn(int line, const char* message) {
    CExoDebug::Warning(line, __FILE__, message);
}

} // namespace

long PointerValue() {
    return reinterpret_cast<long>(&CGuiManager::m_MouseInfo);
}

CGuiManager::CGuiManager() {
    s_current = this;
    // The mouse state is static and outlives a manager, so a new one has to reset it.
    m_MouseInfo = {};
    g_engineHooks.setCursor = SetMorvCursor;
    g_engineHooks.refreshMouseCursor = [] {
        CGuiMouseInfo::HideMouseCursor();
        CGuiMouseInfo::ShowMouseCursor();
    };
    LoadGuiSounds();
}

CGuiManager::~CGuiManager() {
    m_pFullScreenBGLabel.reset();
    while (m_Panels.GetCount() > 0) {
        // Takes the first entry anew each time, since a panel that goes may take others with it.
        CGuiPanel* panel = m_Panels[0];
        // RemovePanel refuses a null entry. Without deleting it by index the loop would never end.
        if (!RemovePanel(panel))
            m_Panels.DelIndex(0);
        delete panel;
    }
    EmptyGuiDeleteList();
    ClearCachedGuiImages();
    // A newer manager may have taken over by now, and its pointer has to stay.
    if (s_current == this)
        s_current = nullptr;
}

void CGuiManager::AddPanel(CGuiPanel* panel, int flags, GuiSoundChoice sound) {
    if (!panel)
        return;
    if (sound)
        PlayGuiSound(panel->m_nOpenSound);

    CGuiPanel::State& state = panel->m_nState;
    if (!m_Panels.Contains(panel)) {
        // The state remembers whether this panel was counted, so that RemovePanel subtracts
        // exactly what was added here.
        state.fullScreenBackground = flags & PanelFlag::FullScreenBackground;
        m_nFullScreenBGCount += state.fullScreenBackground;
        m_Panels.Add(panel);
    } else if (state.removal != CGuiPanel::KEEP_ME) {
        state.removal = CGuiPanel::KEEP_ME;
        state.deferredRemoval = false;
    } else {
        // A panel that is there to stay isn't made modal by the flag either; PushModalPanel does
        // that.
        return;
    }
    // Comes after the panel is in the list, or PushModalPanel would add it a second time, with its
    // sound.
    if (flags & PanelFlag::Modal)
        PushModalPanel(panel);
    panel->OnPanelAdded();
    DetermineNeedToDraw();
}

bool CGuiManager::RemovePanel(CGuiPanel* panel) {
    if (!panel || !m_Panels.Contains(panel))
        return false;
    if (IsModal(panel))
        m_ModalStack.Remove(panel);
    panel->OnPanelRemoved();
    // OnPanelRemoved may have removed the panel itself. The second look keeps the count of
    // backgrounds from dropping twice.
    if (m_Panels.Contains(panel)) {
        m_Panels.Remove(panel);
        m_nFullScreenBGCount -= panel->m_nState.fullScreenBackground;
    }
    DetermineNeedToDraw();
    return true;
}

void CGuiManager::RemoveMarkedPanels(Sweep sweep) {
    // A panel that goes may take others with it.
    for (int index = m_Panels.GetCount() - 1; index >= 0; index = std::min(index, m_Panels.GetCount()) - 1) {
        // The loop's step allows for a list that shrank by more than one. If the panel at index 5
        // of six takes two others with it, three are left and the next index is min(5, 3) - 1 = 2.
        CGuiPanel* panel = m_Panels[index];
        if (!panel || panel->m_nState.removal == CGuiPanel::KEEP_ME)
            continue;
        CGuiPanel::State& state = panel->m_nState;
        // Deferred panels outlast the sweep after each input event and go in the one at the end of
        // Draw.
        if (state.deferredRemoval && sweep == Sweep::KeepDeferred)
            continue;
        if (state.removal == CGuiPanel::DELETE_ME) {
            RemovePanel(panel);
            delete panel;
        } else {
            // This panel lives on and may be added again. With the old mark it would be swept out
            // at once.
            state.removal = CGuiPanel::KEEP_ME;
            state.deferredRemoval = false;
            RemovePanel(panel);
        }
    }
}

int CGuiManager::GetPosInPanelList(const CGuiPanel* panel) const {
    return PositionIn(m_Panels, panel);
}

int CGuiManager::GetPosInModalStack(const CGuiPanel* panel) const {
    return PositionIn(m_ModalStack, panel);
}

CGuiPanel* CGuiManager::TopModalPanel() const {
    return m_ModalStack.GetCount() > 0 ? m_ModalStack[m_ModalStack.GetCount() - 1] : nullptr;
}

bool CGuiManager::PushModalPanel(CGuiPanel* panel) {
    if (!panel) {
        Warn(__LINE__, "CGuiManager::PushModalPanel - No panel specified");
        return false;
    }
    if (!m_Panels.Contains(panel))
        AddPanel(panel, PanelFlag::None, WithSound);
    if (IsModal(panel)) {
        Warn(__LINE__, "CGuiManager::PushModalPanel - Specified panel is already on the modal stack");
        return false;
    }
    m_ModalStack.Add(panel);
    return true;
}

CGuiPanel* CGuiManager::PopModalPanel() {
    CGuiPanel* panel = TopModalPanel();
    if (m_ModalStack.GetCount() > 0) {
        m_ModalStack.DelIndex(m_ModalStack.GetCount() - 1);
        DetermineNeedToDraw();
    }
    return panel;
}

void CGuiManager::BringPanelToFront(CGuiPanel* panel) {
    if (IsModal(panel))
        return Warn(
            __LINE__,
            "CGuiManager::BringPanelToFront - Can't change order of modal panels using these functions");
    // The others keep their order: with B brought to the front, A B C D becomes A C D B.
    if (const auto place = std::ranges::find(m_Panels, panel); place != m_Panels.end())
        std::rotate(place, place + 1, m_Panels.end());
    else
        Warn(__LINE__, "CGuiManager::BringPanelToFront - Panel is not controlled by manager");
    DetermineNeedToDraw();
}

void CGuiManager::SendPanelToBack(CGuiPanel* panel) {
    if (IsModal(panel))
        return Warn(
            __LINE__,
            "CGuiManager::SendPanelToBack - Can't change order of modal panels using these functions");
    // Rotates the other way: with C sent to the back, A B C D becomes C A B D.
    if (const auto place = std::ranges::find(m_Panels, panel); place != m_Panels.end())
        std::rotate(m_Panels.begin(), place, place + 1);
    else
        Warn(__LINE__, "CGuiManager::SendPanelToBack - Panel is not controlled by manager");
    DetermineNeedToDraw();
}

void CGuiManager::DetermineNeedToDraw() {
    for (CGuiPanel* panel : m_Panels)
        if (panel)
            panel->m_nState.toBeDrawn = panel->GetVisible();
}

bool CGuiManager::LoadGuiSounds() {
    // The old sounds go first, so a table that fails to load leaves the GUI silent.
    UnloadGuiSounds();
    C2DA table("guisounds");
    if (!table.Load2DArray())
        return false;
    // Each row gets an entry, whatever its cell holds, since PlayGuiSound uses the row number as
    // the index.
    for (int row = 0; row < std::min<int>(table.GetNumRows(), INT8_MAX); ++row)
        table.GetCExoStringEntry(row, "SoundResRef", &m_pGuiSounds.emplace_back());
    return true;
}

void CGuiManager::PlayGuiSound(GuiSound sound) {
    const int row = static_cast<int>(sound);
    // A sound outside the table is skipped silently, which also covers a table that didn't load.
    if (row >= 0 && row < std::ssize(m_pGuiSounds) && g_pExoSound)
        g_pExoSound->Play2DOneShotCue(m_pGuiSounds[row]);
}
