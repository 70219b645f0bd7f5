#pragma once

#include <cstddef>

#include "engine/base/Type.h"

namespace engine {

struct Member {
  const char* name;
  int key;  // its place in MessagePack; -1 = does not travel
  uint32_t offset;
  const Type* type;

  void* In(void* record) const { return static_cast<char*>(record) + offset; }
  const void* In(const void* record) const { return static_cast<const char*>(record) + offset; }
};

// An operation that content may wire events to.
struct CallableMember {
  const char* name;
  const Type* argument;  // null without one
  void (*run)(void* self, const Value& argument);
  uint32_t offset = 0;  // of the class that declares it

  void Call(void* self, const Value& constant) const { run(static_cast<char*>(self) + offset, constant); }
};

class JsonReader;
template <class T>
T FromTree(const Value& tree);  // see Json.h

// What is known at run time of a class with described members.
class ClassInfo {
 public:
  const char* name = nullptr;
  const ClassInfo* base = nullptr;
  std::vector<Member> members;  // base members first, then in order of declaration
  std::vector<CallableMember> callables;
  std::vector<const Member*> byKey;  // null in the gaps
  void* (*make)() = nullptr;         // null for abstract classes
  void (*destroy)(void*) = nullptr;
  Tracked* (*asTracked)(void*) = nullptr;
  void (*beforeJson)(void* record) = nullptr;  // runs before JSON fills the record
  // Records that stand for something else in JSON than an object of their members.
  void (*readJson)(void* record, const Value& value, JsonReader& reader) = nullptr;
  void (*writeJson)(const void* record, std::string& out) = nullptr;

  // Components only.
  int order = 0;
  uint32_t hooks = 0;
  const ClassInfo& (*transform)() = nullptr;  // the transform that their object needs

  const Member* FindMember(std::string_view member) const;
  const CallableMember* FindCallable(std::string_view callable) const;
  bool IsA(const ClassInfo& other) const;

  void Inherit(const ClassInfo& from, uint32_t offset);
  template <class T>
  void Add(const char* member, int key, size_t offset) {
    AddMember({member, key, uint32_t(offset), &TypeOf<T>()});
  }
  void AddMember(const Member& member);
  void AddCallable(const CallableMember& callable);
  void Finish();
};

// All registered classes. Two objects' or components' classes of one name end the start-up.
class Classes {
 public:
  static const ClassInfo* Find(std::string_view name);  // components and assets
  static const ClassInfo* Find(std::string_view name, const ClassInfo& base);
  static const std::vector<const ClassInfo*>& All();
  static bool Enter(const ClassInfo& (*info)());
};

template <class T>
struct Own {};
// Lines know each other, so that a search from the last line finds the nearest member above.
template <int N>
struct Line : Line<N - 1> {
  static constexpr int kNumber = N;
};
template <>
struct Line<0> {
  static constexpr int kNumber = 0;
};
template struct Line<400>;
template struct Line<800>;
template struct Line<1200>;
inline constexpr int kLastLine = 1200;

struct Describe {
  template <class T>
  static const ClassInfo& Info() {
    return T::Class_();
  }
  template <class T>
  static constexpr bool IsDescribed = requires {
    typename T::Self_;
  };
  template <class T>
  static constexpr bool IsOwn = requires {
    requires std::is_same_v<typename T::Self_, T>;
  };  // not only by its base

  template <class T>
  static ClassInfo Make(const char* name) {
    static_assert(std::is_same_v<typename T::Self_, T>, "REGISTER a class that has DESCRIBED(its name) in it.");
    ClassInfo info;
    info.name = name;
    if constexpr (!std::is_void_v<typename T::Base_>)
      if constexpr (IsDescribed<typename T::Base_>) info.Inherit(T::Base_::Class_(), BaseOffset<T>());
    Walk<T, kLastLine>(info);
    if constexpr (!std::is_abstract_v<T> && std::is_default_constructible_v<T>) {
      info.make = []() -> void* { return new T(); };
      info.destroy = [](void* record) { delete static_cast<T*>(record); };
    }
    if constexpr (std::is_convertible_v<T*, Tracked*>)
      info.asTracked = [](void* record) -> Tracked* { return static_cast<T*>(record); };
    if constexpr (requires(T & record) { record.OnDeserializingMethod(); })
      info.beforeJson = [](void* record) { static_cast<T*>(record)->OnDeserializingMethod(); };
    if constexpr (requires(T & record, const Value& value, JsonReader& reader) { record.ReadJson(value, reader); })
      info.readJson = [](void* record, const Value& value, JsonReader& reader) {
        static_cast<T*>(record)->ReadJson(value, reader);
      };
    if constexpr (requires(const T& record, std::string& out) { record.WriteJson(out); })
      info.writeJson = [](const void* record, std::string& out) { static_cast<const T*>(record)->WriteJson(out); };
    if constexpr (requires { T::template Prepare_<T>(info); }) T::template Prepare_<T>(info);
    info.Finish();
    return info;
  }

