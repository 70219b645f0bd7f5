/*
 * Feeds the menu with commands in JSON, by a file of the local backend or directly through
 * Schedule, and checks when each takes effect. Popups queue up and a button's action may fetch
 * further commands, while rewards are held back until the menu is there to show them.
 */
#include "engine/storage/Files.h"
#include "engine/world/Browser.h"
#include "menu/economy/rewards/RewardManager.h"
#include "menu/shell/MenuManager.h"
#include "models/TheoreticalItem.h"
#include "online/remote/RemoteActionsManager.h"
#include "support/menu/MenuTest.h"

namespace game {
namespace {

using RemoteCommandsTest = MenuTest;

TEST_F(RemoteCommandsTest, PopUpsComeOneAfterTheOtherAndLeadOn) {
  Files::WriteText("backend/remote_actions.json", R"([
    {"Type": "UIPopUp", "titleText": "A new season", "hashId": "news", "executionCountLimit": 1,
     "content": [{"type": 1, "value": "res:Sprites/Offers/Season"}, {"type": 0, "value": "Here is a present."}],
     "closeButton": {"Type": "Empty"},
     "buttons": [{"text": "Read more", "action": {"Type": "OpenUrl", "url": "https://news"}},
                 {"text": "Take it", "style": 2, "closesPopUp": true, "action": {"Type": "Empty"}}]},
    {"Type": "UIPopUp", "titleText": "One more thing", "hashId": "more", "executionCountLimit": 1,
     "closeButton": {"Type": "FetchRemoteActions"}}])");
  // The file has to be in place before the launch, so that the commands are found on the first
  // login.
  Launch();
  Await([this] { return bool(Find("LogIn/Guest")); });
  Tap("LogIn/Guest");
  AwaitMenu();
  Await([this] { return Shows("Here is a present."); });
  Save("remote-pop-up");
  TapText("Read more");
  Await([] { return *Browser::Opened == List<Text>{"https://news"}; });
  // "Read more" has no closesPopUp, so the first popup stays open and the second has to wait
  // behind it. "Take it" has the flag and lets the next one through.
  EXPECT_FALSE(Shows("One more thing"));
  TapText("Take it");
  Await([this] { return Shows("One more thing"); });

  // The list is replaced while the second popup is open. Its close button carries
  // FetchRemoteActions, so closing it reads the new file and brings the reward.
  Files::WriteText(
      "backend/remote_actions.json",
      R"([{"Type": "RewardItemsLocally", "items": [{"id": "CO", "itemClass": "currency", "amount": 50}]}])");
  Run(0.5);
  Tap("Main/Close");
  Await([this] { return CurrentScreen() == "Reward"; });
  EXPECT_EQ(MenuManager::Inst()->rewardManager->Current->items[0]->amount, 50);
}

TEST_F(RemoteCommandsTest, RewardsWaitForTheMenu) {
  Enter();
  Scenes::Load("Empty");
  // The command is scheduled in a scene without a menu and gets time to run there. It must survive
  // the change of scene and show its reward only afterwards.
  Run(0.1);
  RemoteActionsManager::Schedule(
      Text(R"({"Type": "RewardItemsLocally", "items": [{"id": "GE", "itemClass": "currency", "amount": 1}]})"));
  Run(0.1);
  Scenes::Load("MainMenu");
  Await([this] { return CurrentScreen() == "Reward"; });
}

}  // namespace
}  // namespace game
