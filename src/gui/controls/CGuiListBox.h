#pragma once

// A scrolling list of other controls, of which one is selected and kept in view.
//
// It has three layouts: rows of equal height, rows that each keep their own height, and one label that is
// higher than the list and scrolls line by line. Screens make their rows like the prototype that the layout
// gives, fill the list with AddControls, and keep each row's key in its m_nUserData.
//
// An event of a key or button goes to the selected row, and one of the pointer to the row under it. After
// that the list's own handler gets it. The list doesn't pass the focus to its neighbours by itself.

#include "core/base/CExoArrayList.h"
#include "gui/controls/CGuiNavigable.h"
#include "gui/controls/CGuiScrollBar.h"

#include <limits>
#include <span>

struct ListFilling {
    bool ownItems = true;        // Rows that the list drops are deleted when the frame has been drawn.
    bool restoreExtents = false; // Rows that it doesn't own get their former extents back.
    bool unequal = false;
    bool prune = false; // A row that is given twice is left out.
};

class CGuiListBox : public CGuiNavigable {
public:
    static constexpr int None = -1;

    enum class ProtoKind { None = 0, Label = 4, LabelHilight = 5, Button = 6, ButtonToggle = 7, Slider = 8 };

    struct ListFlags {
        // Screens may set these.
        bool looping = false;
        bool noSelection = false;  // up and down scroll instead
        bool hidesCutRows = false; // those at the top edge
        bool arrowsPulse = true;
        bool oversizedMarker = false;     // the screen's own; ClearItems clears it
        bool keepsSelectionActive = true; // while the list doesn't have the focus

        // The list keeps these.
        bool ownsItems = true;
        bool restoresExtents = false;
        bool remeasure = true;
        bool scrollBarOnLeft = true;
        bool scrollBarShown = true;
        bool anchoredAtTop = false;
        bool unequal = false;
        bool clickSelects = false;
        ProtoKind protoKind = ProtoKind::None;
    };

    // What a screen keeps while it fills the list anew.
    struct COrganizationInfo {
        int selected = None;
        int top = 0;
        int bottom = None;
        bool anchoredAtTop = true;
    };

    CGuiListBox();
    ~CGuiListBox() override;

    // --- Making.
    void Initialize(const CGuiExtent& extent, const CGuiBorderParams& border, int padding);
    void Initialize(const CGuiExtent& extent, const CGuiListBox* other);
    // Only the width of the extent counts.
    void InitializeScrollBar(const CGuiExtent& extent, const CGuiBorderParams& trough, const CResRef& arrow,
                             const CResRef& thumb, bool onLeft);
    using CGuiNavigable::Load;
    void Load(CResGFF* layout, CResStruct& fields) override;

    // Null, and logged once, when the layout gave no prototype of this kind: the screen leaves its rows out.
    template <class Row>
    Row* GetProtoItem() {
        Row* row = dynamic_cast<Row*>(m_pProtoItem.get());
        if (!row)
            ReportMissingProtoItem();
        return row;
    }

    // --- Rows.
    // These replace all rows. Nothing is selected afterwards.
    void AddControls(std::span<CGuiControl* const> controls, ListFilling filling);
    void AddSingleControl(CGuiControl* control, ListFilling filling) { AddControls({&control, 1}, filling); }
    void ClearItems();
    void ForgetControl(CGuiControl* control) override;
    int GetCount() const { return m_Items.GetCount(); }
    // Null outside the list.
    CGuiControl* GetControl(int index) const {
        return index >= 0 && index < GetCount() ? m_Items[index] : nullptr;
    }

    // --- The selection. What isn't in the list clears it.
    void SetSelectedControl(int index, GuiSoundChoice sound);
    void SetSelectedControl(CGuiControl* control, GuiSoundChoice sound) {
        SetSelectedControl(IndexOf(control), sound);
    }
    void SetActiveControl(CGuiControl* control, GuiSoundChoice sound) override {
        SetSelectedControl(control, sound);
    }
    // The pointer has moved over a row.
    void SelectFromPointer(CGuiControl* control);
    CGuiControl* GetSelectedControl() const { return GetControl(m_nSelected); }
    void SetActive(bool active) override;
    // Otherwise a row is selected as soon as the pointer is over it.
    void SetClickSelectItems(bool on);
    COrganizationInfo GetOrganizationInfo() const;
    void SetOrganizationInfo(const COrganizationInfo& info);

