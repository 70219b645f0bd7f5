#pragma once

#include "engine/base/Color.h"
#include "engine/base/Vector2.h"
#include "engine/base/Vector3.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace engine {
class Material;
class Mesh;
class Sprite;
}  // namespace engine

namespace game {

// Something that belongs to a team, in blue or red as the local player sees it.
class LocalTeamGraphic : public Component {
  DESCRIBED(LocalTeamGraphic, Component)

 public:
  void Refresh();
  virtual void Refresh(bool reversed) = 0;

  void OnCreate() override;  // overrides call it
};

// Shows one of two variants of something.
template <class T>
class LocalTeamSwap : public LocalTeamGraphic {
  DESCRIBED(LocalTeamSwap, LocalTeamGraphic)

 public:
  FIELD(trueBlue, bool) = false;  // the team's real colour
  FIELD(blue, T);
  FIELD(red, T);

  using LocalTeamGraphic::Refresh;
  void Refresh(bool reversed) override { Show(trueBlue != reversed ? blue : red); }

 protected:
  LocalTeamSwap() = default;
  LocalTeamSwap(const T& blue, const T& red) : blue(blue), red(red) {}
  virtual void Show(const T& variant) = 0;
};
REGISTER_TEMPLATE(LocalTeamSwap)

class LocalTeamSwapMaterial : public LocalTeamSwap<Ref<Material>> {
  DESCRIBED(LocalTeamSwapMaterial, LocalTeamSwap<Ref<Material>>)
  void Show(const Ref<Material>& variant) override;
};
class LocalTeamSwapMesh : public LocalTeamSwap<Ref<Mesh>> {
  DESCRIBED(LocalTeamSwapMesh, LocalTeamSwap<Ref<Mesh>>)
  void Show(const Ref<Mesh>& variant) override;
};
class LocalTeamSwapColor : public LocalTeamSwap<Color> {  // of an image
  DESCRIBED(LocalTeamSwapColor, LocalTeamSwap<Color>)
  void Show(const Color& variant) override;

 public:
  LocalTeamSwapColor() : LocalTeamSwap(Color::Cyan(), Color::Red()) {}
};
class LocalTeamSwapSprite : public LocalTeamSwap<Ref<Sprite>> {  // of an image
  DESCRIBED(LocalTeamSwapSprite, LocalTeamSwap<Ref<Sprite>>)
  void Show(const Ref<Sprite>& variant) override;
};
class LocalTeamSwapTextColor : public LocalTeamSwap<Color> {  // of a localised label
  DESCRIBED(LocalTeamSwapTextColor, LocalTeamSwap<Color>)
  void Show(const Color& variant) override;

 public:
  LocalTeamSwapTextColor() : LocalTeamSwap(Color::Cyan(), Color::Red()) {}
};
class LocalTeamSwapScale : public LocalTeamSwap<Vector3> {
  DESCRIBED(LocalTeamSwapScale, LocalTeamSwap<Vector3>)
  void Show(const Vector3& variant) override;

 public:
  LocalTeamSwapScale() : LocalTeamSwap(Vector3(1), Vector3(1)) {}
};
class LocalTeamSwapRotation : public LocalTeamSwap<Vector3> {  // Euler degrees
  DESCRIBED(LocalTeamSwapRotation, LocalTeamSwap<Vector3>)
  void Show(const Vector3& variant) override;
};
class LocalTeamSwapPlace : public LocalTeamSwap<Vector2> {  // of a part of the interface, from its anchors
  DESCRIBED(LocalTeamSwapPlace, LocalTeamSwap<Vector2>)
  void Show(const Vector2& variant) override;
};

}  // namespace game
