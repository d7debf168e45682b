/*
 * Brings a placeable into its area and takes it out again, and keeps its body, walk mesh and path
 * grid cells in step with its position and state. Activate loads model and mesh, then PlaceBody
 * moves them into the world, blocks cells, frees a player caught inside and finds the triggers; a
 * later move or turn runs PlaceBody again. Placeables share the grid, so each remembers the costs
 * of cells it blocked and may pass them on to another. The template must be created before
 * loading, saving or activating.
 */
#include "game/world/things/CArtPlaceable.h"

#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/combat/CCdTree.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/paths/CGrid.h"
#include "game/world/things/CResPlaceable.h"

#include <algorithm>

namespace {

// Cells are blocked a little more than half a cell around the walk mesh, so that no path slips through a thin
// door.
constexpr float PatchMargin = 0.51f;

HeightBand BodyAt(const Vector& feet) {
    return {feet.z, feet.z + CGrid::WalkerHeight};
}

// The fields of a save, each with the value that it has when it is missing.
template <class Visit>
void ForEachField(CArtPlaceable& placeable, int startState, Visit visit) {
    // Load and Save both go through this list, so a label and its default can't differ between
    // them.
    visit("State", placeable.m_nState, startState);
    visit("PreviousState", placeable.m_nPreviousState, startState);
    visit("KeyName", placeable.m_nKeyName, CGameObject_Inventory::NoItem);
    visit("Gold", placeable.m_nGold, 0);
    visit("HitPoints", placeable.m_nHitPoints, 0);
    visit("Owner", placeable.m_oidOwner, CObjectId());
    visit("LastUser", placeable.m_oidLastUser, CObjectId());
    visit("LastLocker", placeable.m_oidLastLocker, CObjectId());
    visit("LastUnlocker", placeable.m_oidLastUnlocker, CObjectId());
    visit("LastDisarmer", placeable.m_oidLastDisarmer, CObjectId());
}

} // namespace

Vector CWalkToPoint::GetWorldPosition(const Vector& position, const Quaternion& orientation) const {
    // The offset is turned first and then moved: (1, 0, 0) with a quarter turn to the left at (5,
    // 5, 0) gives (5, 6, 0).
    return position + orientation * m_vOffset;
}

CArtPlaceable::CArtPlaceable() {
    SetParents();
}

CArtPlaceable::~CArtPlaceable() = default;

void CArtPlaceable::CreateStaticCResObject() {
    m_pTemplate = std::make_unique<CResPlaceable>(m_cTemplateResRef);
    m_nMaxHitPoints = Template().m_nHitPoints;
}

const CResPlaceable& CArtPlaceable::Template() const {
    return static_cast<const CResPlaceable&>(*m_pTemplate);
}

int CArtPlaceable::Load(CResGFF* file, CResStruct* owner) {
    if (!CGameObject::Load(file, owner))
        return 0;
    const SavedFields fields(file, owner);
    ForEachField(*this, Template().m_nStartState,
                 [&](GffLabel label, auto& value, auto usual) { fields.Read(label, value, usual); });
    m_nLocked = fields.Value<uint8_t>("Locked");
    m_nTransparent = fields.Value<uint8_t>("Transparent", 1);
    fields.Read("Alpha", m_fStoredAlpha, 1);
    // A saved state that the machine doesn't know falls back to the template's start state.
    // Without a machine any number is kept.
    if (const CFSM* machine = Template().m_pMachine.get(); machine && !machine->GetStateTag(m_nState))
        m_nState = Template().m_nStartState;
    return 1;
}

int CArtPlaceable::Save(CResGFF* file, CResStruct* owner) {
    SavedFields fields(file, owner);
    ForEachField(*this, Template().m_nStartState,
                 [&](GffLabel label, const auto& value, auto usual) { fields.Write(label, value, usual); });
    // A lock value whose low byte is 0 must stay a lock.
    fields.Write("Locked", static_cast<uint8_t>(m_nLocked < 0 ? 1 : std::min(m_nLocked, UINT8_MAX)));
    fields.Write("Transparent", static_cast<uint8_t>(m_nTransparent), 1);
    fields.Write("Alpha", m_fStoredAlpha, 1);
    return CGameObject::Save(file, owner);
}

int CArtPlaceable::Activate() {
    const CArea* area = GetArea();
    // A second call changes nothing and still succeeds; without an area the call fails.
    if (!area || m_pAnimBase)
        return area != nullptr;
    m_pAnimBase = std::make_unique<CAnimBase>(ModelKind::Placeable);
    m_pAnimBase->m_oidOwner = GetId();
    if (Template().m_model.IsValid() && m_pAnimBase->LoadModel(Template().m_model)) {
        m_walkMesh.Load(Template().m_model, WalkMeshKind::Placeable);
        m_pCdTree = std::make_unique<CCdTree>();
        // An empty tree is dropped, because HasCollisionVolume goes by the pointer alone.
        if (!m_pCdTree->BuildUnknown(GetBodyModel(), 0) || m_pCdTree->GetColliders().empty())
            m_pCdTree.reset();
    }
    CGameObject::Activate();
    // The walk mesh has to be loaded by now, since placing the body moves the mesh and blocks
    // cells with it.
    PlaceBody();
    m_pAnimBase->AttachToScene(area->GetScene());
    PlayStateAnimation({});
    if (Gob* body = GetBodyModel())
        body->SetModAlpha(m_fStoredAlpha);
    m_cEffects.Activate();
    // What can be smashed is a target in the fights around it.
    if (m_nHitPoints > 0 && !IsIndestructible())
        m_triggerList.AddToCombatAreas(0);
    return 1;
}

