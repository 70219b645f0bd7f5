#pragma once

#include "engine/base/Event.h"
#include "engine/world/Object.h"
#include "foundation/core/Engine.h"

namespace game {

// Copies of one component's object for lists whose entries come and go. The template stays where it is, as the model.
template <class T>
class TemplatePool {
 public:
  explicit TemplatePool(Ref<T> model) : m_Template(model) {}
  virtual ~TemplatePool() = default;

  List<Ref<T>> Pool;  // parked: the last one is used first

  virtual T* Pop(bool activate = true) {
    Transform* place = m_Template->GetTransform();
    Ref<T> item;
    if (Pool.IsEmpty()) {
      item = Clone(m_Template, place->Parent());
    } else {
      item = Pool.Last();
      Pool.RemoveAt(Pool.Count() - 1);
    }
    item->GetTransform()->SetPose(place->Position(), place->Rotation());
    item->GetObject()->SetActive(activate);
    return &*item;
  }

  void Return(List<Ref<T>> values) {
    for (const Ref<T>& value : values) Return(value);
  }
  virtual void Return(const Ref<T>& value) { Park(value); }

 protected:
  void Park(const Ref<T>& value) {
    if (!value) return;
    if (value != m_Template) {
      if (!Pool.Contains(value)) Pool.Add(value);
      Transform *place = m_Template->GetTransform(), *own = value->GetTransform();
      own->SetParent(place->Parent());
      own->SetPose(place->Position(), place->Rotation());
      own->SetLocalScale(place->LocalScale());
    }
    value->GetObject()->SetActive(false);
  }

 private:
  Ref<T> m_Template;
};

// Knows what it has handed out.
template <class T>
class TemplatePoolExtended : public TemplatePool<T> {
 public:
  using TemplatePool<T>::TemplatePool;
  using TemplatePool<T>::Return;

  List<Ref<T>> Spawned;  // in order of handing out
  Callback<T*> OnSpawn;  // a new copy was made
  Callback<T*> OnPop;

  T* Pop(bool activate = true) override {
    bool isNew = this->Pool.IsEmpty();
    T* item = TemplatePool<T>::Pop(activate);
    Spawned.Add(item);
    if (isNew) OnSpawn(item);
    OnPop(item);
    return item;
  }
  void Return(const Ref<T>& value) override {
    this->Park(value);
    Spawned.Remove(value);
  }
  virtual void ReturnAll() {
    for (const Ref<T>& item : std::exchange(Spawned, {})) this->Park(item);
  }
};

}  // namespace game
