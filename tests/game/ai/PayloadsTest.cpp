/*
 * Checks the two containers that carry data through the AI: the parameters of an action node and
 * the payload of an event. Both own what they are given, hand it over at most once and answer a
 * wrong request with nothing instead of failing. The saving test feeds GFF structures to a
 * payload, saves it again and compares the two, so the expected structures also fix the saved
 * form.
 */
#include "core/script/CVirtualMachine.h"
#include "game/SavedBench.h"
#include "game/ai/CAIActionNode.h"
#include "game/ai/CAIVariantData.h"
#include "game/ai/CForcedAction.h"
#include "game/commands/CScriptEvent.h"
#include "game/effects/CGameEffect.h"
#include "support/ResourceLibrary.h"

namespace {

using kit::GffStruct;
using Kind = CAIVariantData::Kind;

TEST(ActionNode, ParametersKeepTheirTypesAndThoseLeftOutReadAsAsked) {
    // The vector takes three places, so the object is parameter 3, the bool 4, the string 5 and
    // the script 6.
    CAIActionNode node(ActionId::MoveToPoint, NewActionGroup, Vector{1, 2, 3}, CObjectId(7), true, "cue",
                       std::make_unique<CVirtualMachineScript>());
    EXPECT_EQ(node.GetParameterCount(), 7);
    EXPECT_EQ(node.GetVector(0), (Vector{1, 2, 3}));
    EXPECT_EQ(node.GetType(3), CAIActionNode::ParameterType::Object);
    EXPECT_EQ(node.GetObjectID(3), 7u);
    EXPECT_EQ(node.GetInteger(4), 1);
    EXPECT_EQ(node.GetString(5), "cue");

    node.SetInteger(4, 0);
    // Index 7 is one past the end. The write is ignored and adds no parameter.
    node.SetInteger(7, 5);
    // A stored 0 is a value and must not be mistaken for a missing one. The default stands in for
    // a negative index, another type and an index past the end.
    EXPECT_EQ(node.GetInteger(4, -1), 0);
    for (const int other : {-1, 3, 7})
        EXPECT_EQ(node.GetInteger(other, -1), -1);
    EXPECT_FALSE(node.ReleaseSituation(5));
    // The first release passes on ownership, so the second finds nothing.
    EXPECT_TRUE(node.ReleaseSituation(6));
    EXPECT_FALSE(node.ReleaseSituation(6));
}

TEST(EventPayload, HasOneOwnerAndIsFreedWhenAskedForAsAnotherKind) {
    CAIVariantData sent(std::make_unique<CScriptEvent>(ScriptEventType::Clicked));
    CAIVariantData received(std::move(sent));
    EXPECT_EQ(sent.GetKind(), Kind::None);
    EXPECT_EQ(received.ReleaseAsCScriptEvent()->m_nType, ScriptEventType::Clicked);
    EXPECT_EQ(received.GetKind(), Kind::None);

    received = CAIVariantData(std::make_unique<CResRef>("bag"));
    // Asking for the wrong kind gives null and also frees the payload, so asking for the right
    // kind afterwards comes too late.
    EXPECT_FALSE(received.ReleaseAsCForcedAction());
    EXPECT_FALSE(received.ReleaseAsCResRef());
    EXPECT_EQ(CAIVariantData(std::unique_ptr<CResRef>()).GetKind(), Kind::None);
}

GffStruct Payload(int kind, const GffStruct& fields) {
    return GffStruct().Int("Kind", kind).Struct("Payload", fields);
}

TEST(EventPayload, IsSavedAsItWasLoaded) {
    ResourceLibrary library;
    CVirtualMachine machine;
    CGameEffect effect(CGameEffect::NewId);
    auto savedEffect = Saved(std::bind_front(&CGameEffect::SaveGameEffect, &effect));
    // Saved returns a top-level structure. Inside a payload the same fields carry the id 0, and
    // the comparison includes the id.
    savedEffect.id = 0;
    const std::pair<Kind, GffStruct> cases[] = {
        {Kind::ScriptEvent, Payload(0, GffStruct(0).Word("EventType", 11))},
        {Kind::ResRef, Payload(1, GffStruct(0).Name("ResRef", "bag"))},
        {Kind::Effect, Payload(2, savedEffect)},
        {Kind::ForcedAction, Payload(3, GffStruct(0)
                                            .DWord("ActionId", 5)
                                            .Word("GroupId", 2)
                                            .DWord("Target_Area", 3)
                                            .Float("Target_LocX", 4)
                                            .Float("Target_LocZ", 6)
                                            .DWord("Target_Object", 0xFFFFFFFF))},
        {Kind::None, GffStruct()},
    };
    // One payload serves all the cases, so each load has to replace what the one before left. The
    // last case has no fields and must empty it.
    CAIVariantData payload;
    for (const auto& [kind, saved] : cases) {
        SCOPED_TRACE(static_cast<int>(kind));
        Load(saved, [&](auto... from) { EXPECT_EQ(payload.Load(from..., machine), 1); });
        EXPECT_EQ(payload.GetKind(), kind);
        EXPECT_EQ(Saved([&](auto... to) { payload.Save(to..., machine); }), saved);
    }
    // An unknown kind makes the load report failure.
    Load(Payload(6, GffStruct(0)), [&](auto... from) { EXPECT_EQ(payload.Load(from..., machine), 0); });
}

} // namespace
