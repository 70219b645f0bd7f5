#pragma once

#include "foundation/core/ModuleBase.h"
#include "ui/localization/LocalizedKey.h"

namespace game {

class MenuManager;
class UIElement;

// The home screen, the wait for the backend, and the way out of the game.
class NavigationManager : public ModuleBase<MenuManager> {
  DESCRIBED(NavigationManager, ModuleBase<MenuManager>)

 public:
  static constexpr int PROCESSING_TASK_ID = 482426872;
  static inline const LocalizedKey areYouSureWannaExit = "Are you sure want to exit?";

  FIELD(shopPanel, Ref<UIElement>);
  FIELD(arenaElement, Ref<UIElement>);  // home
  FIELD(processingPanel, Ref<UIElement>);
  FIELD(touchCover, Ref<Object>);  // over all screens

  // Takes the touches, and without an answer soon also the screen. Until EndProcessing or until another screen shows,
  // or else for so many seconds: then home shows, and the callback or "Time Out" follows.
  void ShowProcessing(float processingTimeOut, const Callback<>& timeoutCallback = {});
  bool IsProcessing() const;
  void KeepScreen();  // what the answer brings is about to show
  void EndProcessing();
  void EndProcessingAt(UIElement& screen);  // which shows
  void ShowMainMenu();
  void Update();

  // Late answers ask where the player is by then.
  Ref<UIElement> ShownScreen() const;
  bool IsWaitingAt(const UIElement& screen) const { return IsProcessing() && m_Asker == &screen; }
  // For what takes the screen for a while: back to where he is now, or to `asker` if he still waits for its answer.
  Callback<> WayBack(const Ref<UIElement>& asker) const;

 private:
  void ShowPanel();
  void OnTimeOut(const Callback<>& callback);

  Ref<UIElement> m_Asker;    // the screen at which he has begun to wait
  Ref<UIElement> m_Waiting;  // the one that shows meanwhile
};

}  // namespace game
