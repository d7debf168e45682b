// From keys, pads, the mouse and fingers to the handlers of panels and controls.

#include "gui/Form.h"

#include <random>

namespace {

using Controls = FormTest;
using Routing = FormTest;
using Lists = FormTest;

constexpr GuiPoint OnFirst{150, 70}, OnToggle{150, 130}, OnNothing{250, 300};

GuiPoint OnRow(int rowInView) {
    return {400, 72 + 20 * rowInView};
}

TEST_F(Controls, WorkByKeysAloneAndByPadAlone) {
    VirtualController pad;
    const std::map<SDL_Scancode, int> buttons = {{SDL_SCANCODE_RETURN, SDL_CONTROLLER_BUTTON_A},
                                                 {SDL_SCANCODE_DOWN, SDL_CONTROLLER_BUTTON_DPAD_DOWN},
                                                 {SDL_SCANCODE_UP, SDL_CONTROLLER_BUTTON_DPAD_UP},
                                                 {SDL_SCANCODE_LEFT, SDL_CONTROLLER_BUTTON_DPAD_LEFT},
                                                 {SDL_SCANCODE_RIGHT, SDL_CONTROLLER_BUTTON_DPAD_RIGHT},
                                                 {SDL_SCANCODE_ESCAPE, SDL_CONTROLLER_BUTTON_B}};
    for (const bool byPad : {false, true}) {
        SCOPED_TRACE(byPad ? "pad" : "keys");
        const auto play = [&](std::initializer_list<SDL_Scancode> keys) {
            for (const SDL_Scancode key : keys)
                byPad ? bench.Push(pad, buttons.at(key)) : bench.Type(key);
        };
        Form& form = Open();
        form.AddEvent(GuiEvent::Back, &form, &Form::OnClose);

        play({SDL_SCANCODE_UP, SDL_SCANCODE_RETURN, SDL_SCANCODE_DOWN, SDL_SCANCODE_RETURN});
        EXPECT_EQ(form.TakeHeard(), "First ");
        EXPECT_TRUE(form.toggle.m_bSelected && form.toggle.m_nFlags.active && !form.first.m_nFlags.active);

        play({SDL_SCANCODE_DOWN, SDL_SCANCODE_LEFT, SDL_SCANCODE_RIGHT, SDL_SCANCODE_RIGHT});
        EXPECT_EQ(form.slider.m_nCurValue, 2);
        EXPECT_EQ(form.slider.m_Thumb.m_Extent, (CGuiExtent{30, 100, 8, 20}));

        play({SDL_SCANCODE_DOWN, SDL_SCANCODE_RETURN, SDL_SCANCODE_DOWN, SDL_SCANCODE_DOWN,
              SDL_SCANCODE_RETURN});
        EXPECT_EQ(form.TakeHeard(), "0 2 ");

        play({SDL_SCANCODE_ESCAPE});
        EXPECT_EQ(bench.manager.m_Panels.GetCount(), 0);
    }
}

TEST_F(Controls, WorkByMouseAlone) {
    Form& form = Open();
    bench.MoveMouse(OnToggle);
    EXPECT_EQ(form.m_pActiveControl, &form.toggle);
    bench.Click(OnToggle);
    EXPECT_TRUE(form.toggle.m_bSelected);

    bench.Click({150, 100});
    bench.DragMouse(OnFirst, OnToggle);
    EXPECT_EQ(form.TakeHeard(), "") << "a hidden button, and a release outside the button";
    EXPECT_TRUE(form.toggle.m_bSelected);
    bench.Click(OnFirst);
    EXPECT_EQ(form.TakeHeard(), "First ");

    // The slider keeps the pointer wherever that goes, and reports each value once.
    bench.MoveMouse({140, 160});
    bench.MouseButton(true);
    for (const GuiPoint point : {GuiPoint{142, 160}, {160, 20}, {600, 400}})
        bench.MoveMouse(point);
    bench.MouseButton(false);
    bench.MoveMouse({120, 160});
    EXPECT_EQ(form.TakeHeard(), "=3 =5 =10 ");
    EXPECT_EQ(CGuiMouseInfo::g_pMouseCapture, nullptr);

    form.AddEvent(GuiEvent::RightButtonDown, &form, &Form::OnClose);
    bench.Click(OnNothing, SDL_BUTTON_RIGHT);
    EXPECT_EQ(bench.manager.m_Panels.GetCount(), 0);
}

TEST_F(Controls, WorkByTouchAlone) {
    Form& form = Open();
    bench.Tap(OnToggle);
    bench.Tap(OnFirst);
    bench.Tap(OnRow(3));
    EXPECT_TRUE(form.toggle.m_bSelected);
    EXPECT_EQ(form.TakeHeard(), "First 3 ");

    // A finger that slips by 3 units still taps. One that moves further drags the list, and chooses nothing.
    for (const auto& [distance, heard, top] : {std::tuple{3, "4 ", 0}, {15, "", 6}}) {
        bench.Finger(SDL_FINGERDOWN, {400, 168});
        bench.Finger(SDL_FINGERMOTION, {400, 168 - distance});
        bench.Finger(SDL_FINGERUP, {400, 168 - distance});
        EXPECT_EQ(form.TakeHeard(), heard);
        EXPECT_EQ(form.list.m_nTop, top);
    }
    bench.Tap(OnRow(0));
    EXPECT_EQ(form.TakeHeard(), "6 ");
}

TEST_F(Controls, TwoQuickClicksAreADoubleClick) {
    Form& form = Open();
    form.first.AddEvent(GuiEvent::DoubleClick, &form, &Form::OnAnything);
    for (const auto& [framesBetween, doubleClicks] : {std::pair{6, 0}, {1, 1}}) {
        bench.Run(6);
        bench.Click(OnFirst);
        bench.Run(framesBetween);
        bench.Click(OnFirst);
        EXPECT_EQ(form.otherEvents, doubleClicks);
    }

    for (CGuiControl* row : form.list.m_Items)
        row->AddEvent(GuiEvent::DoubleClick, &form, &Form::OnPress);
    form.TakeHeard();
    for (const auto& [second, heard] : {std::pair{1, "0 1 "}, {0, "0 0 0 "}}) {
        bench.Run(6);
        bench.Click(OnRow(0));
        bench.Click(OnRow(second));
        EXPECT_EQ(form.TakeHeard(), heard);
    }

    Form* opened = nullptr;
    form.onPress = [&] {
        opened = &Open();
        opened->first.AddEvent(GuiEvent::DoubleClick, opened, &Form::OnAnything);
    };
    bench.Run(6);
    bench.Click(OnFirst);
    ASSERT_TRUE(opened);
    bench.Click(OnFirst);
    EXPECT_EQ(opened->TakeHeard(), "First ");
    EXPECT_EQ(opened->otherEvents, 0) << "The first click was meant for the form below.";
}

TEST_F(Controls, HiddenNeighboursThatLeadInACircleKeepTheFocus) {
    Form& form = Open();
    form.hidden.SetMoveToControl(GuiDirection::Down, &form.hidden);
    bench.Type(SDL_SCANCODE_DOWN);
    EXPECT_EQ(form.m_pActiveControl, &form.first);
}

TEST_F(Routing, ABoxOutlastsThePressThatOpenedIt) {
    Form& menu = Open();
    menu.onPress = [&] {
        Form& box = Open();
        box.AddEvent(GuiEvent::Accept, &box, &Form::OnClose);
    };
    bench.Key(SDL_SCANCODE_RETURN, true);
    bench.Run(30);
    bench.Key(SDL_SCANCODE_RETURN, false);
    EXPECT_EQ(bench.manager.m_Panels.GetCount(), 2);

    menu.first.AddEvent(GuiEvent::Accept, &menu, &Form::OnAnything);
    bench.Key(SDL_SCANCODE_RETURN, true);
    bench.Run(3);
    bench.Key(SDL_SCANCODE_RETURN, false);
    EXPECT_EQ(bench.manager.m_Panels.GetCount(), 1);
    EXPECT_EQ(menu.otherEvents, 0) << "nor does the menu hear the rest of the press that closed the box";
}

TEST_F(Routing, APanelThatOpensUnaskedIgnoresPressesUntilItIsSeen) {
    Form& form = Open();
    int presses = 0;
    form.onPress = [&] { ++presses; };
    const auto press = [&](bool down) {
        bench.Key(SDL_SCANCODE_RETURN, down);
        bench.MouseButton(down);
    };
    bench.MoveMouse(OnFirst);
    form.IgnoreEarlyPresses();
    press(true);
    bench.Run(10);
    press(false);
    EXPECT_EQ(presses, 0) << "not even when it is held until then";
    press(true);
    press(false);
    EXPECT_EQ(presses, 2);
}

TEST_F(Routing, TheTopModalPanelTakesAllAndOtherwiseEveryPanelHears) {
    Form* forms[] = {&Open(PanelFlag::None), &Open(PanelFlag::None), &Open(), &Open()};
    const auto whoHears = [&] {
        bench.Type(SDL_SCANCODE_RETURN);
        std::string hearers;
        for (Form* form : forms)
            hearers += form->TakeHeard().empty() ? '-' : 'x';
        return hearers;
    };
    EXPECT_EQ(whoHears(), "---x");
    forms[3]->SetVisible(false);
    EXPECT_EQ(whoHears(), "---x");
    forms[3]->m_bReceiveInputWhenHidden = false;
    EXPECT_EQ(whoHears(), "--x-");
    forms[2]->m_bReceiveInputWhenHidden = false;
    forms[2]->SetVisible(false);
    EXPECT_EQ(whoHears(), "xx--");

    bench.manager.BringPanelToFront(forms[0]);
    bench.Click(OnFirst);
    EXPECT_EQ(forms[0]->TakeHeard() + "|" + forms[1]->TakeHeard(), "First |");
}

TEST_F(Routing, AHandlerMayDeleteItsOwnPanel) {
    for (const GuiPoint point : {OnFirst, OnRow(1)}) {
        Form& form = Open();
        form.onPress = [&] { delete &form; };
        bench.Click(point);
        EXPECT_EQ(bench.manager.m_Panels.GetCount(), 0);
        EXPECT_EQ(CGuiMouseInfo::g_pMouseCapture, nullptr);
    }
}

TEST_F(Routing, RandomInputLeavesNothingBehind) {
    constexpr SDL_Scancode Keys[] = {SDL_SCANCODE_UP,      SDL_SCANCODE_DOWN,   SDL_SCANCODE_LEFT,
                                     SDL_SCANCODE_RIGHT,   SDL_SCANCODE_RETURN, SDL_SCANCODE_PAGEUP,
                                     SDL_SCANCODE_PAGEDOWN};
    std::mt19937 random(1);
    const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
    Form& form = Open();
    int presses = 0;
    form.onPress = [&] {
        ++presses;
        form.Fill(below(30));
        form.list.SetClickSelectItems(below(2));
    };
    for (int step = 0; step < 600; ++step) {
        switch (below(4)) {
        case 0:
            bench.Key(Keys[below(std::size(Keys))], below(2));
            break;
        case 1:
            bench.MoveMouse({90 + below(400), 50 + below(150)});
            break;
        case 2:
            bench.MouseButton(below(2));
            break;
        default:
            bench.TurnWheel(below(3) - 1);
        }
    }
    bench.MouseButton(false);
    EXPECT_GT(presses, 3);
    EXPECT_EQ(CGuiMouseInfo::g_pMouseCapture, nullptr);
    EXPECT_TRUE(g_guiDeleteList.empty());
}

TEST_F(Lists, ARowMayFillItsListAnewWhenItIsClicked) {
    Form& form = Open();
    form.onPress = [&] { form.Fill(3); };
    for (int click = 0; click < 50; ++click)
        bench.Click(OnRow(click % 3));
    EXPECT_EQ(form.heard.size(), 100u);
    EXPECT_EQ(form.otherEvents, 50) << "the row lives on to hear its release";
}

TEST_F(Lists, RowsThatAreAddedAgainLiveOn) {
    Form& form = Open();
    const SafePointer<CGuiControl> dropped = form.list.GetControl(0), kept = form.list.GetControl(1);
    form.list.AddControls(std::span(form.list.m_Items).subspan(1), {});
    bench.Run();
    EXPECT_FALSE(dropped);
    EXPECT_EQ(form.list.GetCount(), 19);
    EXPECT_TRUE(kept && form.list.GetControl(0) == kept);
}

TEST_F(Lists, AHeldDirectionRepeatsAndPagesTurn) {
    Form& form = Open();
    form.SetActiveControl(&form.list, Silently);
    bench.Key(SDL_SCANCODE_DOWN, true);
    bench.Run(3);
    EXPECT_EQ(form.list.m_nSelected, 1);
    bench.Run(7);
    bench.Key(SDL_SCANCODE_DOWN, false);
    EXPECT_EQ(form.list.m_nSelected, 3);

    for (const int top : {5, 10, 15, 15}) {
        bench.Type(SDL_SCANCODE_PAGEDOWN);
        EXPECT_EQ(std::pair(form.list.m_nTop, form.list.m_nSelected), std::pair(top, top + 3));
    }
    for (const auto& [looping, selected] : {std::pair{false, 19}, {false, 19}, {true, 0}}) {
        form.list.m_nListFlags.looping = looping;
        bench.Type(SDL_SCANCODE_DOWN);
        EXPECT_EQ(form.list.m_nSelected, selected);
    }
}

TEST_F(Lists, TheWheelAndTheScrollBarScroll) {
    Form& form = Open();
    const CGuiListBox& list = form.list;
    bench.MoveMouse(OnRow(2));
    for (const int steps : {1, -1, -1, -1, 1})
        bench.TurnWheel(steps);
    EXPECT_EQ(std::pair(list.m_nTop, list.m_nSelected), std::pair(2, 4));

    bench.Click({310, 176});
    EXPECT_EQ(list.m_nSelected, 5) << "the arrow";
    bench.Click({310, 160});
    EXPECT_EQ(list.m_nTop, 7) << "below the thumb";

    const GuiPoint thumb{310, 50 + list.m_ScrollBar.m_Thumb.m_Extent.top + 5};
    bench.MoveMouse(thumb);
    bench.MouseButton(true);
    for (const auto& [point, top] : {std::pair{GuiPoint{310, 400}, 15}, {{360, 400}, 7}, {{310, 20}, 0}}) {
        bench.MoveMouse(point);
        EXPECT_EQ(list.m_nTop, top);
    }
    bench.MoveMouse({310, 176});
    bench.MouseButton(false);
    EXPECT_EQ(list.m_nTop, 15);
    EXPECT_EQ(form.TakeHeard(), "");
}

TEST_F(Lists, ALongTextScrollsByLinesToItsEnd) {
    Form& form = Open();
    auto* page = new CGuiLabel;
    page->Initialize({0, 0, 110, 245}, {}, {});
    form.list.AddSingleControl(page, {});
    form.SetActiveControl(&form.list, Silently);
    for (const auto& [key, top] : {std::pair{SDL_SCANCODE_UP, 0},
                                   {SDL_SCANCODE_DOWN, -10},
                                   {SDL_SCANCODE_PAGEDOWN, -110},
                                   {SDL_SCANCODE_PAGEDOWN, -150},
                                   {SDL_SCANCODE_DOWN, -150},
                                   {SDL_SCANCODE_PAGEUP, -50}}) {
        bench.Type(key);
        EXPECT_EQ(page->m_Extent.top, top);
        EXPECT_EQ(form.list.m_ScrollBar.m_nCurValue, -top);
    }
}

} // namespace
