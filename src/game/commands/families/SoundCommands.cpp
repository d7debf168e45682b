// Sounds, music and movies.

#include "game/commands/families/Families.h"

void AddSoundCommands(CommandTable& table) {
    table.AddUnbuilt({46}, "ExecuteCommandPlaySound2D");
    table.AddUnbuilt({47}, "ExecuteCommandPlaySound3D");
    table.AddUnbuilt({48}, "ExecuteCommandPlaySoundAtPosition");
    table.AddUnbuilt({79}, "ExecuteCommandPlaySoundSet");
    table.AddUnbuilt({740}, "ExecuteCommandActionPlaySound2D");
    table.AddUnbuilt({741}, "ExecuteCommandActionPlaySound3D");
    table.AddUnbuilt({742}, "ExecuteCommandActionPlaySoundAtPosition");
    table.AddUnbuilt({425}, "ExecuteCommandPauseSound");
    table.AddUnbuilt({426}, "ExecuteCommandDisableSoundSet");
    table.AddUnbuilt({427}, "ExecuteCommandDisableMusicStateChanges");
    table.AddUnbuilt({428}, "ExecuteCommandSetMusicState");
    table.AddUnbuilt({429}, "ExecuteCommandGetMusicState");
    table.AddUnbuilt({430}, "ExecuteCommandSetAreaMusicState");
    table.AddUnbuilt({413}, "ExecuteCommandSoundObjectPlay");
    table.AddUnbuilt({414}, "ExecuteCommandSoundObjectStop");
    table.AddUnbuilt({415}, "ExecuteCommandSoundObjectSetVolume");
    table.AddUnbuilt({416}, "ExecuteCommandSoundObjectSetPosition");
    table.AddUnbuilt({733}, "ExecuteCommandMoviePlay");
    table.AddUnbuilt({739}, "ExecuteCommandMoviePlayBlocking");
    table.AddUnbuilt({737}, "ExecuteCommandMoviePause");
    table.AddUnbuilt({738}, "ExecuteCommandMovieStop");
}
