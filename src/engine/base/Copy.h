#pragma once

#include "engine/base/Described.h"

namespace engine {

// Copies, compares and resets values through their types.
class Copier {
 public:
  enum class Refs { Empty, Follow };  // Follow: into the copy under way, else to the same target
  explicit Copier(Refs refs) : m_Refs(refs) {}
  Copier(const Copier&) = delete;
  ~Copier();

  void CopyMembers(const ClassInfo& info, void* to, const void* from) const;
  void CopyValue(const Type& type, void* to, const void* from) const;

  void SetCounterpart(Tracked& source, Tracked& copy);  // for Follow, before the first member is copied

 private:
  Refs m_Refs;
  std::vector<Ref<Tracked>> m_Sources;
};

bool SameMembers(const ClassInfo& info, const void* a, const void* b);
bool SameValue(const Type& type, const void* a, const void* b);
void ResetValue(const Type& type, void* value);  // zero, false or absent, whatever the constructor says

// Independent of its source; plain members as constructed, references empty.
template <class T>
T Copy(const T& record) {
  T copy;
  Copier(Copier::Refs::Empty).CopyMembers(ClassOf<T>(), &copy, &record);
  return copy;
}

template <class T>
bool Same(const T& a, const T& b) {  // by described members
  return SameMembers(ClassOf<T>(), &a, &b);
}

}  // namespace engine
