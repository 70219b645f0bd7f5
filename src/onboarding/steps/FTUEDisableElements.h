#pragma once

#include "engine/base/Map.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "ui/localization/LocalizedKey.h"

namespace engine {
class UiRect;
}

namespace game {

class UIButton;

// Hides what a new player may not use yet, and puts a cover in its place that tells him why.
class FTUEDisableElements : public Component {
  DESCRIBED(FTUEDisableElements, Component)

 public:
  static inline const LocalizedKey reason = "#play_practice_to_unlock";

  FIELD(disabledElementTemplate, Ref<UIButton>);
  FIELD(skipButtonCreation, List<Ref<UiRect>>);  // these get none

  void SetActivity(const Ref<UiRect>& element, bool activate);
  void OnDisabledButtonClicked();

  void OnDestroying() override;

 private:
  Ref<UIButton> CreateCover(const UiRect& element);

  Map<int, Ref<UIButton>> elements;  // the covers, by their elements' ids
};

}  // namespace game
