// The shots in which the cut-scene camera frames a conversation by itself.

#include "engine/objects/Gob.h"
#include "engine/objects/PartCollision.h"
#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/cameras/CCutsceneCamera.h"
#include "game/campaign/CCampaign.h"
#include "game/combat/CCdTree.h"
#include "game/conversation/CConversation.h"
#include "game/player/CPlayerCreature.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"

namespace {

// The bits of the campaign's constraints that steer the choice of a shot.
namespace Constraint {
// OnChoice covers both permissions and the bit 0x4. With 0x4 alone, Constrain gives a single for
// every seed.
enum : uint32_t { AllowTwoShots = 0x1, AllowOverTheShoulder = 0x2, OnChoice = 0x7 };
}

// The kinds among which the camera chooses. The first two are alike, so that singles come most often.
enum ShotKind { Single = 0, SingleFromAfar = 1, OverTheShoulder = 2, TwoShot = 3, KindCount };

// Speakers who stand further apart, or differ more in height, aren't shown over the shoulder.
constexpr float FarApart = 3.05f;
constexpr float OtherHeight = 0.5f;

// Counts the repeats after the first showing, so the same view serves at most three times in a
// row, except for two-shots, which MayReuseLastShot lets repeat without limit.
constexpr int MostRepeats = 2;
// The thickness of the line of sight, so that a view that barely squeezes past an obstacle counts
// as blocked.
constexpr float ViewRadius = 0.25f;
constexpr float SightHeight = 0.8f;

// How far the picture's centre slides from the head to the body, and how large the subject appears.
struct SizeFacts {
    // 0 keeps the centre on the head and 1 puts it on the body point. The width factor divides the
    // camera's distance, so 1.5 brings it to two thirds and 0.5 doubles it.
    float towardBody;
    float widthFactor;
};
constexpr SizeFacts Sizes[] = {{0, 1.5f}, {0, 1},     {0.25f, 1}, {0.333f, 1},
                               {0.5f, 1}, {0.75f, 1}, {1, 1},     {1, 0.5f}};
// The degrees by which each type turns away from a view across the line of action.
constexpr float TypeAngles[] = {0, 55, -72, -90, 0};

constexpr float DistanceFactor = 1.4f;
constexpr float SubjectTangent = 0.41421357f; // of 22.5 degrees

SizeFacts FactsOf(ShotSize size) {
    // Sizes past WholeBody have no entry of their own and borrow that of Shoulders.
    return Sizes[static_cast<size_t>(size > ShotSize::WholeBody ? ShotSize::Shoulders : size)];
}

float AngleOf(ShotType type) {
    return type > ShotType::Profile ? -45 : TypeAngles[static_cast<size_t>(type)];
}

// The degrees by which the subject stands off the middle of the picture.
float AngleOf(ShotFraming framing, float viewAngle) {
    return framing == ShotFraming::Sixth     ? viewAngle / 6
           : framing == ShotFraming::Quarter ? viewAngle / 4
                                             : 0;
}

float GetUnitPlaneLength(ShotFraming framing, float viewAngle) {
    // A subject off the middle needs a longer line of sight to keep its size in the picture. At a
    // view angle of 60 degrees, Sixth means 10 degrees and a factor of about 1.015, Quarter 15
    // degrees and about 1.035; a centred subject gets 1.
    return 1 / std::cos(DegToRad(AngleOf(framing, viewAngle)));
}

// Null for anything but an active creature; the callers then fall back on fixed measures.
Gob* ActiveBodyOf(CGameObject& object) {
    const CCreature* creature = object.AsCCreature();
    return creature && creature->IsActive() ? creature->GetBodyModel() : nullptr;
}

Vector PositionOf(CGameObject& object) {
    return object.GetCGameObject_Positional() ? object.GetPosition() : Vector{};
}

float GetHeadRadius(CGameObject& object) {
    Gob* body = ActiveBodyOf(object);
    const PartCollision* head = body ? CCdTree::FindCollider(body, "HeadBone_Collision") : nullptr;
    return head ? head->GetRadius() : 0.15f;
}

float GetBodyRadius(CGameObject& object) {
    return 3 * GetHeadRadius(object);
}

// Falls back to 1.5 metres above the object's position when there is no active body or the body
// lacks the bone, and to the origin when there is no position either.
Vector GetHeadPosition(CGameObject& object, bool useCameraHook) {
    constexpr float AboveBone = 0.025f, UsualHeight = 1.5f;
    Vector head;
    if (Gob* body = ActiveBodyOf(object);
        body && body->GetPartPosition(useCameraHook ? "camerahook" : "headbone", &head, nullptr))
        return head + zaxis * AboveBone;
    return object.GetCGameObject_Positional() ? object.GetPosition() + zaxis * UsualHeight : Vector{};
}

Vector GetBodyPosition(CGameObject& object, bool useCameraHook) {
    const Vector radius = zaxis * GetHeadRadius(object);
    return ActiveBodyOf(object) ? GetHeadPosition(object, useCameraHook) - radius
                                : PositionOf(object) + radius;
}

bool StandApart(CGameObject& a, CGameObject& b, bool useCameraHook) {
    const Vector between = PositionOf(a) - PositionOf(b);
    // Heads are compared as well as feet: a seated and a standing speaker share the same floor,
    // yet their heads can be too far apart in height for a shot over the shoulder.
    return magnitude(between) > FarApart || std::abs(between.z) > OtherHeight ||
           std::abs(GetHeadPosition(a, useCameraHook).z - GetHeadPosition(b, useCameraHook).z) > OtherHeight;
}

// The same conversation so gets the same shots each time.
uint32_t HashConversationName(CGameObject* owner) {
    const CGameObject_AI* ai = owner ? owner->GetCGameObject_AI() : nullptr;
    const CResRef dialogue = ai ? ai->GetConversationResref() : CResRef();
    uint32_t hash = 0;
    double weight = 1;
    for (const char letter :
         std::string(dialogue.IsValid() ? dialogue.GetResRefStr() : "WTFOMGLOL!!!11ONE!")) {
        // Each letter's weight is ten times the last, plus one: "ab" gives 97 * 2 + 98 * 11 =
        // 1272. The sum is unsigned, so it may wrap. Without a valid name the fixed text gives one
        // constant hash.
        hash += static_cast<unsigned char>(letter) * (1 + static_cast<uint32_t>(FloatToInt(weight)));
        weight *= 10;
    }
    return hash;
}

// Adds in unsigned numbers, because overflow of signed ones is undefined.
int32_t WrappingSum(int32_t value, uint32_t addend) {
    return static_cast<int32_t>(static_cast<uint32_t>(value) + addend);
}

// The lowest int32_t has no positive counterpart and comes back unchanged, still negative.
int32_t WrappingAbs(int32_t value) {
    return value < 0 ? static_cast<int32_t>(0 - static_cast<uint32_t>(value)) : value;
}

// Without constraints the kind stands, as does a permitted shot over the shoulder. Otherwise only
// a seed divisible by 3 gives something other than a single: with two-shots allowed, 15222 gives a
// two-shot and 15223 a single.
int Constrain(int kind, int32_t seed, uint32_t constraints) {
    const bool shoulder = constraints & Constraint::AllowOverTheShoulder;
    if (!(constraints & Constraint::OnChoice) || (kind == OverTheShoulder && shoulder))
        return kind;
    if (seed % 3 != 0)
        return Single;
    return constraints & Constraint::AllowTwoShots ? TwoShot : shoulder ? OverTheShoulder : Single;
}

std::pair<ShotType, ShotFraming> ShotOfKind(int kind) {
    // A kind outside the list, such as the negative remainder of a negative seed, ends in the
    // frontal default.
    switch (kind) {
    case Single:
    case SingleFromAfar:
        return {ShotType::Single, ShotFraming::Sixth};
    case OverTheShoulder:
        return {ShotType::OverTheShoulder, ShotFraming::Quarter};
    case TwoShot:
        return {ShotType::TwoShot, ShotFraming::Centred};
    default:
        return {ShotType::Frontal, ShotFraming::Quarter};
    }
}

// The player's follower blocks the view, although others walk through it.
std::optional<Vector> FindCreatureOnLine(const Vector& from, const Vector& to, CObjectId subject,
                                         CObjectId other) {
    CGameObject* follower = Player() ? FindObject(Player()->GetCurrentHenchmenObjectId()) : nullptr;
    const bool passable = follower && follower->HasFlag(GameObjectFlag::NoCollision);
    // The flag is lifted only for the test below and only if it was set. No return may come
    // between this and the place where it is put back, or the follower would keep blocking others.
    if (passable)
        follower->SetFlag(GameObjectFlag::NoCollision, false);
    CWalkHitInfo hit;
    const bool free =
        !ActiveArea() || ActiveArea()->NoCreaturesOnLine(from, to, ViewRadius, &hit, subject, other);
    if (passable)
        follower->SetFlag(GameObjectFlag::NoCollision, true);
    return free ? std::nullopt : std::optional(hit.m_vHitPoint);
}

} // namespace

