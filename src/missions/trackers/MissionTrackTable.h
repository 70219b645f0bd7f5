#pragma once

#include <span>

#include "missions/trackers/TrackMission.h"

namespace game {

class IMissionTrackerFactory {
 public:
  virtual Shared<ITrackMission> Create(const Text& type, const Shared<tessel::Mission>& mission) const = 0;

 protected:
  ~IMissionTrackerFactory() = default;
};

// The trackers, by the keys that missions name them with.
struct MissionTrackTable {
  struct Row {
    std::string_view key;
    const IMissionTrackerFactory& factory;
  };
  static const std::span<const Row> Factories;

  static Shared<ITrackMission> Create(const Text& tracker, const Shared<tessel::Mission>& mission);  // or an error line
};

}  // namespace game
