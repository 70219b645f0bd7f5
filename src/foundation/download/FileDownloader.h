#pragma once

#include "engine/base/Event.h"
#include "engine/storage/Files.h"
#include "foundation/core/Engine.h"

namespace engine {
class Texture;
}

namespace game {

// Pictures from the web, kept on the device for some time after their last use. "res:Sprites/Offers/Starter" names a
// sprite or texture that the game brings along.
//   FileDownloader::FetchTexture(url, {this, &OfferBanner::Show});
class FileDownloader {
 public:
  static constexpr int DEFAULT_CACHE_TIME_TO_LIVE = 7 * 24 * 60 * 60;  // seconds
  static inline PerWorld<bool> TEXTURE_CACHE_FORCE_RAW;                // keeps what was unpacked, not what was fetched
  static inline PerWorld<Files::Path> DownloadTexturesPath{"downloads/textures"};

  // Whoever runs the backend chooses the pictures, and others lend him their disks. Of all that are kept, those go
  // first that were longest out of use.
  static inline PerWorld<int64_t> MostBytesKept{int64_t(256) << 20};
  static inline PerWorld<int64_t> LeastBytesFree{int64_t(1) << 30};  // else nothing more is kept

  // The texture is the caller's to unload. What can't be fetched or read is an error line and answers nobody.
  // Lifetime in seconds; below 0: the usual one; 0: not kept.
  static void FetchTexture(const Text& url, Callback<Ref<Texture>> onComplete, int cacheTimeToLive = -1);
};

}  // namespace game
