#pragma once

// Short diagnostic text that is laid over the frame, on a grid of character cells.

class PostedString;

// The line stays on the screen for that many seconds. The console owns the post.
PostedString* ZypPostString(const char* text, int column, int row, float seconds);
