#pragma once

// Compiled scripts from assembler text: an instruction or a label ("loop:") on a line. Throws
// std::invalid_argument, naming the line.
//
//     RESERVE int                  types: int float string object engine0 ... engine9
//     CALL main                    jumps name a label
//     RETURN
//   main:
//     CONST int 42                 CONST float 0.5, CONST string "abc", CONST object 0
//     COPY_DOWN_SP -8 4            offset and size in bytes, 4 a cell
//     MOVE_SP -4
//     RETURN
//
// Operators name the types of both operands, the deeper one first: ADD int float, MUL vector float, and with
// the size in bytes EQUAL struct struct 8. COMMAND takes the command's number and the count of arguments;
// SAVE_STATE the label where the saved state resumes, then the sizes of globals and locals; BYTES any bytes
// at all.

#include "kit/Bytes.h"

namespace kit {

// The byte code alone. Its offsets are those that jumps and saved states use.
Bytes AssembleCode(std::string_view source);

// A whole file around byte code.
Bytes WriteScript(std::span<const std::byte> code);

inline Bytes AssembleScript(std::string_view source) {
    return WriteScript(AssembleCode(source));
}

} // namespace kit
