#pragma once

// Marks a place where the game would use something that isn't built yet. Each place logs its name once.
void Unbuilt(const char* what);
