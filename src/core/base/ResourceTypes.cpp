/*
 * Translates between resource types and file extensions with one table, searched from the front in
 * both directions. Both searches stop short of the last entry, so a miss leaves the iterator on
 * that entry and it can be read without a check. This holds only while the entry for unknown types
 * stays last.
 */
#include "core/base/CExoBase.h"

#include <algorithm>
#include <array>

// The extensions and numbers of the resource types. The last entry is the result for unknown ones.

namespace {

struct ResourceType {
    RESTYPE id;
    // Kept as a CExoString, so that GetResourceExtension can return a reference and the reverse
    // search can compare without regard to case.
    CExoString extension;
};

// The table is built on the first call, so it is ready even for code that runs while other static
// objects are being set up. It isn't changed afterwards.
const auto& ResourceTypes() {
    // to_array counts the rows itself: a new type needs just a row, anywhere before the last.
    static const std::array types = std::to_array<ResourceType>({
        {RESTYPE_RES, "res"}, {RESTYPE_BMP, "bmp"}, {RESTYPE_MVE, "mve"}, {RESTYPE_TGA, "tga"},
        {RESTYPE_WAV, "wav"}, {RESTYPE_WFX, "wfx"}, {RESTYPE_INI, "ini"}, {RESTYPE_MP3, "mp3"},
        {RESTYPE_MPG, "mpg"}, {RESTYPE_TXT, "txt"}, {RESTYPE_PVD, "pvd"}, {RESTYPE_KEY, "key"},
        {RESTYPE_BIF, "bif"}, {RESTYPE_ERF, "erf"}, {RESTYPE_IDS, "ids"}, {RESTYPE_PLH, "plh"},
        {RESTYPE_TEX, "tex"}, {RESTYPE_MDL, "mdl"}, {RESTYPE_THG, "thg"}, {RESTYPE_FNT, "fnt"},
        {RESTYPE_LUA, "lua"}, {RESTYPE_SLT, "slt"}, {RESTYPE_NSS, "nss"}, {RESTYPE_NCS, "ncs"},
        {RESTYPE_MOD, "mod"}, {RESTYPE_ARE, "are"}, {RESTYPE_SET, "set"}, {RESTYPE_IFO, "ifo"},
        {RESTYPE_WOK, "wok"}, {RESTYPE_2DA, "2da"}, {RESTYPE_TLK, "tlk"}, {RESTYPE_TXI, "txi"},
        {RESTYPE_GIT, "git"}, {RESTYPE_ITM, "itm"}, {RESTYPE_CRE, "cre"}, {RESTYPE_DLG, "dlg"},
        {RESTYPE_PAL, "pal"}, {RESTYPE_TRG, "trg"}, {RESTYPE_DDS, "dds"}, {RESTYPE_SND, "snd"},
        {RESTYPE_LTR, "ltr"}, {RESTYPE_GFF, "gff"}, {RESTYPE_FAC, "fac"}, {RESTYPE_ENC, "enc"},
        {RESTYPE_CON, "con"}, {RESTYPE_DOR, "dor"}, {RESTYPE_PLA, "pla"}, {RESTYPE_DFT, "dft"},
        {RESTYPE_GIC, "gic"}, {RESTYPE_GUI, "gui"}, {RESTYPE_CSS, "css"}, {RESTYPE_CCS, "ccs"},
        {RESTYPE_MER, "mer"}, {RESTYPE_DWK, "dwk"}, {RESTYPE_PWK, "pwk"}, {RESTYPE_GEN, "gen"},
        {RESTYPE_JRL, "jrl"}, {RESTYPE_SAV, "sav"}, {RESTYPE_WAY, "way"}, {RESTYPE_4PC, "4pc"},
        {RESTYPE_SSF, "ssf"}, {RESTYPE_HAK, "hak"}, {RESTYPE_QDM, "qdm"}, {RESTYPE_BIK, "bik"},
        {RESTYPE_MIN, "min"}, {RESTYPE_NDB, "ndb"}, {RESTYPE_XWB, "xwb"}, {RESTYPE_XSB, "xsb"},
        {RESTYPE_BIN, "bin"}, {RESTYPE_LYT, "lyt"}, {RESTYPE_VIS, "vis"}, {RESTYPE_RIM, "rim"},
        {RESTYPE_LIP, "lip"}, {RESTYPE_XMV, "xmv"}, {RESTYPE_WMA, "wma"}, {RESTYPE_CWD, "cwd"},
        {RESTYPE_PRO, "pro"}, {RESTYPE_AOE, "aoe"}, {RESTYPE_MAT, "mat"}, {RESTYPE_MAB, "mab"},
        {RESTYPE_QST, "qst"}, {RESTYPE_STO, "sto"}, {RESTYPE_APL, "apl"}, {RESTYPE_HEX, "hex"},
        {RESTYPE_MDX, "mdx"}, {RESTYPE_TXB, "txb"}, {RESTYPE_TPC, "tpc"}, {RESTYPE_CAM, "cam"},
        {RESTYPE_SPT, "spt"}, {RESTYPE_STY, "sty"}, {RESTYPE_FSM, "fsm"}, {RESTYPE_ART, "art"},
        {RESTYPE_AMP, "amp"}, {RESTYPE_CWA, "cwa"}, {RESTYPE_XLS, "xls"}, {RESTYPE_SPF, "spf"},
        {RESTYPE_BIP, "bip"}, {RESTYPE_ABC, "abc"}, {RESTYPE_SBM, "sbm"}, {RESTYPE_TTC, "ttc"},
        {RESTYPE_SAC, "sac"}, {RESTYPE_NONE, ""},
    });
    return types;
}

} // namespace

const CExoString& CExoBase::GetResourceExtension(RESTYPE type) {
    const auto& types = ResourceTypes();
    // RESTYPE_NONE isn't among the rows compared, but ends at its own row all the same.
    return std::find_if(types.begin(), types.end() - 1, [&](auto& slot) { return slot.id == type; })
        ->extension;
}

RESTYPE CExoBase::GetResTypeFromExtension(const CExoString& extension) {
    const auto& types = ResourceTypes();
    // The extension is compared whole and without a dot: "TGA" gives RESTYPE_TGA, while ".tga"
    // matches no row and gives RESTYPE_NONE.
    return std::find_if(types.begin(), types.end() - 1,
                        [&](auto& slot) { return slot.extension.CompareNoCase(extension); })
        ->id;
}
