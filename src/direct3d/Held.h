#pragma once

// Ownership of Direct3D's reference-counted objects.

#include <memory>
#include <utility>

struct ReleaseObject {
    template <class Object>
    void operator()(Object* object) const {
        object->Release();
    }
};

// One reference on a counted object.
template <class Object>
using Held = std::unique_ptr<Object, ReleaseObject>;

// For functions that write their result: Create(Into(texture)).
template <class Object>
class Into {
public:
    explicit Into(Held<Object>& held)
        : m_held(held) {}
    ~Into() { m_held.reset(m_object); }
    Into(const Into&) = delete;
    Into& operator=(const Into&) = delete;

    operator Object**() { return &m_object; }

private:
    Held<Object>& m_held;
    Object* m_object = nullptr;
};

// Gives up the reference that a plain pointer holds, if it holds one.
template <class Object>
void ReleaseAndClear(Object*& object) {
    if (object)
        std::exchange(object, nullptr)->Release();
}
