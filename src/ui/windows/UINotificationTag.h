#pragma once

#include "engine/world/WiredEvent.h"
#include "ui/localization/LocalizedText.h"
#include "ui/windows/NotificationTagManager.h"

namespace game {

class UIButton;
class UISpriteSwapper;
class UIToggle;

// A badge that shows how many news there are of its kinds.
class UINotificationTag : public Component {
  DESCRIBED(UINotificationTag, Component)

 public:
  struct NotificationAction {
    enum class When { OnAvaliable, OnUnavailable };

    DESCRIBED(NotificationAction)
    FIELD(tag, NotificationTag) = NotificationTag::None;
    FIELD(when, When) = When::OnAvaliable;
    FIELD(action, WiredEvent);

    void Check(NotificationTag updatedTag, int value) const;
  };

  FIELD(displayTags, List<NotificationTag>);
  FIELD(onClickRaiseTags, List<NotificationTag>);
  FIELD(uiButton, Ref<UIButton>);
  FIELD(uiToggle, Ref<UIToggle>);
  FIELD(notificationCount, Ref<LocalizedText>);
  FIELD(spriteSwaper, Ref<UISpriteSwapper>);  // its second picture while there are any
  FIELD(enableOnNotification, List<Ref<UiRect>>);
  FIELD(actions, List<NotificationAction>);  // of any tag, shown or not

  void OnNotificationTagUpdated(NotificationTag tag, int value);
  void OnClick();

  void OnCreate() override;

 private:
  Map<NotificationTag, int> tagValues;
};
ENUM_NAMES(UINotificationTag::NotificationAction::When, OnAvaliable, OnUnavailable)

}  // namespace game
