/*
 * Runs the client's feature modules against a local server whose answers each test defines:
 * purchases, chests, user data, cloud saves, shortened strings and leaderboards. Callbacks append
 * words to `told`, and UntilTold keeps both sides updating until the text matches exactly. The
 * order of words therefore checks the order of callbacks, and an unexpected extra word makes the
 * wait fail. Answers often capture a test's local variables by reference, so that one request can
 * change what a later one gets.
 */
#include "TestBackend.h"
#include "backend/client/modules/CloudSave.h"
#include "backend/client/modules/Leaderboards.h"
#include "backend/client/modules/ShortenString.h"
#include "backend/client/modules/UserData.h"
#include "backend/client/modules/UserInventory.h"
#include "backend/protocol/PushMessages.h"
#include "models/TheoreticalItem.h"

namespace game::tessel {
namespace {

class ModulesTest : public TestBackend {
 public:
  ModulesTest() { Connect(); }

  // The word is captured by value because the callback runs long after this call has returned.
  template <class T>
  Callback<T> Tell(std::string word) {
    return [this, word](const T&) { told += word + " "; };
  }
  Callback<ErrorResponse> TellError(std::string word) {
    return [this, word](const ErrorResponse& error) { told += word + std::to_string(error.code) + " "; };
  }
  bool UntilTold(std::string_view all) {
    return Until([&] { return told == all; });
  }

