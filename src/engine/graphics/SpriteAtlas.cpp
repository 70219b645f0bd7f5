/*
 * Copies small textures onto shared pages and remembers where each one went. Find is the way in:
 * it answers with the texture itself, with a known place, or with a new one that it fills row by
 * row, from left to right. Places are kept by texture id and never move, so uvs handed out earlier
 * stay right.
 */
#include "engine/graphics/SpriteAtlas.h"

#include <GLES3/gl3.h>

#include "engine/graphics/GpuThread.h"
#include "engine/graphics/MadeTexture.h"
#include "engine/graphics/Photo.h"
#include "engine/graphics/Window.h"

namespace engine {
namespace {

// With its smaller levels: the driver would make those of the whole page anew.
void Write(Texture& page, int x, int y, const Picture& picture, int levels) {
  if (!Window::IsOpen()) return;
  Texture whole;
  whole.SetPicture(picture, true);
  const Bytes& raw = whole.Raw();
  // The bytes are copied because `whole` is gone by the time the job runs.
  GpuThread::Add([=, page = page.GpuName(), width = picture.width, height = picture.height,
                  data = GpuThread::Copy(raw.begin(), size_t(raw.Count()))] {
    glBindTexture(GL_TEXTURE_2D, page);
    const uint8_t* from = data;
    for (int level = 0; level < levels; ++level) {
      // Frames begin at and span multiples of 8 pixels, so these shifts lose nothing, down to the
      // third smaller level.
      const int wide = width >> level, high = height >> level;
      glTexSubImage2D(GL_TEXTURE_2D, level, x >> level, y >> level, wide, high, GL_RGBA, GL_UNSIGNED_BYTE, from);
      from += wide * high * 4;
    }
  });
}

}  // namespace

Sprite::Place SpriteAtlas::Find(Texture& texture) {
  if (!texture.CanPaintNow()) {
    if (!m_Blank) m_Blank = Texture::Create(1, 1);
    // This goes only one step deeper: a created texture counts as painted from the start.
    return Find(*m_Blank);
  }
  int width = texture.width, height = texture.height;
  Sprite::Place own{&texture, {0, 0, 1, 1}};
  // A page can't repeat a piece of itself, and all its pictures share one smooth sampling.
  if (std::max(width, height) > kLargest || texture.repeat || !texture.smooth) return own;
  bool comesAndGoes = typeid(texture) == typeid(MadeTexture) || typeid(texture) == typeid(Photo);
  if (comesAndGoes && m_Blank != &texture) return own;  // no place is ever given back
  Entry& entry = m_Entries[texture.Id()];
  if (entry.page) return {entry.page.Get(), entry.uv};
  const Bytes& raw = texture.Raw();
  if (texture.Format() != TextureFormat::Rgba || raw.IsEmpty()) return own;

  // With its edge repeated around it, so that its smaller levels don't take colour from its neighbours, and in whole
  // pixels of the smallest.
  auto room = [](int side) { return (((side + kGap - 1) >> kMips) + 1) << kMips; };
  Picture framed(room(width), room(height));
  Page* page = m_Pages.empty() ? nullptr : &m_Pages.back();
  // The row is full, so the next begins below its highest frame. The check for the page's height
  // must follow, as it needs the new y.
  if (page && page->x + framed.width > kPage) page->x = 0, page->y += page->rowHeight, page->rowHeight = 0;
  if (!page || page->y + framed.height > kPage) {
    page = &m_Pages.emplace_back(Page{RenderTexture::Take(kPage, kPage)});
    // Must be set before the page's first GpuName, which fixes the number of levels.
    page->texture->m_DriverMips = kMips;
  }
  int x = page->x + kGap / 2, y = page->y + kGap / 2;
  // Places outside the picture are clamped to its edge, which fills the frame with repeated edge
  // pixels.
  auto pixels = reinterpret_cast<const Color32*>(raw.begin());
  for (int row = 0; row < framed.height; ++row)
    for (int column = 0; column < framed.width; ++column)
      framed.At(column, row) =
          pixels[std::clamp(row - kGap / 2, 0, height - 1) * width + std::clamp(column - kGap / 2, 0, width - 1)];
  Write(*page->texture, page->x, page->y, framed, 1 + kMips);
  page->x += framed.width;
  page->rowHeight = std::max(page->rowHeight, framed.height);
  // The uv leaves out the frame: a picture at the page's corner begins at pixel 4, not 0.
  entry = {&texture, page->texture, Rect(Vector2(float(x), float(y)) / kPage, texture.Size() / kPage)};
  return {entry.page.Get(), entry.uv};
}

bool SpriteAtlas::Owns(const Texture& texture) const {
  return std::ranges::any_of(m_Pages, [&](const Page& page) { return page.texture == &texture; });
}

}  // namespace engine
