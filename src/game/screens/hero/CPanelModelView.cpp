/*
 * Shows a model in a small scene that a stack of parent panels shares. SetModel only notes what is
 * wanted; Draw lets a short delay run out, then loads the room once and builds the model that is
 * pending. After that each Draw keeps an idle animation going, which SetAnimation can replace with
 * a gesture. The topmost parent is told to place the view by a call of its SetExtent. The
 * constructor saves the game's scene and the destructor restores it, so the two must stay a pair.
 */
#include "game/screens/hero/CPanelModelView.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypObject.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/cameras/CCameraTrackFollower.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/player/CPlayerCreature.h"
#include "game/player/PlayersTable.h"

namespace {

// The column of the model's name, both in the table of appearances and in that of the camera's offsets.
constexpr int ModelColumn = 1;
constexpr const char* UsualRoom = "AEG0";
constexpr const char* UsualModel = "p_blossom_";
constexpr float CoverFadeTime = 0.5f;
constexpr float NormalSpeed = 1;

void Play(CZypObject& model, const char* animation, int flags, float transition = DefaultTransition) {
    model.PlayAnimation(animation, NormalSpeed, flags, 0, transition, nullptr);
}

// Each bound belongs to the band above it: 84 gives "pausee", 85 and 170 give "pause", and 171
// gives "pauseg".
const char* IdleOfAlignment(int alignment) {
    constexpr int LeastUndecided = 85, LeastKind = 171;
    return alignment < LeastUndecided ? "pausee" : alignment < LeastKind ? "pause" : "pauseg";
}

} // namespace

CPanelModelView::CPanelModelView(CManagerVorlings* manager)
    : CGuiPanel(manager) {
    StartLoadFromLayout("wqk_modelview");
    InitControl(m_SceneView, "Label3D");
    InitControl(m_LabelBorder, "LabelBorder");
    InitControl(m_lLevelUp, "lLevelUp");
    InitControl(m_lAlignment, "lAlignment");
    InitControl(m_slAlignment, "slAlignment");
    InitControl(m_lDisable, "lDisable");
    InitControl(m_disabletext, "disabletext");
    InitControl(m_lDelayCover, "lDelayCover");
    StopLoadFromLayout();
    // The scene stays hidden until ShowModel has run, and the other three until a parent shows
    // them.
    for (CGuiControl* control :
         std::initializer_list<CGuiControl*>{&m_SceneView, &m_lLevelUp, &m_lAlignment, &m_slAlignment})
        control->m_nFlags.visible = false;
    ShowDisable(false);
    m_slAlignment.IgnoreMouse();
    manager->SaveGameScene();
}

CPanelModelView::~CPanelModelView() {
    static_cast<CManagerVorlings*>(m_pManager)->RestoreGameScene();
}

// The player's row gives an appearance, and the appearance's row gives the model's name. Without
// such a player there is no result, which SetModel takes as nothing new to build.
std::optional<CPanelModelView::CModelViewData> CPanelModelView::GetModelData(int row) {
    const std::unique_ptr<C2DA> players = LoadPlayersTable();
    const TableRow player(players.get(), row);
    if (!player.Exists())
        return std::nullopt;
    return CModelViewData{TableRow(RulesTable::Appearance, player.Int(PlayerColumn::Id)).Text(ModelColumn),
                          player.Int(PlayerColumn::Gender) != 0};
}

// A row that doesn't exist empties the data but asks for no model. A request that was already
// waiting stays, and then finds an empty name, for which ShowModel takes the usual model.
void CPanelModelView::SetModel(int row) {
    const std::optional<CModelViewData> data = GetModelData(row);
    m_bPlayerModel = false;
    m_ModelData = data.value_or(CModelViewData());
    m_bModelPending = m_bModelPending || data;
}

// The sex is left as it was, since KeepIdling reads it only for models chosen by row.
void CPanelModelView::SetModel(const CExoString& name) {
    m_bPlayerModel = true;
    m_ModelData.m_sModelName = name;
    m_bModelPending = true;
}

