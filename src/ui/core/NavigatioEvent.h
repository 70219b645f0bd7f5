#pragma once

#include "engine/base/Described.h"
#include "foundation/core/Engine.h"

namespace game {

class UIElement;

struct ConstIDs {
  static constexpr int allSelected = -99;  // in place of an element: every one of its group
};

// Elements and their groups go by numbers. Content and code write names, which the numbers are made from:
//   UICanvas::ShowElement("Shop");
struct ElementID {
  DESCRIBED(ElementID)
  FIELD(value, int) = 0;

  ElementID() = default;
  ElementID(int value) : value(value) {}
  ElementID(const Text& name);
  ElementID(const char* name) : ElementID(Text(name)) { Remember(name); }
  operator int() const { return value; }
  Text Written() const;  // as content or code wrote it; else the number

  void ReadJson(const Value& tree, JsonReader& reader);

 private:
  void Remember(const Text& name) const;
};

enum class ElementAction { None, Show, Hide, Toggle };
ENUM_NAMES(ElementAction, None, Show, Hide, Toggle)

// An element, or every one of a group. Content writes its name, or the group's behind a star: "Shop", "*Screens"
struct NavigationReferenceBase {
  DESCRIBED(NavigationReferenceBase)
  FIELD(group, ElementID);
  FIELD(uiElement, ElementID);

  void ReadJson(const Value& tree, JsonReader& reader);

 protected:
  void Invoke(ElementAction action) const;
};

struct NavigationReference : NavigationReferenceBase {
  DESCRIBED(NavigationReference, NavigationReferenceBase)

  NavigationReference() = default;
  explicit NavigationReference(const UIElement& target);
  void Show() const { Invoke(ElementAction::Show); }
  void Hide() const { Invoke(ElementAction::Hide); }
};

// A step from one screen to another: ["Shop", "Show"]
struct NavigatioEvent : NavigationReferenceBase {
  DESCRIBED(NavigatioEvent, NavigationReferenceBase)
  FIELD(elementAction, ElementAction) = ElementAction::None;

  virtual ~NavigatioEvent() = default;
  virtual void Invoke() const { NavigationReferenceBase::Invoke(elementAction); }

  void ReadJson(const Value& tree, JsonReader& reader);
};

// Navigation events or sounds, in their order.
template <class T>
void InvokeAll(const List<T>& items) {
  for (const T& item : List<T>(items)) item.Invoke();  // they may change what lists them
}

}  // namespace game
