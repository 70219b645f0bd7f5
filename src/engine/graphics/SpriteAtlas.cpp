#include "engine/graphics/SpriteAtlas.h"

#include "engine/graphics/MadeTexture.h"
#include "engine/graphics/Photo.h"

namespace engine {

Sprite::Place SpriteAtlas::Find(Texture& texture) {
  if (!texture.CanPaintNow()) {
    if (!m_Blank) m_Blank = Texture::Create(1, 1);
    return Find(*m_Blank);
  }
  int width = texture.width, height = texture.height;
  Sprite::Place own{&texture, {0, 0, 1, 1}};
  if (std::max(width, height) > kLargest || texture.repeat || !texture.smooth) return own;
  bool comesAndGoes = typeid(texture) == typeid(MadeTexture) || typeid(texture) == typeid(Photo);
  if (comesAndGoes && m_Blank != &texture) return own;  // no place is ever given back
  Entry& entry = m_Entries[texture.Id()];
  if (entry.page) return {entry.page.Get(), entry.uv};
  const Bytes& raw = texture.Raw();
  if (texture.Format() != TextureFormat::Rgba || raw.IsEmpty()) return own;

  Page* page = m_Pages.empty() ? nullptr : &m_Pages.back();
  if (page && page->x + width + kGap > kPage) page->x = 0, page->y += page->rowHeight, page->rowHeight = 0;
  if (!page || page->y + height + kGap > kPage) {
    page = &m_Pages.emplace_back(Page{RenderTexture::Take(kPage, kPage)});
    page->texture->m_DriverMips = kMips;
  }
  int x = page->x + kGap / 2, y = page->y + kGap / 2;
  // With its edge repeated around it, so that its smaller levels don't take colour from its neighbours.
  std::vector<Color32> framed;
  framed.reserve(size_t(width + kGap) * size_t(height + kGap));
  auto pixels = reinterpret_cast<const Color32*>(raw.begin());
  for (int row = -kGap / 2; row < height + kGap / 2; ++row)
    for (int column = -kGap / 2; column < width + kGap / 2; ++column)
      framed.push_back(pixels[std::clamp(row, 0, height - 1) * width + std::clamp(column, 0, width - 1)]);
  page->texture->Write(page->x, page->y, width + kGap, height + kGap,
                       {reinterpret_cast<const uint8_t*>(framed.data()), framed.size() * 4});
  page->x += width + kGap;
  page->rowHeight = std::max(page->rowHeight, height + kGap);
  entry = {&texture, page->texture, Rect(Vector2(float(x), float(y)) / kPage, texture.Size() / kPage)};
  return {entry.page.Get(), entry.uv};
}

}  // namespace engine