// The table has a row for each model that needs one, and a column for each room.
void CPanelModelView::SetOffsetOfModel() {
    // Cleared first, so that a model without a row doesn't inherit the offset of the one before.
    m_ModelData.m_fHeightOffset = 0;
    for (int index = 0; index < RowCount(RulesTable::ModelOffsets); ++index) {
        const TableRow row(RulesTable::ModelOffsets, index);
        if (row.Text(ModelColumn).CompareNoCase(m_ModelData.m_sModelName)) {
            // The room's name picks the column, so the room must have been loaded by now.
            m_ModelData.m_fHeightOffset = row.Float(m_sRoomName.CStr());
            return;
        }
    }
}

void CPanelModelView::AddParentPanel(CGuiPanel* panel) {
    if (!panel)
        return;
    // A panel that is in the stack already keeps its place there.
    if (FindParent(panel) < 0)
        m_ParentPanels.emplace_back(panel);
    // The extent stays the same; the call is made for its effect. It has to follow the push,
    // because HeroScreen::SetExtent places the view only for the topmost parent.
    panel->SetExtent(panel->m_Extent);
}

void CPanelModelView::RemoveParentPanel(CGuiPanel* panel) {
    const int index = FindParent(panel);
    if (index < 0)
        return;
    m_ParentPanels.erase(m_ParentPanels.begin() + index);
    // The next parent takes the view over. If the one removed wasn't the topmost, this merely
    // places the view again.
    if (CGuiPanel* top = GetCurrentParent())
        top->SetExtent(top->m_Extent);
}

// Does nothing if there is no view or the panel isn't in its stack, so a parent may call it twice.
void CPanelModelView::Release(CGuiPanel& parent) {
    auto* view = Gui().Find<CPanelModelView>();
    if (!view || view->FindParent(&parent) < 0)
        return;
    view->RemoveParentPanel(&parent);
    if (!view->GetCurrentParent())
        Gui().DeletePanel(Type);
}

CGuiPanel* CPanelModelView::GetCurrentParent() {
    // Only entries at the top are dropped. That of a deleted parent further down stays until those
    // above it have gone.
    while (!m_ParentPanels.empty() && !m_ParentPanels.back())
        m_ParentPanels.pop_back();
    return m_ParentPanels.empty() ? nullptr : m_ParentPanels.back().Get();
}

// A null panel matches the entry of a deleted parent.
int CPanelModelView::FindParent(const CGuiPanel* panel) const {
    const auto found = std::ranges::find(m_ParentPanels, panel, &SafePointer<CGuiPanel>::Get);
    return found == m_ParentPanels.end() ? -1 : static_cast<int>(found - m_ParentPanels.begin());
}

// The scene, the border and both covers fill the whole view, whatever extents the layout gave
// them. The text over a disabled hero keeps its own.
void CPanelModelView::SetExtent(const CGuiExtent& extent) {
    CGuiPanel::SetExtent(extent);
    for (CGuiControl* control :
         std::initializer_list<CGuiControl*>{&m_SceneView, &m_LabelBorder, &m_lDisable, &m_lDelayCover})
        control->SetExtent({0, 0, extent.width, extent.height});
}

void CPanelModelView::LoadRoom() {
    // The usual room stays if the flag isn't set, there is no player, or his alignment yields no
    // valid name. ShowModel loads a room only while this name is empty, so a later change of
    // alignment doesn't change the room.
    m_sRoomName = UsualRoom;
    if (m_bUseAlignmentRoom && Player())
        if (const CResRef room = CPlayerCreature::GetAlignmentGuiRoom(Player()->m_nAlignment); room.IsValid())
            m_sRoomName = room.GetResRefStr();
    m_SceneView.m_pScene->LoadLayout(m_sRoomName);

    CGuiEventScheduler& cover = m_lDelayCover.m_EventScheduler;
    // The first fade holds the cover at 1, and the second, appended behind it, takes it to 0 over
    // CoverFadeTime, so the room emerges gradually.
    cover.AddEventFade(1, 1, 1, 0, 0, GuiEventType::Append);
    cover.AddEventFade(1, 0, FadeStep, CoverFadeTime, 0, GuiEventType::Append);
}

void CPanelModelView::SetupModelInRoom(const CExoString& name) {
    CGuiScene& scene = *m_SceneView.m_pScene;
    // The room comes first because it holds the point where the model stands. Without a room the
    // model is put at the origin.
    m_pRoom = scene.ActivateCameraParms();
    if (!m_pRoom)
        CExoDebug::Warning(__LINE__, __FILE__, "No room with valid camera params (Bad Art)");
    scene.RemoveModel(0, true);
    // This may be null, so whatever uses the model tests it first.
    m_pModel = scene.AddModel(name);
    if (m_pModel)
        m_pModel->SetPositionFar(m_pRoom ? scene.GetModelAttachPoint(m_pRoom) : Vector());
}

