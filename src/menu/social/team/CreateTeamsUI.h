/*
 * Declares the component behind the team controls, which listens from OnSceneStart on. The public
 * methods are the handlers of the buttons and the toggle, while the private ones react to the
 * team, the menu and incoming links.
 */
#pragma once

#include "engine/base/Map.h"
#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"

namespace game {

class JoinTeamWithCodeButton;
class LocalizedText;
class UIButtonBase;
class UIElement;
class UIToggle;
enum class ToggleState;

namespace tessel {
class Group;
}

// Creates, shares and leaves teams, and follows the links to others'.
class CreateTeamsUI : public Component, public ISceneStartListener {
  DESCRIBED(CreateTeamsUI, Component)

 public:
  // Shared links are made with this key and incoming ones are searched for it, so both sides must
  // use the same one.
  static constexpr const char* GROUP_INVITE_PARAM = "group_invite";

  // One of the screens that a newly joined mate is led away from if he isn't the leader.
  FIELD(parentElement, Ref<UIElement>);
  FIELD(teamCodeLabel, Ref<Object>);
  FIELD(doNotDisturbToggle, Ref<UIToggle>);
  FIELD(createButton, Ref<UIButtonBase>);
  FIELD(shareButton, Ref<UIButtonBase>);
  FIELD(copyIdButton, Ref<UIButtonBase>);
  FIELD(joinWithCodeButton, Ref<JoinTeamWithCodeButton>);
  FIELD(leaveButtons, List<Ref<UIButtonBase>>);
  // Each label shows the same code, and is inactive without a team.
  FIELD(teamCodeText, List<Ref<LocalizedText>>);

  void CreateTeam();
  void ShareTeamCode();
  void OnCopyId();
  void LeaveTeam();
  void SetDoNotDisturb(ToggleState state);

  void OnSceneStart() override;

 private:
  void OnJoined(const Shared<tessel::Group>& group);
  void OnLeft(const Shared<tessel::Group>&);
  void ShowTeam();
  void OnMenuReady(bool ready);
  void FollowLinks();
  void OnLinkReceived(const Text& link, const Map<Text, Text>& queryParams);

  Text m_LastId;  // of the team that he was told of
};

}  // namespace game
