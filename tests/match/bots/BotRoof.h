/*
 * Sets up a roof where the match doesn't begin, with helpers to place bots, knock them out and run
 * frames until something holds. AddBot makes a player record, then the character it controls, and
 * by default takes away the bot's own will, so that tests steer it through Movement and Actions.
 */
#pragma once

#include "foundation/core/Prefabs.h"
#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Attack.h"
#include "match/bots/AI_Controller.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_Relocate.h"
#include "match/bots/brawl/AI_BrawlBehaviour.h"
#include "match/hero/BodyParts.h"
#include "match/hero/Hero.h"
#include "match/hero/StatusHandler.h"
#include "match/net/InputState.h"
#include "support/match/RoofMatch.h"

namespace game {

// A roof before its match, with bots where a test puts them. They do nothing of their own accord.
struct BotRoof : RoofMatch {
  // Adds nothing to the base; it only takes the place of a behaviour that would give orders.
  struct Mind : AI_BehaviourBase {};

  Peer& host = Host("");

  void Adapt(GameModeSettings& rules) override {
    RoofMatch::Adapt(rules);
    // More players than the tests bring, so the match keeps waiting for them.
    rules.minRequiredPlayersPerTeam = 50;
  }
  BotRoof() {
    host.In([] { GameplayManager::Inst()->StartDefaultMode(); });
  }

  AI_Controller& AddBot(const Text& id, Vector3 place, uint8_t team, bool hasOwnWill = false) {
    return host.In([&]() -> AI_Controller& {
      PlayerData& record = *GameplayManager::Inst()->SpawnAIData(id, "", "h_panda", 0, 0);
      record.SetTeamID(team);
      AI_Controller& bot = *record.GetObject()->Get<AI_Controller>();
      if (!hasOwnWill) {
        bot.Behaviour = std::make_unique<Mind>();
        bot.Behaviour->SetUp(&bot);
        bot.Attack->AggressiveMode = false;
      }
      // Cloned inactive, so that the controller id and the superpower switch are set before the
      // character wakes. Only then is it spawned on the network.
      NetworkCharacter* character =
          CloneInactive(Prefabs::GetCharacter<NetworkCharacter>("h_panda"), place, Quaternion());
      character->SetControllerID(record.ControllerID());
      character->Hero()->SpawnSuperpower = false;
      character->GetObject()->SetActive(true);
      net::NetworkServer::Spawn(character->GetObject());
      return bot;
    });
  }

  static Vector3 At(const AI_Controller& bot) { return bot.hero->Body->AnchorSphere.Position(); }
  void KnockOut(AI_Controller& bot) {
    host.In([&] { bot.hero->Status->KnockOut(DamageInfo::Create({}, DamageType::KnockOutCollider)); });
  }
  template <class Test>
  bool RunUntil(Test test, double seconds) {  // whether it came to pass in time
    // Tests before each frame, so what is true already costs no frame. A test may also act, such
    // as by moving an object, and then does so once a frame.
    for (; seconds > 0; seconds -= kStep) {
      if (host.In(test)) return true;
      Frame();
    }
    return false;
  }
};

}  // namespace game
