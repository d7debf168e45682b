#pragma once

// A doubly linked list of untyped pointers. It owns its nodes, not what they point to. A node is a position
// in the list; a null one warns and gives null.
//
//     for (auto* at = list.GetHead(); at; list.GetNext(at))
//         Use(list.GetAtPos(at));

#include <cstdint>

struct CExoLinkedListNode {
    CExoLinkedListNode* m_pPrevious;
    CExoLinkedListNode* m_pNext;
    void* m_pData;
};

class CExoLinkedList {
public:
    CExoLinkedList() = default;
    ~CExoLinkedList();
    CExoLinkedList(const CExoLinkedList&) = delete;
    CExoLinkedList& operator=(const CExoLinkedList&) = delete;

    CExoLinkedListNode* GetHead() const { return m_pHead; }
    CExoLinkedListNode* GetTail() const { return m_pTail; }
    uint32_t GetCount() const { return m_nCount; }

    CExoLinkedListNode* AddHead(void* data) { return Link(data, nullptr, m_pHead); }
    CExoLinkedListNode* AddTail(void* data) { return Link(data, m_pTail, nullptr); }
    CExoLinkedListNode* AddBefore(void* data, CExoLinkedListNode* position);

    void* GetAtPos(CExoLinkedListNode* position) const;

    // Move the position and give the data there. Past the last node both are null.
    void* GetNext(CExoLinkedListNode*& position) const;
    void* GetPrev(CExoLinkedListNode*& position) const;

    void* Remove(CExoLinkedListNode* position);
    void* RemoveHead();

private:
    CExoLinkedListNode* Link(void* data, CExoLinkedListNode* previous, CExoLinkedListNode* next);

    CExoLinkedListNode* m_pHead = nullptr;
    CExoLinkedListNode* m_pTail = nullptr;
    uint32_t m_nCount = 0;
};
