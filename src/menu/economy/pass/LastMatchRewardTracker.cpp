#include "menu/economy/pass/LastMatchRewardTracker.h"

#include "engine/world/Clock.h"
#include "match/presentation/hud/result/FinalResultUI.h"
#include "menu/economy/pass/BattlePassNextItemSlider.h"
#include "menu/economy/pass/KeyTokensVisualizer.h"
#include "menu/economy/road/TrophyRoadNextItemSlider.h"
#include "ui/windows/UILoadingWindow.h"

namespace game {

REGISTER(LastMatchRewardTracker);

namespace {

bool IsCovered() {
  return Clock::SinceSceneLoaded() < 0.1 ||
         (UILoadingWindow::HasInstanceCheck() && UILoadingWindow::Inst()->IsVisible());
}

}  // namespace

Routine LastMatchRewardTracker::FlyBoth() {
  // Taken, or it would fly again in a menu that no match led to.
  PlayerReward reward = std::exchange(*FinalResultUI::lastReward, {}).value_or(PlayerReward());
  Start(Fly(battlePassParticles, reward.keys + reward.bonusKeys, 1));
  Start(Fly(trophyRoadParticles, reward.trophies, 3));
  co_await Until([this] { return m_Waiting == 0; });
  Destroy(this);
}

// Until then the bars lack it, whoever else refreshes them.
Routine LastMatchRewardTracker::Fly(Ref<UICollectIntoSlidersFX> particles, int count, float wait) {
  if (count < 1) co_return;
  ++m_Waiting;
  while (wait > 0) {
    particles->UpdateSliders(-count);
    co_await NextFrame();
    if (!IsCovered()) wait -= float(Clock::Delta());
  }
  particles->Play(count, Vector2(keyTokens->GetTransform()->Position()));
  --m_Waiting;
}

}  // namespace game
