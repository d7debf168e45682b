#pragma once

// A resource manager over a few files, which are given as they are or baked from their readable forms.

#include "core/base/CIniParser.h"
#include "core/formats/CTlkTable.h"

#include "tests/kit/BakerBench.h"
#include "support/DamagedFiles.h"
#include "support/ResourceLibrary.h"

#include <gtest/gtest.h>

class BakedResources : public testing::Test, protected ResourceLibrary {
protected:
    ~BakedResources() override { g_pExoBase->m_pTalkTable = nullptr; }

    // Also opens the talk table of their texts.
    void Bake(SourceTexts sources) {
        sources.try_emplace("dialog.talk", "languages de");
        sources.try_emplace("stringtokens.table", "columns Token\n0 - none");
        baked = BakeTexts(sources);
        for (const auto& [path, bytes] : baked)
            data.Write("resources/" + path, bytes);
        ASSERT_TRUE(resources.AddResourceDirectory("HD0:resources"));
        if (talkTable.OpenFile("HD0:resources\\dialog"))
            g_pExoBase->m_pTalkTable = &talkTable;
    }

    // Calls `load` while the resource of that file holds each of many damaged copies.
    void ForEachDamaged(const std::string& file, const std::function<void()>& load) {
        ForEachDamagedCopy(baked.at(file), [&](std::span<const std::byte> copy) {
            data.Write("damaged/" + file, copy);
            resources.AddResourceDirectory("HD0:damaged");
            load();
            resources.RemoveResourceDirectory("HD0:damaged");
        });
    }

    // What the baker needs to take these for scripts.
    static void AddScripts(SourceTexts& sources, std::initializer_list<std::string> names) {
        for (const std::string& name : names)
            sources[name + ".ncs"] = "NCS";
    }

    kit::BakedFiles baked;
    CIniParser ini;
    CTlkTable talkTable{ini};
};
