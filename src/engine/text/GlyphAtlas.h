#pragma once

#include "engine/graphics/Texture.h"

struct FT_GlyphSlotRec_;

namespace engine {

struct Glyph {
  Texture* texture = nullptr;  // none for what has no shape
  Rect place;                  // from the pen, in parts of the font's size
  Rect uv;
};

// The shapes of letters as distances from their edge: any size, outline and shadow comes from one picture.
class GlyphAtlas {
 public:
  static inline PerWorld<GlyphAtlas> Current;

  static constexpr float kSize = 48;                        // pixels that a font's size takes
  static constexpr float kSpread = 8;                       // pixels on each side of the edge that are told apart
  static constexpr float kPerSize = kSize / (2 * kSpread);  // of the picture's values, a distance of the font's size

  Glyph Add(FT_GlyphSlotRec_& slot, float round);  // an outline that is kSize large

 private:
  static constexpr int kPage = 1024;
  struct Page {
    Ref<Texture> texture;
    int x = 0, y = 0, rowHeight = 0;  // the next free place
  };
  std::vector<Page> m_Pages;
  std::vector<uint8_t> m_Rows;
};

}  // namespace engine
