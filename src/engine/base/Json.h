#pragma once

#include "engine/base/Copy.h"
#include "engine/base/Described.h"

namespace engine {

// A tree of null, bool, int64 (uint64 above it), double, Text, lists and objects. Throws FormatFault; comments are
// fine.
Value ParseJson(std::string_view text);

// Appends to `out`: compact, floats as the shortest text that reads back.
void WriteJson(const Value& value, std::string& out);
void WriteJson(const Type& type, const void* value, std::string& out);
void WriteJsonText(std::string_view text, std::string& out);

// Fills described members from a tree.
class JsonReader {
 public:
  // What content gives beside the tree: how references are found, and where to tell of what doesn't fit. With the
  // latter the rest is read on, otherwise the first fault is thrown.
  class Content {
   public:
    virtual ~Content() = default;
    virtual void Resolve(const Type& type, void* ref, const Value& value) = 0;  // throws FormatFault, without a path
    virtual void OnProblem(const std::string& text) = 0;
  };
  explicit JsonReader(Content* content = nullptr) : m_Content(content) {}

  void ReadMembers(const ClassInfo& info, void* record, const Value& tree);
  void ReadPlainly(const ClassInfo& info, void* record, const Value& tree);  // whatever ReadJson the class has
  void ReadValue(const Type& type, void* value, const Value& tree);
  [[noreturn]] void Fail(std::string_view wanted, const Value& found) const;
  const std::string& Path() const { return m_Path; }  // of the member that is being read

 private:
  class Step;
  void ReadMember(const ClassInfo& info, void* record, const Text& name, const Value& value);
  void ReadNumber(const Type& type, void* value, const Value& tree);
  void ReadFloats(const Type& type, float* value, const Value& tree);

  Content* m_Content;
  std::string m_Path;
};

template <class T>
void ReadMembers(T& record, const Value& tree) {
  JsonReader().ReadMembers(ClassOf<T>(), &record, tree);
}
template <class T>
T FromTree(const Value& tree) {
  T value{};
  JsonReader().ReadValue(TypeOf<T>(), &value, tree);
  return value;
}
template <class T>
T FromJson(std::string_view text) {
  return FromTree<T>(ParseJson(text));
}
template <class T>
Text ToJson(const T& value) {
  std::string out;
  WriteJson(TypeOf<T>(), &value, out);
  return out;
}

// "2023-11-14T22:13:20Z", with milliseconds where there are some.
Text ToIso(UtcTime time);
std::optional<UtcTime> FromIso(std::string_view text);

}  // namespace engine
