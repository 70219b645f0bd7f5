#include "engine/canvas/CanvasWalk.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/ScrollView.h"
#include "engine/input/Input.h"
#include "engine/input/PointerHandlers.h"
#include "engine/world/Clock.h"
#include "engine/world/Frame.h"
#include "engine/world/Object.h"

namespace engine {
namespace {

constexpr int kMouse = 0;

template <class Handler>
Handler* HandlerOf(Component& component) {
  return component.IsActiveAndEnabled() ? dynamic_cast<Handler*>(&component) : nullptr;
}

// The nearest object at or above that hears one of these.
template <class... Handler>
Object* Nearest(const Ref<Graphic>& graphic) {
  for (Transform* at = graphic ? graphic->GetTransform() : nullptr; at; at = at->Parent())
    for (Component* component : at->GetObject()->Components())
      if ((HandlerOf<Handler>(*component) || ...)) return at->GetObject();
  return nullptr;
}

template <class Handler>
void Tell(const Ref<Object>& object, void (Handler::*hear)(const PointerData*), const PointerData* data) {
  // Whoever hears may change what is there.
  for (size_t i = 0; object && i < object->Components().size(); ++i) {
    Component& component = *object->Components()[i];
    if (Handler* handler = HandlerOf<Handler>(component)) Guard(component.Info().name, [&] { (handler->*hear)(data); });
  }
}

// Who hears of each pointer that is down. A press captures its pointer.
class Pointers {
 public:
  void Hear(const PointerEvent& event) {
    if (event.kind == PointerEvent::Down) return Begin(event);
    auto found =
        std::find_if(m_Presses.begin(), m_Presses.end(), [&](auto& press) { return press.data.id == event.id; });
    if (found == m_Presses.end()) return;
    Press press = *found;
    press.data.position = event.position;
    press.data.isCanceled = event.kind == PointerEvent::Cancel;
    if (event.kind == PointerEvent::Move) {
      *found = press;
      return Drag(press);
    }
    m_Presses.erase(found);
    Tell(press.pressed, &PointerUpHandler::OnPointerUp, &press.data);
    PointerData click = press.data;
    if (event.kind == PointerEvent::Up && press.click && RollBackOnto(*press.click, &click)) {
      m_LastClicked = press.click;
      m_LastClick = press.data.pressPosition;
      m_LastClickTime = Clock::Real();
      Tell(press.click, &PointerClickHandler::OnPointerClick, &click);
    }
    if (press.isDragged) Tell(press.drag, &EndDragHandler::OnEndDrag, &press.data);
  }

  // Whatever is shown may take the key. Else it is the last click again, if a finger could do it.
  void Submit() {
    bool isTaken = false;
    CanvasWalk::OnEnterKey->RaiseGuarded(&isTaken);
    if (isTaken || !m_LastClicked) return;
    CanvasWalk::Touched touched = CanvasWalk::Current->Find(m_LastClick);
    if (touched.isInteractable && Nearest<PointerClickHandler>(touched.graphic) == m_LastClicked.Get())
      Tell(m_LastClicked, &SubmitHandler::OnSubmit, nullptr);
  }

  void LayOn(Object& control) {
    const UiRect* place = As<UiRect>(*control.GetTransform());
    for (size_t i = 0; place && i < m_Presses.size(); ++i) {
      PointerData data = m_Presses[i].data;
      if (m_Presses[i].pressed != &control) data.pressPosition = data.position;  // its own may have gone far since
      const std::optional<Vector2> at = Canvas::PointOn(*place, data.pressPosition);
      if (!at || !place->LocalRect().Contains(*at) || !IsFreeFor(control, m_Presses[i])) continue;
      CanvasWalk::Touched touched = CanvasWalk::Current->Find(data.pressPosition);
      if (!touched.isInteractable || Nearest<PointerDownHandler>(touched.graphic) != &control) continue;
      m_Presses[i] = {.data = data, .pressed = &control, .drag = &control};
      return Tell(m_Presses[i].pressed, &PointerDownHandler::OnPointerDown, &data);
    }
  }

 private:
  struct Press {
    PointerData data;
    Ref<Object> pressed, click, drag;
    bool isDragged = false;
  };

  // Whoever had it is gone. A mouse that was pressed elsewhere does something there.
  static bool IsFreeFor(const Object& control, const Press& press) {
    auto isTaken = [&](const Ref<Object>& holder) {
      return holder && holder != &control && holder->IsActiveInHierarchy();
    };
    if (press.data.id == kMouse && press.pressed != &control) return false;
    return !isTaken(press.pressed) && !isTaken(press.click) && !isTaken(press.drag);
  }

