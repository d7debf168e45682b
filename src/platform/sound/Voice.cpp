#define AL_ALEXT_PROTOTYPES
#include "platform/sound/Voice.h"

#include "platform/sound/Mixer.h"
#include "platform/sound/SoundStream.h"

#include <AL/al.h>
#include <AL/alext.h>
#include <AL/efx.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numeric>

namespace PLX::Sound {
namespace {

constexpr int BuffersASecond = 10;

// The places of a source's two sends.
enum : ALint { EchoSend, AheadSend };

ALint GetSourceInteger(ALuint source, ALenum name) {
    ALint value = 0;
    alGetSourcei(source, name, &value);
    return value;
}

// Sources keep a copy of the filter that they are given.
template <class Attach>
void WithFilter(float gain, Attach attach) {
    ALuint filter = 0;
    alGenFilters(1, &filter);
    alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_LOWPASS);
    alFilterf(filter, AL_LOWPASS_GAIN, std::clamp(gain, 0.0f, 1.0f));
    attach(static_cast<ALint>(filter));
    alDeleteFilters(1, &filter);
}

// OpenAL brings both channels of a stereo sound to the place from which it is heard. Newer versions add them
// there, which makes it twice as loud.
bool DoesStereoAddUp() {
    int major = 0, minor = 0;
    std::sscanf(alGetString(AL_VERSION), "%*s ALSOFT %d.%d", &major, &minor);
    return std::pair(major, minor) >= std::pair(1, 22);
}

} // namespace

Voice::Voice() {
    auto& mixer = Mixer::Get(); // OpenAL works from here on.
    alGenSources(1, &m_source);
    alGenBuffers(BufferCount, m_buffers.data());
    m_free.assign(m_buffers.begin(), m_buffers.end());
    SetPan(0);
    mixer.Add(*this);
}

Voice::~Voice() {
    Mixer::Get().Remove(*this);
    Stop();
    alDeleteSources(1, &m_source);
    alDeleteBuffers(BufferCount, m_buffers.data());
}

void Voice::Play(std::unique_ptr<SoundStream> sound, bool loop, double delaySeconds) {
    std::lock_guard lock(m_lock);
    Clear();
    m_sound = std::move(sound);
    m_played = 0;
    if (!m_sound)
        return;
    m_rate = m_sound->Rate();
    m_loop = loop;
    m_atEnd = false;
    if (delaySeconds > 0)
        QueueSilence(delaySeconds);
    Fill(2); // The mixer's thread adds the rest.
    m_state = State::Playing;
    alSourcePlay(m_source);
}

void Voice::Pause(bool pause) {
    std::lock_guard lock(m_lock);
    if (m_state == State::Done)
        return;
    m_state = pause ? State::Paused : State::Playing;
    if (pause)
        alSourcePause(m_source);
    else if (GetSourceInteger(m_source, AL_SOURCE_STATE) == AL_PAUSED)
        alSourcePlay(m_source); // A source that is playing would restart its queue.
}

void Voice::Stop() {
    std::lock_guard lock(m_lock);
    Clear();
}

void Voice::Clear() {
    const int64_t played = CountPlayed();
    m_state = State::Done;
    alSourceStop(m_source);
    TakeBack();
    m_played = played;
    m_sound.reset();
}

Voice::State Voice::GetState() const {
    std::lock_guard lock(m_lock);
    return m_state;
}

double Voice::GetPlayedSeconds() const {
    std::lock_guard lock(m_lock);
    return static_cast<double>(CountPlayed()) / m_rate;
}

int64_t Voice::CountPlayed() const {
    const int64_t inQueue = HasRunDry() ? std::accumulate(m_queued.begin(), m_queued.end(), int64_t{0})
                                        : GetSourceInteger(m_source, AL_SAMPLE_OFFSET);
    return m_played + inQueue;
}

void Voice::OnEnd(std::function<void()> notice) {
    std::lock_guard lock(m_lock);
    m_notice = std::move(notice);
}

// The source has played everything that was queued, and waits.
bool Voice::HasRunDry() const {
    return GetSourceInteger(m_source, AL_SOURCE_STATE) == AL_STOPPED;
}

void Voice::Supply() {
    if (m_state == State::Done)
        return;
    const bool stopped = HasRunDry();
    TakeBack();
    Fill(BufferCount);
    if (m_queued.empty()) {
        m_state = State::Done;
        m_sound.reset();
        if (m_notice)
            m_notice();
    } else if (stopped && m_state == State::Playing) {
        alSourcePlay(m_source);
    }
}

void Voice::TakeBack() {
    for (ALint count = GetSourceInteger(m_source, AL_BUFFERS_PROCESSED); count > 0; --count) {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(m_source, 1, &buffer);
        m_free.push_back(buffer);
        m_played += m_queued.front();
        m_queued.pop_front();
    }
}

