/*
 * Converts pointers to places, ladders and behaviours into values that can be stored, and back.
 * Each function fills local values from the pointer, exchanges them, and looks the object up again
 * only when reading. The same calls serve both directions, so the order of the fields can't differ
 * between them.
 */
#include "code/ai/behaviors/BehaviorStream.h"

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/Ladders.h"
#include "common/code/simcore/BFSimScene.h"

void BehaviorStream::Exchange(CoverPlace& place)
{
    constexpr std::int16_t kNoRoom = -1;
    constexpr std::int32_t kNoPoint = -1;
    std::int16_t room = place.mRoom ? std::int16_t(place.mRoom->GetID()) : kNoRoom;
    std::int32_t point = place ? place.GetIndex() : kNoPoint;
    Exchange(room);
    Exchange(point);
    if (IsReading()) {
        place.mRoom = room == kNoRoom ? nullptr : BFSimScene::Get()->GetRoomByID(std::uint16_t(room));
        // A point is only an index within its room, so without a room it can't be looked up.
        place.mPoint =
            place.mRoom && point != kNoPoint ? place.mRoom->GetCoverPoint(std::size_t(point)) : nullptr;
    }
}

// A ladder is stored as its index in the room and its centre, which identifies the room.
void BehaviorStream::Exchange(BFSimLadder*& ladder)
{
    constexpr float kRaise = 0.1f;
    std::int32_t index = ladder ? std::int32_t(ladder->mIndex) : -1;
    BFVector3 centre = ladder ? GetLadderCentre(*ladder) : BFVector3();
    Exchange(index);
    Exchange(centre);
    if (IsReading()) {
        BFSimRoom* const room = index < 0 ? nullptr : BFSimScene::Get()->FindRoomBelow(centre, true, kRaise);
        // The index comes from the stream and is checked against the ladders of the room that was
        // found; if it doesn't fit, the result is null.
        ladder = room && std::size_t(index) < room->mLadders.size() ? &room->mLadders[std::size_t(index)]
                                                                    : nullptr;
    }
}

void BehaviorStream::Exchange(BFRef<Behavior>& behavior)
{
    // A single behaviour is stored as a list of at most one, which covers its parts and links too.
    // Null becomes an empty list and is read back as null.
    BehaviorList list;
    if (behavior && !IsReading()) {
        list.PushFront(behavior);
    }
    Exchange(list);
    // It must be taken out in both directions: the destructor of the list would otherwise end the
    // behaviour, cutting its links and calling OnRemoved.
    if (const BFRef<Behavior> only = list.PopFront(); IsReading()) {
        behavior = only;
    }
}

void BehaviorStream::Exchange(BehaviorList& list)
{
    BFBinaryExchange::operator()(list);
}
