/*
 * Answers the game's questions about the device, its memory, processors, keyboard and controllers,
 * mostly by asking the host system or SDL. The device name is parsed once into a kind and a model
 * number, and the size and screen functions all decide from that cached result.
 */
#include "platform/app/Displays.h"

#include "platform/host/System.h"
#include "platform/text/Encodings.h"

#include <SDL_gamecontroller.h>
#include <SDL_keyboard.h>

#include <algorithm>
#include <array>
#include <cctype>
#include <cstring>
#include <string>

namespace {
struct Device {
    bool isIphone = false;
    bool isIpad = false;
    bool isIpod = false;
    int model = 0;
};

// "iPad4,4" is model 44, "iPhone7" model 70.
int ModelNumber(const std::string& name, size_t prefixLength) {
    // The digits before and after the comma are joined into one number, and a name without a minor
    // digit gets a 0 in its place. "iPad13,4" gives 134, while "iPad4," gives 40. No digit is
    // added from 100,000 on, so the number can't overflow.
    int model = 0;
    bool inMinor = false;
    bool hasMinor = false;
    for (const char c : name.substr(prefixLength)) {
        if (c == ',') {
            inMinor = true;
        } else if (std::isdigit(static_cast<unsigned char>(c)) && model < 100'000) {
            model = model * 10 + (c - '0');
            hasMinor = inMinor;
        }
    }
    return hasMinor ? model : model * 10;
}

Device FindDevice() {
    const std::string name = Host::CurrentSystem().DeviceModel();
    const auto is = [&](const char* kind) { return name.find(kind) != std::string::npos; };
    Device device;
    if (is("iPhone"))
        device.isIphone = true;
    else if (is("iPad"))
        device.isIpad = true;
    else if (is("iPod"))
        device.isIpod = true;
    else
        return device;
    // The prefix is the length of "iPhone", or of "iPad" and "iPod". A name that matched has at
    // least that many characters, so substr can't throw.
    device.model = ModelNumber(name, device.isIphone ? 6 : 4);
    return device;
}

const Device& CachedDevice() {
    static const Device device = FindDevice();
    return device;
}
} // namespace

// The answer lies in width and height; the result is false in every case. An iPad up to model 52
// with a screen of 2048 x 1536 pixels is given half of that each way, and other sizes stay as they
// are.
bool IosIsIphone(int& width, int& height) {
    constexpr int LastModelWithSmallTextures = 52;
    PLX::PLX_Display::GetBackingDefaultSize(width, height, 0);
    const Device& device = CachedDevice();
    if (device.isIpad && device.model <= LastModelWithSmallTextures && width == 2048 && height == 1536) {
        width = 1024;
        height = 768;
    }
    return false;
}

void PLX_GetMainDisplaySize(int& width, int& height) {
    IosIsIphone(width, height);
}

bool PLX_IsDeviceSizeSmall() {
    return CachedDevice().isIphone || CachedDevice().isIpod;
}

bool PLX_IsDeviceSizeMedium() {
    constexpr std::array MediumModels{25, 26, 27, 44, 45, 46, 47, 48, 49, 51, 52};
    const Device& device = CachedDevice();
    return device.isIpad &&
           std::find(MediumModels.begin(), MediumModels.end(), device.model) != MediumModels.end();
}

void PLXGetDeviceString(char* buffer, size_t size) {
    PLX::StrCopy(buffer, size, Host::CurrentSystem().DeviceModel());
}

uint32_t PLXGetFreeMemory() {
    // Limited before the cast, which would keep only the low 32 bits: 8 GiB would become 0.
    return static_cast<uint32_t>(std::min<uint64_t>(Host::CurrentSystem().FreeMemory(), UINT32_MAX));
}

int PLXGetLogicalProcessorCount() {
    return std::max(Host::CurrentSystem().LogicalProcessors(), 1);
}

unsigned int PLX_GetIOSGLViewRB() {
    return 0;
}

void PLXPlat_ShowVirtualKeyboard(const char*, unsigned int) {
    SDL_StartTextInput();
}

void PLXPlat_OpenURL(const char* url) {
    Host::CurrentSystem().OpenUrl(url);
}

// The first game controller that isn't an accelerometer decides, and later ones aren't looked at.
// One without a name counts as a plain controller.
int PLXPlat_GetControllerPlugged() {
    for (int index = 0; index < SDL_NumJoysticks(); ++index) {
        if (!SDL_IsGameController(index))
            continue;
        const char* const name = SDL_JoystickNameForIndex(index);
        if (!name)
            return 1;
        if (!std::strstr(name, "Accelerometer"))
            return std::strstr(name, "Extended") ? 2 : 1;
    }
    return 0;
}

bool PLXPlat_IsControllerPlugged() {
    return PLXPlat_GetControllerPlugged() != 0;
}
