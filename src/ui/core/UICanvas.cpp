#include "ui/core/UICanvas.h"

#include <unordered_set>

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/world/Random.h"
#include "foundation/core/SceneTools.h"

namespace game {

REGISTER(ElementGroup);
REGISTER(UICanvas);

void UICanvas::OnCreate() {
  HasInstanceCheck();
  *DebugMode = mDebugMode;
  FindElements();
  std::unordered_set<int> ids;
  for (const Ref<UIElement>& element : List(uiElements)) {
    if (!element) continue;
    if (!ids.insert(element->GetID()).second) Log::Error("Another UI Element has the same ID : " + element->Name());
    element->Initialize();
  }
}

void UICanvas::FindElements() {
  if (uiElements.IsEmpty()) uiElements = Tools::FindInSceneAll<UIElement>();
}

void UICanvas::OnEachFrame() {
  if (!Input::WentBack()) return;
  for (const Ref<UIElement>& element : List(uiElements))
    if (element) element->OnBackButtonPressed();
}

// ---- Elements

Ref<UIElement> UICanvas::GetUIElementByID(ElementID ID) const {
  const Ref<UIElement>* found =
      uiElements.Find([&](const Ref<UIElement>& element) { return element && element->GetID() == ID; });
  return found ? *found : Ref<UIElement>();
}

Ref<UIElement> UICanvas::Find(ElementID elementID) {
  Ref<UICanvas> canvas = Inst();
  if (!canvas) return {};
  Ref<UIElement> element = canvas->GetUIElementByID(elementID);
  if (!element) Log::Error(Format("UI Element not found ! ID : {0} ({1})", int(elementID), elementID.Written()));
  return element;
}

void UICanvas::ShowElement(ElementID elementID, bool value) {
  Ref<UIElement> element = Find(elementID);
  if (!element) return;
  if (!value) return element->OnHide();
  const ElementGroup* group =
      Inst()->elementGroups.Find([&](const ElementGroup& entry) { return entry.ID() == element->group; });
  if (group && group->Settings == GroupSettings::Default)
    ForGroup(element->group, [&](UIElement& other) {
      if (other.GetID() != elementID) other.OnHide();
    });
  if (element) element->OnShow();
}

void UICanvas::ToggleElement(ElementID elementID) {
  if (Ref<UIElement> element = Find(elementID)) ShowElement(elementID, !element->IsVisible());
}

// ---- Groups

template <class Change>
void UICanvas::ForGroup(ElementID groupID, Change change) {
  for (const Ref<UIElement>& element : List(Inst()->uiElements))
    if (element && element->group == groupID) change(*element);
}

bool UICanvas::HasGroup(ElementID groupID) {
  Ref<UICanvas> canvas = Inst();
  if (!canvas) return false;
  bool isFound = canvas->elementGroups.Find([&](const ElementGroup& group) { return group.ID() == groupID; });
  if (!isFound) Log::Info(Format("Group is not found ID : {0}", int(groupID)));
  return isFound;
}

void UICanvas::ShowAllGroupElements(ElementID groupID, bool value) {
  if (HasGroup(groupID)) ForGroup(groupID, [&](UIElement& element) { value ? element.OnShow() : element.OnHide(); });
}

void UICanvas::ToggleAllGroupElements(ElementID groupID) {
  if (HasGroup(groupID))
    ForGroup(groupID, [](UIElement& element) { element.IsVisible() ? element.OnHide() : element.OnShow(); });
}

// ---- The registry

void UICanvas::AddUIElement(UIElement* element) {
  Ref<UICanvas> canvas = Inst();
  if (canvas && !canvas->uiElements.Contains(element)) canvas->uiElements.Add(element);
}

void UICanvas::RemoveUIElement(UIElement* element) { Inst()->uiElements.Remove(element); }

void UICanvas::RemoveUIElements(FunctionRef<bool(UIElement&)> predicate) {
  if (HasInstanceCheck())
    Inst()->uiElements.RemoveIf([&](const Ref<UIElement>& element) { return element && predicate(*element); });
}

int UICanvas::GenerateUniqueElementID() {
  Ref<UICanvas> canvas = Inst();
  int id;
  do id = Random::Int(1, kLastID + 1);
  while (canvas && canvas->GetUIElementByID(id));
  return id;
}

}  // namespace game
