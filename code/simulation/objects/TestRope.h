#pragma once

#include "code/simulation/objects/SimSoftBody.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/animation/BFCharacterDataMgr.h"

// For tests: adds a rope to the yard. The map's own rope has no model in tests.
inline SimSoftBody* AddRope(const BFVector3& top)
{
    std::filesystem::create_directory_symlink(GetProgramFolder() + "data/character", "data/character");
    SampleFolder::Scan();
    BFCharacterDataMgr::RegisterSkeletonFile("data/character/rope.skl", 1);
    const std::int32_t id = BFGameObjectMgr::Instance()->AllocateObjectIndex();
    const BFRef<BFGameMessage> setup =
        BFGameMessage::Create(kMsgSoftBodySetup, "", "yard_<sb>rope(1)", top, BFQuaternion(), false, false,
                              0.0f, 0.0f, 0.0f, 0.0f, 0.0f, 0.0f, true);
    PostToLocalSlot(kMsgCreateGameObject, SimSoftBody::kClassID, id, std::int8_t(0), BFGameObject::kNoSlot,
                    setup);
    return dynamic_cast<SimSoftBody*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
}
