/*
 * Translates between the types of resources and their extensions with one table, searched from the
 * top in both directions, and builds a resource from a file name. The constructor takes the type
 * from ResourceType and refuses what that doesn't know.
 */
#include "kit/Resource.h"

#include <algorithm>
#include <stdexcept>

namespace kit {

namespace {

struct TypeName {
    uint16_t type;
    std::string_view extension;
};

// Extensions stand in lower case, since ResourceType lowers what it is asked and then compares
// exactly.
constexpr TypeName Types[] = {
    {0, "res"},    {1, "bmp"},    {2, "mve"},    {3, "tga"},    {4, "wav"},    {5, "wfx"},    {7, "ini"},
    {8, "mp3"},    {9, "mpg"},    {10, "txt"},   {11, "pvd"},   {9999, "key"}, {9998, "bif"}, {9997, "erf"},
    {9996, "ids"}, {2000, "plh"}, {2001, "tex"}, {2002, "mdl"}, {2003, "thg"}, {2005, "fnt"}, {2007, "lua"},
    {2008, "slt"}, {2009, "nss"}, {2010, "ncs"}, {2011, "mod"}, {2012, "are"}, {2013, "set"}, {2014, "ifo"},
    {2016, "wok"}, {2017, "2da"}, {2018, "tlk"}, {2022, "txi"}, {2023, "git"}, {2024, "itm"}, {2026, "cre"},
    {2029, "dlg"}, {2030, "pal"}, {2031, "trg"}, {2033, "dds"}, {2034, "snd"}, {2036, "ltr"}, {2037, "gff"},
    {2038, "fac"}, {2039, "enc"}, {2040, "con"}, {2041, "dor"}, {2043, "pla"}, {2045, "dft"}, {2046, "gic"},
    {2047, "gui"}, {2048, "css"}, {2049, "ccs"}, {2050, "mer"}, {2052, "dwk"}, {2053, "pwk"}, {2054, "gen"},
    {2056, "jrl"}, {2057, "sav"}, {2058, "way"}, {2059, "4pc"}, {2060, "ssf"}, {2061, "hak"}, {2062, "qdm"},
    {2063, "bik"}, {2064, "min"}, {2065, "ndb"}, {2066, "xwb"}, {2067, "xsb"}, {2068, "bin"}, {3000, "lyt"},
    {3001, "vis"}, {3002, "rim"}, {3004, "lip"}, {3005, "xmv"}, {3006, "wma"}, {3007, "cwd"}, {3008, "pro"},
    {3009, "aoe"}, {3010, "mat"}, {3011, "mab"}, {3012, "qst"}, {3013, "sto"}, {3014, "apl"}, {3015, "hex"},
    {3016, "mdx"}, {3017, "txb"}, {3018, "tpc"}, {3019, "cam"}, {3020, "spt"}, {3021, "sty"}, {3022, "fsm"},
    {3023, "art"}, {3024, "amp"}, {3025, "cwa"}, {3026, "xls"}, {3027, "spf"}, {3028, "bip"}, {3029, "abc"},
    {3030, "sbm"}, {3031, "ttc"}, {3032, "sac"}};

// Must stay out of the table, as the constructor takes it for a failed search.
constexpr uint16_t NoType = 0xFFFF;

} // namespace

uint16_t ResourceType(std::string_view extension) {
    const std::string lower = LowerCase(extension);
    for (const auto& entry : Types)
        if (lower == entry.extension)
            return entry.type;
    return NoType;
}

std::string ResourceExtension(uint16_t type) {
    const auto* entry = std::ranges::find(Types, type, &TypeName::type);
    // An unknown type gives an empty text, not an exception.
    return entry == std::end(Types) ? "" : std::string(entry->extension);
}

// The name ends at the first dot: "hero01.tga" gives "hero01" and type 3, while "a.b.tga" gives
// the extension "b.tga", which is refused.
Resource::Resource(std::string_view fileName, Bytes data)
    : name(fileName.substr(0, fileName.find('.')))
    , type(NoType)
    , data(std::move(data)) {
    // Without a dot the name is the whole file name, so the type stays NoType and the test below
    // throws.
    if (name.size() < fileName.size())
        type = ResourceType(fileName.substr(name.size() + 1));
    if (type == NoType)
        throw std::invalid_argument("\"" + std::string(fileName) +
                                    "\" has no known ending: kit/baker/Compilers.cpp lists those of sources");
}

} // namespace kit
