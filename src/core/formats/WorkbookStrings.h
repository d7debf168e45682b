#pragma once

// The texts of a workbook, as its records hold them.

#include <string>
#include <vector>

class ByteReader;

// The texts that cells share. A list that is too long for one record goes on in others, whose bodies stand
// right behind in `list`, each beginning at one of `seams`. Those that are cut off are missing.
std::vector<std::string> ReadSharedStrings(ByteReader list, const std::vector<size_t>& seams);

// A text with a count of 16 bits. Empty when its characters have 16 bits.
std::string ReadWorkbookString(ByteReader& in, const std::vector<size_t>& seams = {});