  std::string told;
};

TEST_F(ModulesTest, PurchasesMayTakeLonger) {
  // Listeners that never respond leave both queries open, so that only the client's time-outs can
  // end them.
  server.Messages.AddListener<PurchaseItemRequest>([](int, const PurchaseItemRequest&) {});
  server.Messages.AddListener<OpenChestRequest>([](int, const OpenChestRequest&) {});
  client.Inventory->PurchaseItem.Execute({.storeShelf = "CHESTS", .storeId = 7}, {}, TellError("item"));
  client.Inventory->OpenChest.Execute({.chestId = "c_small"}, {}, TellError("chest"));
  // After 29 seconds the chest has run out but the purchase has not; 3 more seconds end that too.
  // The purchase's limit must thus lie between 29 and 32 seconds.
  Pass(29);
  EXPECT_EQ(told, "chest408 ");
  Pass(3);
  EXPECT_EQ(told, "chest408 item408 ");
}

TEST_F(ModulesTest, RewardsArrive) {
  Answer<OpenChestRequest>([](const OpenChestRequest& request) {
    return OpenChestResponse{.claimedItems = {Shared<TheoreticalItem>::Make(TheoreticalItem("CO", "currency", 50))}};
  });
  client.Inventory->OpenChest.Execute({.chestId = "c_small"}, [this](const OpenChestResponse& response) {
    told = response.claimedItems[0]->id.Str() + std::to_string(response.claimedItems[0]->amount);
    EXPECT_TRUE(response.bonusItems.IsAbsent());
  });
  EXPECT_TRUE(UntilTold("CO50"));
}

TEST_F(ModulesTest, CombinedDataIsToldWhereverItComesFrom) {
  // The answer below reads this by reference; setting it to false later makes the same listener
  // send a response without a result.
  bool hasResult = true;
  Answer<GetCombinedDataRequest>([&](const GetCombinedDataRequest&) {
    return GetCombinedDataResponse{.result = hasResult ? Shared<CombinedDataMessage>::Make() : nullptr};
  });
  client.Data->OnCombinedDataMessage.Add(Tell<CombinedDataMessage>("data"));
  client.Data->GetCombined.Execute(Tell<GetCombinedDataResponse>("callback"));
  // The callback of the request comes before the event for everybody. The push further down raises
  // the same event with no request at all.
  EXPECT_TRUE(UntilTold("callback data "));
  server.Send(ClientId(), CombinedDataMessage());
  EXPECT_TRUE(UntilTold("callback data data "));
  hasResult = false;
  client.Data->GetCombined.Execute(Tell<GetCombinedDataResponse>("nothing"));
  // UntilTold would return as soon as "nothing" is there and miss a "data" that came after it.
  // Settling first lets such a late word show up.
  Settle();
  EXPECT_EQ(told, "callback data data nothing ");
}

TEST_F(ModulesTest, SavesComeBack) {
  Map<Text, Bytes> store;
  Answer<CloudSaveRequest>([&](const CloudSaveRequest& request) {
    for (const auto& [key, value] : request.data) store.Set(key, value);
    return OkResponse();
  });
  Answer<LoadCloudSaveRequest>([&](const LoadCloudSaveRequest& request) {
    LoadCloudSaveResponse response{.data = Map<Text, Bytes>::Empty()};
    // Keys that were never saved are left out of the response instead of being sent with empty
    // bytes; "weekly_missions" is such a key.
    for (const Text& key : request.keys)
      if (const Bytes* value = store.Find(key)) response.data.Set(key, *value);
    return response;
  });
  client.CloudSave->Save({.data = {{"daily_missions", {1, 2}}, {"other", {}}}}, Tell<OkResponse>("saved"));
  // Sent without waiting for the save. Both go over one connection in order, so the store is
  // filled when this one is answered.
  client.CloudSave->Load({.keys = {"daily_missions", "weekly_missions"}},
                         [this](const LoadCloudSaveResponse& response) {
                           EXPECT_EQ(response.data, (Map<Text, Bytes>{{"daily_missions", {1, 2}}}));
                           told += "loaded ";
                         });
  EXPECT_TRUE(UntilTold("saved loaded "));
}

TEST_F(ModulesTest, CodesStandForTexts) {
  Answer<ShortenStringRequest>([](const ShortenStringRequest& request) {
    // Cuts the text to the wanted length: "player-1" with 6 becomes "player", and the answer below
    // turns that into "player...".
    return ShortenStringResponse{.shortString = Text(request.longString.Str().substr(0, size_t(request.targetLength)))};
  });
  Answer<UnshortenStringRequest>([](const UnshortenStringRequest& request) {
    return UnshortenStringResponse{.longString = request.shortString + "..."};
  });
  auto tell = [this](const Text& text) { told += text.Str() + " "; };
  // Its answer arrives as well but must add no word, or the exact comparison at the end would
  // fail.
  client.ShortenString->Shorten("player-1", 6);  // for nobody
  client.ShortenString->Shorten("player-1", 6, {}, tell);
  client.ShortenString->Unshorten("player", {}, tell);
  EXPECT_TRUE(UntilTold("player player... "));
}

TEST_F(ModulesTest, IncompleteQuestionsAboutBoardsFailAtOnce) {
  Leaderboards& boards = *client.Leaderboards;
  // Without a connection no 400 can come from the server, and nothing is updated before the
  // comparison; the errors must be raised within the calls themselves.
  client.Client->Disconnect();
  boards.GetLeaderboard({.type = "global"}, {}, TellError("board"));
  boards.GetLeaderboard({.name = "main"}, {}, TellError("board"));
  boards.GetLeaderboard({.name = "main"});  // nobody cares
  // Type and name are enough for a plain board but not for these two questions, which fail with
  // the same code.
  boards.GetLeaderboardAroundEntity({.type = "global", .name = "main"}, {}, TellError("around"));
  boards.GetLeaderboardHistogram({.type = "global", .name = "main"}, {}, TellError("histogram"));
  EXPECT_EQ(told, "board400 board400 around400 histogram400 ");
}

TEST_F(ModulesTest, BoardsKnowScoresAndDescriptions) {
  // Stands in for the server's storage: both posts change it, and each fetch sends a copy of its
  // current state.
  LeaderboardEntry entry{.entityId = "u1"};
  Answer<PostLeaderboardScoreRequest>([&](const PostLeaderboardScoreRequest& request) {
    entry.score = request.score;
    return OkResponse();
  });
  Answer<PostLeaderboardEntityDescriptionRequest>([&](const PostLeaderboardEntityDescriptionRequest& request) {
    // Takes over just the listed keys. The description has "name" and "avatar", the list "name"
    // and "cc", so one entry remains.
    entry.Populate(request.description, {"name", "cc"});
    return OkResponse();
  });
  Answer<GetLeaderboardRequest>([&](const GetLeaderboardRequest& request) {
    // The test sets no rank below, so the request itself must bring -1 as its default.
    EXPECT_EQ(request.toRank, -1);
    return GetLeaderboardResponse{.entries = {Shared<LeaderboardEntry>::Make(entry)}};
  });
  Leaderboards& boards = *client.Leaderboards;
  // Neither post is waited for; the board is asked for afterwards on the same connection and so
  // shows both.
  boards.PostLeaderboardScore("global", "main", "u1", 12.5f);
  boards.PostLeaderboardEntityDescription(
      "u1", {{"name", Leaderboards::EncodeString("Zoé")}, {"avatar", Leaderboards::EncodeString("a7")}});
  boards.GetLeaderboard({.type = "global", .name = "main"}, [this](const GetLeaderboardResponse& response) {
    const LeaderboardEntry& entry = *response.entries[0];
    EXPECT_EQ(entry.score, 12.5f);
    // Nobody gave the entry a rank, and it has to arrive as missing instead of as 0.
    EXPECT_FALSE(entry.rank);
    EXPECT_EQ(entry.desctiption.Count(), 1) << "only what was wanted, and was there";
    told = Leaderboards::DecodeString(entry.desctiption["name"]).Str();
  });
  EXPECT_TRUE(UntilTold("Zoé"));
  // The byte 0xFF occurs nowhere in valid UTF-8.
  EXPECT_THROW(Leaderboards::DecodeString({0xFF}), FormatFault);
}

}  // namespace
}  // namespace game::tessel
