/*
 * Holds the one object that travels with an event, and saves and loads it. The constructors and
 * Load fill it through Hold, and the release methods empty it through Release, which together keep
 * null pointers out of the variant. The position of the held alternative is the kind, and this
 * number is saved, so neither order may change alone. Load makes a blank object of the saved kind
 * and has it read its own fields, except for situations, which the machine creates.
 */
#include "game/ai/CAIVariantData.h"

#include "core/script/CVirtualMachine.h"
#include "game/ai/CForcedAction.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/CGameEffect.h"
#include "game/world/SavedFields.h"

#include <utility>

template <class T>
void CAIVariantData::Hold(std::unique_ptr<T> value) {
    // Null becomes the empty state, so whoever sees a kind other than None can use the object
    // without a test.
    if (value)
        m_held = std::move(value);
    else
        Free();
}

template <class T>
std::unique_ptr<T> CAIVariantData::Release() {
    // The payload is emptied before the kind is compared. Asking for a name while an effect is
    // held gives null, and the effect is freed with the local variable.
    auto held = std::exchange(m_held, std::monostate());
    auto* wanted = std::get_if<std::unique_ptr<T>>(&held);
    return wanted ? std::move(*wanted) : nullptr;
}

CAIVariantData::CAIVariantData()
    : m_held(std::monostate()) {}

CAIVariantData::CAIVariantData(std::unique_ptr<CScriptEvent> event) {
    Hold(std::move(event));
}

CAIVariantData::CAIVariantData(std::unique_ptr<CResRef> name) {
    Hold(std::move(name));
}

CAIVariantData::CAIVariantData(std::unique_ptr<CGameEffect> effect) {
    Hold(std::move(effect));
}

CAIVariantData::CAIVariantData(std::unique_ptr<CForcedAction> action) {
    Hold(std::move(action));
}

CAIVariantData::CAIVariantData(std::unique_ptr<CVirtualMachineScript> situation) {
    Hold(std::move(situation));
}

CAIVariantData::CAIVariantData(CAIVariantData&& other) noexcept
    : m_held(std::exchange(other.m_held, std::monostate())) {}

CAIVariantData& CAIVariantData::operator=(CAIVariantData&& other) noexcept {
    // Moving a payload onto itself keeps its object, which is taken out first and then put back.
    m_held = std::exchange(other.m_held, std::monostate());
    return *this;
}

// This stands here because the header only declares the held types, and a unique_ptr needs the
// complete type to delete its object.
CAIVariantData::~CAIVariantData() = default;

std::unique_ptr<CScriptEvent> CAIVariantData::ReleaseAsCScriptEvent() {
    return Release<CScriptEvent>();
}

std::unique_ptr<CResRef> CAIVariantData::ReleaseAsCResRef() {
    return Release<CResRef>();
}

std::unique_ptr<CForcedAction> CAIVariantData::ReleaseAsCForcedAction() {
    return Release<CForcedAction>();
}

std::unique_ptr<CVirtualMachineScript> CAIVariantData::ReleaseAsCVirtualMachineScript() {
    return Release<CVirtualMachineScript>();
}

void CAIVariantData::Free() {
    m_held = std::monostate();
}

int CAIVariantData::Save(CResGFF* file, CResStruct* owner, CVirtualMachine& machine) const {
    // An empty payload writes no fields at all. Load takes a missing kind as None and reports
    // success.
    if (GetKind() == Kind::None)
        return 1;
    SavedFields fields(file, owner);
    fields.Write("Kind", GetKind(), Kind::None);
    SavedFields payload = fields.AddStruct("Payload", 0);
    switch (GetKind()) {
    case Kind::ScriptEvent:
        return Held<CScriptEvent>()->SaveEvent(file, payload.Struct());
    case Kind::Effect:
        return Held<CGameEffect>()->SaveGameEffect(file, payload.Struct());
    case Kind::ForcedAction:
        return Held<CForcedAction>()->SaveForcedAction(file, payload.Struct());
    case Kind::Situation:
        return machine.SaveScriptSituation_Internal(Held<CVirtualMachineScript>().get(), file,
                                                    payload.Struct());
    // Only a name gets here, since None has returned above.
    default:
        payload.Write("ResRef", *Held<CResRef>());
        return 1;
    }
}

int CAIVariantData::Load(CResGFF* file, CResStruct* owner, CVirtualMachine& machine) {
    Free();
    const SavedFields fields(file, owner);
    Kind kind;
    fields.Read("Kind", kind, Kind::None);
    SavedFields payload = fields.GetStruct("Payload");
    switch (kind) {
    case Kind::ScriptEvent:
        Hold(std::make_unique<CScriptEvent>());
        return Held<CScriptEvent>()->LoadEvent(file, payload.Struct());
    case Kind::ResRef:
        Hold(std::make_unique<CResRef>());
        payload.Read("ResRef", *Held<CResRef>());
        return 1;
    case Kind::Effect:
        Hold(std::make_unique<CGameEffect>(CGameEffect::NoId));
        return Held<CGameEffect>()->LoadGameEffect(file, payload.Struct());
    case Kind::ForcedAction:
        Hold(std::make_unique<CForcedAction>());
        return Held<CForcedAction>()->LoadForcedAction(file, payload.Struct());
    case Kind::Situation: {
        // If the machine sets no situation, the pointer stays null and Hold leaves the payload
        // empty.
        CVirtualMachineScript* situation = nullptr;
        const int loaded = machine.LoadScriptSituation_Internal(&situation, file, payload.Struct());
        Hold(std::unique_ptr<CVirtualMachineScript>(situation));
        return loaded;
    }
    default:
        // None gives 1, as an empty payload is valid. A number that is no kind gives 0.
        return kind == Kind::None;
    }
}
