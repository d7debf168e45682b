#pragma once

// The hand-made animations (stunts) and the extra models (props) of a cut-scene.
//
// The campaign owns the manager and cleans it whenever a cut-scene starts or ends. Outside a cut-scene every
// request of a script is refused. The speaker is the object whose conversation the cut-scene is, or null.

#include "core/base/CExoString.h"
#include "core/math/Quaternion.h"
#include "game/world/CObjectId.h"

#include <memory>
#include <vector>

class CAnimBase;
class CGameObject;
class CResRef;
class CZypObject;

// The seconds by which a frame advances the model's animations, which slow motion slows down. A model that all
// but stands still gets them in full, so that nothing waits for it for ever.
float AnimationStep(const CZypObject& model, float seconds);

// One object that performs stunts, or one prop.
class CCutsceneStuntModel {
public:
    CCutsceneStuntModel();
    // Takes the stunt's animations off the owner's models, unless he is dying or dead.
    ~CCutsceneStuntModel();

    bool IsProp() const { return m_pPropAnimBase != nullptr; }
    // The prop's model, or the body that the owner has now. Null when the owner is gone.
    CZypObject* GetModel() const;
    // The owner's body and head, as far as they exist.
    std::vector<CZypObject*> GetOwnerModels() const;

    CObjectId m_oidOwner;
    std::unique_ptr<CAnimBase> m_pPropAnimBase;
    float m_fHoldTime = 0; // the seconds that the animation still runs
    bool m_bHoldsConversation = false;
    CExoString m_sStuntTag; // empty for a stunt
    CExoString m_sAttachNode;
    CExoString m_sAnimationSet;
    bool m_bKeepOwnerActive = true;
};

class CCutsceneStuntModelManager {
public:
    static constexpr float KeepHeight = -1;

    // Adds the set's animations to the owner's models, and plays one of them.
    void AddStuntModel(CObjectId owner, const CExoString& animationSet, const CExoString& animation,
                       CGameObject* speaker, bool loop, bool resetPlacement, bool holdConversation,
                       float height);
    CCutsceneStuntModel* FindStuntModelByOwner(CObjectId owner) const;
    CCutsceneStuntModel* FindStuntModelByStuntTag(const CExoString& tag) const;
    void DeleteStuntModelByStuntTag(const CExoString& tag);

    bool LoadProp(const CResRef& model, const CExoString& tag);
    bool UnloadProp(const CExoString& tag);
    // The target is another prop, or else a game object with that tag.
    bool AttachProp(const CExoString& tag, const CExoString& targetTag, const CExoString& node);
    bool DetachProp(const CExoString& tag);
    bool SetPropPosition(const CExoString& tag, const Vector& position);
    bool SetPropOrientation(const CExoString& tag, const Quaternion& orientation);
    bool PlayPropAnimation(const CExoString& tag, const CExoString& animation, bool loop);

    // Lets the conversation go on when a stunt that holds it has ended.
    void Update(CGameObject* speaker);
    void Clean(CGameObject* speaker);
    // Ends the stunt of one object, which is leaving the scene, and leaves the others running.
    void CleanOwner(CObjectId owner, CGameObject* speaker);

private:
    using Records = std::vector<std::unique_ptr<CCutsceneStuntModel>>;

    CCutsceneStuntModel* FindProp(const CExoString& tag) const;
    void Remove(Records::iterator record, CGameObject* speaker);

    Records m_records;
};
