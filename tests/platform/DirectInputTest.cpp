/*
 * Checks the emulated DirectInput from both ends. The tests push SDL events for the mouse or set a
 * virtual controller, and then read the device as a program would: as one state of the moment or
 * as a list of buffered records. Button, Motion and Wheel handle their event at once, so it has
 * reached the device when they return. A device has to be acquired before it gives data, which
 * OpenDevice takes care of.
 */
#include "RunAsGame.h"
#include "VirtualController.h"
#include "WheelEvent.h"
#include "platform/win32/windows.h"

#include <ostream>

namespace {

Tovan::Tovan_AppIOS& App() {
    return Tovan::Tovan_AppIOS::Inst();
}

IDirectInput8A* OpenDirectInput() {
    void* input = nullptr;
    EXPECT_EQ(DirectInput8Create(nullptr, DIRECTINPUT_VERSION, IID_IDirectInput8A, &input, nullptr), DI_OK);
    return static_cast<IDirectInput8A*>(input);
}

IDirectInputDevice8A* OpenDevice(const GUID& guid, const DIDATAFORMAT& format) {
    IDirectInput8A* const input = OpenDirectInput();
    IDirectInputDevice8A* device = nullptr;
    EXPECT_EQ(input->CreateDevice(guid, &device, nullptr), DI_OK);
    // DirectInput wants the data format before Acquire, as it decides how the data is laid out.
    EXPECT_EQ(device->SetDataFormat(&format), DI_OK);
    EXPECT_EQ(device->Acquire(), DI_OK);
    return device;
}

// Controllers differ only in this one byte, which holds their index from 0. The enumeration has to
// give the same GUIDs.
GUID ControllerGuid(int index) {
    GUID guid = GUID_Joystick;
    guid.Data4[0] = static_cast<BYTE>(index);
    return guid;
}

void Button(int button, bool down) {
    SDL_Event event{};
    event.type = down ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
    event.button.button = static_cast<Uint8>(button);
    SDL_PushEvent(&event);
    App().ProcessEvents();
}

// Sets only the relative motion, which is what the mouse device reports.
void Motion(int x, int y) {
    SDL_Event event{};
    event.type = SDL_MOUSEMOTION;
    event.motion.xrel = x;
    event.motion.yrel = y;
    SDL_PushEvent(&event);
    App().ProcessEvents();
}

void Wheel(int turns) {
    SDL_Event event = WheelEvent(0, turns);
    SDL_PushEvent(&event);
    App().ProcessEvents();
}

struct Change {
    DWORD offset;
    LONG value;

    // Equality lets whole lists be compared, and the operator below lets a failed test print them.
    friend bool operator==(const Change&, const Change&) = default;
    friend std::ostream& operator<<(std::ostream& out, const Change& change) {
        return out << change.offset << ": " << change.value;
    }
};
using Changes = std::vector<Change>;

// What a call with room for so many records gives; all of them must carry one sequence number.
Changes Read(IDirectInputDevice8A* device, DWORD room, HRESULT expected = DI_OK) {
    std::vector<DIDEVICEOBJECTDATA> records(room);
    // room goes in as the number of records that fit and comes back as the number filled in, which
    // bounds the loop below.
    EXPECT_EQ(device->GetDeviceData(sizeof records[0], records.data(), &room, 0), expected);
    Changes changes;
    for (DWORD index = 0; index < room; ++index) {
        EXPECT_EQ(records[index].dwSequence, records[0].dwSequence);
        // dwData is unsigned; the cast brings back the sign, so a motion of -4 is compared as -4.
        changes.push_back({records[index].dwOfs, static_cast<LONG>(records[index].dwData)});
    }
    return changes;
}

} // namespace

