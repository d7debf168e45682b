/*
 * Turns requests for moves and fades into lists of small timed steps and, frame by frame, applies
 * those that are due. The Add functions stamp their entries with the scheduler's clock plus a
 * delay; each Update advances that clock, applies what is due by it and then drops it. Applying
 * has to come first, because several drawables read the same list: a button's border and its text
 * both take their alpha from m_Alphas. Values aren't blended between entries, so after a long
 * frame the last due entry wins.
 */
#include "gui/CGuiEventScheduler.h"

#include "engine/backend/Zyphra.h"
#include "engine/textures/CZypTexture.h"
#include "gui/CGuiPanel.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"
#include "gui/controls/CGuiProgressBar.h"
#include "gui/controls/CGuiSlider.h"
#include "sound/CExoSound.h"

#include <algorithm>
#include <cmath>

namespace {

// This bounds the memory of a request with absurd numbers.
constexpr int MostSteps = UINT16_MAX;

// Goes by index and copies each entry, since applying one may schedule more.
template <class Entry, class Apply>
void ApplyWhileDue(const std::vector<Entry>& entries, float time, Apply apply) {
    // Stops at the first entry that lies in the future, which relies on the list being in order of
    // time.
    for (size_t index = 0; index < entries.size() && entries[index].time <= time; ++index)
        apply(Entry(entries[index]));
}

template <class Entry>
void DropDue(std::vector<Entry>& entries, float time) {
    // The test includes the time itself, as ApplyWhileDue does, so an entry applied at exactly
    // this moment isn't applied again.
    std::erase_if(entries, [time](const Entry& entry) { return entry.time <= time; });
}

// With this many steps no side changes by more than about a unit per step: a left that goes from 0
// to 10 and a top that goes from 0 to -4 give 10.
int LargestChange(const CGuiExtent& from, const CGuiExtent& to) {
    return std::max({std::abs(to.left - from.left), std::abs(to.top - from.top),
                     std::abs(to.width - from.width), std::abs(to.height - from.height)});
}

CGuiExtent Between(const CGuiExtent& from, const CGuiExtent& to, int step, int steps) {
    const auto between = [=](int32_t a, int32_t b) {
        // The cast cuts towards zero, so a side trails the exact line: from 0 to -4 in 10 steps,
        // step 4 is -1.6 and gives -1.
        return a + static_cast<int32_t>(static_cast<float>(b - a) / static_cast<float>(steps) *
                                        static_cast<float>(step));
    };
    return {between(from.left, to.left), between(from.top, to.top), between(from.width, to.width),
            between(from.height, to.height)};
}

// The border that decides whether a fading control is visible, and what fades with it.
struct FadingParts {
    // Null for a control of another kind than those below. ApplyLook then leaves the control
    // alone, its visibility included.
    CGuiBorder* border = nullptr;
    // Null where the border is all that fades, as with a slider, a scroll bar or a list box.
    CGuiDrawable* content = nullptr;
};

FadingParts FadingPartsOf(CGuiControl& control) {
    if (CGuiButton* button = control.AsButton())
        return {&button->m_Border, &button->m_Text};
    if (CGuiLabel* label = control.AsLabel())
        return {&label->m_Border, &label->m_Text};
    if (CGuiSlider* slider = control.AsSlider())
        return {&slider->m_Border};
    if (CGuiProgressBar* bar = control.AsProgressBar())
        return {&bar->m_Border, &bar->m_Progress};
    if (CGuiScrollBar* bar = control.AsScrollBar())
        return {&bar->m_Border};
    if (CGuiListBox* list = control.AsListBox())
        return {&list->m_Border};
    return {};
}

} // namespace

