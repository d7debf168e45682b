/*
 * Keeps a creature's coming animations in a ring of slots, with the one that plays at the head.
 * Removal only marks elements behind the head, so that the order holds while a method walks over
 * them; AdvanceQueue and CloseGaps clear the marked slots later. m_Current is a copy of the head,
 * renewed when the head changes, so edits in the ring do not reach it by themselves.
 */
#include "game/combat/moves/CCombatAdvAnimQueue.h"

#include "game/combat/styles/CStyleTreeStorage.h"

#include <algorithm>

namespace {

using Element = CCombatAnimationElement;

const Element NoElement;

void TakeRowValues(Element& element) {
    const CAnimMoveStorage& row = StyleAnimation(element.m_nStyle, element.m_nAnimation);
    // A speed of 1 or of nothing counts as not chosen and gives way to the row's speed, or to 0
    // for a style without moves. A speed of 1.5 stays.
    if (element.m_fSpeed == 1 || !(element.m_fSpeed > 0))
        element.m_fSpeed = FindStyleMoves(element.m_nStyle) ? row.m_fSpeed : 0;
    element.m_nQueueValue1 = row.m_nQueueValue1;
    element.m_nQueueValue2 = row.m_nQueueValue2;
}

bool BelongsToInput(const Element& element) {
    return element.m_bInputBased || element.m_bFollowUp;
}

} // namespace

// Visits the live elements in playing order and asks about each once. The tests below rely on
// this, since several of them carry a flag from one element to the next.
template <class Test>
void CCombatAdvAnimQueue::MarkBehindHead(Test removes) {
    for (int slot = Next(m_nHead); slot != m_nHead; slot = Next(slot)) {
        if (Element& element = m_aElements[slot]; element.IsLive() && removes(element))
            element.m_bRemoved = true;
    }
}

// Searches from the back and includes the head. The result is a slot in the ring, not a place in
// the order, and -1 when nothing matches.
template <class Test>
int CCombatAdvAnimQueue::FindLast(Test matches) const {
    for (int place = Size - 1; place >= 0; --place) {
        const int slot = (m_nHead + place) % Size;
        if (m_aElements[slot].IsLive() && matches(m_aElements[slot]))
            return slot;
    }
    return -1;
}

const Element& CCombatAdvAnimQueue::AfterHead() const {
    for (int slot = Next(m_nHead); slot != m_nHead; slot = Next(slot)) {
        if (m_aElements[slot].IsLive())
            return m_aElements[slot];
    }
    return NoElement;
}

int CCombatAdvAnimQueue::NumberOfAnimsPlaying() const {
    return static_cast<int>(std::ranges::count_if(m_aElements, &Element::IsLive));
}

int CCombatAdvAnimQueue::NumberOfInputBasedMovesOnQueue() const {
    return static_cast<int>(
        std::ranges::count_if(m_aElements, [](const Element& e) { return e.IsLive() && e.m_bInputBased; }));
}

// Slot 0 is a valid answer, so callers must compare with -1.
int CCombatAdvAnimQueue::GetTypeOnQueue(ElementKind kind) const {
    for (int place = 0; place < Size; ++place) {
        const int slot = (m_nHead + place) % Size;
        if (m_aElements[slot].IsLive() && m_aElements[slot].m_nKind == kind)
            return slot;
    }
    return -1;
}

uint32_t CCombatAdvAnimQueue::GetInputOfLastInputBasedMove() const {
    const int slot = FindLast([](const Element& e) { return e.m_bInputBased; });
    return slot != -1 ? m_aElements[slot].m_nInput : 0;
}

void CCombatAdvAnimQueue::Reset() {
    *this = {};
}

// The number just past the ring stands for m_Current.
void CCombatAdvAnimQueue::RemoveElement(int slot) {
    (slot == Size ? m_Current : m_aElements[slot]) = {};
}

// Without this, the slots of removed elements would be lost for as long as one head plays, such as a block.
void CCombatAdvAnimQueue::CloseGaps() {
    int free = m_nHead;
    for (int place = 0; place < Size; ++place) {
        // Each element is taken out before it is put back, and the free slot never gets ahead of
        // the one being read, so nothing is overwritten. Live, removed, live from slot 2 on
        // becomes slots 2 and 3, with the end at 3.
        const Element element = std::exchange(m_aElements[(m_nHead + place) % Size], {});
        if (element.IsLive()) {
            m_nEnd = std::exchange(free, Next(free));
            m_aElements[m_nEnd] = element;
        }
    }
}

void CCombatAdvAnimQueue::AddToQueue(const Element& element) {
    Element added = element;
    const int count = NumberOfAnimsPlaying();
    // A full queue and a second block are dropped without a word to the caller.
    if (count == Size || (added.m_nKind == ElementKind::Block && Holds(ElementKind::Block)))
        return;
    if (!added.IsMeta())
        TakeRowValues(added);

    // The gaps must close before the end moves on. Only then does the end sit on the last live
    // element, with a free slot behind it.
    CloseGaps();
    if (count > 0)
        m_nEnd = Next(m_nEnd);
    m_aElements[m_nEnd] = added;
    // Only an element added to an empty queue becomes current at once; others wait for
    // AdvanceQueue.
    if (count == 0) {
        m_nHead = m_nEnd;
        m_Current = added;
    }
}

