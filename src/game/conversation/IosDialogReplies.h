#pragma once

// The player's replies as a grid of boxes, which a finger scrolls and taps, and directions walk through.
//
// When one is chosen, its index is put into m_nUserData and the handler of GuiEvent::Accept is called, once
// for each offer. That handler may make the next offer at once.

#include "game/conversation/IosLabel.h"

#include <span>
#include <vector>

class IosDialogReplies : public IosLabel {
public:
    static constexpr int None = -1;

    IosDialogReplies();
    ~IosDialogReplies() override;

    // Each name may be null.
    void SetImages(const char* background, const char* scrollBar, const char* replyNormal,
                   const char* replySelected);
    // A screen that is nearly square gets two columns.
    void SetReplies(std::span<const CExoString> replies, float aspect);
    // Takes the extent with which the replies end at the bottom of the room, and use no more of it than they
    // need. The insets reach beyond the room.
    void FitInto(const CGuiExtent& room);
    void ConfirmReply();
    // The pointer is on a reply that can be chosen.
    bool IsPointedAt();

    void HandleInputEvent(GuiEvent id, long value) override;
    void Draw(float dt) override;
    // The point is in the panel.
    virtual void HandleLMouseDown(int x, int y);
    virtual void HandleLMouseUp();
    virtual void HandleMouseCapturedMovement(int x, int y);

    // With the position these lie in the panel, scrolled; without it they lie in the control.
    CGuiExtent GetContentFrame(bool withPosition) const;
    CGuiExtent GetReplyExtent(bool withPosition, int index) const;
    bool EnoughScrollableHeightToScroll() const;
    void ClampVertScroll();

    int m_nRowGap = 11;
    int m_nRowHeight = 72;
    int m_nColumns = 2;
    std::vector<CExoString> m_aReplies;
    int m_nConfirmed = None;
    int m_nSelected = None;
    int m_nScroll = 0;      // 0 or less
    bool m_bActive = false; // Replies are on offer.

private:
    struct Insets {
        float top, bottom, side;
    };

    int Count() const { return static_cast<int>(m_aReplies.size()); }
    // The insets are measured for a control of this height, and grow with it.
    float BaseHeight() const;
    float Scale() const { return static_cast<float>(m_Extent.height) / BaseHeight(); }
    Insets GetInsets() const;
    int ContentHeight() const;
    int ScrollableHeight() const { return ContentHeight() - GetContentFrame(false).height; }
    int ReplyAt(int x, int y) const;
    void HandlePointer(GuiEvent id);
    int Neighbour(GuiEvent direction) const;
    void Select(int index);
    TextStyle GetTextStyle() const;
    void DrawScrollThumb() const;

    int m_nTouchStartY = 0;
    int m_nTouchLastY = 0;
    bool m_bTabletBackground = false;
    bool m_bNoBackground = false;
    bool m_bDragging = false;
    bool m_bChoosing = false; // The press began on a reply, and hasn't scrolled.
    std::unique_ptr<CZypGUIImage> m_pReplyBackground;
    std::unique_ptr<CZypGUIImage> m_pScrollBar;
    std::unique_ptr<CZypGUIImage> m_pReplyNormal;
    std::unique_ptr<CZypGUIImage> m_pReplySelected;
};
