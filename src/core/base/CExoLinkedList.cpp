/*
 * Chains nodes in both directions, with the head and tail pointers taking the place of the missing
 * neighbours at the ends. Link() does every insertion and Remove() every removal, so these two
 * keep the links and the count in step. A position is a plain node pointer and is invalid once its
 * node has been removed.
 */
#include "core/base/CExoLinkedList.h"

#include "core/base/CExoDebug.h"

CExoLinkedList::~CExoLinkedList() {
    // Remove() moves m_pHead on, which ends the loop. The data pointers are dropped, not freed.
    while (m_pHead)
        Remove(m_pHead);
}

// The two neighbours must be adjacent, with null for an end. In an empty list both are null, so
// the node becomes head and tail.
CExoLinkedListNode* CExoLinkedList::Link(void* data, CExoLinkedListNode* previous, CExoLinkedListNode* next) {
    auto* node = new CExoLinkedListNode{previous, next, data};
    (previous ? previous->m_pNext : m_pHead) = node;
    (next ? next->m_pPrevious : m_pTail) = node;
    m_nCount++;
    return node;
}

CExoLinkedListNode* CExoLinkedList::AddBefore(void* data, CExoLinkedListNode* position) {
    if (position)
        return Link(data, position->m_pPrevious, position);
    CExoDebug::Warning(__LINE__, __FILE__, "CExoLinkedList::AddBefore() Position parameter is NULL");
    return nullptr;
}

void* CExoLinkedList::GetAtPos(CExoLinkedListNode* position) const {
    if (position)
        return position->m_pData;
    CExoDebug::Warning(__LINE__, __FILE__, "CExoLinkedList::GetAtPos() Position paramter is NULL");
    return nullptr;
}

void* CExoLinkedList::GetNext(CExoLinkedListNode*& position) const {
    if (!position) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoLinkedList::GetNext() Position paramter is NULL");
        return nullptr;
    }
    // Moves first, then reads: from the first of A, B this gives B. A walk that removes nodes must
    // move on before it removes the one behind.
    position = position->m_pNext;
    return position ? position->m_pData : nullptr;
}

void* CExoLinkedList::GetPrev(CExoLinkedListNode*& position) const {
    if (!position) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoLinkedList::GetPreviousg() Position paramter is NULL");
        return nullptr;
    }
    position = position->m_pPrevious;
    return position ? position->m_pData : nullptr;
}

void* CExoLinkedList::Remove(CExoLinkedListNode* position) {
    if (!position) {
        CExoDebug::Warning(__LINE__, __FILE__, "CExoLinkedList::Remove() Position paramter is NULL");
        return nullptr;
    }
    (position->m_pPrevious ? position->m_pPrevious->m_pNext : m_pHead) = position->m_pNext;
    (position->m_pNext ? position->m_pNext->m_pPrevious : m_pTail) = position->m_pPrevious;
    m_nCount--;
    void* data = position->m_pData;
    delete position;
    return data;
}

void* CExoLinkedList::RemoveHead() {
    if (m_pHead)
        return Remove(m_pHead);
    CExoDebug::Warning(__LINE__, __FILE__, "CExoLinkedList::RemoveHead() Removing from empty List");
    return nullptr;
}
