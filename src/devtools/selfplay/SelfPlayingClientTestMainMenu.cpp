#include "devtools/selfplay/SelfPlayingClientTestMainMenu.h"

#include "backend/client/modules/Matchmaker.h"
#include "devtools/selfplay/Tour.h"
#include "devtools/selfplay/Walker.h"
#include "engine/base/Json.h"
#include "engine/world/Clock.h"
#include "engine/world/Random.h"
#include "engine/world/WorldSettings.h"
#include "foundation/core/Tools.h"
#include "match/session/GameServerConnector.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/economy/rewards/present/PresentBoxScene.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/economy/shop/StoreShelfHandler.h"
#include "menu/heroes/HeroDescriptionUI.h"
#include "menu/heroes/HeroManager.h"
#include "menu/shared/purchase/UIPurchaseButton.h"
#include "menu/shared/purchase/UIPurchasePopup.h"
#include "menu/shell/MenuManager.h"
#include "menu/social/play/MatchmakingUI.h"
#include "menu/social/play/PlayButton.h"
#include "menu/social/play/SelectGameModesButton.h"
#include "models/TitleSettings.h"
#include "net/NetworkTime.h"
#include "onboarding/steps/FTUEManager.h"
#include "onboarding/steps/scenarios/FirstHeroScenarios.h"
#include "online/LocalPlayerInfo.h"
#include "online/MatchSearch.h"
#include "online/Session.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/data/Title.h"
#include "telemetry/CrashlyticsManager.h"
#include "telemetry/analytics/FirebaseManager.h"
#include "telemetry/analytics/TesselAnalytics.h"
#include "telemetry/links/FirebaseDynamicLinks.h"
#include "ui/core/UIElement.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(SelfPlayingClientTestMainMenu);

namespace {

using Self = SelfPlayingClientTestMainMenu;
using HeroCell = Ref<HeroVisualizerListElement>;

constexpr double kOldestTicket = 60;  // s

MenuManager& Menu() { return *MenuManager::Inst(); }
using Session::Inventory;

template <class Service>
void End() {
  if (Ref<Service> service = Scenes::Find<Service>()) Destroy(service->GetObject());
}

void SkipFirstSteps() {
  if (Ref<FTUEManager> guide = Scenes::Find<FTUEManager>()) DestroyNow(Ref<Component>(guide));
  FirstSteps::Index.SetValue(FirstSteps::FTUE_FINISHED_INDEX);  // or the offers would wait for ever
}

Ref<UIButton> HomeButton(std::string_view name) {
  for (const Ref<UIButton>& button : Menu().navigationManager.arenaElement->GetAllInChildren<UIButton>())
    if (button->Name().View() == name) return button;
  Log::Error(Format("The home screen has no button {0}.", name));
  return {};
}

Ref<UIPurchaseButton> AnyPriceInShop() {
  const ShopManager& shop = *Menu().shopManager;
  double choice = Random::Unit();
  List<Ref<UIPurchaseButton>> prices;
  for (const auto& cell : (choice < 0.45  ? shop.dailyItemsShelf
                           : choice < 0.7 ? shop.chestsShelf
                                          : shop.coinsShelf)
                              ->visualizers)
    if (const Ref<UIPurchaseButton>& price = cell->purchaseButon; cell->Target() && price && price->IsClickable())
      if (cell->GetObject()->IsActive() && price->GetObject()->IsActive()) prices.Add(price);
  return Tools::RandomElement(prices);
}

List<HeroCell> HeroCells(FunctionRef<bool(const Shared<InventoryHero>&)> fits) {
  List<HeroCell> cells = Menu().heroManager->List;
  cells.RemoveIf([&](const HeroCell& cell) { return !fits(Inventory().Heroes.Find(cell->ItemId())); });
  return cells;
}

bool IsTogether() { return WorldSettings::Current->HasArgument("-together"); }

// Together they take whatever the backend picks: one who has missed a match would wait for another mode.
void ChooseModes(const List<Text>& modes) {
  if (!modes.IsEmpty()) IsTogether() ? Tour::ChooseAll(modes) : Tour::ChooseLeastPlayed(modes);
}

Routine PressAtHome(Ref<Component> button) {
  co_await Walker::GoHome();
  co_await Walker::Press(button);
}

Routine Buy(Ref<UIPurchaseButton> price) {
  co_await Walker::Press(price);
  co_await Seconds(0.5);
  if (Ref<UIPurchasePopup> question = UIPurchasePopup::Main(); question->IsOpen())
    co_await Walker::Press(question->GetInChildren<UIPurchasePopupButton>(ActiveOnly));
  co_await Seconds(0.5);
}

Routine TakeReward() {
  Ref<RewardManager> rewards = Menu().rewardManager;
  for (double end = Clock::Now() + 2; !rewards->Current && Clock::Now() < end;) co_await NextFrame();
  for (double end = Clock::Now() + 20; rewards->Current && Clock::Now() < end;) {
    co_await Seconds(PresentBoxScene::HasInstanceCheck() ? Walker::kGlance : 1);
    Walker::AnswerInterruption();
  }
}

}  // namespace

