/*
 * A generic dropdown in three parts: options that hold one value each, a panel that opens and
 * closes, and a list that ties them together. The list clones a template for each value and hands
 * itself to the clone as an interface. A click on an option calls Select on the list, which stores
 * the value, tells the listeners of a change and hides the panel. An option needs Init before
 * SetValue, because values are compared through the list.
 */
#pragma once

#include "engine/canvas/Image.h"
#include "engine/world/Object.h"
#include "engine/world/Transform.h"
#include "ui/core/UIButtonBase.h"
#include "ui/core/UIElementBase.h"

namespace game {

struct GestureEvent;

// What the options know of their list.
template <class TValue>
class IDropdownUI {
 public:
  virtual void Select(const TValue& value) = 0;
  virtual bool AreEqual(const TValue& a, const TValue& b) const = 0;
  virtual const TValue& Selected() const = 0;

 protected:
  // Protected and not virtual, so a list can't be deleted through this interface.
  ~IDropdownUI() = default;
};

// One option.
template <class TValue>
class DropdownBaseEntryUI : public Component {
  DESCRIBED(DropdownBaseEntryUI, Component)

 public:
  FIELD(button, Ref<UIButtonBase>);
  FIELD(image, Ref<Image>);  // its back
  FIELD(oddColor, Color) = Color::White();
  FIELD(evenColor, Color) = Color::White();
  FIELD(chosenColor, Color) = Color(1, 0.83f, 0.3f, 1);

  void Init(IDropdownUI<TValue>* list) { Dropdown = list; }
  const TValue& Value() const { return m_value; }
  virtual void SetValue(const TValue& value) {
    if (Dropdown->AreEqual(m_value, value)) return;
    m_value = value;
    OnValueChanged();
  }
  // For a subclass to draw its value. RefreshUI on the list calls it too, with the value
  // unchanged.
  virtual void OnValueChanged() {}
  virtual void OnClick() { Dropdown->Select(m_value); }
  virtual void OnOptionsUpdated() {
    if (!image) return;
    bool isChosen = Dropdown->AreEqual(m_value, Dropdown->Selected());
    // The stripe goes by the place among siblings: place 1 is odd, place 2 even. The inactive
    // template shares the parent, so it takes a place as well.
    image->color = isChosen ? chosenColor : GetTransform()->SiblingIndex() % 2 == 1 ? oddColor : evenColor;
  }

  void OnCreate() override {
    if (button) button->onClickKadraEvent.Add(this, &DropdownBaseEntryUI::OnClick);
  }

 private:
  TValue m_value{};
  Ref<IDropdownUI<TValue>> Dropdown;
};
REGISTER_TEMPLATE(DropdownBaseEntryUI)

// How a list opens and closes, whatever its values.
class DropdownPanelUI : public Component {
  DESCRIBED(DropdownPanelUI, Component)

 public:
  FIELD(dropdownButton, Ref<UIButtonBase>);
  FIELD(dropdownUIElement, Ref<UIElementBase>);

  const Text& DisabledReason() const { return m_DisabledReason; }
  void SetDisabledReason(const Text& reason);  // a text that a tap shows in place of the list; empty: it opens

  virtual void ShowDropdown();
  virtual void HideDropdown() { dropdownUIElement->Hide(); }
  virtual void OnTap(const GestureEvent& gesture);  // anywhere
  virtual void RefreshUI() = 0;                     // as after a change of the language

  void OnCreate() override;
  void OnFirstFrame() override;
  void OnEachFrame() override;

 private:
  FIELD(m_DisabledReason, Text);
};

// A list to choose one value from.
//   modes->SetOptions(rules.modes);  modes->OnSelectedValueChanged.Add(this, &Panel::OnModeChosen);
template <class TValue, class TDropdown>
class DropdownBaseUI : public DropdownPanelUI, public IDropdownUI<TValue> {
  DESCRIBED(DropdownBaseUI, DropdownPanelUI)

 public:
  FIELD(m_Template, Ref<TDropdown>);
  FIELD(defaultOptions, List<TValue>);  // always offered, and first
  List<Ref<TDropdown>> Options;         // the oldest first
  Event<TValue> OnSelectedValueChanged;

