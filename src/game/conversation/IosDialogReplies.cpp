/*
 * Lays out, scrolls and draws the replies on offer, and turns input into one confirmed choice.
 * SetReplies opens an offer, FitInto sizes the control for it, and input moves m_nSelected and
 * m_nScroll until ConfirmReply closes the offer. Drawing and hit tests both work out the boxes
 * anew from m_Extent, the columns and the scroll, so they agree with each other. SetImages and
 * SetReplies have to come before FitInto, because the insets depend on the background and the
 * height on the number of rows.
 */
#include "game/conversation/IosDialogReplies.h"

#include "engine/gui/CZypGUIImage.h"
#include "engine/gui/ZypGUI.h"
#include "input/LastDevice.h"

#include <algorithm>
#include <cstring>

namespace {

// What is measured across is for a control of this width.
constexpr float BaseWidth = 860;

int Scaled(float units, float scale) {
    return FloatToInt(units * scale);
}

} // namespace

IosDialogReplies::IosDialogReplies() {
    SetImages("ipho_responsebg", "ipho_scrollbar", "ipho_resup", "ipho_resdown");
}

IosDialogReplies::~IosDialogReplies() = default;

void IosDialogReplies::SetImages(const char* background, const char* scrollBar, const char* replyNormal,
                                 const char* replySelected) {
    m_pReplyBackground = LoadPicture(background);
    m_pScrollBar = LoadPicture(scrollBar);
    m_pReplyNormal = LoadPicture(replyNormal);
    m_pReplySelected = LoadPicture(replySelected);
    // The test for null has to come first, since strstr can't take a null pointer. Both flags go
    // by the name that was asked for, not by whether a picture was found. They choose the base
    // height and the insets, so the extent should be fitted again after a change.
    m_bTabletBackground = background && std::strstr(background, "ipho_respbgipad");
    m_bNoBackground = !background;
}

void IosDialogReplies::SetReplies(std::span<const CExoString> replies, float aspect) {
    constexpr float WideAspect = 1.4f;
    m_bActive = true;
    // A 4:3 screen has an aspect of about 1.33 and gets two columns, while 16:9, at about 1.78,
    // gets one.
    m_nColumns = aspect < WideAspect ? 2 : 1;
    m_nConfirmed = None;
    // Keys and pads need a reply to start from, so the first is selected for them. On a touch
    // screen none looks chosen before it is tapped.
    m_nSelected = g_lastInputDevice == InputDevice::Touch || replies.empty() ? None : 0;
    m_aReplies.clear();
    for (const CExoString& reply : replies)
        m_aReplies.push_back(FilterString(m_bFlattenNewlines, reply));
    m_nScroll = 0;
}

// --- The layout.

float IosDialogReplies::BaseHeight() const {
    constexpr float Tablet = 300;
    constexpr float Phone = 478;
    return m_bTabletBackground ? Tablet : Phone;
}

IosDialogReplies::Insets IosDialogReplies::GetInsets() const {
    constexpr Insets Framed{54, 42, 30};
    constexpr Insets Bare{61, 48, 44};
    return m_bNoBackground ? Bare : Framed;
}

// Undoes the sum in GetContentFrame: it looks for the scale at which the frame inside the insets
// is just `height` high. With the phone's framed background, 478 - 54 - 42 leaves 382. Five
// replies in one column need 5 * 83 = 415, so a room 382 high is filled, the scale is 1, and the
// control is 478 high and begins 54 above the room. What doesn't fit is left to scrolling.
void IosDialogReplies::FitInto(const CGuiExtent& room) {
    const auto [top, bottom, side] = GetInsets();
    const int height = std::min(ContentHeight(), room.height);
    const float scale = static_cast<float>(height) / (BaseHeight() - top - bottom);
    SetExtent({room.left - Scaled(side, scale), room.Bottom() - height - Scaled(top, scale),
               room.width + 2 * Scaled(side, scale), RoundToInt(BaseHeight() * scale)});
}

