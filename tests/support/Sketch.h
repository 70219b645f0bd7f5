#pragma once

#include <functional>

#include "engine/physics/Collider.h"

namespace engine {

// A strip of pictures of what physics sees, drawn without a graphics card:
//   Sketch strip("jump");  ...  strip.Draw({0, 0.8f, 0}, colorOf);  ...     build/pictures/jump.png at its end
class Sketch {
 public:
  explicit Sketch(std::string name, int size = 220, float metres = 2.4f) : m_Name(std::move(name)), m_Size(size), m_Metres(metres) {}
  ~Sketch();

  // One more picture: all spheres and capsules, and a floor at height 0, from the right and a little above.
  void Draw(Vector3 middle, const std::function<Color(const Collider&)>& colorOf);

 private:
  struct Picture {
    std::vector<Color32> pixels;
    std::vector<float> depths;
  };
  void Tube(Picture& picture, Vector3 a, Vector3 b, float radius, Color color) const;  // in the camera's axes

  std::string m_Name;
  int m_Size;
  float m_Metres;
  std::vector<Picture> m_Pictures;
};

}  // namespace engine
