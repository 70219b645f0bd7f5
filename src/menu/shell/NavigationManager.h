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

  // Until another screen shows, or else for so many seconds: then home shows, and the callback or "Time Out" follows.
  void ShowProcessing(float processingTimeOut, const Callback<>& timeoutCallback = {});
  void ShowMainMenu();
  void Update();

 private:
  void OnTimeOut(const Callback<>& callback);
};

}  // namespace game
