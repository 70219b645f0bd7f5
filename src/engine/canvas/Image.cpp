#include "engine/canvas/Image.h"

#include "engine/graphics/DrawList.h"
#include "engine/graphics/Texture.h"

namespace engine {

REGISTER(Image);

namespace {

// What a sprite shows along one side: all of it, or its borders with the middle stretched between them.
struct Strips {
  struct Strip {
    float from, size, uvFrom, uvSize;
  };
  std::array<Strip, 3> strips;
  int count = 1;

  Strips(Strip all, float before, float after, float pixels, float unit) : strips{all} {
    if (before + after <= 0 || pixels <= 0) return;
    float middle = pixels - before - after, room = all.size - (before + after) * unit, uv = all.uvSize / pixels;
    // Pressed together it would take its colour from what is beside it in the texture's smaller levels.
    float shown = std::min(middle, room / unit);
    strips = {
        Strip{all.from, before * unit, all.uvFrom, before * uv},
        Strip{all.from + before * unit, room, all.uvFrom + (before + (middle - shown) / 2) * uv, shown * uv},
        Strip{all.from + all.size - after * unit, after * unit, all.uvFrom + all.uvSize - after * uv, after * uv}};
    count = 3;
  }
};

// A part of a turn from the top, as triangles around the middle.
void FillRound(DrawList& list, const QuadStyle& style, Rect rect, Rect uv, float amount, bool isClockwise,
               Color color) {
  constexpr int kSteps = 8;  // an eighth of a turn each, from the middle of a side to a corner
  int count = std::min(int(std::ceil(amount * kSteps)), kSteps);
  DrawVertex* corner = list.AddQuads(style, count);
  auto at = [&](float turn) {
    float angle = turn * 2 * kPi;
    Vector2 way(isClockwise ? std::sin(angle) : -std::sin(angle), std::cos(angle));
    way /= std::max(std::abs(way.x), std::abs(way.y)) * 2;  // to the edge of a square of size 1
    Vector2 part = way + Vector2(0.5f);
    return DrawVertex{rect.Min() + rect.Size() * part, uv.Min() + uv.Size() * part, {}, color};
  };
  for (int i = 0; i < count; ++i) {
    *corner++ = {rect.Center(), uv.Center(), {}, color};
    *corner++ = at(float(i) / kSteps);
    *corner++ = at(std::min(float(i + 1) / kSteps, amount));
    *corner = corner[-1], ++corner;
  }
}

}  // namespace

void Image::OnEnabled() {
  Graphic::OnEnabled();
  if (sprite && sprite->texture) sprite->texture->PaintSoon();
}

float Image::PreferredSize(Axis axis) const {
  return sprite ? sprite->Area()[int(axis)] / std::max(pixelsPerUnit, 1e-3f) : 0;
}

void Image::Draw(DrawList& list) {
  Ref<Material> shown = MaterialForDrawing();
  Rect rect = GetRect()->LocalRect();
  Sprite::Place place = sprite ? sprite->Where() : Sprite::Place();
  Vector2 pixels = sprite ? sprite->Area() : Vector2();
  if (keepsAspect && pixels.x > 0 && pixels.y > 0) {
    Vector2 size = pixels * std::min(rect.width / pixels.x, rect.height / pixels.y);
    rect = {rect.Center() - size / 2, size};
  }
  float amount = kind == ImageKind::Filled ? Clamp01(fillAmount) : 1;
  if (!shown || rect.width <= 0 || rect.height <= 0 || amount <= 0) return;
  QuadStyle style{.material = shown.Get(), .texture = place.texture};
  if (kind == ImageKind::Filled && fillWay >= FillWay::Clockwise)
    return FillRound(list, style, rect, place.uv, amount, fillWay == FillWay::Clockwise, color);

  Vector4 border = sprite && kind != ImageKind::Simple ? sprite->border : Vector4();
  // Borders shrink where there is no room for them, and keep their form.
  float unit = std::min({1 / std::max(pixelsPerUnit, 1e-3f), rect.width / std::max(border.x + border.z, 1.0f),
                         rect.height / std::max(border.y + border.w, 1.0f)});
  Strips x({rect.x, rect.width, place.uv.x, place.uv.width}, border.x, border.z, pixels.x, unit);
  Strips y({rect.y, rect.height, place.uv.y, place.uv.height}, border.y, border.w, pixels.y, unit);
  // What is filled is cut there.
  Rect filled = rect;
  if (fillWay <= FillWay::Left)
    filled.width *= amount;
  else
    filled.height *= amount;
  if (fillWay == FillWay::Left) filled.x += rect.width - filled.width;
  if (fillWay == FillWay::Down) filled.y += rect.height - filled.height;
  for (const auto& row : std::span(y.strips).first(size_t(y.count)))
    for (const auto& column : std::span(x.strips).first(size_t(x.count))) {
      Rect part(column.from, row.from, column.size, row.size), shownPart = part.Cut(filled);
      if (shownPart.width <= 0 || shownPart.height <= 0) continue;
      Vector2 perUnit(column.uvSize / part.width, row.uvSize / part.height);
      Vector2 uv = Vector2(column.uvFrom, row.uvFrom) + (shownPart.Min() - part.Min()) * perUnit;
      AddQuad(list, style, shownPart, {uv, shownPart.Size() * perUnit}, color);
    }
}

}  // namespace engine
