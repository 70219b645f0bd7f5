#pragma once

#include <filesystem>

#include "engine/world/Asset.h"

namespace engine {

// A film: an .mp4 file of the content folder, or one that lies elsewhere.
class VideoClip : public Asset {
  DESCRIBED(VideoClip, Asset)

 public:
  static Ref<VideoClip> Open(const std::filesystem::path& file);  // none, and an error line, for anything else

  int Width() const { return m_Width; }
  int Height() const { return m_Height; }
  double Length() const { return m_Length; }  // seconds
  const std::filesystem::path& File() const { return m_File; }

 private:
  static Asset* Load(const std::filesystem::path& file);
  static const bool s_Mp4;

  std::filesystem::path m_File;
  int m_Width = 0, m_Height = 0;
  double m_Length = 0;
};

}  // namespace engine
