/*
 * Describes C++ types at run time: for each one a table with its kind, its size and functions that
 * work on a value through an untyped pointer. TypeOf builds a type's table on first use, by the
 * TypeMaker that fits, and the tables refer to each other through functions, so that nested types
 * are looked up only when needed. Code that walks a value goes by the kind, then follows element,
 * key or record. To fill a container it calls make first, then writes to the places that make
 * returns or, for sets and maps, calls add for each entry.
 */
#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "engine/base/FunctionRef.h"
#include "engine/base/List.h"
#include "engine/base/Map.h"
#include "engine/base/Names.h"
#include "engine/base/Shared.h"
#include "engine/base/Tracked.h"
#include "engine/base/Value.h"
#include "engine/base/Vector.h"

namespace engine {

class ClassInfo;

// The order matters: IsPlain and IsInteger compare ranges, and NumberKind counts up from Int8 and
// UInt8 by width. A new kind must not split these runs.
enum class TypeKind : uint8_t {
  Bool,
  Int8,
  Int16,
  Int32,
  Int64,
  UInt8,
  UInt16,
  UInt32,
  UInt64,
  Float,
  Double,  // copied as bytes up to here
  Floats,  // vectors and colours
  Time,
  Text,
  Value,
  List,  // arrays of fixed length, too
  Set,
  Map,
  Optional,  // std::optional and Shared
  Record,
  Ref,
};

// How the value of a described member is built, so that one function for all types can read, write, copy or compare it.
struct Type {
  // Decides which of the members below are set; the rest stay null, so look at the kind before
  // calling one.
  TypeKind kind;
  // Elements of a List lie this far apart, taken from the element's type.
  uint32_t size = 0;
  bool isBytes = false;                // List
  const EnumNames* names = nullptr;    // enumerations, beside their integer kind
  const char* parts = nullptr;         // Floats: "xyz"
  // A function, not a reference, so that a type which contains itself, such as a record with a
  // List of its own kind, does not ask for a table that is still being built.
  const Type& (*element)() = nullptr;  // of List, Set, Optional; the value of a Map
  const Type& (*key)() = nullptr;
  const ClassInfo& (*record)() = nullptr;
  // Null when the record has no default constructor or can't be assigned by move.
  void (*renew)(void*) = nullptr;  // Record: as its constructor leaves it

  // List, Set, Map, Optional: absent differs from empty.
  bool (*isAbsent)(const void*) = nullptr;
  // An array has no absent state and gets fresh elements instead.
  void (*setAbsent)(void*) = nullptr;
  // Not set for Optional, where isAbsent already tells whether there is a value.
  int (*count)(const void*) = nullptr;
  void* (*at)(void*, int) = nullptr;  // element, or value of a map; none for sets
  // An item of a Set or a key of a Map. It is const because a key must not change while the
  // container holds it.
  const void* (*keyAt)(const void*, int) = nullptr;
  // For sets and maps the count only reserves room, and null comes back, as there are no places to
  // fill yet.
  void* (*make)(void*, int count) = nullptr;  // present, with so many fresh elements; returns the first
  void* (*grow)(void*, int count) = nullptr;  // the same, but keeps what the List holds; none for arrays
  // Adds the key that `fill` writes and returns its value's place.
  void* (*add)(void*, FunctionRef<void(void* key)> fill) = nullptr;

  // Ref: to an asset or into the scene. Setting says false when the target is of another class.
  const ClassInfo& (*asset)() = nullptr;
  // Null for a reference that was never set as well as for one whose target has ended.
  Tracked* (*getTarget)(const void*) = nullptr;
  bool (*setTarget)(void*, Tracked*) = nullptr;

  bool IsPlain() const { return kind <= TypeKind::Time; }  // its bytes are its value
  bool IsInteger() const { return kind >= TypeKind::Int8 && kind <= TypeKind::UInt64; }

