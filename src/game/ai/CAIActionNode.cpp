#include "game/ai/CAIActionNode.h"

CAIActionNode::ParameterType CAIActionNode::GetType(int index) const {
    return Has(index) ? static_cast<ParameterType>(m_parameters[index].index() + 1) : ParameterType::None;
}

std::unique_ptr<CVirtualMachineScript> CAIActionNode::ReleaseSituation(int index) {
    if (GetType(index) != ParameterType::Situation)
        return nullptr;
    return std::move(std::get<Situation>(m_parameters[index]));
}

void CAIActionNode::Add(const Vector& value) {
    for (const float coordinate : {value.x, value.y, value.z})
        Add(coordinate);
}
