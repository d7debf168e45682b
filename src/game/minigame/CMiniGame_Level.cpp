// Reads a level from the parameter file, which describes all levels and ships.

#include "game/minigame/CMiniGame.h"

#include "core/base/CExoDebug.h"
#include "core/formats/CLYT.h"
#include "core/resources/CExoResMan.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/ObjectFlags.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/app/CAppBase.h"
#include "game/app/CGameOptions.h"
#include "game/loading/LoadingScreen.h"
#include "game/world/SavedFields.h"
#include "game/world/rooms/RoomSet.h"
#include "sound/CExoSound.h"

#include <algorithm>
#include <optional>

namespace {

// The layouts are called "AMG0" to "AMG15".
constexpr int LayoutCount = 16;

// Images are added, looked up and removed by this path, so all three have to build it the same
// way.
CExoString ImagePath(const CExoString& name) {
    return "HD0:\\Data\\" + name;
}

bool IsImageLoaded(const CExoString& path) {
    return g_pExoResMan->GetResourceImageFileState(path) == CExoResMan::ImageLoaded;
}

bool AddImage(const CExoString& path) {
    return g_pExoResMan->AddResourceImageFile(path, false, false, 1);
}

// The line reported is that of this helper, so the message itself has to tell which step failed.
void Warn(const char* message) {
    CExoDebug::Warning(__LINE__, __FILE__, message);
}

// An index outside the list gives no value, which callers treat as a missing record. The list
// lives only within this call, so the element is returned as a copy; a reference to it would
// dangle.
std::optional<SavedFields> Element(const SavedFields& owner, GffLabel list, int index) {
    const std::vector<SavedFields> elements = owner.GetList(list);
    return index >= 0 && index < std::ssize(elements) ? std::optional(elements[index]) : std::nullopt;
}

// Whether the field was found isn't passed on, so a caller can't tell a missing vector from a
// stored one.
Vector ReadVector(SavedFields& owner, GffLabel label) {
    int found = 0;
    return owner.File()->ReadFieldVector(owner.Struct(), label, found, {});
}

// There is a timeline for each difficulty up to the hard one.
CExoString TimeLineName(const CResRef& stem) {
    // The difficulty is appended to the stem as a number, so a stem "x" at difficulty 1 names
    // "x1". Anything above Hard uses the timeline of Hard.
    const auto difficulty = std::min<uint32_t>(Options().GetMinigameDifficulty(), Difficulty::Hard);
    return stem.GetResRefStr() + CExoString(static_cast<int>(difficulty));
}

} // namespace

// Reads the level in the order in which its parts need each other: the record, the layout's images
// and rooms, the ships, the camera, the timeline and last the sounds. A false return may leave
// some of this loaded; Go then clears the ships and leaves, and the destructor releases the rest.
bool CMiniGame::LoadData(int levelIndex) {
    AddImage(ImagePath("Minigame-a"));
    CResGFF parameters(RESTYPE_MIN, "MIN ", "FlyerMinigame");
    // This and the records taken from it read through the parameters, which therefore have to live
    // until the function ends.
    const SavedFields file = SavedFields::Top(parameters);
    if (!file.Exists()) {
        CExoDebug::Assert(__LINE__, __FILE__, "FlyerMinigame.min not found");
        return false;
    }
    const SavedFields globals = file.GetStruct("Globals");
    globals.Read("SpeedBase", g_fMiniGameShipSpeedBase);
    globals.Read("SpeedIncrement", g_fMiniGameShipSpeedIncrement);
    AdvanceLoadingScreen();

    const std::optional<SavedFields> level = Element(file, "Levels", levelIndex);
    if (!globals.Exists() || !level)
        return false;
    // The number is kept only once the level is known to exist. The high score is stored under it,
    // and Restart asks for it again.
    m_nLevel = levelIndex;
    m_sResumeScript = level->Value<CResRef>("ResumeScript").GetResRefStr();

    const auto layout = level->Value<CResRef>("Layout");
    if (!layout.IsValid()) {
        Warn("CMiniGame::Load(): No Valid Layout For this Minigame!");
        return false;
    }
    LoadLayoutImages(layout);
    if (CLYT rooms; !LoadLayoutInfo(layout, rooms)) {
        Warn("CMiniGame::Load(): No rooms in this layout.");
        return false;
    }
    AdvanceLoadingScreen();
    if (!LoadShips(file, *level))
        return false;
    LoadCamera(*level);
    AdvanceLoadingScreen();

    // Setting both the speed and its target lets the level start at full speed instead of easing
    // up from 0.
    m_fScrollSpeed = m_fTargetScrollSpeed = level->Value<float>("ScrollSpeed", 1);
    // A level without this field has no limit, and its tally then never ends the run.
    level->Read("EnemiesToEnd", m_enemies.limit, NoLimit);
    level->Read("FriendliesToEnd", m_friends.limit, NoLimit);
    AdvanceLoadingScreen();

    // An empty timeline would count as a mission that has been flown.
    m_TimeLine.Reset();
    if (!m_TimeLine.ReadFromResource(TimeLineName(level->Value<CResRef>("TimeLine"))))
        return false;
    m_ObjManager.LoadParams();
    // The tracker is optional; without one UpdateCamera moves only the camera.
    if (level->Has("CameraTracker"))
        LoadCameraTracker(level->Value<CResRef>("CameraTracker"));
    LoadSound(*level);
    for (const SavedFields& bark : level->GetList("DamageBarks"))
        m_damageBarks.push_back({bark.Value<int32_t>("DamagePercent"), bark.Value<uint32_t>("DamageText")});
    return true;
}

