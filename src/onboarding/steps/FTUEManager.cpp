/*
 * Leads a new player through a chain of scenarios, with the index of the current one as his stored
 * progress. Once the menu is ready and the consent window is closed, Check looks for the first
 * unfinished scenario, finishes the one before and begins the found one; it runs again whenever
 * the arena element is shown. At the end of the chain the manager destroys its object. Whoever
 * wants no guide is given a hero instead and never enters the chain.
 */
#include "onboarding/steps/FTUEManager.h"

#include "backend/client/modules/UserGroups.h"
#include "engine/graphics/Sprite.h"
#include "engine/world/WorldSettings.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/NextMatch.h"
#include "models/RoomExtensions.h"
#include "onboarding/steps/FTUEDisableElements.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "onboarding/steps/scenarios/MatchScenarios.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/social/TesselRooms.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "ui/core/UIElement.h"

namespace game {

REGISTER(FTUEManager);

namespace {

const PersistentBool kWasUnwanted{"ftue_unwanted"};  // by this account, as earlier versions noted it

// Whoever says on the command line where he wants to be needs no guide. His progress stays as it is.
bool IsGuideUnwanted() {
  const WorldSettings& settings = *WorldSettings::Current;
  std::string scene = settings.ArgumentAfter("-scene");
  return FTUEManager::UnwantedBy.Value().Contains(LocalPlayerInfo::PlayerID()) || kWasUnwanted ||
         settings.HasArgument("-anyhero") || NextMatch::IsOrdered() || (!scene.empty() && scene != "Start");
}

// Notes under the account's id what the older note or -anyhero says. The other reasons, -scene and
// an ordered match, aren't stored. Add tells whether the id is new, so the value is written once
// for each account.
void RememberWhoWantsNone() {
  if (!kWasUnwanted && !WorldSettings::Current->HasArgument("-anyhero")) return;
  Set<Text> players = FTUEManager::UnwantedBy;
  if (players.Add(LocalPlayerInfo::PlayerID())) FTUEManager::UnwantedBy.SetValue(players);
}

}  // namespace

void FTUEManager::OnCreate() {
  // Check falls back on the first scenario and FirstUnfinished returns the first match, so both
  // rely on this order.
  std::ranges::sort(Scenarios, {}, [](const Ref<FTUEScenario>& scenario) { return scenario->Index(); });
  if (Index != FTUE_FINISHED_INDEX && !IsGuideUnwanted()) *FirstSteps::Guide = this;
}

void FTUEManager::OnFirstFrame() {
  // Finished progress without a first hero doesn't end it here: OnMenuReady will set the index
  // back and start the chain anew.
  if (Index == FTUE_FINISHED_INDEX && FTUEScenarioPickHero::FirstHero()) return Destroy(GetObject());
  // Comes before the question whether a guide is wanted, because those who want none get their
  // hero in OnMenuReady too.
  MenuManager::IsReady->AddListener({this, &FTUEManager::OnMenuReady}, true);
  if (IsGuideUnwanted()) return;
  *FirstSteps::Guide = this;
  MenuManager::Inst()->navigationManager.arenaElement->onShowKadraEvents.Add(this, &FTUEManager::OnShowArenaElement);
  TesselManager::Inst()->Rooms->Room.AddListener({this, &FTUEManager::LeaveEmptyRoom}, true);
}

void FTUEManager::OnMenuReady(bool isReady) {
  if (!isReady) return;
  RememberWhoWantsNone();
  if (IsGuideUnwanted()) return GetScenario<FTUEScenarioPickHero>()->TakeAnyHero();
  // The progress is the device's. At another backend it meets an account that has nothing yet.
  if (!FTUEScenarioPickHero::FirstHero()) Index.SetValue(Index.DefaultValue);
  Start(CheckAfterConsent());
}

Routine FTUEManager::CheckAfterConsent() {
  while (PrivacyConsent::IsOpened()) co_await NextFrame();
  Check();
}

// Showings before that are passed over without loss, as CheckAfterConsent makes the first check by
// itself.
void FTUEManager::OnShowArenaElement() {
  if (MenuManager::IsReady->Value && !PrivacyConsent::IsOpened()) Check();
}

// His friends have gone. No match can start there without them, but home's button, to which he is led, would bring him
// back.
void FTUEManager::LeaveEmptyRoom(Shared<RoomModel> room) {
  // Holds up to and including the first match; later he may sit alone in a room. One other user in
  // a seat is enough to stay.
  if (!room || Index > GetScenario<FTUEPlayFirstMatch>()->Index()) return;
  for (const Shared<RoomMemberGroup>& group : room->groups)
    for (const Shared<RoomMember>& seat : group->members)
      if (seat && RoomExtensions::IsUser(*seat) && seat->id != LocalPlayerInfo::PlayerID()) return;
  TesselManager& session = *TesselManager::Inst();
  // He is leaving already, so no second request is sent.
  if (session.Client->Groups->LeavingRequests.Contains(room->id)) return;
  session.Rooms->Leave({this, [] { MenuManager::Inst()->navigationManager.arenaElement->Show(); }});
}

// ---- The chain

void FTUEManager::Check() {
  if (Index == FTUE_FINISHED_INDEX) return Destroy(GetObject());
  Ref<FTUEScenario> current = ScenarioAt(Index);
  // The stored index may belong to no scenario; then the chain starts from its first one.
  if (!current) current = Scenarios.First();
  // With scenarios 10, 20 and 30, the index at 10 and the first two finished, next is 30. Finish
  // is called for 10 alone, so 20 is skipped without an event, and 30 begins.
  const int next = FirstUnfinished(current->Index());
  Index.SetValue(next);
  if (next != current->Index()) Finish(*current);
  if (next != FTUE_FINISHED_INDEX) return Begin(ScenarioAt(next));
  Destroy(GetObject());
  tutorialScenario->ShowUI();
}

Ref<FTUEScenario> FTUEManager::ScenarioAt(int index) const {
  auto found = Scenarios.Find([&](const Ref<FTUEScenario>& scenario) { return scenario->Index() == index; });
  return found ? *found : nullptr;
}

// Unfinished scenarios before `from` are not looked at, so the progress never goes back here.
int FTUEManager::FirstUnfinished(int from) const {
  for (const Ref<FTUEScenario>& scenario : Scenarios)
    if (scenario->Index() >= from && !scenario->IsFinished()) return scenario->Index();
  return FTUE_FINISHED_INDEX;
}

void FTUEManager::Finish(FTUEScenario& scenario) {
  scenario.OnFinish();
  GameEvents::OnFTUE_StepFinished->RaiseGuarded(scenario.Index(), scenario.GetName());
  if (debug) Log::Info(Format("FTUE step finished: [{0}] {1}", scenario.Index(), scenario.GetName()));
}

void FTUEManager::Begin(const Ref<FTUEScenario>& scenario) {
  // Check comes here on each showing of the arena element, and a scenario that is already playing
  // must not begin twice.
  if (std::exchange(playing, scenario) == scenario) return;
  scenario->OnBegin();
  if (debug) Log::Info(Format("FTUE step begin: [{0}] {1}", scenario->Index(), Text(scenario->Info().name)));
}

}  // namespace game
