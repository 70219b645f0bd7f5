/*
 * Describes how texture formats are stored and turns blocks of compressed pixels into plain
 * colours. A table of layouts answers the questions about size, driver number and extension, all
 * through LayoutOf. Unpacking goes its own way: Unpack walks a level block by block, has
 * UnpackBlock decode 16 pixels at a time and copies those that lie within the level.
 */
#include "engine/graphics/TextureFormats.h"

#include <GLES3/gl3.h>

namespace engine {
namespace {

struct Layout {
  TextureFormat format;
  int block;  // pixels in each direction
  int bytes;  // of a block
  uint32_t driver;
  const char* extension;
};

// The numbers of the extensions' formats, which the plain header lacks.
constexpr Layout kLayouts[] = {
    {TextureFormat::Alpha, 1, 1, GL_R8, nullptr},
    {TextureFormat::Rgba, 1, 4, GL_RGBA8, nullptr},
    {TextureFormat::Bc1, 4, 8, 0x83F1, "GL_EXT_texture_compression_s3tc"},
    {TextureFormat::Bc3, 4, 16, 0x83F3, "GL_EXT_texture_compression_s3tc"},
    {TextureFormat::Bc4, 4, 8, 0x8DBB, "GL_EXT_texture_compression_rgtc"},
    {TextureFormat::Bc5, 4, 16, 0x8DBD, "GL_EXT_texture_compression_rgtc"},
    {TextureFormat::Etc1, 4, 8, GL_COMPRESSED_RGB8_ETC2, nullptr},
    {TextureFormat::EacR, 4, 8, GL_COMPRESSED_R11_EAC, nullptr},
    {TextureFormat::EacRSigned, 4, 8, GL_COMPRESSED_SIGNED_R11_EAC, nullptr},
    {TextureFormat::EacRg, 4, 16, GL_COMPRESSED_RG11_EAC, nullptr},
    {TextureFormat::EacRgSigned, 4, 16, GL_COMPRESSED_SIGNED_RG11_EAC, nullptr},
    {TextureFormat::Etc2, 4, 8, GL_COMPRESSED_RGB8_ETC2, nullptr},
    {TextureFormat::Etc2Cutout, 4, 8, GL_COMPRESSED_RGB8_PUNCHTHROUGH_ALPHA1_ETC2, nullptr},
    {TextureFormat::Etc2Alpha, 4, 16, GL_COMPRESSED_RGBA8_ETC2_EAC, nullptr},
    {TextureFormat::Astc4, 4, 16, 0x93B0, "GL_KHR_texture_compression_astc_ldr"},
    {TextureFormat::Astc5, 5, 16, 0x93B2, "GL_KHR_texture_compression_astc_ldr"},
    {TextureFormat::Astc6, 6, 16, 0x93B4, "GL_KHR_texture_compression_astc_ldr"},
    {TextureFormat::Astc8, 8, 16, 0x93B7, "GL_KHR_texture_compression_astc_ldr"},
    {TextureFormat::Astc10, 10, 16, 0x93BB, "GL_KHR_texture_compression_astc_ldr"},
    {TextureFormat::Astc12, 12, 16, 0x93BD, "GL_KHR_texture_compression_astc_ldr"},
};

const Layout* LayoutOf(TextureFormat format) {
  for (const Layout& layout : kLayouts)
    if (layout.format == format) return &layout;
  return nullptr;
}

Color32 FromBits565(uint32_t bits) {
  // The top bits are repeated below, so that the full range is reached: 31 becomes 248 | 7 = 255.
  uint32_t r = bits >> 11, g = bits >> 5 & 63, b = bits & 31;
  return Color32(uint8_t(r << 3 | r >> 2), uint8_t(g << 2 | g >> 4), uint8_t(b << 3 | b >> 2));
}

uint8_t Mix(int a, int b, int part, int of) { return uint8_t((a * (of - part) + b * part) / of); }
Color32 Mix(Color32 a, Color32 b, int part, int of) {
  return Color32(Mix(a.r, b.r, part, of), Mix(a.g, b.g, part, of), Mix(a.b, b.b, part, of));
}

// 16 pixels from two colours and two bits for each.
void UnpackColors(const uint8_t* data, bool hasGap, Color32* out) {
  uint32_t first = data[0] | data[1] << 8, second = data[2] | data[3] << 8;
  Color32 colors[4] = {FromBits565(first), FromBits565(second)};
  // The order of the two colours is itself a switch: if the first isn't above the second, a block
  // with a gap has one colour halfway and a clear one. BC3 stores its alpha apart and has no gap.
  if (first > second || !hasGap) {
    colors[2] = Mix(colors[0], colors[1], 1, 3);
    colors[3] = Mix(colors[0], colors[1], 2, 3);
  } else {
    colors[2] = Mix(colors[0], colors[1], 1, 2);
    colors[3] = Color32(0, 0, 0, 0);
  }
  // Each byte holds a row of four pixels, the first in the lowest bits: pixel 5 reads bits 2 and 3
  // of data[5].
  for (int i = 0; i < 16; ++i) out[i] = colors[data[4 + i / 4] >> i % 4 * 2 & 3];
}

// 16 numbers from two of them and three bits for each.
void UnpackNumbers(const uint8_t* data, uint8_t* out) {
  uint8_t values[8] = {data[0], data[1]};
  bool isFull = data[0] > data[1];
  // A larger first number means six steps in between: 255 and 0 give 255 * 6 / 7 = 218 for
  // values[2]. Otherwise there are four, followed by 0 and 255.
  for (int i = 2; i < 8; ++i)
    values[i] = isFull ? Mix(data[0], data[1], i - 1, 7) : i < 6 ? Mix(data[0], data[1], i - 1, 5) : i == 6 ? 0 : 255;
  // The codes cross byte borders, as pixel 5 does with bits 15 to 17, so the six bytes are joined
  // first.
  uint64_t bits = 0;
  for (int i = 0; i < 6; ++i) bits |= uint64_t(data[2 + i]) << 8 * i;
  for (int i = 0; i < 16; ++i) out[i] = values[bits >> 3 * i & 7];
}

void UnpackBlock(TextureFormat format, const uint8_t* data, Color32* out) {
  uint8_t numbers[2][16] = {};
  switch (format) {
    case TextureFormat::Bc1:
      return UnpackColors(data, true, out);
    case TextureFormat::Bc3:
      // Colours go first, because they write whole pixels and would overwrite the alpha.
      UnpackColors(data + 8, false, out);
      UnpackNumbers(data, numbers[0]);
      for (int i = 0; i < 16; ++i) out[i].a = numbers[0][i];
      return;
    default:
      UnpackNumbers(data, numbers[0]);
      if (format == TextureFormat::Bc5) UnpackNumbers(data + 8, numbers[1]);
      for (int i = 0; i < 16; ++i) out[i] = Color32(numbers[0][i], numbers[1][i], 0);
  }
}

}  // namespace

// Halves the longer side down to 1: 256 by 64 has 9 levels.
int FullMipCount(int width, int height) {
  int count = 1;
  for (int size = std::max(width, height); size > 1; size /= 2) ++count;
  return count;
}

std::optional<size_t> BytesFor(TextureFormat format, int width, int height, int mipCount) {
  const Layout* layout = LayoutOf(format);
  if (!layout) return {};
  size_t bytes = 0;
  for (int i = 0; i < mipCount; ++i) {
    // A started block counts whole: 10 by 10 pixels of Bc1 take 3 * 3 * 8 = 72 bytes, and the next
    // level, 5 by 5, takes 2 * 2 * 8 = 32.
    size_t columns = size_t(std::max(1, width >> i) + layout->block - 1) / size_t(layout->block);
    size_t rows = size_t(std::max(1, height >> i) + layout->block - 1) / size_t(layout->block);
    bytes += columns * rows * size_t(layout->bytes);
  }
  return bytes;
}

uint32_t DriverFormat(TextureFormat format) { return LayoutOf(format) ? LayoutOf(format)->driver : 0; }
// Null stands for an unknown format too, so it doesn't tell by itself that a format is usable.
const char* NeededExtension(TextureFormat format) { return LayoutOf(format) ? LayoutOf(format)->extension : nullptr; }
bool CanUnpack(TextureFormat format) {
  return format == TextureFormat::Bc1 || format == TextureFormat::Bc3 || format == TextureFormat::Bc4 ||
         format == TextureFormat::Bc5;
}

// Only for formats that CanUnpack accepts, as the layout is read without a check. The data must
// hold whole blocks: at a width of 6, the second one keeps just its two left columns.
std::vector<Color32> Unpack(TextureFormat format, int width, int height, const uint8_t* data) {
  std::vector<Color32> pixels(size_t(width) * size_t(height));
  int bytes = LayoutOf(format)->bytes;
  Color32 block[16];
  for (int y = 0; y < height; y += 4)
    for (int x = 0; x < width; x += 4, data += bytes) {
      UnpackBlock(format, data, block);
      for (int i = 0; i < 16; ++i)
        if (x + i % 4 < width && y + i / 4 < height)
          pixels[size_t(y + i / 4) * size_t(width) + size_t(x + i % 4)] = block[i];
    }
  return pixels;
}

}  // namespace engine
