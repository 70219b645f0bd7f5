#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/powers/rage/RageProperties.h"
#include "ui/sound/SoundIdentityReference.h"

namespace net {
class NetworkIdentity;
}

namespace game {

class Rage;

// Turns a rage on and off by each peer's own clock, for what it sits under.
class RageTargetController : public MonoSpawnable<RageTargetController> {
  DESCRIBED(RageTargetController, MonoSpawnable<RageTargetController>)

 public:
  static Ref<RageTargetController> Of(uint32_t netId);

  uint32_t NetId() const;  // of what it sits under
  bool InRage() const { return inRage; }
  float TimeLeft() const;

  virtual Vector3 Position() const = 0;
  virtual uint8_t TeamId() const = 0;
  virtual bool CanBeInfected() const { return !inRage; }
  virtual void Apply(Rage& rage, bool infected, float duration);  // never shortens one

  void OnCreate() override;
  void OnEachFrame() override;

 protected:
  virtual bool IsControlledLocally() const = 0;
  virtual void OnInRangeChanged() = 0;  // inRage has
  void CalmDown();

  bool inRage = false;
  bool isInfected = false;
  RageProperties Props;  // of the last rage

 private:
  static constexpr double kNever = std::numeric_limits<double>::max();

  void SetInRage(bool value);

  FIELD(rageStartSfx, SoundIdentityReference);
  FIELD(rageEndSfx, SoundIdentityReference);
  FIELD(rageInfectSfx, SoundIdentityReference);

  Ref<net::NetworkIdentity> networkIdentity;
  float rageEndSfxDuration = 0;
  double rageUntilTime = 0, nextRageEndSfxPlayTime = kNever;  // game time
};

}  // namespace game
