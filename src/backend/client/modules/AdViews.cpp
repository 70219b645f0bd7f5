/*
 * Keeps the number of watched views in preferences and, beside it, how many are held by purchases
 * under way. With 3 owned, a price of 2 leaves 1 at once; Take then stores 1, while destruction
 * without Take brings back 3.
 */
#include "backend/client/modules/AdViews.h"

#include "engine/base/Map.h"
#include "foundation/prefs/PlayerPrefsExtension.h"
#include "foundation/prefs/SecurePlayerPrefs.h"
#include "foundation/time/Time.h"

namespace game {

namespace {

constexpr int64_t kPartKept = 72 * 3'600'000;  // ms

PerWorld<Map<Text, int>> s_Paying;

int Owned(const Text& purpose) { return SecurePlayerPrefs::GetInt(purpose); }

}  // namespace

AdViews::AdViews(const Text& purpose, int count) : Purpose(purpose), Count(count) {
  s_Paying->GetOrAdd(Purpose) += Count;
  ++*Changes;
}

bool AdViews::Release() {
  // The flag lets a price be released once only, since the destructor calls this again after Take.
  if (!std::exchange(m_IsHeld, false) || !s_Paying.IsMade()) return false;  // the latter when its world ends
  s_Paying->GetOrAdd(Purpose) -= Count;
  ++*Changes;
  return true;
}

void AdViews::Take() {
  if (Release()) Set(Purpose, std::max(Owned(Purpose) - Count, 0));
}

int AdViews::Left(const Text& purpose) { return std::max(Owned(purpose) - Paying(purpose), 0); }
int AdViews::Paying(const Text& purpose) { return s_Paying->Get(purpose, 0); }

void AdViews::Add(const Text& purpose, int price) {
  Set(purpose, Owned(purpose) + 1);
  // Set has just removed the old expiry, so each view starts the 72 hours anew, and a count that
  // reaches the price is kept without limit.
  if (Left(purpose) < price) PlayerPrefsExtension::SetKeyTTL(purpose, Time::UtcNow() + kPartKept);
  Preferences::Save();
}

void AdViews::Set(const Text& purpose, int count) {
  count > 0 ? SecurePlayerPrefs::SetInt(purpose, count) : SecurePlayerPrefs::DeleteKey(purpose);
  PlayerPrefsExtension::RemoveKeyTTL(purpose);
  ++*Changes;
}

}  // namespace game