  // Calls `work` with the integer (or enumeration) at `value` as what it is.
  template <class Work>
  [[gnu::always_inline]] decltype(auto) VisitInteger(void* value, Work&& work) const {
    // Call it only when IsInteger holds: any other kind would land in the default and be taken for
    // eight bytes. `work` has to return the same type for every width, as one return type is
    // deduced from all cases.
    switch (kind) {
      case TypeKind::Int8:
        return work(*static_cast<int8_t*>(value));
      case TypeKind::Int16:
        return work(*static_cast<int16_t*>(value));
      case TypeKind::Int32:
        return work(*static_cast<int32_t*>(value));
      case TypeKind::Int64:
        return work(*static_cast<int64_t*>(value));
      case TypeKind::UInt8:
        return work(*static_cast<uint8_t*>(value));
      case TypeKind::UInt16:
        return work(*static_cast<uint16_t*>(value));
      case TypeKind::UInt32:
        return work(*static_cast<uint32_t*>(value));
      default:
        return work(*static_cast<uint64_t*>(value));
    }
  }
};

// Declared ahead because the makers store its address; the definition at the end needs the makers.
template <class T>
const Type& TypeOf();

template <class T>
struct TypeMaker;

template <class T>
const ClassInfo& ClassOf();  // see Described.h

namespace detail {

template <class T>
constexpr TypeKind NumberKind() {
  // bool has to come first, or it would pass for an unsigned number of one byte.
  if constexpr (std::is_same_v<T, bool>)
    return TypeKind::Bool;
  else if constexpr (std::is_same_v<T, float>)
    return TypeKind::Float;
  else if constexpr (std::is_same_v<T, double>)
    return TypeKind::Double;
  else {
    // The place among the four widths: int16_t has place 1 and gives Int8 + 1, which is Int16;
    // uint32_t has place 2 and gives UInt32.
    constexpr int kPlace = sizeof(T) == 1 ? 0 : sizeof(T) == 2 ? 1 : sizeof(T) == 4 ? 2 : 3;
    return TypeKind(int(std::is_signed_v<T> ? TypeKind::Int8 : TypeKind::UInt8) + kPlace);
  }
}

// Containers that know absent from empty.
template <class C>
Type Container(TypeKind kind) {
  Type type{.kind = kind, .size = sizeof(C)};
  // These lambdas capture nothing and so turn into plain function pointers. The pointer passed in
  // must be to a C itself, as nothing checks the cast.
  type.isAbsent = [](const void* c) { return static_cast<const C*>(c)->IsAbsent(); };
  type.setAbsent = [](void* c) { static_cast<C*>(c)->SetAbsent(); };
  type.count = [](const void* c) { return static_cast<const C*>(c)->Count(); };
  return type;
}

template <class C>
void* MakeKeys(void* c, int count) {
  // Assigning the empty container drops former entries and also makes an absent one present.
  C& keys = *static_cast<C*>(c) = C::Empty();
  keys.Reserve(count);
  return nullptr;
}

template <class M>
Type Optional() {
  using T = std::remove_reference_t<decltype(*std::declval<M&>())>;
  // Serves std::optional and Shared alike, as both are tested with !, read with * and absent when
  // default-constructed. Each adds its own make.
  Type type{.kind = TypeKind::Optional, .size = sizeof(M), .element = &TypeOf<T>};
  type.isAbsent = [](const void* m) { return !*static_cast<const M*>(m); };
  type.setAbsent = [](void* m) { *static_cast<M*>(m) = M(); };
  // The index is ignored. Ask isAbsent before this, since there must be a value to point at.
  type.at = [](void* m, int) -> void* { return &**static_cast<M*>(m); };
  return type;
}

}  // namespace detail

template <class T>
struct TypeMaker {
  static Type Make() {
    if constexpr (std::is_enum_v<T>) {
      // An enumeration is handled as its underlying integer; names are added only where the
      // enumeration has them.
      Type type{.kind = detail::NumberKind<std::underlying_type_t<T>>(), .size = sizeof(T)};
      // The null pointer is passed for its type alone, which picks the overload.
      if constexpr (NamedEnum<T>) type.names = &EnumNames_(static_cast<const T*>(nullptr));
      return type;
    } else if constexpr (std::is_arithmetic_v<T>) {
      return {.kind = detail::NumberKind<T>(), .size = sizeof(T)};
    } else if constexpr (kParts<T> != nullptr) {
      // Types with named parts end here and not among the records: Quaternion with "xyzw", Rect
      // with "xywh".
      return {.kind = TypeKind::Floats, .size = sizeof(T), .parts = kParts<T>};
    } else {
      // Whatever is none of the above and has no maker of its own below counts as a record and
      // needs a ClassOf.
      Type type{.kind = TypeKind::Record, .size = sizeof(T), .record = &ClassOf<T>};
      if constexpr (std::is_default_constructible_v<T> && std::is_move_assignable_v<T>)
        type.renew = [](void* record) { *static_cast<T*>(record) = T(); };
      return type;
    }
  }
};
template <>
struct TypeMaker<Text> {
  static Type Make() { return {.kind = TypeKind::Text, .size = sizeof(Text)}; }
};
template <>
struct TypeMaker<UtcTime> {
  static Type Make() { return {.kind = TypeKind::Time, .size = sizeof(UtcTime)}; }
};
template <>
struct TypeMaker<Value> {
  static Type Make() { return {.kind = TypeKind::Value, .size = sizeof(Value)}; }
};

template <class T>
struct TypeMaker<List<T>> {
  static Type Make() {
    using C = List<T>;
    Type type = detail::Container<C>(TypeKind::List);
    type.isBytes = std::is_same_v<C, Bytes>;
    type.element = &TypeOf<T>;
    type.at = [](void* c, int i) -> void* { return static_cast<C*>(c)->begin() + i; };
    type.make = [](void* c, int count) -> void* {
      C& list = *static_cast<C*>(c);
      // Cleared first so that Resize creates every element anew; grow leaves this out and thereby
      // keeps the old ones.
      list.Clear();
      list.Resize(count);
      return list.begin();
    };
    type.grow = [](void* c, int count) -> void* {
      static_cast<C*>(c)->Resize(count);
      // Resizing may move the elements, so use this address and drop those obtained earlier.
      return static_cast<C*>(c)->begin();
    };
    return type;
  }
};

template <class T, size_t N>
struct TypeMaker<std::array<T, N>> {
  static Type Make() {
    using C = std::array<T, N>;
    Type type{.kind = TypeKind::List, .size = sizeof(C), .element = &TypeOf<T>};
    // An array always has its N elements, so it is never absent, and grow stays null.
    type.isAbsent = [](const void*) { return false; };
    type.setAbsent = [](void* c) { *static_cast<C*>(c) = C(); };
    type.count = [](const void*) { return int(N); };
    type.at = [](void* c, int i) -> void* { return static_cast<C*>(c)->data() + i; };
    type.make = [](void* c, int count) -> void* {
      // The input must bring exactly N elements: for an array of 3, a count of 2 throws.
      if (count != int(N)) throw FormatFault("A list of " + std::to_string(N) + " is wanted.");
      return static_cast<C*>(c)->data();
    };
    return type;
  }
};

template <class T>
struct TypeMaker<Set<T>> {
  static Type Make() {
    using C = Set<T>;
    Type type = detail::Container<C>(TypeKind::Set);
    type.element = &TypeOf<T>;
    type.keyAt = [](const void* c, int i) -> const void* { return &static_cast<const C*>(c)->At(i); };
    type.make = detail::MakeKeys<C>;
    type.add = [](void* c, FunctionRef<void(void*)> fill) -> void* {
      // The item is filled outside the set and goes in complete, since its value is what the set
      // finds it by.
      T item{};
      fill(&item);
      static_cast<C*>(c)->Add(item);
      // A set has no value beside its key, so there is no place to return.
      return nullptr;
    };
    return type;
  }
};

template <class K, class V>
struct TypeMaker<Map<K, V>> {
  static Type Make() {
    using C = Map<K, V>;
    Type type = detail::Container<C>(TypeKind::Map);
    type.element = &TypeOf<V>;
    type.key = &TypeOf<K>;
    type.at = [](void* c, int i) -> void* { return &static_cast<C*>(c)->begin()[i].value; };
    type.keyAt = [](const void* c, int i) -> const void* { return &static_cast<const C*>(c)->begin()[i].key; };
    type.make = detail::MakeKeys<C>;
    type.add = [](void* c, FunctionRef<void(void*)> fill) -> void* {
      K key{};
      fill(&key);
      // For a key that is already there this is the place of its present value, so a repeated key
      // writes over the earlier one.
      return &static_cast<C*>(c)->GetOrAdd(key);
    };
    return type;
  }
};

template <class T>
struct TypeMaker<std::optional<T>> {
  static Type Make() {
    Type type = detail::Optional<std::optional<T>>();
    // Replaces any former value by a default one; the count plays no part.
    type.make = [](void* m, int) -> void* { return &static_cast<std::optional<T>*>(m)->emplace(); };
    return type;
  }
};
template <class T>
struct TypeMaker<Shared<T>> {
  static Type Make() {
    Type type = detail::Optional<Shared<T>>();
    // Makes a new record instead of writing into the old one, which others may share and go on
    // holding.
    type.make = [](void* m, int) -> void* { return &*(*static_cast<Shared<T>*>(m) = Shared<T>::Make()); };
    return type;
  }
};

template <class T>
struct TypeMaker<Ref<T>> {
  static Type Make() {
    Type type{.kind = TypeKind::Ref, .size = sizeof(Ref<T>)};
    // Only classes that declare kIsAsset get this, so null means a reference into the scene.
    if constexpr (requires { T::kIsAsset; }) type.asset = &ClassOf<T>;
    type.getTarget = [](const void* ref) -> Tracked* {
      T* target = static_cast<const Ref<T>*>(ref)->Get();
      // T may be an interface that doesn't derive from Tracked; then the object behind it is asked
      // at run time.
      if constexpr (std::is_convertible_v<T*, Tracked*>)
        return target;
      else
        return dynamic_cast<Tracked*>(target);
    };
    type.setTarget = [](void* ref, Tracked* target) {
      // Gives null for a target of another class, so the reference ends up empty in that case,
      // too.
      T* right = dynamic_cast<T*>(target);
      *static_cast<Ref<T>*>(ref) = right;
      // Setting to none is a success; false is left for a target that didn't fit.
      return right != nullptr || !target;
    };
    return type;
  }
};

template <class T>
const Type& TypeOf() {
  // Initialized once, even if several threads ask at the same time, and shared by all callers from
  // then on.
  static const Type type = TypeMaker<T>::Make();
  return type;
}

}  // namespace engine
