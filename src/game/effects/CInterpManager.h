#pragma once

// Settings that change gradually: fog, bloom, the view angle, a model's alpha.
//
// Each change is a node that moves a value from a start to an end and hands it to a setter (Fades.h). The
// application's manager owns the nodes and advances them with the frame time. A setter and its target name
// one setting, and the manager runs at most one node for each. Main thread only.

#include "core/base/SafePointer.h"
#include "core/math/Vector.h"

#include <algorithm>
#include <memory>
#include <type_traits>
#include <vector>

class CInterpNodeBase {
public:
    // Setters are only compared in this form, never called.
    using AnySetter = void (*)();

    virtual ~CInterpNodeBase() = default;

    // Sets the value, and gives the progress from 0 to 1.
    virtual float Update(float dt) = 0;
    virtual AnySetter GetSetFunction() const = 0;
    virtual const void* GetDataPointer() const = 0;

    static int Interp(int start, int end, float t) {
        return start + FloatToInt(static_cast<float>(end - start) * t);
    }
    static float Interp(float start, float end, float t) { return std::lerp(start, end, t); }
    static Vector Interp(const Vector& start, const Vector& end, float t) {
        return {Interp(start.x, end.x, t), Interp(start.y, end.y, t), Interp(start.z, end.z, t)};
    }
};

// The target must outlive the node. A duration of 0 sets the end value at the first update.
template <class T, class Target>
class CInterpNode : public CInterpNodeBase {
public:
    using Setter = void (*)(T value, Target* target);
    using Callback = T (*)(const T& start, const T& end, float t);

    // A callback takes the place of the linear interpolation.
    CInterpNode(T start, T end, float duration, Setter setter, Target* target, Callback callback = nullptr)
        : m_start(start)
        , m_end(end)
        , m_inverseTime(duration > 0 ? 1 / duration : 0)
        , m_setter(setter)
        , m_callback(callback)
        , m_target(target) {}

    float Update(float dt) override {
        m_elapsed += dt;
        const float t = m_inverseTime == 0 ? 1 : std::clamp(m_elapsed * m_inverseTime, 0.0f, 1.0f);
        m_setter(m_callback ? m_callback(m_start, m_end, t) : Interp(m_start, m_end, t), m_target);
        return t;
    }
    AnySetter GetSetFunction() const override { return reinterpret_cast<AnySetter>(m_setter); }
    const void* GetDataPointer() const override { return m_target; }

private:
    T m_start, m_end;
    float m_elapsed = 0;
    float m_inverseTime;
    Setter m_setter;
    Callback m_callback;
    Target* m_target;
};

// A node for a model, a scene or a camera. It ends without a further value when its target is deleted.
template <class T, class Target>
class CSafeInterpNode : public CInterpNode<T, Target> {
public:
    using Base = CInterpNode<T, Target>;

    CSafeInterpNode(T start, T end, float duration, typename Base::Setter setter, Target* target,
                    typename Base::Callback callback = nullptr)
        : Base(start, end, duration, setter, target, callback) {
        if constexpr (std::is_base_of_v<SafePointerWatchers, Target>)
            m_living = target;
        else if (target)
            m_living = target->AsCZypObject();
    }

    float Update(float dt) override { return m_living ? Base::Update(dt) : 1; }

private:
    SafePointer<SafePointerWatchers> m_living;
};

class CInterpManager {
public:
    // A node that runs for the same setting is dropped where it stands. A node without a setter is refused.
    void AddOrReplace(std::unique_ptr<CInterpNodeBase> node);
    // Drops the node of a setting, for a caller who is about to set it at once.
    void Cancel(CInterpNodeBase::AnySetter setter, const void* target);

    void Update(float dt);
    void Clean() { m_nodes.clear(); }

private:
    std::vector<std::unique_ptr<CInterpNodeBase>> m_nodes;
};
