#pragma once

// One entry of a game object's queue of actions. ActionId.h lists the parameters of each action.
//
//     CAIActionNode node(ActionId::PushbackToPoint, NewActionGroup, destination, 2.5f);
//     const float speed = node.GetFloat(3);
//
// A parameter has the type of the value that was given for it, and a Vector becomes three floats. Values that
// could mean two types (unsigned, double) and more than twelve parameters don't compile.

#include "core/base/CExoString.h"
#include "core/math/Vector.h"
#include "core/script/CVirtualMachineScript.h"
#include "game/ai/ActionId.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <optional>
#include <variant>
#include <vector>

class CVirtualMachine;
class SavedFields;

class CAIActionNode {
public:
    static constexpr int MaximumParameters = 12;

    enum class ParameterType { None = 0, Integer = 1, Float = 2, Object = 3, String = 4, Situation = 5 };

    template <class... Values>
    CAIActionNode(ActionId action, uint16_t group, Values... values)
        : m_nActionId(action)
        , m_nGroupId(group) {
        static_assert((0 + ... + (std::is_same_v<Values, Vector> ? 3 : 1)) <= MaximumParameters);
        (Add(std::move(values)), ...);
    }

    int GetParameterCount() const { return static_cast<int>(m_parameters.size()); }
    ParameterType GetType(int index) const;

    // These give `otherwise` for a parameter that was left out or has another type.
    int32_t GetInteger(int index, int32_t otherwise = 0) const { return Get(index, otherwise); }
    float GetFloat(int index, float otherwise = 0) const { return Get(index, otherwise); }
    CObjectId GetObjectID(int index, CObjectId otherwise = {}) const { return Get(index, otherwise); }
    CExoString GetString(int index) const { return Get(index, CExoString()); }
    Vector GetVector(int first) const { return {GetFloat(first), GetFloat(first + 1), GetFloat(first + 2)}; }
    // Hands the situation over, so that it runs only once. Null when there is none.
    std::unique_ptr<CVirtualMachineScript> ReleaseSituation(int index);

    // A handler keeps its progress in the parameters. One that was left out stays left out.
    void SetInteger(int index, int32_t value) { Set(index, value); }
    void SetFloat(int index, float value) { Set(index, value); }

    // The fields are "Action", "Group" and the list "Params". Nothing is loaded from a damaged struct.
    void Save(SavedFields fields, CVirtualMachine& machine) const;
    static std::optional<CAIActionNode> Load(const SavedFields& fields, CVirtualMachine& machine);

    ActionId m_nActionId;
    uint16_t m_nGroupId;
    bool m_bInterruptible = true;
    uint8_t m_nApproaches = 0; // how often its object has set out to get near enough for it

private:
    using Situation = std::unique_ptr<CVirtualMachineScript>;
    // In the order of ParameterType.
    using Parameter = std::variant<int32_t, float, CObjectId, CExoString, Situation>;

    void Add(int32_t value) { m_parameters.emplace_back(std::in_place_type<int32_t>, value); }
    void Add(float value) { m_parameters.emplace_back(std::in_place_type<float>, value); }
    void Add(CObjectId value) { m_parameters.emplace_back(std::in_place_type<CObjectId>, value); }
    void Add(CExoString value) { m_parameters.emplace_back(std::move(value)); }
    void Add(Situation value) { m_parameters.emplace_back(std::move(value)); }
    void Add(const Vector& value);

    bool Has(int index) const { return index >= 0 && index < GetParameterCount(); }
    template <class T>
    T Get(int index, const T& otherwise) const {
        const T* value = Has(index) ? std::get_if<T>(&m_parameters[index]) : nullptr;
        return value ? *value : otherwise;
    }
    template <class T>
    void Set(int index, T value) {
        if (Has(index))
            m_parameters[index].emplace<T>(value);
    }

    std::vector<Parameter> m_parameters;
};
