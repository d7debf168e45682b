#pragma once

// The three-letter code of the player's language, as names of pictures hold it: "eng", "deu", "fre" and so
// on.
const char* GetMorvCurrentLanguage();