// Splits the move into steps at even intervals. A left that goes from 0 to 4 in one second gets 1,
// 2, 3 and 4 at 0, 0.25, 0.5 and 0.75 seconds after the start, and the closing entry repeats 4 at
// one second.
void CGuiEventScheduler::AddEventMove(const CGuiExtent& from, const CGuiExtent& to, float duration,
                                      float delay, GuiEventType type) {
    const float start = m_fTime + delay;
    const float end = start + duration;
    if (type != GuiEventType::Append)
        CleanLists(Moves, type == GuiEventType::ReplaceEarlier ? start : EndOfTime);

    // Read after the cleaning above: with Replace the list is empty by now and `from` counts,
    // while entries that remain make the move continue from the last of them.
    const CGuiExtent first = m_Moves.empty() ? from : m_Moves.back().extent;
    const int steps = std::min(LargestChange(first, to), MostSteps);
    for (int step = 1; step <= steps; ++step) {
        const float time =
            start + static_cast<float>(step - 1) * std::abs(duration / static_cast<float>(steps));
        // With a duration of zero or less even the first step reaches the end, so the move becomes
        // a single jump.
        if (time >= end)
            break;
        m_Moves.push_back({time, Between(first, to, step, steps)});
    }
    // Makes up for what the rounding and the limit on steps leave over, and is the only entry when
    // nothing changes.
    m_Moves.push_back({end, to});
}

// The first entry holds `from` itself, unlike that of a move. From 1 to 0 with a step of 0.25 in
// one second, alpha is 1, 0.75, 0.5 and 0.25 at quarter seconds and 0 at the end.
void CGuiEventScheduler::AddEventFade(float from, float to, float step, float duration, float delay,
                                      GuiEventType type) {
    if (type == GuiEventType::Replace)
        CleanLists(Alphas);
    const float start = m_fTime + delay;
    const float end = start + duration;
    // A fade that would be over already, or that has no duration, change or step, is reduced to
    // its final value.
    if (step > 0 && to != from && end > m_fTime && start < end) {
        step = std::copysign(step, to - from);
        // A step larger than the whole change would give 0 steps and a division by zero below,
        // hence the minimum of 1. A remainder falls to the last entry: from 0 to 1 by 0.3 goes 0,
        // 0.3, 0.6, 1.
        const float steps = std::clamp<float>(std::trunc((to - from) / step), 1, MostSteps);
        for (float index = 0; index < steps; ++index)
            m_Alphas.push_back({start + index * ((end - start) / steps), from + index * step});
    }
    m_Alphas.push_back({end, to});
}

void CGuiEventScheduler::AddEventSound(const CExoString& cue, float delay, GuiEventType type) {
    if (type == GuiEventType::Replace)
        CleanLists(Sounds);
    // An empty cue adds nothing, so together with Replace it just cancels the pending sounds.
    if (!cue.IsEmpty())
        m_Sounds.push_back({m_fTime + delay, cue});
}

int CGuiEventScheduler::GetNumPendingEvents() const {
    return static_cast<int>(m_Moves.size() + m_Animations.size() + m_Alphas.size() + m_Rotations.size());
}

void CGuiEventScheduler::CleanLists(uint16_t kinds, float time) {
    if (kinds & Moves)
        DropDue(m_Moves, time);
    if (kinds & Animations)
        DropDue(m_Animations, time);
    if (kinds & Alphas)
        DropDue(m_Alphas, time);
    if (kinds & Rotations)
        DropDue(m_Rotations, time);
    if (kinds & Sounds)
        DropDue(m_Sounds, time);
}

bool CGuiEventScheduler::Advance(float dt) {
    const bool idle = m_Moves.empty() && m_Animations.empty() && m_Alphas.empty() && m_Sounds.empty();
    // Starting again from 0 keeps the float clock small and so precise. No move, animation, alpha
    // or sound is left then that holds a time of the old count.
    m_fTime = idle ? 0 : m_fTime + dt;
    return !idle;
}

template <class Owner>
void CGuiEventScheduler::ApplyMoves(Owner& owner) {
    ApplyWhileDue(m_Moves, m_fTime, [&](const auto& move) { owner.SetExtent(move.extent); });
}

void CGuiEventScheduler::Update(CGuiPanel* panel, float dt) {
    if (!panel || !Advance(dt))
        return;
    ApplyMoves(*panel);
    ApplyWhileDue(m_Alphas, m_fTime,
                  [&](const auto& step) { panel->m_fAlpha = std::clamp(step.alpha, 0.0f, 1.0f); });
    CleanLists(AllKinds, m_fTime);
}

