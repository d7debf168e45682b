/*
 * Encodes signals as an Ogg Vorbis file in memory. WriteOgg leads one Encoder through a fixed
 * order: the headers, the samples in portions, an empty portion that ends the stream, and then
 * Take for the bytes. Inside, samples become blocks, blocks become packets and packets become
 * pages, and what is ready at each stage is drained before more samples come in.
 */
#include "kit/sounds/Ogg.h"

#include <algorithm>
#include <stdexcept>

#include <vorbis/vorbisenc.h>

namespace kit {

namespace {

constexpr float Quality = 0.5f; // of 1: about 160 kbit/s in stereo
constexpr size_t SamplesAtOnce = 4096;

// The encoder's parts, which are cleared in the reverse order.
class Encoder {
public:
    explicit Encoder(int channels) {
        vorbis_info_init(&m_info);
        if (vorbis_encode_init_vbr(&m_info, channels, SampleRate, Quality) != 0) {
            // The destructor doesn't run when a constructor throws, so the info has to be cleared
            // here.
            vorbis_info_clear(&m_info);
            throw std::invalid_argument("no sound can have " + std::to_string(channels) + " channels");
        }
        vorbis_comment_init(&m_comment);
        vorbis_analysis_init(&m_state, &m_info);
        vorbis_block_init(&m_state, &m_block);
        // The stream's serial number is fixed, as a random one would make the files of equal
        // signals differ.
        ogg_stream_init(&m_stream, 0);
    }
    ~Encoder() {
        ogg_stream_clear(&m_stream);
        vorbis_block_clear(&m_block);
        vorbis_dsp_clear(&m_state);
        vorbis_comment_clear(&m_comment);
        vorbis_info_clear(&m_info);
    }
    // The state points to the info and the block to the state, so a copy would point into the
    // encoder it came from.
    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;

    void WriteHeaders() {
        ogg_packet headers[3];
        vorbis_analysis_headerout(&m_state, &m_comment, &headers[0], &headers[1], &headers[2]);
        for (ogg_packet& header : headers)
            ogg_stream_packetin(&m_stream, &header);
        // The sound begins on a page of its own.
        for (ogg_page page; ogg_stream_flush(&m_stream, &page) != 0;)
            Append(page);
    }

    // No samples end the sound.
    void WriteSamples(std::span<const Signal> channels, size_t begin, size_t count) {
        float** buffer = vorbis_analysis_buffer(&m_state, static_cast<int>(count));
        for (size_t channel = 0; channel < channels.size(); ++channel)
            std::ranges::transform(std::span(channels[channel]).subspan(begin, count), buffer[channel],
                                   [](float sample) { return std::clamp(sample, -1.0f, 1.0f); });
        vorbis_analysis_wrote(&m_state, static_cast<int>(count));

        while (vorbis_analysis_blockout(&m_state, &m_block) == 1) {
            vorbis_analysis(&m_block, nullptr);
            vorbis_bitrate_addblock(&m_block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&m_state, &packet) == 1;)
                ogg_stream_packetin(&m_stream, &packet);
        }
        // A page comes out once it is full, so packets may wait in the stream until later samples
        // or the end push them out.
        for (ogg_page page; ogg_stream_pageout(&m_stream, &page) != 0;)
            Append(page);
    }

    Bytes Take() { return m_file.Take(); }

private:
    // A page points into the stream's own memory, so its bytes have to be taken before the stream
    // is used again.
    void Append(const ogg_page& page) {
        m_file.Append(std::as_bytes(std::span(page.header, page.header_len)));
        m_file.Append(std::as_bytes(std::span(page.body, page.body_len)));
    }

    vorbis_info m_info;
    vorbis_comment m_comment;
    vorbis_dsp_state m_state;
    vorbis_block m_block;
    ogg_stream_state m_stream;
    ByteWriter m_file;
};

} // namespace

Bytes WriteOgg(std::span<const Signal> channels) {
    Encoder encoder(static_cast<int>(channels.size()));
    encoder.WriteHeaders();
    // The first signal sets the length, and the others must not be shorter.
    const size_t length = channels[0].size();
    // A length of 10000 goes in as 4096, 4096 and 1808 samples.
    for (size_t begin = 0; begin < length; begin += SamplesAtOnce)
        encoder.WriteSamples(channels, begin, std::min(SamplesAtOnce, length - begin));
    encoder.WriteSamples(channels, length, 0);
    return encoder.Take();
}

} // namespace kit
