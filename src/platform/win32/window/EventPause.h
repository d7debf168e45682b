#pragma once

#include "platform/app/Application.h"

// Keeps events from the handlers while a window is half built, half changed or half destroyed.
class EventPause {
public:
    EventPause() { Tovan::Tovan_AppIOS::Inst().EnableEventProcessing(false); }
    ~EventPause() { Tovan::Tovan_AppIOS::Inst().EnableEventProcessing(true); }
    EventPause(const EventPause&) = delete;
    EventPause& operator=(const EventPause&) = delete;
};
