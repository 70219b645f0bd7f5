#pragma once

#include "engine/canvas/Label.h"
#include "engine/input/PointerHandlers.h"

namespace engine {

struct PointerEvent;

// One of several texts. A click opens the list of them, from which another click chooses.
class DropDown : public Component, public PointerClickHandler {
  DESCRIBED(DropDown, Component)
  NEEDS_TRANSFORM(UiRect)

 public:
  FIELD(label, Ref<Label>);    // shows the chosen one
  FIELD(list, Ref<UiRect>);    // opens; a canvas of its own order brings it before everything else
  FIELD(option, Ref<UiRect>);  // the template for one of them, within the list; its first label shows the text
  FIELD(options, List<Text>);

  Event<int> OnChanged;  // by a real change, also by code
  Event<int> OnChosen;   // by a click on an option, also on the present one

  void Clear();
  void Add(Text text);
  int Index() const { return index; }
  void SetIndex(int value);

  bool IsOpen() const;
  void Open();
  void Close();

  void OnPointerClick(const PointerData* data) override;
  void OnCreate() override;
  void OnDisabled() override { Close(); }

 private:
  void Show();
  void OnPointer(const PointerEvent& event);

  FIELD(index, int) = 0;
  std::vector<Ref<UiRect>> m_Shown;
};

}  // namespace engine