int CArtPlaceable::Deactivate(int argument) {
    if (GetInputHolder() == this)
        RelinquishInput();
    RemoveMarks();
    m_triggerList.RemoveFromCombatAreas(0);
    // The cells are freed while the area can still be reached and before the body goes.
    ToggleHexGridPatch(0);
    m_cVisualEffects.KillAllVisualEffects();
    CCrustEffect::DestroyAllEffects(GetId());
    m_pCdTree.reset();
    m_pAnimBase.reset();
    m_fStoredAlpha = 1;
    return CGameObject::Deactivate(argument);
}

void CArtPlaceable::SetPositionFar(const Vector& position, int heightCheck) {
    CGameObject::SetPositionFar(position, heightCheck);
    // Before activation only the position is stored, and Activate places the body there later.
    if (m_pAnimBase)
        PlaceBody();
}

void CArtPlaceable::Update() {
    // Scripts turn a placeable through its positional aspect.
    if (m_pAnimBase && m_cPositional.m_vOrientation != m_vBodyOrientation)
        PlaceBody();
    // PutPlayerBeside sets this flag afresh, so it is tried with each update until the scene is
    // over or he has left the thing.
    if (m_bWaitsForScene)
        PutPlayerBeside();
    DefaultUpdate();
}

void CArtPlaceable::PlaceBody() {
    const Pose pose{m_cPositional.m_vPosition, m_cPositional.GetQuaternion()};
    m_vBodyOrientation = m_cPositional.m_vOrientation;
    m_pAnimBase->SetPositionFar(pose.position);
    m_pAnimBase->SetOrientation(pose.orientation);
    // The mesh must be in the world before the next two calls, which test cells and the player
    // against it.
    m_walkMesh.TransformToWorld(pose);
    ToggleHexGridPatch(1);
    PutPlayerBeside();
    m_triggerList.m_oidOwner = GetId();
    m_triggerList.m_triggers = GetArea()->InSubAreas(pose.position);
}

void CArtPlaceable::PlayStateAnimation(const CExoString& transition) {
    Gob* model = GetBodyModel();
    if (!model)
        return;
    const auto play = [&](const char* name, int flags) {
        float length = 0;
        if (!model->GetAnimationInfo(name, &length, nullptr))
            return false;
        model->PlayAnimation(name, 1, flags, 0, DefaultTransition, nullptr);
        return true;
    };
    const CFSM* machine = Template().m_pMachine.get();
    const char* resting = machine ? machine->GetStateAnimation(m_nState) : "default";
    // A transition plays once with the resting animation queued behind it. If there is none, or
    // the model lacks it, the resting animation starts at once without a fade.
    const bool moves = !transition.IsEmpty() && play(transition.CStr(), AnimFlag::PlayOnce);
    play(resting ? resting : "", moves ? AnimFlag::Queued : AnimFlag::NoFadeIn);
}

Gob* CArtPlaceable::GetBodyModel() const {
    return m_pAnimBase ? static_cast<Gob*>(m_pAnimBase->GetModel()) : nullptr;
}

float CArtPlaceable::GetPersonalSpace() const {
    if (m_walkMesh.GetNumTriangles() == 0)
        return 0;
    const Vector size = m_walkMesh.GetMax() - m_walkMesh.GetMin();
    // Half the shorter side of the box around the mesh: 2 by 0.6 gives 0.3.
    return std::min(size.x, size.y) / 2;
}

const CCollisionMesh* CArtPlaceable::GetBlockingMesh() const {
    const bool blocks = m_pAnimBase && m_walkMesh.GetNumTriangles() > 0 &&
                        !HasFlag(GameObjectFlag::NoCollision) &&
                        !std::ranges::count(Template().m_passableStates, m_nState);
    return blocks ? &m_walkMesh : nullptr;
}

bool CArtPlaceable::Covers(const Vector& point, float radius) const {
    const CCollisionMesh* mesh = GetBlockingMesh();
    const HeightBand body = BodyAt(point);
    if (!mesh || mesh->GetMin().z > body.high || mesh->GetMax().z < body.low)
        return false;
    // The mesh may be nothing but upright walls. A point lies within them when it is walled in on all sides.
    const float across = magnitude(mesh->GetMax() - mesh->GetMin());
    const auto isWalled = [&](const Vector& side) {
        CWalkHitInfo wall;
        return mesh->SweepCircle(point, point + side * across, 0, body, wall);
    };
    return mesh->DistanceToWall(point, radius, body, Blocking_NonWalkable) < radius ||
           std::ranges::all_of(std::array{xaxis, -xaxis, yaxis, -yaxis}, isWalled);
}

