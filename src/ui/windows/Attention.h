#pragma once

#include <functional>

#include "engine/base/Tracked.h"
#include "foundation/core/Engine.h"

namespace game {

// Is the player busy? What takes him up enters itself here, and whatever would come in between asks, saying what for.
//   Attention::Enter(this, Attention::Prize, [this] { return IsShown(); });
//   if (Attention::IsTaken(Attention::ToOffer)) return;
class Attention {
 public:
  enum By {
    Popup = 1,  // any but those that only tell something
    Offer = 2,
    Prize = 4,   // or his first hero and his name, without which nobody can join his friends
    Result = 8,  // of his match
    Ad = 16,
    Consent = 32,
    Loading = 64,
    Friends = 128,  // whose question may still wait, or who were just let in
  };
  // Each is what it waits for.
  enum For {
    ToOffer = Popup | Offer | Prize | Ad | Consent | Loading,
    ToShowHeroes = ToOffer,
    ToQuit = ToOffer,
    ToAsk = ToOffer & ~Offer,  // in the name of friends, who go before what the game suggests
    ToPickHero = Popup,
    ToCallBots = Prize | Result | Ad | Friends,  // a match would answer no to a friend in his place
    ToJoinOthers = Prize | Result,               // who have begun to wait for him
  };

  static void Enter(Tracked* owner, By what, std::function<bool()> isOpen);  // once, for as long as the owner lives
  static bool IsTaken(int by);
};

}  // namespace game
