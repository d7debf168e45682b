#pragma once

// Weak pointers: a SafePointer reads null once the object that it watches has been destroyed.
//
// A class that can be watched derives from SafePointerList. A SafePointer may name that class or one derived
// from it, and needs the complete type only where it is given an object. Main thread only.

#include "core/base/List.h"

class SafePointerWatchers;

// What a watched object knows of its watchers.
class SafePointerBase {
protected:
    SafePointerBase() = default;
    SafePointerBase(const SafePointerBase& other) { Watch(other.m_object, other.m_list); }
    SafePointerBase& operator=(const SafePointerBase& other) {
        Watch(other.m_object, other.m_list);
        return *this;
    }
    ~SafePointerBase() { Watch(nullptr, nullptr); }

    inline void Watch(void* object, SafePointerWatchers* list);

    void* m_object = nullptr;

private:
    friend class SafePointerWatchers;

    SafePointerWatchers* m_list = nullptr;
};

class SafePointerWatchers {
public:
    int WatcherCount() const { return m_watchers.count; }

protected:
    SafePointerWatchers() = default;
    ~SafePointerWatchers() { ClearWatchers(); }

    // The watchers stay with the object that they were given.
    SafePointerWatchers(const SafePointerWatchers&) {}
    SafePointerWatchers& operator=(const SafePointerWatchers&) { return *this; }

    // A destructor that runs callbacks calls this first, so that nobody reaches a half-destroyed object.
    void ClearWatchers() {
        for (SafePointerBase* watcher : m_watchers) {
            watcher->m_object = nullptr;
            watcher->m_list = nullptr;
        }
        m_watchers.count = 0;
    }

private:
    friend class SafePointerBase;

    List<SafePointerBase*> m_watchers;
};

inline void SafePointerBase::Watch(void* object, SafePointerWatchers* list) {
    if (m_list)
        m_list->m_watchers.Remove(this);
    m_object = object;
    m_list = list;
    if (m_list)
        m_list->m_watchers.Add(this);
}

template <class T>
class SafePointerList : public SafePointerWatchers {};

template <class T>
class SafePointer : private SafePointerBase {
public:
    SafePointer() = default;
    SafePointer(T* object) { Watch(object, object); }

    SafePointer& operator=(T* object) {
        Watch(object, object);
        return *this;
    }

    T* Get() const { return static_cast<T*>(m_object); }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
};
