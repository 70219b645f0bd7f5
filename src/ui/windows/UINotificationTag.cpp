/*
 * Sums the values of the displayed tags and shows the result as a number, a swapped sprite and
 * switched objects. Updates come from NotificationTagManager, and OnCreate pushes the current
 * values through the same handler. Clicks go the other way, raised at the manager for the listed
 * tags.
 */
#include "ui/windows/UINotificationTag.h"

#include "engine/world/Object.h"
#include "ui/core/UIButton.h"
#include "ui/core/UIToggle.h"
#include "ui/localization/LocalizationOrder.h"
#include "ui/widgets/UISpriteSwapper.h"

namespace game {

REGISTER(UINotificationTag::NotificationAction);
REGISTER(UINotificationTag);

void UINotificationTag::OnCreate() {
  for (NotificationTag tag : displayTags) tagValues.Set(tag, 0);
  NotificationTagManager::OnNotificationTagUpdated->Add(this, &UINotificationTag::OnNotificationTagUpdated);
  if (uiButton) uiButton->onClickKadraEvent.Add(this, &UINotificationTag::OnClick);
  if (uiToggle) uiToggle->onSelectedKadraEvent.Add(this, &UINotificationTag::OnClick);
  // Actions hear at creation of displayed tags alone; one that watches another tag waits for the
  // manager's next update.
  for (NotificationTag tag : displayTags) OnNotificationTagUpdated(tag, NotificationTagManager::GetValue(tag));
}

void UINotificationTag::OnNotificationTagUpdated(NotificationTag tag, int value) {
  for (const NotificationAction& action : actions) action.Check(tag, value);
  if (!displayTags.Contains(tag)) return;
  tagValues.Set(tag, value);
  int sum = 0;
  // Values of 2 and 3 show 5. When the first tag falls to 0 its entry is replaced, which leaves 3.
  for (const auto& [shown, count] : tagValues) sum += count;
  if (notificationCount) notificationCount->SetTextValue(LocalizationOrder::FixOrder(sum));
  if (spriteSwaper) spriteSwaper->SwapSprite(sum > 0 ? 1 : 0);
  for (const Ref<UiRect>& rect : enableOnNotification) rect->GetObject()->SetActive(sum > 0);
}

void UINotificationTag::OnClick() {
  for (NotificationTag tag : onClickRaiseTags) NotificationTagManager::RaiseOnClicked(tag);
}

void UINotificationTag::NotificationAction::Check(NotificationTag updatedTag, int value) const {
  // Value 3 fits OnAvaliable and value 0 fits OnUnavailable. It fires at each fitting update, so a
  // rise from 3 to 4 raises OnAvaliable again.
  if (updatedTag == tag && (value > 0) == (when == When::OnAvaliable)) action.RaiseGuarded();
}

}  // namespace game
