#pragma once

#include "backend/local/Answer.h"

namespace game::tessel {

class Database;

struct LocalSession;

// The answers to the last requests of each device that paid out or took a price, stored together with the deed. One may
// sleep for long before it asks again.
class Receipts {
 public:
  static constexpr int kKept = 20, kMostOfPlayer = 10 * kKept;  // whatever his devices call themselves

  explicit Receipts(Database& store) : m_Store(store) {}

  std::optional<AnyAnswer> Find(const Text& userId, const AnyMessage& request);
  void Keep(const LocalSession& session, const AnyMessage& request,
            const AnyAnswer& answer);  // an error has done nothing

 private:
  Database& m_Store;
};

}  // namespace game::tessel
