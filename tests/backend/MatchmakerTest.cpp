#include "backend/client/modules/Matchmaker.h"

#include "TestBackend.h"

namespace game::tessel {
namespace {

TEST_F(TestBackend, FirstTry) {
  Connect();
  Answer<CreateTicketRequest>([](const CreateTicketRequest& request) {
    return CreateTicketResponse{.result = Shared<Ticket>::Make(Ticket{.id = "t1", .users = request.users})};
  });
  Text id;
  client.Matchmaker->CreateTicket({Shared<UserProfile>::Make(UserProfile{"u1"})}, {},
                                  [&](const Shared<Ticket>& ticket) { id = ticket->id + ticket->users[0]->userId; });
  ASSERT_TRUE(Until([&] { return !id.IsAbsent(); }));
  EXPECT_EQ(id, "t1u1");
}

}  // namespace
}  // namespace game::tessel