void CCombatAdvAnimQueue::AdvanceQueue() {
    do {
        // The old head goes in any case. The loop then passes over marked and empty slots, so A,
        // removed B, C makes C the head, and it stops at an empty slot once nothing live is left.
        RemoveElement(m_nHead);
        m_nHead = Next(m_nHead);
    } while (Head().m_bRemoved || (Head().IsEmpty() && NumberOfAnimsPlaying() > 0));
    m_Current = Head();
}

void CCombatAdvAnimQueue::AddTransitionAnimationsToEndOfQueue() {
    const int slot = FindLast([](const Element&) { return true; });
    // A transition at the end needs no other behind it, so repeated calls add just one.
    if (slot == -1 || m_aElements[slot].m_bTransition)
        return;
    // The copy keeps the style and animation of the last element but drops its input and combo
    // marks, so it is not counted as a move of its own.
    Element transition = m_aElements[slot];
    transition.m_nKind = ElementKind::Move;
    transition.m_bTransition = true;
    transition.m_bInputBased = transition.m_bCombo = false;
    transition.m_nInput = 0;
    transition.m_nPlayFlags = NoElement.m_nPlayFlags;
    AddToQueue(transition);
}

void CCombatAdvAnimQueue::RemoveAllExceptHead(bool removeMeta) {
    MarkBehindHead([&](const Element& e) { return removeMeta || !e.IsMeta(); });
}

void CCombatAdvAnimQueue::RemoveAllExceptHeadAndFollowUps(bool removeMeta) {
    bool followsHead = true;
    MarkBehindHead([&](const Element& e) {
        // Once an element that is no follow-up appears, the flag stays false. Behind the head, two
        // follow-ups, a move and another follow-up leave only the first two.
        followsHead &= e.m_bFollowUp;
        return !followsHead && (removeMeta || !e.IsMeta());
    });
}

void CCombatAdvAnimQueue::RemoveAllOfTypeButHead(ElementKind kind) {
    MarkBehindHead([&](const Element& e) { return e.m_nKind == kind; });
}

void CCombatAdvAnimQueue::RemoveAllNotOfType(ElementKind kind, bool advance, bool keepFollowUps,
                                             bool keepMeta) {
    bool followsHead = keepFollowUps;
    MarkBehindHead([&](const Element& e) {
        followsHead &= e.m_bFollowUp;
        return !followsHead && e.m_nKind != kind && !(keepMeta && e.IsMeta());
    });
    // The marks are set first, so that the advance lands on an element that was kept.
    if (advance && Head().m_nKind != kind)
        AdvanceQueue();
}

void CCombatAdvAnimQueue::RemoveAllNonComboNonBlockExceptHead() {
    bool inCombo = true;
    MarkBehindHead([&](const Element& e) {
        // Combo elements stay only as an unbroken run behind the head, while blocks and meta
        // elements stay wherever they are.
        inCombo &= e.m_bCombo;
        return !inCombo && e.m_nKind != ElementKind::Block && !e.IsMeta();
    });
}

bool CCombatAdvAnimQueue::RemoveLastInputBasedMoveAndFollowUpButNotHead() {
    if (const int last = FindLast([](const Element& e) { return e.m_bInputBased; }); last != -1) {
        bool inRun = false;
        MarkBehindHead([&](const Element& e) {
            // Compares addresses to find the very element. If the last input-based move is the
            // head, the walk does not meet it and nothing is marked.
            inRun = &e == &m_aElements[last] || (inRun && BelongsToInput(e));
            return inRun;
        });
    }
    // Tells about the head, not whether anything was removed.
    return Head().m_bInputBased;
}

void CCombatAdvAnimQueue::RemoveAllButFirstInputBasedMoveAndFollowUp() {
    // The run begins at the head, so follow-ups straight behind an input-based head are marked
    // too. Any other element ends the run, and follow-ups after it stay.
    bool inRun = Head().m_bInputBased;
    MarkBehindHead([&](const Element& e) {
        inRun = e.m_bInputBased || (inRun && e.m_bFollowUp);
        return inRun;
    });
}

void CCombatAdvAnimQueue::RecalculateEndOfQueue() {
    if (Head().IsEmpty()) {
        Reset();
        return;
    }
    m_nEnd = m_nHead;
    // Marked elements still fill their slots and count here. The first test ends the walk when the
    // ring is full.
    while (Next(m_nEnd) != m_nHead && !m_aElements[Next(m_nEnd)].IsEmpty())
        m_nEnd = Next(m_nEnd);
}

bool CCombatAdvAnimQueue::ResynchAnimQueue() {
    if (NumberOfAnimsPlaying() == 0)
        return false;
    // The check above guarantees a live element, so this loop ends.
    while (!Head().IsLive())
        m_nHead = Next(m_nHead);
    RecalculateEndOfQueue();
    m_Current = Head();
    return true;
}