bool CArtPlaceable::BlocksCell(const CGrid& grid, int cell) const {
    if (!m_bPatchesGrid || !GetBlockingMesh())
        return false;
    const float margin = grid.GetCellSize() * PatchMargin;
    const Vector middle = (m_walkMesh.GetMin() + m_walkMesh.GetMax()) / 2;
    // A circle around the mesh's middle rules out distant cells cheaply, before Covers tests the
    // walls. With cells of 0.5 the margin is 0.255.
    const float reach = magnitude(Flat(m_walkMesh.GetMax() - middle)) + margin;
    const Vector centre = grid.GetCenterOfCell(cell) + zaxis * middle.z;
    return magnitude(centre - middle) <= reach && Covers(centre, margin);
}

// A cell that another placeable covers, too, stays blocked, and becomes that one's to free.
void CArtPlaceable::FreeCells(CGrid& grid) {
    if (m_patchedCells.empty())
        return;
    const std::vector<CGameObject*> placeables = Objects().GetAll(ObjectType::ArtPlaceable);
    // The list is emptied before the loop, and a cell handed on keeps its first cost. If A blocked
    // a cell of cost 3 that B covers too, B takes over the 3 and restores it when it lets go.
    for (const auto& [cell, cost] : std::exchange(m_patchedCells, {})) {
        const auto other = std::ranges::find_if(placeables, [&](CGameObject* object) {
            return object != this && object->AsCArtPlaceable()->BlocksCell(grid, cell);
        });
        if (other == placeables.end())
            grid.SetCost(cell, cost);
        else
            (*other)->AsCArtPlaceable()->m_patchedCells.emplace_back(cell, cost);
    }
}

int CArtPlaceable::ToggleHexGridPatch(int on) {
    const CArea* area = GetArea();
    if (!area)
        return 1;
    CGrid& grid = area->GetGrid();
    // Old cells are freed first, so a call after a move or a change of state leaves none behind.
    // BlocksCell reads the switch, so it must be set before the loop; with it off, the loop blocks
    // nothing.
    FreeCells(grid);
    m_bPatchesGrid = on;
    for (int cell = 0; cell < grid.GetCellCount(); ++cell) {
        // Cells that are blocked already are passed over, so their blocked cost is never recorded
        // as one to restore.
        if (grid.GetCost(cell) < Cost_Blocked && BlocksCell(grid, cell)) {
            m_patchedCells.emplace_back(cell, grid.GetCost(cell));
            grid.SetCost(cell, Cost_Blocked);
        }
    }
    return 1;
}

// Whoever has room to walk about in a hollow thing may be kept there on purpose.
bool CArtPlaceable::HoldsFast(const Vector& point) const {
    constexpr float RoomToWalk = 2;
    // In the middle of a closet 3 across, the walls are 1.5 away and he is held. In a hollow 5
    // across they are 2.5 away, and he may stay.
    return Covers(point, 0) &&
           m_walkMesh.DistanceToWall(point, RoomToWalk, BodyAt(point), Blocking_NonWalkable) < RoomToWalk;
}

void CArtPlaceable::PutPlayerBeside() {
    constexpr float Anywhere = 1000;
    const CArea* area = GetArea();
    CPlayerCreature* player = Player();
    const bool isHeld = area && player && player->GetAnimBase() && HoldsFast(player->GetPosition());
    // A scene may carry him along in the thing, or let him out again. A talk that is on its way continues the scene.
    m_bWaitsForScene = isHeld && (IsCutsceneRunning() || player->m_pAI->m_bDelayedConversation);
    if (!isHeld || m_bWaitsForScene)
        return;
    const auto findPlace = [&](int reachable, Vector& place) {
        return area->ComputeSafeLocation(player->GetPosition(), Anywhere, &player->GetPathInfo(), reachable,
                                         &place);
    };
    // A place that he can reach is preferred, then any other. If neither is found, he stays where
    // he is.
    if (Vector place{}; findPlace(true, place) || findPlace(false, place))
        player->SetPosition(place);
}

const CWalkToPoint* CArtPlaceable::GetNearestWalkTo(const Vector& from) const {
    const auto& points = Template().m_walkToPoints;
    // Distances are measured in the world, height included, and the first of equally near points
    // wins. The result points into the template and must not outlive it.
    const auto nearest = std::ranges::min_element(points, {}, [&](const CWalkToPoint& point) {
        return magnitude(point.GetWorldPosition(m_cPositional.m_vPosition, m_cPositional.GetQuaternion()) -
                         from);
    });
    return nearest == points.end() ? nullptr : &*nearest;
}

bool CArtPlaceable::GetActionPoint(const Vector& from, Vector& point) const {
    const CWalkToPoint* nearest = GetNearestWalkTo(from);
    // Without walk-to points `point` is left as it was.
    if (nearest)
        point = nearest->GetWorldPosition(m_cPositional.m_vPosition, m_cPositional.GetQuaternion());
    return nearest != nullptr;
}
