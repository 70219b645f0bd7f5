/*
 * Receives the result of a match, keeps it for other screens and shows it from the local player's
 * side. OnClientReceive fills in scores, players and the local reward for team matches, stores the
 * result, tells the listeners and three seconds later announces that the match is over.
 * ShowFinalResult opens the screen from the stored result, so it must come after that. Hiding the
 * screen frees the player places, and the continue button leads on to the reward screen.
 */
#include "match/presentation/hud/result/FinalResultUI.h"

#include "backend/client/modules/UserInventory.h"
#include "engine/base/Log.h"
#include "engine/canvas/UiRect.h"
#include "engine/motion/Tween.h"
#include "engine/world/Object.h"
#include "foundation/math/MathX.h"
#include "foundation/time/TaskMaster.h"
#include "match/players/PlayerData.h"
#include "match/players/Teams.h"
#include "match/presentation/hud/GameUI.h"
#include "match/presentation/hud/PlayerVisualizerUI.h"
#include "match/rules/ModeManagerBase.h"
#include "online/GameEvents.h"
#include "online/LocalPlayerInfo.h"
#include "online/TesselManager.h"
#include "services/Fleet.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIElement.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/localization/LocalizedText.h"

namespace game {

REGISTER(FinalResultUI);

void FinalResultUI::OnInitialize() {
  // The stored result and reward outlive the scene, so a new one must not start with those of the
  // match before.
  lastResult->Reset();
  lastReward->reset();
  uiElement->onHideKadraEvents.Add(this, &FinalResultUI::OnHide);
  continueButton->onClickKadraEvent.Add(this, &FinalResultUI::OnContinue);
  MatchResultChannel::Register(this);
}

// ---- The result arrives

void FinalResultUI::OnClientReceive(net::Connection& connection, const MatchResultMessage& message) {
  lastReward->reset();
  // ShowTeams writes only the text on the local player's side, so both are emptied first.
  blueResultText->SetTextValue("");
  redResultText->SetTextValue("");
  if (Teams::LocalTeam() == Team::UNSET) Log::Error("Local Team is unset: Teams.LocalTeam = 0");
  if (message.gameplayType == GameplayType::Team) ShowTeams(message);
  *lastResult = message;
  // Listeners get the stored copy, not the message, and by now lastReward is set as well, so they
  // can read both.
  OnMatchResultReceived->RaiseGuarded(&*lastResult);
  GameEvents::OnMatchResultReceived->RaiseGuarded(&*lastResult);
  // Whoever has come back for it sees nothing else.
  if (ModeManagerBase::Inst()->PrevMatchStatus == MatchStatus::None) ShowFinalResult();
  // The task runs three seconds later, when the player may be on another connection; comparing it
  // with the one that brought the result keeps that match from being ended.
  auto leave = [from = Ref<net::Connection>(&connection)] {  // that match, not the next one
    if (from && net::NetworkClient::Connection() == from) GameUI::OnMatchOver->RaiseGuarded();
  };
  TaskMaster::AddDelayed({this, leave}, 3);
}

void FinalResultUI::ShowTeams(const MatchResultMessage& message) {
  // The widgets named blue belong to the local side, whatever its team: for a player of Team::RED,
  // blueScore shows RED's total and redScore BLUE's.
  uint8_t local = Teams::LocalTeam(), other = local == Team::BLUE ? Team::RED : Team::BLUE;
  auto total = [](uint8_t team) {
    // A team missing from the dictionary counts as 0 points.
    const Shared<Team>* found = Teams::Dict->Find(team);
    return LocalizationOrder::FixOrder(MathX::RoundToInt(found ? (*found)->GetTotalScore() : 0));
  };
  blueScore->SetTextValue(total(local));
  redScore->SetTextValue(total(other));
  for (const PlayerReward& reward : message.rewards) {
    Ref<PlayerData> record = PlayerData::FindById(reward.playerId, true);
    // Without a record neither team nor hero is known, so this entry is passed over.
    if (!record) continue;
    bool isBest = message.mvpBonus.playerId == reward.playerId, isBlue = record->TeamID() == local;
    if (record->IsControlledLocally()) {
      *lastReward = isBest ? reward.Add(message.mvpBonus) : reward;
      Ref<net::Connection> host = net::NetworkClient::Connection();
      // The exchange stores the present connection and yields the former one. A second result over
      // the same connection finds them equal and grants nothing, yet still renews lastReward and
      // the outcome text.
      if (std::exchange(m_RewardedBy, host) != host) GrantMatchReward(**lastReward, record->HeroId());
      (isBlue ? blueResultText : redResultText)->SetKey(OutcomeKey(message, *record));
    }
    // Comes after the reward on purpose: a local player of neither team still gets his, only no
    // place on the screen.
    if (!isBlue && record->TeamID() != other) continue;
    // The best player has a place of his own; the others take the next empty one on their side.
    Ref<PlayerVisualizerUI> place = isBest   ? (isBlue ? blueBestPlayer : redBestPlayer)
                                    : isBlue ? PlayerVisualizerUI::GetEmptyOne(bluePlayers)
                                             : PlayerVisualizerUI::GetEmptyOne(redPlayers);
    // With more players than places, those left over are not shown.
    if (!place) continue;
    place->GetObject()->SetActive(true);
    place->Visualize(*record);
  }
}

const LocalizedKey& FinalResultUI::OutcomeKey(const MatchResultMessage& result, const PlayerData& record) {
  // The draw is tested first, so IsWinner is asked only when there is a winner.
  return result.IsDraw() ? drawKey : GameplayUtility::IsWinner(result, record) ? victoryKey : defeatKey;
}

void FinalResultUI::GrantMatchReward(const PlayerReward& reward, const Text& heroId) {
  if (!TesselManager::HasInstanceCheck()) return;
  tessel::GrantMatchRewardRequest request{.heroId = heroId,
                                          .trophies = reward.trophies,
                                          .rewardKeys = reward.keys,
                                          .rewardCoins = reward.coins,
                                          .rewardGems = reward.gems};
  // Whoever loses his line just then may hear the result twice.
  const Text& pass = *LocalPlayerInfo::TicketID;
  // No receipt is set where this process is also the server, or where WithoutSecret leaves the
  // pass unchanged.
  if (!net::NetworkServer::IsActive() && pass != services::FleetAllocation::WithoutSecret(pass))
    request.receipt = "match " + pass;
  TesselManager::Inst()->Client->Inventory->GrantMatchReward.Insist(std::move(request));
}

// ---- The screen

void FinalResultUI::ShowFinalResult() {
  uiElement->Show();
  // Hidden until the delayed task below brings it back after 0.3 seconds.
  continueButton->GetObject()->SetActive(false);
  const MatchResultMessage& result = *lastResult;
  bool isWon = result.winnerId == Teams::LocalTeam();
  if (result.gameplayType == GameplayType::Team) {
    // A draw is not a loss, so it takes the blue element and the winning sound; only the sign
    // differs.
    bool isLost = !result.IsDraw() && !isWon;
    victorySign->GetObject()->SetActive(!result.IsDraw());
    drawSign->GetObject()->SetActive(result.IsDraw());
    (isLost ? redWonElement : blueWonElement)->Show();
    (isLost ? lostSfx : wonSfx).Play();
  }
  // A draw leaves the border where it is. OutBack overshoots, so the value briefly passes 1 or -1
  // before it settles.
  if (!result.IsDraw())
    Tweens::Value(this, &FinalResultUI::InclinationValue, &FinalResultUI::SetInclinationValue, isWon ? 1 : -1, 0.5f)
        .Delay(0.8f)
        .Ease(Ease::OutBack)
        .PlayOnce();
  TaskMaster::AddDelayed({this, [this] { continueButton->GetObject()->SetActive(true); }}, 0.3);
}

void FinalResultUI::SetInclinationValue(float value) {
  inclinationValue = value;
  // Both sides get the same offset, so their edges move together: at value 1 and a left side 800
  // wide the border goes 200 to the right, at -1 200 to the left.
  Vector2 border(value * leftSide->Size().x * 0.25f, 0);
  leftSide->SetOffsetMax(border);
  rightSide->SetOffsetMin(border);
}

void FinalResultUI::OnHide() {
  // GetEmptyOne looks for free places, so the next result needs these released.
  PlayerVisualizerUI::Free(bluePlayers);
  PlayerVisualizerUI::Free(redPlayers);
  PlayerVisualizerUI::Free({blueBestPlayer, redBestPlayer});
}

void FinalResultUI::OnContinue() { Manager()->rewardResultUI->Show(); }

}  // namespace game
