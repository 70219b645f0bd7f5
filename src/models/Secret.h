#pragma once

#include "engine/base/Json.h"
#include "foundation/core/Engine.h"

namespace game {

// A text that JSON brings but never takes along, so that no log and no file gets it with the record around it.
class Secret {
  DESCRIBED(Secret)

 public:
  const Text& Reveal() const { return m_Text; }

  void ReadJson(const Value& value, JsonReader& reader) {
    if (!value.AsText()) reader.Fail("a text", value);
    m_Text = *value.AsText();
  }
  void WriteJson(std::string& out) const { out += "null"; }

 private:
  Text m_Text;
};

}  // namespace game
