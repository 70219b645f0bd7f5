#pragma once

#include <memory>
#include <string_view>

#include "engine/base/LoadedLate.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswscale/swscale.h>
}

namespace engine {

void* FindInFfmpeg(const char* function);

// The library is loaded at the first call, since half of all that the game leans on comes with it, and few starts show
// a video. For source files only.
#define LATE(function) LOADED_LATE(FindInFfmpeg, function)
LATE(av_d2q)
LATE(av_dict_free)
LATE(av_dict_set)
LATE(av_find_best_stream)
LATE(av_frame_alloc)
LATE(av_frame_free)
LATE(av_frame_get_buffer)
LATE(av_frame_make_writable)
LATE(av_interleaved_write_frame)
LATE(av_packet_alloc)
LATE(av_packet_free)
LATE(av_packet_rescale_ts)
LATE(av_packet_unref)
LATE(av_read_frame)
LATE(av_seek_frame)
LATE(av_strerror)
LATE(av_write_trailer)
LATE(avcodec_alloc_context3)
LATE(avcodec_find_encoder)
LATE(avcodec_find_encoder_by_name)
LATE(avcodec_flush_buffers)
LATE(avcodec_free_context)
LATE(avcodec_open2)
LATE(avcodec_parameters_from_context)
LATE(avcodec_parameters_to_context)
LATE(avcodec_receive_frame)
LATE(avcodec_receive_packet)
LATE(avcodec_send_frame)
LATE(avcodec_send_packet)
LATE(avformat_alloc_output_context2)
LATE(avformat_close_input)
LATE(avformat_find_stream_info)
LATE(avformat_free_context)
LATE(avformat_new_stream)
LATE(avformat_open_input)
LATE(avformat_write_header)
LATE(avio_closep)
LATE(avio_open)
LATE(sws_freeContext)
LATE(sws_getContext)
LATE(sws_scale)
#undef LATE

// Its objects as ones that end themselves.
template <class T, const auto& Free>
struct FfmpegEnd {
  void operator()(T* object) const { Free(&object); }
};
using CodecPointer = std::unique_ptr<AVCodecContext, FfmpegEnd<AVCodecContext, avcodec_free_context>>;
using FramePointer = std::unique_ptr<AVFrame, FfmpegEnd<AVFrame, av_frame_free>>;
using PacketPointer = std::unique_ptr<AVPacket, FfmpegEnd<AVPacket, av_packet_free>>;
struct ScalerEnd {
  void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
};
using ScalerPointer = std::unique_ptr<SwsContext, ScalerEnd>;

int CheckFfmpeg(int code, std::string_view what);  // throws FormatFault for a failure

}  // namespace engine