CGuiExtent IosDialogReplies::GetContentFrame(bool withPosition) const {
    const auto [top, bottom, side] = GetInsets();
    const float scale = Scale();
    return {FloatToInt((withPosition ? m_Extent.left : 0) + side * scale),
            FloatToInt((withPosition ? m_Extent.top : 0) + top * scale),
            FloatToInt(m_Extent.width - 2 * side * scale),
            FloatToInt(m_Extent.height - (top * scale + bottom * scale))};
}

// Replies fill the rows from left to right. In two columns, index 3 is in column 3 % 2 = 1 and row
// 3 / 2 = 1, so it begins one width to the right and 72 + 11 = 83 down. The scroll is 0 or less,
// so adding it moves the boxes up.
CGuiExtent IosDialogReplies::GetReplyExtent(bool withPosition, int index) const {
    const CGuiExtent frame = GetContentFrame(withPosition);
    const int width = frame.width / m_nColumns;
    return {frame.left + index % m_nColumns * width,
            frame.top + (withPosition ? m_nScroll : 0) + (m_nRowHeight + m_nRowGap) * (index / m_nColumns),
            width, m_nRowHeight};
}

// Rounds up to whole rows: 5 replies in two columns make (5 + 1) / 2 = 3 rows, or 249 units. The
// gap below the last row is counted too.
int IosDialogReplies::ContentHeight() const {
    const int rows = (Count() + m_nColumns - 1) / m_nColumns;
    return rows * (m_nRowHeight + m_nRowGap);
}

// An overhang of less than 20 isn't worth a scroll bar, as up to 11 of it is just the gap below
// the last row.
bool IosDialogReplies::EnoughScrollableHeightToScroll() const {
    constexpr int WorthScrolling = 20;
    return ScrollableHeight() >= WorthScrolling;
}

void IosDialogReplies::ClampVertScroll() {
    // The inner max keeps the lower bound from rising above 0 when all replies fit, as std::clamp
    // needs its bounds in order. Content of 415 in a frame of 382 allows -33 to 0.
    m_nScroll = std::clamp(m_nScroll, -std::max(ScrollableHeight(), 0), 0);
}

// A box that is scrolled out of the frame can't be hit.
int IosDialogReplies::ReplyAt(int x, int y) const {
    if (GetContentFrame(true).Contains(x, y))
        for (int index = Count() - 1; index >= 0; --index)
            if (GetReplyExtent(true, index).Contains(x, y))
                return index;
    return None;
}

bool IosDialogReplies::IsPointedAt() {
    const auto [x, y] = PointerPosition();
    return m_bActive && ReplyAt(x, y) != None;
}

// --- Input.

void IosDialogReplies::HandleInputEvent(GuiEvent id, long value) {
    switch (id) {
    case GuiEvent::Accept:
        if (value == GuiPress)
            ConfirmReply();
        break;
    case GuiEvent::Up:
    case GuiEvent::Down:
    case GuiEvent::Left:
    case GuiEvent::Right:
        // Without the count, an empty offer would get reply 0 selected, which isn't there.
        if (IsStep(value) && Count() > 0)
            Select(Neighbour(id));
        break;
    case GuiEvent::WheelUp:
    case GuiEvent::WheelDown:
        if (IsPress(value) && EnoughScrollableHeightToScroll()) {
            m_nScroll += id == GuiEvent::WheelUp ? m_nRowHeight / 2 : -m_nRowHeight / 2;
            ClampVertScroll();
            // The boxes have moved under a pointer that stood still, so the selection is brought
            // up to date as if it had moved.
            HandlePointer(GuiEvent::MouseMove);
        }
        break;
    case GuiEvent::LeftButtonDown:
    case GuiEvent::LeftButtonUp:
    case GuiEvent::MouseMove:
        HandlePointer(id);
        break;
    default:
        CGuiControl::HandleInputEvent(id, value);
    }
}

// The order of the tests matters. During a drag, whatever isn't a press or a release counts as
// movement, so hovering can't change the selection then. A release without a drag does nothing,
// and a pointer that leaves the boxes keeps the last selection.
void IosDialogReplies::HandlePointer(GuiEvent id) {
    const auto [x, y] = PointerPosition();
    if (id == GuiEvent::LeftButtonDown)
        HandleLMouseDown(x, y);
    else if (m_bDragging && id == GuiEvent::LeftButtonUp)
        HandleLMouseUp();
    else if (m_bDragging)
        HandleMouseCapturedMovement(x, y);
    else if (id == GuiEvent::MouseMove && ReplyAt(x, y) != None)
        m_nSelected = ReplyAt(x, y);
}

