/*
 * Copies, compares and resets values of types known only at run time. Each of the three switches
 * on the type's kind and goes down through records and containers; kinds without a case of their
 * own are handled as raw bytes. To follow references, a Copier leaves a pointer to the copy in
 * each source object, which CopyValue looks up when it meets a reference to it.
 */
#include "engine/base/Copy.h"

namespace engine {

Copier::~Copier() {
  // The marks live in the sources themselves, so one left behind would lead a later Copier into
  // this one's copies.
  for (const Ref<Tracked>& source : m_Sources)
    if (source) source->m_Copy = nullptr;
}

// An object entered too late is missed: references to it that were copied before still point to
// the source.
void Copier::SetCounterpart(Tracked& source, Tracked& copy) {
  source.m_Copy = &copy;
  m_Sources.push_back(&source);
}

void Copier::CopyMembers(const ClassInfo& info, void* to, const void* from) const {
  for (const Member& member : info.members) CopyValue(*member.type, member.In(to), member.In(from));
}

void Copier::CopyValue(const Type& type, void* to, const void* from) const {
  void* source = const_cast<void*>(from);  // the types' functions are written once, for both uses
  switch (type.kind) {
    case TypeKind::Text:
      *static_cast<Text*>(to) = *static_cast<const Text*>(from);
      return;
    case TypeKind::Value:
      *static_cast<Value*>(to) = *static_cast<const Value*>(from);
      return;
    case TypeKind::Record:
      CopyMembers(type.record(), to, from);
      return;
    case TypeKind::Ref: {
      // If A refers to B and both are being copied, the new A refers to the new B. A target
      // without a counterpart keeps its reference, taken over byte by byte. With Refs::Empty, or
      // without a target, the reference is cleared.
      Tracked* target = m_Refs == Refs::Follow ? type.getTarget(from) : nullptr;
      if (!target || target->m_Copy)
        type.setTarget(to, target ? target->m_Copy : nullptr);
      else
        std::memcpy(to, from, type.size);
      return;
    }
    case TypeKind::Optional:
      if (type.isAbsent(from))
        type.setAbsent(to);
      else
        CopyValue(type.element(), type.make(to, 1), type.at(source, 0));
      return;
    case TypeKind::List: {
      // Absent and empty stay apart: an absent list makes the copy absent, an empty one is made
      // with count 0.
      if (type.isAbsent(from)) return type.setAbsent(to);
      const Type& element = type.element();
      int count = type.count(from);
      char* place = static_cast<char*>(type.make(to, count));
      const char* old = static_cast<const char*>(count ? type.at(source, 0) : nullptr);
      // Plain elements go over in one block, others one by one; either way they must lie
      // element.size apart without gaps.
      if (element.IsPlain()) {
        if (count) std::memcpy(place, old, element.size * size_t(count));
      } else {
        for (int i = 0; i < count; ++i, place += element.size, old += element.size) CopyValue(element, place, old);
      }
      return;
    }
    case TypeKind::Set:
    case TypeKind::Map:
      if (type.isAbsent(from)) return type.setAbsent(to);
      type.make(to, 0);
      for (int i = 0; i < type.count(from); ++i) {
        const Type& key = type.kind == TypeKind::Map ? type.key() : type.element();
        // The key is written straight into the place that add offers; the value follows only if
        // add returns a place for one.
        void* value = type.add(to, [&](void* place) { CopyValue(key, place, type.keyAt(from, i)); });
        if (value) CopyValue(type.element(), value, type.at(source, i));
      }
      return;
    default:
      std::memcpy(to, from, type.size);
  }
}

bool SameMembers(const ClassInfo& info, const void* a, const void* b) {
  for (const Member& member : info.members)
    if (!SameValue(*member.type, member.In(a), member.In(b))) return false;
  return true;
}

bool SameValue(const Type& type, const void* a, const void* b) {
  void *left = const_cast<void*>(a), *right = const_cast<void*>(b);
  switch (type.kind) {
    // Compared as numbers, not bytes: 0 equals -0, and NaN differs even from itself.
    case TypeKind::Float:
      return *static_cast<const float*>(a) == *static_cast<const float*>(b);
    case TypeKind::Double:
      return *static_cast<const double*>(a) == *static_cast<const double*>(b);
    case TypeKind::Floats:
      return std::equal(static_cast<const float*>(a), static_cast<const float*>(a) + type.size / sizeof(float),
                        static_cast<const float*>(b));
    case TypeKind::Text:
      return *static_cast<const Text*>(a) == *static_cast<const Text*>(b);
    case TypeKind::Value:
      return *static_cast<const Value*>(a) == *static_cast<const Value*>(b);
    case TypeKind::Record:
      return SameMembers(type.record(), a, b);
    // The same target counts, not equal contents, and two references without a target are equal.
    case TypeKind::Ref:
      return type.getTarget(a) == type.getTarget(b);
    case TypeKind::List:
    case TypeKind::Set:
    case TypeKind::Map:
    case TypeKind::Optional: {
      // Two absent values are equal, but an absent list differs from an empty one.
      if (type.isAbsent(a) || type.isAbsent(b)) return type.isAbsent(a) == type.isAbsent(b);
      int count = type.count ? type.count(a) : 1;
      if (type.count && type.count(b) != count) return false;
      // Entries are compared place by place, so the lists 1, 2 and 2, 1 differ. A type without a
      // count function, such as an optional, has one entry here.
      for (int i = 0; i < count; ++i) {
        const Type& key = type.kind == TypeKind::Map ? type.key() : type.element();
        if (type.keyAt && !SameValue(key, type.keyAt(a, i), type.keyAt(b, i))) return false;
        if (type.at && !SameValue(type.element(), type.at(left, i), type.at(right, i))) return false;
      }
      return true;
    }
    default:
      return std::memcmp(a, b, type.size) == 0;
  }
}

void ResetValue(const Type& type, void* value) {
  switch (type.kind) {
    case TypeKind::Text:
      *static_cast<Text*>(value) = {};
      return;
    case TypeKind::Value:
      *static_cast<Value*>(value) = {};
      return;
    case TypeKind::Record:
      // Goes member by member, since zeroing the whole record would overwrite texts and lists
      // without releasing what they hold.
      for (const Member& member : type.record().members) ResetValue(*member.type, member.In(value));
      return;
    case TypeKind::Ref:
      type.setTarget(value, nullptr);
      return;
    case TypeKind::List:
    case TypeKind::Set:
    case TypeKind::Map:
    case TypeKind::Optional:
      type.setAbsent(value);
      return;
    default:
      std::memset(value, 0, type.size);
  }
}

}  // namespace engine