void CCutsceneCamera::SetPseudoRandomParametersAlternate(DialogShot& shot, CGameObject& speaker,
                                                         CGameObject& listener, bool useCameraHook) {
    const bool automatic = shot.type == ShotType::Automatic;
    int32_t& seed = m_shots.seed;
    uint32_t hash = 0;
    int kind = OverTheShoulder;
    // Before any shot is remembered, the conversation's name is mixed into the seed and the kind
    // starts as over the shoulder. Later automatic shots take it from the seed: 15222 % 4 is 2,
    // again over the shoulder.
    if (automatic && !m_shots.lastSubject.IsValid() && !m_shots.lastOther.IsValid()) {
        hash = HashConversationName(GetOwner());
        seed = WrappingAbs(WrappingSum(seed, hash));
    } else if (automatic) {
        kind = seed % KindCount;
    }
    // Advances for requested shots as well, so one more scripted shot changes the automatic
    // choices after it. The kind was drawn from the seed before this step; Constrain and the size
    // use the one after it.
    seed = WrappingSum(seed, 1);

    const uint32_t constraints = Campaign()->m_nDialogShotConstraint;
    kind = Constrain(kind, seed, constraints);
    // Comes after Constrain, which can itself pick a shot over the shoulder. A type that the
    // script asked for is not changed.
    if (automatic && kind == OverTheShoulder && StandApart(speaker, listener, useCameraHook))
        kind = SingleFromAfar;
    // Type, framing and size are filled in separately, so a script can fix one of them and leave
    // the others open.
    if (automatic)
        shot.type = ShotOfKind(kind).first;
    if (shot.framing == ShotFraming::Automatic)
        shot.framing = ShotOfKind(kind).second;
    if (shot.size == ShotSize::Automatic)
        shot.size = seed % 4 == 0 || seed % 4 == 1 ? ShotSize::Shoulders
                    : hash % 4 == 2                ? ShotSize::Chest
                                                   : ShotSize::Waist;
    // The minimum also widens a size that the script asked for. Without constraints it is 0.
    if (const int least = constraints ? Campaign()->GetDialogShotConstraintMinLength() : 0;
        static_cast<int>(shot.size) < least)
        shot.size = static_cast<ShotSize>(least);
}

