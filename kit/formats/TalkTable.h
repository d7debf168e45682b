#pragma once

// All texts of a game by number, with the sounds that speak them.

#include "kit/Bytes.h"

#include <map>

namespace kit {

struct TalkEntry {
    std::string text;
    int32_t sound = -1;
};

using TalkEntries = std::map<uint32_t, TalkEntry>;

// Numbers that are left out get an empty text. The table of entries stands last, so that a number beyond it
// lies beyond the file's end.
Bytes WriteTalkTable(const TalkEntries& entries, uint32_t language = 0);

// Texts that stand in for others, by input device: the files "dialog.tlk_mobile", "_touch" and "_expert".
Bytes WriteReplacementTexts(const std::map<uint32_t, std::string>& texts);

} // namespace kit
