/*
 * Decodes a movie on a worker thread into a short queue, from which Advance picks the picture due
 * at the player's time. m_lock guards the queue, and m_changed wakes the worker when there is room
 * and Advance when there is a picture. The getters read the current picture and its number without
 * the lock, so they belong on the thread that calls Advance.
 */
#include "platform/movies/MovieDecoder.h"

#include <chrono>
#include <cstdio>
#include <tuple>

extern "C" {
#include <libavutil/pixdesc.h>
}

namespace PLX {

std::unique_ptr<MovieDecoder> MovieDecoder::Open(const char* path) {
    auto track = MediaTrack::Open(fopen(path, "rb"), AVMEDIA_TYPE_VIDEO, 0);
    if (!track)
        return nullptr;
    std::unique_ptr<MovieDecoder> decoder(new MovieDecoder(std::move(track)));
    if (!decoder->ReadFormat()) {
        fprintf(stderr, "The movie %s has pictures of an unknown kind.\n", path);
        return nullptr;
    }
    // Starts last, since Run reads what ReadFormat has set. m_thread is the last member, so it is
    // stopped and joined before the queue and the track are destroyed.
    decoder->m_thread = std::jthread([decoder = decoder.get()](std::stop_token stop) { decoder->Run(stop); });
    return decoder;
}

MovieDecoder::MovieDecoder(std::unique_ptr<MediaTrack> track)
    : m_track(std::move(track)) {}

// Luma and the two chroma channels must come in separate planes of one byte a pixel.
bool MovieDecoder::ReadFormat() {
    const AVCodecContext& codec = m_track->Codec();
    const AVPixFmtDescriptor* format = av_pix_fmt_desc_get(codec.pix_fmt);
    if (!format || format->flags & AV_PIX_FMT_FLAG_RGB || format->nb_components < 3 ||
        format->comp[0].depth != 8 || format->comp[1].plane != Blue || format->comp[2].plane != Red ||
        codec.width <= 0 || codec.height <= 0)
        return false;
    const PlaneSize whole{codec.width, codec.height};
    // Rounds up: a movie 853 pixels wide with halved chroma has 427 chroma columns.
    const PlaneSize colour{AV_CEIL_RSHIFT(codec.width, format->log2_chroma_w),
                           AV_CEIL_RSHIFT(codec.height, format->log2_chroma_h)};
    const bool hasAlpha = format->flags & AV_PIX_FMT_FLAG_ALPHA;
    m_sizes = {whole, colour, colour, hasAlpha ? whole : PlaneSize{}};

    constexpr double UsualRate = 25;
    const double rate = av_q2d(m_track->FrameRate());
    m_frameRate = rate > 0 ? rate : UsualRate;
    m_fullRange = codec.color_range == AVCOL_RANGE_JPEG;
    return true;
}

double MovieDecoder::GetTime(const AVFrame& frame, double expected) const {
    if (frame.best_effort_timestamp == AV_NOPTS_VALUE)
        return expected;
    const int64_t start = m_track->Stream().start_time;
    const int64_t time = frame.best_effort_timestamp - (start == AV_NOPTS_VALUE ? 0 : start);
    return static_cast<double>(time) * av_q2d(m_track->Stream().time_base);
}

void MovieDecoder::Run(std::stop_token stop) {
    const AVCodecContext& codec = m_track->Codec();
    const auto [format, width, height] = std::tuple(codec.pix_fmt, codec.width, codec.height);
    double next = 0;
    while (const AVFrame* frame = m_track->Next()) {
        // Frames that differ in format from the first can't be shown.
        if (frame->format != format || frame->width != width || frame->height != height)
            continue;
        const double time = GetTime(*frame, next);
        next = time + 1 / m_frameRate;
        if (!Push(stop, {Frame(av_frame_clone(frame)), time}))
            return;
    }
    // The end marker is due one picture length after the last picture, which so stays up for its
    // full time: at 25 a second, 9.96 is followed by an end at 10.
    Push(stop, {nullptr, next});
}

// Returns false when playback has been stopped.
bool MovieDecoder::Push(std::stop_token stop, Picture picture) {
    constexpr size_t MostAhead = 4;
    std::unique_lock lock(m_lock);
    // After a stop request this still succeeds while there is room, so the worker can fill the
    // queue before it ends.
    if (!m_changed.wait(lock, stop, [&] { return m_ahead.size() < MostAhead; }))
        return false;
    m_ahead.push_back(std::move(picture));
    m_changed.notify_all();
    return true;
}

MovieDecoder::Progress MovieDecoder::Advance(double time) {
    constexpr std::chrono::milliseconds kPatience(1);
    std::unique_lock lock(m_lock);
    if (!m_changed.wait_for(lock, kPatience, [&] { return !m_ahead.empty(); }))
        return Progress::Late;
    if (m_ahead.front().time > time)
        return Progress::Early;
    // The marker stays in the queue, so later calls report the end again.
    if (!m_ahead.front().frame)
        return Progress::Ended;
    // With pictures at 0, 0.04 and 0.08 and a time of 0.09, all three are taken and the last is
    // shown. Dropped ones count too, which keeps m_number a position in the movie. The loop stops
    // before the end marker, so the last picture is still reported.
    do {
        m_current = std::move(m_ahead.front().frame);
        m_ahead.pop_front();
        ++m_number;
    } while (!m_ahead.empty() && m_ahead.front().frame && m_ahead.front().time <= time);
    m_changed.notify_all();
    return Progress::Changed;
}

} // namespace PLX
