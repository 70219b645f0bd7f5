#pragma once

#include "engine/base/Color.h"
#include "engine/base/Described.h"
#include "engine/base/Vector2.h"

namespace engine {

class Texture;

enum class Stamp { Fill, Circle, Box, Polygon, Star, Line, Arc, Heart, Drop, Noise, Group };
ENUM_NAMES(Stamp, Fill, Circle, Box, Polygon, Star, Line, Arc, Heart, Drop, Noise, Group)

// One shape of a painted texture. Places run from (0, 0), lower left, to (1, 1); lengths are parts of the height.
struct TextureLayer {
  DESCRIBED(TextureLayer)

  FIELD(stamp, Stamp) = Stamp::Circle;
  FIELD(position, Vector2) = Vector2(0.5f, 0.5f);
  FIELD(size, Vector2) = Vector2(1, 1);  // width and height
  FIELD(rotation, float) = 0;            // degrees, counter-clockwise
  FIELD(points, List<Vector2>);          // of polygons and lines, within the shape's size, -0.5 to 0.5
  FIELD(corners, int) = 5;               // of stars
  FIELD(inner, float) = 0.5f;            // a star's inner radius, an arc's part of the circle
  FIELD(round, float) = 0;               // rounded corners; a line's thickness
  FIELD(ring, float) = 0;                // only a border of this width
  FIELD(soft, float) = 0;                // how far its edge fades
  FIELD(color, Color) = Color::White();
  FIELD(color2, std::optional<Color>);  // at its lower end
  FIELD(outline, float) = 0;
  FIELD(outlineColor, Color) = Color(0.11f, 0.09f, 0.16f);
  FIELD(copies, Vector2) = Vector2(1, 1);  // columns and rows; the shape is laid out in each cell
  FIELD(stagger, float) = 0;               // every second row is moved by so much of a cell
  FIELD(erase, bool) = false;              // cuts out instead of painting
  FIELD(curved, bool) = false;             // softly through its points; one that stands twice is a corner
  FIELD(mirror, bool) = false;             // once more on the other side of the middle

  // A group is made of these, laid out within its size and with one outline around them all. On any other shape they
  // are painted as its neighbours would be, but cut to its edge.
  FIELD(layers, List<TextureLayer>);
  FIELD(texture, Ref<Texture>);  // makes it a group of that recipe's layers, or of its pixels where it has none
};

struct Picture;
void PaintLayer(const TextureLayer& layer, Picture& picture);

}  // namespace engine
