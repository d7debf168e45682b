#pragma once

// The pictures of a movie, decoded ahead on a thread of their own.

#include <array>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>

#include "platform/sound/MediaTrack.h"

namespace PLX {

class MovieDecoder {
public:
    enum Plane { Luma, Blue, Red, Alpha, PlaneCount };

    enum class Progress {
        Early,   // The next picture isn't due yet.
        Late,    // It is due but not decoded.
        Changed, // There is a new picture.
        Ended,
    };

    struct PlaneSize {
        int width = 0; // 0 for a plane that the movie lacks
        int height = 0;
    };

    // Null for a file without pictures, or with pictures of a kind that the player can't show.
    static std::unique_ptr<MovieDecoder> Open(const char* path);

    // Goes on to the picture for this time, in seconds from the start, past those that are overdue. Waits a
    // moment for the decoder.
    Progress Advance(double time);

    // The current picture, from 1 on. Its rows may have gaps between them.
    int GetNumber() const { return m_number; }
    const uint8_t* GetPixels(Plane plane) const { return m_current->data[plane]; }
    int GetPitch(Plane plane) const { return m_current->linesize[plane]; }

    PlaneSize GetSize(Plane plane) const { return m_sizes[plane]; }
    double GetFrameRate() const { return m_frameRate; }
    // Whether luma and chroma use the full range of 0 to 255 instead of the video range.
    bool IsFullRange() const { return m_fullRange; }

private:
    using Frame = std::unique_ptr<AVFrame, FreeWith<av_frame_free>>;

    // The last one has no frame and only tells when the movie is over.
    struct Picture {
        Frame frame;
        double time;
    };

    explicit MovieDecoder(std::unique_ptr<MediaTrack> track);
    bool ReadFormat();
    void Run(std::stop_token stop);
    bool Push(std::stop_token stop, Picture picture);
    // Seconds from the start. Files that don't tell are taken as evenly paced.
    double GetTime(const AVFrame& frame, double expected) const;

    std::unique_ptr<MediaTrack> m_track;
    std::array<PlaneSize, PlaneCount> m_sizes;
    double m_frameRate = 0;
    bool m_fullRange = false;

    std::mutex m_lock;
    std::condition_variable_any m_changed;
    std::deque<Picture> m_ahead;
    Frame m_current;
    int m_number = 0;
    std::jthread m_thread;
};

} // namespace PLX
