#include "menu/heroes/views/HeroVisualizerHowToUnlock.h"

#include "engine/world/Object.h"
#include "models/BattlePass.h"
#include "models/OwnedItems.h"
#include "models/TrophyRoad.h"
#include "models/UserDataModel.h"
#include "online/TesselManager.h"
#include "online/TesselUserData.h"
#include "online/data/Title.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"

namespace game {

REGISTER(HeroVisualizerHowToUnlock);

namespace {

Text CurrentPassId() {
  const Shared<UserDataModel>& user = TesselManager::Inst()->User->Data.Value;
  return user && user->playerInfo && user->playerInfo->battlePass ? user->playerInfo->battlePass->battlePassId : Text();
}

// The player's own season before all others.
Shared<BattlePass> PassThatGives(const Text& heroId) {
  Shared<BattlePass> found;
  for (const Shared<BattlePass>& pass : Title::BattlePasses->Value)
    if (pass->tires.Find([&](const BattlePassTire& tire) { return tire.premium.id == heroId; }))
      if (!found || pass->id == CurrentPassId()) found = pass;
  return found;
}

}  // namespace

void HeroVisualizerHowToUnlock::UpdateUI(const InventoryHero& hero) {
  howToUnlockLabel->GetObject()->SetActive(!hero.IsUnlocked());
  howToUnlockIcon->GetObject()->SetActive(!hero.IsUnlocked());
  if (hero.IsUnlocked()) return;

  if (Shared<BattlePass> pass = PassThatGives(hero.id)) {
    if (pass->id == CurrentPassId()) return Tell(Localization::Translate("Battle Pass reward"), battlePassIcon);
    return Tell(Localization::Translate("Look in the shop"), shopIcon);
  }
  if (auto* step = Title::TrophyRoad->Value->items.Find([&](const auto& item) { return item->id == hero.id; })) {
    Text trophies = LocalizationOrder::FixOrder((*step)->requiredTrophies);
    return Tell(Format("{0} {1}", Localization::Translate("Unlock at"), trophies), trophyRoadIcon);
  }
  Tell(Localization::Translate("Find in Boxes"), chestsIcon);
}

void HeroVisualizerHowToUnlock::Tell(const Text& words, const Ref<Sprite>& icon) {
  howToUnlockLabel->SetTextValue(words);
  howToUnlockIcon->sprite = icon;
}

}  // namespace game
