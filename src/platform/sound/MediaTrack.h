#pragma once

// One track of a sound or movie file, decoded frame by frame.
//
// This header includes FFmpeg's, so only the decoders' source files should include it.

#include <cstdio>
#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
}

namespace PLX {

template <auto Free>
struct FreeWith {
    template <class Object>
    void operator()(Object* object) const {
        Free(&object);
    }
};

class MediaTrack {
public:
    // The number counts the file's tracks of that type. Takes the file over; null when it can't be decoded.
    // Only the file itself is read, whatever others it names.
    static std::unique_ptr<MediaTrack> Open(FILE* file, AVMediaType type, int number);

    // Valid until the next call; null at the end.
    const AVFrame* Next();
    bool Rewind();

    const AVStream& Stream() const { return *m_format->streams[m_stream]; }
    const AVCodecContext& Codec() const { return *m_codec; }
    AVRational FrameRate() const;
    double Seconds() const; // 0 where the file doesn't tell

private:
    struct CloseFile {
        void operator()(FILE* file) const { fclose(file); }
    };
    struct FreeInput {
        void operator()(AVIOContext* input) const;
    };

    MediaTrack() = default;
    bool OpenFormat();
    bool OpenCodec(AVMediaType type, int number);
    // Gives the decoder the track's next packet, or the end.
    void Feed();

    std::unique_ptr<FILE, CloseFile> m_file;
    std::unique_ptr<AVIOContext, FreeInput> m_input;
    std::unique_ptr<AVFormatContext, FreeWith<avformat_close_input>> m_format;
    std::unique_ptr<AVCodecContext, FreeWith<avcodec_free_context>> m_codec;
    std::unique_ptr<AVPacket, FreeWith<av_packet_free>> m_packet;
    std::unique_ptr<AVFrame, FreeWith<av_frame_free>> m_frame;
    int m_stream = -1;
};

} // namespace PLX
