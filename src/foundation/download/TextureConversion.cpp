/*
 * Recognizes texture files by extension and reads from their headers where the pixels begin and
 * which format they have. RawTex::Deserialize uses the size first, to cut off the header, and then
 * passes that header to the format function of its kind.
 */
#include "foundation/download/TextureConversion.h"

namespace game {

Text TextureConversion::GetTextureExtension(const Text& fileName) {
  for (const char* extension : {PVR_EXTENSION, JPG_EXTENSION, PNG_EXTENSION, DDS_EXTENSION, RAW_EXTENSION})
    if (fileName.EndsWith(extension)) return extension;
  return {};
}

int64_t TextureConversion::HEADER_SIZE(const Text& fileExtension, const Bytes& fileData) {
  if (fileExtension == PVR_EXTENSION)
    return PVR_HEADER_SIZE + (fileData.IsEmpty() ? 0 : int64_t(ReadAt<uint32_t>(fileData, 48)));
  return fileExtension == DDS_EXTENSION ? DDS_HEADER_SIZE : fileExtension == RAW_EXTENSION ? RAW_HEADER_SIZE : 0;
}

TextureFormat TextureConversion::FormatFromPVRHeader(const Bytes& header) {
  static constexpr uint8_t kFormats[] = {30, 31, 32, 33, 32, 32, 34, 10, 32, 32, 32, 12, 26, 27,
                                         24, 25, 32, 21, 32, 22, 32, 32, 45, 47, 46, 41, 43, 48,
                                         32, 49, 32, 50, 32, 32, 51, 32, 32, 32, 52, 32, 53};
  uint16_t format = ReadAt<uint16_t>(header, 8);
  // The file's number is the index, so the order of the table matters. A number past its end falls
  // back to Pvrtc4.
  return format < std::size(kFormats) ? TextureFormat(kFormats[format]) : TextureFormat::Pvrtc4;
}

TextureFormat TextureConversion::FormatFromDDSHeader(const Bytes& header) {
  auto code = ReadAt<std::array<char, 4>>(header, 84);
  // The length is given because the four characters have no closing zero.
  std::string_view name(code.data(), 4);
  if (name == "DXT1") return TextureFormat::Bc1;
  if (name == "DXT5") return TextureFormat::Bc3;
  if (name == "BC4U" || name == "BC4S") return TextureFormat::Bc4;
  if (name == "BC5S") return TextureFormat::Bc5;
  return name == "YUY2" ? TextureFormat(21) : TextureFormat::Rgba;
}

TextureFormat TextureConversion::FormatFromRAWHeader(const Bytes& header) {
  // The stored number is the enum's own value, so renumbering TextureFormat would make cached raw
  // files unreadable.
  return TextureFormat(ReadAt<int16_t>(header, 4));
}

}  // namespace game
