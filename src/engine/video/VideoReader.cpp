/*
 * Decodes the pictures of a video file into RGBA with the lowest row first. The constructor opens
 * the file, picks its best video stream and starts a decoder for it. Each Read then takes one
 * picture from the decoder, feeding it packets as it asks for them, and converts the picture.
 * Rewind puts file and decoder back to the start, so that Read can go on after the end.
 */
#include "engine/video/VideoReader.h"

#include "engine/base/Fault.h"
#include "engine/video/Ffmpeg.h"

namespace engine {

struct VideoReader::Decoder {
  std::unique_ptr<AVFormatContext, FfmpegEnd<AVFormatContext, avformat_close_input>> file;
  CodecPointer codec;
  ScalerPointer scaler;
  FramePointer frame{av_frame_alloc()};
  PacketPointer packet{av_packet_alloc()};
  AVStream* stream = nullptr;
  bool isAtEnd = false;
};

VideoReader::VideoReader(const std::filesystem::path& file) : m_Decoder(std::make_unique<Decoder>()) {
  constexpr int kLargest = 4096;
  Decoder& d = *m_Decoder;
  AVFormatContext* opened = nullptr;
  CheckFfmpeg(avformat_open_input(&opened, ("file:" + file.string()).c_str(), nullptr, nullptr), file.string());
  d.file.reset(opened);
  CheckFfmpeg(avformat_find_stream_info(opened, nullptr), "This is no video");
  const AVCodec* codec = nullptr;
  int index =
      CheckFfmpeg(av_find_best_stream(opened, AVMEDIA_TYPE_VIDEO, -1, -1, &codec, 0), "There are no pictures in it");
  d.stream = opened->streams[index];
  d.codec.reset(avcodec_alloc_context3(codec));
  CheckFfmpeg(avcodec_parameters_to_context(d.codec.get(), d.stream->codecpar), "The decoder");
  CheckFfmpeg(avcodec_open2(d.codec.get(), codec, nullptr), "The decoder");
  m_Width = d.codec->width;
  m_Height = d.codec->height;
  if (m_Width < 1 || m_Height < 1 || m_Width > kLargest || m_Height > kLargest)
    throw FormatFault("The video's size is impossible.");
  m_Length = opened->duration > 0 ? double(opened->duration) / AV_TIME_BASE : 0;
}

VideoReader::~VideoReader() = default;

bool VideoReader::Read(VideoFrame& frame) {
  Decoder& d = *m_Decoder;
  // One packet needn't give one picture, so the decoder is asked first and fed only when it
  // answers EAGAIN, until a picture comes or the stream ends.
  for (int code; (code = avcodec_receive_frame(d.codec.get(), d.frame.get())) < 0;) {
    if (code == AVERROR_EOF) return false;
    if (code != AVERROR(EAGAIN)) CheckFfmpeg(code, "A picture can't be decoded");
    if (d.isAtEnd) return false;
    do {
      // The packet is used again for each read, so its old data must be let go first, also that of
      // other streams.
      av_packet_unref(d.packet.get());
      d.isAtEnd = av_read_frame(d.file.get(), d.packet.get()) < 0;
    } while (!d.isAtEnd && d.packet->stream_index != d.stream->index);
    // At the end a null packet makes the decoder give out the pictures it still holds; after them
    // it reports EOF.
    CheckFfmpeg(avcodec_send_packet(d.codec.get(), d.isAtEnd ? nullptr : d.packet.get()), "A picture can't be decoded");
  }

  if (!d.scaler)
    d.scaler.reset(sws_getContext(m_Width, m_Height, AVPixelFormat(d.frame->format), m_Width, m_Height, AV_PIX_FMT_RGBA,
                                  SWS_BILINEAR, nullptr, nullptr, nullptr));
  if (!d.scaler || d.frame->width != m_Width || d.frame->height != m_Height)
    throw FormatFault("The video's pictures can't be shown.");
  int row = m_Width * 4;
  frame.pixels.resize(size_t(row) * size_t(m_Height));
  // Starts at the last row and steps backwards, which turns the picture over: at 4 by 3 pixels a
  // row has 16 bytes, and the rows go to 32, 16 and 0.
  uint8_t* last[] = {frame.pixels.data() + row * (m_Height - 1)};
  int up[] = {-row};
  sws_scale(d.scaler.get(), d.frame->data, d.frame->linesize, 0, m_Height, last, up);
  // Some streams don't begin at zero. With a start of 1000, a stamp of 3500 and a time base of
  // 1/1000 the picture is due at 2.5 seconds.
  int64_t start = d.stream->start_time == AV_NOPTS_VALUE ? 0 : d.stream->start_time;
  frame.time = double(d.frame->best_effort_timestamp - start) * av_q2d(d.stream->time_base);
  return true;
}

void VideoReader::Rewind() {
  Decoder& d = *m_Decoder;
  CheckFfmpeg(av_seek_frame(d.file.get(), d.stream->index, 0, AVSEEK_FLAG_BACKWARD), "It can't be played again");
  // Without this the decoder would stay in its drained state and refuse further packets.
  avcodec_flush_buffers(d.codec.get());
  d.isAtEnd = false;
}

}  // namespace engine
