#pragma once

#include "engine/base/Json.h"
#include "foundation/core/Engine.h"

namespace game::tessel {

struct JsonExtensions {
  // An object of the record's members, even if the record's own WriteJson makes something else of it: what that one
  // starts from. JsonReader::ReadPlainly is the way back.
  template <class T>
  static Value::Object DefaultFromObject(const T& record) {
    auto object = Value::Object::Empty();
    for (const Member& member : ClassOf<T>().members) {
      std::string json;
      WriteJson(*member.type, member.In(&record), json);
      object.Set(member.name, ParseJson(json));
    }
    return object;
  }
};

}  // namespace game::tessel
