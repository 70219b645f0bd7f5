#pragma once

#include "menu/shared/widgets/UICollectItemsParticleFX.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class Image;
}

namespace game {

class BattlePassManager;

// The way to the pass's next reward. A button beside it leads to the pass.
class BattlePassNextItemSlider : public Component {
  DESCRIBED(BattlePassNextItemSlider, Component)

 public:
  FIELD(fillImage, Ref<Image>);
  FIELD(displayValue, Ref<LocalizedText>);
  FIELD(currentIndexText, Ref<LocalizedText>);
  FIELD(nextIndexText, Ref<LocalizedText>);
  FIELD(enableOnReadyToClaim, List<Ref<UiRect>>);
  FIELD(prependKeyIcon, bool) = false;
  FIELD(readyText, LocalizedKey);  // in place of the numbers, once it can be claimed

  void Refresh();
  void Refresh(int playerKeys);

  void OnFirstFrame() override { Init(); }

 private:
  void Init();

  Ref<BattlePassManager> manager;
  bool inited = false;
};

// Keys that fly into such bars.
class BattlePassKeyParticles : public UICollectIntoSlidersFX {
  DESCRIBED(BattlePassKeyParticles, UICollectIntoSlidersFX)

 public:
  FIELD(sliders, List<Ref<BattlePassNextItemSlider>>);

  void UpdateSliders(int deltaKeyValue) override;

 protected:
  float FirstFill() const override;
};

}  // namespace game
