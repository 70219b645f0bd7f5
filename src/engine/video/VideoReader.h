#pragma once

#include <filesystem>
#include <memory>
#include <vector>

namespace engine {

struct VideoFrame {
  double time = 0;              // seconds
  std::vector<uint8_t> pixels;  // RGBA, the lowest row first
};

// Decodes the pictures of a file, one after the other. Any thread, but one at a time; faulty files throw FormatFault.
class VideoReader {
 public:
  explicit VideoReader(const std::filesystem::path& file);
  ~VideoReader();

  int Width() const { return m_Width; }
  int Height() const { return m_Height; }
  double Length() const { return m_Length; }

  bool Read(VideoFrame& frame);  // false at the end
  void Rewind();

 private:
  struct Decoder;
  std::unique_ptr<Decoder> m_Decoder;
  int m_Width = 0, m_Height = 0;
  double m_Length = 0;
};

}  // namespace engine
