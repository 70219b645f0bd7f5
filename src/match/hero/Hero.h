#pragma once

#include "foundation/core/MonoSpawnable.h"
#include "match/players/IHero.h"

namespace game {

class AimDriver;
class BodyParts;
class HeroTransformSyncher;
class Movement;
class NetworkCharacter;
class StatusHandler;
struct DamageInfo;
struct HeroComponentReferences;

// The root of one playable character, player or bot. Where a server runs it is a simulated body; elsewhere it shows
// what the server sends. Hero::Spawned holds those that have finished their start.
class Hero : public MonoSpawnable<Hero>, public IHero {
  DESCRIBED(Hero, MonoSpawnable<Hero>)

 public:
  Hero();
  ~Hero() override;

  // Whether heroes are simulated here without a match, too: for scenes that show how they move.
  static inline PerWorld<bool> IsSimulatedOffline;

  bool IsActive() const { return m_IsActive; }  // simulated here
  bool IsReady() const { return m_IsReady; }
  bool SpawnSuperpower = true;
  const Text& HeroId() const { return heroId; }

  std::shared_ptr<BodyParts> Body;  // another one while it has another size
  // The hero's own; never replaced.
  const std::unique_ptr<game::Movement> Movement;
  const std::unique_ptr<StatusHandler> Status;
  const std::unique_ptr<InputState> Input;
  const std::unique_ptr<HeroComponentReferences> Refs;  // presentation; empty on a headless process
  Ref<AimDriver> Targeting;                             // where it is simulated

  NetworkCharacter* Character();  // its vitals, and through them its player record
  HeroTransformSyncher* Syncher();
  Vector3 BreastPosition();      // as drawn, on every peer
  Vector3 LiveBreastPosition();  // for rules: slow motion draws a hero where it was
  void InitFields();             // once; may come before OnCreate
  Ref<Hero> AsHero() override { return this; }
  InputState& Controls() override { return *Input; }

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnPhysicsStep() override;
  void OnDestroying() override;

 private:
  Routine StartUp();
  void OnDamageReceived(Hero* aggressor, const DamageInfo& damage);
  void OnIsBeingRevivedChange(NetworkCharacter* character, bool isBeingRevived);

  FIELD(heroId, Text);
  bool m_IsActive = false;
  bool m_IsReady = false;
  bool m_FieldsInited = false;
  Ref<NetworkCharacter> m_Character;
  Ref<HeroTransformSyncher> m_Syncher;
};

}  // namespace game
