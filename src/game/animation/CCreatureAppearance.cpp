/*
 * Dresses a creature from table rows: an appearance row gives the body model and the movement
 * figures, a heads row gives the head. The body has to come first, because a fitting head is
 * chosen by the neck socket of m_nAppearance, which LoadBody sets, and because ReadMovement
 * assigns the mask of blocked animation groups to which LoadHead adds. LoadBody also raises
 * m_bBodyChanged, which makes the next CreateHeadAppearance load a head of the same type again.
 * The models are reached through m_pAnimBase, which may be null, and the body is looked up at each
 * use instead of being kept.
 */
#include "game/animation/CCreatureAppearance.h"

#include "core/base/CExoDebug.h"
#include "core/formats/C2DA.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/effects/visual/CCrustEffect.h"
#include "game/world/CRules.h"
#include "game/world/TableRow.h"
#include "platform/text/Ascii.h"
#include "platform/win32/runtime/Runtime.h"

namespace {

// In the order of SkeletonType.
constexpr const char* SkeletonNames[] = {"human", "golem", "rat", "toad",   "elephant",
                                         "bull",  "horse", "fox", "dweller"};

// ChooseHead's answer when nothing fits. It differs from NoRow, which m_nHeadType holds while no
// head is loaded.
constexpr int NoHead = -1;
constexpr float UsualHeight = 1.5f;
constexpr int UntilFinished = -2;

// An empty cell gives 0, and a column that isn't there the table's default.
float ReadFloat(int appearance, const char* column) {
    // Stays 0 when there is no appearance table, so callers get a number in any case.
    float value = 0;
    if (const C2DA* table = g_pRules->m_tables.GetAppearanceTable())
        table->GetFLOATEntry(appearance, column, &value);
    return value;
}

int ReadInt(int appearance, const char* column) {
    int value = 0;
    if (const C2DA* table = g_pRules->m_tables.GetAppearanceTable())
        table->GetINTEntry(appearance, column, &value);
    return value;
}

// A 0 counts as not given: DriveMaxSpeed 0 becomes 6, while 0.5 is kept. A row therefore can't ask
// for a speed of 0.
float ReadSpeed(int appearance, const char* column, float usual) {
    const float value = ReadFloat(appearance, column);
    return value == 0 ? usual : value;
}

void WarnOfMissingHead(const CResRef& model, int headType) {
    CExoString message;
    if (model.IsValid() && !(model == "INVALID"))
        message.Format("CCreatureAppearance::CreateHeadAppearance(): Failed to load head model.  "
                       "Missing resource: %s.mdl",
                       model.GetResRefStr());
    else
        message.Format("CCreatureAppearance::CreateHeadAppearance(): Failed to load head model.  "
                       "Heads 2da claims there is no head for appearance type %d.",
                       headType);
    CExoDebug::Warning(__LINE__, __FILE__, message.CStr());
}

} // namespace

CCreatureAppearance::CCreatureAppearance(CAnimBaseHead* animBase)
    : m_pAnimBase(animBase) {
    if (!animBase)
        CExoDebug::Warning(__LINE__, __FILE__, "CCreatureAppearance(): pAnimBase is NULL!");
}

// An answer other than null also proves that m_pAnimBase is there. The height methods rely on this
// when they ask it for the position.
CZypObject* CCreatureAppearance::Body() const {
    return m_pAnimBase ? m_pAnimBase->GetModel() : nullptr;
}

// The movement figures are read even when the row is unchanged, which also undoes changes made to
// m_fMaxSpeed since. Trouble with the model is reported in LoadBody and not through the result.
bool CCreatureAppearance::CreateBodyAppearance(int appearance) {
    ReadMovement(appearance);
    if (m_pAnimBase && appearance != m_nAppearance)
        LoadBody(TableRow(RulesTable::Appearance, appearance));
    return true;
}

