#pragma once

// Where a creature moves, seen from its own facing.

enum class MoveDirection : int {
    None = -1,
    Forward = 0,
    Back = 1,
    Left = 2,
    Right = 3,
    ForwardLeft = 4,
    ForwardRight = 5,
    BackLeft = 6,
    BackRight = 7,
};
