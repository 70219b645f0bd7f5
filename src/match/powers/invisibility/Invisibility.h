#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/base/Curve.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "foundation/core/TrackableValue.h"
#include "match/hero/power/Superpower.h"
#include "match/players/DamageInfo.h"
#include "match/rules/modes/chicken/ChickenTarget.h"
#include "models/MinMax.h"

namespace engine {
class AudioSource;
}

namespace game {

class PlayerData;

struct InvisibilityProperties {
  DESCRIBED(InvisibilityProperties)
  FIELD(disableEnergyCollectionWhenInvisible, bool) = true;
  FIELD(dissolveDuration, float) = 0.7f;
  FIELD(spottedDuration, float) = 1;  // after it has hurt somebody
};

// While its button is down nobody aims at the hero, and it fades away. Its own side still sees it faintly; opponents
// do for a moment after it has hit.
class Invisibility : public Superpower {
  DESCRIBED(Invisibility, Superpower)

 public:
  enum class InvisibleState { Idle, Dissolve, Invisible };

  InvisibilityProperties Props;
  InvisibleState State() const { return state; }  // of what this peer draws
  float Alpha() const { return m_alpha; }

  int OverrideSkinVisibility(int visibleAreas) override { return state == InvisibleState::Idle ? visibleAreas : 0; }

  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  Routine StartUp() override;

 private:
  void SetUpLook();
  void Control();
  void SetInvisible(bool value);

  bool IsInLocalTeam() const;
  void ForMaterials(FunctionRef<void(Material&)> change);  // body and clothes
  void UpdateOpacity();
  void SetAlpha(float value);
  void OnAlphaChanged();
  void OnStateChanged();
  void ShowSigns();
  void SetCurrentShader(const Ref<Shader>& shader);
  void OnShaderChanged();
  void OnInvisibleChanged(bool value);
  void OnPlayerTookDamage(const Hit& hit);

  FIELD(rimInvisible, MinMaxFloat) = {0.4f, 0.7f};
  FIELD(rimInvisibleColor, Color) = Color(44, 111, 168, 255) / 255;
  FIELD(invisibleInSfx, Ref<AudioClip>);
  FIELD(invisibleOutSfx, Ref<AudioClip>);
  FIELD(characterDissolve, Ref<Shader>);
  FIELD(characterInvisible, Ref<Shader>);
  FIELD(characterInvisibleSilhouette, Ref<Shader>);  // for its own player
  FIELD(invisibilityIcon, Ref<Sprite>);
  FIELD(dissolveRamp, Ref<Texture>);
  FIELD(dissolveMap, Ref<Texture>);
  FIELD(dissolveCurve, Curve) = Curve::Linear(0, 0, 1, 1);
  FIELD(visibleAlpha, float) = 0.35f;

  SyncVar<bool> isInvisible{this};
  TrackValueChange<bool> trackIsInvisible;
  bool isPressedAgain = false;  // on this device, since it was over: the host hasn't answered yet
  Ref<AudioSource> audioSource;
  float m_alpha = 1;
  InvisibleState state = InvisibleState::Idle;
  Ref<Shader> m_currentShader;  // none: the hero's own
  double spottedUntilTime = 0;  // game time
  Color defaultBodyColor;
  ChickenTarget::TargetType defaultChickenTargetType = ChickenTarget::TargetType::RunFrom;
};

}  // namespace game
