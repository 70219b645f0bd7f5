/*
 * Fills the text and icon above a hero with what the current mode knows about its player. SetUp
 * waits until the hero is ready, then subscribes to the one event that suits the mode and shows
 * the present state at once, because an event only tells of later changes. The handlers check
 * whether the player or team is theirs, turn the news into text or a sprite, and pass it to the
 * PlayerStatusUI on the same object, which does the drawing.
 */
#include "match/presentation/hud/status/PlayerStatusDetailsUI.h"

#include "engine/canvas/Image.h"
#include "engine/world/Object.h"
#include "foundation/prefs/PersistentValue.h"
#include "foundation/time/TaskMaster.h"
#include "match/hero/Hero.h"
#include "match/players/NetworkCharacter.h"
#include "match/players/PlayerData.h"
#include "match/presentation/hud/status/PlayerStatusUI.h"
#include "match/rules/ModeManagerBase.h"
#include "match/rules/modes/football/FootballModeEvents.h"
#include "match/rules/modes/football/FootballModeManager.h"
#include "match/rules/modes/race/PlayerProgress.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(PlayerStatusDetailsUI);

namespace {

constexpr const char* kLabelCountKey = "gk_lbl_count";
constexpr int kMostLabels = 30;
// The cap bounds the loop in ShowStars: a score of 5000 gives 100 sprites.
constexpr int kStarsInARow = 5, kMostStars = 100;  // the score comes from the host

}  // namespace

void PlayerStatusDetailsUI::OnCreate() {
  statusUI = Get<PlayerStatusUI>();
  showGKLabel = PersistentInt(kLabelCountKey).Value() < kMostLabels;
}

Routine PlayerStatusDetailsUI::SetUp() {
  Ref<Hero> hero = GetInParents<Hero>();
  co_await Until([&] { return hero->IsReady(); });
  playerData = hero->Character()->Data();
  if (!playerData || playerData->IsIgnored() || !ModeManagerBase::HasInstance()) co_return;
  // Two yoyo loops take the text up to 1.6 and back, so it ends at the size it had.
  if (playerData->IsControlledLocally())
    yoyoTextTween = Tweens::Scale(statusUI->topText->GetTransform(), Vector3(1.6f), 0.15f)
                        .Ease(Ease::InOutCubic)
                        .Loops(2, LoopType::Yoyo);
  GameplayMode mode = ModeManagerBase::Inst()->GameplayMode();
  if (mode == GameplayMode::Brawl) {
    ModeEventsBase::OnPlayerScoreChange->Add(this, &PlayerStatusDetailsUI::OnPlayerScoreChange);
    ShowStars(playerData->Score());
  } else if (mode == GameplayMode::Race) {
    PlayerProgress::OnListUpdated->Add(this, &PlayerStatusDetailsUI::OnProgressUpdated);
    OnProgressUpdated();
  } else if (mode == GameplayMode::Football) {
    FootballModeEvents::OnGoalkeeperChanged->Add(this, &PlayerStatusDetailsUI::OnGoalkeeperChanged);
    const uint8_t team = playerData->TeamID();
    if (FootballModeManager::Instance()->GoalkeeperOf(team) == playerData->ControllerID())
      OnGoalkeeperChanged(team, nullptr, playerData);  // before his hero was shown here
  }
}

void PlayerStatusDetailsUI::OnPlayerScoreChange(PlayerData* player, float score, float) {
  if (playerData != player) return;
  yoyoTextTween.Restart();
  ShowStars(score);
}

// Full rows stand at the bottom.
void PlayerStatusDetailsUI::ShowStars(float score) {
  statusUI->SetTopImage(nullptr);
  // Negated so that NaN clears the text as well and never reaches the conversion to int.
  if (!(score >= 0.9f)) return statusUI->SetTopText({});
  Text text = "<size=30>";
  for (int left = int(std::min<float>(score, kMostStars)); left > 0;) {
    text += "<sprite name=star>";
    // Counting down puts the short row on top: of 7 stars, a break follows the second, when 5 are
    // left.
    if (--left > 0 && left % kStarsInARow == 0) text += "<br>";
  }
  statusUI->SetTopText(text);
}

// An index of -1 becomes place 0, which clears the text.
void PlayerStatusDetailsUI::OnProgressUpdated() { ShowRacePlace(PlayerProgress::IndexOf(playerData) + 1); }

void PlayerStatusDetailsUI::ShowRacePlace(int place) {
  statusUI->SetTopText(place > 0 ? Format("<size=30>#{0}</size>", LocalizationOrder::FixOrder(place)) : Text());
}

void PlayerStatusDetailsUI::OnGoalkeeperChanged(int teamId, Ref<PlayerData>, Ref<PlayerData> keeper) {
  if (!playerData || teamId != playerData->TeamID()) return;
  // The text goes too, so that the label doesn't outlast the role. The icon is removed only if the
  // slot still shows it.
  if (keeper != playerData) {
    statusUI->SetTopText({});
    return statusUI->RemoveTopImage(goalkeeperIcon);
  }
  statusUI->SetTopImage(goalkeeperIcon);
  if (!showGKLabel || !playerData->IsControlledLocally()) return;
  // Counts each showing across sessions. The limit is read once in OnCreate, so reaching it here
  // takes effect for displays created later.
  PersistentInt count(kLabelCountKey);
  count.SetValue(count.Value() + 1);
  statusUI->SetTopText("<size=35>" + goalkeeperKey.Value() + "<br><br><br>");
  TaskMaster::AddDelayed({this, [this] { statusUI->SetTopText({}); }}, 2);
}

}  // namespace game
