/*
 * Fills a card from one mission: description, picture, rewards and progress, skipping the parts
 * that are not assigned. Visualize stores the mission first, because the private helpers read it
 * from there. The version for the end of a match runs the same steps, then adds the gain.
 */
#include "missions/cards/MissionVisualizer.h"

#include "match/rules/GameplayConst.h"
#include "missions/MissionExtensions.h"
#include "online/records/MissionBucket.h"
#include "ui/localization/Localization.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/numbers/GroupedNumber.h"

namespace game {

REGISTER(MissionVisualizer);
REGISTER(MissionProgressVisualizer);

namespace {

bool AreAllLocked(const List<Text>& ids, bool (*isUnlocked)(const Text&)) {
  // An empty list means no restriction and so is not locked; otherwise a single unlocked id is
  // enough for false.
  return !ids.IsEmpty() && std::ranges::none_of(ids, isUnlocked);
}

}  // namespace

void MissionVisualizer::Visualize(const Shared<tessel::Mission>& mission) {
  m_Mission = mission;
  // On null the card keeps showing what it had. The two Required checks dereference the stored
  // mission, so they must not be called after this.
  if (!mission) return;
  if (descriptionText) descriptionText->SetTextValue(Description());
  if (missionImage) missionImage->sprite = sprites->GetSprite(PictureId());
  if (rewardTemplate) ShowRewards();
  ShowProgress();
}

bool MissionVisualizer::RequiredHeroesAreLocked() const {
  return AreAllLocked(m_Mission->heroes, &MissionGenerator::IsHeroUnlocked);
}
bool MissionVisualizer::RequiredModesAreLocked() const {
  return AreAllLocked(m_Mission->modes, &MissionGenerator::IsModeUnlocked);
}

Text MissionVisualizer::Description() const {
  Text text = Localization::Count(m_Mission->descriptionKey, m_Mission->target);
  for (const auto& [key, value] : m_Mission->parameters)
    text = text.Replace("{" + key + "}", LocalizationOrder::FixOrder(value));
  Text target = LocalizationOrder::FixOrder(GroupedNumber(float(m_Mission->target)));
  // The parameters were filled in before this, so one with the key "target" takes {target} ahead
  // of the mission's own number.
  text = text.Replace("{0}", target).Replace("{target}", target);
  if (!DescriptionAppendModeIcons() || m_Mission->modes.IsEmpty()) return text;
  text += "<br>" + Localization::Translate("Events") + ": ";
  for (const Text& mode : m_Mission->modes) text += GameplayConst::Modes::GetModeSpriteTag(mode);
  return text;
}

Text MissionVisualizer::PictureId() const {
  // The mission's own sprite comes first, then a sole hero, then a sole mode. With two heroes and
  // one mode the picture is the mode's; with two of each it is the general icon.
  if (!m_Mission->sprite.IsEmpty()) return m_Mission->sprite;
  if (m_Mission->heroes.Count() == 1) return m_Mission->heroes[0];
  return m_Mission->modes.Count() == 1 ? m_Mission->modes[0] : "MISSIONS_ICO";
}

void MissionVisualizer::ShowRewards() {
  if (!rewardTemplatePool) rewardTemplatePool.emplace(rewardTemplate);
  rewardTemplate->GetObject()->SetActive(false);
  rewardTemplatePool->ReturnAll();
  Vector2 place = rewardTemplate->RectTransform()->AnchoredPosition();
  for (const Shared<tessel::MissionReward>& reward : m_Mission->rewards) {
    UniversalTheoreticalItemVisualizer& view = *rewardTemplatePool->Pop();
    // Uses the current place and moves it on for the next reward: starting at x = 0 with the
    // default spacing, three rewards lie at 0, 215 and 430.
    view.RectTransform()->SetAnchoredPosition(std::exchange(place, place + rewardSpacing));
    view.SetTarget(Shared<TheoreticalItem>::Make(reward->ToItem()));
  }
}

void MissionVisualizer::ShowProgress() {
  // A mission with a target of 1 hides its counter and bar background unless the subclass keeps
  // them.
  bool isShown = KeepVisibleProgressUI() || m_Mission->target > 1;
  if (progressText) {
    progressText->SetTextValue(LocalizationOrder::FixOrder(
        Format("{0}/{1}", GroupedNumber(float(m_Mission->progress)), GroupedNumber(float(m_Mission->target)))));
    progressText->GetObject()->SetActive(isShown);
  }
  if (progressSlider) progressSlider->fillAmount = MissionExtensions::ProgressNormalized(*m_Mission);
  if (progressSliderBg) progressSliderBg->GetObject()->SetActive(isShown);
}

void MissionProgressVisualizer::Visualize(const Shared<tessel::Mission>& mission, int deltaChange) {
  Visualize(mission);
  if (!progressDeltaText) return;
  // Going from 0/1 to 1/1 shows no "+1", while a gain of 3 towards 10 shows "+3". The mission must
  // not be null here, although the call above accepts that.
  bool isOneStep = mission->target == 1 && MissionExtensions::IsFinished(*mission);
  progressDeltaText->GetObject()->SetActive(deltaChange != 0 && !isOneStep);
  progressDeltaText->SetTextValue(
      LocalizationOrder::FixOrder((deltaChange > 0 ? "+" : "") + GroupedNumber(float(deltaChange))));
}

}  // namespace game