// A press beside the boxes chooses nothing, and leaves the selection to the keys.
void IosDialogReplies::HandleLMouseDown(int x, int y) {
    m_nTouchStartY = m_nTouchLastY = y;
    // A drag begins beside the boxes too, so that the list can be scrolled from there. The capture
    // taken below is given back in HandleLMouseUp.
    m_bDragging = true;
    m_bChoosing = ReplyAt(x, y) != None;
    if (m_bChoosing)
        m_nSelected = ReplyAt(x, y);
    if (m_pParent)
        m_pParent->CaptureMouse(this);
}

// While a finger scrolls, no reply looks chosen. After the mouse, the keys still need one.
void IosDialogReplies::HandleMouseCapturedMovement(int, int y) {
    constexpr int LongestTap = 10;
    // The distance is measured from where the press began. After a press at 200, 210 is still a
    // tap and 211 is not, and going back to 200 doesn't make it one again.
    if (std::abs(y - m_nTouchStartY) > LongestTap) {
        m_bChoosing = false;
        if (g_lastInputDevice == InputDevice::Touch)
            m_nSelected = None;
    }
    if (EnoughScrollableHeightToScroll())
        m_nScroll += y - m_nTouchLastY;
    ClampVertScroll();
    // This follows the finger even where the scroll is held at its end, so the list moves as soon
    // as the finger turns back.
    m_nTouchLastY = y;
}

void IosDialogReplies::HandleLMouseUp() {
    // The drag and the capture have to end before the reply is confirmed, since the handler that
    // ConfirmReply calls may make the next offer at once.
    m_bDragging = false;
    if (m_pParent)
        m_pParent->ReleaseMouse(this);
    if (m_bChoosing)
        ConfirmReply();
}

// In two columns, up and down lead through the left one and on through the right one, in a ring.
int IosDialogReplies::Neighbour(GuiEvent direction) const {
    // Expects at least one reply. When none is selected, any direction leads to the first. One
    // column stops at its ends and ignores left and right. In two columns left and right go by
    // index in a ring, and adding count keeps a step back from 0 from going below zero.
    const int count = Count();
    const int step = direction == GuiEvent::Down || direction == GuiEvent::Right ? 1 : -1;
    const bool isVertical = direction == GuiEvent::Up || direction == GuiEvent::Down;
    if (m_nSelected == None)
        return 0;
    if (m_nColumns == 1)
        return isVertical ? std::clamp(m_nSelected + step, 0, count - 1) : m_nSelected;
    if (!isVertical)
        return (m_nSelected + step + count) % count;
    // Numbers the replies down the left column and then down the right, takes the step, and turns
    // the place back into an index. With 5 replies the left column holds 0, 2 and 4. Down from 4
    // goes from place 2 to place 3, which is reply 1. Down from 3, the last place, leads back to
    // reply 0.
    const int onLeft = (count + 1) / 2;
    const int place = (m_nSelected % 2 * onLeft + m_nSelected / 2 + step + count) % count;
    return place < onLeft ? 2 * place : 2 * (place - onLeft) + 1;
}

void IosDialogReplies::Select(int index) {
    m_nSelected = index;
    const CGuiExtent frame = GetContentFrame(true);
    // Scrolls just far enough to show the whole box. In a frame of 382, unscrolled, the fifth box
    // of one column ends at 404, so the list moves up by 22. The next line measures again after
    // that change, so the top wins if the box is higher than the frame.
    m_nScroll -= std::max(GetReplyExtent(true, index).Bottom() - frame.Bottom(), 0);
    m_nScroll += std::max(frame.top - GetReplyExtent(true, index).top, 0);
    ClampVertScroll();
}

