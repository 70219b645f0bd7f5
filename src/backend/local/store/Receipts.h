#pragma once

#include "backend/local/Answer.h"

namespace game::tessel {

class Database;

// The answers to each player's last requests that paid out or took a price, stored together with the deed.
class Receipts {
 public:
  static constexpr int kKept = 20;

  explicit Receipts(Database& store) : m_Store(store) {}

  std::optional<AnyAnswer> Find(const Text& userId, const AnyMessage& request);
  void Keep(const Text& userId, const AnyMessage& request, const AnyAnswer& answer);  // an error has done nothing

 private:
  Database& m_Store;
};

}  // namespace game::tessel
