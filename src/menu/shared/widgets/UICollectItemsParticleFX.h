#pragma once

#include "engine/canvas/UiRect.h"
#include "engine/graphics/Particles.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/time/TaskContainer.h"
#include "ui/localization/LocalizedText.h"
#include "ui/sound/SoundClipAction.h"

namespace game {

// Flies what was won to its counter, piece by piece. Its particles live in local space; lengths are the canvas's units.
//   effect->Play(keys, Vector2(cell->Position()));
class UICollectItemsParticleFX : public Component, public ITaskListener {
  DESCRIBED(UICollectItemsParticleFX, Component)

 public:
  struct KeyParticle {
    double startTime = 0, endTime = 0;
    bool emit = true;  // else it only counts
    Particle emitParams;
  };

  FIELD(attractParticle, Ref<ParticleSystem>);
  FIELD(finishParticle, Ref<ParticleSystem>);
  FIELD(countText, Ref<LocalizedText>);
  FIELD(spawnParticleSfx, SoundClipAction);
  FIELD(finishParticleSfx, SoundClipAction);
  FIELD(overrideEndPosition, Ref<UiRect>);
  FIELD(maxParticleEmitCount, int) = 80;
  FIELD(distanceBasedLifetime, bool) = false;
  FIELD(distancePerSecond, float) = 1;
  FIELD(countTextDeltaPosition, Vector2) = Vector2(0, 1);
  FIELD(countTextFormat, Text) = "+{0}";

  List<KeyParticle> Scheduled, Playing, Finished;
  int UnderWay() const { return Scheduled.Count() + Playing.Count(); }

  void TaskInvoke() override;
  virtual float FXInterval() const { return 0.06f; }  // between two sounds
  void OnFirstFrame() override;
  virtual void Play(int keyCount, Vector2 worldPosition);
  virtual void Stop();

 protected:
  virtual void OnPlay();
  virtual void OnFinished();
  virtual void OnParticleSpawn();
  virtual void OnParticleFinished();

 private:
  Particle Throw(Vector3 from, float seconds) const;
  void ShowCount(Vector3 from);
  bool IsDue(double& lastTimestamp) const;
  void End();

  double lastSpawnFXTimestamp = 0, lastFinishFXTimestamp = 0;
  int taskId = 0;
};

// The same into bars, which lack what is still under way.
class UICollectIntoSlidersFX : public UICollectItemsParticleFX {
  DESCRIBED(UICollectIntoSlidersFX, UICollectItemsParticleFX)

 public:
  FIELD(readyToClaimSfx, SoundClipAction);  // as the first bar becomes full

  virtual void UpdateSliders(int delta) = 0;  // from what the player has
  void Stop() override;

 protected:
  static constexpr float kFull = 0.99f;

  virtual float FirstFill() const = 0;  // 1 without a bar
  void OnPlay() override;
  void OnFinished() override;
  void OnParticleFinished() override;

 private:
  bool readyToClaimSfxTriggered = false;
};

}  // namespace game
