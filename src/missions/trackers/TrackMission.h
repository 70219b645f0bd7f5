#pragma once

#include "engine/base/Shared.h"
#include "engine/base/Text.h"
#include "engine/base/Tracked.h"
#include "missions/trackers/MissionWays.h"

namespace game {

namespace tessel {
struct Mission;
}

// Watches the game for one unfinished mission, and raises its progress.
class ITrackMission : public Tracked {
 public:
  virtual const Text& Type() const = 0;  // its key in MissionTrackTable
  virtual const Shared<tessel::Mission>& Mission() const = 0;
  virtual void Init(const Text& type, const Shared<tessel::Mission>& mission) = 0;
  virtual void UpdateMission(const Shared<tessel::Mission>& mission) = 0;  // the same one, loaded anew
  virtual void OnGoClicked() = 0;                                          // leads the menu to where it can be done
  virtual void Destroy() = 0;
};

class TrackMission : public ITrackMission {
 public:
  const Text& Type() const override { return m_type; }
  const Shared<tessel::Mission>& Mission() const override { return m_mission; }
  void Init(const Text& type, const Shared<tessel::Mission>& mission) override;
  void UpdateMission(const Shared<tessel::Mission>& mission) override { m_mission = mission; }
  void OnGoClicked() override;
  void Destroy() override { EndLife(); }  // which silences all its listeners

  virtual bool MayProgress() const;

 protected:
  static constexpr double kLongAgo = -99;  // for moments that haven't been

  virtual void OnInit() {}  // listens

  void Advance(int steps = 1);  // up to the target; the manager hears of it
  void AdvanceIf(bool counts);  // one step, if it may
  bool TryGetNumber(int& number, const Text& key = "number") const;
  bool FitsHeroAndMode() const;  // the selected hero, the running mode
  static int TeamSize();         // of the player's team in the menu; 0 without one

  Text m_type;
  Shared<tessel::Mission> m_mission;
};

// A tracker whose go button opens a screen, too.
template <MissionWays::Screen screen, class Base = TrackMission>
class LeadsTo : public Base {
 public:
  void OnGoClicked() override {
    TrackMission::OnGoClicked();
    MissionWays::Show(screen);
  }
};

}  // namespace game
