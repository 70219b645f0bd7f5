/*
 * Checks several times a second whether the far end of a link is within its height and distance
 * limits, and opens or closes the link accordingly. Bots are sent to wait or released when they
 * enter the volume, when the link changes, and when somebody enters or leaves the next platform's
 * volume. These events all end in Redirect, which decides from the link's state and the crowd at
 * that moment.
 */
#include "match/bots/PlatformOffMeshLink.h"

#include "engine/navigation/NavLink.h"
#include "match/bots/AI_Actions.h"
#include "match/bots/AI_Behaviour.h"
#include "match/bots/AI_Movement.h"
#include "match/bots/AI_VolumeTrigger.h"

namespace game {

REGISTER(PlatformOffMeshLink);

void PlatformOffMeshLink::OnCreate() {
  Volume = Get<AI_VolumeTrigger>();
  Link = Get<NavLink>();
  Volume->OnEnter.Add(this, &PlatformOffMeshLink::Redirect);
  if ((limitEndPositionY && limitYRelative) || limitLinkByDistance) Link->followEnds = true;
  if (setEndLinkParent) Link->end->SetParent(setEndLinkParent.Get());
}

void PlatformOffMeshLink::OnFirstFrame() {
  if (!nextPlatform) return;
  Ref<AI_VolumeTrigger> next = nextPlatform->Get<AI_VolumeTrigger>();
  // Arrivals and departures both change the count that IsNextCrowded reads, so the bots standing
  // here are redirected on either.
  for (auto* event : {&next->OnEnter, &next->OnExit}) event->Add(this, [this](AI_Controller*) { RedirectAll(); });
}

void PlatformOffMeshLink::OnEachFrame() {
  if (Clock::Now() < nextUpdateTimestamp) return;
  // The 1.0 keeps this from being an integer division: 20 looks in a second are 0.05 seconds
  // apart.
  nextUpdateTimestamp = Clock::Now() + 1.0 / updateFrequency;
  OnUpdate();
}

void PlatformOffMeshLink::OnUpdate() {
  const bool isUsable = IsUsable();
  // The new state is stored before RedirectAll runs, because Redirect reads it from the link.
  if (std::exchange(Link->activated, isUsable) != isUsable) RedirectAll();
  if (jumpVolume) jumpVolume->SetEnabled(isUsable);
}

float PlatformOffMeshLink::BaseY() const { return limitYRelative ? Link->start->Position().y : 0; }

bool PlatformOffMeshLink::IsUsable() const {
  const Vector3 end = Link->end->Position();
  // With the start at height 2 and the default limits 0 and 1, an end from 2 to 3 passes, both
  // bounds included.
  if (limitEndPositionY && (end.y < EndMinY() || end.y > EndMaxY())) return false;
  return activated && (!limitLinkByDistance || Distance(Link->start->Position(), end) <= maxLinkDistance);
}

bool PlatformOffMeshLink::IsNextCrowded() const {
  return limitHeroesInNextPlatform && nextPlatform && nextPlatform->Volume &&
         nextPlatform->Volume->InsideVolume.Count() > maxHeroesInNextPlatform;
}

void PlatformOffMeshLink::RedirectAll() {
  for (AI_Controller& bot : Volume->InsideVolume) Redirect(&bot);
}

void PlatformOffMeshLink::Redirect(AI_Controller* bot) {
  constexpr float kPatience = 25;  // seconds
  // This branch needs waitSpot to be set.
  if (!Link->activated || IsNextCrowded())
    return bot->Behaviour->StartAction(
        bot->Actions->GoToDestinationAndWait(waitSpot->Position(), kPatience, resetWaitPointWhenStrayed));
  bot->Actions->TerminateAction(AI_ActionState::GoToDestinationAndWait);
  // Any destination goes, also that of a bot which wasn't waiting, so a state that was walking
  // somewhere has to choose anew.
  bot->Movement->UnsetDestination();
}

}  // namespace game
