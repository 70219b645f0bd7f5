/*
 * Keeps an index into a list of texts and, while open, a clone of the template for each of them.
 * Open fills m_Shown in the order of the texts, so a clone's position there is the index that a
 * click hands to SetIndex. Close takes back the pointer listener, the clones and the list's
 * visibility.
 */
#include "engine/canvas/DropDown.h"

#include "engine/canvas/Canvas.h"
#include "engine/input/Input.h"
#include "engine/world/Object.h"

namespace engine {

REGISTER(DropDown);

void DropDown::OnCreate() {
  if (list) list->GetObject()->SetActive(false);
  if (option) option->GetObject()->SetActive(false);
  Show();
}

void DropDown::Clear() {
  options.Clear();
  index = 0;
  Show();
}

void DropDown::Add(Text text) {
  options.Add(std::move(text));
  Show();
}

void DropDown::SetIndex(int value) {
  // Without options the upper bound is held at 0, which keeps the clamp valid; with 3 options, 7
  // becomes 2.
  value = std::clamp(value, 0, std::max(options.Count() - 1, 0));
  bool isNew = value != index;
  index = value;
  Show();
  if (isNew) OnChanged.RaiseGuarded(index);
}

void DropDown::Show() {
  if (label) label->text = index < options.Count() ? options[index] : "";
}

bool DropDown::IsOpen() const { return list && list->GetObject()->IsActive(); }

void DropDown::Open() {
  if (IsOpen() || !list || !option) return;
  for (const Text& text : options) {
    UiRect* shown = CloneInactive(option, option->Parent());
    if (Ref<Label> name = shown->GetInChildren<Label>()) name->text = text;
    shown->GetObject()->SetActive(true);
    m_Shown.push_back(shown);
  }
  list->GetObject()->SetActive(true);
  Input::OnPointer->Add(this, &DropDown::OnPointer);
}

void DropDown::Close() {
  if (m_Shown.empty() && !IsOpen()) return;
  Input::OnPointer->Remove(this, &DropDown::OnPointer);
  for (const Ref<UiRect>& shown : std::exchange(m_Shown, {})) Destroy(Ref<Component>(shown));
  if (list) list->GetObject()->SetActive(false);
}

// A press elsewhere closes it.
void DropDown::OnPointer(const PointerEvent& event) {
  if (event.kind != PointerEvent::Down) return;
  Ref<Graphic> pressed = Canvas::GraphicAt(event.position);
  // A press on something below this object leaves the list open, because the click that follows
  // still needs the clones to find its option.
  if (!pressed || !pressed->GetTransform()->IsBelow(GetTransform())) Close();
}

void DropDown::OnPointerClick(const PointerData* data) {
  if (!IsOpen()) return Open();
  // Without pointer data no option is chosen and the list just closes.
  for (size_t i = 0; data && i < m_Shown.size(); ++i) {
    std::optional<Vector2> at = m_Shown[i] ? Canvas::PointOn(*m_Shown[i], data->position) : std::nullopt;
    if (at && m_Shown[i]->LocalRect().Contains(*at)) {
      SetIndex(int(i));
      OnChosen.RaiseGuarded(int(i));
      break;
    }
  }
  Close();
}

}  // namespace engine
