/*
 * Encodes RGBA pictures into an MP4 file that is written under a temporary name. The constructor
 * opens the encoder, then the file, and writes the header. Each Write turns a picture over,
 * converts it to YUV, gives it a rising time stamp and stores what packets the encoder has ready.
 * Finish must come last: it drains the encoder, completes the file and gives it its final name. A
 * writer destroyed before that removes the temporary file.
 */
#include "engine/video/VideoWriter.h"

#include "engine/base/Fault.h"
#include "engine/video/Ffmpeg.h"

namespace engine {
namespace {

constexpr int kTicks = 90'000;  // a second

struct OutputEnd {
  void operator()(AVFormatContext* output) const {
    // Freeing the context doesn't close its file, so that comes first. After Finish has closed it
    // the pointer is null, and this does nothing.
    avio_closep(&output->pb);
    avformat_free_context(output);
  }
};

}  // namespace

struct VideoWriter::Encoder {
  std::unique_ptr<AVFormatContext, OutputEnd> output;
  CodecPointer codec;
  ScalerPointer scaler;
  FramePointer frame{av_frame_alloc()};
  PacketPointer packet{av_packet_alloc()};
  AVStream* stream = nullptr;

  // The encoder may hold pictures back, so one picture can give no packet or several. The loop
  // takes all that are ready, until the encoder wants more input or is drained.
  void Encode(AVFrame* picture) {  // none: the last ones
    CheckFfmpeg(avcodec_send_frame(codec.get(), picture), "The encoder");
    for (;;) {
      int code = avcodec_receive_packet(codec.get(), packet.get());
      if (code == AVERROR(EAGAIN) || code == AVERROR_EOF) return;
      CheckFfmpeg(code, "The encoder");
      // Writing the header may have changed the stream's time base, so stamps are converted from
      // the encoder's.
      av_packet_rescale_ts(packet.get(), codec->time_base, stream->time_base);
      CheckFfmpeg(av_interleaved_write_frame(output.get(), packet.get()), "The video can't be written");
    }
  }
};

VideoWriter::VideoWriter(std::filesystem::path file, const VideoSettings& settings)
    : m_File(std::move(file)), m_Part(m_File.string() + kUnfinished), m_Encoder(std::make_unique<Encoder>()) {
  Encoder& e = *m_Encoder;
  const AVCodec* codec = avcodec_find_encoder_by_name("libx264");
  if (!codec) codec = avcodec_find_encoder(AV_CODEC_ID_MPEG4);
  e.codec.reset(avcodec_alloc_context3(codec));
  e.codec->width = settings.width;
  e.codec->height = settings.height;
  e.codec->pix_fmt = AV_PIX_FMT_YUV420P;
  e.codec->colorspace = AVCOL_SPC_SMPTE170M;
  e.codec->color_range = AVCOL_RANGE_MPEG;
  // MPEG-4 stores the ticks per second in 16 bits, so 90,000 wouldn't fit, and the fallback counts
  // milliseconds.
  e.codec->time_base = codec->id == AV_CODEC_ID_H264 ? AVRational{1, kTicks} : AVRational{1, 1000};
  e.codec->framerate = av_d2q(settings.frameRate, 1000);
  e.codec->bit_rate = settings.bitRate;
  // At 24 pictures a second and 3 seconds this is a key frame at least every 72 pictures.
  e.codec->gop_size = std::max(int(settings.frameRate * settings.keyFrameInterval), 1);
  e.codec->thread_count = 2;
  e.codec->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
  AVDictionary* options = nullptr;
  av_dict_set(&options, "preset", "veryfast", 0);
  int code = avcodec_open2(e.codec.get(), codec, &options);
  // Freed before the check, as that may throw. An option that the encoder doesn't know, like the
  // preset with the fallback, is just left in the dictionary.
  av_dict_free(&options);
  CheckFfmpeg(code, "The encoder");

  AVFormatContext* output = nullptr;
  CheckFfmpeg(avformat_alloc_output_context2(&output, nullptr, "mp4", nullptr), "The file format");
  e.output.reset(output);
  e.stream = avformat_new_stream(output, nullptr);
  e.stream->time_base = e.codec->time_base;
  CheckFfmpeg(avcodec_parameters_from_context(e.stream->codecpar, e.codec.get()), "The file format");
  CheckFfmpeg(avio_open(&output->pb, ("file:" + m_Part.string()).c_str(), AVIO_FLAG_WRITE), m_Part.string());
  CheckFfmpeg(avformat_write_header(output, nullptr), m_Part.string());

  e.frame->width = settings.width;
  e.frame->height = settings.height;
  e.frame->format = AV_PIX_FMT_YUV420P;
  // One below the first valid stamp, so that the first picture can get 0.
  e.frame->pts = -1;
  CheckFfmpeg(av_frame_get_buffer(e.frame.get(), 0), "The picture");
  e.scaler.reset(sws_getContext(settings.width, settings.height, AV_PIX_FMT_RGBA, settings.width, settings.height,
                                AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr, nullptr, nullptr));
}

VideoWriter::~VideoWriter() {
  if (!m_Encoder) return;
  m_Encoder = nullptr;
  std::error_code none;
  std::filesystem::remove(m_Part, none);
}

void VideoWriter::Write(std::span<const uint8_t> pixels, double time) {
  Encoder& e = *m_Encoder;
  int row = e.frame->width * 4;
  if (pixels.size() < size_t(row) * size_t(e.frame->height)) throw ArgumentRangeFault("pixels");
  // The encoder may still refer to the last picture's buffer; then this gives the frame a new one,
  // so that the picture isn't overwritten.
  CheckFfmpeg(av_frame_make_writable(e.frame.get()), "The picture");
  const uint8_t* last[] = {pixels.data() + row * (e.frame->height - 1)};
  int up[] = {-row};
  sws_scale(e.scaler.get(), last, up, 0, e.frame->height, e.frame->data, e.frame->linesize);
  int64_t ticks = std::llround(time * e.codec->time_base.den);
  // Stamps must rise strictly. In milliseconds, 0.0401 and 0.0404 seconds both round to 40, so the
  // second picture gets 41.
  e.frame->pts = std::max(ticks, e.frame->pts + 1);
  e.Encode(e.frame.get());
}

void VideoWriter::Finish() {
  m_Encoder->Encode(nullptr);
  CheckFfmpeg(av_write_trailer(m_Encoder->output.get()), m_Part.string());
  // Closing writes out what is still buffered, so a full disk may show only here, before the file
  // gets its final name.
  CheckFfmpeg(avio_closep(&m_Encoder->output->pb), m_Part.string());
  m_Encoder = nullptr;
  std::filesystem::rename(m_Part, m_File);
}

}  // namespace engine
