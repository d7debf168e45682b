/*
 * Decodes an Ogg Vorbis file into 16-bit samples with vorbisfile, which reads through the
 * callbacks below. OpenVorbisStream hands out a stream only once Open has accepted the file. Read
 * and Rewind share the position kept in m_vorbis, so each Read goes on where the one before it
 * stopped.
 */
#include "platform/sound/VorbisStream.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>

namespace PLX::Sound {
namespace {

// The library's own calls would bypass our file layer, and so miss files in archives.
constexpr ov_callbacks FileFunctions = {
    [](void* buffer, size_t size, size_t count, void* file) {
        return fread(buffer, size, count, static_cast<FILE*>(file));
    },
    [](void* file, ogg_int64_t offset, int whence) {
        return fseeko(static_cast<FILE*>(file), offset, whence);
    },
    nullptr,
    [](void* file) { return ftell(static_cast<FILE*>(file)); },
};

class VorbisStream : public SoundStream {
public:
    VorbisStream() = default;
    VorbisStream(const VorbisStream&) = delete;
    VorbisStream& operator=(const VorbisStream&) = delete;

    ~VorbisStream() override {
        // The decoder is cleared while the file is still open. Its close callback is null, so
        // closing is left to the next lines.
        ov_clear(&m_vorbis);
        if (m_file)
            fclose(m_file);
    }

    bool Open(FILE* file) {
        if (ov_open_callbacks(file, &m_vorbis, nullptr, 0, FileFunctions) != 0)
            return false;
        const vorbis_info& format = *ov_info(&m_vorbis, 0);
        m_channels = format.channels;
        m_rate = static_cast<int>(format.rate);
        // One format is reported for the whole sound, so chained streams, which may change it
        // midway, are refused. m_file is still null here, and the destructor then leaves the file
        // to the caller.
        if (ov_streams(&m_vorbis) != 1 || m_channels > 2 || m_rate <= 0)
            return false;
        m_file = file;
        return true;
    }

    int Channels() const override { return m_channels; }
    int Rate() const override { return m_rate; }
    // ov_time_total gives a negative code when it can't tell the length, which becomes 0 here.
    double Seconds() const override {
        return std::max(ov_time_total(const_cast<OggVorbis_File*>(&m_vorbis), -1), 0.0);
    }

    size_t Read(std::span<int16_t> samples) override {
        constexpr int LittleEndian = 0, Signed = 1;
        constexpr size_t MostAtOnce = 8192;
        size_t written = 0;
        // Stops when less than one sample per channel fits: a stereo span of 5 gets at most 4.
        while (samples.size() - written >= static_cast<size_t>(m_channels)) {
            const size_t room = std::min(samples.size() - written, MostAtOnce) * sizeof(int16_t);
            const long bytes =
                ov_read(&m_vorbis, reinterpret_cast<char*>(&samples[written]), static_cast<int>(room),
                        LittleEndian, sizeof(int16_t), Signed, nullptr);
            if (bytes > 0)
                written += bytes / sizeof(int16_t);
            else if (bytes != OV_HOLE) // The sound goes on after a damaged page.
                break;
        }
        return written;
    }

    bool Rewind() override { return ov_pcm_seek(&m_vorbis, 0) == 0; }

private:
    OggVorbis_File m_vorbis{};
    FILE* m_file = nullptr;
    int m_channels = 0;
    int m_rate = 0;
};

} // namespace

std::unique_ptr<SoundStream> OpenVorbisStream(FILE* file) {
    auto stream = std::make_unique<VorbisStream>();
    if (stream->Open(file))
        return stream;
    rewind(file);
    return nullptr;
}

} // namespace PLX::Sound
