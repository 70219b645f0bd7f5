/*
 * Presents an item with its amount, and counts up what the player has to what the item brings.
 * Visualize stores the item and calls the virtual OnUpdated; the overrides run the shared drawing
 * first and then add their own part, such as the stats of a hero or the video of an emote. The
 * amounts and levels to count from are read from the inventory at that moment.
 */
#include "menu/shared/items/TheoreticalItemVisualizer.h"

#include "engine/base/Log.h"
#include "engine/world/Object.h"
#include "match/presentation/hud/chat/ChatPreset.h"
#include "online/TesselManager.h"
#include "online/TesselUserInventory.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/windows/UIVideoPlayer.h"

namespace game {

REGISTER(TheoreticalItemVisualizer);
REGISTER(TheoreticalVisualizer);
REGISTER(TheoreticalHeroVisualizer);
REGISTER(TheoreticalEmoteVisualizer);

namespace {

// ItemClasses returns these by reference, so they have to live as long as the program.
const List<Text> kHeroClasses = {GD::ItemClass::HERO}, kEmoteClasses = {GD::ItemClass::EMOTE};

// Skins, emotes and the premium battle pass are held once at most, so a count of them would tell
// nothing.
bool MayOwnSeveral(const TheoreticalItem& item) {
  return item.itemClass != GD::ItemClass::SKIN && item.itemClass != GD::ItemClass::EMOTE &&
         item.id != GD::Boosters::PREMIUM_BATTLE_PASS;
}

void Count(const Ref<UINumericalTextTweener>& counter, int from, int to) {
  if (counter && counter->text) counter->Tween(float(from), float(to));
}

void ShowGain(LocalizedText& label, int gain) {
  label.SetTextValue(LocalizationOrder::FixOrder(Format("+{0}", gain)));
  label.GetObject()->SetActive(true);
}

// The label is hidden first and handed to the tween with a callback that shows the gain: from 100
// to 120 it reads "+20". The gain is captured by value, as this call has returned by the time a
// later callback runs. If the label is missing, only the number is counted.
void CountGain(const Ref<UINumericalTextTweener>& counter, const Ref<LocalizedText>& label, int from, int to) {
  if (!label || !counter) return Count(counter, from, to);
  label->GetObject()->SetActive(false);
  counter->Tween(float(from), float(to), {label.Get(), [label, gain = to - from] { ShowGain(*label, gain); }});
}

}  // namespace

void TheoreticalItemVisualizer::Visualize(const Shared<TheoreticalItem>& item) {
  // Stored before the redraw, since OnUpdated and its overrides read m_Target without a check.
  m_Target = item;
  OnUpdated();
}

void TheoreticalItemVisualizer::OnUpdated() {
  if (uiElement) uiElement->Show();
  SetPicture(m_Target->id);
  SetCount(float(m_Target->amount));
  bool expires = m_Target->expire > 0;
  for (const Ref<UiRect>& part : enableOnExpire) part->GetObject()->SetActive(expires);
  if (expireTime) expireTime->GetObject()->SetActive(expires);
  // Milliseconds become seconds here, as the difference is divided by 1000.
  if (expireTime && expires) expireTime->SetValue(float(double(m_Target->expire - TesselTime::ServerUtc()) / 1000));
  OnVisualizationUpdated.RaiseGuarded();
}

// Forgets the item and hides the element; the picture and texts stay as drawn, and
// OnVisualizationUpdated is not raised.
void TheoreticalItemVisualizer::Clean() {
  m_Target = nullptr;
  if (uiElement) uiElement->Hide();
}

void TheoreticalItemVisualizer::CountOwnedAmount() {
  if (!youHaveAmount) return;
  bool isCounted = MayOwnSeveral(*m_Target);
  youHaveAmount->GetObject()->SetActive(isCounted);
  if (!isCounted) return;
  int owned = TesselManager::Inst()->Inventory->GetItemAmount(m_Target->id, m_Target->itemClass);
  // The item's amount is added to what the inventory holds now: with 3 owned and 2 to come, it
  // counts from 3 to 5.
  Count(youHaveAmount, owned, owned + m_Target->amount);
}

void TheoreticalVisualizer::OnUpdated() {
  TheoreticalItemVisualizer::OnUpdated();
  CountOwnedAmount();
}

const List<Text>& TheoreticalHeroVisualizer::ItemClasses() const { return kHeroClasses; }

void TheoreticalHeroVisualizer::OnUpdated() {
  TheoreticalItemVisualizer::OnUpdated();
  Shared<InventoryHero> hero = TesselManager::Inst()->Inventory->Heroes.Find(ItemId());
  // For a hero that the inventory does not find, the shared drawing is all there is, and the level
  // and stats stay untouched.
  if (!hero || !hero->Properties()) return;
  const HeroStats& stats = hero->Properties()->customData->stats;
  // Levels count from 0 and are shown from 1. At lvl 4 the level runs from 5 to 6 and the stats
  // from index 4 to 5. At lvl -1 it runs from 0 to 1, while both stats indexes are 0, which is why
  // now is clamped. At the highest level next equals now, so the gain is 0.
  int now = std::max(hero->lvl, 0), next = std::min(hero->lvl + 1, GD::CONST::MAX_HERO_LVL);
  // In this view youHaveAmount carries the hero's level, not an amount.
  Count(youHaveAmount, hero->lvl + 1, next + 1);
  CountGain(damageTween, damageGain, stats.damage[now], stats.damage[next]);
  CountGain(hitpointsTween, hitpointsGain, stats.hitpoints[now], stats.hitpoints[next]);
  if (visualizer) visualizer->Visualize(hero);
}

const List<Text>& TheoreticalEmoteVisualizer::ItemClasses() const { return kEmoteClasses; }

void TheoreticalEmoteVisualizer::OnUpdated() {
  TheoreticalItemVisualizer::OnUpdated();
  CountOwnedAmount();
  if (!preset) return;
  ChatVideoMessage message;
  // A missing clip is logged but does not end the method, so the player is still given the empty
  // message's video below and is not started.
  if (!preset->GetVideo(ItemId(), message)) Log::Error("Unable to find the videoclip: " + ItemId());
  if (!videoPlayer) return;
  videoPlayer->SetClip(message.video);  // or the last emote's would run on
  if (message.video) videoPlayer->Player()->Play();
}

}  // namespace game
