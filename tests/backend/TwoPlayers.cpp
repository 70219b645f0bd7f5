/*
 * Logs both clients in against the scripted server, one after the other. The log-in answer is
 * installed first, since LogIn relies on it; LogIn then starts a client, awaits its connection,
 * sends the log-in and returns once the client's request for its group memberships has been
 * answered. By then the server knows which user sits at which connection.
 */
#include "TwoPlayers.h"

#include "backend/client/modules/Authentication.h"
#include "backend/client/modules/Matchmaker.h"
#include "backend/client/modules/UserGroups.h"
#include "models/UserDataModel.h"

namespace game::tessel {

TwoPlayers::TwoPlayers() {
  server.Messages.AddListener<LogInWithCustomIDRequest>(
      [this](int connection, const LogInWithCustomIDRequest& request) {
        // The custom id serves as account id too, so "ann" is both what she logs in with and what
        // SendTo finds her by.
        m_Users[connection] = request.customId;
        LogInResponse response{.data = Shared<CombinedDataMessage>::Make()};
        response.data->userAccount = Shared<UserAccountInfo>::Make(UserAccountInfo{.id = request.customId});
        server.Queries->Respond(connection, response, request);
      });
  LogIn(ann, "ann");
  LogIn(bob, "bob");
}

void TwoPlayers::LogIn(TesselClient& player, const char* id) {
  player.Matchmaker->AutoFetchTicket = false;
  player.Groups->AutoFetchJoinedGroups = true;
  bool hasFetched = false;
  Listener listener = server.Messages.AddListener<FetchUserMembershipsRequest>(
      [&](int connection, const FetchUserMembershipsRequest& request) {
        hasFetched = request.userId == id;
        server.Queries->Respond(connection, FetchUserMembershipsResponse{.userId = request.userId}, request);
      });
  player.Start("127.0.0.1", server.Port());
  ASSERT_TRUE(Until([&] { return player.Client->Connected(); }));
  player.Auth->LogIn(LogInWithCustomIDRequest{.customId = id});
  ASSERT_TRUE(Until([&] { return hasFetched; }));
  server.Messages.RemoveListener<FetchUserMembershipsRequest>(listener);
}

}  // namespace game::tessel
