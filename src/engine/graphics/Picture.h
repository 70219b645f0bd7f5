#pragma once

#include <optional>
#include <span>
#include <vector>

#include "engine/base/Color.h"
#include "engine/base/List.h"

namespace engine {

// Pixels in memory. As on the screen, the first row is the lowest.
struct Picture {
  int width = 0, height = 0;
  std::vector<Color32> pixels;

  Picture() = default;
  Picture(int width, int height, Color32 color = {})
      : width(width), height(height), pixels(size_t(width) * size_t(height), color) {}

  Color32& At(int x, int y) { return pixels[size_t(y) * size_t(width) + size_t(x)]; }
  Color32 At(int x, int y) const { return const_cast<Picture*>(this)->At(x, y); }
  bool IsEmpty() const { return pixels.empty(); }

  Bytes ToPng() const;
};

// PNG or JPEG, at most 4096 x 4096; nothing for anything else. Any thread.
std::optional<Picture> DecodePicture(std::span<const uint8_t> bytes);

}  // namespace engine
