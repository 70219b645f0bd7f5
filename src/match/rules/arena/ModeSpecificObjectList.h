#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "online/records/MatchTypes.h"

namespace game {

// Lets one arena serve several modes: it shows some objects and hides others in certain modes and stages of a match.
class ModeSpecificObjectList : public Component {
  DESCRIBED(ModeSpecificObjectList, Component)

 public:
  FIELD(targetStatuses, MatchStatus) = MatchStatus::None;  // any of them
  FIELD(targetModes, List<GameplayMode>);
  FIELD(activateObjects, List<Ref<Object>>);
  FIELD(deactivateObjects, List<Ref<Object>>);

  void Check();
  void UpdateActivity(bool filtersPassed);

  void OnCreate() override;
  void OnLateFrame() override;

 private:
  static void Switch(const List<Ref<Object>>& objects, bool active);

  static inline PerWorld<bool> s_IsGroundChanged;  // by any list, since the navigation mesh was built
};

}  // namespace game
