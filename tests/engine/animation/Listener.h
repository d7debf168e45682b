#pragma once

// Hears the named events of an object, and runs a test's reaction to them.

#include "engine/objects/CZypObject.h"

#include <functional>
#include <string>
#include <utility>

class Listener {
public:
    using Reaction = std::function<void(const std::string& event)>;

    explicit Listener(CZypObject* object, const char* event = "*", Reaction reaction = {})
        : m_object(object)
        , m_reaction(std::move(reaction))
        , m_handle(object->RegisterStringCallBack(Hear, event, this, 0, true)) {}
    ~Listener() { Leave(); }

    void Leave() {
        if (m_object)
            m_object->DeregisterStringCallback(std::exchange(m_handle, nullptr));
    }

    // The events since the last call, separated by spaces, each with its value if it has one.
    std::string Take() { return std::exchange(m_heard, {}); }

private:
    static void Hear(CZypObject*, const char* name, void* user, void* data) {
        auto& self = *static_cast<Listener*>(user);
        self.m_heard += (self.m_heard.empty() ? "" : " ") + std::string(name);
        if (data)
            self.m_heard += "=" + std::to_string(reinterpret_cast<intptr_t>(data));
        if (self.m_reaction)
            self.m_reaction(name);
    }

    SafePointer<CZypObject> m_object;
    Reaction m_reaction;
    StringCallBack* m_handle;
    std::string m_heard;
};
