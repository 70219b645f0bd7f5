#pragma once

#include "backend/local/LocalBackend.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/PushMessages.h"
#include "engine/base/Json.h"
#include "online/LocalPlayerInfo.h"
#include "services/LocalAnalytics.h"
#include "support/menu/MenuTest.h"

namespace game {

// The game, and the events that reach its backend and its analytics service. Each is a line with the kinds of its
// values: hero_upgraded id="h_wolf" level=3L
struct Watched : MenuTest {
  using Lines = std::vector<std::string>;

  static std::string Line(const Text& name, const Value::Object& parameters) {
    std::string line = name.Str();
    for (const auto& [key, value] : parameters) {
      const char* kind = value.Is<int64_t>() ? "L" : value.Is<uint8_t>() ? "B" : value.Is<double>() ? "D" : "";
      bool isKnown = *kind || value.Is<int32_t>() || value.Is<bool>() || value.Is<Text>();
      line += " " + key.Str() + "=" + ToJson(value).Str() + (isKnown ? kind : "?");
    }
    return line;
  }
  static std::string Named(const Lines& lines, std::string_view name) {
    auto found = std::ranges::find_if(lines, [&](const std::string& line) { return line.starts_with(name); });
    return found == lines.end() ? "" : *found;
  }

  void Overhear(tessel::LocalBackend& backend) {
    backend.OnSession(ClassOf<tessel::LogUserEventRequest>(), [this](auto&, const tessel::AnyMessage& message) {
      const auto& request = message.As<tessel::LogUserEventRequest>();
      atBackend.push_back(Line(request.name, request.parameters));
      return tessel::AnyAnswer(tessel::OkResponse());
    });
  }

  // Both: since the last look.
  Lines AtService() {
    Lines lines;
    for (const auto& event : std::exchange(services::LocalAnalytics::Current->events, {}))
      lines.push_back(Line(event.name, event.parameters));
    return lines;
  }
  Lines AtBackend(size_t count) {
    Await([&] { return atBackend.size() >= count; });
    return std::exchange(atBackend, {});
  }

  // Changes the player's record, and tells him. His device's clock may be some ms behind.
  static void Change(tessel::LocalBackend& backend, FunctionRef<void(tessel::LocalUser&)> change, int64_t behind = 0) {
    backend.Transact("a change by hand", [&] {
      tessel::LocalUser& user = *backend.users.Find(LocalPlayerInfo::PlayerID());
      change(user);
      backend.sessions.Push(
          user.Id(), tessel::CombinedDataMessage{
                         .serverUtc = Clock::UtcMs() + behind, .userAccount = user.account, .userData = user.data});
      return true;
    });
  }

  Lines atBackend;
};

}  // namespace game
