/*
 * Turns long strings into short codes that last, and rewards players for bringing friends. Codes
 * lie in the store's `codes` table, apart for each book, and one meaning has one code there
 * whoever asks. A referral takes two steps: the new player's record first notes who brought him,
 * then that referrer claims his reward, which is checked against the note. The referrer's own list
 * of those already paid for keeps a reward from being given twice.
 */
#include "backend/local/Codes.h"
#include "backend/local/LocalBackend.h"
#include "backend/local/economy/Belongings.h"
#include "backend/protocol/Accounts.h"
#include "backend/protocol/Economy.h"

namespace game::tessel {
namespace {

constexpr int kLongestMeaning = 256, kMostCodesOfPlayer = 10;
constexpr int kMostReferred = 1'000;
constexpr double kReferralsADay = 5;  // whoever invites more friends waits, and so does whoever invents them

// ---- Short codes, which last

Text MeaningOf(Database& store, const Text& book, const Text& code) {
  // An absent text means that there is no such code, and the callers test for just that.
  auto rows = store.Query("SELECT meaning FROM codes WHERE book = ? AND code = ?", {book, code});
  return rows.Next() ? rows.TextAt(0) : Text();
}

Answer<ShortenStringRequest> Shorten(LocalBackend& backend, LocalSession& session,
                                     const ShortenStringRequest& request) {
  Database& store = backend.store;
  const Text &book = request.databaseName, &meaning = request.longString;
  if (meaning.IsEmpty()) return ToResponse(ErrorCode::BadRequest, "There is nothing to shorten.");
  if (meaning.Size() > kLongestMeaning || book.Size() > limits::kName) return TooLarge();
  // Looked up before the player's codes are counted, so one who has reached his limit can still
  // share what has a code already. It may be another player's code, and it isn't counted as his.
  if (auto rows = store.Query("SELECT code FROM codes WHERE book = ? AND meaning = ?", {book, meaning}); rows.Next())
    return ShortenStringResponse{.shortString = rows.TextAt(0)};
  // Counts over all books together: with 10 codes made, the next new meaning is refused.
  if (store.Number("SELECT count(*) FROM codes WHERE maker = ?", {session.userId}) >= kMostCodesOfPlayer)
    return ToResponse(ErrorCode::Forbidden, "The player has codes enough.");
  // The function says whether a drawn code is taken. It looks in this book alone, so the same code
  // may mean something else in another.
  Text code = FreeCode(kCodeLength, [&](const Text& drawn) { return !MeaningOf(store, book, drawn).IsAbsent(); });
  store.Run("INSERT INTO codes VALUES (?, ?, ?, ?)", {book, code, meaning, session.userId});
  return ShortenStringResponse{.shortString = code};
}

Answer<UnshortenStringRequest> Unshorten(LocalBackend& backend, LocalSession&, const UnshortenStringRequest& request) {
  Text meaning = MeaningOf(backend.store, request.databaseName, request.shortString);
  if (meaning.IsAbsent()) return ToResponse(ErrorCode::BadRequest, "There is no such code.");
  return UnshortenStringResponse{.longString = meaning};
}

// ---- Referrals

// Whoever has played for a day was brought by nobody, nor was he by whom he has brought himself. The first one stays.
// To follow a friend's link all the same is no fault, and the game would show an error.
Answer<SetReferrerRequest> SetReferrer(LocalBackend& backend, LocalUser& user, const SetReferrerRequest& request) {
  const LocalUser* referrer = backend.users.Look(request.referrerUserId);
  if (!referrer || referrer == &user) return NoSuchPlayer();
  Text& referrerId = user.data->playerInfo->referrerUserId;
  bool isNew = Time::UtcNow() - user.account->createdUtc < kDay;
  // If B has named A as his referrer, A naming B gets OK but nothing is written, so the two can't
  // both earn by each other. The same goes for a second referrer and for an account that is a day
  // old.
  if (referrerId.IsEmpty() && isNew && referrer->data->playerInfo->referrerUserId != user.Id())
    referrerId = referrer->Id();
  return OkResponse();
}

Answer<ClaimReferredUserRewardRequest> ClaimReward(LocalBackend& backend, LocalUser& user,
                                                   const ClaimReferredUserRewardRequest& request) {
  const LocalUser* referred = backend.users.Look(request.referredUserId);
  if (!referred) return NoSuchPlayer();
  List<Text>& paid = user.data->playerInfo->referredUsers;
  // Not his referral, paid for already, or 1,000 paid for: each is answered with an empty list of
  // items and not with an error.
  if (referred->data->playerInfo->referrerUserId != user.Id() || paid.Contains(referred->Id()) ||
      paid.Count() >= kMostReferred)
    return ClaimReferredUserRewardResponse{.claimedItems = Fresh};
  // The second number spreads the day's 5 over its 1,440 minutes, about 0.0035 for each. A claim
  // refused here isn't entered in `paid`, so it can be made again later.
  if (!backend.Believes(user.referrals, {kReferralsADay, kReferralsADay / (24 * 60)}))
    return ClaimReferredUserRewardResponse{.claimedItems = Fresh};
  // This entry is what makes a second claim for the same friend come back empty.
  paid.Add(referred->Id());
  Belongings::Give(*user.inventory, backend.rules.offers.joinedFriendReward);
  return ClaimReferredUserRewardResponse{.claimedItems = backend.rules.offers.joinedFriendReward};
}

}  // namespace

void AnswerInvitations(LocalBackend& backend) {
  backend.On(&Shorten);
  backend.On(&Unshorten);
  backend.On(&SetReferrer);
  backend.On(&ClaimReward);
}

}  // namespace game::tessel
