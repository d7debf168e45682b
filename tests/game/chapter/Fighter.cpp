/*
 * Plays fights through the same buttons a player has. Fight() steps the game frame by frame and
 * lets a Fighter choose what to hold in each, until the fight ends, a conversation begins or the
 * hero falls. The Fighter watches the foes' current blows, and from these, the hero's health and
 * the distance to his target it picks one action. Win() repeats a fight after a fall by way of
 * TryAgain(), and TakeUpStyle() waits for the moment at which a style's key is heeded.
 */
#include "tests/game/chapter/Fighter.h"

#include "game/Game.h"
#include "game/combat/Fighters.h"
#include "game/combat/moves/CCombatAnimation.h"
#include "game/combat/moves/CCombatStyles.h"
#include "game/hud/CManagerVorlings.h"
#include "game/player/CPlayerCreature.h"

#include <map>
#include <optional>

namespace {

// A foe's blow is answered after a third of a second, not in the frame in which it starts.
constexpr int ReactionFrames = GameBench::FramesPerSecond / 3;
constexpr int FramesPerPress = 8;

// The blow that a creature is in the middle of, or null.
const CAnimMoveStorage* BlowOf(const CCreature& creature) {
    if (!creature.m_pCombatAnimation)
        return nullptr;
    const CCombatAnimationElement& head = creature.m_pCombatAnimation->m_cQueue.Head();
    if (!head.IsLive() || head.IsMeta() || head.m_bTransition)
        return nullptr;
    const CAnimMoveStorage& move = StyleAnimation(head.m_nStyle, head.m_nAnimation);
    // Relies on the order of MoveType: whatever lies from Attack to AreaAttack counts as a blow.
    return move.m_nMoveType >= MoveType::Attack && move.m_nMoveType <= MoveType::AreaAttack ? &move : nullptr;
}

// The space between the two bodies, not their centres. It is negative when they overlap.
float GapTo(const CCreature& foe) {
    return DistanceBetween(*Player(), foe) - Player()->GetPersonalSpace() - foe.GetPersonalSpace();
}

// Keeps what must be remembered from one frame to the next. Fight() makes a new one each time, so
// no count of a foe's blow outlives its fight.
class Fighter {
public:
    explicit Fighter(Hands& hands)
        : m_hands(hands) {}

    void Hammer() {
        ++m_frame;
        Attack(Button::Strike);
    }

    void FightCarefully() {
        ++m_frame;
        const CAnimMoveStorage* blow = WatchFoes();
        const CCreature* target = MainTargetOf(*Player());
        // The button is tapped, not held, for as long as the current target is one that can wait.
        m_hands.Hold(Button::NextTarget, target && CanWait(*target) && InRhythm(Button::NextTarget));
        // The order is the priority: getting away from what can't be blocked, blocking, healing,
        // breaking a foe's block with a heavy blow, and then plain strikes.
        if (blow && (blow->m_bUnblockable || blow->m_nMoveType == MoveType::AreaAttack))
            Evade();
        else if (blow)
            HoldOnly(Button::Block);
        else if (WantsToHeal())
            HoldOnly(Button::Heal);
        else if (target && target->GetStatus(Status::Blocking))
            Attack(Button::Heavy);
        else
            Attack(Button::Strike);
    }

private:
    // A blow at the hero that he has had the time to see.
    const CAnimMoveStorage* WatchFoes() {
        constexpr float Margin = 0.8f, ArmsLength = 3;
        const CAnimMoveStorage* seen = nullptr;
        for (CGameObject* participant : FellowParticipants(*Player())) {
            CCreature* foe = participant->AsCCreature();
            if (!foe || !Player()->IsValidCombatTarget(foe))
                continue;
            const CAnimMoveStorage* blow = BlowOf(*foe);
            int& frames = m_framesOfBlow[foe];
            // Counts the frames in a row in which this foe has been striking. Any frame without a
            // blow starts it again from 0.
            frames = blow ? frames + 1 : 0;
            // A count this high means that there is a blow, so it can be read without a check for
            // null. An unblockable one takes precedence over one seen earlier, since blocking
            // wouldn't help against it.
            if (frames >= ReactionFrames && MainTargetOf(*foe) == Player() &&
                GapTo(*foe) < blow->m_fMaxRange + Margin && (!seen || blow->m_bUnblockable)) {
                seen = blow;
                m_isShotAt = GapTo(*foe) > ArmsLength;
            }
        }
        return seen;
    }

    // Whoever can't fall yet is left for the last.
    static bool CanWait(const CCreature& target) {
        return target.m_nMinimumHealth > 0 &&
               std::ranges::any_of(FellowParticipants(*Player()), [&](CGameObject* participant) {
                   CCreature* foe = participant->AsCCreature();
                   return foe && foe != &target && Player()->IsValidCombatTarget(foe);
               });
    }

