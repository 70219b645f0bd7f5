#pragma once

#include "engine/world/Component.h"
#include "engine/world/Object.h"
#include "foundation/core/Engine.h"
#include "ui/core/UIElement.h"

namespace game {

// A list of players' views, found again by the players' ids. A view has `Init()`, and a `Profile()` that may be absent.
template <class T>
class ListVisualizerBase : public Component {
  DESCRIBED(ListVisualizerBase, Component)

 public:
  FIELD(m_Template, Ref<T>);
  FIELD(parentElement, Ref<UIElement>);  // the screen that it is on
  List<Ref<T>> Spawned;                  // the oldest first
  Event<T*> OnVisualizerSpawned;

  void OnFirstFrame() override { m_Template->GetObject()->SetActive(false); }

  using Component::Get;
  virtual Ref<T> Get(const Text& playerId) const {
    const Ref<T>* found = Spawned.Find([&](const Ref<T>& view) { return Shows(view, playerId); });
    return found ? *found : Ref<T>();
  }
  virtual Ref<T> Create(const Text& playerId) {  // the caller shows the profile in it
    Ref<T> view = Clone(m_Template, m_Template->GetTransform()->Parent());
    view->GetObject()->SetName(playerId);
    view->Init();
    Spawned.Add(view);
    view->GetObject()->SetActive(true);
    OnVisualizerSpawned.RaiseGuarded(view.Get());
    return view;
  }
  virtual Ref<T> GetOrCreate(const Text& playerId) {
    Ref<T> view = Get(playerId);
    return view ? view : Create(playerId);
  }
  virtual void Destroy(const Text& playerId) {
    for (int i = Spawned.Count(); i-- > 0;)
      if (Shows(Spawned[i], playerId)) DestroyAt(i);
  }
  virtual void DestroyAll() {
    for (int i = Spawned.Count(); i-- > 0;) DestroyAt(i);
  }

 private:
  static bool Shows(const Ref<T>& view, const Text& playerId) {
    return view && view->Profile() && view->Profile()->id == playerId;
  }
  void DestroyAt(int index) {
    if (Spawned[index]) engine::Destroy(Spawned[index]->GetObject());
    Spawned.RemoveAt(index);
  }
};
REGISTER_TEMPLATE(ListVisualizerBase)

}  // namespace game
