/*
 * Opens and closes a dropdown's panel. The button shows it, a tap or the back key hides it, and a
 * disabled reason turns showing into a toast.
 */
#include "menu/shared/dropdown/DropdownBaseUI.h"

#include "engine/input/Input.h"
#include "engine/world/Clock.h"
#include "ui/core/UIGestureManager.h"
#include "ui/widgets/UIBackKey.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(DropdownPanelUI);

void DropdownPanelUI::OnCreate() {
  if (dropdownButton) dropdownButton->onClickKadraEvent.Add(this, &DropdownPanelUI::ShowDropdown);
}

void DropdownPanelUI::OnFirstFrame() {
  UIGestureManager::OnTap->Add(this, &DropdownPanelUI::OnTap);
  UIGestureManager::OnLongTap->Add(this, &DropdownPanelUI::OnTap);
}

void DropdownPanelUI::OnTap(const GestureEvent&) {
  // Keeps the tap that opened the list from closing it again at once.
  constexpr double kOpeningTap = 0.1;
  if (dropdownUIElement->IsVisible() && Clock::Real() - dropdownUIElement->StateTimestamp() > kOpeningTap)
    HideDropdown();
}

void DropdownPanelUI::OnEachFrame() {
  // Take comes last, so the back key is claimed only when there is an open list to close.
  if (Input::WentBack() && dropdownUIElement->IsVisible() && UIBackKey::Take()) HideDropdown();
}

void DropdownPanelUI::ShowDropdown() {
  if (m_DisabledReason.IsEmpty())
    dropdownUIElement->Show();
  else
    UIPopup::Toast()->Clear().SetTitleValue(m_DisabledReason).Open();
}

void DropdownPanelUI::SetDisabledReason(const Text& reason) {
  // Repeating the same reason or clearing it leaves an open list alone.
  if (std::exchange(m_DisabledReason, reason) != reason && !reason.IsEmpty()) HideDropdown();
}

}  // namespace game
