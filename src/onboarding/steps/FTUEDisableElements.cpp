/*
 * Switches elements of the interface on or off and shows a cover in place of each hidden one. A
 * cover is cloned from the template when its element is first hidden, then kept by the element's
 * id and toggled opposite to it. A click on it opens a notification with the reason.
 */
#include "onboarding/steps/FTUEDisableElements.h"

#include "engine/canvas/UiRect.h"
#include "ui/core/UIButton.h"
#include "ui/windows/UIPopup.h"

namespace game {

REGISTER(FTUEDisableElements);

void FTUEDisableElements::SetActivity(const Ref<UiRect>& element, bool activate) {
  element->GetObject()->SetActive(activate);
  // Such an element is still switched, it just leaves a gap.
  if (skipButtonCreation.Contains(element)) return;
  if (const Ref<UIButton>* cover = elements.Find(element->Id()))
    (*cover)->GetObject()->SetActive(!activate);
  else if (!activate)
    elements.Set(element->Id(), CreateCover(*element));
}

Ref<UIButton> FTUEDisableElements::CreateCover(const UiRect& element) {
  Ref<UIButton> cover = Clone(disabledElementTemplate, element.Parent());
  cover->GetObject()->SetName("Locked " + element.Name());
  UiRect& rect = *cover->Get<UiRect>();
  rect.SetSiblingIndex(element.SiblingIndex());  // in a column that is its place
  rect.SetAnchorMin(element.AnchorMin());
  rect.SetAnchorMax(element.AnchorMax());
  rect.SetPivot(element.Pivot());
  rect.SetAnchoredPosition(element.AnchoredPosition());
  rect.SetSizeDelta(element.SizeDelta());
  cover->onClickKadraEvent.Add(this, &FTUEDisableElements::OnDisabledButtonClicked);
  cover->GetObject()->SetActive(true);
  return cover;
}

void FTUEDisableElements::OnDisabledButtonClicked() { UIPopup::Notification()->Clear().SetTitle(reason).Open(); }

void FTUEDisableElements::OnDestroying() {
  // The covers were cloned under the elements' parents, not under this object, so they are
  // destroyed one by one.
  for (const auto& [id, cover] : elements)
    if (cover) Destroy(cover->GetObject());
  elements.Clear();
}

}  // namespace game
