// The table of the baker's compilers. The file of each tells the form of its sources.

#include "kit/baker/Compiler.h"

namespace kit {

using CompileFunction = void(Job& job);

// CompileFunction is a function type, so each of these lines declares a function that takes a Job
// and returns nothing. The table needs no more than their addresses, which is why no header of a
// compiler is included. A new compiler needs a line here and a row below; if its definition is
// missing or has other parameters, only the linker notices.
CompileFunction CompileArea;
CompileFunction CompileCueSheet;
CompileFunction CompileCampaign;
CompileFunction CompileConversation;
CompileFunction CompileCurves;
CompileFunction CompileDrawing;
CompileFunction CompileEffect;
CompileFunction CompileFieldTree;
CompileFunction CompileFigure;
CompileFunction CompileFilm;
CompileFunction CompileFonts;
CompileFunction CompileMaterials;
CompileFunction CompileNames;
CompileFunction CompileObjects;
CompileFunction CompilePaint;
CompileFunction CompilePlace;
CompileFunction CompileProp;
CompileFunction CompileQuest;
CompileFunction CompileScreen;
CompileFunction CompileScript;
CompileFunction CompileShaders;
CompileFunction CompileSheet;
CompileFunction CompileSoundBank;
CompileFunction CompileStateMachine;
CompileFunction CompileStill;
CompileFunction CompileTable;
CompileFunction CompileTalkTables;
CompileFunction CompileTextureSettings;
CompileFunction CompileTouchControls;
CompileFunction CompileTypeface;
// Has a row like the compilers, so that files with its ending are handed to a function and don't
// pass into the data as they are.
CompileFunction RefuseRawTable;

// The order of the rows has no meaning for the search, as the longest ending wins. A row with a
// null function still matters: without it, FindCompiler would give null for such a file, which
// stands for one that goes into the data unchanged.
constexpr Compiler Compilers[] = {
    // Rules and words
    {".table", CompileTable, {"global"}},
    {".2da", RefuseRawTable},
    {".talk", CompileTalkTables},
    {".texts", nullptr},
    {".names", CompileNames},
    {".fields", CompileFieldTree},
    {".script", CompileScript},
    {".include", nullptr},
    {".commands", nullptr},
    {".campaign", CompileCampaign, {"tag"}},
    {".quest", CompileQuest, {"group", "task"}},
    {".conversation", CompileConversation},
    {".machine", CompileStateMachine, {"state", "input"}},
    {".area", CompileArea, {"tag", "waypoint"}},
    {".objects", CompileObjects, {"tag", "template"}},

    // Pictures
    {".tga.svg", CompileDrawing},
    {".svg", nullptr},
    {".paint", CompilePaint, {"texture"}},
    {".curves", CompileCurves},
    {".film", CompileFilm},
    {".tga.film", CompileStill},
    {".graph", nullptr},
    {".fonts", CompileFonts, {"font", Letter}},
    {".typeface", CompileTypeface},

    // Screens
    {".screen", CompileScreen},
    {".theme", nullptr},
    {".sheet.svg", CompileSheet, {"texture"}},
    {".touch", CompileTouchControls},

    // Sounds
    {".bank", CompileSoundBank, {"sound"}},
    {".cues", CompileCueSheet, {"cue", "sound"}},
    {".voices", nullptr},

    // Materials and shaders
    {".materials", CompileMaterials, {"material"}},
    {".txi", CompileTextureSettings},
    {".shaders", CompileShaders},
    {".macros", nullptr},

    // Shapes, rooms and figures
    {".place", CompilePlace, {"model", "texture"}},
    {".prop", CompileProp, {"animation"}},
    {".effect", CompileEffect},
    {".figure", CompileFigure, {"animation"}},
    {".parts", nullptr},
};

// The result points into the table, which lives as long as the program, so nobody has to free it.
// Endings are compared with their case: "Lamp.PROP" finds nothing.
const Compiler* FindCompiler(std::string_view path) {
    const Compiler* best = nullptr;
    for (const auto& compiler : Compilers)
        if (path.ends_with(compiler.ending) && (!best || compiler.ending.size() > best->ending.size()))
            best = &compiler;
    return best;
}

} // namespace kit
