#pragma once

// A test with a base object, a resource manager with the smallest budget, and an empty current folder. "HD0:"
// stands for that folder, "SAVE:" for its subfolder "saves".

#include "core/base/CExoBase.h"
#include "core/resources/CExoResMan.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

class ResourceTest : public testing::Test {
protected:
    ResourceTest();
    ~ResourceTest() override;

    TemporaryFolder m_folder;
    CExoBase m_base;
    CExoResMan m_resources{0};
    // Texts of the assertions that were shown.
    static inline std::vector<std::string> m_assertions;
};
