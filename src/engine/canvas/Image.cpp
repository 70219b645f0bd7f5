#include "engine/canvas/Image.h"

#include "engine/graphics/DrawList.h"

namespace engine {

REGISTER(Image);

namespace {

// Lines that cut a stretched sprite into nine parts, or one. Borders shrink where there is no room for them.
struct Cuts {
  std::array<float, 4> place, uv;
  int count = 2;

  Cuts(float from, float size, float uvFrom, float uvSize, float before, float after, float pixels, float unit)
      : place{from, from + size}, uv{uvFrom, uvFrom + uvSize} {
    if (before + after <= 0 || pixels <= 0) return;
    float shrink = std::min(1.0f, size / std::max((before + after) * unit, 1e-4f)) * unit;
    place = {from, from + before * shrink, from + size - after * shrink, from + size};
    uv = {uvFrom, uvFrom + uvSize * before / pixels, uvFrom + uvSize * (1 - after / pixels), uvFrom + uvSize};
    count = 4;
  }

  // Across a column of these and a row of those.
  static Rect Part(const std::array<float, 4>& x, int column, const std::array<float, 4>& y, int row) {
    return {x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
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
  float unit = 1 / std::max(pixelsPerUnit, 1e-3f);
  Cuts x(rect.x, rect.width, place.uv.x, place.uv.width, border.x, border.z, pixels.x, unit);
  Cuts y(rect.y, rect.height, place.uv.y, place.uv.height, border.y, border.w, pixels.y, unit);
  // What is filled is cut there.
  Rect filled = rect;
  if (fillWay <= FillWay::Left)
    filled.width *= amount;
  else
    filled.height *= amount;
  if (fillWay == FillWay::Left) filled.x += rect.width - filled.width;
  if (fillWay == FillWay::Down) filled.y += rect.height - filled.height;
  for (int row = 0; row + 1 < y.count; ++row)
    for (int column = 0; column + 1 < x.count; ++column) {
      Rect part = Cuts::Part(x.place, column, y.place, row), uv = Cuts::Part(x.uv, column, y.uv, row);
      Rect shownPart = part.Cut(filled);
      if (shownPart.width <= 0 || shownPart.height <= 0) continue;
      Vector2 perUnit(uv.width / part.width, uv.height / part.height);
      uv = {uv.Min() + (shownPart.Min() - part.Min()) * perUnit, shownPart.Size() * perUnit};
      AddQuad(list, style, shownPart, uv, color);
    }
}

}  // namespace engine
