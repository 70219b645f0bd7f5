#pragma once

#include "match/hero/power/Superpower.h"

namespace game {

// A power that is paid for once and falls upon the nearest opponent, however far away. What happens then is up to a
// VictimController on that hero.
class SeizingPower : public Superpower {
 public:
  void OnEachFrame() override;

 protected:
  Routine StartUp() override;  // with its consumer

  virtual bool IsSpared(game::Hero& opponent) = 0;
  virtual void Seize(uint32_t characterNetId) = 0;  // host; it is paid for

  bool IsOpponent(game::Hero& hero) const;                        // who has no team is against everybody
  void WatchOpponents(std::function<void(game::Hero&)> prepare);  // those that are there, and all that come
  // None where the character or the power isn't there yet, as for somebody who has just joined.
  Ref<game::Hero> VictimOf(uint32_t characterNetId) const;

 private:
  Ref<game::Hero> NearestVictim();
};

}  // namespace game