    bool WantsToHeal() {
        // Two limits keep him from wavering: healing starts below 0.45 and goes on up to 0.8. At
        // 0.6 he goes on if he is healing already, but doesn't begin.
        constexpr float Hurt = 0.45f, Well = 0.8f, LeastChi = 5;
        m_isHealing = !Player()->GetStatus(Status::Transformed) &&
                      Player()->GetHealthRatio() < (m_isHealing ? Well : Hurt) &&
                      Player()->GetStat(Stat::Chi) > LeastChi;
        return m_isHealing;
    }

    // Sets all four buttons in every call, so that nothing stays pressed from an earlier decision.
    // Without a value none of them matches, and all are let go.
    void HoldOnly(std::optional<Button> held, float forward = 0) {
        m_hands.Move(forward, 0);
        for (const Button button : {Button::Strike, Button::Heavy, Button::Block, Button::Heal})
            m_hands.Hold(button, button == held);
    }

    // Pressed for two frames of every eight: in frames 8 and 9, then released from 10 to 15. A
    // button that stayed down would count as one press.
    std::optional<Button> InRhythm(Button button) const {
        return m_frame % FramesPerPress < 2 ? std::optional(button) : std::nullopt;
    }

    // Away from a blow, but towards one who throws from afar.
    void Evade() {
        // Block is tapped, two frames of every four, while he moves.
        HoldOnly(m_frame % 4 < 2 ? std::optional(Button::Block) : std::nullopt, m_isShotAt ? 1 : -1);
    }

    // Walks up to the target first, and strikes once it is within reach.
    void Attack(Button button) {
        const CCreature* target = MainTargetOf(*Player());
        if (!target)
            HoldOnly(std::nullopt);
        else if (GapTo(*target) > Reach())
            HoldOnly(std::nullopt, 1);
        else
            HoldOnly(InRhythm(button));
    }

    // Of the style's first blow, with a little to spare.
    static float Reach() {
        // A blow with a range of 4 is tried from 3 on. The style must have a move of type Attack,
        // as the search ends nowhere else.
        constexpr float Share = 0.75f;
        const int style = Player()->GetCurrentStyle();
        for (int animation = 0;; ++animation)
            if (const CAnimMoveStorage& move = StyleAnimation(style, animation);
                move.m_nMoveType == MoveType::Attack)
                return move.m_fMaxRange * Share;
    }

    Hands& m_hands;
    int m_frame = 0;
    bool m_isHealing = false;
    bool m_isShotAt = false;
    std::map<const CCreature*, int> m_framesOfBlow;
};

} // namespace

void TakeUpStyle(Playthrough& play, SDL_Scancode key) {
    // A key pressed during the camera's move into the fight would come too early, so both
    // conditions are awaited, and then control as well.
    play.WaitUntil("a fight", [] {
        return Playthrough::IsFighting() && !Player()->GetStatus(Status::CombatCameraTransition);
    });
    play.WaitForControl();
    play.game.PressKey(key);
}

bool Fight(Playthrough& play, Manner manner) {
    constexpr int MostFrames = 180 * GameBench::FramesPerSecond;
    play.WaitUntil("a fight", Playthrough::IsFighting);
    Fighter fighter(play.hands);
    // Frames in which a box is closed count towards the limit and step the game too, as `continue`
    // still runs the loop's last part.
    for (int frame = 0;
         Playthrough::IsFighting() && !Playthrough::Conversation() && !Player()->IsDeadOrDying();
         ++frame, play.game.Step()) {
        if (frame == MostFrames)
            play.GiveUp("The fight doesn't end.");
        if (play.CloseBox())
            continue;
        if (manner == Manner::Careful)
            fighter.FightCarefully();
        else if (manner == Manner::Hammering)
            fighter.Hammer();
    }
    // Buttons still held would act on in whatever follows the fight.
    play.hands.LetGo();
    // A conversation that interrupts the fight counts as success, and only the hero's fall as
    // failure.
    return !Player()->IsDeadOrDying();
}

void TryAgain(Playthrough& play) {
    play.WaitUntil("the death screen", [] { return Gui().GetPanel(Panel::PlayerDeath) != nullptr; });
    play.game.Step(2);
    play.screen.Press("ButtonReload");
    play.WaitForControl();
}

// `fight` is called anew after each fall. Two falls are forgiven, and a third one gives up.
void Win(Playthrough& play, const std::function<bool()>& fight) {
    constexpr int MostFalls = 2;
    for (int falls = 0; !fight(); ++falls) {
        if (falls == MostFalls)
            play.GiveUp("The hero falls again and again.");
        TryAgain(play);
    }
}