    // --- Geometry.
    void SetExtent(const CGuiExtent& extent) override;
    void SetScrollBarExtent(int width, bool relayout);
    void SetScrollBarOnLeft(bool onLeft);
    void SetPadding(int padding);
    // The selection may move the top again.
    void SetTopVisible(int top, bool relayout);
    void ResChangeUpdate() override;
    void OrganizeControls();
    // The row that has to be at the top for this one to be at the bottom.
    int GetTopForVisibleUnequal(int index) const;
    bool IsControlFullyInView(const CGuiControl* control) const;

    // --- The frame.
    void HandleInputEvent(GuiEvent id, long value) override;
    CGuiObject* HitCheckMouse(int x, int y) override;
    // Ends the repeating of a held direction.
    void ClearAutoScroll();
    void Draw(float dt) override;
    // The arrows of all lists pulse in step. The manager advances them once a frame.
    static float UpdateArrowPulsing(float dt);

    CGuiListBox* AsCGuiListBox() override { return this; }
    CGuiListBox* AsListBox() override { return this; }

    bool m_bFullyVisibleOnly = false; // rows that are cut off don't take the pointer
    CGuiBorder m_Border;
    CGuiBorder m_ArrowHint; // The list places this, but never draws it.
    CGuiScrollBar m_ScrollBar;
    CGuiExtent m_InnerExtent; // the item area
    CExoArrayList<CGuiControl*> m_Items;
    ListFlags m_nListFlags;
    uint8_t m_nPadding = 0; // between the rows and around them
    int m_nItemHeight = 0;
    int m_nRowsPerPage = 1;
    int m_nSelected = None;
    int m_nTop = 0;
    int m_nBottom = None; // only among unequal rows
    std::unique_ptr<CGuiControl> m_pProtoItem;
    Vector m_Color{}; // of the item area

    // A held direction steps at this interval. Once the ramp's seconds are spent, each step divides the
    // interval.
    float m_fRepeatIntervalInit = 0.2f;
    float m_fRepeatInterval = m_fRepeatIntervalInit;
    float m_fRepeatRampInit = 1;
    float m_fRepeatRamp = m_fRepeatRampInit;
    float m_fRepeatSpeedUp = 1;

private:
    static constexpr float RepeatOff = std::numeric_limits<float>::infinity();

    struct Press {
        int coordinate;
        int scrollPosition;
    };

    void LoadProtoItem(CResGFF* layout, CResStruct& fields);
    void ReportMissingProtoItem();
    int IndexOf(const CGuiControl* control) const;
    void ClearItem(int index);
    void SetPointerFlags(CGuiControl& item) const;
    void PlaceBorder();
    void DrawItems(float dt);

    bool IsOversized() const;
    int LastTop() const;
    void SetScrollRange(int maximum, int visible);
    void ShowScrollPosition(int position);
    void PlaceItem(int index, int top, int height);
    // These two are false for rows without a height.
    bool MeasureEqual();
    bool MeasureUnequal();
    void MeasureOversized();
    void PlaceEqualRows();
    int LastOversizedPosition() const;
    void OrganizeOversized();
    void OrganizeUnequal();
    int FindUnequalTop(int index, bool hidesCutRows) const;
    void FollowSelectionUnequal();
    void PlaceUnequalRows();

    void HandlePointer(GuiEvent id, long value);
    // True when the event was a part of dragging the list, and ends here.
    bool HandleDrag(GuiEvent id, long value);
    bool IsSliderHeld() const;
    void Drag(int distance);
    void TurnWheel();
    void Navigate(GuiEvent id, long value);
    void ScrollToValue(int value);
    void Page(int direction);
    void Step(int direction);
    void Repeat(GuiEvent id, long value);
    void ScrollToRow(int top);
    void ScrollToLine(int position);

    static inline float m_fArrowAlpha = 1;

    std::vector<CGuiExtent> m_SavedExtents;
    bool m_bSelectFromPointer = false;
    int m_nOversizedVisible = 1; // the height of the whole lines that fit
    int m_nLinesPerPage = 1;
    int m_nOversizedPos = 1; // the first line in view, from 1
    float m_fRepeatTimer = RepeatOff;
    std::optional<Press> m_press;
    bool m_bDragging = false;
    bool m_reportedProtoItem = false;
};
