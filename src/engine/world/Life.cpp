/*
 * Carries objects and components from building through waking and frame hooks to their end. Make,
 * Attach and Copy only build; UpdateActivity and Update then compare what should be on with what
 * is, and call the hooks for the difference. Destroy marks and queues, RunDestruction closes what
 * is due, and FreeDead deletes it later, so pointers stay usable while hooks run. All stages share
 * m_All, where a component's m_Place is its slot, and the flags on objects and components that
 * keep a hook from running twice.
 */
#include "engine/world/Life.h"

#include "engine/world/Clock.h"

namespace engine {
namespace {

Component& MakeComponent(const ClassInfo& info) {
  if (!info.make) throw InvalidOperation(std::string(info.name) + " can't be made: it is abstract.");
  return static_cast<Component&>(*info.asTracked(info.make()));
}

std::string PlaceOf(const Component& component, const char* hook) {
  return std::string(component.Info().name) + "::" + hook + " of \"" + component.Name().Str() + "\"";
}

// Keeps an exception inside one hook from breaking off the work on the other components. The
// result matters to Update, which switches a component off when its OnCreate fails.
template <class Hook>
bool CallHook(Component& component, const char* name, Hook hook) {
  try {
    (component.*hook)();
    return true;
  } catch (...) {
    LogCurrentFault(PlaceOf(component, name));
    return false;
  }
}

}  // namespace

Life::~Life() {
  routines.Clear();
  FreeDead();
}

// ---- Building

Object& Life::Make(Text name, Transform* parent, Scene* scene, const ClassInfo* transformClass) {
  Object& object = *new Object;
  object.m_Name = std::move(name);
  object.m_Id = NewId();
  // A parent's scene wins over the argument, so BuildCopy can pass null for children. With
  // neither, the object is a template: it has no scene, never wakes and stands in no sibling list.
  object.m_Scene = parent ? parent->GetObject()->m_Scene : scene;
  if (!transformClass) transformClass = parent ? &parent->ChildClass() : &ClassOf<Transform>();
  Transform& transform = static_cast<Transform&>(Attach(object, *transformClass));
  transform.m_Parent = parent;
  if (parent || scene) transform.Siblings().push_back(&transform);
  if (parent) ++parent->m_ChildrenVersion;
  return object;
}

Component& Life::Attach(Object& object, const ClassInfo& info) {
  bool isTransform = info.IsA(ClassOf<Transform>());
  // An object has exactly one transform. Asking for another returns the present one, replaced
  // first if it isn't of the wanted class already.
  if (object.m_Transform && isTransform) {
    if (!object.m_Transform->Info().IsA(info)) ReplaceTransform(object, info);
    return *object.m_Transform;
  }
  // Must precede making the component, which stores a pointer to the object's transform below.
  if (info.transform && !object.m_Transform->Info().IsA(info.transform())) ReplaceTransform(object, info.transform());

  Component& component = MakeComponent(info);
  if (isTransform) object.m_Transform = static_cast<Transform*>(&component);
  component.m_Object = &object;
  component.m_Transform = object.m_Transform;
  component.m_Info = &info;
  m_UsedHooks |= info.hooks;
  component.m_Id = NewId();
  // The slot the next line fills. EnterClasses files the component under this number, so it has to
  // be set before.
  component.m_Place = int(m_All.size());
  m_All.push_back(&component);
  EnterClasses(component);
  object.m_Components.push_back(&component);
  return component;
}

// Works in two passes: the whole tree is built and each source paired with its copy, and only then
// are members copied. In a single pass, a reference to an object further down the tree would have
// no counterpart yet.
Object& Life::Copy(const Object& source, Transform* parent, Scene* scene) {
  Copier copier(Copier::Refs::Follow);
  std::vector<Pair> pairs;
  Object& copy = BuildCopy(source, parent, scene, copier, pairs);
  // The cast to void* yields the address of the complete object, which fits the table that Info()
  // gives, whatever base the pointer had.
  for (const Pair& pair : pairs)
    copier.CopyMembers(pair.copy->Info(), dynamic_cast<void*>(pair.copy), dynamic_cast<void*>(pair.source));
  return copy;
}

Object& Life::BuildCopy(const Object& source, Transform* parent, Scene* scene, Copier& copier,
                        std::vector<Pair>& pairs) {
  Object& copy = Make(source.m_Name, parent, scene, source.m_Transform->m_Info);
  copy.m_Layer = source.m_Layer;
  copy.m_Active = source.m_Active;
  copier.SetCounterpart(const_cast<Object&>(source), copy);
  for (Component* component : source.m_Components) {
    // Make has already created the transform with the source's class, so only the others are
    // attached. This keeps both component lists in the same order, on which CloneComponent relies.
    Component& made = component == source.m_Transform ? *copy.m_Transform : Attach(copy, *component->m_Info);
    copier.SetCounterpart(*component, made);
    pairs.push_back({component, &made});
  }
  for (Transform* child : source.m_Transform->m_Children)
    BuildCopy(*child->GetObject(), copy.m_Transform, nullptr, copier, pairs);
  return copy;
}

void Life::ReplaceTransform(Object& object, const ClassInfo& info) {
  Transform& old = *object.m_Transform;
  // With the old transform still in place, Attach would take its early return or come back here.
  object.m_Transform = nullptr;
  Transform& made = static_cast<Transform&>(Attach(object, info));
  // Attach appended the new transform, but it belongs at index 0, where the old one stood.
  // Overwriting that slot also ends the object's ownership of the old one, which m_DeadComponents
  // takes over below.
  object.m_Components.pop_back();
  object.m_Components[0] = &made;
  Copier(Copier::Refs::Follow).CopyMembers(ClassOf<Transform>(), &made, &old);

  made.m_Parent = old.m_Parent;
  if (old.m_Parent || object.m_Scene) std::replace(old.Siblings().begin(), old.Siblings().end(), &old, &made);
  made.m_Children = std::move(old.m_Children);
  for (Transform* child : made.m_Children) child->m_Parent = &made;
  // Each component keeps its own pointer to the transform, which would dangle once the old one is
  // deleted.
  for (Component* component : object.m_Components) component->m_Transform = &made;
  made.m_Watchers = old.m_Watchers;
  made.SetLocalPosition(old.LocalPosition());
  // Carried over so that Update doesn't call OnCreate a second time for the same place in the
  // scene.
  made.m_Created = old.m_Created;
  made.m_IsOn = old.m_IsOn;
  made.m_HadFirstFrame = old.m_HadFirstFrame;
  made.Touch();
  Forget(old);
  m_DeadComponents.push_back(&old);
}

void Life::SetScene(Object& root, Scene* scene) {
  root.m_Scene = scene;
  for (Transform* child : root.m_Transform->m_Children) SetScene(*child->GetObject(), scene);
}

// ---- Awake or not

void Life::CollectComponents(Object& root, bool activeOnly, std::vector<Component*>& found) {
  found.insert(found.end(), root.m_Components.begin(), root.m_Components.end());
  for (Transform* child : root.m_Transform->m_Children)
    if (!activeOnly || child->GetObject()->m_Active) CollectComponents(*child->GetObject(), activeOnly, found);
}

void Life::UpdateActivity(Object& root) {
  Transform* parent = root.m_Transform->m_Parent;
  // The parent's flag already sums up everything above it, so one look up is enough.
  bool active = root.m_Scene && root.m_Active && (!parent || parent->GetObject()->m_ActiveInHierarchy);
  if (active == root.m_ActiveInHierarchy) return;

  // A list of its own, as hooks may add or end components meanwhile. Ended ones are marked, so
  // Update passes over them, and their memory stays until FreeDead.
  std::vector<Component*> components;
  CollectComponents(root, true, components);
  // All flags first: a hook that looks around finds the new state.
  for (Component* component : components) component->m_Object->m_ActiveInHierarchy = active;
  for (Component* component : components) {
    if (!active) routines.StopAll(*component);
    Update(*component);
  }
}

void Life::Update(Component& component) {
  if (component.m_Marked) return;
  bool isAwake = component.m_Object->m_ActiveInHierarchy;
  // OnCreate waits until the object is first active, but not for the component to be enabled.
  if (isAwake && !component.m_Created) {
    // Set before the hook, which may get back here through SetEnabled.
    component.m_Created = true;
    // Written directly, as SetEnabled would call Update again. The component then counts as off,
    // and OnEnabled isn't called.
    if (!CallHook(component, "OnCreate", &Component::OnCreate)) component.enabled = false;
    // The hook may have destroyed the component or switched its object off, so both are looked up
    // anew.
    if (component.m_Marked) return;
    isAwake = component.m_Object->m_ActiveInHierarchy;
  }
  bool on = isAwake && component.enabled;
  if (on == component.m_IsOn) return;
  if (!on) return TurnOff(component);
  // Flag and lists come before the hook: if OnEnabled disables the component, the nested Update
  // sees it as on and can take it off again.
  component.m_IsOn = true;
  Schedule(component);
  CallHook(component, "OnEnabled", &Component::OnEnabled);
}

void Life::TurnOff(Component& component) {
  component.m_IsOn = false;
  Unschedule(component);
  CallHook(component, "OnDisabled", &Component::OnDisabled);
}

// ---- Hooks

void Life::Schedule(Component& component) {
  // Before its first frame a component waits in m_FirstFrames alone, and only if it has one of the
  // four lowest hook bits. RunFirstFrames calls this again to spread it over the other lists.
  if (!component.m_HadFirstFrame) {
    constexpr uint32_t kFrameHooks = 0b1111;
    if (component.m_Info->hooks & kFrameHooks) m_FirstFrames.Add(component);
    return;
  }
  if (component.Overrides(Component::PhysicsStep)) m_Steps.Add(component);
  if (component.Overrides(Component::EachFrame)) m_EachFrame.Add(component);
  if (component.Overrides(Component::LateFrame)) m_LateFrame.Add(component);
}

void Life::Unschedule(Component& component) {
  // The flag tells which lists hold the component, so it must not change between Schedule and
  // Unschedule.
  if (!component.m_HadFirstFrame) return m_FirstFrames.Remove(component);
  if (component.Overrides(Component::PhysicsStep)) m_Steps.Remove(component);
  if (component.Overrides(Component::EachFrame)) m_EachFrame.Remove(component);
  if (component.Overrides(Component::LateFrame)) m_LateFrame.Remove(component);
}

void Life::RunFirstFrames() {
  m_FirstFrames.Run("OnFirstFrame", [this](Component& component) {
    // The order counts: removed while the flag still points to this list, then flagged, or
    // Schedule would put it back here. The hook comes last, so one that throws or disables its
    // component finds the move complete.
    m_FirstFrames.Remove(component);
    component.m_HadFirstFrame = true;
    Schedule(component);
    if (component.Overrides(Component::FirstFrame)) component.OnFirstFrame();
  });
}

void Life::RunSteps() {
  m_Steps.Run("OnPhysicsStep", [](Component& component) { component.OnPhysicsStep(); });
}
void Life::RunEachFrame() {
  m_EachFrame.Run("OnEachFrame", [](Component& component) { component.OnEachFrame(); });
}
void Life::RunLateFrame() {
  m_LateFrame.Run("OnLateFrame", [](Component& component) { component.OnLateFrame(); });
}

// ---- Destruction

void Life::Destroy(Tracked* target, double delay) {
  if (!target) return;
  if (delay > 0) {
    // Not marked yet: until the time has come, the target lives on as usual and IsEnding stays
    // false.
    m_Delayed.push_back({Clock::Now() + delay, target});
    return;
  }
  if (auto object = dynamic_cast<Object*>(target)) {
    if (object->m_Marked) return;
    Mark(*object);
  } else {
    auto& component = dynamic_cast<Component&>(*target);
    // A transform can't go alone, so its object goes with it.
    if (&component == component.m_Transform) return Destroy(component.m_Object, 0);
    if (component.m_Marked) return;
    Mark(component);
  }
  m_Ending.push_back(target);
}

void Life::DestroyNow(Tracked* target) {
  if (!target) return;
  if (auto object = dynamic_cast<Object*>(target)) return Close(*object);
  auto& component = dynamic_cast<Component&>(*target);
  if (&component == component.m_Transform) return Close(*component.m_Object);
  Close(component);
}

void Life::Mark(Object& root) {
  root.m_Marked = true;
  for (Component* component : root.m_Components) Mark(*component);
  for (Transform* child : root.m_Transform->m_Children) Mark(*child->GetObject());
}

void Life::Mark(Component& component) {
  component.m_Marked = true;
  // Frame hooks stop at once, but m_IsOn stays true, by which Close knows that OnDisabled is still
  // due.
  if (component.m_IsOn) Unschedule(component);
}

void Life::Close(Object& root) {
  if (root.m_Closed) return;
  root.m_Closed = true;
  Mark(root);
  // Inactive children are included, since they end as well. OnDisabled runs for the whole tree
  // before the first OnDestroying.
  std::vector<Component*> components;
  CollectComponents(root, false, components);
  for (Component* component : components) {
    routines.StopAll(*component);
    if (component->m_IsOn) TurnOff(*component);
  }
  for (Component* component : components)
    if (component->NeedsDestroying() && !std::exchange(component->m_Closed, true))
      CallHook(*component, "OnDestroying", &Component::OnDestroying);

  // With whatever the hooks still added.
  root.m_Transform->Detach();
  std::vector<Object*> objects{&root};
  // The list grows while it is walked, until all levels below the root are in. The tree is walked
  // afresh because the hooks may have changed it.
  for (size_t i = 0; i < objects.size(); ++i) {
    Object& object = *objects[i];
    object.m_Closed = object.m_Marked = true;
    object.m_ActiveInHierarchy = false;
    for (Transform* child : object.m_Transform->m_Children) objects.push_back(child->GetObject());
    for (Component* component : object.m_Components) Forget(*component);
    object.EndLife();
    m_DeadObjects.push_back(&object);
  }
}

void Life::Close(Component& component) {
  if (std::exchange(component.m_Closed, true)) return;
  Mark(component);
  routines.StopAll(component);
  if (component.m_IsOn) TurnOff(component);
  if (component.NeedsDestroying()) CallHook(component, "OnDestroying", &Component::OnDestroying);
  // From here m_DeadComponents owns the component; left in the object's list, it would be deleted
  // twice.
  std::erase(component.m_Object->m_Components, &component);
  Forget(component);
  m_DeadComponents.push_back(&component);
}

void Life::Forget(Component& component) {
  component.m_Marked = component.m_Closed = true;
  component.EndLife();
  // The slot is emptied, not erased: erasing would shift the places that other components and
  // m_ByClass hold.
  m_All[size_t(component.m_Place)] = nullptr;
  ++m_Gone;
}

void Life::EnterClasses(const Component& component) {
  // Filed under its own class and each base, so VisitAll finds derived components with a single
  // look-up.
  for (const ClassInfo* at = component.m_Info; at; at = at->base) m_ByClass[at].push_back(component.m_Place);
}

void Life::RunDestruction() {
  for (size_t i = 0; i < m_Delayed.size();) {
    // An entry whose target is gone is dropped at once. The tolerance absorbs rounding: due at
    // 2.0, it runs at 1.99999995 already.
    if (m_Delayed[i].target && m_Delayed[i].time > Clock::Now() + 1e-7) {
      ++i;
      continue;
    }
    // Copied out first, since erasing destroys the entry. The next one moves to i, so i stays.
    Ref<Tracked> target = m_Delayed[i].target;
    m_Delayed.erase(m_Delayed.begin() + long(i));
    Destroy(target.Get(), 0);
  }
  // By index, because OnDestroying may call Destroy and lengthen the list; such latecomers are
  // closed in the same run.
  for (size_t i = 0; i < m_Ending.size(); ++i) DestroyNow(Ref(m_Ending[i]).Get());
  m_Ending.clear();
}

void Life::FreeDead() {
  // A destructor may end something else.
  while (!m_DeadObjects.empty() || !m_DeadComponents.empty()) {
    // Taken out first, so that what destructors add lands in fresh lists for the next round.
    auto objects = std::exchange(m_DeadObjects, {});
    auto components = std::exchange(m_DeadComponents, {});
    for (Component* component : components) delete component;
    for (Object* object : objects) delete object;
  }
  // Tidying pays only with at least 64 empty slots that make up half the list: 100 of 150 are
  // tidied, 100 of 300 are left.
  if (m_Gone < 64 || m_Gone * 2 < int(m_All.size())) return;
  std::erase(m_All, nullptr);
  m_Gone = 0;
  for (auto& [info, places] : m_ByClass) places.clear();
  // Erasing kept the order by age, but places have shifted, so each is renumbered before it is
  // filed again.
  for (size_t i = 0; i < m_All.size(); ++i) {
    m_All[i]->m_Place = int(i);
    EnterClasses(*m_All[i]);
  }
}

void Life::VisitAll(const ClassInfo* info, Inactive inactive, FunctionRef<bool(Component&)> visit) const {
  const std::vector<int>* places = nullptr;
  if (info) {
    auto found = m_ByClass.find(info);
    if (found == m_ByClass.end()) return;
    places = &found->second;
  }
  // The count is fixed at the start, so components added by visit are not visited. Slots are read
  // by index each time, as m_All may move when it grows. FreeDead must not run inside visit, for
  // it may renumber the places.
  for (size_t i = 0, count = places ? places->size() : m_All.size(); i < count; ++i) {
    Component* component = m_All[places ? size_t((*places)[i]) : i];
    // Templates have no scene and are never found here.
    if (!component || !component->m_Object->m_Scene) continue;
    if (inactive == ActiveOnly && !component->m_Object->m_ActiveInHierarchy) continue;
    if (visit(*component)) return;
  }
}

// Includes templates and components that are marked but not closed yet.
int Life::ComponentCount() const { return int(m_All.size()) - m_Gone; }

}  // namespace engine
