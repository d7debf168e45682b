#pragma once

// Editions of the game that show only a part of it. The full game has 0 in all three.

inline int E3 = 0;         // for a trade show
inline int Kiosk = 0;      // for a stand in a shop
inline int CoverMount = 0; // for a magazine's disc
