#pragma once

#include "models/Fresh.h"
#include "models/TheoreticalItem.h"

// The player's missions as the backend keeps them among his cloud saves.
namespace game::tessel {

struct MissionReward {
  DESCRIBED(MissionReward)
  KEY(0, id, Text);  // of the item
  KEY(1, amount, int) = 0;
  KEY(2, expire, int64_t) = 0;  // UTC milliseconds; 0 for never

  MissionReward() = default;
  explicit MissionReward(const TheoreticalItem& item) : id(item.id), amount(item.amount), expire(item.expire) {}
  TheoreticalItem ToItem() const {
    TheoreticalItem item(id, amount);
    item.expire = expire;
    return item;
  }
};

struct Mission {
  DESCRIBED(Mission)
  KEY(0, id, int) = 0;
  KEY(1, tracker, Text);  // what counts for it
  KEY(2, target, int) = 0;
  KEY(3, progress, int) = 0;
  KEY(4, descriptionKey, Text);
  KEY(5, sprite, Text);
  KEY(6, video, Text);
  KEY(7, heroes, List<Text>) = Fresh;
  KEY(8, modes, List<Text>) = Fresh;
  KEY(9, parameters, Map<Text, Text>) = Fresh;  // of the tracker
  KEY(10, rewards, List<Shared<MissionReward>>) = Fresh;
};

struct MissionCollection {
  DESCRIBED(MissionCollection)
  KEY(0, missions, List<Shared<Mission>>) = Fresh;
  KEY(1, nextResetUTC, int64_t) = 0;  // when others take their place

  Shared<Mission> Find(int id) const {
    auto found = missions.Find([=](const Shared<Mission>& mission) { return mission && mission->id == id; });
    return found ? *found : nullptr;
  }
  void Put(const Shared<Mission>& mission, int replacedId) {  // once; at the end if that one isn't there
    if (Find(mission->id)) return;
    for (Shared<Mission>& each : missions)
      if (each && each->id == replacedId) return void(each = mission);
    missions.Add(mission);
  }
};

}  // namespace game::tessel
