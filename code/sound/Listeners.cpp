#include "code/sound/Listeners.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/sound/SndMgr.h"

std::array<BFVector3, 2> GetListeners()
{
    const BFVector3 first = SndMgr::Get()->GetListenerPosition();
    const SimCamera* const second = OzeSimulationMgr::Get()->GetCamera(1); // null without a split screen
    return {first, second ? second->GetPosition() : first};
}

bool IsOnBorder(const BFSimRoom& room, const BFVector3& listener, const BFVector3& point)
{
    constexpr float kNearer = 0.05f;
    const BFVector3 way = {listener.x - point.x, listener.y - point.y, 0}; // floors block sound
    return !way.IsZero() &&
           BFSimScene::Get()->FindRoomBelow(point + kNearer * way.GetNormalized(), false) == &room;
}
