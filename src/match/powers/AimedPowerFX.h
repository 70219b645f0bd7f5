#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"

namespace game {

class AimedPower;
class SkinElement;

// Shows the two weapons of the AimedPower on its object, in its hero's hands.
class AimedPowerFX : public Component {
  DESCRIBED(AimedPowerFX, Component)

 public:
  static float HitStop();  // seconds for which what strikes stays with its victim

  void OnCreate() override;
  void OnFirstFrame() override { Start(StartUp()); }
  void OnEachFrame() override;

 protected:
  virtual void SetUp() = 0;  // once the power is ready
  virtual void OnActiveChanged(bool isActive) = 0;
  void Wear(SkinElement& weapon);

 private:
  Routine StartUp();

  Ref<AimedPower> power;
};

}  // namespace game
