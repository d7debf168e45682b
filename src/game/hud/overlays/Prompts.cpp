/*
 * Prompts that load a layout, bind its labels and bars, and then mostly wait for others to fill
 * them. Several hide by skipping the base Draw while the game is paused, so the panel lives on and
 * reappears by itself. Two of them also change state outside themselves: the area caption sets the
 * global touch hint, and the weapon prompt dims the style cross. Their destructors undo this,
 * unless another prompt of the same type has already taken over.
 */
#include "game/hud/overlays/Prompts.h"

#include "core/base/CExoLocString.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/CPanelCombatStyleSelector1.h"
#include "game/hud/GuiHelpers.h"
#include "input/touch/TouchControls.h"

namespace {

constexpr int NoTouchControl = -1;
constexpr float TouchHintSeconds = 5;

// Matched by string reference and not by wording, so a text that carries no such reference gets no
// hint.
constexpr std::pair<uint32_t, TouchControlType> CaptionsWithTouchHint[] = {
    {129682, TOUCH_START},
    {75544, TOUCH_X},
    {75543, TOUCH_A},
};

// Does nothing when there is no style cross, so a prompt may come or go without one.
void DimStyleCross(CGuiManager& manager, bool dim) {
    if (CPanelCombatStyleSelector1* cross = manager.AsVorlingsManager()->m_pStyleSelector)
        cross->SetToImprovWeaponMode(dim);
}

// A prompt that replaces another is made before the other is gone, and what both change is then its own.
bool IsReplaced(const CGuiPanel& prompt, CGuiManager& manager, Panel type) {
    // Null, or the prompt itself, means that nobody has taken over. When B replaces A, B dims the
    // cross in its constructor; A's destructor then finds B here and leaves the cross dimmed.
    const CGuiPanel* present = manager.AsVorlingsManager()->GetPanel(type);
    return present && present != &prompt;
}

} // namespace

// The order of the tags fixes the index of each label in m_labels, which derived prompts rely on.
ModePrompt::ModePrompt(CManagerVorlings* manager, const char* layout, const std::array<const char*, 4>& tags)
    : CGuiPanel(manager) {
    StartLoadFromLayout(layout);
    for (size_t index = 0; index < tags.size(); ++index)
        InitControl(m_labels[index], tags[index]);
    StopLoadFromLayout();
}

void ModePrompt::Draw(float dt) {
    // The campaign is tested first, since there may be none; the prompt then counts as outside a
    // scene.
    const bool isStaged = Campaign() && Campaign()->IsInCutscene();
    if (!App().m_bGamePaused && !App().m_bCombatPaused && !isStaged)
        CGuiPanel::Draw(dt);
}

CPanelE3FocusMode::CPanelE3FocusMode(CManagerVorlings* manager)
    : ModePrompt(manager, "e3focusmode", {"lYText", "LabelText", "labeltexts", "lytexts"}) {
    // The front label is "lYText", the first tag above. Reordering the tags would hide another
    // one.
    m_labels.front().m_nFlags.visible = false;
}

CPanelFreeTargetMode::CPanelFreeTargetMode(CManagerVorlings* manager)
    : ModePrompt(manager, "FreeTargetMode", {"LabelText", "lExit", "labeltexts", "lexits"}) {}

CPanelCutsceneSkip::CPanelCutsceneSkip(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("cut_skip");
    InitControl(m_lXButton, "lXButton");
    InitControl(m_lXText, "lXText");
    StopLoadFromLayout();
}

void CPanelCutsceneSkip::Draw(float dt) {
    if (!Gui().GetPanel(Panel::Paused))
        CGuiPanel::Draw(dt);
}

CGuiAreaTransition::CGuiAreaTransition(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("areatrans");
    InitControl(m_lCaption, "LabelAreaTrans");
    StopLoadFromLayout();
    SetActiveControl(&m_lCaption, Silently);
}

CGuiAreaTransition::~CGuiAreaTransition() {
    // The hint is one global value. Clearing it after a newer prompt has set its own would wipe
    // that one.
    if (!IsReplaced(*this, *m_pManager, Type))
        g_TutorialControl = NoTouchControl;
}

void CGuiAreaTransition::Draw(float dt) {
    if (!Gui().GetPanel(Panel::Paused))
        CGuiPanel::Draw(dt);
}

void CGuiAreaTransition::SetAreaTransitionText(const CExoLocString& text) {
    // Tokens are filled in once, here. If what they stand for changes, the caption keeps the old
    // words until it is set again.
    m_lCaption.m_Text.m_Params.SetText(ReplaceTokens(text.GetString(0)));
    m_nTextStrRef = text.m_dwStringReference;
    // Reset before the search, so that a caption without a hint also ends the hint of the caption
    // before it. Reference 75543 ends with TOUCH_A, while one that isn't in the table stays at
    // NoTouchControl.
    g_TutorialControl = NoTouchControl;
    g_TutorialControlTime = TouchHintSeconds;
    for (const auto& [caption, control] : CaptionsWithTouchHint)
        if (caption == m_nTextStrRef)
            g_TutorialControl = control;
}

CPanelImprovWeapon::CPanelImprovWeapon(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("improv_weap");
    InitControl(m_lIcon, "LabelIcon");
    InitControl(m_pbRemain, "PBRemain");
    StopLoadFromLayout();
    m_pbRemain.m_Progress.m_Params.m_bRoundTilesX = false;
    // Undone by the destructor, so the two must stay a pair.
    DimStyleCross(*m_pManager, true);
}

CPanelImprovWeapon::~CPanelImprovWeapon() {
    if (!IsReplaced(*this, *m_pManager, Type))
        DimStyleCross(*m_pManager, false);
}

// The bar starts full: 5 uses give 5 of 5, and ModValue(-1) then makes it 4 of 5.
void CPanelImprovWeapon::InitWeapon(const CResRef& icon, int uses) {
    m_lIcon.m_Border.m_Params.SetFillImage(icon);
    m_pbRemain.SetMaxValue(uses);
    m_pbRemain.SetCurValue(uses);
}

CPanelFocusTime::CPanelFocusTime(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("focustime");
    InitControl(m_pbMain, "ProgBarMain");
    InitControl(m_lHelp, "FocusHelp");
    StopLoadFromLayout();
}

CPanelRingScrolling::CPanelRingScrolling(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("ringscrolling");
    InitControl(m_lLeft, "LabelLeft");
    InitControl(m_lRight, "LabelRight");
    StopLoadFromLayout();
    AddEvent({GuiEvent::Back, GuiEvent::LeftButtonUp, GuiEvent::RightButtonDown}, this,
             &CPanelRingScrolling::OnWayBack);
}

// All three events arrive here; a value that IsPress rejects leaves the panel open.
void CPanelRingScrolling::OnWayBack(CGuiControl*, long value) {
    if (IsPress(value))
        m_pManager->DeletePanel(this);
}

CPanelStatic::CPanelStatic(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    // No control is bound, as the layout only has to set up the panel itself.
    StartLoadFromLayout("staticpanel");
    StopLoadFromLayout();
}
