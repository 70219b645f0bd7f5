#pragma once

#include "foundation/core/MonoSingleton.h"

namespace game {

class RemoteAction;
struct RemoteSettings;
struct TheoreticalItem;

// The menu, as far as commands need it.
class RemoteActionsMenu : public Component {
  DESCRIBED(RemoteActionsMenu, Component)

 public:
  virtual void Reward(const List<Shared<TheoreticalItem>>& items, const Text& chestId, bool skipSummary) = 0;
};

// Runs the commands that come with the backend's remote settings, each when it is due and can be run.
class RemoteActionsManager : public MonoSingleton<RemoteActionsManager> {
  DESCRIBED(RemoteActionsManager, MonoSingleton<RemoteActionsManager>)

 public:
  FIELD(gameplayRecorderPrefab, Ref<Object>);  // made when the remote setting "record_gameplay" says so

  static inline PerWorld<Ref<RemoteActionsMenu>> Menu;  // while one shows
  List<Shared<RemoteAction>> ScheduleOnNextFrame;

  // What can't be read is logged and passed over, and so is what comes while very many wait.
  static void Schedule(const List<Text>& actionsJson);
  static void Schedule(const Text& jsonAction);
  static void Schedule(const Shared<RemoteAction>& action);
  static void Schedule(const List<Shared<RemoteAction>>& actions);
  static void Unschedule(const Shared<RemoteAction>& action);

  void OnCreate() override;
  void OnEachFrame() override;

 protected:
  List<Shared<RemoteAction>> Scheduled;  // the earliest is the last

 private:
  void OnRemoteSettingsUpdated(const Shared<RemoteSettings>& remoteSettings);
  void RunIfReady(const Shared<RemoteAction>& action);

  bool isRecording = false;
  bool m_IsOverrun = false;  // and was logged
  double m_SecondStart = 0;
  int m_Runs = 0;  // since then
};

}  // namespace game
