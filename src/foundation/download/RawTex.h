#pragma once

#include "engine/base/Event.h"
#include "engine/graphics/Texture.h"
#include "foundation/core/Engine.h"

namespace game {

// A texture on its way between a file and the graphics device. Files keep what phones show without unpacking it.
struct RawTex {
  uint16_t height = 0, width = 0;
  TextureFormat format = TextureFormat::Rgba;
  bool mipChain = false;
  bool linear = false;
  Text fileExtension;
  Bytes headerData, texureData;
  std::optional<Picture> picture;  // of a PNG or JPEG, in place of the data

  // On any thread. Throws when the file is none of this kind.
  static RawTex Deserialize(const Bytes& src, const Text& fileExtension);
  Ref<Texture> CreateTexture() const;  // none, with an error line, when it can't be shown here

  // Reads on a worker thread. The texture is the caller's to unload; none, with an error line, for a damaged file.
  static void ExtractAsync(Bytes data, Callback<Ref<Texture>> onComplete, const Text& extension);

  // As a ".rawtex" file.
  static RawTex CreateRaw(const Texture& fromTex);
  Bytes Serialize() const;
};

}  // namespace game