  // What ORDER and NEEDS_TRANSFORM left in the class's body.
  template <class T>
  static void ReadMarks(ClassInfo& info) {
    info.order = T::kOrder_;
    if constexpr (requires { typename T::TransformClass_; }) info.transform = &Info<typename T::TransformClass_>;
  }

  template <class T, class... Argument>
  static void AddCallable(ClassInfo& info, const char* name, void (*call)(void*, const Value&)) {
    const Type* argument = nullptr;
    ((argument = &TypeOf<std::remove_cvref_t<Argument>>()), ...);
    info.AddCallable({name, argument, call});
  }

 private:
  template <class T>
  static uint32_t BaseOffset() {
    alignas(T) char place[sizeof(T)];
    T* derived = reinterpret_cast<T*>(place);
    return uint32_t(reinterpret_cast<char*>(static_cast<typename T::Base_*>(derived)) - place);
  }
  // From the last member up to the first, adding them on the way back.
  template <class T, int N>
  static void Walk(ClassInfo& info) {
    if constexpr (N == 0) {
    } else if constexpr (requires {
                           T::F_(static_cast<T*>(nullptr), Own<T>(), static_cast<Line<N>*>(nullptr), info);
                         }) {
      using Found = std::remove_pointer_t<decltype(T::F_(static_cast<T*>(nullptr), Own<T>(),
                                                         static_cast<Line<N>*>(nullptr), info))>;
      Walk<T, Found::kNumber - 1>(info);
      T::F_(static_cast<T*>(nullptr), Own<T>(), static_cast<Found*>(nullptr), info);
    }
  }
};

template <class T>
const ClassInfo& ClassOf() {
  return Describe::Info<T>();
}
template <class T>
const char* ClassName() {
  return ClassOf<T>().name;
}

template <class First = void, class...>
struct FirstOf {
  using Type = First;
};

}  // namespace engine

// A class whose members content, JSON, the wire or a copy fill. FIELD, KEY and CALLABLE describe one each, in a line of
// their own; the source file that says REGISTER builds the table.
//   class DoorGroup : public Component {
//     DESCRIBED(DoorGroup, Component)
//     FIELD(speed, float) = 2;
//     CALLABLE(Open) void Open();
#define DESCRIBED(Class, ...)                                       \
  friend struct engine::Describe;                                   \
  using Self_ = Class;                                              \
  using Base_ = typename engine::FirstOf<__VA_ARGS__>::Type;        \
  [[maybe_unused]] static constexpr int kFirstLine_ = __LINE__ - 1; \
  static const engine::ClassInfo& Class_();

#define FIELD(name, ...) KEY(-1, name, __VA_ARGS__)

#define KEY(key, name, ...)                                                \
  ENGINE_MEMBER {                                                          \
    info.template Add<decltype(S_::name)>(#name, key, offsetof(S_, name)); \
    return line;                                                           \
  }                                                                        \
  __VA_ARGS__ name

#define CALLABLE(name, ...)                                                                                       \
  ENGINE_MEMBER {                                                                                                 \
    engine::Describe::AddCallable<S_ __VA_OPT__(, ) __VA_ARGS__>(                                                 \
        info, #name, [](void* self, const engine::Value& argument) {                                              \
          static_cast<S_*>(self)->name(__VA_OPT__(engine::FromTree<std::remove_cvref_t<__VA_ARGS__>>(argument))); \
        });                                                                                                       \
    return line;                                                                                                  \
  }

#define ENGINE_MEMBER                                                                                                  \
  template <class S_>                                                                                                  \
  static engine::Line<__LINE__ - kFirstLine_>* F_(S_*, engine::Own<Self_>, engine::Line<__LINE__ - kFirstLine_>* line, \
                                                  engine::ClassInfo& info)

#define REGISTER(Class) REGISTER_AS(Class, #Class)
#define REGISTER_AS(Class, classname)                                               \
  const engine::ClassInfo& Class::Class_() {                                        \
    static const engine::ClassInfo info = engine::Describe::Make<Class>(classname); \
    return info;                                                                    \
  }                                                                                 \
  [[maybe_unused]] static const bool ENGINE_JOIN(kRegistered_, __COUNTER__) =       \
      engine::Classes::Enter(&engine::Describe::Info<Class>)

// The table of a class template with one parameter: below it, in its header.
#define REGISTER_TEMPLATE(Class)                                                    \
  template <class T>                                                                \
  const engine::ClassInfo& Class<T>::Class_() {                                     \
    static const engine::ClassInfo info = engine::Describe::Make<Class<T>>(#Class); \
    return info;                                                                    \
  }

#define ENGINE_JOIN(a, b) ENGINE_JOIN_(a, b)
#define ENGINE_JOIN_(a, b) a##b
