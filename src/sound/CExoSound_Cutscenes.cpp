// A cut-scene's audio is one long cue. A clock beside it starts the lip movement of each line at its time.

#include "core/formats/CLIP.h"
#include "core/formats/CResGFF.h"
#include "core/resources/CExoResMan.h"
#include "engine/FrameGlobals.h"
#include "sound/CExoSound.h"

namespace {

// Nothing when there is no such list.
std::optional<std::vector<CResStruct>> ReadList(const CResGFF& gff, const CResStruct& owner, GffLabel label) {
    CResList list;
    if (!gff.GetList(&list, &owner, label))
        return std::nullopt;
    std::vector<CResStruct> elements;
    for (uint32_t index = 0, count = gff.GetListCount(&list); index < count; ++index)
        if (CResStruct element; gff.GetListElement(&element, &list, index))
            elements.push_back(element);
    return elements;
}

// Gives an empty name when the field is missing. found receives the call's report, and nobody
// reads it.
CExoString ReadName(const CResGFF& gff, const CResStruct& owner) {
    int found = 0;
    return gff.ReadFieldCExoString(&owner, "Name", found, {});
}

// Looks through the top-level "Areas" list for the first element with the area's name and gives
// that element's "Cutscenes" list. Nothing comes back if any step of that way is missing. A second
// area of the same name is never reached.
std::optional<std::vector<CResStruct>> ReadCutscenesOf(const CResGFF& gff, const CExoString& area) {
    CResStruct top;
    const auto areas = gff.GetTopLevelStruct(&top) ? ReadList(gff, top, "Areas") : std::nullopt;
    if (areas)
        for (const CResStruct& element : *areas)
            if (ReadName(gff, element) == area)
                return ReadList(gff, element, "Cutscenes");
    return std::nullopt;
}

// Either form is enough, binary or text. LoadLip relies on this to choose a name before it chooses
// a form.
bool LipExists(const CExoString& name) {
    const CResRef resource(name);
    return g_pExoResMan->Exists(resource, RESTYPE_BIP) || g_pExoResMan->Exists(resource, RESTYPE_LIP);
}

template <class Form>
std::unique_ptr<Form> LoadForm(const CExoString& name) {
    auto data = std::make_unique<Form>();
    return data->LoadLip(name) ? std::move(data) : nullptr;
}

} // namespace

void CExoSound::LoadCutsceneLipList(const CExoString& area) {
    const CResRef list("cutscenelips");
    if (!g_pExoResMan->Exists(list, RESTYPE_GFF))
        return;
    const CResGFF gff(RESTYPE_GFF, "GFF ", list);
    const auto cutscenes = ReadCutscenesOf(gff, area);
    if (!cutscenes)
        return;
    // m_pCutscene points into m_cutscenes, so it has to be dropped before the vector is emptied.
    // The returns above leave both as they were.
    m_pCutscene = nullptr;
    m_cutscenes.clear();
    for (const CResStruct& element : *cutscenes) {
        // The reference holds only until the next emplace_back, which may move the elements.
        Cutscene& cutscene = m_cutscenes.emplace_back();
        cutscene.name = ReadName(gff, element);
        const auto lines = ReadList(gff, element, "Lips");
        if (!lines)
            return;
        int found = 0;
        for (const CResStruct& line : *lines)
            cutscene.lines.push_back({.id = gff.ReadFieldDWORD(&line, "Lip", found, 0),
                                      .speakerTag = gff.ReadFieldCExoString(&line, "Speaker Tag", found, {}),
                                      .alien = gff.ReadFieldBYTE(&line, "Alien", found, 0) == 1,
                                      .startTime = gff.ReadFieldFLOAT(&line, "Time", found, 0)});
    }
}

void CExoSound::PlayCutsceneAudio(const CExoString& cutscene) {
    m_cutsceneCue.Stop(1);
    m_lipClock.reset();
    const auto listed = std::ranges::find(m_cutscenes, cutscene, &Cutscene::name);
    // The pointer stays good only while m_cutscenes isn't changed. An unlisted cut-scene still
    // plays below, but without lines.
    m_pCutscene = listed == m_cutscenes.end() ? nullptr : &*listed;
    if (m_pCutscene) {
        // The lips are loaded anew for each playing, because GetCutsceneLip moves them out of the
        // lines.
        for (CutsceneLine& line : m_pCutscene->lines) {
            CExoString name;
            name.Format("%06u", line.id);
            LoadLip(name, line.alien, &line.lip);
        }
    }
    Play2DCue(&m_cutsceneCue, cutscene, AnyVariation, 0, 1);
    // The cut-scene must not wait for audio that will never come.
    if (!m_cutsceneCue.IsPlaying())
        g_soundHooks.cutsceneSoundReady();
}

LipData CExoSound::GetCutsceneLip(uint32_t index, CExoString* speakerTag) {
    if (!m_pCutscene || index >= m_pCutscene->lines.size())
        return {};
    *speakerTag = m_pCutscene->lines[index].speakerTag;
    // The lip is handed over, not copied, so it can be fetched once per playing. The speaker's tag
    // stays behind.
    return std::move(m_pCutscene->lines[index].lip);
}

// Tries the name with "f" added first, but only for a non-alien line, a player gender other than 0
// and a resource that exists. The binary form is preferred. The text form is read when there is no
// binary one or when it fails to load. The lip is emptied at the start, so a failure leaves
// nothing of an earlier line in it.
int CExoSound::LoadLip(const CExoString& name, int alien, LipData* lip) {
    *lip = {};
    const CExoString variant = name + "f";
    const bool female = !alien && g_soundHooks.playerGender() != 0 && LipExists(variant);
    const CExoString& chosen = female ? variant : name;
    if (!LipExists(chosen))
        return 0;
    if (g_pExoResMan->Exists(CResRef(chosen), RESTYPE_BIP))
        lip->binary = LoadForm<CBIP>(chosen);
    if (!lip->binary)
        lip->text = LoadForm<CLIP>(chosen);
    return static_cast<bool>(*lip);
}

void CExoSound::Handle2DCueStart(CSoundCue& cue) {
    // The first start of a cut-scene cue only sets the clock going and reports that the sound is
    // ready. No lip moves until StepLipClock reaches the first line's time.
    if (cue.m_bCutscene && cue.m_nCutsceneLine == CSoundCue::BeforeFirstLine) {
        cue.m_nCutsceneLine = 0;
        m_lipClock = 0;
        g_soundHooks.cutsceneSoundReady();
        return;
    }
    if (cue.m_bCutscene)
        cue.GetNextCutsceneLip();
    cue.StartLipSync();
}

// Adds the frame's time to the clock and starts at most one line per call. With a start time of
// 2.5, the line begins on the first step that brings the clock to 2.5 or more. An unset clock
// means that no cut-scene is being timed.
void CExoSound::StepLipClock() {
    if (!m_lipClock)
        return;
    *m_lipClock += DeltaT;
    const size_t next = m_cutsceneCue.m_nCutsceneLine;
    if (!m_pCutscene || next >= m_pCutscene->lines.size()) {
        // With no line left the clock is switched off, while the cue itself plays on.
        m_lipClock.reset();
    } else if (*m_lipClock >= m_pCutscene->lines[next].startTime) {
        m_cutsceneCue.GetNextCutsceneLip();
        m_cutsceneCue.StartLipSync();
    }
}
