#include "ui/core/NavigatioEvent.h"

#include "engine/base/Json.h"
#include "ui/core/UICanvas.h"

namespace game {

REGISTER(ElementID);
REGISTER(NavigationReferenceBase);
REGISTER(NavigationReference);
REGISTER(NavigatioEvent);

ElementID::ElementID(const Text& name) {
  uint32_t hash = 2166136261;  // FNV-1a
  for (char byte : name.View()) hash = (hash ^ uint8_t(byte)) * 16777619;
  value = int(hash % UICanvas::kLastID) + 1;
}

static PerWorld<std::unordered_map<int, Text>> s_Names;

void ElementID::Remember(const Text& name) const {
  if (WorldValues::HasCurrent()) s_Names->try_emplace(value, name);  // a static one is older than any world
}

Text ElementID::Written() const {
  auto found = s_Names->find(value);
  return found == s_Names->end() ? Format("{0}", value) : found->second;
}

void ElementID::ReadJson(const Value& tree, JsonReader& reader) {
  if (const Text* name = tree.AsText())
    *this = name->c_str();
  else if (tree.Is<int64_t>())
    value = int(tree.ToInt());
  else
    reader.Fail("a name", tree);
}

void NavigationReferenceBase::ReadJson(const Value& tree, JsonReader& reader) {
  const Text* name = tree.AsText();
  if (!name || name->IsEmpty()) reader.Fail("the name of an element, or of a group behind a star", tree);
  bool isGroup = name->StartsWith("*");
  (isGroup ? group : uiElement) = name->c_str() + isGroup;
  if (isGroup) uiElement = ConstIDs::allSelected;
}

void NavigatioEvent::ReadJson(const Value& tree, JsonReader& reader) {
  const Value::Array* parts = tree.AsArray();
  if (!parts || parts->Count() != 2) reader.Fail("[element, action]", tree);
  NavigationReferenceBase::ReadJson((*parts)[0], reader);
  reader.ReadValue(TypeOf<ElementAction>(), &elementAction, (*parts)[1]);
}

NavigationReference::NavigationReference(const UIElement& target) {
  group = target.group;
  uiElement = target.GetID();
}

void NavigationReferenceBase::Invoke(ElementAction action) const {
  bool isGroup = uiElement == ConstIDs::allSelected;
  switch (action) {
    case ElementAction::Show:
      return isGroup ? UICanvas::ShowAllGroupElements(group) : UICanvas::ShowElement(uiElement);
    case ElementAction::Hide:
      return isGroup ? UICanvas::HideAllGroupElements(group) : UICanvas::HideElement(uiElement);
    case ElementAction::Toggle:
      return isGroup ? UICanvas::ToggleAllGroupElements(group) : UICanvas::ToggleElement(uiElement);
    case ElementAction::None:
      return;
  }
}

}  // namespace game