bool CCutsceneCamera::DialogShotCamera(DialogShot shot, float raise, bool swap, CObjectId speaker,
                                       CObjectId listener, bool useCameraHook, ShotSide forcedSide) {
    // Ends running moves and turns, which would otherwise carry the camera out of the new shot.
    // This happens even when there turns out to be nobody to frame.
    Stop();
    // GetConversation goes by the owner, so the owner must be brought up to date first.
    m_oidOwner = Player() ? Player()->m_pAI->m_oidConversationOwner : CObjectId();
    if (const CConversation* conversation = GetConversation()) {
        speaker = speaker.IsValid() ? speaker : conversation->m_oidSpeaker;
        listener = listener.IsValid() ? listener : conversation->m_oidListener;
    }
    CGameObject *first = FindObject(speaker), *second = FindObject(listener);
    if (!first || !second)
        return false;
    // TakeShot saves the camera's pose for reuse, so the shake has to be off before that.
    RemoveShake();
    return TakeShot(shot, {raise, swap, useCameraHook, forcedSide}, *first, *second);
}

bool CCutsceneCamera::TakeShot(DialogShot shot, const ShotRequest& request, CGameObject& speaker,
                               CGameObject& listener) {
    // Must be read before the next call, which replaces the automatic type by a chosen one.
    const bool automatic = shot.type == ShotType::Automatic;
    SetPseudoRandomParametersAlternate(shot, speaker, listener, request.useCameraHook);
    // A shot over the shoulder shows the listener by itself, and swap turns either case round:
    // with both, the speaker is framed again.
    const bool framesListener = request.swap != (shot.type == ShotType::OverTheShoulder);
    CGameObject &subject = framesListener ? listener : speaker, &other = framesListener ? speaker : listener;

    const auto wasShown = [&](const CGameObject& object) {
        return object.GetId() == m_shots.lastSubject || object.GetId() == m_shots.lastOther;
    };
    // The roles don't matter here: when the same two merely take turns, the line of action and the
    // camera's side stay.
    if (!wasShown(subject) || !wasShown(other) || &subject == &other) {
        StartLineOfAction(subject, other);
    } else if (automatic && MayReuseLastShot(shot, subject.GetId(), framesListener)) {
        // The old pose is restored without testing the view again, so the result is true even if
        // someone has stepped in between.
        m_pObject->SetPosition(m_vSavedPosition);
        m_pObject->SetOrientation(m_qSavedOrientation);
        ++m_shots.repeatCount;
        return true;
    }
    m_shots.repeatCount = 0;

    // PlaceShot already moves the camera; what it returns, and what is tested here, is the place
    // before the raise.
    const bool clear = ValidateShot(PlaceShot(shot, subject, request), subject, other, shot.type);
    if (!clear)
        TakeFallbackShot(speaker.GetId(), listener.GetId());
    m_shots.lastSubject = subject.GetId();
    m_shots.lastOther = other.GetId();
    m_shots.lastShot = shot;
    m_shots.lastFramedListener = framesListener;
    // After a fallback this saves the pose in which the fallback left the camera, while the shot
    // remembered above is the one first chosen.
    m_vSavedPosition = m_pObject->GetPosition();
    m_qSavedOrientation = m_pObject->GetOrientation();
    return clear;
}

