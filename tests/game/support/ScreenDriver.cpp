/*
 * Works the game's screens as a player would, with a mouse, a finger, keys or a controller, and
 * checks what the screens show. Tests find a control by its tag or a row by its text, then focus
 * or press it. With a pointer that means its middle on the screen, and otherwise Navigate pushes
 * directions until the control has the focus. Input goes through the GameBench, which runs the
 * frames. InspectScreen walks over the shown panels and reports missing pictures, missing texts
 * and text that doesn't fit.
 */
#include "tests/game/support/ScreenDriver.h"

#include "core/resources/CExoResMan.h"
#include "engine/FrameGlobals.h"
#include "game/Game.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "gui/Hooks.h"
#include "gui/controls/CGuiButton.h"
#include "gui/controls/CGuiLabel.h"
#include "gui/controls/CGuiListBox.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// What one Push means on the keyboard and on the controller. When trigger is valid it takes the
// place of the button.
struct Binding {
    SDL_Scancode key;
    SDL_GameControllerButton button;
    SDL_GameControllerAxis trigger = SDL_CONTROLLER_AXIS_INVALID;
};

// In the order of Push.
constexpr Binding Bindings[] = {
    {SDL_SCANCODE_UP, SDL_CONTROLLER_BUTTON_DPAD_UP},
    {SDL_SCANCODE_LEFT, SDL_CONTROLLER_BUTTON_DPAD_LEFT},
    {SDL_SCANCODE_DOWN, SDL_CONTROLLER_BUTTON_DPAD_DOWN},
    {SDL_SCANCODE_RIGHT, SDL_CONTROLLER_BUTTON_DPAD_RIGHT},
    {SDL_SCANCODE_RETURN, SDL_CONTROLLER_BUTTON_A},
    {SDL_SCANCODE_ESCAPE, SDL_CONTROLLER_BUTTON_B},
    {SDL_SCANCODE_Q, SDL_CONTROLLER_BUTTON_INVALID, SDL_CONTROLLER_AXIS_TRIGGERLEFT},
    {SDL_SCANCODE_TAB, SDL_CONTROLLER_BUTTON_INVALID, SDL_CONTROLLER_AXIS_TRIGGERRIGHT},
    {SDL_SCANCODE_P, SDL_CONTROLLER_BUTTON_BACK},
};

// Those that the player sees, the topmost first.
std::vector<CGuiPanel*> ShownPanels() {
    // A copy, so that filtering and sorting leave the interface's own list alone.
    std::vector<CGuiPanel*> panels(Gui().m_Panels.begin(), Gui().m_Panels.end());
    std::erase_if(panels, [](CGuiPanel* panel) {
        return !panel->GetVisible() || panel->m_nState.removal != CGuiPanel::KEEP_ME;
    });
    // Sorts upwards and then turns the list round, so that among equals the later panel comes
    // first: A and B at 0 and C at 1 give C, B, A.
    std::ranges::stable_sort(panels, {}, [](CGuiPanel* panel) { return Gui().GetPosInModalStack(panel); });
    std::ranges::reverse(panels);
    return panels;
}

CGuiText* TextIn(CGuiControl& control) {
    if (CGuiLabel* label = control.AsLabel())
        return &label->m_Text;
    return control.AsButton() ? &control.AsButton()->m_Text : nullptr;
}

CGuiListBox* ListOf(CGuiControl& row) {
    return row.m_pParent ? row.m_pParent->AsCGuiListBox() : nullptr;
}

// Expects a control that lies directly on a panel or is a row of a list on one. Deeper nesting
// isn't looked through.
CGuiPanel& PanelOf(CGuiControl& control) {
    CGuiListBox* list = ListOf(control);
    return *(list ? list->m_pParent : control.m_pParent)->AsCGuiPanel();
}

// For a row the panel's active control is the list, and the list knows which row is selected. Both
// must agree.
bool HasFocus(CGuiControl& control) {
    CGuiListBox* list = ListOf(control);
    if (list && list->GetSelectedControl() != &control)
        return false;
    return PanelOf(control).m_pActiveControl == (list ? list : &control);
}

// In GUI units of the screen.
GuiPoint MiddleOf(CGuiControl& control) {
    GuiPoint corner;
    // Turns the screen's origin into the panel's coordinates, so corner is minus the panel's
    // position. For a panel at (100, 50) it is (-100, -50), and a control with left 20 and width
    // 40 has its middle at 20 + 20 + 100 = 140. A row is placed relative to its list's inner
    // extent, which is added in the same way.
    CGuiMouseInfo::GetGUILocalCoords(&PanelOf(control), corner.x, corner.y);
    if (const CGuiListBox* list = ListOf(control))
        corner = {corner.x - list->m_InnerExtent.left, corner.y - list->m_InnerExtent.top};
    return {control.m_Extent.left + control.m_Extent.width / 2 - corner.x,
            control.m_Extent.top + control.m_Extent.height / 2 - corner.y};
}

