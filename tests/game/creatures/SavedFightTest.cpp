// A game that is saved while a fight is running, as a script may do for a retry.

#include "core/base/FormatText.h"
#include "game/ai/CAIMaster.h"
#include "game/app/CAppBase.h"
#include "game/campaign/RunningGame.h"
#include "game/combat/Arena.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/effects/EffectBench.h"
#include "kit/formats/SaveArchive.h"
#include "support/DamagedFiles.h"
#include "support/Diagnostics.h"

namespace {

namespace fs = std::filesystem;

constexpr int Ysolt = 0, Poison = 1;

bool Fights(const CCreature& creature) {
    return creature.IsActive() && creature.IsInCombatMode();
}

// The hero is in the middle of a blow, his follower fights, one foe is poisoned and another is hurt.
void SaveInFight(const fs::path& out) {
    Arena game;
    Arena::Toughen(*Player());
    Player()->SetHenchmanState(Ysolt, 0, HenchmanState::InParty);
    Player()->SetCurrentlySelectedHenchman(Ysolt, 0, {}, Player()->GetId(), true);
    CCreature& poisoned = game.AddFoe("brawler", {10, 31.3f, 0});
    CCreature& other = game.AddFoe("brawler", {14, 35, 0});
    poisoned.SetTag("poisoned");
    other.SetTag("other");
    Arena::Toughen(poisoned);
    Arena::Toughen(other);
    ASSERT_TRUE(game.BeginFight());
    const float health = Player()->m_fHealth;
    ASSERT_TRUE(game.RunUntil([&] { return Player()->m_fHealth < health; }, 20));
    game.Run(1);
    other.SetHealth(500);
    poisoned.ApplyEffect(Effect("damage_over_time", Poison, 10));
    ASSERT_TRUE(game.RunUntil(
        [&] {
            game.PressKey(Arena::Strike);
            return Player()->m_pCombatAnimation->GetCurrentAnimationType() == ElementKind::Move;
        },
        1));
    ASSERT_TRUE(Fights(*Player()->GetHenchmanObject(Ysolt)));
    // The follower may be on her way just now. A load makes her anew, without the event that would hurry her.
    AIMaster().ClearAllEvents();

    ASSERT_EQ(game.Save("fight"), SaveResult::Ok);
    fs::copy(ArchiveOf(game, "fight").parent_path(), out / "fight");
    fs::copy(game.Home() / "scratch/inprogress", out / "files");
    kit::WriteFile(out / "fields", DumpWorkingFolder(game));
}

// A load makes directions exactly one long again, which may change their last digits.
std::string RoundedIfDirection(const std::string& line) {
    const size_t value = line.find("{ ") + 2;
    return line.find(".Orientation") == line.npos
               ? line
               : line.substr(0, value) + FormatText("%.3f", std::stof(line.substr(value))).CStr();
}

// A load makes the follower, who is the first creature, anew. It also starts timed effects again with their
// texts, and lets everybody stand.
std::string LastingFields(const std::string& dump) {
    std::string kept;
    std::istringstream lines(dump);
    for (std::string line; std::getline(lines, line);) {
        const auto holds = [&](const char* label) { return line.find(label) != std::string::npos; };
        if (!holds("Creatures.0.ObjectIndex") && !holds(".ExpireTime") && !holds(".ManagedFloatyID") &&
            !holds(".Movement.0."))
            kept += RoundedIfDirection(line) + '\n';
    }
    return kept;
}

// Objects that come to life announce themselves, which the next frame would see to.
void LoadAndSave(GameBench& game, const std::string& from, const std::string& to) {
    ASSERT_TRUE(game.Load(from));
    AIMaster().ClearAllEvents();
    ASSERT_EQ(game.Save(to), SaveResult::Ok);
}

TEST(SavedFight, IsTheSameInAnotherProcessAndGoesOn) {
    // The other process runs this test from its start, and inherits the name of the folder.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    static const TemporaryFolder folder;
    setenv("BRELVANDOR_SAVED_FIGHT", folder.Path().c_str(), false);
    const fs::path shared = std::getenv("BRELVANDOR_SAVED_FIGHT");
    ASSERT_EXIT((SaveInFight(shared), std::exit(HasFailure())), testing::ExitedWithCode(0), "");

    GameBench game;
    fs::create_directories(game.Home() / "saves");
    fs::copy(shared / "fight", game.Home() / "saves/fight");
    LoadAndSave(game, "fight", "again");
    EXPECT_EQ(LastingFields(DumpWorkingFolder(game)), LastingFields(ReadWholeFile(shared / "fields")));
    const auto size = fs::file_size(ArchiveOf(game, "again"));
    for (int round = 0; round < 5; ++round) {
        LoadAndSave(game, "again", "again");
        EXPECT_LE(fs::file_size(ArchiveOf(game, "again")), size);
    }

    ASSERT_TRUE(game.Load("again"));
    const CCreature& follower = *Player()->GetHenchmanObject(Ysolt);
    const float health = Player()->m_fHealth, followersHealth = follower.m_fHealth;
    EXPECT_TRUE(game.Creature("poisoned").m_pEffects->FindEffect(EffectType::DamageOverTime));
    EXPECT_EQ(game.Creature("other").m_fHealth, 500);
    EXPECT_TRUE(game.RunUntil(
        [&] { return Player()->m_fHealth < health || follower.m_fHealth < followersHealth; }, 20));
    EXPECT_EQ(App().m_eInputClass, InputClass::Combat);
    EXPECT_TRUE(Fights(follower));
    for (const char* foe : {"poisoned", "other"})
        game.Creature(foe).SetHealth(0);
    EXPECT_TRUE(game.RunUntil([] { return App().m_eInputClass == InputClass::Exploration; }));
}

// The archives are whole, so that the damage reaches the readers of the game's objects.
TEST(SavedFight, WithDamagedFilesIsRefusedOrPlayed) {
    constexpr int CopiesPerTry = 151;
    const TemporaryFolder folder;
    ASSERT_NO_FATAL_FAILURE(SaveInFight(folder.Path()));
    std::map<std::string, std::string> files;
    for (const auto& entry : fs::directory_iterator(folder.Path() / "files"))
        files[entry.path().filename()] = ReadWholeFile(entry.path());
    ASSERT_EQ(files.size(), 2u) << "the campaign and the area";

    GameBench game;
    const ExpectedAssertions badValues;
    int copies = 0, played = 0, refused = 0;
    fs::create_directories(ArchiveOf(game, "damaged").parent_path());
    for (const auto& [name, bytes] : files) {
        ForEachDamagedCopy(kit::ToBytes(bytes), [&](std::span<const std::byte> damaged) {
            if (++copies % CopiesPerTry != 0)
                return;
            auto changed = files;
            changed[name].assign(reinterpret_cast<const char*>(damaged.data()), damaged.size());
            kit::WriteFile(ArchiveOf(game, "damaged"), kit::ToText(kit::WriteSaveArchive(changed)));
            ++(game.Load("damaged") ? played : refused);
            Gui().DeletePanel(Panel::Confirmation);
            game.Step(5);
        });
    }
    EXPECT_GT(played, 0);
    EXPECT_GT(refused, 0);
}

} // namespace
