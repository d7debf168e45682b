/*
 * Brings sounds from files or memory into the one form that voices play, interleaved 16-bit
 * samples. For track 0 the Vorbis reader gets the first try; otherwise FFmpeg decodes frame by
 * frame, and each frame is converted to the rate and channels settled at opening. Read then hands
 * the converted samples out in whatever portions are asked for. DecodeSound takes the same way but
 * reads to the end at once, and its result can be shared by many streams, each with a position of
 * its own.
 */
#include "platform/sound/SoundStream.h"

#include "platform/sound/MediaTrack.h"
#include "platform/sound/VorbisStream.h"

#include <algorithm>

extern "C" {
#include <libavutil/channel_layout.h>
#include <libswresample/swresample.h>
}

namespace PLX::Sound {
namespace {

class DecodedStream : public SoundStream {
public:
    static std::unique_ptr<SoundStream> Open(FILE* file, int track) {
        auto media = MediaTrack::Open(file, AVMEDIA_TYPE_AUDIO, track);
        // Voices divide by the rate and the channel count, so neither may be 0.
        if (!media || media->Codec().sample_rate <= 0 || media->Codec().ch_layout.nb_channels <= 0)
            return nullptr;
        return std::make_unique<DecodedStream>(std::move(media));
    }

    explicit DecodedStream(std::unique_ptr<MediaTrack> track)
        : m_track(std::move(track))
        , m_rate(m_track->Codec().sample_rate)
        , m_channels(std::min(m_track->Codec().ch_layout.nb_channels, 2)) {}

    int Channels() const override { return m_channels; }
    int Rate() const override { return m_rate; }
    double Seconds() const override { return m_track->Seconds(); }

    // What a frame has left over waits for the next call. With mono frames of 1152 samples, a
    // request for 4411 takes three whole ones and 955 of the fourth; 197 stay behind.
    size_t Read(std::span<int16_t> samples) override {
        size_t written = 0;
        while (written < samples.size() && (m_next < m_decoded.size() || DecodeMore())) {
            const size_t count = std::min(samples.size() - written, m_decoded.size() - m_next);
            std::copy_n(&m_decoded[m_next], count, &samples[written]);
            written += count;
            m_next += count;
        }
        return written;
    }

    bool Rewind() override {
        m_decoded.clear();
        m_next = 0;
        return m_track->Rewind();
    }

private:
    // Replaces m_decoded by samples that weren't read yet. False at the end.
    bool DecodeMore() {
        m_next = 0;
        m_decoded.clear();
        // A frame may give no samples, when it can't be converted or the resampler holds them
        // back. Going on to the next matters, since a short read is taken for the end of the
        // sound.
        while (m_decoded.empty()) {
            const AVFrame* frame = m_track->Next();
            if (!frame)
                return false;
            if (PrepareConversion(*frame))
                Convert(*frame);
        }
        return true;
    }

