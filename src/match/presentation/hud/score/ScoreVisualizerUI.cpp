#include "match/presentation/hud/score/ScoreVisualizerUI.h"

#include "engine/base/Format.h"
#include "engine/canvas/Image.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/PlayerData.h"
#include "match/rules/modes/crown/CrownModeEvents.h"
#include "match/rules/modes/crown/CrownObject.h"
#include "online/records/GameModeSettings.h"
#include "ui/numbers/UINumericalTextTweener.h"
#include "ui/windows/UINotification.h"

namespace game {

REGISTER(ScoreVisualizerUI);

void ScoreVisualizerUI::Initialize() {
  SideScoreVisualizerUI::Initialize();
  CrownModeEvents::OnCrownOwnerChanged->Add(this, &ScoreVisualizerUI::OnCrownOwnerChanged);
}

void ScoreVisualizerUI::OnMatchStatusChange(MatchStatus status, MatchStatus old) {
  SideScoreVisualizerUI::OnMatchStatusChange(status, old);
  if (crownIco) crownIco->GetObject()->SetActive(false);
  Refresh();
}

void ScoreVisualizerUI::OnScoreChanged(float total, float delta, bool isLocalPlayer) {
  if (isLocalPlayer && std::abs(delta) > 0.01f &&
      whenToUseScorePop.Contains(ModeManagerBase::Inst()->Settings()->mode)) {
    bool isRunning = !pop || pop->Element()->IsVisible();  // then gains pile up
    if (!isRunning) pop->Show();
    popTxt->SetValue(isRunning ? popTxt->Value() + delta : delta, true);
  }
  int shown = MathX::RoundToInt(total);
  bool hasGoal = style == HUDScoreStyle::CornerSlider || style == HUDScoreStyle::Slider;
  ShowScore(hasGoal ? Format("{0} / {1}", shown, MathX::ToInt(MaxScore())) : ToText(shown), total);
  if (sliderFill) sliderFill->fillAmount = ShareOfGoal(total);
}

void ScoreVisualizerUI::OnCrownOwnerChanged(Ref<PlayerData>, Ref<PlayerData>, CrownObject*) {
  if (!crownIco) return;
  bool isWorn = false;
  for (CrownObject& crown : *CrownObject::Spawned)
    if (Ref<PlayerData> owner = PlayerData::Find(crown.OwnerId())) isWorn |= IsOwn(*owner);
  crownIco->GetObject()->SetActive(isWorn);
}

}  // namespace game
