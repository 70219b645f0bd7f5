#pragma once

#include "foundation/core/MonoSingleton.h"
#include "ui/core/UIElement.h"

namespace game {

enum class GroupSettings { Default, Additive };  // Default: its elements show one at a time
ENUM_NAMES(GroupSettings, Default, Additive)

struct ElementGroup {
  DESCRIBED(ElementGroup)
  FIELD(Name, Text);
  FIELD(Settings, GroupSettings) = GroupSettings::Default;

  ElementID ID() const { return Name; }
};

// Knows the elements of a scene by their ids and shows them one in place of the other. Without a canvas, or for an
// unknown id, nothing is shown.
class UICanvas : public MonoSingleton<UICanvas> {
  DESCRIBED(UICanvas, MonoSingleton<UICanvas>)

 public:
  static constexpr int kLastID = 2147483646;  // ids count from 1

  FIELD(elementGroups, List<ElementGroup>);
  FIELD(uiElements, List<Ref<UIElement>>);  // all of its scene, if content lists none
  FIELD(mDebugMode, bool) = false;
  static inline PerWorld<bool> DebugMode;  // elements log their transitions

  static void ShowElement(ElementID elementID, bool value = true);
  static void HideElement(ElementID elementID, bool value = true) { ShowElement(elementID, !value); }
  static void ToggleElement(ElementID elementID);

  // All of them, also where they otherwise show one at a time.
  static void ShowAllGroupElements(ElementID groupID, bool value = true);
  static void HideAllGroupElements(ElementID groupID, bool value = true) { ShowAllGroupElements(groupID, !value); }
  static void ToggleAllGroupElements(ElementID groupID);

  Ref<UIElement> GetUIElementByID(ElementID ID) const;
  bool IsValildElementID(ElementID ID) const { return ID == ConstIDs::allSelected || GetUIElementByID(ID); }

  // For elements that are made later. They leave by themselves.
  static void AddUIElement(UIElement* element);
  static void RemoveUIElement(UIElement* element);
  static void RemoveUIElements(FunctionRef<bool(UIElement&)> predicate);
  static int GenerateUniqueElementID();
  void FindElements();  // for those that are created before the canvas

  void OnCreate() override;
  void OnEachFrame() override;

 private:
  static Ref<UIElement> Find(ElementID elementID);
  static bool HasGroup(ElementID groupID);
  template <class Change>
  static void ForGroup(ElementID groupID, Change change);
};

}  // namespace game
