/*
 * Keeps the entries in order of construction, so the newest is at the back, and calls the hook
 * after each change, when GetNewest is already up to date.
 */
#include "input/CInputTypeManager.h"

#include "input/Hooks.h"

#include <vector>

static std::vector<const CInputTypeManager*> s_stack;

CInputTypeManager::CInputTypeManager(eInputType type)
    : m_type(type) {
    s_stack.push_back(this);
    g_inputHooks.inputTypeChanged();
}

CInputTypeManager::~CInputTypeManager() {
    std::erase(s_stack, this);
    g_inputHooks.inputTypeChanged();
}

std::optional<eInputType> CInputTypeManager::GetNewest() {
    return s_stack.empty() ? std::nullopt : std::optional(s_stack.back()->m_type);
}
