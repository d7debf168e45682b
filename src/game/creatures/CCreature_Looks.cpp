/*
 * Changes how a creature's models look without replacing them: override materials, glow, face, lip
 * movement, scale and alpha. Most of this goes straight to the models, but the glow depends on
 * saved state: IlluminationSet stores the colour of each mesh in the order of the part tree, and
 * IlluminationRestore writes them back in that order. The override numbers are kept as well,
 * because a head that is part of the body reads the body's number. Emotions are stored at once,
 * while a delay puts off showing them.
 */
#include "core/formats/CLIP.h"
#include "engine/animation/AnimRun.h"
#include "engine/objects/Gob.h"
#include "engine/objects/PartTree.h"
#include "engine/objects/PartTriMesh.h"
#include "game/Game.h"
#include "game/animation/CAnimBaseHead.h"
#include "game/app/CWorldTimer.h"
#include "game/creatures/CCreature.h"

#include <algorithm>

namespace {

// By ECreatureEmotions.
constexpr const char* rgsAnimNames[] = {"facenrm", "faceangry",  "facehappy",
                                        "facesad", "facescared", "faceslutty"};
// This speaker's eyes glow with his face, and would flicker if it began again.
constexpr const char* SteadyFaceTag = "j00h_wbrisol";

constexpr int HighestOverride = 5;
constexpr float VisemesPerSecond = 30;

enum MaterialGroup : unsigned { BodyGroup = 0, HeadGroup = 1, ClothGroup = 2 };

struct GroupMaterial {
    MaterialGroup group;
    CExoString name;
};

// The tables of overrides have a column for each number: "Body1", "Body2" and so on.
CExoString OverrideName(const TableRow& row, const char* column, int number) {
    return row.Text((column + CExoString(number)).CStr());
}

// Passes over empty names. False when nothing could be applied.
bool Override(Gob* model, std::initializer_list<GroupMaterial> materials) {
    // The two lists run in parallel, one group for each name. The names are pointers into the
    // caller's strings, which live until this call ends, so they must not be kept beyond it.
    List<unsigned> groups;
    List<const char*> names;
    for (const GroupMaterial& material : materials) {
        if (!material.name.IsEmpty()) {
            groups.Add(material.group);
            names.Add(material.name.CStr());
        }
    }
    return model && groups.count > 0 && model->SetOverrideMaterials(groups, names);
}

size_t IlluminationCountR(Part* root) {
    size_t count = 0;
    ForEachPart(root, &Part::AsPartTriMesh, [&](PartTriMesh*) { ++count; });
    return count;
}

// Saves and replaces in one pass. The restoring pass relies on visiting the same meshes in the
// same order, so both must walk the tree alike.
void IlluminationSetR(Part* root, const Vector& colour, std::vector<Vector>& saved) {
    ForEachPart(root, &Part::AsPartTriMesh,
                [&](PartTriMesh* mesh) { saved.push_back(std::exchange(mesh->m_selfIllumColor, colour)); });
}

// Writes nothing unless there is one saved colour for each mesh: 12 saved colours don't fit a head
// with 9 meshes. A creature that doesn't glow has an empty list, so restoring it leaves a model
// with meshes untouched.
void IlluminationRestoreR(Part* root, const std::vector<Vector>& saved) {
    // A head may have been replaced since its colours were saved.
    if (saved.size() != IlluminationCountR(root))
        return;
    auto colour = saved.begin();
    ForEachPart(root, &Part::AsPartTriMesh, [&](PartTriMesh* mesh) { mesh->m_selfIllumColor = *colour++; });
}

Part* RootOf(const Gob* model) {
    return model ? model->m_root : nullptr;
}

// The old faces are marked replaceable before the new one is layered on, so that it can take their
// place. All stands for no single face and removes the lot.
void ShowFace(Gob& model, ECreatureEmotions emotion) {
    if (emotion == ECreatureEmotions::All) {
        for (const char* face : rgsAnimNames)
            model.PlayAnimation(face, 1, AnimFlag::Remove, 0, DefaultTransition, nullptr);
        return;
    }
    for (const char* face : rgsAnimNames)
        model.SetAnimationFlag(face, AnimFlag::Replaceable, true);
    const auto index = static_cast<size_t>(emotion);
    // An emotion beyond the six names falls back to the first, the normal face, instead of reading
    // past the table.
    model.PlayAnimation(rgsAnimNames[index < std::size(rgsAnimNames) ? index : 0], 1,
                        AnimFlag::Layer | AnimFlag::NeverReuse, 0, DefaultTransition, nullptr);
}

// Serves both lip formats, which offer the same getters. The running lip movement is stopped
// first, so a lip without visemes still ends the previous one.
template <class Lip>
bool PlayVisemes(CCreature& creature, const Lip& lip) {
    creature.StopLipSync();
    const int count = static_cast<int>(lip.GetNumVisemes());
    if (count <= 0 || !creature.m_pAnimBase)
        return false;
    // Key times are shares of the whole length. Four visemes give 0, 0.25, 0.5 and 1: the loop
    // leaves out the last key, which keeps its initial 1 so that the movement reaches its end. The
    // length is 4 / 30, about 0.13 seconds.
    std::vector<float> keys(count, 1);
    for (int key = 0; key < count - 1; ++key)
        keys[key] = static_cast<float>(key) / static_cast<float>(count);
    return creature.m_pAnimBase->SetAnimationVisemes(keys.data(), lip.GetVisemes(), lip.GetExtraValues(),
                                                     count, static_cast<float>(count) / VisemesPerSecond,
                                                     creature.HasFlag(GameObjectFlag::Stunt));
}

} // namespace

