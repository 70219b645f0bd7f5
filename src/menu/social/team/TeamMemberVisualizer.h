/*
 * Declares the view of a single team member, which is filled with Visualize and emptied with
 * Clear. Through IMemberView it also tells the components below it whose podium this is. The
 * protected handlers receive the team's events and are virtual, as is Visualize, so a subclass can
 * add to them.
 */
#pragma once

#include "engine/world/Component.h"
#include "foundation/core/Engine.h"
#include "foundation/scene/SceneCallbacks.h"
#include "menu/social/IMemberView.h"

namespace game {

class GroupChatMessageUI;
class LocalizedText;
class ShowcaseRagdollVisualizer;
class UIElementBase;
class VivoxMemberUI;
struct ChatMessage;

namespace tessel {
class Group;
enum class TypingEvent;
struct TeamMemberStatusMessage;
}  // namespace tessel

// One of the team, on his podium.
class TeamMemberVisualizer : public Component,
                             public IMemberView,
                             public ISceneAwakeListener,
                             public ISceneStartListener {
  DESCRIBED(TeamMemberVisualizer, Component)

 public:
  using Status = tessel::TeamMemberStatusMessage;

  FIELD(vivoxUI, Ref<VivoxMemberUI>);
  FIELD(arenaElement, Ref<UIElementBase>);  // his hero shows with one of these two
  FIELD(matchmakingElement, Ref<UIElementBase>);
  FIELD(uiElement, Ref<UIElementBase>);
  FIELD(leaderIco, Ref<Object>);
  FIELD(lvlText, Ref<LocalizedText>);
  FIELD(trophyText, Ref<LocalizedText>);
  FIELD(nameText, Ref<LocalizedText>);  // may be missing
  FIELD(chatMessageUI, Ref<GroupChatMessageUI>);
  // Without it ShowReady isn't called at all, so the chat bubble doesn't say "Ready" either.
  FIELD(enableOnReady, Ref<Object>);  // likewise
  FIELD(ragdoll, Ref<ShowcaseRagdollVisualizer>);

  // Absent while the podium is empty. VivoxMemberUI reads it through its parents, so the id has to
  // be set before vivoxUI->UpdateUI() is called.
  Text MemberId() const override { return m_MemberId; }
  void CheckVisability();
  virtual void Visualize(const Text& memberId, const Status& status);
  void Clear();
  virtual void OnChatMessage(const ChatMessage& msg);

  void OnSceneAwake() override;
  void OnSceneStart() override;

 protected:
  virtual void OnJoined(const Shared<tessel::Group>& group);  // at the start also without one
  virtual void OnLeft(const Shared<tessel::Group>& group);
  virtual void OnLeaderChanged(const Text& leaderId, const Text& oldLeaderId);
  virtual void OnTypingEvent(const Text& memberId, tessel::TypingEvent event);

  Text m_MemberId;
  // The ready flag of the last status shown, kept to notice a change.
  bool prevStatusWasReady = false;

 private:
  void ShowReady(bool isReady);
  void ShowHero(const Status& status);

  // The skins last applied, already filtered by KnownSkins. Comparing a raw list with it would
  // find differences where there are none.
  List<Text> m_Worn;
};

}  // namespace game
