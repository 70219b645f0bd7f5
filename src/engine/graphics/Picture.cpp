#include "engine/graphics/Picture.h"

#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wunused-function"
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
#define STBI_NO_STDIO
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#define STBI_WRITE_NO_STDIO
#include <stb/stb_image_write.h>
#pragma clang diagnostic pop

namespace engine {
namespace {

constexpr int kLargest = 4096;

// Flat colours pack well without a search for the best filter.
[[maybe_unused]] const bool s_IsQuick = (stbi_write_png_compression_level = 5, stbi_write_force_png_filter = 1, true);

}  // namespace

Bytes Picture::ToPng() const {
  Bytes png;
  if (IsEmpty()) return png;
  int row = width * int(sizeof(Color32));
  auto take = [](void* to, void* data, int size) {
    static_cast<Bytes*>(to)->Append(std::span(static_cast<const uint8_t*>(data), size_t(size)));
  };
  // A negative stride takes the last row first.
  stbi_write_png_to_func(take, &png, width, height, 4, pixels.data() + size_t(width) * size_t(height - 1), -row);
  return png;
}

std::optional<Picture> DecodePicture(std::span<const uint8_t> bytes) {
  int width = 0, height = 0, channels = 0;
  int size = int(std::min<size_t>(bytes.size(), INT_MAX));
  if (!stbi_info_from_memory(bytes.data(), size, &width, &height, &channels)) return {};
  if (width < 1 || height < 1 || width > kLargest || height > kLargest) return {};
  std::unique_ptr<stbi_uc, void (*)(void*)> data(
      stbi_load_from_memory(bytes.data(), size, &width, &height, &channels, 4), &stbi_image_free);
  if (!data) return {};
  Picture picture(width, height);
  size_t row = size_t(width) * sizeof(Color32);
  for (int y = 0; y < height; ++y) std::memcpy(&picture.At(0, height - 1 - y), data.get() + size_t(y) * row, row);
  return picture;
}

}  // namespace engine
