#pragma once

#include "engine/base/Described.h"

namespace engine {

class Component;
class Object;

enum Inactive { WithInactive, ActiveOnly };

// Own object first; until `visit` says true.
enum class Where { Own, Children, Parents };
void VisitComponents(const Object& from, Where where, Inactive inactive, FunctionRef<bool(Component&)> visit);

// The table of a class; null for interfaces and others without a table of their own.
template <class T>
const ClassInfo* ClassOfOwn() {
  if constexpr (Describe::IsOwn<T>) return &ClassOf<T>();
  return nullptr;
}
// Null when it is of another class. Asking the table is quicker than a cast.
template <class T, class Any>
auto As(Any& component) {
  using Found = std::conditional_t<std::is_const_v<Any>, const T, T>;
  if constexpr (Describe::IsOwn<T>)
    return component.Info().IsA(ClassOf<T>()) ? static_cast<Found*>(&component) : nullptr;
  else
    return dynamic_cast<Found*>(&component);
}

// Look-ups by class, base class or interface, for objects and components alike. Keep what frame hooks need.
template <class Self>
class Lookup {
 public:
  template <class T>
  Ref<T> Get() const {
    return First<T>(Where::Own, WithInactive);
  }
  template <class T>
  Ref<T> GetInChildren(Inactive inactive = WithInactive) const {  // depth first
    return First<T>(Where::Children, inactive);
  }
  template <class T>
  Ref<T> GetInParents() const {  // nearest first
    return First<T>(Where::Parents, WithInactive);
  }
  template <class T>
  List<Ref<T>> GetAll() const {
    return All<T>(Where::Own, WithInactive);
  }
  template <class T>
  List<Ref<T>> GetAllInChildren(Inactive inactive = WithInactive) const {
    return All<T>(Where::Children, inactive);
  }
  template <class T>
  List<Ref<T>> GetAllInParents() const {
    return All<T>(Where::Parents, WithInactive);
  }

 private:
  template <class T>
  Ref<T> First(Where where, Inactive inactive) const {
    T* found = nullptr;
    VisitComponents(static_cast<const Self*>(this)->LookupRoot_(), where, inactive, [&](Component& component) {
      found = As<T>(component);
      return found != nullptr;
    });
    return found;
  }
  template <class T>
  List<Ref<T>> All(Where where, Inactive inactive) const {
    auto all = List<Ref<T>>::Empty();
    VisitComponents(static_cast<const Self*>(this)->LookupRoot_(), where, inactive, [&](Component& component) {
      if (T* found = As<T>(component)) all.Add(found);
      return false;
    });
    return all;
  }
};

}  // namespace engine
