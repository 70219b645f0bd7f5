/*
 * Takes the player's rating of a match from a slider or from two buttons and stores it. Both ways
 * end in Rate; the buttons also close the panel, while the slider leaves it open for another
 * choice.
 */
#include "menu/economy/result/RateMatchResultUI.h"

#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(RateMatchResultUI);

void RateMatchResultUI::Init() {
  // Both OnCreate and the result screen call this. A second pass would add the listeners twice and
  // wipe a stored rating.
  if (std::exchange(inited, true)) return;
  rateSlider->OnChanged.Add(this, &RateMatchResultUI::OnSliderValueChanged);
  rateEmote->GetObject()->SetActive(false);
  LastMatchRating.SetValue(-1);
  rateButton0->onClickKadraEvent.Add(this, [this] { RateButtonClicked(0); });
  rateButton1->onClickKadraEvent.Add(this, [this] { RateButtonClicked(1); });
}

void RateMatchResultUI::Show() {
  rateEmote->GetObject()->SetActive(false);
  uiElement->Show();
}

void RateMatchResultUI::OnSliderValueChanged(float value) {
  // Five grades, 0 to 4: a value of 0.6 gives 2.4 and so grade 2.
  int grade = int(RoundEven(Clamp01(value) * 4));
  rateText->GetObject()->SetActive(true);
  rateText->SetKey(rateTexts[grade]);
  rateEmote->GetObject()->SetActive(true);
  rateEmote->sprite = rateEmojis[grade];
  Rate(value);
}

void RateMatchResultUI::Rate(float value) {
  LastMatchRating.SetValue(value);
  IsRated = true;
}

void RateMatchResultUI::RateButtonClicked(float value) {
  Rate(value);
  uiElement->Hide();
}

}  // namespace game
