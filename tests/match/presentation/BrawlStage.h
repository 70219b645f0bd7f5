/*
 * Sets up a match on the roof whose host draws into a hidden window, for tests that need a picture
 * or a camera. The constructor opens the window, loads the arena and starts the host as "ann";
 * tests then place heroes with AddHero and stage blows with Hit. Painting is switched off except
 * during Save, so that long runs don't draw each frame.
 */
#pragma once

#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Window.h"
#include "foundation/core/Prefabs.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "support/PictureWorld.h"
#include "support/match/RoofMatch.h"

namespace game {

// A match whose host, "ann", sees and hears it. Tests place the heroes, around the middle of the roof's free side.
struct BrawlStage : RoofMatch {
  static constexpr Vector3 kMiddle{1.5f, 0.01f, -4};
  Peer& host;

  explicit BrawlStage(int width = 1600, int height = 900) : host(OpenHost(width, height)) {}

  void Adapt(GameModeSettings& rules) override {
    RoofMatch::Adapt(rules);
    rules.maxWaitTimeElapsedAction = InvalidMatchAction::KillServer;  // no bots come
    // Keeps the match from going active by itself; a test that needs that sets the status by hand.
    rules.maxPreperationDuration = 9999;
  }

  Hero& AddHero(const Text& playerId, uint8_t team, Vector3 position, float turn, const Text& heroId = "h_panda") {
    PlayerData* record = Record(host, playerId);
    return host.In([&]() -> Hero& {
      record->SetTeamID(team);
      // Cloned inactive, so that the controller and the choice to have no superpower are set
      // before the hero wakes. Spawning comes last, when team and health are in place too.
      NetworkCharacter* character =
          CloneInactive(Prefabs::GetCharacter<NetworkCharacter>(heroId), kMiddle + position, Euler(0, turn, 0));
      character->SetControllerID(record->ControllerID());
      character->Hero()->SpawnSuperpower = false;
      character->GetObject()->SetActive(true);
      character->SetHealth(1000);
      net::NetworkServer::Spawn(character->GetObject());
      return *character->Hero();
    });
  }

  // Takes 100 health and raises the event without any physical blow. From 1000 health a hero can
  // take nine and still have 100.
  void Hit(const Text& attacker, const Text& victim, DamageType type, DamageFlags flags = DamageFlags::None) {
    PlayerData *from = Record(host, attacker), *to = Record(host, victim);
    host.In([&] {
      to->Character()->SetHealth(to->Character()->Health() - 100);
      ModeEventsBase::RaiseOnPlayerTookDamage({from, to, type, flags, 100});
    });
  }

  void Save(const char* name) {  // one frame later
    host.In([] { Painter::Current->isBlind = false; });
    Run(kStep);
    host.In([&] {
      PictureWorld::Save(name, Screen::Capture());
      Painter::Current->isBlind = true;
    });
  }

 private:
  Peer& OpenHost(int width, int height) {
    Peer& host = AddPeer();
    host.In([&] {  // the window first: who sees nothing has nothing to show
      EXPECT_TRUE(Window::Open({.width = width, .height = height, .isHidden = true}));
      Painter::Current->isBlind = true;
      // Must come before the load, or the manager would go with the old scene.
      KeepAcrossScenes(host.manager->GetObject());
      Scenes::Load("Rooftop");
      host.world.Frame();
    });
    return Start(host, "ann");
  }
};

}  // namespace game
