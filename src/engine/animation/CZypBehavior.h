#pragma once

// A controller that moves or changes one object every frame, from the object's Animate.
//
// Making a behaviour doesn't install it: its maker calls the object's SetBehavior. The objects that it
// depends on are animated before it runs, so that a follower never lags a frame behind. That can run any
// callback: when the base Control gives 0, the object or the behaviour may be gone and neither may be
// touched.

#include "core/base/SafePointer.h"

#include <vector>

class CZypBehaviorAttach;
class CZypBehaviorCameraFollow;
class CZypBehaviorNavigate;
class CZypObject;

// What GetType gives. The game's behaviours have further numbers.
namespace BehaviorType {
enum : int {
    Any = -1, // for GetBehavior
    Plain = 0,
    Attach = 1001,
    AttachTranslate = 1002,
    AttachRotate = 1003,
    CameraFollow = 1005,
    AttachNoOrientation = 1008,
};
}

class CZypBehavior : public SafePointerList<CZypBehavior> {
public:
    explicit CZypBehavior(CZypObject* object);
    virtual ~CZypBehavior();

    virtual void SetScene(int flags) {}

    // 1 while the object lives and this is still its behaviour.
    virtual int Control(float dt);

    // A keyword, a space and the values. Unknown keywords and unreadable values change nothing.
    virtual void Message(const char* text) {}

    virtual int GetType() { return BehaviorType::Plain; }
    virtual CZypBehaviorAttach* AsBehaviorAttach() { return nullptr; }
    virtual CZypBehaviorNavigate* AsBehaviorNavigate() { return nullptr; }
    virtual CZypBehaviorCameraFollow* AsBehaviorCameraFollow() { return nullptr; }

    void AddDependency(CZypObject* object);
    void RemoveDependency(CZypObject* object);

protected:
    std::vector<SafePointer<CZypObject>> m_lstDependencies;
    SafePointer<CZypObject> m_pObject;
};
