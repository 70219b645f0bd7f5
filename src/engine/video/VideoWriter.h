#pragma once

#include <filesystem>
#include <memory>
#include <span>

namespace engine {

struct VideoSettings {
  int width = 0, height = 0;   // even numbers
  float frameRate = 24;        // about; each picture has its own time
  int bitRate = 5'909'760;     // a second
  float keyFrameInterval = 3;  // seconds
};

// Encodes pictures into an MP4 file without sound. It bears its name only once it is finished. Any thread, but one at a
// time; failures throw.
class VideoWriter {
 public:
  static constexpr const char* kUnfinished = ".part";  // follows its name until then

  VideoWriter(std::filesystem::path file, const VideoSettings& settings);
  ~VideoWriter();  // unfinished: nothing is left

  void Write(std::span<const uint8_t> pixels, double time);  // RGBA, the lowest row first; seconds since its start
  void Finish();

 private:
  struct Encoder;

  std::filesystem::path m_File, m_Part;
  std::unique_ptr<Encoder> m_Encoder;
};

}  // namespace engine
