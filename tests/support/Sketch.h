#pragma once

#include <functional>

#include "engine/base/Color.h"
#include "engine/physics/Collider.h"

namespace engine {

// A strip of pictures of what physics sees, drawn without a graphics card. It ends as build/pictures/NAME.png.
class Sketch {
 public:
  explicit Sketch(std::string name, float metres = 2.4f) : m_Name(std::move(name)), m_Metres(metres) {}
  ~Sketch();

  // One more picture: the spheres and capsules that `colorOf` gives a colour, and a floor at height 0, from the side.
  void Draw(Vector3 middle, const std::function<std::optional<Color>(const Collider&)>& colorOf);

 private:
  static constexpr int kSize = 200;
  struct Picture {
    Color32 pixels[kSize][kSize];
    float depths[kSize][kSize];
  };
  void DrawTube(Picture& picture, Vector3 a, Vector3 b, float radius, Color color) const;

  std::string m_Name;
  float m_Metres;  // that a picture is wide
  std::vector<std::unique_ptr<Picture>> m_Pictures;
};

}  // namespace engine
