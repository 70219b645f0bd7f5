/*
 * Switches two lists of objects in opposite directions, depending on the match's mode and status.
 * Changes of either lead to Check, which passes its verdict through UpdateActivity to Switch. If a
 * switched object holds ground, a flag shared by all lists in the world asks for one rebuild of
 * the navigation at the frame's end.
 */
#include "match/rules/arena/ModeSpecificObjectList.h"

#include "engine/navigation/Navigation.h"
#include "engine/physics/Collider.h"
#include "engine/world/Object.h"
#include "foundation/core/Flags.h"
#include "match/players/ModeEventsBase.h"
#include "match/rules/ModeManagerBase.h"

namespace game {

REGISTER(ModeSpecificObjectList);

void ModeSpecificObjectList::OnCreate() {
  ModeEventsBase::OnGameplayModeChanged->Add(this, [this](GameplayMode) { Check(); });
  ModeEventsBase::OnMatchStatusChange->Add(this, [this](MatchStatus, MatchStatus) { Check(); });
  if (ModeManagerBase::HasInstance()) Check();
}

void ModeSpecificObjectList::Check() {
  Ref<ModeManagerBase> match = ModeManagerBase::Inst();
  UpdateActivity(match && targetModes.Contains(match->GameplayMode()) &&
                 IsFlagSet(targetStatuses, match->MatchStatus()));
}

void ModeSpecificObjectList::UpdateActivity(bool filtersPassed) {
  Switch(activateObjects, filtersPassed);
  Switch(deactivateObjects, !filtersPassed);
}

void ModeSpecificObjectList::Switch(const List<Ref<Object>>& objects, bool active) {
  for (const Ref<Object>& object : objects) {
    // Objects already in the wanted state are passed over, so they cause no needless rebuild.
    if (!object || object->IsActive() == active) continue;
    object->SetActive(active);
    for (const Ref<Collider>& collider : object->GetAllInChildren<Collider>())
      if (Navigation::IsGround(*collider)) *s_IsGroundChanged = true;
  }
}

// Once for all that a frame has switched, and only for a match that needs it.
void ModeSpecificObjectList::OnLateFrame() {
  // Without a mode manager the flag stays set, and the rebuild waits until there is one.
  if (!*s_IsGroundChanged || !ModeManagerBase::HasInstance()) return;
  *s_IsGroundChanged = false;
  Navigation::Build();
}

}  // namespace game