// A layout's images outlast its run, and make room only for those of another layout.
void CMiniGame::LoadLayoutImages(const CResRef& layout) {
    for (int number = 0; number < LayoutCount; ++number) {
        const CExoString other = "AMG" + CExoString(number);
        if (CResRef(other) == layout)
            continue;
        // Each layout has two image files, one plain and one ending in "-a", and both must go.
        for (const CExoString& path : {ImagePath(other), ImagePath(other) + "-a"})
            if (IsImageLoaded(path))
                g_pExoResMan->RemoveResourceImageFile(path);
    }
    const CExoString path = ImagePath(layout.GetResRefStr());
    // After a restart the images are usually still there and are used again. One that can't be
    // added only brings a warning, and the level loads without it.
    if (!IsImageLoaded(path) && !AddImage(path))
        Warn("CMiniGame::Load(): Could not find layout RIM");
    if (!IsImageLoaded(path + "-a") && !AddImage(path + "-a"))
        Warn("CMiniGame::Load(): Could not find layout -a RIM");
}

bool CMiniGame::LoadLayoutInfo(const CResRef& layout, CLYT& rooms) {
    rooms.LoadLayout(layout.GetResRefStr());
    for (const auto& room : rooms.GetLayout().rooms) {
        const CExoString name = CResRef(room.name).GetResRefStr();
        const CExoString path = ImagePath(name) + "-a";
        // An image that is already loaded isn't listed, so UnloadResources removes only what this
        // run has added. The same test passes over a second room with the same name.
        if (name.Right(1) == "_" || IsImageLoaded(path))
            continue;
        if (AddImage(path)) {
            m_roomImages.push_back(path);
        } else {
            CExoString warning;
            warning.Format("CMiniGame::LoadLayoutInfo(): Could Not Find RIM for '%s'. It may desirable for "
                           "performance reasons.",
                           name.CStr());
            Warn(warning.CStr());
        }
    }
    // The layout read above serves only to find the images; the rooms themselves are loaded here
    // by the layout's name. The images are added first so that they are in place when the models
    // load.
    m_pRooms = RoomSet::Load(layout.GetResRefStr(), m_scene);
    if (!m_pRooms)
        return false;
    AdvanceLoadingScreen();
    m_pRooms->LoadModels();
    // The flight crosses all rooms, and only without a current room does the scene draw them all.
    m_pRooms->GetRoomAt(0)->SetRoomSettings(this, nullptr, false, false);
    AdvanceLoadingScreen();
    return true;
}

void CMiniGame::UnloadResources() {
    // The exchange empties the list, so a second call would remove nothing twice.
    for (const CExoString& path : std::exchange(m_roomImages, {}))
        g_pExoResMan->RemoveResourceImageFile(path);
}