void CCreatureAppearance::ReadMovement(int appearance) {
    m_fDriveAccl = ReadSpeed(appearance, "DRIVEACCL", 25);
    m_fMaxSpeed = m_fDriveMaxSpeedBase = m_fDriveMaxSpeed = ReadSpeed(appearance, "DriveMaxSpeed", 6);
    m_fDriveAnimSneak = ReadSpeed(appearance, "DriveAnimSneak", 0.7f);
    m_fDriveAnimWalk = ReadSpeed(appearance, "DriveAnimWalk", 2);
    m_fDriveAnimJog = ReadSpeed(appearance, "DriveAnimJog", 3);
    m_fDriveAnimRun = ReadSpeed(appearance, "DriveAnimRun", 4);
    m_nSpinRate = ReadInt(appearance, "SpinRate");
    m_nAnimModBase = ReadInt(appearance, "AnimModBase");
    // Starts the mask afresh from the body's row. LoadHead then ORs the head's groups into it.
    m_nAnimGroupsBlocked = ReadInt(appearance, "AnimGroupsBlocked");
    m_fAnimMoveScale = ReadFloat(appearance, "AnimMoveScale");
}

// The caller must have checked m_pAnimBase, which is used here without a test.
void CCreatureAppearance::LoadBody(const TableRow& row) {
    const CResRef model = row.Text("MODELA");
    if (!model.IsValid()) {
        const CExoString message =
            CExoString("CCreatureAppearance::CreateBodyAppearance(): Bad appearance index ") +
            CExoString(row.Index());
        CExoDebug::Assert(__LINE__, __FILE__, message.CStr());
    }
    if (!m_pAnimBase->LoadModel(model)) {
        const CExoString message =
            CExoString("CCreatureAppearance::CreateBodyAppearance(): Model not found ") + row.Text("MODELA");
        CExoDebug::Assert(__LINE__, __FILE__, message.CStr());
    }
    ClearHeadEnvMap();
    m_nAppearance = row.Index();
    m_bBodyChanged = true;
    SetSkeletonType(row.Text("SKELETON"));
    m_nCrustSkeleton = row.Int("CrustSkeleton");
    if (Body())
        Body()->SetPersonalSpace(row.Float("PERSPACE"));
    m_bPlayDamageAnimations = row.Int("PlayDamageAnimations", 1) != 0;
    m_sFloatyHook = row.Text("FloatyHook");
    m_bEvadeAI = row.Int("EvadeAI") == 1;
}

// The place in SkeletonNames is the enum's value: "Rat" matches "rat" at place 2 and gives the
// SkeletonType of value 2. A new name must go into both at the same place.
void CCreatureAppearance::SetSkeletonType(const CExoString& name) {
    const auto found = std::ranges::find_if(
        SkeletonNames, [&](const char* skeleton) { return EqualsIgnoringCase(skeleton, name.CStr()); });
    m_nSkeletonType = found == std::end(SkeletonNames) ? SkeletonType::Unknown
                                                       : static_cast<SkeletonType>(found - SkeletonNames);
}

bool CCreatureAppearance::CreateHeadAppearance(int headType, bool random) {
    if (!m_pAnimBase)
        return false;
    if (headType < 0)
        headType = ChooseHead(random);
    // NoHead counts as success, since a body without a fitting neck wants no head. LoadHead stands
    // last so that it runs only for a new type or a new body.
    if (headType != NoHead && (m_bBodyChanged || headType != m_nHeadType) && !LoadHead(headType))
        return false;
    ClearHeadEnvMap();
    return true;
}

// A socket of 0 or less means no head, and the table isn't even fetched. If rows 3, 8 and 12 fit,
// the plain choice is 3, and a random number of 7 gives 7 % 3 = 1, so row 8.
int CCreatureAppearance::ChooseHead(bool random) const {
    const int socket = TableRow(RulesTable::Appearance, m_nAppearance).Int("NeckSocketType");
    const C2DA* heads = socket > 0 ? g_pRules->m_tables.GetHeadsTable() : nullptr;
    std::vector<int> fitting;
    for (int row = 0; heads && row < heads->GetNumRows(); ++row) {
        if (TableRow(heads, row).Int("SocketType") == socket)
            fitting.push_back(row);
    }
    if (fitting.empty())
        return NoHead;
    return fitting[random ? rand_wincompatible() % fitting.size() : 0];
}