  const TValue& Selected() const override { return m_selected; }
  virtual void SetSelected(const TValue& value) {
    // An equal value stops here, so listeners hear only of real changes.
    if (AreEqual(m_selected, value)) return;
    m_selected = value;
    TellOfSelection();
  }
  void Select(const TValue& value) override {
    SetSelected(value);
    // Hides the list even when the value was selected already.
    HideDropdown();
  }
  // Finding, removing and selecting options all go by this, so an override changes what counts as
  // the same option throughout.
  bool AreEqual(const TValue& a, const TValue& b) const override { return a == b; }
  bool IsDefaultValueSelected() const { return Holds(defaultOptions, m_selected); }

  // Views whose values stay keep their places; new ones come last.
  virtual void SetOptions(const List<TValue>& optionValues) {
    List<TValue> all = defaultOptions;
    all.Append(optionValues);
    // Runs backwards, so that a removal doesn't shift the indexes still to come.
    for (int i = Options.Count(); i-- > 0;)
      if (!Holds(all, Options[i]->Value())) RemoveOption(i);
    // With A and B shown and B and C wanted, A has gone by now, B stays and C is added. A value
    // listed twice gets one option, as the second time it is found.
    for (const TValue& value : all)
      if (!FindOption(value)) AddOption(value);
    // Comes after all adding and removing, because the colours depend on the final places.
    for (const Ref<TDropdown>& option : Options) option->OnOptionsUpdated();
  }
  void ShowDropdown() override {
    // The selection may have changed since the options were last coloured.
    for (const Ref<TDropdown>& option : Options) option->OnOptionsUpdated();
    DropdownPanelUI::ShowDropdown();
  }
  int SpawnedCount() const { return Options.Count() - defaultOptions.Count(); }
  Ref<TDropdown> FindOption(const TValue& value) const {
    auto* found = Options.Find([&](const Ref<TDropdown>& option) { return AreEqual(option->Value(), value); });
    // An empty Ref when no option has the value.
    return found ? *found : Ref<TDropdown>();
  }

  void RefreshUI() override {
    // Redraws the selection without raising OnSelectedValueChanged, since the value itself is the
    // same.
    OnSelectedChanged();
    for (const Ref<TDropdown>& option : Options) option->OnValueChanged();
  }
  void OnCreate() override {
    m_Template->GetObject()->SetActive(false);
    DropdownPanelUI::OnCreate();
    // A selection set before creation is announced here, unless it equals TValue{}.
    if (!AreEqual(m_selected, TValue{})) TellOfSelection();
  }

 protected:
  virtual void OnSelectedChanged() {}
  void TellOfSelection() {
    OnSelectedChanged();
    // Listeners get a copy, so one that selects another value doesn't alter what the rest receive.
    OnSelectedValueChanged.RaiseGuarded(TValue(m_selected));
  }

 private:
  bool Holds(const List<TValue>& values, const TValue& value) const {
    return values.Find([&](const TValue& each) { return AreEqual(each, value); });
  }
  void AddOption(const TValue& value) {
    Ref<TDropdown> option = Clone(m_Template, m_Template->GetTransform()->Parent());
    option->GetObject()->SetName(Format("option_{0}", Options.Count()));
    // Init has to precede SetValue, which compares through the list. The clone is switched on
    // last, when it already has its value.
    option->Init(this);
    option->SetValue(value);
    option->GetObject()->SetActive(true);
    Options.Add(option);
  }
  void RemoveOption(int index) {
    // The object is fetched first, because RemoveAt drops the entry that leads to it.
    Object* object = Options[index]->GetObject();
    Options.RemoveAt(index);
    DestroyNow(object);  // the stripes of the others go by their places
  }

  FIELD(m_selected, TValue){};
};

// Each pair of template arguments has a static of its own, made on the first call.
template <class TValue, class TDropdown>
const ClassInfo& DropdownBaseUI<TValue, TDropdown>::Class_() {
  static const ClassInfo info = Describe::Make<DropdownBaseUI>("DropdownBaseUI");
  return info;
}

}  // namespace game
