#pragma once

// The node of an intrusive, doubly linked list, from which the element class derives. A list is a pointer to
// its first element, which must stay where it is. An element leaves its list when it is destroyed.

template <class T>
class LinkList2 {
public:
    LinkList2() = default;
    LinkList2(const LinkList2&) = delete;
    LinkList2& operator=(const LinkList2&) = delete;
    virtual ~LinkList2() { Unlink(); }

    // The order for InsertSorted.
    virtual int NodeCompare(const T*) const { return 0; }

    T* Next() const { return m_pNext; }

    void Unlink() {
        if (m_pPrevious)
            m_pPrevious->m_pNext = m_pNext;
        else if (m_ppOwner)
            *m_ppOwner = m_pNext;
        if (m_pNext)
            m_pNext->m_pPrevious = m_pPrevious;
        m_pNext = m_pPrevious = nullptr;
        m_ppOwner = nullptr;
    }

    void PushFront(T*& head) {
        InsertAtFirst(head, [](const T*) { return true; });
    }

    void Append(T*& head) {
        InsertAtFirst(head, [](const T*) { return false; });
    }

    // Goes in front of the first node with which the comparison is not negative; without `before`, not
    // positive.
    void InsertSorted(T*& head, bool before) {
        InsertAtFirst(
            head, [&](const T* node) { return before ? NodeCompare(node) >= 0 : NodeCompare(node) <= 0; });
    }

    // Null outside the list.
    static T* At(T* head, int position) {
        for (; head && position != 0; position--)
            head = head->m_pNext;
        return head;
    }

    static void DeleteAll(T*& head) {
        for (T *node = head, *next; node; node = next) {
            next = node->m_pNext;
            delete node;
        }
    }

private:
    template <class Predicate>
    void InsertAtFirst(T*& head, Predicate goesBefore) {
        Unlink();
        for (m_pNext = head; m_pNext && !goesBefore(m_pNext); m_pNext = m_pNext->m_pNext)
            m_pPrevious = m_pNext;
        T* self = static_cast<T*>(this);
        (m_pPrevious ? m_pPrevious->m_pNext : head) = self;
        if (m_pNext)
            m_pNext->m_pPrevious = self;
        m_ppOwner = &head;
    }

    T* m_pNext = nullptr;
    T* m_pPrevious = nullptr;
    T** m_ppOwner = nullptr;
};
