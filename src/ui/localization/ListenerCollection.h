#pragma once

#include "engine/base/Format.h"
#include "engine/world/Scenes.h"
#include "ui/localization/TagComponent.h"

namespace game {

// Labels or pictures that are told of changes. Those that have ended drop out.
template <class TListener>
class ListenerCollection {
 public:
  List<Ref<TListener>> listeners;

  bool Register(TListener* listener) {  // false when it is there already
    if (listeners.Contains(listener)) return false;
    listeners.Add(listener);
    return true;
  }
  void Unregister(TListener* listener) { listeners.Remove(listener); }

  // Those of the loaded scenes that bear the tag, in place of what was listed.
  void FindFromScene(Tag tag) {
    listeners = Scenes::FindAll<TListener>(WithInactive);
    listeners.RemoveIf([&](const Ref<TListener>& listener) { return !TagComponent::CompareEditorTag(*listener, tag); });
  }

  // What one throws is logged; the next one is told. Whoever registers meanwhile is told, too.
  template <class TParam>
  void Invoke(void (TListener::*notice)(TParam*), TParam* param) {
    listeners.RemoveIf([](const Ref<TListener>& listener) { return !listener; });
    for (int i = 0; i < listeners.Count(); ++i) {
      Ref<TListener> listener = listeners[i];
      if (listener) Guard(listener->Name(), [&] { (listener.Get()->*notice)(param); });
    }
  }
};

}  // namespace game