bool CMiniGame::LoadShips(const SavedFields& file, const SavedFields& level) {
    constexpr float Spacing = 15;
    // This reticle is a static member shared by all bombs, unlike the ship's own reticle below.
    level.Read("ReticleModelBomb", CMGBomb::m_ReticleResRef);
    const std::optional<SavedFields> record = Element(file, "Ships", level.Value<int32_t>("ShipIndex", NoRow));
    if (!record)
        return false;

    for (int i = 0; i < (m_bTwoPlayers ? 2 : 1); ++i) {
        // The ship joins the list before it is loaded, so one that fails to load is still in
        // m_ships when this returns false.
        CMGPlayerShip& ship = *m_ships.emplace_back(std::make_unique<CMGMosquitoShip>());
        ship.m_nController = i == 0 ? App().m_nControllerPort : App().m_nSecondControllerPort;
        if (!ship.Load(*record))
            return false;
        // The first ship starts at x = 0 and the second at x = 15, both at height 0.
        // UpdateFlightHeight then brings them to the height that LoadCamera reads.
        ship.SetPosition(xaxis * (Spacing * static_cast<float>(i)));
        // A reticle that can't be loaded only brings a warning, whereas a ship that can't be
        // loaded fails the level.
        if (level.Has("ReticleModel") && !ship.LoadReticle(level.Value<CResRef>("ReticleModel")))
            Warn("CMiniGame::LoadData(): Couldn't read reticle model name");
    }
    return true;
}

// The record is taken by value because ReadVector needs one that it may change.
void CMiniGame::LoadCamera(SavedFields level) {
    constexpr float UsualNearClip = 0.1f, UsualFarClip = 100;
    SetCameraAngle(level.Value<float>("CameraAngle"));
    SetClipDist(level.Value("NearClip", UsualNearClip), level.Value("FarClip", UsualFarClip));
    m_vCameraPosition = ReadVector(level, "CameraPosition");
    // The target starts at the camera's own height, so the camera holds still until the timeline
    // sets another.
    m_fTargetCameraHeight = m_vCameraPosition.z;
    // This comes after the angle and the clipping distances, which shape the view volume, and
    // gives the screen its edges before the first frame is drawn.
    PlaceCamera(m_vCameraPosition);
    // Only the height of the start position is used.
    m_fFlightHeight = m_fTargetFlightHeight = ReadVector(level, "PlayerStartPos").z;
}

// At 0 degrees the camera looks straight down.
void CMiniGame::SetCameraAngle(float degrees) {
    m_camera.SetOrientation(YawPitchRoll(0, degrees, 0));
}

void CMiniGame::SetClipDist(float clipNear, float clipFar) {
    // Swapped values are put in order, so 100 and 0.1 become 0.1 and 100. Equal ones are only
    // warned about and passed on as they are.
    if (clipNear > clipFar) {
        Warn("The near clipping plane should be < far clipping plane.  Reversing values for now.");
        std::swap(clipNear, clipFar);
    } else if (clipNear == clipFar) {
        Warn("The near and far clipping plane cannot should not have the same value.  It's kinda useless.");
    }
    m_camera.SetClipDist(clipNear, clipFar);
}

void CMiniGame::LoadCameraTracker(const CResRef& model) {
    m_pCameraTracker.reset(NewCZypObject(model.GetResRefStr(), ""));
    // Without a model the pointer stays null, which UpdateCamera checks before it moves the
    // tracker.
    if (!m_pCameraTracker)
        return;
    m_pCameraTracker->AttachToScene(&m_scene, AttachFlag::All);
    if (!m_pCameraTracker->PlayAnimation("default", 1, AnimFlag::PlayOnce, 0, DefaultTransition, nullptr))
        Warn("MINIGAME - Camera tracker has no \"default\" animation");
}

void CMiniGame::LoadSound(const SavedFields& level) {
    // Both states are registered before any music starts, because StartCombatMusic and
    // EndCombatMusic ask the sound system for them when they switch.
    g_pExoSound->SetNormalMusicState(MusicState::Minigame);
    g_pExoSound->SetCombatMusicState(MusicState::MinigameCombat);
    g_pExoSound->SetMusicState(g_pExoSound->GetNormalMusicState(), 0, 0);
    g_pExoSound->Play2DCue(&m_AmbientCue, level.Value<CExoString>("AmbientSound"));
    AdvanceLoadingScreen();
    // Without a valid bank m_pVOBank stays null, and PlayVO then ignores its lines. An acquired
    // bank is given back in the destructor.
    if (const auto bank = level.Value<CResRef>("VOBank"); bank.IsValid())
        g_pExoSound->AcquireVOSoundBank(bank.GetResRefStr(), &m_pVOBank);
}
