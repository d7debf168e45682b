// What is added to a creature's models: the weapons of its style, and the animations of stunt models.

#include "core/base/CExoDebug.h"
#include "core/resources/CExoResMan.h"
#include "engine/models/Model.h"
#include "engine/models/ModelRegistry.h"
#include "engine/objects/CZypPart.h"
#include "engine/objects/Gob.h"
#include "engine/text/ConsoleText.h"
#include "game/Game.h"
#include "game/animation/CAnimBase.h"
#include "game/combat/CCdFighter.h"
#include "game/combat/styles/CStyleDescriptor.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/triggers/CTriggerList.h"

namespace {

// The priorities of added animations.
constexpr int SharedStunts = 0;
constexpr int OwnStunts = 1;

// Stunt models that need not exist are asked for while this lives.
class WithoutReports {
public:
    WithoutReports() = default;
    ~WithoutReports() { CExoResMan::m_sbSupressMissingResources = m_before; }
    WithoutReports(const WithoutReports&) = delete;
    WithoutReports& operator=(const WithoutReports&) = delete;

private:
    // The initialiser both switches the reports off and remembers the earlier setting, which the
    // destructor puts back, so nested uses unwind in the right order.
    int m_before = std::exchange(CExoResMan::m_sbSupressMissingResources, 1);
};

// Takes the hooks from `hook` on, for as long as there are any.
void Attach(CCreature& creature, std::span<const std::unique_ptr<CAnimBase>> weapons, size_t& hook) {
    Gob* body = creature.GetBodyModel();
    for (const auto& weapon : weapons) {
        // The hook index is shared by the two calls in EquipWeapons: with one main weapon on hook
        // 0, the second set goes on at hook 1. Weapons beyond the last hook aren't attached, and a
        // weapon without a model ends the loop for those after it.
        if (!body || hook >= creature.m_lstWeaponHooks.size() || !weapon->GetModel())
            return;
        weapon->AttachToScene(ActiveArea()->GetScene());
        weapon->GetModel()->AttachToPart(body, creature.m_lstWeaponHooks[hook++], AttachKind::Plain,
                                         AttachFlag::All);
    }
}

void ShowMismatch(const Gob* head, const CExoString& stunt) {
    constexpr int Column = 3, FirstRow = 4, Seconds = 10, Width = 70;
    const std::string stars(Width, '*');
    CExoString text;
    text.Format("HEAD %s loading stunt model %s. Supermodels don't match", head ? head->GetModelName() : "",
                stunt.CStr());
    int row = FirstRow;
    for (const char* line : {stars.c_str(), stars.c_str(), text.CStr(), stars.c_str(), stars.c_str()})
        ZypPostString(line, Column, row++, Seconds);
}

// The head gets the animations only when the body has.
void AddStunts(CCreature& creature, const CExoString& name, int priority) {
    for (Gob* model : creature.GetModels()) {
        // This relies on GetModels giving the body before the head, since the first model that
        // doesn't fit ends the loop.
        if (name.IsEmpty() || !creature.IsStuntModelValid(name, model, false))
            return;
        model->LoadAddInAnimations(name.CStr(), priority);
    }
}

} // namespace

bool CCreature::EnumWeapHooks(CZypPart* part) {
    return std::string_view(part->Name()).starts_with("WeapHook");
}

void CCreature::EquipWeapons(bool force) {
    if (IsPlayer() && g_EndingCombat)
        return;
    // The status uses up one call: the first after leaving a temporary style clears it and
    // attaches nothing, even with force.
    if (GetStatus(Status::LeavingTemporaryStyle)) {
        SetStatus(Status::LeavingTemporaryStyle, false);
        return;
    }
    CStyleDescriptor* style = GetValidStyleDescriptor();
    if (!style || !ActiveArea() || !(force || (IsInCombatMode() && m_pTriggerList->IsInCombatArea(true))))
        return;

    const bool hasWeapons = style->m_nLoadedWeaponCount > 0;
    style->LoadWeapon();
    if (hasWeapons && style->GetWeaponModels().empty())
        CExoDebug::Assert(__LINE__, __FILE__, "A creature's style has weapons but the animbases are NULL.");
    size_t hook = 0;
    Attach(*this, style->GetWeaponModels(), hook);
    Attach(*this, style->GetSecWeaponModels(), hook);

    if (m_pCdFighter) {
        const std::span<CCdTree> first = style->GetWeaponCdTrees(), second = style->GetSecWeaponCdTrees();
        m_pCdFighter->AttachWeapons(first.data(), static_cast<int>(first.size()), second.data(),
                                    static_cast<int>(second.size()));
        // The fighter has just been given pointers into the style's own trees, so it also gets a
        // counted reference to the style they belong to.
        m_pCdFighter->HoldWeapons(style->AddRef());
    }
}

bool CCreature::IsStuntModelValid(const CExoString& name, Gob* model, bool verbose) {
    const Model* stunt = FindModel(name.CStr());
    if (!stunt)
        return false;
    // The stunt fits if its direct supermodel is found somewhere in the model's chain of
    // supermodels. With a chain A, B, C, a stunt built on B fits and one built on D doesn't; nor
    // does one without a supermodel, as the loop ends before it could compare null.
    for (const Model* super = model && model->m_model ? model->m_model->m_supermodel : nullptr; super;
         super = super->m_supermodel) {
        if (super == stunt->m_supermodel)
            return true;
    }
    // A mismatch also clears the SwitchingStyle status unless the creature is transforming, so
    // this is more than a question. A stunt that wasn't found has returned earlier and leaves the
    // status alone.
    if (!GetStatus(Status::Transforming))
        SetStatus(Status::SwitchingStyle, false);
    if (verbose)
        ShowMismatch(GetHeadModel(), name);
    return false;
}

void CCreature::LoadSharedCombatStuntmodel() {
    constexpr const char* Name = "S_Combat_";
    if (!m_pAnimBase)
        CExoDebug::Assert(__LINE__, __FILE__, "Animbase doesn't exist. We're in trouble.");
    const WithoutReports unreported;
    // Head and body are tested apart, so either can get the stunts without the other, unlike in
    // AddStunts.
    for (Gob* model : {GetHeadModel(), GetBodyModel()}) {
        if (model && IsStuntModelValid(Name, model, false))
            model->LoadAddInAnimations(Name, SharedStunts);
    }
}

void CCreature::AttachAreaStuntModel() {
    if (!GetBodyModel())
        return;
    // Most areas have no stunts of their own.
    {
        // The reports are held back until the end of this block only, so the stunt model named in
        // the appearance row below is looked up with the earlier setting in force again.
        const WithoutReports unreported;
        if (ActiveArea())
            AddStunts(*this, ActiveArea()->m_cTemplateResRef.GetResRefStr(), SharedStunts);
        AddStunts(*this, "S_Area_", SharedStunts);
    }
    AddStunts(*this, GetAppearanceRow().Text("AreaStuntModel"), OwnStunts);
}
