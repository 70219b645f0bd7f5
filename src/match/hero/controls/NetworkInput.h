#pragma once

#include "engine/base/Curve.h"
#include "engine/base/Vector2.h"
#include "foundation/core/MonoSpawnable.h"
#include "match/net/InputMessage.h"

namespace game {

class NetworkPlayer;
class NetworkSteeringAssist;

// Sends the host what the local player does: each change at once, else a word now and then.
class NetworkInput : public MonoSpawnable<NetworkInput> {
  DESCRIBED(NetworkInput, MonoSpawnable<NetworkInput>)

 public:
  FIELD(analogueEasing, Curve) = Curve::Ease(0, 0, 1, 1);  // of how far the stick is pushed
  FIELD(enableSteeringAssist, bool) = true;                // the usual state of the next one
  bool SteeringAssist = true;                              // whether it is helped along ways and round corners

  // The controls on the screen: while they are hidden, keys and mouse do nothing either.
  static inline PerWorld<Ref<Object>> Controls;

  Ref<NetworkPlayer> Player;
  virtual uint8_t ControllerId() const;  // 0 until the host has given one

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  void OnLocal();
  void SendInput();
  void ReadButtons(bool isHeard);
  void FollowAim(bool isHeard);

  Ref<NetworkSteeringAssist> m_Steering;  // on his own machine
  InputMessage m_Input;                   // as last sent
  Vector2 m_LastSentMove, m_LastSentAim;
  double m_LastSentTimestamp = 0;
  Vector2 m_Aim;  // while its button is held
  bool m_IsAiming = false;
  int m_Owed = 0, m_OwedTaps = 0;  // copies of the last change that are still to go; of the last of a button
  InputMessage m_PutOff;           // pressed anew before their release was told
};

}  // namespace game