    // A file may change its format on the way.
    bool PrepareConversion(const AVFrame& frame) {
        // The converter is kept between frames because a resampler carries samples over from one
        // to the next.
        if (m_converter && frame.format == m_format && frame.sample_rate == m_frameRate &&
            frame.ch_layout.nb_channels == m_frameChannels)
            return true;
        AVChannelLayout from = {};
        // Some files tell only how many channels there are. Mixing down needs their places too, so
        // the usual layout for that number is assumed.
        if (frame.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
            av_channel_layout_default(&from, frame.ch_layout.nb_channels);
        else
            av_channel_layout_copy(&from, &frame.ch_layout);
        AVChannelLayout to = {};
        av_channel_layout_default(&to, m_channels);
        SwrContext* converter = nullptr;
        swr_alloc_set_opts2(&converter, &to, AV_SAMPLE_FMT_S16, m_rate, &from,
                            static_cast<AVSampleFormat>(frame.format), frame.sample_rate, 0, nullptr);
        av_channel_layout_uninit(&from);
        // Owned before it is initialised, so that a failure below frees it.
        m_converter.reset(converter);
        if (!converter || swr_init(converter) < 0) {
            m_converter.reset();
            return false;
        }
        // Noted only after success; after a failure there is no converter, and the next frame
        // tries anew.
        m_format = frame.format;
        m_frameRate = frame.sample_rate;
        m_frameChannels = frame.ch_layout.nb_channels;
        return true;
    }

    void Convert(const AVFrame& frame) {
        // An upper bound that includes what the resampler still holds. The buffer is cut to the
        // true count afterwards; an error counts as 0 samples. Both numbers are for one channel.
        const int room = swr_get_out_samples(m_converter.get(), frame.nb_samples);
        m_decoded.resize(static_cast<size_t>(std::max(room, 0)) * m_channels);
        auto* out = reinterpret_cast<uint8_t*>(m_decoded.data());
        const int count = swr_convert(m_converter.get(), &out, room,
                                      const_cast<const uint8_t**>(frame.extended_data), frame.nb_samples);
        m_decoded.resize(static_cast<size_t>(std::max(count, 0)) * m_channels);
    }

    // Declared ahead of the rate and the channels, which are initialised from it.
    std::unique_ptr<MediaTrack> m_track;
    int m_rate;
    int m_channels;
    std::unique_ptr<SwrContext, FreeWith<swr_free>> m_converter;
    int m_format = AV_SAMPLE_FMT_NONE; // of the frames that the converter takes
    int m_frameRate = 0;
    int m_frameChannels = 0;
    std::vector<int16_t> m_decoded;
    size_t m_next = 0;
};

class DataStream : public SoundStream {
public:
    explicit DataStream(std::shared_ptr<const SoundData> data)
        : m_data(std::move(data)) {}

    int Channels() const override { return m_data->channels; }
    int Rate() const override { return m_data->rate; }
    double Seconds() const override {
        return static_cast<double>(m_data->samples.size()) / m_data->channels / m_data->rate;
    }

    size_t Read(std::span<int16_t> samples) override {
        // m_next never passes the end, so the subtraction can't wrap; at the end the count is 0.
        const size_t count = std::min(samples.size(), m_data->samples.size() - m_next);
        std::copy_n(m_data->samples.begin() + m_next, count, samples.begin());
        m_next += count;
        return count;
    }

    bool Rewind() override {
        m_next = 0;
        return true;
    }

private:
    // Shared, so the samples last as long as a stream plays them, without a copy for each voice.
    std::shared_ptr<const SoundData> m_data;
    size_t m_next = 0;
};

// Takes the file over.
std::unique_ptr<SoundStream> OpenStream(FILE* file, int track) {
    // A file that the Vorbis reader turns down has to stay open, since the same handle goes on to
    // FFmpeg.
    auto vorbis = file && track == 0 ? OpenVorbisStream(file) : nullptr;
    return vorbis ? std::move(vorbis) : DecodedStream::Open(file, track);
}

} // namespace

std::unique_ptr<SoundStream> OpenSoundFile(const char* path, int track) {
    return OpenStream(fopen(path, "rb"), track);
}

std::unique_ptr<SoundStream> OpenSoundData(std::shared_ptr<const SoundData> data) {
    return std::make_unique<DataStream>(std::move(data));
}

std::optional<SoundData> DecodeSound(std::span<const std::byte> file) {
    auto* bytes = const_cast<std::byte*>(file.data()); // Opened for reading alone.
    const auto stream = OpenStream(fmemopen(bytes, file.size(), "rb"), 0);
    if (!stream)
        return std::nullopt;
    SoundData sound{stream->Channels(), stream->Rate(), {}};
    constexpr size_t FramesAtOnce = 65536;
    size_t size = 0;
    do {
        sound.samples.resize(size + FramesAtOnce * sound.channels);
        // A round that fills the buffer may have more to come. Of 100000 mono samples the first
        // reads 65536 and the second 34464 out of 65536 places, which ends the loop; the unused
        // places are then cut off.
        size += stream->Read(std::span(sound.samples).subspan(size));
    } while (size == sound.samples.size());
    sound.samples.resize(size);
    sound.samples.shrink_to_fit();
    return sound;
}

} // namespace PLX::Sound
