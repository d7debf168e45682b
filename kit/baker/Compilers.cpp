// The table of the baker's compilers. The file of each tells the form of its sources.

#include "kit/baker/Compiler.h"

namespace kit {

using CompileFunction = void(Job& job);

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
CompileFunction RefuseRawTable;

constexpr Compiler COMPILERS[] = {
    // Rules and words
    {".table", CompileTable},
    {".2da", RefuseRawTable},
    {".talk", CompileTalkTables},
    {".texts", nullptr},
    {".names", CompileNames},
    {".fields", CompileFieldTree},
    {".script", CompileScript},
    {".include", nullptr},
    {".commands", nullptr},
    {".campaign", CompileCampaign},
    {".quest", CompileQuest},
    {".conversation", CompileConversation},
    {".machine", CompileStateMachine},
    {".area", CompileArea},
    {".objects", CompileObjects},

    // Pictures
    {".tga.svg", CompileDrawing},
    {".svg", nullptr},
    {".paint", CompilePaint},
    {".curves", CompileCurves},
    {".film", CompileFilm},
    {".tga.film", CompileStill},
    {".graph", nullptr},
    {".fonts", CompileFonts},
    {".typeface", CompileTypeface},

    // Screens
    {".screen", CompileScreen},
    {".theme", nullptr},
    {".sheet.svg", CompileSheet},
    {".touch", CompileTouchControls},

    // Sounds
    {".bank", CompileSoundBank},
    {".cues", CompileCueSheet},
    {".voices", nullptr},

    // Materials and shaders
    {".materials", CompileMaterials},
    {".txi", CompileTextureSettings},
    {".shaders", CompileShaders},
    {".macros", nullptr},

    // Shapes, rooms and figures
    {".place", CompilePlace},
    {".prop", CompileProp},
    {".effect", CompileEffect},
    {".figure", CompileFigure},
    {".parts", nullptr},
};

const Compiler* FindCompiler(std::string_view path) {
    const Compiler* best = nullptr;
    for (const auto& compiler : COMPILERS)
        if (path.ends_with(compiler.ending) && (!best || compiler.ending.size() > best->ending.size()))
            best = &compiler;
    return best;
}

} // namespace kit
