#pragma once

#include <optional>

#include "match/presentation/hud/UIModule.h"
#include "match/rules/MatchResult.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/sound/SoundIdentityReference.h"

namespace engine {
class UiRect;
}

namespace game {

class GameUI;
class LocalizedText;
class PlayerVisualizerUI;
class UIButton;
class UIElement;

// How the match ended, seen from the local player's side, which is blue. It also fetches his reward.
class FinalResultUI : public UIModule<GameUI>, public IClientListener<MatchResultMessage> {
  DESCRIBED(FinalResultUI, UIModule<GameUI>)

 public:
  static inline const LocalizedKey victoryKey = "Victory!", drawKey = "Draw", defeatKey = "Defeat";
  static inline PerWorld<Event<const MatchResultMessage*>> OnMatchResultReceived;
  // They outlive the match's scene.
  static inline PerWorld<MatchResultMessage> lastResult;
  static inline PerWorld<std::optional<PlayerReward>> lastReward;  // the local player's, as the best one's bonus

  FIELD(uiElement, Ref<UIElement>);
  FIELD(leftSide, Ref<UiRect>);
  FIELD(rightSide, Ref<UiRect>);
  FIELD(blueWonElement, Ref<UIElement>);  // also for a draw
  FIELD(redWonElement, Ref<UIElement>);
  FIELD(redResultText, Ref<LocalizedText>);
  FIELD(blueResultText, Ref<LocalizedText>);
  FIELD(continueButton, Ref<UIButton>);
  FIELD(blueBestPlayer, Ref<PlayerVisualizerUI>);  // the best of all, on his side
  FIELD(redBestPlayer, Ref<PlayerVisualizerUI>);
  FIELD(blueScore, Ref<LocalizedText>);
  FIELD(redScore, Ref<LocalizedText>);
  FIELD(bluePlayers, List<Ref<PlayerVisualizerUI>>);
  FIELD(redPlayers, List<Ref<PlayerVisualizerUI>>);
  FIELD(wonSfx, SoundIdentityReference);
  FIELD(lostSfx, SoundIdentityReference);
  FIELD(victorySign, Ref<Transform>);  // what blueWonElement shows
  FIELD(drawSign, Ref<Transform>);

  static const LocalizedKey& OutcomeKey(const MatchResultMessage& result, const PlayerData& record);
  void ShowFinalResult();
  float InclinationValue() const { return inclinationValue; }  // 1: blue has pushed red aside, -1: the other way
  void SetInclinationValue(float value);

  void OnClientReceive(net::Connection& connection, const MatchResultMessage& message) override;

 protected:
  void OnInitialize() override;

 private:
  void ShowTeams(const MatchResultMessage& message);
  static void GrantMatchReward(const PlayerReward& reward, const Text& heroId);
  void OnHide();
  void OnContinue();

  float inclinationValue = 0;
  Ref<net::Connection> m_RewardedBy;  // once, however often a host tells it: a reward uses up keys and takes trophies
};

}  // namespace game
