/*
 * Calls up clones of ann's hero for the tests and finds them on any peer by the number in their
 * record's id.
 */
#pragma once

#include "SeizeMatch.h"
#include "match/bots/AI_Controller.h"

namespace game {

struct CloneMatch : SeizeMatch {
  static constexpr const char *kMirror = "h_ginger_cat", *kShadow = "h_jaguar";

  static Ref<Hero> CloneNumber(Peer& peer, int number) {  // of ann's
    return peer.In([&] {
      Ref<PlayerData> record = PlayerData::FindById(Format("ann_{0}", number), true);
      return record && record->HasCharacter() ? record->Character()->Hero() : nullptr;
    });
  }
  // The number only picks which clone is returned; it has no say in which one is made.
  Ref<Hero> Summon(int number = 0) {
    host->In([&] { ann->Status->SetEnergy(100); });
    Press(ann->Input->Super, kStep);
    Run(0.1);
    return CloneNumber(*host, number);
  }
  static Vector3 PlaceOf(const Ref<Hero>& hero) { return hero->Body->Pelvis.Position(); }
};

}  // namespace game
