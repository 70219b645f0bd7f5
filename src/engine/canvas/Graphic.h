#pragma once

#include "engine/canvas/CanvasPart.h"
#include "engine/graphics/Material.h"

namespace engine {

class DrawList;
struct QuadStyle;

// Something that a canvas shows within a rectangle.
class Graphic : public CanvasPart {
  DESCRIBED(Graphic, CanvasPart)

 public:
  ~Graphic() override;

  FIELD(color, Color) = Color::White();
  FIELD(material, Ref<Material>);  // none: the usual one
  FIELD(touchable, bool) = true;   // pointers find it

  // A copy of `material` that only this graphic shows, until `material` changes.
  Material& OwnMaterial();
  // Its _StencilComp says where it shows below a mask: 6 outside of it, else inside.
  virtual Ref<Material> MaterialForDrawing();

  virtual float PreferredSize(Axis) const { return 0; }  // for layouts
  virtual void Draw(DrawList& list) = 0;                 // adds quads in the units of its rectangle

 protected:
  static void AddQuad(DrawList& list, const QuadStyle& style, Rect place, Rect uv, Color color);
  virtual const char* UsualMaterial() const { return "Materials/Interface"; }
  Ref<Material> Usual();

 private:
  std::unique_ptr<Material> m_Own;
  Ref<Material> m_OwnFrom, m_Usual;
  const char* m_UsualPath = nullptr;
};

}  // namespace engine
