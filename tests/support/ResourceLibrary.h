#pragma once

// A base library with a resource manager on top, which has the smallest budget: 16 MiB. Containers are added
// by their name in the data folder: "HD0:folder".

#include "core/resources/CExoResMan.h"
#include "support/BaseLibrary.h"

class ResourceLibrary : public BaseLibrary {
public:
    ResourceLibrary() { g_pExoResMan = &resources; }

    CExoResMan resources{0};
};
