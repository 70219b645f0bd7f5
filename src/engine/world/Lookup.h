#pragma once

#include "engine/base/FunctionRef.h"
#include "engine/base/List.h"
#include "engine/base/Tracked.h"

namespace engine {

class Component;
class Object;

enum Inactive { WithInactive, ActiveOnly };

// Own object first; until `visit` says true.
enum class Where { Own, Children, Parents };
void VisitComponents(const Object& from, Where where, Inactive inactive, FunctionRef<bool(Component&)> visit);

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
      found = dynamic_cast<T*>(&component);
      return found != nullptr;
    });
    return found;
  }
  template <class T>
  List<Ref<T>> All(Where where, Inactive inactive) const {
    auto all = List<Ref<T>>::Empty();
    VisitComponents(static_cast<const Self*>(this)->LookupRoot_(), where, inactive, [&](Component& component) {
      if (T* found = dynamic_cast<T*>(&component)) all.Add(found);
      return false;
    });
    return all;
  }
};

}  // namespace engine
