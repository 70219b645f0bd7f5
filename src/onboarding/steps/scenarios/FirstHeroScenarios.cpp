/*
 * Takes a new player from the choice of his first hero through the tutorial's match to the present
 * in which that hero appears. A pick is claimed at the backend, and the answer updates the
 * inventory, which FirstHero searches to tell whether the step is done. The tutorial scene loads
 * only when no friends, popup or toast hold him back. The present has no list of its own and locks
 * and unlocks through the tutorial scenario.
 */
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"

#include "backend/client/modules/UserData.h"
#include "backend/client/modules/UserGroups.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/Economy.h"
#include "match/rules/GameplayConst.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/heroes/pick/PickHeroScene.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/PlayButton.h"
#include "models/TitleSettings.h"
#include "onboarding/steps/FTUEManager.h"
#include "online/Errands.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "online/social/TesselRooms.h"
#include "ui/core/UIButton.h"
#include "ui/windows/Attention.h"
#include "ui/windows/UILoadingWindow.h"
#include "ui/windows/UIPopup.h"
#include "ui/windows/UISceneLoader.h"

namespace game {

REGISTER(FTUEScenarioPickHero);
REGISTER(FTUEScenarioTutorial);
REGISTER(FTUEUnlockFirstHero);

namespace {

constexpr double kPause = 2;  // s, before a hero whom nobody has picked is asked for again

const List<Text>& OfferedHeroes() { return Title::Settings->Progress.Value->chooseInitialHero; }
void AllowPlaying(bool isAllowed) { MenuManager::Inst()->playButton->Button()->SetInteractable(isAllowed); }

// The callback follows an error as well.
void Claim(const Text& heroId, const Callback<>& then) {
  TesselManager& session = *TesselManager::Inst();
  auto onChosen = [&session, then](const tessel::ChooseInitialHeroResponse& response) {
    // The inventory is updated before the callback, because both users of Claim then test whether
    // he owns a hero.
    session.Inventory->Update(*response.inventory);
    then();
  };
  auto onError = [&session, then](const tessel::ErrorResponse& error) {
    // Just the inventory is asked for, and just on Forbidden. After other errors it stays as it
    // was, so the caller still finds no hero and claims or asks again.
    tessel::CombinedDataParams inventory;
    inventory.userInventory = true;
    if (error.code == int(tessel::ErrorCode::Forbidden)) session.User->FetchCombinedData(inventory);  // he has one
    then();
  };
  session.Client->Inventory->ChooseInitialHero.Execute({.heroId = heroId}, {&session, onChosen}, {&session, onError});
}

}  // namespace

// ---- The pick

Shared<InventoryHero> FTUEScenarioPickHero::FirstHero() {
  // An entry alone is not enough, as it may be locked. With several unlocked heroes the first in
  // the inventory's order is taken.
  for (const Shared<InventoryHero>& hero : TesselManager::Inst()->Inventory->Heroes)
    if (hero->IsUnlocked()) return hero;
  return {};
}

void FTUEScenarioPickHero::OnBegin() {
  OnUpdate();
  PickHeroScene::Create(OfferedHeroes(), {this, &FTUEScenarioPickHero::OnPicked});
}

void FTUEScenarioPickHero::OnUpdate() {
  AllowPlaying(false);
  HideUI();
}

// Whoever has played the tutorial before stays in this menu.
void FTUEScenarioPickHero::OnFinish() {
  AllowPlaying(true);
  ShowUI();
}

void FTUEScenarioPickHero::OnPicked(const Text& heroId) {
  if (IsFinished()) return manager->Check();  // an earlier pick has counted, but its answer was lost
  UILoadingWindow::Inst()->Show();
  Claim(heroId, {this, &FTUEScenarioPickHero::OnAnswered});
}

void FTUEScenarioPickHero::OnAnswered() {
  UILoadingWindow::Inst()->Hide();
  // Without a hero the whole pick begins again with a new scene, which is how he can retry after a
  // failed claim.
  IsFinished() ? manager->Check() : OnBegin();
}

void FTUEScenarioPickHero::TakeAnyHero() { Start(ClaimUntilOwned()); }

Routine FTUEScenarioPickHero::ClaimUntilOwned() {
  while (!IsFinished()) {
    // The callback shares the flag's ownership, so an answer that arrives after this routine has
    // been stopped still writes to living memory. Each round has a flag of its own.
    auto isAnswered = std::make_shared<bool>();
    Claim(OfferedHeroes().First(), [isAnswered] { *isAnswered = true; });
    co_await Until([&] { return *isAnswered; });
    // Follows success and failure alike. After an error it keeps the requests at least 2 s apart;
    // after a success the loop's test then ends the routine.
    co_await Seconds(kPause);
  }
}

// ---- The tutorial

bool FTUEScenarioTutorial::IsFinished() const { return FirstSteps::IsTutorialFinished || IsSkippedAbove(0); }

void FTUEScenarioTutorial::OnBegin() {
  OnUpdate();
  Start(LeaveOnceAlone());
}

// His leaving would answer for him, and a room's match would take him out of it. Nor would he learn why his friend's
// old link leads nowhere.
Routine FTUEScenarioTutorial::LeaveOnceAlone() {
  // The flag is kept from one call to the next. Once friends have held him back, leaving also
  // needs a signed-in session: if his room is there in one frame and gone in the next while he is
  // signed out, the wait goes on. Whoever had no friends waiting may leave without being signed
  // in.
  auto isAlone = [hasWaited = false]() mutable {
    const TesselManager& session = *TesselManager::Inst();
    const bool hasFriends = Attention::IsTaken(Attention::Friends) ||
                            !session.Client->Groups->JoiningRequests.IsEmpty() || session.Rooms->Current;
    hasWaited |= hasFriends;
    const bool isReading = Attention::IsTaken(Attention::Popup) || UIPopup::Toast()->IsOpen();
    return !hasFriends && !isReading && (!hasWaited || Errands::IsSignedIn());  // a broken line only hides his room
  };
  co_await Until(isAlone);
  UISceneLoader::LoadScene(GameplayConst::Scenes::Tutorial);
}

void FTUEScenarioTutorial::OnUpdate() {
  AllowPlaying(false);
  HideUI();
}

// ---- The present

void FTUEUnlockFirstHero::OnBegin() {
  // Needs an owned hero, since the result of FirstHero is dereferenced. The pick has the lower
  // index and is finished only with one.
  PresentBoxScene::Reward(FTUEScenarioPickHero::FirstHero()->id, {this, &FTUEUnlockFirstHero::OnRevealed});
  OnUpdate();
}

void FTUEUnlockFirstHero::OnRevealed() {
  // The flag lives in this object alone and has to be set before the manager checks.
  isFinished = true;
  manager->Check();
}

// This takes over the tutorial's HidesTeam too, so the team's heroes disappear along with the
// listed elements.
void FTUEUnlockFirstHero::OnUpdate() { manager->tutorialScenario->HideUI(); }
void FTUEUnlockFirstHero::OnFinish() { manager->tutorialScenario->ShowUI(); }

}  // namespace game
