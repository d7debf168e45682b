#pragma once

// The small kinds of node: lights, cameras, triggers, references, gob nodes, collision volumes, dangly bones.

#include "engine/models/MdlNode.h"

#include <string>

class CZypObject;
class CZypTexture;

class MdlNodeLight : public MdlNode {
public:
    MdlNodeLight()
        : MdlNode(MDLNODE_LIGHT_ID) {}
    ~MdlNodeLight() override;

    // Gets a texture for each of the texture names.
    void LoadTextures();

    Part* InternalCreateInstance();
    void InternalParseField(char* line);
    static void InternalParseControl(char* line, ControllerStores stores);
    void InternalPostProcess(int pass, MdlNode* roomObject);

    // The lists of the flares may differ in length.
    float flareradius = 0;
    List<CZypTexture*> m_textures;
    List<float> flaresizes;
    List<float> flarepositions;
    List<Vector> flarecolorshifts;
    List<std::string> texturenames;

    int32_t lightpriority = 5;
    int32_t ambientonly = 0;
    int32_t nAffectType = 2;
    int32_t shadow = 1;
    int32_t flarehitcheck = 1;
    int32_t fadingLight = 1;
    int32_t nSceneAmbientOnly = 0;
    Vector color{};
    Vector shadowcolor{};
    Vector rimlightColor{};
    float radius = 0;
    float shadowradius = -1;
    float verticaldisplacement = 0;
    float multiplier = 1;
    float shadowfadestart = 0.3f;
    float shadowfadeend = 1;
    float shadowalpha = 0.65f;

private:
    void ReleaseTextures();
};

class MdlNodeCamera : public MdlNode {
public:
    MdlNodeCamera()
        : MdlNode(MDLNODE_CAMERA_ID) {}
};

// In a model it makes no part and has no fields. The trigger parts of the game are all made on one such node.
class MdlNodeTrigger : public MdlNode {
public:
    MdlNodeTrigger()
        : MdlNode(MDLNODE_TRIGGER_ID) {}
};

class MdlNodeReference : public MdlNode {
public:
    MdlNodeReference()
        : MdlNode(MDLNODE_REFERENCE_ID) {}

    // The object that the node stands for, already playing its animation. Null when it can't be made.
    static CZypObject* CreateReferenceObject(MdlNode* node);

    void InternalParseField(char* line);

    std::string refModel;
    int32_t reattachable = 0;
    std::string m_sStartAnimation = "default";
    float m_fRandomSpeed = 0;
    float m_fRandomStartTime = 0;
    float m_fScale = 1;
    std::string m_sLightmapPrefix;
};

// Stands for the object itself: its animation moves the whole object.
class MdlNodeGob : public MdlNode {
public:
    MdlNodeGob()
        : MdlNode(MDLNODE_GOB_ID) {}

    void InternalParseField(char* line);
    static void InternalParseControl(char* line, ControllerStores stores);

    bool m_bMoveGob = false;
    bool m_bBillBoardGob = false;
    Vector m_vBillBoardAxis{};
    float m_fFrictionMultiplier = 1;
    float m_fAccuracyMultiplier = 1;
    float m_fGravityMultiplier = 1;
};

class MdlNodeCollision : public MdlNode {
public:
    explicit MdlNodeCollision(uint32_t typeId = MDLNODE_COLLISION_ID)
        : MdlNode(typeId) {}

    void InternalParseField(char* line);

    Vector m_vPointA{};
    float m_fRadius = 0;
    float m_fClothRadius = 0;
    bool collidewithroomsonly = false;
    bool blocklensflares = true;
};

class MdlNodeCollisionSphere : public MdlNodeCollision {
public:
    MdlNodeCollisionSphere()
        : MdlNodeCollision(MDLNODE_COLLISIONSPHERE_ID) {}
};

class MdlNodeCollisionCapsule : public MdlNodeCollision {
public:
    MdlNodeCollisionCapsule()
        : MdlNodeCollision(MDLNODE_COLLISIONCAPSULE_ID) {}

    void InternalParseField(char* line);

    Vector m_vPointB{};
};

class MdlNodeCollisionLozenge : public MdlNodeCollision {
public:
    MdlNodeCollisionLozenge()
        : MdlNodeCollision(MDLNODE_COLLISIONLOZENGE_ID) {}

    void InternalParseField(char* line);

    Vector m_vPointB{};
    Vector m_vPointC{};
};

// Names a collision part of the same object.
struct tmpCollider {
    std::string name;
};

class MdlNodeDanglyBone : public MdlNode {
public:
    static constexpr float MinimumLength = 0.01f;

    MdlNodeDanglyBone()
        : MdlNode(MDLNODE_DANGLYBONE_ID) {}

    Part* InternalCreateInstance();
    void InternalParseField(char* line);
    void InternalPostProcess(int pass, MdlNode* roomObject);

    float m_fLength = 1;
    float m_fMass = 1;
    float m_fRadius = 1;
    float m_fDampening = 0;
    float m_fConstraintAngle = 180; // Degrees in the text, but the angle's cosine in every finished model.
    float m_constraintSine = 0;     // The angle's sine times the length.
    float m_fDampeningVariance = 0;
    float m_inverseMass = 1;
    bool m_bLocalCollisions = false;
    Vector m_vLocalGravity{};
    Vector m_vGlobalGravity{};
    List<tmpCollider> m_lCollisionVolumes;
};
