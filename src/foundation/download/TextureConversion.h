#pragma once

#include <span>

#include "engine/graphics/Texture.h"
#include "foundation/core/Engine.h"

namespace game {

// The kinds of texture files, by their endings, and what their headers say.
struct TextureConversion {
  static constexpr const char *PVR_EXTENSION = ".pvr", *JPG_EXTENSION = ".jpg", *PNG_EXTENSION = ".png",
                              *DDS_EXTENSION = ".dds", *RAW_EXTENSION = ".rawtex";
  static constexpr int RAW_HEADER_SIZE = 7, DDS_HEADER_SIZE = 128, PVR_HEADER_SIZE = 52;

  static Text GetTextureExtension(const Text& fileName);  // absent for other files
  static int64_t HEADER_SIZE(const Text& fileExtension, const Bytes& fileData);

  static TextureFormat FormatFromPVRHeader(const Bytes& header);
  static TextureFormat FormatFromDDSHeader(const Bytes& header);
  static TextureFormat FormatFromRAWHeader(const Bytes& header);

  // A little-endian number in a file; throws when the file is too short.
  template <class T>
  static T ReadAt(const Bytes& data, int offset) {
    if (data.Count() - int(sizeof(T)) < offset) throw FormatFault("The texture file is cut off.");
    T value;
    std::memcpy(&value, data.begin() + offset, sizeof(T));
    return value;
  }
};

}  // namespace game
