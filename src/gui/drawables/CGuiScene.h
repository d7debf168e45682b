#pragma once

// A small 3D world of its own inside a panel: a scene, a camera, the rooms of a layout, and models.
//
// The room decides on the view. Its camera track leads the camera, which looks at the part "lookat", and the
// part "playerhook" marks where a model stands. Rooms are the game's, so they are made and asked through
// g_guiHooks.

#include "core/math/Quaternion.h"
#include "gui/drawables/CGuiDrawable.h"

#include <memory>
#include <vector>

class CRoom;
class CZypCamera;
class CZypObject;
class CZypScene;

class CGuiScene : public CGuiDrawable {
public:
    static constexpr int AtEnd = -1;

    CGuiScene();
    ~CGuiScene() override;

    // The scene owns its models. An index outside the list appends. Null when there is no such model.
    CZypObject* AddModel(const CExoString& model, int index = AtEnd);
    bool AddModel(CZypObject* model, int index, bool attach);
    // A model that isn't destroyed is the caller's.
    bool RemoveModel(int index, bool destroy);

    bool LoadLayout(const CExoString& name);
    // Takes the view of the first room that has one. Null when none has.
    CRoom* ActivateCameraParms();
    bool ActivateCameraParms(CRoom* room);
    Vector GetModelAttachPoint(CRoom* room) const;
    Quaternion GetModelOrientation(CRoom* room) const;
    // Looks at a point above the target, from a new position unless that is null.
    void PointCameraAtPosition(Vector target, float height, const Vector* position);

    // Scenes that show the same layout share its resource container, which goes with the last of them.
    static void ReferenceLayout(const CExoString& name);
    static void DereferenceLayout(const CExoString& name);

    // This is called outside any GUI layer.
    void Draw(float dt) override;
    bool Load(CResGFF*, CResStruct&, const CExoString&) override { return false; }

    std::unique_ptr<CZypScene> m_pScene;
    std::unique_ptr<CZypCamera> m_pCamera;
    std::vector<std::unique_ptr<CZypObject>> m_Models;
    std::vector<CRoom*> m_pRooms; // owned
    CRoom* m_pCameraRoom = nullptr;
    CExoString m_sLayout;
    Vector m_Color = NO_COLOURING; // behind the scene

private:
    Vector Focus() const;

    std::vector<CExoString> m_referencedLayouts;
};
