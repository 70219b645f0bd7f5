/*
 * Checks each pairing of something already open at home with something that would come in between:
 * an offer, a question, the way to the heroes or the question about quitting. A table says which
 * visitors still get through, and the test opens the occupation afresh, sends one visitor, notes
 * whether it showed and tidies up. The tidying matters as much as the checks, since the pairings
 * run one after another in the same menu and share its windows and the two flags.
 */
#include "menu/economy/offers/InviteFriendsOffer.h"
#include "menu/economy/offers/OfferManager.h"
#include "menu/economy/offers/RateUsOffer.h"
#include "menu/economy/rewards/RewardDescription.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/heroes/HeroManager.h"
#include "menu/heroes/showcase/ShowcaseRagdollVisualizer.h"
#include "menu/shared/popups/UISlideshowPopUp.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "menu/shared/purchase/UIPurchasePopup.h"
#include "menu/shell/MenuManager.h"
#include "models/Currency.h"
#include "models/GD.h"
#include "online/data/FirstSteps.h"
#include "support/menu/MenuTest.h"
#include "telemetry/consent/PrivacyConsent.h"
#include "telemetry/consent/PrivacyConsentForm.h"
#include "ui/core/UIElement.h"
#include "ui/windows/Attention.h"
#include "ui/windows/IncomingQuestions.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {
namespace {

// At home something is open, and something else would come in between.
struct BusyTest : MenuTest {
  template <class T>
  static T& The() {
    return *Scenes::FindAll<T>(WithInactive).First();
  }
  struct Occupation {
    const char* name;
    std::function<void()> open;
    // Names are joined in the order of the visitors, each with its trailing space, so an offer
    // that lets a question through reads "question ", and names in another order would not match.
    std::string lets;  // what comes all the same
  };
  bool isOver = false, isWatching = false;

  void SetUp() override {
    Enter();
    FirstSteps::Index.SetValue(FirstSteps::FTUE_FINISHED_INDEX);
    Run(1.5);
    // Entered once for the whole test: the probe reads isWatching when asked, so raising the flag
    // stands for an advertisement without loading one.
    Attention::Enter(MenuManager::Inst().Get(), Attention::Ad, [this] { return isWatching; });
  }

  bool Offers() {
    // Both times are set back on each visit, or an offer shown earlier could hold this one off and
    // look like a refusal.
    The<InviteFriendsOffer>().UnavailableUntil().SetValue(1);
    OfferManager::previousOfferTimestamp.SetValue(0);
    OfferManager::Inst()->Check();
    Run(0.5);
    return The<InviteFriendsOffer>().IsVisable();
  }
  bool Asks() {
    isOver = false;
    IncomingQuestions::Inst()->Ask({.text = "And now?", .isMoot = [this] { return isOver; }});
    Run(1);
    return Shows("And now?");
  }
  bool ShowsHeroes() {
    // The tap is raised on the figure itself, so a window lying over it can't be what stops the
    // visit.
    MenuManager::Inst()->heroManager->mainRagdoll->onTapAction.Raise();
    Run(0.5);
    return CurrentScreen() == "Heroes";
  }
  bool AsksWhetherToQuit() {
    Back();
    Run(0.5);
    return Shows(NavigationManager::areYouSureWannaExit.key.View());
  }

  void Tidy() {
    // This comes before the windows are closed: a question still waiting is then moot and
    // shouldn't open in the gap or during the next visit.
    isOver = true;
    isWatching = false;
    UILoadingWindow::Inst()->Hide();
    if (PrivacyConsent::IsOpened()) The<PrivacyConsentForm>().Close();
    for (const Ref<UIPopupWindow>& popup : Scenes::FindAll<UIPopupWindow>()) popup->Clear();
    for (const Ref<OfferBase>& offer : OfferManager::Inst()->offers)
      if (offer->IsVisable()) offer->uiElement->Hide();
    // Prizes can follow one another, so they are passed until none is current, with time for the
    // next to come up.
    for (RewardManager& rewards = *MenuManager::Inst()->rewardManager; rewards.Current; Run(0.3)) rewards.Next();
    MenuManager::Inst()->navigationManager.ShowMainMenu();
    Run(1);
  }
};

TEST_F(BusyTest, WhatWaitsAndWhatComesInBetween) {
  const std::vector<Occupation> occupations = {
      {"nothing", [] {}, "offer question heroes quit "},
      {"a question",
       [] { UIPopup::Main()->Clear().AddTextValue("Well?").AddButton(LoKeys::No).AddButton(LoKeys::Yes).Open(); }, ""},
      {"a field", [] { UIPopup::Dark()->Clear().AddTextValue("Who?").AddButton(LoKeys::Ok).Open(); }, ""},
      {"a price", [] { UIPurchasePopup::Main()->Clear().AddTextValue("Buy?").AddCloseButtons().Open(); }, ""},
      {"a film", [] { UIVideoDescriptionPopUp::Main()->Clear().SetTitleValue("Look").AddCloseButtons().Open(); }, ""},
      {"pages", [] { UISlideshowPopUp::Main()->Clear().AddSlide(Ref<Sprite>(), "Look", "here").Open(); }, ""},
      {"an offer", [] { The<RateUsOffer>().Show(); }, "question "},
      {"a prize",
       [] { RewardDescription::Create({Shared<TheoreticalItem>::Make(GD::ToTheoretical(Currency::CO, 5))}).Reward(); },
       ""},
      {"an advertisement", [this] { isWatching = true; }, ""},
      {"the consent form", [] { PrivacyConsent::Inst()->ShowGDPR(); }, ""},
      {"the loading window", [] { UILoadingWindow::Inst()->Show(); }, ""},
  };
  const std::pair<const char*, bool (BusyTest::*)()> visitors[] = {{"offer ", &BusyTest::Offers},
                                                                   {"question ", &BusyTest::Asks},
                                                                   {"heroes ", &BusyTest::ShowsHeroes},
                                                                   {"quit ", &BusyTest::AsksWhetherToQuit}};
  for (const Occupation& occupation : occupations) {
    std::string come;
    for (auto [name, visit] : visitors) {
      occupation.open();
      Run(0.5);
      if ((this->*visit)()) come += name;
      Tidy();
    }
    EXPECT_EQ(come, occupation.lets) << occupation.name;
  }
}

}  // namespace
}  // namespace game
