#pragma once

#include "match/powers/victims/SeizingPower.h"

namespace game {

class IceBallTargetController;

struct IceBallProperties {
  DESCRIBED(IceBallProperties)
  FIELD(projectileSpeed, float) = 12;
  FIELD(attackDuration, float) = 0.5f;   // the ice forms
  FIELD(sustainDuration, float) = 4.5f;  // and holds
  FIELD(reduceDurationPerDamage, float) = 1;
  FIELD(freezeDamage, float) = 0;  // of the caster's attack, as the next
  FIELD(iterativeDamage, float) = 0;
  FIELD(iterativeDamageInterval, float) = 0.25f;  // part of the time that it holds
};

// Thrown with both hands, it freezes an opponent wherever he is.
class IceBall : public SeizingPower {
  DESCRIBED(IceBall, SeizingPower)

 public:
  IceBallProperties Props;

  void Freeze(uint32_t characterNetId);

  void OnEachFrame() override;

 protected:
  Routine StartUp() override;
  bool IsSpared(game::Hero& opponent) override;
  void Seize(uint32_t characterNetId) override { RpcFreeze.Everywhere(characterNetId); }

 private:
  void ThawEarly(uint32_t characterNetId, float sustainDuration);
  void TellOfVictims() override;
  void Resume(uint32_t characterNetId, float left);

  FIELD(controllerEtalon, Ref<IceBallTargetController>);

 public:
  ClientRpc<uint32_t> RpcFreeze{this, "RpcFreeze", &IceBall::Freeze};
  // Reports of hits get lost, and only the host knows of fire.
  ClientRpc<uint32_t, float> RpcThawEarly{this, "RpcThawEarly", &IceBall::ThawEarly};
  ClientRpc<uint32_t, float> RpcResume{this, "RpcResume", &IceBall::Resume};
};

}  // namespace game