void IosDialogReplies::ConfirmReply() {
    if (!m_bActive)
        return;
    m_nConfirmed = m_nSelected;
    // With nothing selected the offer stays open, and a later press can still confirm.
    if (m_nConfirmed == None)
        return;
    m_nUserData = m_nConfirmed;
    // The offer has to be closed before the handler runs. If the handler calls SetReplies,
    // clearing the flag afterwards would close the new offer.
    m_bActive = false;
    PlayClickSound();
    CGuiControl::HandleInputEvent(GuiEvent::Accept, GuiPress);
}

// --- Drawing.

void IosDialogReplies::Draw(float dt) {
    Update(dt);
    DrawImage(m_pReplyBackground.get(), m_Extent);
    // The thumb lies to the right of the content frame, so it is drawn before the viewport is
    // narrowed to that frame.
    DrawScrollThumb();

    const CGuiExtent frame = GetContentFrame(true);
    if (!ZypGUISetupViewport(frame.left, frame.top, frame.width, frame.height, NoGuiColor, false, 1))
        return;
    const TextStyle style = GetTextStyle();
    for (int index = 0; index < Count(); ++index) {
        CGuiExtent box = GetReplyExtent(true, index);
        // Boxes are drawn relative to the viewport, so the frame's corner is taken off. The scroll
        // stays in, as the frame itself doesn't move.
        box.left -= frame.left;
        box.top -= frame.top;
        DrawTextWithBackground(true, (index == m_nSelected ? m_pReplySelected : m_pReplyNormal).get(),
                               m_aReplies[index], box, style);
    }
    ZypGUICloseViewport();
}

// All replies are written in one size: that of the one which needs the smallest.
IosControl::TextStyle IosDialogReplies::GetTextStyle() const {
    constexpr float PaddingX = 22;
    constexpr float PaddingY = 15;
    constexpr int MostLines = 3;
    // The padding grows with the control, but the boxes don't, and must keep room for two lines.
    const int mostPadding = m_nRowHeight / 6;
    // The padding above and below is at most 72 / 6 = 12, which leaves 48 of a box for the text.
    // Across it follows the control's width, not its height.
    TextStyle style{
        m_nFontSize,
        {Scaled(PaddingX, m_Extent.width / BaseWidth), std::min(Scaled(PaddingY, Scale()), mostPadding)},
        MostLines,
        true};
    // Each text is measured with the size that the ones before it left, so the size is handed down
    // from reply to reply. A text that can't be drawn gives 0 and is passed over, or it would take
    // the size from the others.
    for (int index = 0; index < Count(); ++index)
        if (const int size = GetFittingFontSize(m_aReplies[index], GetReplyExtent(false, index), style);
            size > 0)
            style.fontSize = size;
    return style;
}

// Right beside the replies, over a faint image of its whole track. A thumb that would fill that is left out.
void IosDialogReplies::DrawScrollThumb() const {
    constexpr float TrackTop = 70;
    constexpr float TrackBottom = 50;
    constexpr float Width = 9;
    constexpr int Gap = 4;
    constexpr float TrackAlpha = 0.4f;
    // This also keeps the divisions below away from zero, as past this point there are at least 20
    // units to scroll.
    if (!EnoughScrollableHeightToScroll())
        return;
    const float across = m_Extent.width / BaseWidth;
    const float track = m_Extent.height - (TrackTop + TrackBottom) * Scale();
    const float visible = static_cast<float>(GetContentFrame(false).height) / ContentHeight();
    const float top = m_Extent.top + TrackTop * Scale();
    // The thumb takes the visible share of the track and moves through the rest. With 382 of 498
    // visible and a track of 358, it is about 275 long. At the lowest scroll, -116, it has moved
    // about 83 and ends where the track ends.
    const float moved = track * (1 - visible) * -m_nScroll / ScrollableHeight();
    CGuiExtent place{GetContentFrame(true).Right() + Gap, FloatToInt(top), Scaled(Width, across),
                     FloatToInt(track)};
    DrawImage(m_pScrollBar.get(), place, TrackAlpha);
    place.top = FloatToInt(top + moved);
    place.height = Scaled(track, visible);
    DrawImage(m_pScrollBar.get(), place);
}
