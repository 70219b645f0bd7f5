/*
 * Declares the panel that rates a match. The result screen calls Init and Show, and on its exit
 * reads IsRated and LastMatchRating to decide whether to report a rating.
 */
#pragma once

#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/prefs/PersistentValue.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class LocalizedText;
class UIButton;
class UIElementBase;

// Asks how the match was, from 0 to 1.
class RateMatchResultUI : public Component {
  DESCRIBED(RateMatchResultUI, Component)

 public:
  // Shared by all instances and kept in the preferences; -1 stands for no rating, and Init returns
  // to it.
  static inline const PersistentFloat LastMatchRating{"last_match_player_rating", -1};

  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(rateButton0, Ref<UIButton>);
  FIELD(rateButton1, Ref<UIButton>);
  FIELD(rateText, Ref<LocalizedText>);
  FIELD(rateSlider, Ref<Slider>);
  FIELD(rateEmote, Ref<Image>);
  // The grade is used as an index without a check, so both lists need at least five entries.
  FIELD(rateTexts, List<LocalizedKey>);  // five grades, as the pictures
  FIELD(rateEmojis, List<Ref<Sprite>>);
  // Set by Rate and not cleared by Show.
  bool IsRated = false;

  void Init();
  void Show();
  void OnSliderValueChanged(float value);
  void Rate(float value);
  void RateButtonClicked(float value);

  void OnCreate() override { Init(); }

 private:
  bool inited = false;
};

}  // namespace game
