#pragma once

// An emulated Windows desktop without a screen: what the application starts before it calls the game. Started
// once in a process.
void StartEmulatedDesktop();
// The desktop's keyboard, mouse and controllers, and the events that they send. Once in a process, too.
void StartEmulatedDevices();
