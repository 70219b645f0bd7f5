/*
 * Carries out what a mission's go button asks of the menu: it selects game modes, picks a hero or
 * opens a screen. All of it goes through live singletons such as MenuManager, so the menu must
 * exist before a call.
 */
#include "missions/trackers/MissionWays.h"

#include "foundation/core/SceneTools.h"
#include "foundation/core/Tools.h"
#include "menu/heroes/HeroManager.h"
#include "menu/heroes/SkinManager.h"
#include "menu/shared/scroll/ScrollRectTween.h"
#include "menu/shell/MenuManager.h"
#include "menu/shell/support/SupportWindow.h"
#include "menu/social/boards/LeaderboardManager.h"
#include "menu/social/friends/AddFriendsUI.h"
#include "menu/social/play/EventsUI.h"
#include "menu/social/play/SelectGameModeVisualizer.h"
#include "menu/social/team/CreateTeamsUI.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "online/records/MissionBucket.h"
#include "ui/core/UIElement.h"

namespace game::MissionWays {
namespace {

void ShowShelf(UIElement& shop, const Text& name) {
  shop.Show();
  // The shelf is looked up by name beneath the shop. If none is found, the shop still opens, only
  // without scrolling.
  if (Ref<ScrollRectTween> scroll = Tools::FindChild<ScrollRectTween>(&shop, {name})) scroll->Tween(0.2f);
}

}  // namespace

// On before off: the choice is never left empty.
void SelectModes(const List<Text>& modeIds) {
  const List<Ref<SelectGameModeVisualizer>> cards = MenuManager::Inst()->eventsUI->visualizers;
  // With A selected and B wanted, the first pass turns B on and the second turns A off. A disabled
  // card never counts as wanted, so the second pass turns it off even when its id is listed.
  for (bool isWanted : {true, false})
    for (const Ref<SelectGameModeVisualizer>& card : cards)
      if (isWanted == (!card->IsDisabled() && modeIds.Contains(card->gameModeId))) card->SetSelected(isWanted);
}

void SelectOneOf(const List<Text>& heroIds) {
  List<Text> unlocked = heroIds;
  unlocked.RemoveIf([](const Text& id) { return !MissionGenerator::IsHeroUnlocked(id); });
  // With no hero of the list unlocked, the present choice stays as it is.
  if (unlocked.IsEmpty()) return;
  LocalPlayerInfo::SetSelectedCharacter(TesselManager::Inst()->Inventory->Heroes.Find(Tools::RandomElement(unlocked)));
}

void Show(Screen screen) {
  // Both are dereferenced whichever screen is asked for, so the shop panel must exist even for
  // Team or Support.
  MenuManager& menu = *MenuManager::Inst();
  UIElement& shop = *menu.navigationManager.shopPanel;
  switch (screen) {
    case Screen::Team:
      return menu.createTeamsUI->parentElement->Show();
    case Screen::Friends:
      return menu.freindAddUI->parentElement->Show();
    case Screen::FriendInvite:
      // Opens the friends panel first, then switches that same UI to its invite view.
      Show(Screen::Friends);
      return menu.freindAddUI->ShowInviteFirends();
    case Screen::Heroes:
      return menu.heroManager->uiElement->Show();
    case Screen::Skins:
      return menu.skinManager->uiElement->Show();
    case Screen::Leaderboards:
      return menu.leaderboardManager->uiElement->Show();
    case Screen::Support:
      return menu.supportWindow->uiElement->Show();
    case Screen::Shop:
      return shop.Show();
    case Screen::DailyOffers:
      return ShowShelf(shop, "daily");
    case Screen::Chests:
      return ShowShelf(shop, "chest");
  }
}

}  // namespace game::MissionWays
