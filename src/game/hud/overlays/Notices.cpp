/*
 * Two panels that break into play and remove themselves through the GUI manager. The first
 * measures its text, centres itself around it and goes when a button event with a positive value
 * arrives. The second is driven by its own Draw: it counts frames, saves from inside a draw once
 * the notice has been on the screen, and stays until both a frame count and a time have run out.
 */
#include "game/hud/overlays/Notices.h"

#include "core/base/Log.h"
#include "engine/gui/ZypGUI.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "input/CXbInput.h"

CGuiInputPanic::CGuiInputPanic(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("inputpanic");
    InitControl(m_lPanic, "LabelPanic");
    // The player may have no controller left to answer with.
    AddEvent({GuiEvent::Accept, GuiEvent::AlternateAccept, GuiEvent::PrimaryButton}, this,
             &CGuiInputPanic::OnButton);
    StopLoadFromLayout();
    ResizeToFit();
}

void CGuiInputPanic::OnButton(CGuiControl*, long value) {
    if (!IsPositive(value))
        return;
    App().m_pInput->SetActiveGamepad(0, 0);
    Gui().DeletePanel(this);
    LogLine("%s:%d: Input panic panel dismissed.", __FILE__, __LINE__);
}

// The width is settled first, because the height of wrapped text depends on it. A text of 300 by
// 40 gives a panel of 332 by 72, whose left edge lies 16 before that of the centred text.
void CGuiInputPanic::ResizeToFit() {
    constexpr int Margin = 16;
    constexpr int ScreenWidth = CManagerVorlings::ScreenWidth, ScreenHeight = CManagerVorlings::ScreenHeight;
    const int width = WidthOfFewestLines(m_lPanic.m_Text, ScreenWidth * 2 / 3);
    Resize(m_lPanic, width, m_lPanic.m_Extent.height);
    const int height = HeightOfText(m_lPanic.m_Text);
    m_lPanic.SetExtent({Margin, Margin, width, height});
    SetExtent({(ScreenWidth - width) / 2 - Margin, (ScreenHeight - height) / 2 - Margin, width + 2 * Margin,
               height + 2 * Margin});
}

CPanelSaveInProgress::CPanelSaveInProgress(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("saveinprog");
    InitControl(m_lNotice, "LabelSaveInProgress");
    StopLoadFromLayout();
}

void CPanelSaveInProgress::Draw(float dt) {
    constexpr int FramesBeforeSaving = 2, LeastFrames = 16;
    CGuiPanel::Draw(dt);
    // The count goes up at the end of Draw, so the first two draws see 0 and 1, and the third one
    // saves.
    if (!m_bSaved && m_nFramesDrawn >= FramesBeforeSaving) {
        // Set before the save, so that a Draw entered meanwhile can't start a second one.
        m_bSaved = true;
        Gui().DeletePanel(Panel::InGameLoop);
        ZypGUIStopLayer();
        // Without a campaign or a name nothing is written, but the notice still runs its course. A
        // failed save opens a message on top of that.
        if (Campaign() && !m_sSaveName.IsEmpty() &&
            Campaign()->Save(m_sSaveName, SaveType::Named) != SaveResult::Ok)
            CPanelConfirmation::Tell(SaveFailedText);
        ZypGUIStartLayer();
    } else if (m_bSaved && m_nFramesDrawn >= LeastFrames && m_fTimeLeft < 0) {
        // Both limits must have passed. At 60 frames a second the three seconds decide. If the
        // save makes one dt longer than that, the frame count keeps the notice up until the 17th
        // draw.
        Gui().DeletePanel(this);
    }
    ++m_nFramesDrawn;
    m_fTimeLeft -= dt;
}
