#pragma once

#include <memory>
#include <string_view>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace engine {

// The library's objects as ones that end themselves. For source files only.
template <class T, void (*Free)(T**)>
struct FfmpegEnd {
  void operator()(T* object) const { Free(&object); }
};
using CodecPointer = std::unique_ptr<AVCodecContext, FfmpegEnd<AVCodecContext, &avcodec_free_context>>;
using FramePointer = std::unique_ptr<AVFrame, FfmpegEnd<AVFrame, &av_frame_free>>;
using PacketPointer = std::unique_ptr<AVPacket, FfmpegEnd<AVPacket, &av_packet_free>>;
struct ScalerEnd {
  void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using ScalerPointer = std::unique_ptr<SwsContext, ScalerEnd>;

int CheckFfmpeg(int code, std::string_view what);  // throws FormatFault for a failure

}  // namespace engine
