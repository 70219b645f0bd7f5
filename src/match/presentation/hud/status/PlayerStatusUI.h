#pragma once

#include "engine/base/Color.h"
#include "engine/motion/Tween.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "match/hero/NetworkPlayerEventTrigger.h"

namespace engine {
class CanvasGroup;
class Image;
class Slider;
class Sprite;
class UiRect;
}  // namespace engine

namespace game {

class LocalizedTextMesh;
class PlayerReviveIndicator;
class PlayerStatusUIStamina;
class UINumericalText;

enum class ShowPlayerName { Always = 0, NotLocal = 1, GroupMember = 2, Teammate = 3, Never = 99 };
ENUM_NAMES(ShowPlayerName, Always, NotLocal, GroupMember, Teammate, Never)

// Name, health and energy above a hero, in the colours of whose it is. Parts that content leaves out aren't shown.
class PlayerStatusUI : public Component,
                       public IEnergyChangeListener,
                       public IHealthStateChangeListener,
                       public IHealthChangeListener,
                       public ITeamChangeListener {
  DESCRIBED(PlayerStatusUI, Component)

 public:
  struct Style {
    DESCRIBED(Style)
    FIELD(fillSprite, Ref<Sprite>);
    FIELD(lvlBg, Ref<Sprite>);
    FIELD(fill, Color) = Color::White();
    FIELD(fillDelayed, Color) = Color::White();
    FIELD(name, Color) = Color::White();
  };

  FIELD(trigger, Ref<NetworkPlayerEventTrigger>);  // of the hero above which it hangs
  Ref<PlayerStatusUIStamina> stamina;              // the local player's hero has it, if its actions cost any
  Ref<PlayerReviveIndicator> reviveIndicator;      // those have it whom the local player's team can help up
  FIELD(topImage, Ref<Image>);
  FIELD(topText, Ref<LocalizedTextMesh>);
  FIELD(playerName, Ref<LocalizedTextMesh>);
  FIELD(levelBg, Ref<Image>);
  FIELD(levelText, Ref<LocalizedTextMesh>);
  FIELD(detailIcon, Ref<Image>);
  FIELD(hitpointsText, Ref<UINumericalText>);
  FIELD(healthSlider, Ref<Slider>);
  FIELD(healthForeground, Ref<Image>);  // flashes
  FIELD(healthFillMain, Ref<Image>);
  FIELD(healthFillDelayed, Ref<Image>);  // what was lost just now
  FIELD(healthyCanvasGroup, Ref<CanvasGroup>);
  FIELD(energySlider, Ref<Slider>);
  FIELD(energyFillMain, Ref<UiRect>);
  FIELD(energyFillDelayed, Ref<UiRect>);
  FIELD(energyForeground, Ref<Image>);
  FIELD(local, Style);
  FIELD(teammate, Style);
  FIELD(enemy, Style);
  FIELD(showNameWhen, ShowPlayerName) = ShowPlayerName::NotLocal;
  FIELD(lowHealthPercentage, float) = 0.25f;

  virtual void Init(NetworkPlayerEventTrigger* newTrigger);
  virtual void ResetAll();

  void HideName(bool isHidden);  // for a while
  bool IsNameHidden() const;
  void SetTopText(const Text& text);  // absent: none
  void SetTopImage(const Ref<Sprite>& sprite);
  void RemoveTopImage(const Ref<Sprite>& sprite);  // if it shows that one
  void SetDetailIcon(const Ref<Sprite>& sprite);
  void RemvoeDetailIcon(const Ref<Sprite>& sprite);

  void OnEnergyChanged(uint8_t energy, int delta) override;
  void OnHealthChanded(uint16_t health, int delta) override;
  void OnHealthStateChanded(HealthState state) override;
  void OnTeamChanged(uint8_t teamId) override;

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;
  void OnDestroying() override;

 protected:
  std::vector<Tween> lowHealthTweens;

 private:
  Routine SetUp();
  bool IsNameShown();
  void OnSuperCoolStop();
  void EndLowHealth();

  Tween energyForegroundTween, healthForegroundTween;
  double lastDamageTimestamp = 0, lastEnergyConsumptionTimestamp = 0;  // game time
};

}  // namespace game
