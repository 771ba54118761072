#include "common/code/network/MessageValues.h"

#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/TestThings.h"
#include "common/code/core/BFQuaternion.h"

#include <limits>

namespace {

TEST(MessageValues, RejectInvalidNumbersPositionsAndObjects)
{
    const TestThings things;
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    constexpr std::uint8_t kSlot = 2;
    const BFVector3 place{6, 6, 1}, ahead{1, 0, 0};
    const auto throwFrom = [&](const BFVector3& start, const BFVector3& direction, float speed) {
        return BFGameMessage::Create(kMsgRequestLaunch, 1, kSlot, start, direction, speed);
    };
    const auto placeOn = [&](std::int32_t target) {
        return BFGameMessage::Create(kMsgRequestPlaceItem, 1, kSlot, place, BFQuaternion(), target, -1.0f);
    };
    const std::int32_t door = TestThings::Find<SimDoor>("yard_d_1<door>")->GetObjectID();
    constexpr std::int32_t kGone = 5000;
    const std::int32_t other = [door] {
        const BFGameObjectMgr& objects = *BFGameObjectMgr::Instance();
        std::int32_t id = 0;
        while (id == door || !objects.GetObject(id) ||
               objects.GetObject(id)->GetClassID() == SimDoor::kClassID) {
            ++id;
        }
        return id;
    }();
    const struct {
        const char* name;
        BFRef<BFGameMessage> message;
        bool isSound;
    } kCases[] = {
        {"a throw", throwFrom(place, ahead, 0), true},
        {"from nowhere", throwFrom({kInfinity, 0, 0}, ahead, 0), false},
        {"from far away", throwFrom({5000, 0, 0}, ahead, 0), false},
        {"with an endless arm", throwFrom(place, 50 * ahead, 0), false},
        {"at no speed that is one", throwFrom(place, ahead, std::nanf("")), false},
        {"a charge on a door", placeOn(door), true},
        {"on the floor", placeOn(-1), true},
        {"on what has just gone", placeOn(kGone), true},
        {"on another thing, such as itself", placeOn(other), false},
        {"a turn that is none",
         BFGameMessage::Create(kMsgRequestPlaceItem, 1, kSlot, place, BFQuaternion(0, 0, 0, 0), -1, -1.0f),
         false},
        {"a number without a rule of its own", BFGameMessage::Create(kMsgStartHudTimer, 1e30f), false},
        {"within another message",
         BFGameMessage::Create(
             kMsgCreateGameObject, std::uint16_t(64), 1, std::int8_t(0), std::uint8_t(255),
             BFRef<BFStreamable>(BFGameMessage::Create(kMsgProjectileSetup, "", "", 1e5f * ahead))),
         false},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(MessageValues::AreSound(*c.message), c.isSound) << c.name;
    }
}

} // namespace
