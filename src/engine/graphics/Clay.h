#pragma once

#include "engine/base/FunctionRef.h"
#include "engine/graphics/Solid.h"

namespace engine {

// Parts of a recipe that melt into one solid.
class Clay {
 public:
  struct Lump {
    Solid solid;
    bool isMirrored;
  };

  explicit Clay(const MeshPart& part);

  bool IsEmpty() const { return m_Lumps.empty(); }
  Vector3 Low() const { return m_Low; }
  Vector3 High() const { return m_High; }
  float Thinnest() const;                              // how thick its thinnest part is
  std::pair<Clay, Clay> Split(float thickness) const;  // into its thick and its thin parts
  float Distance(Vector3 point) const;                 // negative inside
  void Weigh(Vector3 point,
             FunctionRef<void(const Lump&, float)> visit) const;  // those that count on the surface there

 private:
  Clay(std::vector<Lump> lumps, float melt);

  std::vector<Lump> m_Lumps;
  Vector3 m_Low, m_High;
  float m_Melt;
};

}  // namespace engine
