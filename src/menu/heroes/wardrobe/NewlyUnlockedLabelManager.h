#pragma once

#include "foundation/scene/SceneCallbacks.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

class UIElement;

// Keeps which clothes and emotes are new to the player, until he has seen their tab and left the wardrobe.
class NewlyUnlockedLabelManager : public MonoSingleton<NewlyUnlockedLabelManager>, public ISceneAwakeListener {
  DESCRIBED(NewlyUnlockedLabelManager, MonoSingleton<NewlyUnlockedLabelManager>)

 public:
  FIELD(inventoryUI, Ref<UIElement>);
  List<Text> NewlyUnlockedItems = List<Text>::Empty();  // the oldest first

  void Load();
  void Save();
  void UpdateNotificationTags();

  void OnSceneAwake() override;

 private:
  void OnLocalItemAmountChanged(const Text& itemId, const Text& itemClass, int amount);
  void OnClicked(NotificationTag tag);
  void OnShow();
  void OnHide();

  List<const List<Text>*> m_SeenKinds;  // their ids
};

}  // namespace game
