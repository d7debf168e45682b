#pragma once

// The texts of a workbook, as its records hold them.

#include <string>
#include <vector>

class ByteReader;

// Reads the shared string table. A table too long for one record continues in others, whose bodies are
// concatenated in `list`, each beginning at one of `seams`. Strings that are cut off are left out.
std::vector<std::string> ReadSharedStrings(ByteReader list, const std::vector<size_t>& seams);

// A text with a count of 16 bits. Empty when its characters have 16 bits.
std::string ReadWorkbookString(ByteReader& in, const std::vector<size_t>& seams = {});
