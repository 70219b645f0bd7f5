/*
 * Declares the missions screen, which joins the card list, the reroll window and the two bonus
 * creators. The daily and weekly sections have matching sets of fields, and CreateVisualizers
 * builds either one from the set passed to it. OnInitialize subscribes the private handlers, and
 * the public methods serve the cards and other callers. The missions aren't kept here, only the
 * view of them.
 */
#pragma once

#include "foundation/core/ModuleBase.h"
#include "missions/panel/MissionVisualizerExtended.h"
#include "ui/core/UIToggle.h"
#include "ui/sound/SoundIdentityReference.h"

namespace game {

class MenuManager;
class MissionBonusCreator;
class MissionContainer;
class MissionRerollUI;
class ScrollRectTween;
class TimeVisualizer;
class UICollectItemsParticleFX;
class UIElement;
class UIElementBase;

// The missions' screen. It also keeps missions switched off until the trophy road has opened them.
class MissionsUI : public MonoModuleBase<MenuManager> {
  DESCRIBED(MissionsUI, Component)

 public:
  // One day, 24 x 60 x 60 x 1000. A period that begins at 15:00 ends at 15:00 the next day.
  static constexpr int64_t kLimitPeriod = 86'400'000;  // ms, of rerolls and bonus missions, from the first look

  FIELD(uiElement, Ref<UIElement>);
  FIELD(cardTemplate, Ref<MissionVisualizerExtended>);
  // SetMissionsActivity shows or hides these together with switching the manager on or off.
  FIELD(buttonMissions, List<Ref<UiRect>>);
  FIELD(reroll, Ref<MissionRerollUI>);
  // While it is off, only cards with a locked hero or mode keep their reroll button.
  FIELD(rerollToggle, Ref<UIToggle>);
  FIELD(missionInfoElement, Ref<UIElementBase>);  // presents a bonus mission
  FIELD(missionInfo, Ref<MissionVisualizer>);
  FIELD(battlePassParticles, Ref<UICollectItemsParticleFX>);
  // Active exactly when the parts in enableOnWeeklyTab are not.
  FIELD(enableOnDailyTab, List<Ref<UiRect>>);
  FIELD(dailyTimeVisualizer, Ref<TimeVisualizer>);  // its parent is the section's header
  FIELD(dailyStaticTimeVisualizer, Ref<TimeVisualizer>);
  FIELD(scrollToDaily, Ref<ScrollRectTween>);
  FIELD(dailyBonusCreator, Ref<MissionBonusCreator>);
  FIELD(enableOnWeeklyTab, List<Ref<UiRect>>);
  FIELD(weeklyTimeVisualizer, Ref<TimeVisualizer>);
  FIELD(weeklyStaticTimeVisualizer, Ref<TimeVisualizer>);
  FIELD(scrollToWeekly, Ref<ScrollRectTween>);
  FIELD(weeklyBonusCreator, Ref<MissionBonusCreator>);
  FIELD(goClickedSFX, SoundIdentityReference);

  void Visualize();
  bool TryRegenerate();  // those whose time is up
  void GoClicked(const MissionVisualizer& card);
  // The position is where the keys start to fly; other rewards don't use it.
  void Claim(Shared<tessel::Mission> mission, Vector3 keysFrom);

  void Destroy() override;

 protected:
  void OnInitialize() override;

 private:
  void OnShow();
  void ReplaceImpossible();
  void OnMissionsUpdated(Shared<tessel::MissionCollection>);
  void CheckIfMissionsUnlocked();
  void SetMissionsActivity(bool active);
  void OnScrollRectChanged(Vector2 normalizedPosition);
  void OnRerollToggleChanged(ToggleState);
  void CreateVisualizers(const Text& saveKey, TimeVisualizer& timeVisualizer, TimeVisualizer& staticTimeVisualizer,
                         MissionBonusCreator& bonusCreator);
  void CreateCards(MissionContainer& container);
  void ClaimNow(int missionId, Vector3 keysFrom);
  void OnClaimed(const List<Shared<TheoreticalItem>>& items, bool haveFlown);

  // Optional because the pool needs cardTemplate, which isn't set yet at construction.
  // OnInitialize fills it, and nothing may draw a list before that.
  std::optional<TemplatePoolExtended<MissionVisualizerExtended>> visualizerPool;
};

}  // namespace game
