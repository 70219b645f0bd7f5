#pragma once

#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Painter.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Sky.h"
#include "engine/graphics/Window.h"
#include "engine/physics/Collider.h"
#include "foundation/core/Prefabs.h"
#include "match/RoofMatch.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "support/PictureWorld.h"

namespace game {

// A match on a lawn with a host who sees and hears it. Its players are "ann", the host herself in the blue team, and
// others who join.
struct BrawlStage : RoofMatch {
  Peer& host;

  explicit BrawlStage(int width = 1600, int height = 900) : host(OpenHost(width, height)) {}

  Hero& AddHero(const Text& playerId, uint8_t team, Vector3 position, float turn, const Text& heroId = "h_panda") {
    PlayerData* record = Record(host, playerId);
    return host.In([&]() -> Hero& {
      record->SetTeamID(team);
      NetworkCharacter* character = Clone(Prefabs::GetCharacter<NetworkCharacter>(heroId), position, Euler(0, turn, 0));
      character->SetControllerID(record->ControllerID());
      character->SetHealth(1000);
      net::NetworkServer::Spawn(character->GetObject());
      return *character->Hero();
    });
  }

  void Hit(const Text& attacker, const Text& victim, DamageType type, DamageFlags flags = DamageFlags::None) {
    PlayerData *from = Record(host, attacker), *to = Record(host, victim);
    host.In([&] {
      to->Character()->SetHealth(to->Character()->Health() - 100);
      ModeEventsBase::RaiseOnPlayerTookDamage(from, to, 100, type, flags);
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
    Peer& host = AddPeer("Rooftop");
    host.In([&] {
      EXPECT_TRUE(Window::Open({.width = width, .height = height, .isHidden = true}));
      Painter::Current->isBlind = true;
      net::NetworkServer::OverrideHeadlessValue(false);  // the roof was there before the window
      Build();
    });
    return Start(host, "ann");
  }
  static void Build() {
    ClearRoof();
    NewObject("Sky")->AddComponent<Sky>();
    NewObject("Sun")->AddComponent<Light>()->GetTransform()->SetEulerAngles({48, 28, 0});
    Object* lawn = NewObject("Lawn");
    lawn->SetLayer(Layers::Index("Environment"));
    lawn->AddComponent<MeshRenderer>()->mesh = Resources::Load<Mesh>("Meshes/Yard");
    BoxCollider* ground = lawn->AddComponent<BoxCollider>();
    ground->center = {0, -1, 0}, ground->size = {100, 2, 100};
    Clone(Resources::Load<Object>("Prefabs/Match/Presentation"));
  }
};

}  // namespace game