void InspectBorder(const CGuiBorder& border, const std::string& where) {
    for (const CResRef& picture :
         {border.m_Params.m_FillImage, border.m_Params.m_CornerImage, border.m_Params.m_EdgeImage})
        if (picture.IsValid() && !g_pExoResMan->Exists(picture, RESTYPE_TGA, nullptr) &&
            !g_pExoResMan->Exists(picture, RESTYPE_TXB, nullptr))
            ADD_FAILURE() << where << ": there is no picture " << picture.GetResRefStr();
}

// Goes down into the rows of a list, and adds each name to the path in the message. An invisible
// control is skipped together with its rows.
void InspectControl(CGuiControl& control, const std::string& owner) {
    if (!control.m_nFlags.visible)
        return;
    const std::string where = owner + "/" + control.m_sName.CStr();
    if (CGuiLabel* label = control.AsLabel())
        InspectBorder(label->m_Border, where);
    if (CGuiButton* button = control.AsButton()) {
        InspectBorder(button->m_Border, where);
        InspectBorder(button->m_Hilight, where);
    }
    if (auto* button = dynamic_cast<CGuiIconTextButton*>(&control))
        InspectBorder(button->m_Icon, where);
    if (CGuiListBox* list = control.AsListBox())
        for (CGuiControl* row : list->m_Items)
            InspectControl(*row, where);

    CGuiText* text = TextIn(control);
    if (!text)
        return;
    const CGuiTextParams& shown = text->m_Params;
    if (shown.m_nStrRef != GuiTextValues::NoStrRef && shown.m_sText.IsEmpty())
        ADD_FAILURE() << where << ": there is no text " << shown.m_nStrRef;
    // A line's box may be a little lower than its type, which has room to spare. A single line may also reach
    // into the control's border.
    const int room =
        std::max(text->m_Extent.height, std::min(control.m_Extent.height, text->GetFontHeight()));
    // Half a line may stick out. With a font height of 16, a text box of 20 and a control of 30,
    // room is 20 and the limit 28: one line of 16 passes, two lines of 32 are reported. Scrolling
    // labels may be longer than their box.
    if (!shown.m_sText.IsEmpty() && !control.AsLabelScrolling() &&
        HeightOfText(*text) > room + text->GetFontHeight() / 2)
        ADD_FAILURE() << where << ": \"" << shown.m_sText.CStr() << "\" is cut off";
}

} // namespace

ScreenDriver::ScreenDriver(GameBench& game, Device device)
    : m_game(game)
    , m_device(device) {
    // From now on the test fails when the game asks a panel for a control that its layout lacks.
    // The hook stays until the bench is destroyed.
    g_guiHooks.controlAsked = [](const CExoString& panel, const CExoString& tag, bool found) {
        EXPECT_TRUE(found) << panel.CStr() << " has no control " << tag.CStr();
    };
}

CGuiControl& ScreenDriver::Control(const std::string& tag) {
    // The topmost panel is searched first, so its control wins when a panel below has one with the
    // same tag.
    for (CGuiPanel* panel : ShownPanels())
        for (CGuiControl* control : panel->m_Controls)
            if (control && control->m_sName == tag.c_str())
                return *control;
    throw std::runtime_error("No panel shows a control " + tag);
}

CGuiControl& ScreenDriver::Row(const std::string& list, int index) {
    const CGuiListBox* rows = Control(list).AsListBox();
    if (!rows || !rows->GetControl(index))
        throw std::runtime_error(list + " has no row " + std::to_string(index));
    return *rows->GetControl(index);
}

CGuiControl& ScreenDriver::Row(const std::string& list, const std::string& text) {
    // Takes the first row that contains the text anywhere, with the same capitals. A text that is
    // part of several rows should be made longer.
    if (const CGuiListBox* rows = Control(list).AsListBox())
        for (CGuiControl* row : rows->m_Items)
            if (TextOf(*row).find(text) != std::string::npos)
                return *row;
    throw std::runtime_error(list + " has no row \"" + text + "\"");
}

std::string ScreenDriver::TextOf(CGuiControl& control) {
    const CGuiText* text = TextIn(control);
    return text ? text->m_Params.m_sText.CStr() : "";
}

void ScreenDriver::Give(Push push) {
    // The table is indexed by the value of Push, so the two orders must stay the same.
    const Binding& binding = Bindings[static_cast<size_t>(push)];
    // Mouse and touch have no pushes of their own, so they use the keyboard.
    if (m_device != Device::Pad) {
        m_game.PressKey(binding.key);
    } else if (binding.trigger == SDL_CONTROLLER_AXIS_INVALID) {
        m_game.PressPadButton(binding.button);
    } else {
        // Pulls the trigger and lets it go, with a frame for each, since the game sees a change
        // only in a frame.
        for (const float value : {1.0f, 0.0f}) {
            m_game.PadAxis(binding.trigger, value);
            m_game.Step();
        }
        m_game.Step();
    }
}

