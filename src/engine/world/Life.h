#pragma once

#include "engine/base/Copy.h"
#include "engine/world/HookList.h"
#include "engine/world/Object.h"

namespace engine {

// A loaded scene, or the store of objects that outlive scenes.
class Scene {
 public:
  Text name;
  std::vector<Transform*> roots;
};

// The life cycle of one world's objects: who exists, who is awake, whose hooks are due, who ends.
class Life {
 public:
  static inline PerWorld<Life> Current;
  ~Life();

  // Building: nothing is awake before Wake.
  Object& Make(Text name, Transform* parent, Scene* scene, const ClassInfo* transformClass = nullptr);
  Component& Attach(Object& object, const ClassInfo& info);
  void Wake(Object& root) { UpdateActivity(root); }
  Object& Copy(const Object& source, Transform* parent, Scene* scene);

  void UpdateActivity(Object& root);  // after anything that decides whether it is active in the hierarchy
  void Update(Component& component);  // after a change of whether it is enabled
  void SetScene(Object& root, Scene* scene);

  void Destroy(Tracked* target, double delay);
  void DestroyNow(Tracked* target);
  void RunDestruction();
  void FreeDead();

  void RunFirstFrames();
  void RunSteps();
  void RunEachFrame();
  void RunLateFrame();

  Routines routines;

  // Oldest first; until `visit` says true. With a class, those of it and of classes derived from it.
  void VisitAll(const ClassInfo* info, Inactive inactive, FunctionRef<bool(Component&)> visit) const;
  int ComponentCount() const;
  bool IsUsed(Component::HookKind hook) const { return m_UsedHooks >> hook & 1; }  // by any component so far
  int NewId() { return ++m_LastId; }                                               // assets are counted here, too

 private:
  struct Delayed {
    double time;
    Ref<Tracked> target;
  };

  struct Pair {
    Component* source;
    Component* copy;
  };
  Object& BuildCopy(const Object& source, Transform* parent, Scene* scene, Copier& copier, std::vector<Pair>& pairs);
  static void CollectComponents(Object& root, bool activeOnly, std::vector<Component*>& found);
  void Schedule(Component& component);
  void Unschedule(Component& component);
  void TurnOff(Component& component);
  void Mark(Object& root);
  void Mark(Component& component);
  void Close(Object& root);
  void Close(Component& component);
  void Forget(Component& component);
  void EnterClasses(const Component& component);
  void ReplaceTransform(Object& object, const ClassInfo& info);

  HookList m_FirstFrames, m_Steps, m_EachFrame, m_LateFrame;
  std::vector<Component*> m_All;  // by age; gone ones are empty until tidied
  int m_Gone = 0;
  // Where in m_All a class's components are, with those derived from it. Gone ones are empty there.
  std::unordered_map<const ClassInfo*, std::vector<int>> m_ByClass;
  std::vector<Ref<Tracked>> m_Ending;
  std::vector<Delayed> m_Delayed;
  std::vector<Object*> m_DeadObjects;
  std::vector<Component*> m_DeadComponents;
  int m_LastId = 0;
  uint32_t m_UsedHooks = 0;
};

}  // namespace engine