void CGuiEventScheduler::Update(CGuiObject* object, float dt) {
    if (!object || !Advance(dt))
        return;
    ApplyMoves(*object);
    // Looks at each sound instead of stopping at the first that isn't due: one added later with a
    // shorter delay still plays on time.
    for (const CGuiEventScheduleSound& sound : m_Sounds)
        if (sound.time <= m_fTime && g_pExoSound)
            g_pExoSound->Play2DOneShotCue(sound.cue);
    // ApplyLook sets the control's visibility from its border's alpha. Without this test a mere
    // move or sound would overwrite a visibility that was set elsewhere.
    if (CGuiControl* control = object->AsCGuiControl();
        control && (!m_Animations.empty() || !m_Alphas.empty()))
        ApplyLook(*control);
    // Without this the sounds that were just played would play again in the next frame.
    CleanLists(AllKinds, m_fTime);
}

void CGuiEventScheduler::Update(CGuiDrawable* drawable, float dt) {
    if (!drawable || !Advance(dt))
        return;
    ApplyMoves(*drawable);
    ApplyLook(*drawable);
    CleanLists(AllKinds, m_fTime);
}

void CGuiEventScheduler::ApplyLook(CGuiDrawable& drawable) {
    UpdateAnimations(&drawable, m_fTime);
    UpdateAlpha(&drawable, m_fTime);
    UpdateRotate(&drawable, m_fTime);
}

void CGuiEventScheduler::ApplyLook(CGuiControl& control) {
    const auto [border, content] = FadingPartsOf(control);
    if (!border)
        return;
    // The border goes first, since the next line reads the alpha that this call may change.
    ApplyLook(*border);
    control.m_nFlags.visible = border->m_Params.m_fAlpha > 0;
    if (content)
        ApplyLook(*content);
    if (CGuiListBox* list = control.AsListBox())
        ApplyLookToRows(*list);
}

void CGuiEventScheduler::ApplyLookToRows(CGuiListBox& list) {
    for (CGuiControl* row : list.m_Items) {
        // Buttons and labels are the kinds for which FadingPartsOf gives both a border and a text,
        // so neither pointer below can be null.
        if (!row->AsButton() && !row->AsLabel())
            continue;
        const auto [border, text] = FadingPartsOf(*row);
        ApplyLook(*border);
        ApplyLook(*text);
        if (CGuiLabelHilight* label = row->AsLabelHilight(); label && row == list.GetSelectedControl())
            ApplyLook(label->m_Hilight);
    }
}

// Frames are set by the texture's name, so the drawable serves only as a test for null. The
// entries are dropped here already: the border's call uses them up, and the call for the content
// finds none that are due.
void CGuiEventScheduler::UpdateAnimations(CGuiDrawable* drawable, float time) {
    if (!drawable || m_Animations.empty())
        return;
    for (const CGuiEventScheduleAnimateImage& entry : m_Animations)
        if (entry.time <= time)
            ZypTextureSetFrame(entry.texture.CStr(), entry.frame, TextureFrameMode::Wrap);
    ZypMakeCurrent();
    CleanLists(Animations, time);
}

// Leaves the entries in the list, since the content and the rows of a list box still have to read
// them. The Update functions drop them at the end.
void CGuiEventScheduler::UpdateAlpha(CGuiDrawable* drawable, float time) {
    if (!drawable)
        return;
    ApplyWhileDue(m_Alphas, time, [drawable](const auto& step) {
        if (CGuiBorder* border = drawable->AsCGuiBorder())
            border->m_Params.m_fAlpha = step.alpha;
        else if (CGuiText* text = drawable->AsCGuiText())
            text->m_Params.m_fAlpha = step.alpha;
    });
}

void CGuiEventScheduler::UpdateRotate(CGuiDrawable* drawable, float time) {
    if (CGuiBorder* border = drawable ? drawable->AsCGuiBorder() : nullptr)
        ApplyWhileDue(m_Rotations, time,
                      [border](const auto& step) { border->m_Params.m_fRotation = step.angle; });
}