TEST(DirectInput, BuffersTheMouseInOrder) {
    EXPECT_GAME_PASSES([] {
        IDirectInputDevice8A* const mouse = OpenDevice(GUID_SysMouse, c_dfDIMouse);
        // This motion and the later one of 50, 50 come while no button is held, and neither may
        // leave a record. The one between them belongs to a drag and gives a record for each axis.
        Motion(50, 50);
        Button(SDL_BUTTON_LEFT, true);
        Motion(3, -4);
        Button(SDL_BUTTON_LEFT, false);
        Motion(50, 50);
        Button(SDL_BUTTON_RIGHT, true);
        Button(SDL_BUTTON_X2, true);
        Wheel(-1);
        // Seven records wait and three fit, hence the overflow. The next call gets the other four
        // in order, and the third finds nothing. Buttons start at offset 12: left 12, right 13, X2
        // 16.
        EXPECT_EQ(Read(mouse, 3, DI_BUFFEROVERFLOW), (Changes{{12, 0x80}, {0, 3}, {4, -4}}));
        EXPECT_EQ(Read(mouse, 4), (Changes{{12, 0}, {13, 0x80}, {16, 0x80}, {8, -1}}));
        EXPECT_EQ(Read(mouse, 4), Changes{});

        // The buffer keeps the newest 128 records. Of 130 turns the first two are dropped, so it
        // begins with the value 3.
        for (int turn = 1; turn <= 130; ++turn)
            Wheel(turn);
        const Changes newest = Read(mouse, 200);
        ASSERT_EQ(newest.size(), 128u);
        EXPECT_EQ(newest.front(), (Change{8, 3}));
        EXPECT_EQ(newest.back(), (Change{8, 130}));
    });
}

TEST(DirectInput, SumsTheMotionOfADragForOneState) {
    EXPECT_GAME_PASSES([] {
        IDirectInputDevice8A* const mouse = OpenDevice(GUID_SysMouse, c_dfDIMouse2);
        Button(SDL_BUTTON_MIDDLE, true);
        // SDL counts buttons from 1, so X1 + 4 is button 8 and lands in rgbButtons[7], the last
        // that DIMOUSESTATE2 has room for.
        Button(SDL_BUTTON_X1 + 4, true);
        Motion(3, -4);
        Motion(10, 0);
        Wheel(1);
        Wheel(-1);
        DIMOUSESTATE2 state;
        ASSERT_EQ(mouse->GetDeviceState(sizeof state, &state), DI_OK);
        // The motions add up, 3 + 10, but the wheel gives its latest turn: the sum of 1 and -1
        // would be 0.
        EXPECT_EQ(state.lX, 13);
        EXPECT_EQ(state.lY, -4);
        EXPECT_EQ(state.lZ, -1);
        EXPECT_EQ(state.rgbButtons[2], 0x80);
        EXPECT_EQ(state.rgbButtons[7], 0x80);

        // Records of another length have no buttons.
        struct {
            DIMOUSESTATE2 state;
            DWORD more;
        } longer;
        // Reading the state starts the sums anew, so lX is 5 afterwards and not 18.
        Motion(5, 0);
        ASSERT_EQ(mouse->GetDeviceState(sizeof longer, &longer), DI_OK);
        EXPECT_EQ(longer.state.lX, 5);
        EXPECT_EQ(longer.state.lY, 0);
        // The middle button is still held. It is missing only because of the record's length.
        EXPECT_EQ(longer.state.rgbButtons[2], 0);
        // The struct is not initialised, so the zero has to come from the call, which clears what
        // it doesn't fill.
        EXPECT_EQ(longer.more, 0u);
    });
}

TEST(DirectInput, LosesTheMouseOfTheForegroundWithTheFocus) {
    EXPECT_GAME_PASSES([] {
        IDirectInputDevice8A* const mouse = OpenDevice(GUID_SysMouse, c_dfDIMouse);
        DIMOUSESTATE state;
        // Without a cooperative level the device keeps working out of focus. Only after the next
        // call asks for the foreground does the loss take the mouse away.
        App().InternalFocus(false);
        EXPECT_EQ(mouse->GetDeviceState(sizeof state, &state), DI_OK);
        EXPECT_EQ(mouse->SetCooperativeLevel(nullptr, DISCL_FOREGROUND | DISCL_EXCLUSIVE), DI_OK);
        EXPECT_EQ(mouse->GetDeviceState(sizeof state, &state), DIERR_NOTACQUIRED);
        EXPECT_EQ(mouse->Acquire(), DIERR_NOTACQUIRED);
        App().InternalFocus(true);
        // The focus alone doesn't bring the device back; the program has to acquire it again.
        EXPECT_EQ(mouse->GetDeviceState(sizeof state, &state), DIERR_NOTACQUIRED);
        EXPECT_EQ(mouse->Acquire(), DI_OK);
        EXPECT_EQ(mouse->GetDeviceState(sizeof state, &state), DI_OK);
        // Valid flags name exactly one of foreground and background, and exactly one of exclusive
        // and nonexclusive. These cases name neither, leave out one pair, or give both of a pair.
        for (const DWORD flags :
             {0u, DISCL_FOREGROUND, DISCL_EXCLUSIVE | DISCL_NONEXCLUSIVE | DISCL_FOREGROUND,
              DISCL_EXCLUSIVE | DISCL_FOREGROUND | DISCL_BACKGROUND})
            EXPECT_EQ(mouse->SetCooperativeLevel(nullptr, flags), DIERR_INVALIDPARAM) << flags;
    });
}