bool CCreatureAppearance::LoadHead(int headType) {
    const TableRow row(g_pRules->m_tables.GetHeadsTable(), headType);
    const CResRef model = row.Text("MODEL");
    m_bBodyChanged = false;
    // The old head goes before the new one is tried, so a failure leaves the creature without a
    // head.
    m_pAnimBase->UnloadModel(ModelPart::Head);
    if (!model.IsValid() || !m_pAnimBase->LoadModel(model, ModelPart::Head)) {
        // NoRow differs from the type just asked for, so a later request for it tries to load
        // again although m_bBodyChanged is already cleared.
        m_nHeadType = NoRow;
        WarnOfMissingHead(model, headType);
        return false;
    }
    m_nHeadType = headType;
    m_nAnimGroupsBlocked |= row.Int("AnimGroupsBlocked");
    return true;
}

void CCreatureAppearance::ClearHeadEnvMap() {
    m_pAnimBase->SetEnvMap(false, true, CResRef(), ModelPart::Head);
}

bool CCreatureAppearance::CreateSpawnCrust(int appearance) {
    const TableRow row(RulesTable::Appearance, appearance);
    if (!m_pAnimBase || !row.Has("SpawnCrust"))
        return false;
    const int crust = row.Int("SpawnCrust");
    if (crust == m_nSpawnCrust)
        return true;
    // Must come before the assignment below, because the old number tells which effect to end.
    CCrustEffect::Finish(m_pAnimBase->m_oidOwner, m_nSpawnCrust, false);
    m_nSpawnCrust = crust;
    return static_cast<bool>(CCrustEffect::Create(crust, m_pAnimBase->m_oidOwner, EffectLodability::Exempt,
                                                  UntilFinished, true, true));
}

bool CCreatureAppearance::InitShadowSets(int appearance) {
    if (!Body() || !g_pRules->m_tables.GetAppearanceTable())
        return false;
    const TableRow row(RulesTable::Appearance, appearance);
    m_fShadowScale = row.Float("ShadowScale", 1);
    m_cShadowModel = row.Text("ShadowModel");
    if (m_cShadowModel.IsValid())
        Body()->GraftShadowModel(row.Text("ShadowModel").CStr());
    return EnableFullShadows();
}

// The model is told only on a change. The flag is set only when there is a body, so a call that
// failed can be repeated.
bool CCreatureAppearance::EnableFullShadows() {
    if (m_bFullShadows)
        return true;
    if (!Body())
        return false;
    m_bFullShadows = true;
    Body()->TurnOnFullShadows();
    return true;
}

bool CCreatureAppearance::EnableHalfShadows() {
    if (!m_bFullShadows)
        return true;
    if (!Body())
        return false;
    m_bFullShadows = false;
    Body()->TurnOnHalfShadows();
    return true;
}

CZypObject* CCreatureAppearance::GetCameraFollowPart() const {
    // A part belongs to the model that has it, so the body is the answer with and without the hook.
    return Body();
}

// The bone's height is measured from the base's position: a bone at z 11.7 over a base at 10 gives
// 1.7. The vector starts at zero, and a z of exactly 0 is taken as no bone, which gives
// UsualHeight.
float CCreatureAppearance::GetHeight() const {
    if (!Body())
        return 0;
    Vector head{};
    Body()->GetPartPosition("HeadBone", &head, nullptr);
    return head.z == 0 ? UsualHeight : head.z - m_pAnimBase->GetPosition().z;
}

float CCreatureAppearance::GetHeadHeightOffset() const {
    Vector hook;
    // The hook has no value of its own yet, so it may be read only after GetPartPosition has
    // succeeded.
    if (!Body() || !Body()->GetPartPosition("CAMERAHOOK", &hook, nullptr))
        return GetHeight();
    return hook.z - m_pAnimBase->GetPosition().z;
}
