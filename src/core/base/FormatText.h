#pragma once

// Formats a text that comes from a data file, such as a translation with a number to fill in.
//
// Such a text may hold anything. Only conversions that match the arguments are followed; a text with one that
// doesn't, or with more conversions than arguments, is given back as it is.

#include "core/base/CExoString.h"

#include <concepts>
#include <initializer_list>
#include <variant>

using FormatArgument = std::variant<long long, double, char const*>;

template <std::integral T>
FormatArgument MakeFormatArgument(T value) {
    return static_cast<long long>(value);
}
template <std::floating_point T>
FormatArgument MakeFormatArgument(T value) {
    return static_cast<double>(value);
}
inline FormatArgument MakeFormatArgument(char const* value) {
    return value ? value : "";
}
inline FormatArgument MakeFormatArgument(const CExoString& value) {
    return value.CStr();
}

CExoString FormatTextWith(char const* text, std::initializer_list<FormatArgument> arguments);

template <class... Arguments>
CExoString FormatText(const CExoString& text, const Arguments&... arguments) {
    return FormatTextWith(text.CStr(), {MakeFormatArgument(arguments)...});
}
