/*
 * Connects the calls that game code makes on objects and components to the current world's Life,
 * which does the actual work. Changes are stored first and then handed to Life, whose hooks may
 * run before the call returns. New objects and clones are fully built and placed before Wake runs
 * their first hooks. Look-ups walk the tree directly and stop as soon as the visitor returns true.
 */
#include "engine/world/Object.h"

#include "engine/base/Copy.h"
#include "engine/world/Life.h"
#include "engine/world/Scenes.h"

namespace engine {

REGISTER(Component);

// ---- Component

Component::~Component() = default;
const Text& Component::Name() const { return m_Object->Name(); }
bool Component::IsEnding() const { return m_Marked; }
bool Component::IsBuiltIn() const {
  // For example, engine::Component is spelled N6engine9ComponentE, while a class outside any
  // namespace starts with the length of its own name.
  return std::string_view(typeid(*this).name()).starts_with("N6engine");  // the namespace, as the compiler spells it
}

void Component::SetEnabled(bool value) {
  if (enabled == value) return;
  enabled = value;
  Life::Current->Update(*this);
}

RoutineHandle Component::Start(Routine routine) { return Life::Current->routines.Start(*this, std::move(routine)); }
void Component::Stop(const RoutineHandle& routine) { Life::Current->routines.Stop(routine); }
void Component::StopRoutines() { Life::Current->routines.StopAll(*this); }

// ---- Object

Object::~Object() {
  // Components closed on their own have left this list before and are deleted by FreeDead.
  for (Component* component : m_Components) delete component;
}

Text Object::SceneName() const { return m_Scene ? m_Scene->name : ""; }

void Object::SetActive(bool active) {
  if (m_Active == active) return;
  m_Active = active;
  // A marked object only notes the value; closing it calls the hooks that are left.
  if (!m_Marked) Life::Current->UpdateActivity(*this);
}

Component* Object::AddComponent(const ClassInfo& info) {
  Life& life = *Life::Current;
  Component& component = life.Attach(*this, info);
  // In an active object, OnCreate and OnEnabled have run by the time the caller gets the
  // component.
  life.Update(component);
  return &component;
}

Object* NewObject(Text name, Below parent) {
  Life& life = *Life::Current;
  Object& object = life.Make(std::move(name), parent.transform, &Scenes::Active());
  life.Wake(object);
  return &object;
}

void Destroy(const Ref<Object>& object, double delay) { Life::Current->Destroy(object.Get(), delay); }
void Destroy(const Ref<Component>& component, double delay) { Life::Current->Destroy(component.Get(), delay); }
void DestroyNow(const Ref<Object>& object) { Life::Current->DestroyNow(object.Get()); }
void DestroyNow(const Ref<Component>& component) { Life::Current->DestroyNow(component.Get()); }

// ---- Look-ups

namespace {

bool VisitOwn(const Object& object, FunctionRef<bool(Component&)> visit) {
  for (size_t i = 0; i < object.Components().size(); ++i)  // it may grow meanwhile
    if (visit(*object.Components()[i])) return true;
  return false;
}

bool VisitBelow(const Object& object, Inactive inactive, FunctionRef<bool(Component&)> visit) {
  // An inactive object hides everything below it, so the whole branch is skipped.
  if (inactive == ActiveOnly && !object.IsActiveInHierarchy()) return false;
  if (VisitOwn(object, visit)) return true;
  for (int i = 0; i < object.GetTransform()->ChildCount(); ++i)
    if (VisitBelow(*object.GetTransform()->Child(i)->GetObject(), inactive, visit)) return true;
  return false;
}

}  // namespace

void VisitComponents(const Object& from, Where where, Inactive inactive, FunctionRef<bool(Component&)> visit) {
  if (where == Where::Own) {
    VisitOwn(from, visit);
  } else if (where == Where::Children) {
    VisitBelow(from, inactive, visit);
  } else {
    // Starts at the object itself and takes no account of `inactive`.
    for (const Transform* at = from.GetTransform(); at; at = at->Parent())
      if (VisitOwn(*at->GetObject(), visit)) return;
  }
}

// ---- Copies

namespace {

// The copy isn't awake yet, so its first hooks find the final pose. SetActive(false) calls no
// hooks here, and the later Wake then finds nothing to change.
Object& SleepingCopy(const Object& source, const ClonePlace& place, bool active) {
  Object& copy = Life::Current->Copy(source, place.parent.transform, &Scenes::Active());
  if (place.worldPose) copy.GetTransform()->SetPose(place.worldPose->first, place.worldPose->second);
  if (!active) copy.SetActive(false);
  return copy;
}

}  // namespace

Object* CloneObject(const Object& source, const ClonePlace& place, bool active) {
  Object& copy = SleepingCopy(source, place, active);
  Life::Current->Wake(copy);
  return &copy;
}

Component* CloneComponent(const Component& source, const ClonePlace& place, bool active) {
  Object& copy = SleepingCopy(*source.GetObject(), place, active);
  // A copy has its components in the source's order, so the same index finds the twin: the
  // source's third component is at index 2 in both.
  auto siblings = source.GetObject()->Components();
  // Found before the first hooks, in which components may come and go.
  Ref<Component> twin = copy.Components()[size_t(std::ranges::find(siblings, &source) - siblings.begin())];
  Life::Current->Wake(copy);
  return twin.Get();
}

}  // namespace engine
