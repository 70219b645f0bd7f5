/*
 * Renders letter outlines as distance pictures and packs them row by row into pages of texture.
 * Add has DrawGlyph render the slot unless it already holds a bitmap, then returns where the
 * picture lies on its page and around the pen. A slot without shape, or one that can't be
 * rendered, gives an empty Glyph.
 */
#include "engine/text/GlyphAtlas.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include "engine/text/GlyphDrawing.h"

namespace engine {

bool DrawGlyph(FT_GlyphSlotRec_& slot, float round) {
  // What is made thinner with sharp corners and grows again, as distances do, has round ones.
  if (round > 0) {
    // Outlines count in 64ths of a pixel: a round of 0.03 gives -184, which takes about 1.44
    // pixels off each side. The shift by half of it keeps the letter centred.
    FT_Pos thinner = -FT_Pos(round * GlyphAtlas::kSize * 2 * 64);
    FT_Outline_Embolden(&slot.outline, thinner);
    FT_Outline_Translate(&slot.outline, -thinner / 2, -thinner / 2);
  }
  // From the picture: distances from an outline that crosses itself would be wrong.
  return FT_Render_Glyph(&slot, FT_RENDER_MODE_NORMAL) == 0 && slot.bitmap.width &&
         FT_Render_Glyph(&slot, FT_RENDER_MODE_SDF) == 0;
}

Glyph GlyphAtlas::Add(FT_GlyphSlotRec_& slot, float round) {
  const bool isDrawn = slot.format == FT_GLYPH_FORMAT_BITMAP;
  if (isDrawn ? !slot.bitmap.width : !DrawGlyph(slot, round)) return {};
  const FT_Bitmap& drawn = slot.bitmap;
  int width = int(drawn.width), height = int(drawn.rows);
  // Gives back what DrawGlyph took away: 1.44 of the 16 pixels that 255 steps span adds 22.95.
  float grown = round * kSize / (2 * kSpread) * 255;
  m_Rows.clear();
  for (int y = height; y-- > 0;)
    for (int x = 0; x < width; ++x)
      m_Rows.push_back(uint8_t(std::min(float(drawn.buffer[y * drawn.pitch + x]) + grown, 255.0f)));

  Page* page = m_Pages.empty() ? nullptr : &m_Pages.back();
  if (page && page->x + width > kPage) page->x = 0, page->y += page->rowHeight, page->rowHeight = 0;
  if (!page || page->y + height > kPage)
    page = &m_Pages.emplace_back(Page{Texture::Create(kPage, kPage, TextureFormat::Alpha)});
  page->texture->Write(page->x, page->y, width, height, m_Rows);
  Vector2 size{float(width), float(height)}, corner{float(page->x), float(page->y)};
  page->x += width;
  page->rowHeight = std::max(page->rowHeight, height);
  return {page->texture.Get(),
          Rect(Vector2(float(slot.bitmap_left), float(slot.bitmap_top - height)) / kSize, size / kSize),
          Rect(corner / kPage, size / kPage)};
}

}  // namespace engine
