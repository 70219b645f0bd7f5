#pragma once

#include "engine/graphics/Sprite.h"

namespace engine {

// Gathers the small pictures of content on large ones.
class SpriteAtlas {
 public:
  static inline PerWorld<SpriteAtlas> Current;
  Sprite::Place Find(Texture& texture);     // itself when it stays out; nothing to see while it waits to be painted
  bool Owns(const Texture& texture) const;  // a large one: no place on it ever changes

 private:
  static constexpr int kPage = 2048, kLargest = 256, kGap = 8, kMips = 3;
  struct Page {
    Ref<Texture> texture;
    int x = 0, y = 0, rowHeight = 0;  // the next free place
  };
  struct Entry {
    Ref<Texture> source, page;
    Rect uv;
  };
  Ref<Texture> m_Blank;
  std::vector<Page> m_Pages;
  std::unordered_map<int, Entry> m_Entries;
};

}  // namespace engine
