#include "code/simulation/objects/CollisionSoundRegistry.h"

#include "code/simulation/objects/SimDestructible.h"
#include "code/sound/TestMissionSound.h"
#include "common/code/simcore/BFFilterWord.h"

namespace {

TEST(CollisionSoundRegistry, TracksLooseObjectsOnlyWhileTheyAreInTheWorld)
{
    const TestMissionSound sound;
    auto* const keg = TestThings::Find<SimDestructible>("yard_keg<havok>");
    const PhysBody& body = *keg->GetState().mBodies[0].mPieces[0].body;
    const auto isHeard = [&body] { return body.HasProperty(kSoundKindProperty); };
    std::stringstream away;
    keg->LeaveWorld(); // as by a script
    keg->WriteBin(away);
    EXPECT_FALSE(isHeard());
    keg->EnterWorld();
    EXPECT_TRUE(isHeard());
    keg->ReadBin(away);
    EXPECT_FALSE(isHeard());
}

} // namespace
