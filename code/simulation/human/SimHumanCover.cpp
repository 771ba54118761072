// Places that the AI reserves for a person, so that nobody else goes there.
#include "code/simulation/human/SimHumanMessages.h"
#include "common/code/simcore/BFSimScene.h"

#include <utility>

namespace {

BFSimCoverPoint* FindPoint(const HumanCover& cover)
{
    return cover.mRoom && cover.mPoint != HumanCover::kNoPoint ? cover.mRoom->GetCoverPoint(cover.mPoint)
                                                               : nullptr;
}

void HoldPosition(SimHuman& human, const BFGameMessage& message)
{
    HumanCover& cover = human.mCover;
    cover.mPlace = human.GetPosition();
    cover.mIsHeld = message.Get(1, cover.mPosture);
}

void Release(SimHuman& human, const BFGameMessage&)
{
    human.LeaveCover();
}

void TakePoint(SimHuman& human, const BFGameMessage& message)
{
    std::uint16_t room = 0;
    HumanCover cover;
    if (!message.Get(1, room) || !message.Get(2, cover.mPoint)) {
        message.Refuse();
        return;
    }
    human.LeaveCover();
    cover.mRoom = BFSimScene::Get()->GetRoomByID(room);
    if (BFSimCoverPoint* const point = FindPoint(cover)) {
        point->mIsOccupied = true;
        cover.mPlace = point->mPosition;
        human.mCover = cover;
    }
}

constexpr HumanMessageRow kRows[] = {
    {kMsgHoldPosition, HoldPosition},
    {kMsgReleaseCoverPoint, Release},
    {kMsgTakeCoverPoint, TakePoint},
};

} // namespace

std::span<const HumanMessageRow> GetHumanCoverMessages()
{
    return kRows;
}

bool SimHuman::IsHoldPointFree() const // true without a point, or while it is still reserved
{
    const BFSimCoverPoint* const point = FindPoint(mCover);
    return !point || point->mIsOccupied;
}

void SimHuman::LeaveCover()
{
    if (BFSimCoverPoint* const point = FindPoint(std::exchange(mCover, {}))) {
        point->mIsOccupied = false;
    }
}
