/*
 * Adds to PowerMatch what tests of powers that seize or carry a hero share: further users with a
 * charged power, hits, and questions about who is held. Changes are made inside the host's world
 * and mostly followed by a short run, so that they have taken effect on return.
 */
#pragma once

#include "match/hero/BodyParts.h"
#include "match/hero/power/SuperpowerMaker.h"
#include "support/match/MoveHero.h"
#include "support/match/PowerMatch.h"

namespace game {

struct SeizeMatch : PowerMatch {
  Hero& AddUser(const Text& playerId, const Text& heroId, uint8_t team, Vector3 place, float turn = 0) {
    Hero& hero = AddHero(playerId, team, place, turn, heroId);
    host->In([&] {
      SuperpowerMaker::TrySpawn(&hero);
      hero.Status->SetEnergy(100);
    });
    Run(0.1);
    return hero;
  }

  void PutOn(const Ref<Transform>& deck, const Ref<Hero>& hero) {
    // MoveHero takes an offset, hence the subtraction. The pelvis starts 0.6 m above the deck and
    // has 0.4 s to settle.
    host->In([&] { MoveHero(*hero, deck->Position() + Vector3(0, 0.6f, 0) - hero->Body->Pelvis.Position()); });
    Run(0.4);
  }

  void Hurt(const Ref<Hero>& victim, float damage = 1) {
    host->In([&] { victim->Status->AddDamage(DamageInfo::Create(ann, DamageType::LeftPunch, {}, damage)); });
    Run(0.12);
  }

  template <class Controller>
  Ref<Controller> ControllerOn(Peer& peer, const Ref<Hero>& hero) {
    Ref<Hero> there = On(peer, hero);
    return peer.In([&] { return Controller::Of(there); });
  }
  template <class Controller>
  bool IsHeldBy(const Ref<Hero>& hero, Peer* peer = nullptr) {
    Ref<Controller> controller = ControllerOn<Controller>(peer ? *peer : *host, hero);
    // A hero without such a controller counts as not held.
    return controller && controller->IsBusy();
  }

  float EnergyOf(const Ref<Hero>& hero) {
    return host->In([&] { return hero->Status->Energy(); });
  }
  float LossOf(const Ref<Hero>& hero) {
    return host->In([&] { return hero->Status->maxHealth - hero->Status->Health(); });
  }
};

}  // namespace game
