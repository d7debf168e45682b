/*
 * Fills a wave bank from its text description and releases the sounds again. Activate drops the
 * earlier waves and makes one path per line, without setting a handle. ShutDown unloads just the
 * waves that have one.
 */
#include "sound/banks/CWaveBank.h"

#include "sound/CExoSound.h"
#include "sound/banks/BankText.h"

// Descriptions name the files that the waves were made from.
static std::string AsOgg(std::string_view file) {
    constexpr std::string_view Extension = "ogg";
    // "rain.wav" becomes "rain.ogg".
    file.remove_suffix(std::min(Extension.size(), file.size()));
    return std::string(file).append(Extension);
}

int CWaveBank::Activate(int streamed, const CExoString& folder) {
    CExoSound::SoundLog("WaveBank - %s%s\n", folder.CStr(), m_sName.CStr());
    // With the sound off, the waves from before stay.
    if (!SoundIsOn())
        return 0;
    ShutDown();
    const std::string path = BankText::Locate(folder, m_sName, streamed);
    auto text = BankText::Open(path, "_xwb.txt", folder, m_sName);
    if (!text)
        return 0;

    text->NextLine();
    text->NextLine();
    m_contents.streamed = streamed;
    m_contents.waves.resize(text->Count());
    // Looks at folder and name together, so "vo" may begin either.
    const bool voiceOver = (folder + m_sName).Left(2) == "vo";
    for (_PCWave& wave : m_contents.waves) {
        BankLine line = text->NextLine();
        line.Skip(1);
        wave.path = path + '\\' + AsOgg(line.Word());
        wave.voiceOver = voiceOver;
    }
    // A text that ends early leaves no half-filled list.
    if (!text->Ok()) {
        ShutDown();
        return 0;
    }
    g_pExoSound->DoXACTWork();
    return 1;
}

void CWaveBank::ShutDown() {
    for (const _PCWave& wave : m_contents.waves)
        if (wave.handle != InvalidSoundHandle)
            SOUNDAPI_Unload(wave.handle);
    m_contents.waves.clear();
}
