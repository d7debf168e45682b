#pragma once

// The timeline of a panel, control or drawable: moves, fades and sounds that its owner's update applies when
// they are due. Times are seconds. The clock runs only while something is pending.
//
// A move or fade always ends with exactly the value that was asked for.

#include "core/base/CExoString.h"
#include "gui/CGuiExtent.h"

#include <vector>

class CGuiControl;
class CGuiDrawable;
class CGuiListBox;
class CGuiObject;
class CGuiPanel;

// What a request does with the pending entries of its kind.
enum class GuiEventType {
    Replace = 0,
    Append = 1,
    ReplaceEarlier = 2, // A move drops those that are due before it starts. Fades and sounds append.
};

struct CGuiEventScheduleMoveData {
    float time;
    CGuiExtent extent;
};

struct CGuiEventScheduleAnimateImage {
    float time;
    CExoString texture;
    int32_t frame;
};

struct CGuiEventScheduleAlphaData {
    float time;
    float alpha;
};

struct CGuiEventScheduleRotateImage {
    float time;
    float angle;
};

struct CGuiEventScheduleSound {
    float time;
    CExoString cue;
};

class CGuiEventScheduler {
public:
    enum Kind : uint16_t {
        Moves = 1,
        Animations = 2,
        Alphas = 4,
        Rotations = 8,
        Sounds = 16,
        AllKinds = 255
    };
    static constexpr float EndOfTime = 3.4e38f;

    // Moves a unit at a time. It starts from the end of the pending moves, if there are any.
    void AddEventMove(const CGuiExtent& from, const CGuiExtent& to, float duration, float delay,
                      GuiEventType type);
    void AddEventFade(float from, float to, float step, float duration, float delay, GuiEventType type);
    // Only the scheduler of a control plays its sounds.
    void AddEventSound(const CExoString& cue, float delay, GuiEventType type);

    // Sounds don't count.
    int GetNumPendingEvents() const;
    // Drops the entries of these kinds that are due by then.
    void CleanLists(uint16_t kinds, float time = EndOfTime);

    void Update(CGuiPanel* panel, float dt);
    // A control that fades is visible as long as its border is.
    void Update(CGuiObject* object, float dt);
    void Update(CGuiDrawable* drawable, float dt);

    void UpdateAnimations(CGuiDrawable* drawable, float time);
    void UpdateAlpha(CGuiDrawable* drawable, float time);
    void UpdateRotate(CGuiDrawable* drawable, float time);

    float m_fTime = 0;
    std::vector<CGuiEventScheduleMoveData> m_Moves;
    std::vector<CGuiEventScheduleAnimateImage> m_Animations;
    std::vector<CGuiEventScheduleAlphaData> m_Alphas;
    std::vector<CGuiEventScheduleRotateImage> m_Rotations;
    std::vector<CGuiEventScheduleSound> m_Sounds;

private:
    // False while the scheduler is idle.
    bool Advance(float dt);
    template <class Owner>
    void ApplyMoves(Owner& owner);
    void ApplyLook(CGuiDrawable& drawable);
    void ApplyLook(CGuiControl& control);
    void ApplyLookToRows(CGuiListBox& list);
};
