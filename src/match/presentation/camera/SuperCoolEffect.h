#pragma once

#include "engine/base/Event.h"
#include "engine/motion/Tween.h"
#include "foundation/core/MonoSingleton.h"
#include "match/players/DamageInfo.h"
#include "match/presentation/camera/RendererStates.h"
#include "online/records/MatchTypes.h"
#include "ui/sound/SoundIdentityReferenceArray.h"

namespace engine {
class Canvas;
class Light;
class ParticleSystem;
}  // namespace engine

namespace game {

class AnchoredVirtualCamera;
class CameraAnchor;
class CrownObject;
class Hero;
class PlayerData;
enum class FootballEventType : uint8_t;

// The kill cam: for a moment only those are seen whom it is about, before a coloured panel, while the camera swings.
// Others hold back what they show and play meanwhile.
class SuperCoolEffect : public MonoSingleton<SuperCoolEffect> {
  DESCRIBED(SuperCoolEffect, MonoSingleton<SuperCoolEffect>)

 public:
  using Parents = List<Ref<Transform>>;  // all below them stays visible; entries may be none

  static inline PerWorld<Event<>> OnPlay, OnStop;
  // Listeners add what belongs in the picture: the aggressor's turret, the goal nearest to the ball's place.
  static inline PerWorld<Event<PlayerData*, Parents*>> OnProjectileShown;
  static inline PerWorld<Event<Vector3, Parents*>> OnGoalShown;

  FIELD(effectDuration, float) = 1.1f;  // seconds of game time

  bool IsPlaying() const { return isPlaying; }
  void SetIsPlaying(bool value);
  // Asked in each frame, also on servers, which have none: so it doesn't search.
  static bool IsPlayingNow() { return HasInstance() && Inst()->IsPlaying(); }

  // All below it is hidden with the arena from now on, also when it appears meanwhile. Scene, networked objects, skins
  // and afterimages need no call.
  static void DefineStates(Object* root);

  // Refused while it plays; the second one also after the match.
  void Play(bool isBlue, float duration, bool shakeCamera, const Parents& skipParents);
  void PlayDirected(bool isBlue, float duration, Vector3 direction, bool shakeCamera, const Parents& skipParents);

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void Init();
  void Track(Component* target);
  void EnableEffect(bool isBlue, float duration, bool shakeCamera, const Parents& skipParents);
  void Swing(float duration);
  void SwingTo(Quaternion start, float widest, float duration);
  void LookAtGoal(Vector3 scorer, Vector3 ball);
  Routine EndAfter(float duration);
  void DisableEffect();
  void DisableStates();
  void Hide(IRendererState& state) const;
  void RestoreStates();
  void DropDeadStates();

  void ShowDefeat(const Hit& hit, Parents shown);
  void OnPlayerKnockedOut(const Hit& hit);
  void OnPlayerKilled(const Hit& hit);
  void OnCrownOwnerChanged(Ref<PlayerData> owner, Ref<PlayerData> former, CrownObject* crown);
  void OnFootbalEvent(FootballEventType type, Ref<PlayerData> scorer);

  FIELD(effectCanvas, Ref<Canvas>);
  FIELD(speedLines, Ref<ParticleSystem>);
  FIELD(directedSpeedLines, Ref<ParticleSystem>);
  FIELD(bluePanel, Ref<Object>);
  FIELD(redPanel, Ref<Object>);
  FIELD(whenToPlayKoEffect, List<GameplayMode>) = {GameplayMode::Brawl, GameplayMode::Practice};
  FIELD(whenToPlayKillEffect, List<GameplayMode>) = {GameplayMode::Brawl, GameplayMode::Practice};
  FIELD(effectLightIntensity, float) = 2;
  FIELD(goalDistance, float) = 11;  // from which a goal is shown, with ball and scorer
  FIELD(positiveSwooshSfx, SoundIdentityReferenceArray);
  FIELD(negativeSwooshSfx, SoundIdentityReferenceArray);

  std::vector<std::unique_ptr<IRendererState>> states;
  Parents m_Shown;  // by the last one that played
  bool isPlaying = false;
  Ref<AnchoredVirtualCamera> virtualCamera;
  Ref<CameraAnchor> coolCameraAnchor;  // inactive at first: it contains everything, so the camera must not find it
  float m_UsualDistance = 0;           // of that zone
  Ref<Transform> m_Sight;              // where a goal was shot
  Tween coolCameraTween;
  Ref<Light> dynamicLight;
  float defaultLightIntensity = 1;
};

// Hides the bars over all heroes while the kill cam plays, also over those that it shows.
class SuperCoolEffectOptions : public Component {
  DESCRIBED(SuperCoolEffectOptions, Component)

 public:
  void OnFirstFrame() override;

 private:
  void ShowHeroCanvases(bool visible);
};

// On the root of a networked object.
class SuperCoolEffectOverride : public Component {
  DESCRIBED(SuperCoolEffectOverride, Component)

 public:
  FIELD(ignored, bool) = false;  // the kill cam never hides it
};

}  // namespace game
