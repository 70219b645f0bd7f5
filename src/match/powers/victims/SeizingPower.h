#pragma once

#include "engine/world/Clock.h"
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
  virtual void TellOfVictims() {}                                 // host: to those who have just joined

  // On a client that hears late of a hold, which has so many seconds left. `begin` starts it anew.
  template <class Controller>
  void Resume(uint32_t characterNetId, float left, const Ref<Controller>& etalon,
              std::function<void(Controller&)> begin) {
    auto resume = [=](const Ref<game::Hero>& victim, double seconds) {
      Controller& controller = Controller::For(victim, etalon);
      if (controller.IsBusy()) return;  // it has been here all the time
      begin(controller);
      if (controller.IsEnabled()) controller.EndIn(seconds);  // else there was nothing to hold him by
    };
    Start(WhenThere(characterNetId, Clock::Now() + left, resume));
  }

  // None where the character or the power isn't there yet, as for somebody who has just joined.
  Ref<game::Hero> VictimOf(uint32_t characterNetId) const;

 private:
  Ref<game::Hero> NearestVictim();
  Routine WhenThere(uint32_t characterNetId, double end,
                    std::function<void(const Ref<game::Hero>& victim, double left)> resume);
};

}  // namespace game
