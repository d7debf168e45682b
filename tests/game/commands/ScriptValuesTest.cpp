/*
 * Checks the values that scripts hold without seeing inside them: events, places and effects. The
 * first tests set up events and places directly and compare what they write to a save with the
 * expected fields, then read it back. For the rest, a small command implementer makes such values
 * for a script, takes them back from the machine's stack and notes the numbers they carry. The
 * long test passes a deferred action from one machine through a save into a second one, so
 * whatever the second machine notes must have come out of the save.
 */
#include "core/script/CVirtualMachine.h"
#include "game/SavedBench.h"
#include "game/ai/CAIVariantData.h"
#include "game/commands/CScriptEvent.h"
#include "game/commands/CScriptLocation.h"
#include "game/commands/ScriptStructures.h"
#include "game/effects/CGameEffect.h"
#include "support/ResourceLibrary.h"
#include "tests/kit/BakerBench.h"

namespace {

using kit::GffStruct;

TEST(ScriptEvent, ListsGrowAsTheyAreSetAndReadAsNothingOutside) {
    // Setting index 2 of an empty list fills the places before it with 0, and setting index -1
    // does nothing. An object list is filled with the id 0 too, which differs from the invalid id
    // that reading outside the list returns.
    CScriptEvent event;
    event.SetInteger(2, 7);
    event.SetInteger(-1, 8);
    event.SetObjectID(1, 5);
    EXPECT_EQ(event.m_aIntList, (std::vector{0, 0, 7}));
    EXPECT_EQ(event.GetObjectID(0), 0u);
    // The integer list has three entries, so 3 is the first index past its end. The other lists
    // are shorter.
    for (const int outside : {-1, 3}) {
        EXPECT_EQ(event.GetInteger(outside), 0);
        EXPECT_FALSE(event.GetObjectID(outside).IsValid());
        EXPECT_TRUE(event.GetString(outside).IsEmpty());
    }
}

// The two events have different types and are still equal. Strings are compared with regard to
// case, so Mara differs from mara.
TEST(ScriptEvent, IsComparedByItsParametersAlone) {
    CScriptEvent first(ScriptEventType::Conversation), second(ScriptEventType::OneLiner);
    first.SetString(0, "mara");
    second.SetString(0, "mara");
    EXPECT_TRUE(first == second);
    second.SetString(0, "Mara");
    EXPECT_FALSE(first == second);
}

TEST(ScriptEvent, KeepsThePlacesOfZerosInASave) {
    CScriptEvent event(ScriptEventType::SpellCastAt);
    event.SetInteger(1, -4);
    event.SetString(0, "cinder");
    event.SetObjectID(0, {});
    // A zero is left out of its entry, but the entry itself is written, so -4 stays at index 1
    // after loading. The empty object id isn't zero and is written as 0xFFFFFFFF.
    const auto expected = GffStruct()
                              .Word("EventType", 3)
                              .List("IntList", {GffStruct(105), GffStruct(105).Int("Parameter", -4)})
                              .List("StringList", {GffStruct(105).String("Parameter", "cinder")})
                              .List("ObjectList", {GffStruct(105).DWord("Parameter", 0xFFFFFFFF)});
    EXPECT_EQ(Saved(std::bind_front(&CScriptEvent::SaveEvent, &event)), expected);

    CScriptEvent loaded;
    Load(expected, std::bind_front(&CScriptEvent::LoadEvent, &loaded));
    EXPECT_TRUE(loaded == event);
    // The comparison above ignores the type, so it needs a check of its own.
    EXPECT_EQ(loaded.m_nType, event.m_nType);
}

TEST(ScriptLocation, IsSavedWithoutItsZeros) {
    // The fields are position, orientation and area. An empty place still writes its area, as the
    // invalid id isn't zero, whereas the area 0 of the second case is left out.
    const std::pair<CScriptLocation, GffStruct> cases[] = {
        {{}, GffStruct().DWord("Area", 0xFFFFFFFF)},
        {{{1, 0, 3}, {0, -1, 0}, 0},
         GffStruct().Float("OrientationY", -1).Float("PositionX", 1).Float("PositionZ", 3)},
    };
    for (const auto& [location, expected] : cases) {
        EXPECT_EQ(Saved(std::bind_front(&CScriptLocation::SaveLocation, &location)), expected);
        // The nines show that loading resets a field missing from the save to zero: a value left
        // untouched would make the comparison fail.
        CScriptLocation loaded{{9, 9, 9}, {9, 9, 9}, 9};
        Load(expected, std::bind_front(&CScriptLocation::LoadLocation, &loaded));
        EXPECT_TRUE(loaded.Equals(&location));
    }
}

// The number after each declaration is what ExecuteCommand receives. The first three also equal
// the kinds of structure that they return.
constexpr char Commands[] = R"(
    effect MakeEffect(int number) = 0;
    event MakeEvent(int number) = 1;
    location MakeLocation(int number) = 2;
    void Tell(int number) = 3;
    void TellAll(effect first, event second, location third) = 4;
    void Later(action work) = 5;
)";

// Offers these commands. Each structure holds a number.
class Game : public ScriptStructures {
public:
    Game() { machine.SetCommandImplementer(this); }