// The camera and the point that it looks at rise together.
void CPanelModelView::RepositionCamera() {
    constexpr int AnyBehaviour = -1;
    CGuiScene& scene = *m_SceneView.m_pScene;
    if (!m_pRoom || !scene.ActivateCameraParms(m_pRoom))
        return;
    // Raising only the camera would tilt the view downwards.
    if (auto* follower = dynamic_cast<CCameraTrackFollower*>(scene.m_pCamera->GetBehavior(AnyBehaviour)))
        follower->m_fLookHeightOffset = m_ModelData.m_fHeightOffset;
    scene.m_pCamera->SetPosition(scene.m_pCamera->GetPosition() + Vector{0, 0, m_ModelData.m_fHeightOffset});
}

void CPanelModelView::ShowModel() {
    m_SceneView.m_nFlags.visible = true;
    // Each Draw comes here once the delay is over, so the costly work is guarded: the room is
    // loaded while it has no name, and the request is cleared as it is read.
    if (m_sRoomName.IsEmpty())
        LoadRoom();
    if (!std::exchange(m_bModelPending, false))
        return;
    // The order counts: the offset needs the room's name, and the camera needs both the offset and
    // the room that SetupModelInRoom finds.
    SetOffsetOfModel();
    SetupModelInRoom(m_ModelData.m_sModelName.IsEmpty() ? UsualModel : m_ModelData.m_sModelName);
    RepositionCamera();
    if (m_pModel && !m_bPlayerModel)
        m_pModel->LoadAddInAnimations("start_", 0);
}

// A hero of the front end always has the next round of his idle waiting behind the present one.
void CPanelModelView::KeepIdling() {
    if (!m_pModel || m_pModel->GetNumberAnimations() > 1)
        return;
    // A model that plays nothing has no pose to blend from, so its first idle starts at once.
    const float transition = m_pModel->GetNumberAnimations() ? DefaultTransition : 0;
    if (!m_bPlayerModel)
        Play(*m_pModel, m_ModelData.m_bFemale ? "pausef" : "pausem",
             AnimFlag::PlayOnce | AnimFlag::Queued | AnimFlag::NeverReuse, transition);
    else if (Player())
        Play(*m_pModel, IdleOfAlignment(Player()->m_nAlignment), 0, transition);
}

void CPanelModelView::SetAnimation(eCustomModelAnimation animation) {
    // The values of eCustomModelAnimation index this array, so both must keep the same order.
    static constexpr std::array Names = {"bodyup", "mindup", "spiritup", "greet"};
    if (!m_pModel)
        return;
    Play(*m_pModel, nullptr, AnimFlag::RemoveQueued);
    Play(*m_pModel, "pausef", AnimFlag::Remove);
    Play(*m_pModel, "pausem", AnimFlag::Remove);
    // The gesture is queued only if the removals left nothing, so an animation that is still there
    // keeps it out.
    if (m_pModel->GetNumberAnimations() == 0)
        Play(*m_pModel, Names[static_cast<size_t>(animation)], AnimFlag::PlayOnce | AnimFlag::Queued);
}

// The view holds the game, which it mustn't do unseen or for a screen that nobody can leave.
void CPanelModelView::Update(float dt) {
    CGuiPanel::Update(dt);
    // Only the topmost parent is looked at, not those beneath it.
    const CGuiPanel* parent = GetCurrentParent();
    if (m_nState.layoutMissing || (parent && parent->m_nState.layoutMissing))
        Gui().DeletePanel(this);
}

void CPanelModelView::Draw(float dt) {
    // The delay runs in drawn time and stops at 0: with steps of 0.2 it goes from 0.5 to 0.3, 0.1
    // and 0, so the third call shows the model.
    m_fShowDelay = std::max(m_fShowDelay - dt, 0.0f);
    if (m_fShowDelay == 0)
        ShowModel();
    // After ShowModel, so that a model built just now gets its idle before it is first drawn.
    KeepIdling();
    CGuiPanel::Draw(dt);
}