// A close single of the conversation's speaker, or outside a conversation of the one who was asked for.
void CCutsceneCamera::TakeFallbackShot(CObjectId speaker, CObjectId listener) {
    // The fallback runs through DialogShotCamera and TakeShot, which come back here if that view
    // is blocked too. The flag ends the recursion at that point, and the blocked close shot
    // stands.
    if (std::exchange(m_shots.takingFallback, true))
        return;
    // Invalid ids make DialogShotCamera take the conversation's own pair instead of the one the
    // script named.
    if (GetConversation())
        speaker = listener = CObjectId();
    DialogShotCamera({ShotType::Single, ShotSize::Shoulders, ShotFraming::Sixth}, 0, false, speaker, listener,
                     false, ShotSide::Undecided);
    m_shots.takingFallback = false;
}

bool CCutsceneCamera::MayReuseLastShot(const DialogShot& shot, CObjectId subject, bool framesListener) const {
    // One two-shot shows both people, so it serves whoever speaks next, however often it has been
    // repeated.
    if (shot.type == ShotType::TwoShot && m_shots.lastShot.type == ShotType::TwoShot)
        return true;
    return subject == m_shots.lastSubject && !framesListener && !m_shots.lastFramedListener &&
           m_shots.repeatCount < MostRepeats;
}

void CCutsceneCamera::StartLineOfAction(CGameObject& subject, CGameObject& other) {
    m_shots.axisFirst = subject.GetId();
    m_shots.axisSecond = other.GetId();
    m_shots.lineOfAction = PositionOf(other) - PositionOf(subject);
    // Somebody who talks to himself gives a line of length zero, which has no direction. The way
    // he faces takes its place, since PlaceShot divides by the length.
    if (&subject == &other && subject.GetCGameObject_Positional())
        m_shots.lineOfAction = normalize(subject.GetOrientation()) * DistanceFactor;
    // Undecided makes PlaceShot choose the side anew from the camera's position. Only after a
    // frontal shot does the old side carry over to the new pair.
    if (m_shots.lastShot.type != ShotType::Frontal)
        m_shots.side = ShotSide::Undecided;
}

// From the first of the pair to the second, as they stand now.
Vector CCutsceneCamera::GetLineOfAction() const {
    // Read afresh for each shot, so the line follows the pair as they walk. The stored line serves
    // when one of them is gone or both are the same.
    CGameObject *first = FindObject(m_shots.axisFirst), *second = FindObject(m_shots.axisSecond);
    return first && second && first != second ? PositionOf(*second) - PositionOf(*first)
                                              : m_shots.lineOfAction;
}

