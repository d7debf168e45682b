#pragma once

// Where characters begin in UTF-8, for those who cut texts.

// Whether the byte belongs to the character that began before it.
constexpr bool ContinuesCharacter(char byte) {
    return (byte & 0xC0) == 0x80;
}
