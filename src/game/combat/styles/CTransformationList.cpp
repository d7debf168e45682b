/*
 * Keeps temporary styles as a stack: the entry at the back is the current one, and removing it
 * uncovers the one before.
 */
#include "game/combat/styles/CTransformationList.h"

void CTransformationList::AddTransformation(std::unique_ptr<CTemporaryStyle> entry, bool inherit) {
    // If the current entry returns to style 2, the new one does too, whatever it held before.
    if (inherit && !m_entries.empty())
        entry->m_nReturnStyle = m_entries.back()->m_nReturnStyle;
    m_entries.push_back(std::move(entry));
}

CTemporaryStyle* CTransformationList::GetCurrentTransformation() const {
    return m_entries.empty() ? nullptr : m_entries.back().get();
}

bool CTransformationList::IsEnding(int style) const {
    const CTemporaryStyle* current = GetCurrentTransformation();
    return current && current->m_nStyle == style && current->m_bEnding;
}

void CTransformationList::ClearCurrentTransformation() {
    if (!m_entries.empty())
        m_entries.pop_back();
}
