#pragma once

#include "engine/base/Event.h"
#include "engine/world/Object.h"

namespace engine {

class Scene;

class Scenes {
 public:
  // At the end of the frame; the last request wins. False and an error line for an unknown one.
  static bool Load(const Text& name);
  static bool Load(int index);

  static inline PerWorld<Event<>> OnRequested;
  static inline PerWorld<Event<>> OnBuilt;  // built, no hook has run yet
  static inline PerWorld<Event<Text>> OnLoaded;
  static inline PerWorld<Event<Text, Text>> OnActiveChanged;  // previous, next

  static Text ActiveName();
  static List<Ref<Object>> Roots();
  static List<Text> Names();  // in index order

  // In all scenes, oldest first.
  template <class T>
  static Ref<T> Find(Inactive inactive = ActiveOnly) {
    T* found = nullptr;
    Visit(ClassOfOwn<T>(), inactive, [&](Component& component) {
      found = As<T>(component);
      return found != nullptr;
    });
    return found;
  }
  template <class T>
  static List<Ref<T>> FindAll(Inactive inactive = ActiveOnly) {
    auto all = List<Ref<T>>::Empty();
    Visit(ClassOfOwn<T>(), inactive, [&](Component& component) {
      if (T* found = As<T>(component)) all.Add(found);
      return false;
    });
    return all;
  }
  static Ref<Object> FindObject(std::string_view name);  // active, exact name

  // For the world and what builds objects.
  static Scene& Active();
  static void LoadRequested();
  static void Close();

 private:
  static void Visit(const ClassInfo* info, Inactive inactive, FunctionRef<bool(Component&)> visit);
};

// With all below it; only from the top level, else nothing happens.
void KeepAcrossScenes(const Ref<Object>& object);
void MoveToActiveScene(const Ref<Object>& object);

}  // namespace engine