// Gives the camera's place before it is raised.
Vector CCutsceneCamera::PlaceShot(const DialogShot& shot, CGameObject& subject, const ShotRequest& request) {
    const Vector line = GetLineOfAction();
    const Vector right = FlatDirection(cross(line, zaxis));
    const SizeFacts size = FactsOf(shot.size);
    const Vector head = GetHeadPosition(subject, request.useCameraHook);
    Vector centre = head + (GetBodyPosition(subject, request.useCameraHook) - head) * size.towardBody;

    // A forced side is remembered for later shots. Without one, the first shot takes the side on
    // which the camera already stands, so that it doesn't cross the line.
    if (request.forcedSide != ShotSide::Undecided)
        m_shots.side = request.forcedSide;
    else if (m_shots.side == ShotSide::Undecided)
        m_shots.side = dot(m_pObject->GetPosition() - centre, right) > 0 ? ShotSide::Right : ShotSide::Left;
    const bool onRight = m_shots.side == ShotSide::Right, isFirst = subject.GetId() == m_shots.axisFirst;
    // The sign flips when the camera changes sides and again when the other end of the line is
    // framed, so that the type's angle and the final pan suit both people.
    const float mirror = onRight == isFirst ? -1 : 1;

    const float viewAngle = GetCamera()->GetViewAngle();
    Vector offset;
    if (shot.type == ShotType::TwoShot) {
        // The distance grows with the gap between the two: 2 metres apart puts the camera 3 metres
        // away, or 4 for sizes beyond Shoulders.
        offset = right * magnitude(line) * (shot.size <= ShotSize::Shoulders ? 1.5f : 2);
        // Moves the centre to halfway between the pair. The line runs from first to second, so
        // from the second it has to be followed backwards.
        centre += line * (isFirst ? 0.5f : -0.5f);
    } else {
        const float radius = std::lerp(GetHeadRadius(subject), GetBodyRadius(subject), size.towardBody);
        // For a centred head of radius 0.15 and a width factor of 1 this is 0.15 / 0.414, about
        // 0.36 metres; DistanceFactor below makes it about 0.51.
        const float distance =
            GetUnitPlaneLength(shot.framing, viewAngle) * radius / (size.widthFactor * SubjectTangent);
        // Starts at right angles to the line, on its right, and is then turned about the vertical
        // by the type's angle. Subtracting the result below serves the left side.
        offset = Quaternion(zaxis, DegToRad(AngleOf(shot.type) * mirror)) *
                 cross(line / magnitude(line), zaxis * (DistanceFactor * distance));
    }
    const Vector position = onRight ? centre + offset : centre - offset;
    m_pObject->SetPosition(position + zaxis * request.raise);
    // Aims from the raised place, so a raise tilts the view but keeps the centre in the middle.
    // The target must be cleared before the pan, or the camera would go on facing it and lose the
    // framing.
    TargetPosition(centre, 0, false);
    ClearTarget(true);
    Pan(AngleOf(shot.framing, viewAngle) * mirror, 0, false, false, false);
    return position;
}

bool CCutsceneCamera::ValidateShot(const Vector& camera, CGameObject& subject, CGameObject& other,
                                   ShotType type) {
    const auto sees = [&](CGameObject& object) {
        return CameraHitCheck(camera, PositionOf(object) + zaxis * SightHeight, subject, other) ==
               SightBlocker::Nothing;
    };
    // Types up to OverTheShoulder, in the order of the enum, need both people in sight; for later
    // ones the subject is enough.
    return sees(subject) && (type > ShotType::OverTheShoulder || sees(other));
}

SightBlocker CCutsceneCamera::CameraHitCheck(const Vector& from, const Vector& to, CGameObject& subject,
                                             CGameObject& other) {
    const std::optional<Vector> placeable = FindPlaceableOnLine(from, to, ViewRadius);
    const std::optional<Vector> creature = FindCreatureOnLine(from, to, subject.GetId(), other.GetId());
    const std::optional<Vector> wall = FindWallOnLineBothWays(from, to, ViewRadius);
    // The obstacle nearest to the camera names the blocker. When neither a placeable nor a
    // creature is nearer than the other two, any hit counts as a wall, so a blocked line never
    // passes for a free one.
    if (IsNearer(placeable, creature, from) && IsNearer(placeable, wall, from))
        return SightBlocker::Placeable;
    if (IsNearer(creature, placeable, from) && IsNearer(creature, wall, from))
        return SightBlocker::Creature;
    return placeable || creature || wall ? SightBlocker::Wall : SightBlocker::Nothing;
}