    void InitializeCommands() override {}
    void RunScriptCallback(CExoString&) override {}
    void ReportError(CExoString&, int error) override { ADD_FAILURE() << "error " << error; }

    // Takes the arguments off the stack in their declared order and returns 0 for success.
    // Commands 0 to 3 begin with a number, while 4 and 5 take only structures or an action, so for
    // them no integer may be popped.
    int ExecuteCommand(int command, int) override {
        int number = 0;
        if (command <= 3)
            machine.StackPopInteger(&number);
        if (command <= 2) {
            // All three are built from the same number, but only the one whose kind equals the
            // command is pushed. The effect asks for a new id, which is why two effects made from
            // 11 differ.
            CGameEffect effect(CGameEffect::NewId);
            effect.SetInteger(7, number);
            CScriptEvent event;
            event.SetInteger(0, number);
            CScriptLocation location{.m_oidArea = static_cast<uint32_t>(number)};
            void* const made[] = {&effect, &event, &location};
            machine.StackPushEngineStructure(command, made[command]);
        } else if (command == 3) {
            told.push_back(number);
        } else if (command == 4) {
            told.push_back(Pop<CGameEffect>(ENGINE_STRUCTURE_EFFECT)->GetInteger(7));
            told.push_back(Pop<CScriptEvent>(ENGINE_STRUCTURE_EVENT)->GetInteger(0));
            told.push_back(Pop<CScriptLocation>(ENGINE_STRUCTURE_LOCATION)->m_oidArea);
        } else {
            // The popped action belongs to the caller. It goes into deferred at once, which keeps
            // it until the test saves it.
            CVirtualMachineScript* situation = nullptr;
            machine.StackPopCommand_Internal(&situation);
            deferred = CAIVariantData(std::unique_ptr<CVirtualMachineScript>(situation));
        }
        return 0;
    }

    CVirtualMachine machine;
    CAIVariantData deferred;
    std::vector<int> told;

private:
    // Takes over the popped structure and frees it once its number has been read. T must be the
    // class that belongs to the kind, since the cast from void* isn't checked.
    template <class T>
    std::unique_ptr<T> Pop(EngineStructureKind kind) {
        void* value = nullptr;
        machine.StackPopEngineStructure(kind, &value);
        return std::unique_ptr<T>(static_cast<T*>(value));
    }
};

TEST(ScriptStructures, AreComparedAndOutliveASaveInADeferredAction) {
    constexpr char Script[] = R"(void main() {
        effect made = MakeEffect(11);
        effect copy = made;
        event message = MakeEvent(12);
        location place = MakeLocation(13);
        effect noEffect; event noEvent; location nowhere;
        Later({
            TellAll(made, message, place);
            TellAll(noEffect, noEvent, nowhere);
            Tell(copy == made);             Tell(made == MakeEffect(11));
            Tell(message == MakeEvent(12)); Tell(message == noEvent);
            Tell(place == MakeLocation(13)); Tell(place == nowhere);
        });
    })";
    ResourceLibrary library;
    library.data.Write("scripts/a.ncs",
                       BakeTexts({{"game.commands", Commands}, {"a.script", Script}}).at("a.ncs"));
    library.resources.AddResourceDirectory("HD0:scripts");

    Game before, after;
    CExoString name("a");
    ASSERT_EQ(before.machine.RunScript(&name, 1, 1), 1);
    // The action is saved together with the machine that made it, because its code and stack come
    // from there.
    const auto saved = Saved([&](auto... to) { EXPECT_EQ(before.deferred.Save(to..., before.machine), 1); });
    Load(saved, [&](auto... from) { EXPECT_EQ(after.deferred.Load(from..., after.machine), 1); });
    ASSERT_EQ(after.deferred.GetKind(), CAIVariantData::Kind::Situation);
    // The situation leaves its owner as a bare pointer and passes to the machine that runs it.
    EXPECT_EQ(
        after.machine.RunScriptSituation(after.deferred.ReleaseAsCVirtualMachineScript().release(), 1, 1), 1);
    // The first three numbers come from the saved variables, the next three from the empty ones,
    // where the invalid area reads as -1. In the pairs of comparisons a copied effect equals its
    // source but a new one with the same number doesn't, whereas events and places are compared by
    // their content.
    EXPECT_EQ(after.told, (std::vector{11, 12, 13, 0, 0, -1, 1, 0, 1, 0, 1, 0}));
}

TEST(ScriptStructures, AnUnknownKindIsRefused) {
    Game game;
    // The save reports failure but has already written an empty structure with the number 5.
    const auto saved =
        Saved([&](auto... to) { EXPECT_EQ(game.SaveGameDefinedStructure(5, nullptr, to...), 0); });
    EXPECT_EQ(saved, GffStruct().Struct("GameDefinedStrct", GffStruct(5)));
    // The pointer starts at a known address, so the last check shows that a failed load leaves it
    // alone.
    void* value = &game;
    Load(saved, [&](auto... from) { EXPECT_EQ(game.LoadGameDefinedStructure(5, &value, from...), 0); });
    EXPECT_EQ(value, &game);
    EXPECT_TRUE(game.GetGameDefinedStructureName(5).IsEmpty());
}

} // namespace
