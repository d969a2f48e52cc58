/*
 * Logs in at a development server, sends two equal actions in one batch and checks that each gets
 * its own result, in the order they were sent.
 */
#include "park/model/ParkService.h"

#include "backend/ILevel.h"
#include "backend/IUserManager.h"
#include "tests/backend/BackendRun.h"

using namespace Verantis::Pavilo;
using Engine::Json;
using Verantis::Core::IUserManager;

namespace {

TEST(ParkServiceTest, HearsWhatBecameOfEachAction) {
    const DevServer::Server server{{}};
    BackendRun run(server);
    run.Get<IUserManager>().Login("", "English");
    run.Until([&] { return run.LoggedIn; });

    ParkService& parks = run.Get<ParkService>();
    std::optional<ExecuteBatchResponse> answer;
    // Connected before the call, so the answer can't be missed, and copied, since it is looked at
    // only after the wait.
    parks.executeBatch.OnComplete.Connect(&run, [&](const ExecuteBatchResponse& response) { answer = response; });
    const Json tree = Json::Object(
        {{"action", "createDecoration"}, {"prototype_id", 1}, {"cell_x", 98}, {"cell_y", 51}, {"flipped", true}});
    // Both trees want cell 98, 51. The second is refused without spoiling the first.
    parks.executeBatch({tree, tree}, 0, "lazy");
    run.Until([&] { return answer.has_value(); });

    EXPECT_EQ(answer->BatchId, "lazy");
    ASSERT_EQ(answer->Batch.size(), 2);
    const ExecutionBatchResult& planted = answer->Batch[0];
    EXPECT_TRUE(planted.Success);
    EXPECT_EQ(planted.GrantedXp->XpGranted, 9);
    EXPECT_EQ(planted.Data.As<VODecoration>().CellX, 98);
    EXPECT_EQ(planted.Card["count"].Whole(), 2);
    EXPECT_FALSE(answer->Batch[1].Success) << "the first one is in its way";
}

}  // namespace