// Heads for the control, and tries other ways where that leads nowhere.
void ScreenDriver::Navigate(CGuiControl& control) {
    constexpr int MostPushes = 80;
    // A push may change the screen and delete the control. The pointer is then empty, and the loop
    // ends before the control is touched again.
    const SafePointer<CGuiControl> target = &control;
    // Keeps its default seed, so the same screen is searched in the same way each time.
    std::minstd_rand dice;
    std::set<CGuiControl*> visited;
    for (int pushes = 0; pushes < MostPushes && target; ++pushes) {
        if (HasFocus(control))
            return;
        CGuiControl* focus = PanelOf(control).m_pActiveControl;
        if (CGuiListBox* list = focus ? focus->AsListBox() : nullptr; list && list->GetSelectedControl())
            focus = list->GetSelectedControl();

        // The four directions are the first four values of Push. This random one is used when
        // nothing has the focus, or when the focus is back on a control from which the direct way
        // was already tried, which breaks a circle.
        Push push = static_cast<Push>(dice() % 4);
        if (focus && ListOf(*focus) && ListOf(*focus) == ListOf(control)) {
            // Within one list the ids tell which row lies further down, so no positions are
            // needed, and each push can go straight on.
            push = focus->m_nId < control.m_nId ? Push::Down : Push::Up;
        } else if (focus && visited.insert(focus).second) {
            const GuiPoint from = MiddleOf(*focus), to = MiddleOf(control);
            // Up and down go first, unless the two are nearly level. From (100, 100) with a height
            // of 20, a target at (300, 105) is only 5 lower, not more than 10, so the push is
            // Right.
            if (std::abs(to.y - from.y) > focus->m_Extent.height / 2)
                push = to.y > from.y ? Push::Down : Push::Up;
            else
                push = to.x > from.x ? Push::Right : Push::Left;
        }
        Give(push);
    }
    throw std::runtime_error("The directions don't lead to the control");
}

void ScreenDriver::Focus(CGuiControl& control) {
    if (!HasPointer())
        return Navigate(control);
    const GuiPoint point = MiddleOf(control);
    // From GUI units to pixels of the screen. The frame after it lets the control notice the
    // pointer.
    m_game.MoveMouse(point.x * g_nScreenWidth / CManagerVorlings::ScreenWidth,
                     point.y * g_nScreenHeight / CManagerVorlings::ScreenHeight);
    m_game.Step();
}

void ScreenDriver::Press(CGuiControl& control) {
    // A press before the panel has been seen might not count, so this waits for the panels first.
    if (!PanelOf(control).IsSeen())
        LookAtScreen(m_game);
    const GuiPoint point = MiddleOf(control);
    const float x = static_cast<float>(point.x) / CManagerVorlings::ScreenWidth;
    const float y = static_cast<float>(point.y) / CManagerVorlings::ScreenHeight;
    if (m_device == Device::Touch) {
        m_game.Tap(x, y);
    } else if (m_device == Device::Mouse) {
        m_game.Click(static_cast<int>(x * static_cast<float>(g_nScreenWidth)),
                     static_cast<int>(y * static_cast<float>(g_nScreenHeight)));
    } else {
        Navigate(control);
        Give(Push::Accept);
    }
}

// The arrows beside the name are a part of its button.
void ScreenDriver::ShowNextHero() {
    // As fractions of the screen: 612 / 640 is about 0.956, and 78 / 480 is 0.1625. With a Width
    // of 960 the click lands at (918, 87).
    constexpr float RightArrowX = (292 + 320) / 640.0f, ArrowY = 78 / 480.0f;
    if (m_device == Device::Mouse) {
        m_game.Click(static_cast<int>(RightArrowX * static_cast<float>(GameBench::Width)),
                     static_cast<int>(ArrowY * GameBench::Height));
    } else if (m_device == Device::Touch) {
        m_game.Tap(RightArrowX, ArrowY);
    } else {
        Focus(Control("bNameStr"));
        Give(Push::Right);
    }
}

void ScreenDriver::WaitForFade() {
    // A fade that was only just asked for may not exist yet. Without this frame the wait could end
    // before it begins.
    m_game.Step();
    EXPECT_TRUE(m_game.RunUntil([] { return !Gui().m_pFade; })) << "the screen stays covered";
}

// Waits for each panel in the list, covered ones included. With no panels it is content at once.
void LookAtScreen(GameBench& game) {
    const auto isSeen = [](const CGuiPanel* panel) { return panel->IsSeen(); };
    EXPECT_TRUE(game.RunUntil([&] { return std::ranges::all_of(Gui().m_Panels, isSeen); }));
}

void WaitForModel(GameBench& game) {
    // At the usual rate this draws 36 frames. Drawing is switched off afterwards, even if the test
    // had it on before.
    game.DrawEveryFrame();
    game.Run(1.2f);
    game.DrawEveryFrame(false);
}

void InspectScreen(GameBench& game, const std::string& name) {
    game.Look();
    // The width in the name keeps the pictures of different screen shapes apart.
    game.Photograph(name + "_" + std::to_string(g_nScreenWidth));
    for (CGuiPanel* panel : ShownPanels()) {
        const std::string where = name + ": " + panel->m_sName.CStr();
        EXPECT_FALSE(panel->m_nState.layoutMissing) << where << " has no layout";
        InspectBorder(*panel->m_pBackground, where);
        for (CGuiControl* control : panel->m_Controls)
            if (control)
                InspectControl(*control, where);
    }
}