void Voice::Fill(int most) {
    for (; most > 0 && !m_free.empty() && !m_atEnd; --most) {
        m_samples.resize(static_cast<size_t>(m_rate / BuffersASecond + 1) * m_sound->Channels());
        const std::span samples(m_samples.data(), ReadLooping(m_samples));
        if (m_sound->Channels() == 2 && (m_inRoom || m_pan != 0) && DoesStereoAddUp())
            std::ranges::for_each(samples, [](int16_t& sample) { sample /= 2; });
        if (!samples.empty())
            Queue(samples);
    }
}

size_t Voice::ReadLooping(std::span<int16_t> samples) {
    size_t count = m_sound->Read(samples);
    while (count < samples.size()) {
        const size_t more = m_loop && m_sound->Rewind() ? m_sound->Read(samples.subspan(count)) : 0;
        m_atEnd = more == 0;
        if (m_atEnd)
            break;
        count += more;
    }
    return count;
}

void Voice::Queue(std::span<const int16_t> samples) {
    const ALuint buffer = m_free.back();
    m_free.pop_back();
    const bool stereo = m_sound->Channels() == 2;
    alBufferData(buffer, stereo ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                 static_cast<ALsizei>(samples.size_bytes()), m_rate);
    alSourceQueueBuffers(m_source, 1, &buffer);
    m_queued.push_back(static_cast<int>(samples.size()) / m_sound->Channels());
}

void Voice::QueueSilence(double seconds) {
    const auto frames = static_cast<int64_t>(seconds * m_rate);
    Queue(std::vector<int16_t>(frames * m_sound->Channels()));
    m_played = -frames;
}

void Voice::SetGain(float gain) {
    alSourcef(m_source, AL_GAIN, std::max(gain, 0.0f));
}

void Voice::SetPitch(float factor) {
    alSourcef(m_source, AL_PITCH, std::max(factor, 0.01f));
}

void Voice::SetInRoom(bool inRoom) {
    if (m_inRoom.exchange(inRoom) != inRoom)
        ShareDirectSound();
}

// OpenAL lets what stands beside the listener reach one ear alone, which nothing does in the world, and which hurts with
// headphones. With this share heard from ahead, the two differ by 12 dB at most.
void Voice::ShareDirectSound() {
    constexpr float ShareFromAhead = 0.37f;
    const auto slot = static_cast<ALint>(m_inRoom ? Mixer::Get().GetAheadSlot() : AL_EFFECTSLOT_NULL);
    const float ahead = slot != AL_EFFECTSLOT_NULL ? ShareFromAhead : 0;
    WithFilter(m_direct * (1 - ahead), [&](ALint filter) { alSourcei(m_source, AL_DIRECT_FILTER, filter); });
    WithFilter(m_direct * ahead, [&](ALint filter) {
        alSource3i(m_source, AL_AUXILIARY_SEND_FILTER, slot, AheadSend, filter);
    });
}

// Panning is done with a listener-relative position on an arc in front. Stereo sounds keep their two channels
// while they are centred.
void Voice::SetPan(float pan) {
    m_pan = std::clamp(pan, -1.0f, 1.0f);
    SetInRoom(false);
    alSourcei(m_source, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcei(m_source, AL_SOURCE_SPATIALIZE_SOFT, m_pan == 0 ? AL_AUTO_SOFT : AL_TRUE);
    alSource3f(m_source, AL_POSITION, m_pan, 0, -std::sqrt(1 - m_pan * m_pan));
    FadeWithDistance(0);
}

void Voice::SetPosition(Point position) {
    SetInRoom(true);
    alSourcei(m_source, AL_SOURCE_RELATIVE, AL_FALSE);
    alSourcei(m_source, AL_SOURCE_SPATIALIZE_SOFT, AL_TRUE);
    alSource3f(m_source, AL_POSITION, position.x, position.y, position.z);
    FadeWithDistance(m_rolloff);
}

void Voice::SetRolloff(float rolloff) {
    m_rolloff = rolloff;
    if (m_inRoom)
        FadeWithDistance(rolloff);
}

// The second factor is that of what is sent to effects. Newer versions of OpenAL don't use the first for that.
void Voice::FadeWithDistance(float rolloff) {
    alSourcef(m_source, AL_ROLLOFF_FACTOR, rolloff);
    alSourcef(m_source, AL_ROOM_ROLLOFF_FACTOR, rolloff);
}

void Voice::SetDistances(float nearest, float farthest) {
    alSourcef(m_source, AL_REFERENCE_DISTANCE, std::max(nearest, 0.0f));
    alSourcef(m_source, AL_MAX_DISTANCE, std::max(farthest, nearest));
}

void Voice::SetEcho(float direct, float echo) {
    m_direct = direct;
    ShareDirectSound();
    const auto slot = static_cast<ALint>(echo > 0 ? Mixer::Get().GetReverbSlot() : AL_EFFECTSLOT_NULL);
    WithFilter(echo,
               [&](ALint filter) { alSource3i(m_source, AL_AUXILIARY_SEND_FILTER, slot, EchoSend, filter); });
}

} // namespace PLX::Sound
