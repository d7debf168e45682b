/*
 * Links the baked files into the bench's data folder, loads a place's rooms from there, and draws
 * frames of them. The constructor brings up the resources, the surface materials and the rooms, in
 * that order. Enter chooses the room whose settings apply, Follow enters and then aims the camera
 * by that room's framing, and Settle draws some frames and reads back the last.
 */
#include "sample/PlaceBench.h"

#include "core/formats/C2DA.h"
#include "game/world/ground/SurfaceMaterials.h"
#include "sample/SampleFolders.h"

#include <numbers>

namespace {

constexpr float NearClip = 0.1f;
// The camera looks at a point this high above a figure's feet.
constexpr float LookHeight = 1.85f;
constexpr int SettlingFrames = 6;
constexpr float SettlingStep = 0.1f;

} // namespace

PlaceBench::PlaceBench(const char* place, int width, int height)
    : SceneBench(width, height, ReadWholeFile(SampleFiles() / "brelvandor.ini")) {
    for (const char* name : {"chitin.key", "data"})
        std::filesystem::create_symlink(SampleFiles() / name, data / name);
    if (!resources.AddFixedKeyTableFile("HD0:CHITIN"))
        throw std::runtime_error("The sample game isn't baked");
    C2DA surfaces("surfacematerials");
    surfaces.Load2DArray();
    LoadSurfaceMaterials(surfaces);

    camera->SetClipDist(NearClip, camera->m_fFarClip);
    rooms = RoomSet::Load(place, *scene);
    if (!rooms || !rooms->LoadModels())
        throw std::runtime_error(std::string("The place or one of its rooms is missing: ") + place);
}

void PlaceBench::Enter(const Vector& point) {
    // A camera may hang beside the ground. Then a room's box has to do.
    const std::vector<CRoom*> around = rooms->GetListOfIntersectingRooms(point, point);
    if (around.empty())
        throw std::runtime_error("No room lies at that point");
    // GetRoom gives null where no ground lies below; the first room whose box holds the point then
    // stands in.
    CRoom* below = rooms->GetRoom(point);
    rooms->EnterRoom(below ? *below : *around.front(), *this, false, false);
}

void PlaceBench::Follow(const Vector& feet, float heading) {
    // Has to come first, since the distance and height below are read from the room that this
    // makes current.
    Enter(feet);
    const CCameraParameters& framing = *rooms->GetCurrentRoom()->m_pCameraParameters;
    const float distance = framing.m_fCamDistance, height = framing.m_fCamHeight;
    const float radians = heading * std::numbers::pi_v<float> / 180;
    // Heading 0 gives (0, -distance), south of the figure, so the camera looks north; 90 gives
    // (distance, 0), east of it, so the camera looks west.
    const Vector behind(std::sin(radians) * distance, -std::cos(radians) * distance, height);
    Aim(feet + behind, feet + zaxis * LookHeight);
    scene->SetSceneFocus(feet);
}

Picture PlaceBench::Settle() {
    for (int i = 0; i < SettlingFrames; ++i)
        RenderFrame(SettlingStep);
    return Read();
}