TEST(DirectInput, NamesKeysButHasNoStateOfThem) {
    EXPECT_GAME_PASSES([] {
        IDirectInputDevice8A* const keyboard = OpenDevice(GUID_SysKeyboard, c_dfDIKeyboard);
        BYTE keys[256];
        // OpenDevice has acquired the keyboard successfully, and still it refuses to give a state.
        EXPECT_EQ(keyboard->GetDeviceState(sizeof keys, keys), DIERR_NOTACQUIRED);
        for (const auto& [key, name] :
             {std::pair{0x1Eu, L"A"}, {0xC8u, L"Up"}, {0x45u, L"Numlock"}, {0u, L""}}) {
            // The text starts as "?" so that the last case shows something: a key without a name
            // must overwrite it with an empty text and still succeed.
            DIPROPSTRING text{{sizeof text, sizeof text.diph, key, DIPH_BYOFFSET}, L"?"};
            EXPECT_EQ(keyboard->GetProperty(DIPROP_KEYNAME, &text.diph), DI_OK);
            EXPECT_STREQ(text.wsz, name);
        }
    });
}

TEST(DirectInput, SharesItsObjectsUntilTheLastRelease) {
    EXPECT_GAME_PASSES([] {
        IDirectInput8A* const input = OpenDirectInput();
        void* wide = nullptr;
        EXPECT_EQ(DirectInput8Create(nullptr, DIRECTINPUT_VERSION, IID_IDirectInput8W, &wide, nullptr),
                  DI_OK);
        // The narrow and the wide interface are one object, whichever was asked for.
        EXPECT_EQ(wide, input);
        // A device's interface can't be had from this function, so that ID is refused.
        EXPECT_EQ(DirectInput8Create(nullptr, DIRECTINPUT_VERSION, IID_IDirectInputDevice8A, &wide, nullptr),
                  E_NOTIMPL);
        IDirectInputDevice8A* mouse = nullptr;
        IDirectInputDevice8A* same = nullptr;
        input->CreateDevice(GUID_SysMouse, &mouse, nullptr);
        input->CreateDevice(GUID_SysMouse, &same, nullptr);
        EXPECT_EQ(mouse, same);
        mouse->Acquire();
        // Both pointers lead to one device with a count of 2, so the first release leaves 1 and
        // the second ends it.
        EXPECT_EQ(mouse->Release(), 1u);
        EXPECT_EQ(same->Release(), 0u);
        input->CreateDevice(GUID_SysMouse, &mouse, nullptr);
        // The device made anew doesn't inherit the acquisition of the one before.
        EXPECT_EQ(mouse->Poll(), DIERR_NOTACQUIRED);
        // No controller is plugged in here, so even the GUID of the first one is unknown. The
        // other two never name a device.
        for (const GUID& guid : {GUID_Joystick, ControllerGuid(0), GUID_XAxis})
            EXPECT_EQ(input->CreateDevice(guid, &mouse, nullptr), REGDB_E_CLASSNOTREG);
    });
}

