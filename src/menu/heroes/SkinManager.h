#pragma once

#include "engine/motion/Tween.h"
#include "menu/heroes/wardrobe/SkinVisualizer.h"
#include "menu/shared/items/InventoryManagerBase.h"

namespace game {

class HeroVisualizer;
class ShowcaseRagdollVisualizer;
class Skin;
class UIButton;
class UIToggle;

// The wardrobe's clothes, and the chosen hero who tries them on. Its object is on while one of its tabs is.
class SkinManager : public InventoryManagerBase<SkinVisualizer, InventorySkin> {
  using Base = InventoryManagerBase<SkinVisualizer, InventorySkin>;
  DESCRIBED(SkinManager, Base)

 public:
  FIELD(etalonSkin, Ref<SkinVisualizer>);
  FIELD(hatsAndHelmetsToggle, Ref<UIToggle>);
  FIELD(maskToggle, Ref<UIToggle>);
  FIELD(glassesToggle, Ref<UIToggle>);
  FIELD(mustacheToggle, Ref<UIToggle>);
  FIELD(otherToggle, Ref<UIToggle>);
  FIELD(ragdoll, Ref<ShowcaseRagdollVisualizer>);
  FIELD(skinHeroVisualizer, Ref<HeroVisualizer>);  // may be none
  FIELD(nextButton, Ref<UIButton>);
  FIELD(prevButton, Ref<UIButton>);
  Event<> OnVisualUpdate;

  void Refreshtems();
  void CheckActivity();
  void SelectSkin(const Text& skinId);  // on, or off again
  void SwitchCharacter(int idxDelta);   // to the next unlocked one that way
  void OnNextClicked() { SwitchCharacter(1); }
  void OnPrevClicked() { SwitchCharacter(-1); }
  void OnMenuReady(bool isReady);
  void ValidateSelectedSkins();

 protected:
  void OnInitialize() override;
  void OnShow() override;
  void OnHide() override;

 private:
  const engine::List<Text>* IdsOfOpenTab() const;  // null while none is on
  void ShowSelectedHero();
  void MarkWorn();
  void PutOn(const Text& skinId);
  Ref<Skin> FindWorn(const Text& skinId) const;

  std::vector<Tween> currentlyPlaying;  // of what is being put on
};

}  // namespace game
