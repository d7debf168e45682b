/*
 * Reads, saves and restores the parameters of a queued action. A parameter's type isn't stored
 * beside it: it follows from the alternative that its variant holds, and its number goes into the
 * save, where Load uses it to choose what to read. Save and Load must therefore agree on the order
 * of the alternatives.
 */
#include "game/ai/CAIActionNode.h"

#include "core/script/CVirtualMachine.h"
#include "game/world/SavedFields.h"

CAIActionNode::ParameterType CAIActionNode::GetType(int index) const {
    // The variant counts from 0 and the types from 1, since 0 stands for none. An object id is
    // alternative 2, which gives Object = 3.
    return Has(index) ? static_cast<ParameterType>(m_parameters[index].index() + 1) : ParameterType::None;
}

std::unique_ptr<CVirtualMachineScript> CAIActionNode::ReleaseSituation(int index) {
    if (GetType(index) != ParameterType::Situation)
        return nullptr;
    // Only the pointer is moved out. The emptied parameter keeps its place and type, so later
    // indices stay right and a second call gives null.
    return std::move(std::get<Situation>(m_parameters[index]));
}

void CAIActionNode::Add(const Vector& value) {
    for (const float coordinate : {value.x, value.y, value.z})
        Add(coordinate);
}

void CAIActionNode::Save(SavedFields fields, CVirtualMachine& machine) const {
    fields.Write("Action", m_nActionId);
    fields.Write("Group", m_nGroupId);
    int index = 0;
    for (SavedFields& saved : fields.AddList("Params", m_parameters.size(), 0)) {
        saved.Write("Type", GetType(index));
        const auto write = [&]<class T>(const T& value) {
            if constexpr (!std::is_same_v<T, Situation>)
                saved.Write("Value", value);
            else if (value)
                machine.SaveScriptSituation_Internal(value.get(), saved.File(), saved.AddStruct("Value", 0).Struct());
        };
        std::visit(write, m_parameters[index++]);
    }
}

std::optional<CAIActionNode> CAIActionNode::Load(const SavedFields& fields, CVirtualMachine& machine) {
    CAIActionNode node(fields.Value<ActionId>("Action"), fields.Value<uint16_t>("Group"));
    const std::vector<SavedFields> parameters = fields.GetList("Params");
    // The constructor checks its number of values when it is compiled, so a count that comes from
    // a save has to be checked here.
    if (parameters.size() > MaximumParameters)
        return std::nullopt;
    for (const SavedFields& saved : parameters) {
        switch (saved.Value<ParameterType>("Type")) {
        case ParameterType::Integer: node.Add(saved.Value<int32_t>("Value")); break;
        case ParameterType::Float: node.Add(saved.Value<float>("Value")); break;
        case ParameterType::Object: node.Add(saved.Value<CObjectId>("Value")); break;
        case ParameterType::String: node.Add(saved.Value<CExoString>("Value")); break;
        case ParameterType::Situation: {
            CVirtualMachineScript* situation = nullptr;
            if (!machine.LoadScriptSituation_Internal(&situation, saved.File(), saved.GetStruct("Value").Struct()))
                return std::nullopt;
            node.Add(Situation(situation));
            break;
        }
        default: return std::nullopt;
        }
    }
    return node;
}