TEST(DirectInput, EnumeratesControllersMouseAndKeyboard) {
    EXPECT_GAME_PASSES([] {
        const VirtualController first, second;
        static std::vector<GUID> guids;
        static std::string names;
        static std::wstring wideNames;
        // The callbacks capture nothing, as they have to become plain function pointers. That is
        // why they write to statics and take the count through ref.
        const LPDIENUMDEVICESCALLBACKA note = [](const DIDEVICEINSTANCEA* device, void* ref) {
            names += std::string(device->tszInstanceName) + "|";
            guids.push_back(device->guidInstance);
            // Counts down and stops at zero: with 3 the keyboard is no longer named, with 9 the
            // list ends by itself.
            return --*static_cast<int*>(ref) > 0 ? DIENUM_CONTINUE : DIENUM_STOP;
        };
        const LPDIENUMDEVICESCALLBACKW noteWide = [](const DIDEVICEINSTANCEW* device, void* ref) {
            wideNames += std::wstring(device->tszInstanceName) + L"|";
            return DIENUM_CONTINUE;
        };
        struct Case {
            DWORD type;
            int most;
            const char* names;
        };
        IDirectInput8A* const input = OpenDirectInput();
        // Each case is copied, because the callback changes the count.
        for (auto [type, most, expected] :
             {Case{DI8DEVCLASS_ALL, 9, "Joystick 1|Joystick 2|Mouse 1|Keyboard 1|"},
              {DI8DEVCLASS_ALL, 3, "Joystick 1|Joystick 2|Mouse 1|"},
              {DI8DEVCLASS_KEYBOARD, 9, "Keyboard 1|"},
              {DI8DEVCLASS_GAMECTRL, 9, "Joystick 1|Joystick 2|"}}) {
            names.clear();
            EXPECT_EQ(input->EnumDevices(type, note, &most, DIEDFL_ATTACHEDONLY), DI_OK);
            EXPECT_EQ(names, expected);
        }
        EXPECT_EQ(input->EnumDevices(DI8DEVCLASS_GAMECTRL, noteWide, nullptr, 0), DI_OK);
        EXPECT_EQ(wideNames, L"Joystick 1|Joystick 2|");

        // The last enumeration that noted GUIDs listed only controllers, so the back is the second
        // one. The wide callback notes names alone.
        IDirectInputDevice8A* const controller = OpenDevice(guids.back(), c_dfDIJoystick);
        DIDEVICEINSTANCEA info{.dwSize = sizeof info};
        EXPECT_EQ(controller->GetDeviceInfo(&info), DI_OK);
        EXPECT_EQ(info.guidInstance, ControllerGuid(1));
        // The number in a name isn't the index: the device that the enumeration called Joystick 2
        // is Joystick 1 here. Only the GUID tells them apart.
        EXPECT_STREQ(info.tszInstanceName, "Joystick 1");
    });
}

TEST(DirectInput, ReadsTheStateOfAController) {
    EXPECT_GAME_PASSES([] {
        VirtualController pad;
        IDirectInputDevice8A* const device = OpenDevice(ControllerGuid(0), c_dfDIJoystick);
        DIJOYSTATE state;
        // Refreshes state as a side effect, which the checks between the calls depend on, and
        // returns the numbers of the buttons that are down.
        const auto read = [&] {
            EXPECT_EQ(device->GetDeviceState(sizeof state, &state), DI_OK);
            std::string down;
            for (int button = 0; button < 32; ++button)
                if (state.rgbButtons[button])
                    down += std::to_string(button) + " ";
            return down;
        };
        EXPECT_EQ(read(), "");
        // A centred hat reads as 0xFFFF in a DWORD, not as 0xFFFFFFFF.
        EXPECT_EQ(state.rgdwPOV[0], 0xFFFFu);

        pad.Move(SDL_CONTROLLER_AXIS_LEFTX, -32768);
        pad.Move(SDL_CONTROLLER_AXIS_LEFTY, 100);
        pad.Move(SDL_CONTROLLER_AXIS_RIGHTX, 200);
        pad.Move(SDL_CONTROLLER_AXIS_RIGHTY, 32767);
        pad.Move(SDL_CONTROLLER_AXIS_TRIGGERRIGHT, 32767);
        for (const int button : {SDL_CONTROLLER_BUTTON_A, SDL_CONTROLLER_BUTTON_START,
                                 SDL_CONTROLLER_BUTTON_GUIDE, SDL_CONTROLLER_BUTTON_LEFTSHOULDER})
            pad.Press(button);
        // Five numbers for four pressed buttons: the fully pulled trigger counts as a button, too,
        // besides moving an axis.
        EXPECT_EQ(read(), "0 4 7 11 16 ");
        EXPECT_EQ((std::vector<LONG>{state.lX, state.lY, state.lZ, state.lRx, state.lRy, state.lRz}),
                  (std::vector<LONG>{-32768, 100, 0, 200, 32767, 32767}));

        // The bits follow the order of SDL's buttons for the hat, up, down, left, right, so bit n
        // belongs to DPAD_UP + n.
        constexpr int up = 1, down = 2, left = 4, right = 8;
        // Angles are hundredths of a degree, clockwise from up. Opposite directions cancel out and
        // read as centred.
        for (const auto& [keys, angle] : {std::pair{up, 0u},
                                          {up | right, 4500},
                                          {right, 9000},
                                          {down | right, 13500},
                                          {down, 18000},
                                          {down | left, 22500},
                                          {left, 27000},
                                          {up | left, 31500},
                                          {up | down, 0xFFFF}}) {
            // Sets all four buttons each time, so nothing stays pressed from the case before. For
            // up | right, which is 9, bits 0 and 3 are pressed and 1 and 2 released.
            for (int key = 0; key < 4; ++key)
                pad.Press(SDL_CONTROLLER_BUTTON_DPAD_UP + key, keys >> key & 1);
            read();
            EXPECT_EQ(state.rgdwPOV[0], angle);
        }

        DIJOYSTATE2 longer;
        // The length has to fit the data format, so the longer record is refused until the format
        // is changed. The device stays acquired over that change.
        EXPECT_EQ(device->GetDeviceState(sizeof longer, &longer), DIERR_INVALIDPARAM);
        device->SetDataFormat(&c_dfDIJoystick2);
        EXPECT_EQ(device->GetDeviceState(sizeof longer, &longer), DI_OK);
        EXPECT_EQ(longer.rgbButtons[16], 0x80);

        // After this Acquire and Poll fail with different codes, yet reading records succeeds and
        // gives none.
        pad.Unplug();
        EXPECT_EQ(device->Acquire(), DIERR_NOTINITIALIZED);
        EXPECT_EQ(device->Poll(), DIERR_NOTACQUIRED);
        EXPECT_EQ(Read(device, 8), Changes{});
    });
}

