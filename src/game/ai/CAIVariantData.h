#pragma once

// The payload of an event in the AI master's queue: one object of one of five kinds, or nothing.
//
// It owns what it holds, and is moved from the sender to the queue and on to the receiver. Whatever the
// receiver doesn't take out is freed with it.

#include <cstdint>
#include <memory>
#include <variant>

class CForcedAction;
class CGameEffect;
class CResGFF;
class CResRef;
class CScriptEvent;
class CVirtualMachine;
struct CResStruct;
struct CVirtualMachineScript;

class CAIVariantData {
public:
    // Saves hold these numbers.
    enum class Kind : int32_t {
        ScriptEvent = 0,
        ResRef = 1,
        Effect = 2,
        ForcedAction = 3,
        Situation = 4,
        None = 5
    };

    CAIVariantData();
    // Null gives an empty payload.
    explicit CAIVariantData(std::unique_ptr<CScriptEvent> event);
    explicit CAIVariantData(std::unique_ptr<CResRef> name);
    explicit CAIVariantData(std::unique_ptr<CGameEffect> effect);
    explicit CAIVariantData(std::unique_ptr<CForcedAction> action);
    explicit CAIVariantData(std::unique_ptr<CVirtualMachineScript> situation);
    // The other one is left empty.
    CAIVariantData(CAIVariantData&& other) noexcept;
    CAIVariantData& operator=(CAIVariantData&& other) noexcept;
    ~CAIVariantData();

    Kind GetKind() const { return static_cast<Kind>(m_held.index()); }

    // Each leaves the payload empty. One of another kind is freed, and the result is null.
    std::unique_ptr<CScriptEvent> ReleaseAsCScriptEvent();
    std::unique_ptr<CResRef> ReleaseAsCResRef();
    std::unique_ptr<CForcedAction> ReleaseAsCForcedAction();
    std::unique_ptr<CVirtualMachineScript> ReleaseAsCVirtualMachineScript();
    void Free();

    // The fields are "Kind" and the struct "Payload". The machine saves and loads situations. Both give 1 on
    // success; a payload that can't be loaded is left empty.
    int Save(CResGFF* file, CResStruct* owner, CVirtualMachine& machine) const;
    int Load(CResGFF* file, CResStruct* owner, CVirtualMachine& machine);

private:
    template <class T>
    void Hold(std::unique_ptr<T> value);
    template <class T>
    const std::unique_ptr<T>& Held() const {
        return std::get<std::unique_ptr<T>>(m_held);
    }
    template <class T>
    std::unique_ptr<T> Release();

    // In the order of Kind. No pointer in here is null.
    std::variant<std::unique_ptr<CScriptEvent>, std::unique_ptr<CResRef>, std::unique_ptr<CGameEffect>,
                 std::unique_ptr<CForcedAction>, std::unique_ptr<CVirtualMachineScript>, std::monostate>
        m_held;
};
