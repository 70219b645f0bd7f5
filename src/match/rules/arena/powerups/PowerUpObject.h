/*
 * Declares a pickup whose state and place are kept in two synced variables. Each variable names a
 * hook that leads back to the public setter, so a change has the same effects wherever it arrives.
 * Owners follow it through OnActiveStateChanged.
 */
#pragma once

#include "match/net/NetworkObject.h"
#include "models/MinMax.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class Hero;
class Hero_VolumeTrigger;
class TweenPlayer;

// Charges the superpower of whoever walks into it.
class PowerUpObject : public NetworkObject<PowerUpObject> {
  DESCRIBED(PowerUpObject, NetworkObject<PowerUpObject>)

 public:
  FIELD(energyReward, MinMaxFloat) = {10, 10};
  FIELD(onClaimedSfx, SoundIdentityReference);
  FIELD(startTween, Ref<TweenPlayer>);  // its look comes, and goes
  FIELD(endTween, Ref<TweenPlayer>);

  Event<PowerUpObject*> OnActiveStateChanged;
  // Not synced: each peer stamps it from its own clock when SetIsActive changes the state.
  double LastActiveChangeTimestamp = 0;  // game time

  bool IsActive() const { return m_isActive; }  // there to be taken
  void SetIsActive(bool value);
  Vector3 Position() const { return m_position; }
  void SetPosition(Vector3 value);

  void OnCreate() override;
  void OnFirstFrame() override;

 private:
  void OnIsActiveSync(bool value);
  void OnPositionSync(Vector3 value);
  void Claim(Hero* hero);
  void Show();

  SyncVar<bool> m_isActive{this, &PowerUpObject::OnIsActiveSync};
  SyncVar<Vector3> m_position{this, &PowerUpObject::OnPositionSync};
  // Clients destroy it in their first frame, so SetIsActive touches it only where the server is
  // active.
  Ref<Hero_VolumeTrigger> volumeTrigger;
};

}  // namespace game
