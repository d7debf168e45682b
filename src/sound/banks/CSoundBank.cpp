/*
 * Builds a bank's categories, sounds and cues from its description, takes them down again, and
 * keeps the volumes of what plays. Activate first shuts the bank down, then reads the three parts
 * in the order of the text, and undoes everything if the text proves damaged. Cue templates point
 * to sounds in m_sounds, and sounds hold an index into m_categories, so ShutDown stops the cues
 * and clears their pointers before it empties those lists.
 */
#include "sound/banks/CSoundBank.h"

#include "core/base/Log.h"
#include "sound/CExoSound.h"
#include "sound/banks/BankText.h"

CSoundBank::CSoundBank(CWaveBank& waveBank, int32_t cueSheetIndex)
    : m_waveBank(waveBank)
    , m_nCueSheetIndex(cueSheetIndex) {}

CSoundBank::~CSoundBank() {
    ShutDown();
}

const CExoString& CSoundBank::GetName() const {
    return m_waveBank.GetName();
}

int CSoundBank::Activate(const CExoString& folder) {
    if (!SoundIsOn())
        return 0;
    // The old cues must end first, as they point to the sounds that are about to be replaced.
    ShutDown();
    auto text = BankText::Open(BankText::Locate(folder, GetName(), false), "_xsb.txt", folder, GetName());
    if (!text)
        return 0;

    text->NextLine(); // The first line repeats the bank's name.
    ReadCategories(*text);
    ReadSounds(*text, folder[0] == 'v');
    ReadCues(*text);
    if (!text->Ok()) {
        LogLine("CSoundBank::Activate(): the description of the bank '%s' is damaged\n", GetName().CStr());
        ShutDown();
        return 0;
    }
    if (!m_waveBank.GetContents().streamed)
        PreloadWaves();
    m_bActivated = true;
    return 1;
}

int CSoundBank::ActivateSoundAndWaveBanks() {
    if (m_bActivated)
        return 1;
    m_bActivationFlag = 1;
    // The wave bank comes first, so that the waves are there when the description is read.
    if (!g_pExoSound->ActivateWaveBank(GetName(), 1)) {
        LogLine("ActivateSoundAndWaveBanks(): ActivateWaveBank call fails! WAVE(%s)\n", GetName().CStr());
        ShutDown();
        return 0;
    }
    Activate({});
    // The result of Activate isn't used: a missing or damaged description leaves no sounds, and so
    // does one that lists none.
    if (m_sounds.empty()) {
        LogLine("ActivateSoundAndWaveBanks(): ActivateWaveBank call fails! SOUND(%s)\n", GetName().CStr());
        return 0;
    }
    return 1;
}

void CSoundBank::ShutDown() {
    while (!m_playing.empty()) {
        // StopCue keeps an instance that repeats, so without this the list would never become
        // empty.
        m_playing.back()->repeating = false;
        StopCue(m_playing.back().get());
    }
    for (const auto& cue : m_templates) {
        if (!cue)
            continue;
        StopCue(cue.get());
        cue->sound = nullptr;
        cue->entry.variations.clear();
        cue->entry.transitions.clear();
    }
    // Templates of a cue sheet's bank stay for the next activation, without sounds. Other banks
    // drop theirs, before the entries that those templates refer to.
    if (m_nCueSheetIndex == NotInCueSheet) {
        m_templates.clear();
        m_ownEntries.clear();
    }
    m_categories.clear();
    m_sounds.clear();
    m_bActivated = false;
}

void CSoundBank::PreloadWaves() {
    SOUNDAPI_LoadSoundFlags(SoundLoad_Plain);
    for (const _PCSoundSound& sound : m_sounds) {
        for (const _PCSoundWaveRef& reference : sound.waves) {
            _PCWave* wave = reference.Find();
            // Several sounds may share a wave. The first that loads it also decides whether it is
            // a 3D sound, and the rest skip it.
            if (!wave || reference.bank->streamed || wave->handle != InvalidSoundHandle)
                continue;
            wave->handle =
                SOUNDAPI_Load(wave->path.c_str(), sound.positional ? SoundType_Static3D : SoundType_Static);
            if (wave->handle == InvalidSoundHandle)
                CExoSound::SoundLog("SND: CSB::Activate() Load Error %s\n", wave->path.c_str());
        }
    }
}

void CSoundBank::AddCue(CSoundCueBank* entry) {
    // Cue 5 in an empty list makes six slots, of which 0 to 4 stay null. The size_t keeps the sum
    // from wrapping to 0 at the highest index.
    if (entry->cueIndex >= m_templates.size())
        m_templates.resize(entry->cueIndex + size_t{1});
    m_templates[entry->cueIndex] = std::make_unique<_PCSoundCue>(*this, *entry);
}

CSoundCueBank* CSoundBank::GetCue(uint32_t cueIndex) const {
    return cueIndex < m_templates.size() && m_templates[cueIndex] ? &m_templates[cueIndex]->entry : nullptr;
}

std::optional<uint32_t> CSoundBank::FindCue(const CExoString& name) const {
    // The search goes by index, so the lowest one wins if two cues share a name.
    for (const auto& cue : m_templates)
        if (cue && cue->entry.name.CompareNoCase(name))
            return cue->entry.cueIndex;
    return std::nullopt;
}

int CSoundBank::SelectSoundVariation(uint32_t cueIndex, uint32_t variation) {
    CSoundCueBank* entry = GetCue(cueIndex);
    // The variation isn't checked against the entry's list here; ChooseSound does that at the
    // start.
    if (entry)
        entry->selectedVariation = variation;
    return entry != nullptr;
}

int CSoundBank::RegisterCutsceneNotification(uint32_t) const {
    return SoundIsOn();
}

void CSoundBank::SetGroupLevel(VolumeGroup group, float level) {
    for (_PCSoundCategory& category : m_categories) {
        if (category.group != group)
            continue;
        category.attenuation = AttenuationOf(level);
        // Of these two groups only the first category follows a change.
        if (group == VolumeGroup::Dialog || group == VolumeGroup::Slider)
            return;
    }
}

void CSoundBank::RefreshVolumes() {
    for (const auto& instance : m_playing) {
        if (instance->music || !instance->HasHandle())
            continue;
        instance->volume = BaseVolume(*instance);
        instance->SendVolume(instance->volume);
    }
}

Attenuation CSoundBank::BaseVolume(const _PCSoundCue& instance) const {
    const _PCSoundSound& sound = *instance.sound;
    const Attenuation category = m_categories.empty() ? FullVolume : m_categories[sound.category].attenuation;
    const Attenuation volume = std::min(sound.volume + category, FullVolume);
    // The scale works on the linear level, not on the attenuation, hence the way there and back. A
    // sound at -500 in a category at -300 gives -800 before it is scaled, and a scale of 1 or more
    // changes nothing.
    return instance.scale < 1 ? AttenuationOf(LevelOf(volume) * instance.scale) : volume;
}
