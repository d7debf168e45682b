#pragma once

// Registration for remote notifications, and what happens when the player opens one.
//
// The push service's address is a preference; without one nothing is sent. Called on the main thread.
// Failures are only logged, and nothing is tried again.

#include <cstddef>
#include <span>
#include <string>

void PLX_PushRegisterForRemoteNotifications();

// The game is up: a notification that started the program is handled now. It comes as the argument
// --notification=JSON, with an address to open: {"url": "https://..."}.
void PLX_PushDidFinishLaunching();

namespace PLX {

// Two lower-case hexadecimal digits a byte.
std::string PLXPushStringWithHexEncodedData(std::span<const std::byte> data);

} // namespace PLX
