#pragma once

// Looking at the running game and its saves, for the tests of the campaign.

#include "game/Game.h"
#include "game/campaign/CCampaign.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/GuiHelpers.h"
#include "game/hud/boxes/CPanelConfirmation.h"
#include "game/support/GameBench.h"
#include "kit/Files.h"
#include "kit/formats/Gff.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <set>

// Whether a message box tells this text. Any box is closed afterwards.
inline bool TakeMessage(GameBench& game, uint32_t strRef) {
    const auto* box = Gui().Find<CPanelConfirmation>();
    if (!box)
        return false;
    const bool tells = box->m_LabelConfirmation.m_Text.m_Params.m_sText == FetchText(strRef);
    Gui().DeletePanel(Panel::Confirmation);
    game.Step(2);
    return tells;
}

inline std::filesystem::path ArchiveOf(const GameBench& game, const std::string& save) {
    return game.Home() / "saves" / save / "save.sac";
}

inline void Flatten(const kit::GffStruct& fields, const std::string& path, std::ostream& out) {
    for (const kit::GffField& field : fields.fields) {
        if (field.label == "AnimState" || field.label == "AnimCurrent")
            continue;
        out << path << field.label << " = " << field.number << ' ' << testing::PrintToString(field.floats)
            << ' ' << testing::PrintToString(field.text) << '\n';
        for (size_t index = 0; index < field.children.size(); ++index)
            Flatten(field.children[index], path + field.label + "." + std::to_string(index) + ".", out);
    }
}

// A line for each field of each file in the working folder, so that a difference can be read. The state of
// animations is left out.
inline std::string DumpWorkingFolder(const GameBench& game) {
    std::ostringstream out;
    const std::filesystem::directory_iterator files(game.Home() / "scratch/inprogress");
    for (const std::filesystem::path& file : std::set<std::filesystem::path>(begin(files), end(files)))
        Flatten(kit::ReadGff(kit::ToBytes(ReadWholeFile(file))).value().top, file.filename().string() + ":",
                out);
    return out.str();
}
