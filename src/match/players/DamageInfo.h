#pragma once

#include "engine/base/Names.h"
#include "engine/base/Tracked.h"
#include "engine/base/Vector3.h"
#include "foundation/core/Engine.h"
#include "foundation/core/Flags.h"

namespace game {

class DamagableObject;
class Hero;
class InteractableObject;
class PlayerData;

enum class DamageType : uint8_t {
  DeadlyCollider = 0,    // hazards that kill
  KnockOutCollider = 1,  // hazards that knock out
  Headbutt = 2,
  LeftPunch = 3,
  RightPunch = 4,
  LeftKick = 5,
  RightKick = 6,
  ThrownObject = 20,
  AgeDecay = 30,  // of clones
  Magic = 35,
  Fire = 38,
  Projectile = 40,
};
ENUM_NAMES(DamageType, DeadlyCollider, KnockOutCollider, Headbutt, LeftPunch, RightPunch, LeftKick, RightKick,
           ThrownObject, AgeDecay, Magic, Fire, Projectile)
constexpr bool IsKick(DamageType type) { return type == DamageType::LeftKick || type == DamageType::RightKick; }

enum class DamageFlags : uint8_t { None = 0, Critical = 2, PowerPunch = 4 };
ENUM_NAMES(DamageFlags, None, Critical, PowerPunch)
constexpr DamageFlags operator|(DamageFlags a, DamageFlags b) { return DamageFlags(int(a) | int(b)); }

constexpr bool IsHeavy(DamageType type, DamageFlags flags) {
  return IsFlagSet(flags, DamageFlags::Critical | DamageFlags::PowerPunch) || IsKick(type) ||
         type == DamageType::ThrownObject;
}

// A blow as the host deals it, to whatever takes damage.
struct DamageInfo {
  DamageType damageType = DamageType::DeadlyCollider;
  DamageFlags damageFlags = DamageFlags::None;
  Ref<Hero> aggressor;                            // who is credited with it
  Ref<InteractableObject> aggressorInteractable;  // what struck
  Ref<DamagableObject> victim;
  Vector3 hitNormal;
  float value = 0;

  static DamageInfo Create(Ref<Hero> aggressor, DamageType type, DamageFlags flags = DamageFlags::None, float value = 0,
                           Ref<InteractableObject> aggressorInteractable = {}, Vector3 hitNormal = {}) {
    return {type, flags, aggressor, aggressorInteractable, {}, hitNormal, value};
  }
  void SetVictim(Ref<DamagableObject> target) { victim = target; }
};

// What every peer hears of a blow that hurt a player, knocked him out or killed him.
struct Hit {
  Ref<PlayerData> attacker;  // none after an accident
  Ref<PlayerData> victim;
  DamageType type = DamageType::DeadlyCollider;
  DamageFlags flags = DamageFlags::None;
  uint16_t amount = 0;  // 0 with a knock-out or a death
};

}  // namespace game
