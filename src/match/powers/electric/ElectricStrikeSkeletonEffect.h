#pragma once

#include "engine/base/Color.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/hero/rig/HeroRig.h"

namespace engine {
class SkinnedMeshRenderer;
}

namespace game {

class Hero;

// Stands in for a hero under current: its bones inside its shape, light and dark by turns.
class ElectricStrikeSkeletonEffect : public Component {
  DESCRIBED(ElectricStrikeSkeletonEffect, Component)

 public:
  FIELD(frequency, float) = 0.1f;  // seconds between two switches
  FIELD(transitionDuration, float) = 0.05f;

  void Init(Hero* victim);  // before it has ever been active
  bool Active() const;
  void SetActive(bool active);
  float ColorValue() const { return colorValue; }
  void SetColorValue(float value);

  void OnLateFrame() override;

 private:
  FIELD(bonesRoot, Ref<Transform>);  // it gets the hero's bones
  FIELD(skeletonBones, Ref<SkinnedMeshRenderer>);
  FIELD(skeletonBody, Ref<SkinnedMeshRenderer>);
  FIELD(sparks, Ref<Transform>);  // kept at the breast
  FIELD(bonesFromColor, Color) = Color::White();
  FIELD(bonesToColor, Color) = Color::Black();
  FIELD(bodyFromColor, Color) = Color::Black();
  FIELD(bodyToColor, Color) = Color(255, 235, 4, 255) / 255;

  Ref<Hero> hero;
  std::unique_ptr<HeroRig> rig;
  float colorValue = 0, targetColorValue = 0;
  double nextColorSwitchTimestamp = 0;  // game time
};

}  // namespace game
