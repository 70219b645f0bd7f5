/*
 * Makes clip assets from .mp4 files, through the content loader or by a direct path, and keeps
 * only the size and length that a short-lived reader finds.
 */
#include "engine/video/VideoClip.h"

#include "engine/video/VideoReader.h"
#include "engine/world/Resources.h"

namespace engine {

REGISTER(VideoClip);

const bool VideoClip::s_Mp4 = Resources::Loader<VideoClip>(".mp4", &VideoClip::Load);

Asset* VideoClip::Load(const std::filesystem::path& file) {
  VideoReader reader(file);
  auto clip = std::make_unique<VideoClip>();
  clip->m_File = file;
  clip->m_Width = reader.Width();
  clip->m_Height = reader.Height();
  clip->m_Length = reader.Length();
  return clip.release();
}

Ref<VideoClip> VideoClip::Open(const std::filesystem::path& file) {
  std::unique_ptr<Asset> clip;
  // A fault in Load leaves the pointer empty, which becomes the null result.
  Guard(file.string(), [&] { clip.reset(Load(file)); });
  return clip ? static_cast<VideoClip*>(Resources::Own(std::move(clip))) : nullptr;
}

}  // namespace engine
