/*
 * Plays one spoken line at a time and works out how long it should stay. Say stops the line
 * before, lets Play find a recording, and takes the longer of its length and the reading time.
 * SayInPassing goes through Say unless the hero's own talk is being heard, and then fills the
 * floating box. All of them share the one Voice, whose speaker and ofTalk describe the line that
 * was last given to Play.
 */
#include "game/conversation/Speech.h"

#include "game/Game.h"
#include "game/ai/CGameObject_AI.h"
#include "game/app/CGameOptions.h"
#include "game/app/CWorldTimer.h"
#include "game/creatures/CCreature.h"
#include "game/hud/CManagerVorlings.h"
#include "game/hud/overlays/CPanelFloatingText.h"
#include "game/world/aspects/CGameObject_SoundSource.h"
#include "sound/CExoSound.h"

#include <algorithm>

namespace {

// The cue and the bank may outlive the sound engine.
struct Voice {
    CSoundCue cue;
    SafePointer<CVOSoundBank> bank;
    CObjectId speaker;
    bool ofTalk = false;
};

Voice& TheVoice() {
    static Voice voice;
    return voice;
}

// A text of 100 characters gets 6 seconds. One of 20 would get 1.2 and is raised to 2. An empty
// text gets 0, by which SayInPassing can tell that there is nothing to show.
float ReadingSeconds(const CExoString& text) {
    constexpr float Shortest = 2;
    constexpr float PerCharacter = 0.06f;
    // In UTF-8, each byte of a character but its first begins with the bits 10.
    const auto characters = std::ranges::count_if(std::string_view(text.CStr()),
                                                  [](char byte) { return (byte & 0xC0) != 0x80; });
    return text.IsEmpty() ? 0 : std::max(Shortest, PerCharacter * static_cast<float>(characters));
}

// Gives the recording's seconds, or 0 when there is none.
float Play(const Speech::Line& line) {
    constexpr int CryPriority = 10;
    // A voice named by the line goes before the recording that belongs to its text.
    const CExoString name = line.voice.IsEmpty() ? line.text.GetSound(line.gender) : line.voice;
    if (name.IsEmpty() || !SoundIsOn())
        return 0;
    Voice& voice = TheVoice();
    CGameObject* speaker = FindObject(line.speaker);
    voice.speaker = voice.cue.m_oidSpeaker = line.speaker;
    voice.ofTalk = line.ofTalk;
    voice.cue.m_sLineName = CExoString(line.dialogue.GetResRefStr()) + name;
    voice.cue.m_bNoVariant = line.alien;
    // Looks in the dialogue's bank first, then among the cues, and last in the speaker's sound
    // set. The sound set is given just the name and not the shared cue, so what it plays can't be
    // measured or stopped through that cue.
    if (Speech::Prepare(line.dialogue))
        g_pExoSound->PlayVOCue(voice.bank, &voice.cue, name);
    else if (g_pExoSound->GetSoundCueBank(name))
        g_pExoSound->Play2DCue(&voice.cue, name);
    else if (speaker && speaker->GetCGameObject_SoundSource())
        speaker->GetCGameObject_SoundSource()->PlaySoundSet(name, true, CryPriority);
    const _PCSoundCue* sounding = voice.cue.GetSounding();
    return sounding ? SOUNDAPI_GetSeconds(sounding->handle) : 0;
}

} // namespace

bool Speech::Prepare(const CResRef& dialogue) {
    if (!SoundIsOn() || !dialogue.IsValid())
        return false;
    CVOSoundBank* wanted = nullptr;
    CVOSoundBank* last = TheVoice().bank;
    // The new bank is taken before the last one is let go, so a bank that is wanted twice in a row
    // is held throughout. If there is none, `wanted` stays null and the last bank is let go all
    // the same.
    g_pExoSound->AcquireVOSoundBank(dialogue.GetResRefStr(), &wanted);
    g_pExoSound->UnacquireVOSoundBank(&last);
    TheVoice().bank = wanted;
    return wanted != nullptr;
}

Speech::Delivery Speech::Say(const Line& line) {
    // Has to come before Play, which overwrites the speaker whose lips Stop must still find.
    Stop();
    const float spoken = Play(line);
    return {std::max(spoken, ReadingSeconds(line.text.GetString(line.gender))), spoken > 0};
}

float Speech::SayInPassing(const Line& line, CObjectId listener, bool show) {
    // While the hero's talk is heard, the line gets its reading time and counts as unvoiced, so
    // the box below is visible whatever `show` says.
    const Delivery delivery =
        IsTalkHeard() ? Delivery{ReadingSeconds(line.text.GetString(line.gender)), false} : Say(line);
    if (delivery.seconds <= 0)
        return 0;
    if (CGameObject_AI* ai = FindAI(line.speaker))
        ai->m_nFloatingTextEnd = WorldTimer().GetSnapshotTime() + ToMicroseconds(delivery.seconds);
    if (auto* box = Gui().Open<CPanelFloatingText>()) {
        // The box gets its text and its timer even when it isn't visible.
        box->SetVisible(show || !delivery.voiced || Options().m_eSubtitles < SubtitleMode::NoFloatingSpeech);
        box->SetText(line.speaker, line.text, listener, line.gender, true);
        box->m_fSelfDestroyTimer = delivery.seconds;
    }
    return delivery.seconds;
}

void Speech::Stop() {
    Voice& voice = TheVoice();
    // The lips are stopped while the cue still plays, since after the cue's Stop this test could
    // no longer tell. The speaker may be gone from the world by then, hence the test for null.
    if (CCreature* speaker = voice.cue.IsPlaying() ? FindCreature(voice.speaker) : nullptr)
        speaker->StopLipSync();
    voice.cue.Stop(1);
}

bool Speech::IsTalkHeard() {
    // ofTalk keeps its value after a line has ended, so it counts only together with a cue that is
    // playing.
    return TheVoice().ofTalk && TheVoice().cue.IsPlaying();
}
