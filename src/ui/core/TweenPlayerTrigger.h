#pragma once

#include "ui/core/ActionTriggerBase.h"
#include "ui/core/TweenPlayer.h"

namespace game {

// Starts, stops or restarts an animation when its moment comes.
class TweenPlayerTrigger : public ActionTriggerBase {
  DESCRIBED(TweenPlayerTrigger, ActionTriggerBase)

 public:
  enum class Action { None, Play, Pause, Restart };
  FIELD(action, Action) = Action::Restart;
  FIELD(m_player, Ref<TweenPlayer>);  // its own object's, unless content names one

  Ref<TweenPlayer> Player() const { return m_player ? m_player : Get<TweenPlayer>(); }
  void Invoke() override { Tell(Player(), action); }
  CALLABLE(StopAll) void StopAll() { Tell(Player(), Action::Pause); }

  static void Tell(const Ref<TweenPlayer>& player, Action action);
};
ENUM_NAMES(TweenPlayerTrigger::Action, None, Play, Pause, Restart)

// The same for several.
class TweenPlayerArrayTrigger : public ActionTriggerBase {
  DESCRIBED(TweenPlayerArrayTrigger, ActionTriggerBase)

 public:
  FIELD(players, List<Ref<TweenPlayer>>);
  FIELD(action, TweenPlayerTrigger::Action) = TweenPlayerTrigger::Action::Restart;

  void Invoke() override { TellAll(action); }
  CALLABLE(StopAll) void StopAll() { TellAll(TweenPlayerTrigger::Action::Pause); }

 private:
  void TellAll(TweenPlayerTrigger::Action order) {
    for (const Ref<TweenPlayer>& player : players) TweenPlayerTrigger::Tell(player, order);
  }
};

}  // namespace game