  void Begin(const PointerEvent& event) {
    CanvasWalk::Touched touched = CanvasWalk::Current->Find(event.position);
    Press press{{event.id, event.isPrimary, event.position, event.position}};
    if (touched.isInteractable) {
      press.pressed = Nearest<PointerDownHandler, PointerUpHandler>(touched.graphic);
      press.click = Nearest<PointerClickHandler>(touched.graphic);
      press.drag = Nearest<DragHandler, BeginDragHandler>(touched.graphic);
      const Ref<ScrollView> list = press.drag ? press.drag->Get<ScrollView>() : nullptr;
      if (list && list->Stop() && touched.graphic->GetTransform()->IsBelow(list->content.Get()))
        press.pressed = press.click = nullptr;
      if (IsEcho(press)) press.click = nullptr;
    }
    m_Presses.push_back(press);
    Tell(press.pressed, &PointerDownHandler::OnPointerDown, &press.data);
  }

  // The second one of a double tap is for what the first has hit, and not for what has come in its place since.
  bool IsEcho(const Press& press) const {
    constexpr double kReaction = 0.15;                           // s; nobody sees and taps something new sooner
    const double earliest = Clock::Real() - Clock::RealDelta();  // a long frame may have held it up
    return earliest < m_LastClickTime + kReaction && press.click != m_LastClicked &&
           Distance(press.data.position, m_LastClick) <= 2 * Input::TapReach() &&
           Nearest<PointerClickHandler>(CanvasWalk::Current->Find(m_LastClick).graphic) != m_LastClicked.Get();
  }

  // A thumb that came down near the edge may have rolled over it, be it a button's or that of a choice on one.
  static bool RollBackOnto(const Object& button, PointerData* click) {
    const Vector2 rolledBack = MoveTowards(click->position, click->pressPosition, Input::TapReach());
    const Vector2 meant = rolledBack == click->pressPosition ? rolledBack : click->position;
    return std::ranges::any_of(std::array{meant, rolledBack}, [&](Vector2 place) {
      click->position = place;
      return Nearest<PointerClickHandler>(CanvasWalk::Current->Find(place).graphic) == &button;
    });
  }

  // How far a thumb has gone. Where a list can't follow, it means a tap for longer.
  static float WayOn(const Object& control, const PointerData& data) {
    constexpr float kAcross = 0.4f;
    Vector2 way = data.position - data.pressPosition;
    if (const Ref<ScrollView> list = control.Get<ScrollView>())
      way = way * Vector2(list->horizontal ? 1 : kAcross, list->vertical ? 1 : kAcross);
    return Length(way);
  }

  // Whoever was pressed follows at once. Anybody else has to be sure that it is no click, and takes the press away.
  void Drag(Press press) {
    bool isOwn = press.drag == press.pressed;
    if (!press.drag || (!press.isDragged && !isOwn && WayOn(*press.drag, press.data) <= Input::TapReach())) return;
    if (!press.isDragged) {
      Press changed = press;
      changed.isDragged = true;
      if (!isOwn) changed.pressed = changed.click = nullptr;
      for (Press& entry : m_Presses)
        if (entry.data.id == press.data.id) entry = changed;
      if (!isOwn) Tell(press.pressed, &PointerUpHandler::OnPointerUp, &press.data);
      Tell(press.drag, &BeginDragHandler::OnBeginDrag, &press.data);
    }
    Tell(press.drag, &DragHandler::OnDrag, &press.data);
  }

  std::vector<Press> m_Presses;
  Ref<Object> m_LastClicked;
  Vector2 m_LastClick;
  double m_LastClickTime = std::numeric_limits<double>::lowest();
};
PerWorld<Pointers> s_Pointers;

const EngineLayer s_Layer([] {
  Input::OnPointer->Add([](const PointerEvent& event) { s_Pointers->Hear(event); });
  Input::OnKey->Add([](Key key, bool isDown) {
    if (key == Key::Enter && isDown && !Input::IsTyping()) s_Pointers->Submit();
  });
  Input::OnWheel->Add([](Vector2 notches) {
    Ref<Graphic> graphic = Canvas::GraphicAt(Input::Primary().position);
    if (Ref<ScrollView> view = graphic ? graphic->GetInParents<ScrollView>() : nullptr) view->Turn(notches);
  });
});

}  // namespace

void LayRestingPointerOn(Object& control) { s_Pointers->LayOn(control); }

}  // namespace engine