// The number is clamped, so 7 counts as 5, and is stored even when no material can be applied.
// Zero means no override and succeeds without touching the model; taking off an earlier material
// is the work of RestoreMaterials.
bool CCreature::SetOverrideBodyMaterial(int number) {
    if (!m_pAnimBase)
        return false;
    m_nOverrideBody = std::clamp(number, 0, HighestOverride);
    const TableRow row(RulesTable::BodyOverrides, GetAppearanceType());
    return m_nOverrideBody == 0 ||
           Override(GetBodyModel(), {{BodyGroup, OverrideName(row, "Body", m_nOverrideBody)},
                                     {ClothGroup, OverrideName(row, "Cloth_Misc", m_nOverrideBody)}});
}

bool CCreature::SetOverrideHeadMaterial(int number) {
    if (!m_pAnimBase)
        return false;
    if (Gob* head = GetHeadModel()) {
        m_nOverrideHead = std::clamp(number, 0, HighestOverride);
        const CExoString name =
            OverrideName({RulesTable::HeadOverrides, GetHeadType()}, "Head", m_nOverrideHead);
        // A separate head uses one material for both of its groups.
        return m_nOverrideHead == 0 || Override(head, {{BodyGroup, name}, {HeadGroup, name}});
    }
    // A head that is part of the body goes with the body's override.
    const TableRow row(RulesTable::BodyOverrides, GetAppearanceType());
    // The number that was passed in plays no part here; the body's stored number decides, so the
    // body has to be set first.
    return m_nOverrideBody == 0 ||
           Override(GetBodyModel(), {{HeadGroup, OverrideName(row, "Head", m_nOverrideBody)}});
}

void CCreature::RestoreMaterials() {
    for (Gob* model : GetModels())
        model->DeleteLocalMaterial();
    // The tint lay in the materials that were replaced.
    if (m_pAnimBase)
        TintModels();
}

// Any earlier glow is undone first. Otherwise the colours saved here would be those of the old
// glow, and the real ones would be lost. A duration of zero or less therefore just ends the glow.
void CCreature::IlluminationSet(Vector colour, float duration) {
    IlluminationRestore();
    if (duration <= 0)
        return;
    IlluminationSetR(RootOf(GetHeadModel()), colour, m_pHeadModelPartIllumination);
    IlluminationSetR(RootOf(GetBodyModel()), colour, m_pBodyModelPartIllumination);
    m_fIlluminationDuration = duration;
    m_vIllumination = colour;
}

void CCreature::IlluminationRestore() {
    // Taking the lists out of the members leaves them empty, so a second restore has no old
    // colours to write.
    IlluminationRestoreR(RootOf(GetHeadModel()), std::exchange(m_pHeadModelPartIllumination, {}));
    IlluminationRestoreR(RootOf(GetBodyModel()), std::exchange(m_pBodyModelPartIllumination, {}));
    m_fIlluminationDuration = 0;
    m_vIllumination = {};
}

void CCreature::SetEmotion(ECreatureEmotions emotion, int value, float delay) {
    constexpr double MicrosecondsPerSecond = 1e6;
    constexpr float LongestDelay = 1e9f;
    // An emotion that was delayed is the present one already, but has still to be shown.
    if (GetTag() == SteadyFaceTag && emotion == m_nEmotion && m_nEmotionTime == 0)
        return;
    // Stored before the delay is looked at, so the creature has the new emotion while its face
    // still shows the old one.
    m_nEmotion = emotion;
    m_nEmotionValue = value;
    if (delay > 0) {
        // The time is kept in microseconds: a delay of 1.5 adds 1,500,000 to the snapshot. The cap
        // of 1e9 seconds keeps the product at 1e15, well within 64 bits, since converting a float
        // that is too large would be undefined.
        m_nEmotionTime = WorldTimer().GetSnapshotTime() +
                         static_cast<uint64_t>(std::min(delay, LongestDelay) * MicrosecondsPerSecond);
        return;
    }
    if (Gob* body = GetBodyModel())
        body->SetEmotionalState(static_cast<int>(emotion));
    for (Gob* model : GetModels())
        ShowFace(*model, emotion);
}

// The text form wins when both are given. With neither, the result is false and a running lip
// movement goes on, since PlayVisemes isn't reached.
bool CCreature::LipSync(CLIP* text, CBIP* binary) {
    return text ? PlayVisemes(*this, *text) : binary && PlayVisemes(*this, *binary);
}

void CCreature::StopLipSync() {
    if (m_pAnimBase)
        m_pAnimBase->SetAnimationVisemes(nullptr, nullptr, nullptr, 0, 0, false);
}

// Mirrors the scale in the appearance's row about the wanted height: with a height of 1, a row
// scale of 1.2 gives 0.8 and one of 0.9 gives 1.1. ResetHeight goes back to m_fSize.
void CCreature::NormalizeHeight(float height) {
    ScaleBody(2 * height - GetAppearanceRow().Float("CharacterScale", 1));
}

void CCreature::ResetHeight() {
    ScaleBody(m_fSize);
}

// The head hangs on the body, and so follows its scale.
void CCreature::ScaleBody(float scale) {
    if (Gob* body = GetBodyModel())
        body->SetObjectScale(scale, true);
}

void CCreature::SetModelAlpha(float alpha) {
    for (Gob* model : GetModels())
        model->SetModAlpha(alpha);
}

void CCreature::UpdateIsAllowedToFade(bool allowed) {
    for (Gob* model : GetModels())
        model->SetLODFadingEnabled(allowed);
}
