#include "code/sound/Listeners.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "common/code/sound/SndMgr.h"

std::array<BFVector3, 2> GetListeners()
{
    const BFVector3 first = SndMgr::Get()->GetListenerPosition();
    const SimCamera* const second = OzeSimulationMgr::Get()->GetCamera(1); // of a split screen
    return {first, second ? second->GetPosition() : first};
}
