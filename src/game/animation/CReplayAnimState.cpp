/*
 * Copies the running animations of a model into plain records, carries these through a save, and
 * starts them again on a model. Of takes the records from a live model, Write and Read move them
 * to and from a named list, and Replay plays each run from its stored time. The two offsets are
 * saved along with the runs, but Replay doesn't apply them.
 */
#include "game/animation/CReplayAnimState.h"

#include "engine/animation/AnimRun.h"
#include "engine/objects/CZypObject.h"
#include "game/world/SavedFields.h"

#include <string>

using ModelState = CReplayAnimState::ModelState;

namespace {

// With the name "Base" the two labels are "BasePos" and "BaseOrient".
std::string PositionLabel(const char* name) {
    return std::string(name) + "Pos";
}
std::string OrientationLabel(const char* name) {
    return std::string(name) + "Orient";
}

} // namespace

ModelState ModelState::Of(CZypObject* model) {
    ModelState state;
    if (!model)
        return state;
    for (int index = 0; index < model->GetNumberAnimations(); ++index) {
        Run& run = state.runs.emplace_back();
        const char* name = "";
        model->GetAnimationState(index, &name, &run.time, nullptr, &run.flags, &run.speed);
        run.name = name;
    }
    model->GetAnimatedGobPositionOffset(&state.positionOffset);
    model->GetAnimatedGobOrientationOffset(&state.orientationOffset);
    return state;
}

void ModelState::Read(SavedFields state, const char* name) {
    for (const SavedFields& element : state.GetList(name)) {
        // Read adds to the runs and doesn't clear them first, so it needs a fresh state.
        Run& run = runs.emplace_back();
        element.Read("Name", run.name);
        element.Read("Time", run.time);
        element.Read("Speed", run.speed);
        element.Read("Flags", run.flags);
    }
    // Nobody looks at found: Write leaves out an offset that is zero, and the default given here
    // stands in for it.
    int found;
    positionOffset = state.File()->ReadFieldVector(state.Struct(), PositionLabel(name).c_str(), found, {});
    orientationOffset =
        state.File()->ReadFieldQuaternion(state.Struct(), OrientationLabel(name).c_str(), found, {});
}

void ModelState::Write(SavedFields& state, const char* name) const {
    auto run = runs.begin();
    // The list gets as many elements as there are runs, so the iterator keeps pace with it.
    for (SavedFields& element : state.AddList(name, runs.size(), 0)) {
        element.Write("Name", run->name);
        element.Write("Time", run->time);
        element.Write("Speed", run->speed);
        element.Write("Flags", run->flags);
        ++run;
    }
    if (positionOffset != Vector{})
        state.File()->WriteFieldVector(state.Struct(), positionOffset, PositionLabel(name).c_str());
    if (orientationOffset != Quaternion())
        state.File()->WriteFieldQuaternion(state.Struct(), orientationOffset, OrientationLabel(name).c_str());
}

void ModelState::Replay(CZypObject& model) const {
    for (const Run& run : runs) {
        const std::string name = run.name.GetResRefStr();
        model.PlayAnimation(name.c_str(), run.speed, run.flags, run.time, DefaultTransition, nullptr);
    }
}

std::unique_ptr<CReplayAnimState> CReplayAnimState::Load(const SavedFields& object) {
    const SavedFields fields = object.GetStruct("AnimState");
    auto state = std::make_unique<CReplayAnimState>();
    state->base.Read(fields, "Base");
    state->head.Read(fields, "Head");
    state->weapon.Read(fields, "Weapon");
    // Offsets alone don't count: without a single run there is nothing to replay.
    if (state->base.runs.empty() && state->head.runs.empty() && state->weapon.runs.empty())
        return nullptr;
    return state;
}
