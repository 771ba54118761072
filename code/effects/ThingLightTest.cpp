#include "code/effects/ThingLight.h"
#include "code/simulation/objects/SimDestructible.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/nodes/BFModelNode.h"

TEST(ThingLight, UpdatesSunlightAfterTheClockIsReset)
{
    TestThings things;
    BFGroupNode& keg = *TestThings::Find<SimDestructible>("yard_keg<havok>")->mNode->AsGroup();
    const BFGeometry& part = *keg.FindFirstModel(true)->GetSubMesh(0);
    const std::vector<BFPassEntry> lamps = part.GetPassEntries();
    ASSERT_FALSE(lamps.empty());
    ThingLight light;
    const auto isSunlitAt = [&](const BFVector3& place) {
        keg.SetPosition(place);
        keg.UpdateTransform();
        for (int view = 0; view < 30; ++view) { // the light changes gradually
            light.Update(keg, BFMapScene::Get()->FindRoomByName("yard"), true);
        }
        return keg.GetPassEntries().back().light->mDiffuse.red > 1;
    };
    things.Live(1);
    EXPECT_FALSE(isSunlitAt({11, 4, 0}));
    BFClockMgr::Get()->Notify(0);
    EXPECT_TRUE(isSunlitAt({6.5f, 9.5f, 0}));
    light.Leave();
    EXPECT_EQ(part.GetPassEntries(), lamps) << "the map's lights must be restored";
}