TEST(DirectInput, TellsChangedButtonsAndEveryAxisOfAController) {
    EXPECT_GAME_PASSES([] {
        VirtualController pad;
        IDirectInputDevice8A* const device = OpenDevice(ControllerGuid(0), c_dfDIJoystick);
        pad.Move(SDL_CONTROLLER_AXIS_LEFTY, -5);
        pad.Move(SDL_CONTROLLER_AXIS_TRIGGERLEFT, 32767);
        // All six axes are told on each read, moved or not. There is no record for offset 8 or 20;
        // the triggers come as the sliders at 24 and 28.
        const Changes axes{{0, 0}, {4, -5}, {12, 0}, {16, 0}, {24, 32767}, {28, 0}};
        EXPECT_EQ(Read(device, 8), axes);
        // A controller fills at most one record fewer than there is room for: 4 gives three here,
        // and 1 gives none below.
        EXPECT_EQ(Read(device, 4), Changes(axes.begin(), axes.begin() + 3));

        pad.Press(SDL_CONTROLLER_BUTTON_A);
        pad.Press(SDL_CONTROLLER_BUTTON_START);
        // Nothing fits, and the two presses must not be lost by that; the next calls still tell
        // them.
        EXPECT_EQ(Read(device, 1), Changes{});
        EXPECT_EQ(Read(device, 2), (Changes{{48, 0x80}}));
        // Changed buttons come before the axes, each once, so A isn't told again. Buttons start at
        // offset 48, which makes START number 6. The state of the test above has no button 6 for
        // the same press, so the two ways of reading number the buttons differently.
        EXPECT_EQ(Read(device, 3), (Changes{{54, 0x80}, axes[0]}));
        pad.Press(SDL_CONTROLLER_BUTTON_A, false);
        EXPECT_EQ(Read(device, 2), (Changes{{48, 0}}));
    });
}

TEST(DirectInput, RefusesRecordsThatAreTooShort) {
    EXPECT_GAME_PASSES([] {
        const VirtualController pad;
        for (IDirectInputDevice8A* const device :
             {OpenDevice(GUID_SysMouse, c_dfDIMouse), OpenDevice(ControllerGuid(0), c_dfDIJoystick)}) {
            Wheel(1);
            DIDEVICEOBJECTDATA records[2]{};
            DWORD count = 2;
            // The record ends with a member as wide as a pointer, so in a 64-bit program it is
            // longer than 20 bytes.
            EXPECT_EQ(device->GetDeviceData(20, records, &count, 0), DIERR_INVALIDPARAM);
            EXPECT_EQ(device->GetDeviceData(sizeof records[0], records, &count, 0), DI_OK);
            // The mouse has only the one turn of the wheel to tell, which the refused call left in
            // place. The controller has six axes, but room for two gives one.
            EXPECT_EQ(count, 1u);
        }
    });
}