void Self::OnCreate() {
  playButton = Menu().playButton;
  shopButton = HomeButton("Shop");
  heroesButton = HomeButton("Heroes");
  if (disableAnalytics) {
    End<FirebaseDynamicLinks>();
    End<CrashlyticsManager>();
    End<FirebaseManager>();
    End<TesselAnalytics>();
  }
  if (disableTutorials) SkipFirstSteps();
}

void Self::OnEachFrame() {
  if (IsTogether()) GameServerConnector::Inst()->KeepSearching();
}

void Self::Say(const Text& line) const {
  if (debug) Log::Info(line);
}

Routine Self::Walk() {
  co_await Until([] { return bool(MenuManager::IsReady->Value); });
  if (disableTutorials) Scenes::Find<FTUEScenarioPickHero>()->TakeAnyHero();  // in the guide's place
  co_await Until([] { return FTUEScenarioPickHero::FirstHero() && !UILoadingWindow::Inst()->IsVisible(); });
  co_await Seconds(0.5);
  const double start = Clock::Now();
  for (double end = start + startMatchmakingDelay.Random(); Clock::Now() < end;) co_await AnyScenario();
  // All at one moment: the backend waits 4 s for one more, and who comes later would find nobody.
  if (IsTogether()) co_await Until([&] { return Clock::Now() > start + 40; });
  co_await Matchmake();
}

Routine Self::AnyScenario() {
  double choice = Random::Unit();
  if (choice < 0.3)
    co_await VisitShop();
  else if (choice < 0.6)
    co_await VisitHeroes();
  else
    co_await Seconds(5);
}

Routine Self::VisitShop() {
  Say("Visiting the shop");
  co_await PressAtHome(shopButton);
  co_await Seconds(1.2);
  Ref<UIPurchaseButton> price = AnyPriceInShop();
  if (!price) co_return;
  co_await Buy(price);
  if (UIPopup::Main()->IsOpen())
    Walker::AnswerInterruption();
  else
    co_await TakeReward();
}

Routine Self::VisitHeroes() {
  Say("Visiting the hero list");
  co_await PressAtHome(heroesButton);
  co_await Seconds(1.2);
  Ref<HeroDescriptionUI> panel = Menu().heroDescription;
  if (HeroCell cell = Tools::RandomElement(HeroCells([](const auto& hero) { return Inventory().CanUpgrade(hero); }))) {
    co_await Walker::Press(cell);
    co_await Seconds(1);
    co_await Buy(panel->upgradeButton);
    if (UIPopup::Main()->IsOpen()) Walker::AnswerInterruption();
    co_return;
  }
  auto isAnother = [](const auto& hero) {
    return hero->IsUnlocked() && hero->id != LocalPlayerInfo::GetSelectedCharacter("");
  };
  if (HeroCell cell = Tools::RandomElement(HeroCells(isAnother))) {
    co_await Walker::Press(cell);
    co_await Seconds(1);
    co_await Walker::Press(panel->selectButton);
    co_await Seconds(1);
  }
  co_await Walker::GoHome();
}

Routine Self::Matchmake() {
  const tessel::Matchmaker& matchmaker = *TesselManager::Inst()->Client->Matchmaker;
  auto hasNoTicket = [&] { return !matchmaker.Ticket(); };
  while (true) {
    if (hasNoTicket()) {
      co_await PressAtHome(Menu().selectModeButton);
      ChooseModes(modes);
      co_await Walker::Press(playButton, hasNoTicket);
    } else if (net::NetworkTime::ElapsedSinceUTC(matchmaker.Ticket()->timestamp) > kOldestTicket) {
      Log::Info("Ticket is older than 60 seconds, resetting...");
      co_await Walker::Press(Scenes::Find<MatchmakingUI>(WithInactive)->cancelButton,
                             [] { return TesselManager::Inst()->Search->IsAwaitingMatch(); });
      co_await Seconds(1);
      co_await Walker::Press(playButton, hasNoTicket);
    }
    Say("Matchmaking...");
    Say(ToJson(matchmaker.Ticket()));
    co_await Seconds(Title::Settings->Other.Value->startLocalMatchDelay + 3);
  }
}

}  // namespace game
