#pragma once

#include "match/presentation/hud/UIModule.h"
#include "online/records/MatchTypes.h"

namespace engine {
class Image;
class Label;
class TweenAnimation;
}  // namespace engine

namespace game {

class GameplayUI;
class UINumericalTextTweener;

// The time that is left. Some modes show it only towards the end.
class GameplayTimerUI : public UIModule<GameplayUI> {
  DESCRIBED(GameplayTimerUI, UIModule<GameplayUI>)

 public:
  FIELD(backgroundImage, Ref<Image>);
  FIELD(textMesh, Ref<Label>);
  FIELD(timerText, Ref<UINumericalTextTweener>);
  FIELD(timerBlink, List<Ref<TweenAnimation>>);
  FIELD(blinkOnSecondsLeft, float) = 10;

  void SetTimerDisplay(bool show);  // never where time doesn't end the match

  void OnEachFrame() override;

 protected:
  void OnInitialize() override;

 private:
  void OnMatchStatusChange(MatchStatus status, MatchStatus old);
  void UpdateBlinking(double timeLeft);
  void EndBlinking();
};

}  // namespace game
