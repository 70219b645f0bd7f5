/*
 * Shows or hides a pack cell's two buttons according to what the pack holds, and answers their
 * clicks. Every update of the pack visualizer sets both buttons anew, and a click looks the hero
 * up again, so nothing about the pack is stored here. A hero leads to a popup with the film of its
 * superpower, from which it can be tried as well; a pack without one shows its emotes as slides.
 */
#include "menu/economy/shop/StorefrontPackInfoButton.h"

#include "match/presentation/hud/chat/ChatPreset.h"
#include "match/session/PracticeRoomManager.h"
#include "menu/economy/shop/ShopManager.h"
#include "menu/economy/shop/StorefrontPackVisualizer.h"
#include "menu/heroes/views/SuperpowerFilm.h"
#include "menu/shared/items/VisualizerChildNameText.h"
#include "menu/shared/popups/UISlideshowPopUp.h"
#include "menu/shared/popups/UIVideoDescriptionPopUp.h"
#include "models/SharedCatalog.h"
#include "ui/core/UIButton.h"
#include "ui/localization/LoKeys.h"
#include "ui/localization/Localization.h"

namespace game {

REGISTER(StorefrontPackInfoButton);

namespace {

void Practise(const Text& heroId) {
  *PracticeRoomManager::SelectedHero = heroId;
  PracticeRoomManager::LoadScene(&ShopManager::ShowPanel);
}

}  // namespace

void StorefrontPackInfoButton::OnCreate() {
  infoButton->onClickKadraEvent.Add(this, &StorefrontPackInfoButton::OnInfoClick);
  if (tryButton) tryButton->onClickKadraEvent.Add(this, &StorefrontPackInfoButton::OnTryClick);
  packVisualizer->OnVisualizationUpdated.Add(this, &StorefrontPackInfoButton::OnVisualizationUpdated);
  // The listener only hears of later updates, so the state at creation is set by hand.
  OnVisualizationUpdated();
}

void StorefrontPackInfoButton::OnVisualizationUpdated() {
  const StorefrontPackVisualizer& pack = *packVisualizer;
  bool hasHero = pack.Target() && pack.FirstOfClass(GD::ItemClass::HERO);
  bool hasEmote = pack.Target() && pack.FirstOfClass(GD::ItemClass::EMOTE);
  // HasFlag reads through the target. It is reached only when one of the two was found, which
  // implies that there is a target.
  infoButton->GetObject()->SetActive((hasHero || hasEmote) && !pack.HasFlag(StorePackFlags::HideInfoButton));
  if (tryButton) tryButton->GetObject()->SetActive(hasHero && !pack.HasFlag(StorePackFlags::HideTryButton));
}

void StorefrontPackInfoButton::OnInfoClick() {
  if (!packVisualizer->Target()) return Log::Error("Pack visualizer target is null");
  Shared<TheoreticalItem> hero = packVisualizer->FirstOfClass(GD::ItemClass::HERO);
  // With both in the pack, the hero wins and the emotes are not shown.
  hero ? ExplainHero(hero->id) : ShowEmotes();
}

void StorefrontPackInfoButton::OnTryClick() {
  if (Shared<TheoreticalItem> hero = packVisualizer->FirstOfClass(GD::ItemClass::HERO)) Practise(hero->id);
}

void StorefrontPackInfoButton::ExplainHero(const Text& heroId) {
  const HeroProperties& hero = *(*SharedCatalog::Heroes)[heroId];
  const ProgressiveSuperpower& power = hero.customData->superpower.First();
  UIVideoDescriptionPopUp& popup = *UIVideoDescriptionPopUp::Main();
  popup.Clear().SetTitle(hero.displayName);
  popup.SetDescription(Localization::Translate(power.localizedDescription));
  popup.SetStill(portraits->GetSprite(heroId)).SetVideo(SuperpowerFilm(power));
  // The id is captured by copy, since the reference may be gone by the time the button in the
  // popup is pressed.
  Callback<> practise = [heroId] { Practise(heroId); };
  popup.AddButton(LoKeys::Try, practise, ButtonStyle::Green).AddButton(LoKeys::Ok).AddCloseButtons().Open();
}

void StorefrontPackInfoButton::ShowEmotes() {
  UISlideshowPopUp& popup = *UISlideshowPopUp::Main();
  popup.Clear().AddCloseButtons();
  Text description = Localization::Translate("Emote");
  for (const Shared<TheoreticalItem>& item : packVisualizer->Target()->items) {
    ChatVideoMessage emote;
    // An emote that the preset doesn't know gets no slide.
    if (item->itemClass != GD::ItemClass::EMOTE || !chatPreset->GetVideo(item->id, emote)) continue;
    Text name = Localization::Translate(VisualizerChildNameText::NameKeyOf(item->id));
    // Without a film, the slide falls back to the still preview.
    emote.video ? popup.AddSlide(emote.video, name, description) : popup.AddSlide(emote.preview, name, description);
  }
  // When no item gave a slide, the popup stays closed instead of opening empty.
  if (!popup.Slides.IsEmpty()) popup.Open();
}

}  // namespace game
