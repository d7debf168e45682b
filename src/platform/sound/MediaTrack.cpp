/*
 * Decodes one stream of a media file with FFmpeg, frame by frame. Open takes the file over, has
 * OpenFormat read the container through the stdio callbacks and OpenCodec choose the stream and
 * its decoder. After that, Next hands out frames and calls Feed whenever the decoder has none
 * ready, until it returns null at the end. Rewind sets container and decoder back together, so
 * that Next can start again.
 */
#include "platform/sound/MediaTrack.h"

namespace PLX {
namespace {

int ReadInput(void* file, uint8_t* buffer, int size) {
    const size_t count = fread(buffer, 1, size, static_cast<FILE*>(file));
    // FFmpeg expects AVERROR_EOF rather than 0 when nothing is left. A read error ends the data in
    // the same way.
    return count ? static_cast<int>(count) : AVERROR_EOF;
}

int64_t SeekInput(void* data, int64_t offset, int whence) {
    auto* file = static_cast<FILE*>(data);
    // FFmpeg asks for the file's size through this callback too. The question mustn't move the
    // position, so that is restored.
    if (whence & AVSEEK_SIZE) {
        const off_t before = ftello(file);
        fseeko(file, 0, SEEK_END);
        const off_t size = ftello(file);
        fseeko(file, before, SEEK_SET);
        return size;
    }
    // AVSEEK_FORCE is a flag of FFmpeg's that fseeko doesn't know, so it is masked out. The result
    // is the new position, not 0.
    return fseeko(file, offset, whence & ~AVSEEK_FORCE) == 0 ? ftello(file) : AVERROR(EIO);
}

// Some formats, such as playlists, refer to further files, which FFmpeg opens through this hook.
// Refusing keeps it to the file that was passed in.
int RefuseOtherFile(AVFormatContext*, AVIOContext**, const char*, int, AVDictionary**) {
    return AVERROR(EPERM);
}

} // namespace

void MediaTrack::FreeInput::operator()(AVIOContext* input) const {
    // FFmpeg may have exchanged the buffer that it was given, so the current one is freed, and
    // before the context, which doesn't free it.
    av_freep(&input->buffer);
    avio_context_free(&input);
}

std::unique_ptr<MediaTrack> MediaTrack::Open(FILE* file, AVMediaType type, int number) {
    av_log_set_level(AV_LOG_FATAL);
    std::unique_ptr<MediaTrack> track(new MediaTrack);
    // From here on the track owns the file, even when opening fails and null is returned.
    track->m_file.reset(file);
    if (!file || !track->OpenFormat() || !track->OpenCodec(type, number))
        return nullptr;
    return track;
}

bool MediaTrack::OpenFormat() {
    constexpr int BufferSize = 64 * 1024;
    m_input.reset(avio_alloc_context(static_cast<uint8_t*>(av_malloc(BufferSize)), BufferSize, 0,
                                     m_file.get(), ReadInput, nullptr, SeekInput));
    AVFormatContext* format = avformat_alloc_context();
    format->pb = m_input.get();
    format->io_open = RefuseOtherFile;
    if (avformat_open_input(&format, nullptr, nullptr, nullptr) < 0)
        return false; // The context is gone too.
    m_format.reset(format);
    return avformat_find_stream_info(format, nullptr) >= 0;
}

bool MediaTrack::OpenCodec(AVMediaType type, int number) {
    for (unsigned i = 0; i < m_format->nb_streams; ++i) {
        AVStream& stream = *m_format->streams[i];
        // `number` counts down only at streams of the wanted type: with 1, the first such stream
        // lowers it to 0 and the second is chosen. It is negative afterwards, so no other stream
        // matches.
        const bool wanted = stream.codecpar->codec_type == type && number-- == 0;
        stream.discard = wanted ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
        if (wanted)
            m_stream = static_cast<int>(i);
    }
    if (m_stream < 0)
        return false;
    const AVCodec* decoder = avcodec_find_decoder(Stream().codecpar->codec_id);
    if (!decoder)
        return false;
    m_codec.reset(avcodec_alloc_context3(decoder));
    m_packet.reset(av_packet_alloc());
    m_frame.reset(av_frame_alloc());
    m_codec->thread_count = type == AVMEDIA_TYPE_VIDEO ? 0 : 1; // 0: as many as there are processors.
    m_codec->pkt_timebase = Stream().time_base;
    return avcodec_parameters_to_context(m_codec.get(), Stream().codecpar) >= 0 &&
           avcodec_open2(m_codec.get(), decoder, nullptr) >= 0;
}

AVRational MediaTrack::FrameRate() const {
    return av_guess_frame_rate(m_format.get(), m_format->streams[m_stream], nullptr);
}

double MediaTrack::Seconds() const {
    // A stream counts in its own time base: 180000 units of 1/90000 are 2 seconds. The container's
    // duration, in microseconds, is the substitute, and 0 means that neither is known.
    if (Stream().duration != AV_NOPTS_VALUE)
        return static_cast<double>(Stream().duration) * av_q2d(Stream().time_base);
    return m_format->duration == AV_NOPTS_VALUE ? 0 : static_cast<double>(m_format->duration) / AV_TIME_BASE;
}

// The frame belongs to the track and is valid until the next call. Any result but a frame or the
// end, above all the decoder's wish for more input, leads to Feed.
const AVFrame* MediaTrack::Next() {
    for (;;) {
        const int result = avcodec_receive_frame(m_codec.get(), m_frame.get());
        if (result >= 0)
            return m_frame.get();
        if (result == AVERROR_EOF)
            return nullptr;
        Feed();
    }
}

void MediaTrack::Feed() {
    while (av_read_frame(m_format.get(), m_packet.get()) >= 0) {
        const bool ours = m_packet->stream_index == m_stream;
        // A damaged packet is skipped, since the following ones may be intact.
        const bool taken = ours && avcodec_send_packet(m_codec.get(), m_packet.get()) >= 0;
        // av_read_frame hands over a reference each time, so it is released for packets of other
        // streams as well.
        av_packet_unref(m_packet.get());
        if (taken)
            return;
    }
    // At the end of the input a null packet makes the decoder give out the frames that it still
    // holds and then report AVERROR_EOF, which ends the loop in Next.
    avcodec_send_packet(m_codec.get(), nullptr);
}

bool MediaTrack::Rewind() {
    const int64_t start = Stream().start_time == AV_NOPTS_VALUE ? 0 : Stream().start_time;
    // The upper limit equals the target, so the seek may land before the start but not after it,
    // where the first frames would be lost.
    if (avformat_seek_file(m_format.get(), m_stream, INT64_MIN, start, start, 0) < 0)
        return false;
    // Drops what is left from the old position. A decoder that has reached its end also takes no
    // new packets until it is flushed.
    avcodec_flush_buffers(m_codec.get());
    return true;
}

} // namespace PLX
