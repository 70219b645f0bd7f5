#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "ui/localization/LocalizedKey.h"
#include "ui/sound/SoundClipAction.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace game {

class LocalizedText;
class MatchSearch;
class TesselTeams;
class UIButton;
class UITimerText;

namespace tessel {
class Group;
struct SearchFields;
struct TeamMemberStatusMessage;
}  // namespace tessel

// Starts and cancels the search for a match; for a team's member it says that he is ready. What follows from the
// ticket is up to the GameServerConnector.
class PlayButton : public Component, public ISceneStartListener {
  DESCRIBED(PlayButton, Component)

 public:
  using Status = tessel::TeamMemberStatusMessage;

  static constexpr std::string_view TROPHIES = "trophies";
  static inline const LocalizedKey matchingKey = "Matching...", imReadyKey = "I'm Ready", cancelKey = "Cancel",
                                   startKey = "Start", waitAMoment = "Wait a moment",
                                   notEveryoneReady = "Not everyone is ready",
                                   onlyleaderCanCancel = "Only the leader can cancel",
                                   teamHasChanged = "#search_team_changed";

  FIELD(label, Ref<LocalizedText>);
  FIELD(timer, Ref<UITimerText>);
  FIELD(buttonImage, Ref<Image>);
  FIELD(enableOnMatchmaking, List<Ref<Component>>);
  FIELD(buttonYellow, Ref<Sprite>);
  FIELD(buttonRed, Ref<Sprite>);
  FIELD(matchmakingStartedSFX, SoundClipAction);
  FIELD(showSecondsElapsed, bool) = false;
  bool CreateLocalMatch = false;  // a player alone meets bots at once

  static TesselTeams& Teams();
  static MatchSearch& Search();
  static Status& MyStatus();
  static bool InTeam();
  static bool IsLeader();  // also alone
  static bool ImReady();
  static bool IsMatchmaking();  // no match has been found
  static Shared<tessel::SearchFields> SearchFieldsOf(const List<Shared<Status>>& statuses);

  Ref<UIButton> Button() const;
  void OnClicked();
  void CreateTicket(const List<Shared<Status>>& statuses);  // absent: the player alone
  void TryCancelTicket();
  void CancelIfAllowed();  // others are told that they can't
  void Refresh();

  void OnSceneStart() override;

 private:
  static void UpdateHero();
  static bool IsTeamReady();  // else the leader reads who isn't
  void SearchWithTeam();
  void OnMemberStatusChanged(const Text& memberId);
  void OnTeamJoined(const Shared<tessel::Group>& team);
  void FollowTeam(const Shared<tessel::Group>& team);
  void CheckTeam();
  void RefreshTimer();
  void OnSearchChanged();
  void ComeHome();
  void OnTeamLeft(const Shared<tessel::Group>& team);
  void OnLeaderChanged(const Text& leader, const Text& oldLeader);

  bool m_IsComingHome = false;  // from a match, or to a team that he hasn't got back yet
};

}  // namespace game
