// Where the listener stands, and which sound environment the player is in.

#include "engine/animation/CZypBehavior.h"
#include "engine/scene/Camera.h"
#include "sound/SoundBench.h"

namespace {

class CutsceneShot : public CZypBehavior {
public:
    using CZypBehavior::CZypBehavior;
    int GetType() override { return 4208; }
};

// The camera stands at (0, -10, 4) and looks along the y axis.
class Listener : public SoundBench {
protected:
    Listener() {
        StartEngine();
        view.SetPosition({0, -10, 4});
        view.SetOrientation(CZypCamera::GetLookAtOrientation(yaxis, zaxis));
        g_soundHooks.playerPosition = [] { return player; };
    }

    Camera view{"camera"};
    static inline std::optional<Vector> player;
};

} // namespace

TEST_F(Listener, StandsWhereTheKindOfSceneWantsIt) {
    struct Case {
        const char* name;
        std::optional<Vector> player, ship;
        bool cutscene, conversation;
        Vector listener;
    };
    static Case now;
    g_soundHooks.minigameShip = [] { return now.ship; };
    g_soundHooks.playerInConversation = [] { return now.conversation; };
    sound->SetCutsceneListenerDistance(3);
    const Case cases[] = {
        {"exploring", Vector{2, 0, 0}, {}, false, false, {1, -5, 3.8f}},
        {"cut-scene", Vector{2, 0, 0}, {}, true, false, {0, -7, 4}},
        {"conversation in a cut-scene", Vector{4, 0, 0}, {}, true, true, {2, -5, 3.8f}},
        {"minigame", {}, Vector{0, 70, -56}, false, true, {0, 46, -38}},
        {"menu", {}, {}, false, false, {0, 46, -38}}, // It stays where it was.
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        now = each;
        player = each.player;
        view.SetBehavior(each.cutscene ? new CutsceneShot(&view) : new CZypBehavior(&view), true);
        sound->Update(&view);
        EXPECT_LT(magnitude(sound->GetListenerPosition() - each.listener), 0.001f);
        EXPECT_EQ(g_bInConversation != 0, each.player && each.conversation);
    }
}

TEST_F(Listener, TellsTheAreaOnceOfEachChangeOfEnvironment) {
    // The trigger lies east of the origin at the height of a head, and the area's rooms end in the west.
    g_soundHooks.environmentAt = [](Vector point) {
        const bool inTrigger = point.x > 0 && point.z > 1.5f && point.z < 2;
        return point.x < -10 ? std::nullopt : std::optional(inTrigger ? 7 : 0);
    };
    static std::vector<int> changes;
    g_soundHooks.changeSoundEnvironment = [](int value) { changes.push_back(value); };
    const auto walk = [&](std::initializer_list<float> places) {
        for (const float x : places) {
            player = Vector{x, 0, 0};
            sound->Update(&view);
        }
        return std::exchange(changes, {});
    };
    EXPECT_EQ(walk({-2, -1, 1, 2, -20, 3, -1, -2}), (std::vector{0, 7, 0}));
    // The next area is told its environment, although the value is the same.
    sound->PartialShutdown();
    EXPECT_EQ(walk({-2, -1}), std::vector{0});
}
