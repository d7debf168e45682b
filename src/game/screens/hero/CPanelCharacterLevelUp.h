#pragma once

// The screen on which the player gives out the points that new levels have brought, to body, spirit and mind.
// He can take back only what he has given here, and the hero changes only when all points are given and he
// confirms.

#include "game/hud/Panel.h"
#include "game/screens/hero/HeroScreen.h"
#include "gui/controls/CGuiButton.h"

class CPlayerCreature;

class CPanelCharacterLevelUp : public HeroScreen {
public:
    static constexpr Panel Type = Panel::CharacterLevelUp;

    explicit CPanelCharacterLevelUp(CManagerVorlings* manager);

    void SetToBeDeleted(RemovalTime time) override;

private:
    enum AttributeIndex { Body, Mind, Spirit, AttributeCount };

    // One attribute, with the pool that it raises: health, focus or chi.
    struct Attribute {
        int Value() const { return base + added; }
        int Pool() const;

        CGuiLabelHilight caption;
        CGuiLabel display, poolDisplay, removeArrow, addArrow;
        int base = 0; // when the screen opened
        int poolBase = 0;
        int added = 0;
    };

    void LoadAttributes();
    void LoadButtons();
    void TakeValues(const CPlayerCreature& player);
    void ShowValues();
    void ShowAttribute(Attribute& attribute);
    void PlaceModelView(CPanelModelView& view) override;

    // Null while the focus is on a button.
    Attribute* SelectedAttribute();
    void AdjustCurrent(int delta);
    void DoRecommended();
    void CycleHilight(bool down);
    void ApplyAdvancement();
    void AcceptChanges();

    void OnDownControl(CGuiControl* control, long value);
    void OnUpControl(CGuiControl* control, long value);
    void OnRightControl(CGuiControl* control, long value);
    void OnLeftControl(CGuiControl* control, long value);
    void OnAddPoint(CGuiControl*, long) { AdjustCurrent(1); }
    void OnRemovePoint(CGuiControl*, long) { AdjustCurrent(-1); }
    void OnControlEnter(CGuiControl* control, long value);
    void OnDoneButton(CGuiControl* control, long value);
    void OnRecommendedConfirmed(CGuiControl* control, long value);
    void OnAbort(CGuiControl* control, long value);
    void OnAbortAccept(CGuiControl* control, long value);

    std::array<Attribute, AttributeCount> m_attributes;
    CGuiLabel m_LabelLevelDisplay;
    CGuiLabel m_lPointsNum;
    CGuiLabel m_LabelHelp;
    CGuiButton m_ButtonDone;
    CGuiButton m_ButtonBalanced;
    CGuiButton m_ButtonCancel;

    int m_nPointsLeft = 0;
    Vector m_vChangedColour; // of values that have been given points
};
