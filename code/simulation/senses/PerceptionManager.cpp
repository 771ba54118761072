#include "code/simulation/senses/PerceptionManager.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/senses/MentalImage.h"
#include "code/simulation/senses/Sight.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

template <class Visit> void VisitImages(const Visit& visit)
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (!simulation) { // the game is shutting down
        return;
    }
    for (const BFRef<OzeSimController>& object : simulation->GetSimObjects()) {
        if (MentalImage* const image = object->GetMentalImage()) {
            visit(*image);
        }
    }
}

} // namespace

PerceptionManager::~PerceptionManager()
{
    OzeMessageMgr::Get()->UnregisterObject(this);
}

void PerceptionManager::RegisterMessageHandlers()
{
    using M = PerceptionManager;
    static constexpr BFHandlerRow<M> kRows[] = {{kMsgDeleteGameObject, &M::ForgetObject},
                                                {kMsgReturnToPool, &M::ForgetObject},
                                                {kMsgLeaveWorld, &M::ForgetObject}};
    RegisterHandlers(*this, kRows);
}

void PerceptionManager::Update()
{
    VisitImages([](MentalImage& image) { image.ExpireEvents(); });
}

void PerceptionManager::Clear()
{
    VisitImages([](MentalImage& image) { image.Clear(); });
    MentalImage::sNextNoise = -1;
}

void PerceptionManager::ForgetObject(const BFGameMessage& message)
{
    if (std::int32_t id = -1; message.Read(id)) {
        VisitImages([id](MentalImage& image) { image.ForgetObject(id); });
    }
}

bool PerceptionManager::TestBodyNotice(SimHuman& observer, const OzeSimController& body)
{
    constexpr float kClose = 5;
    constexpr int kChest = 5; // index among the six body points
    const Sight sight(observer, body.GetEyePoint());
    if (sight.IsBehind() || sight.GetDistance() > OzeSimulationMgr::Get()->GetSpottingDistance()) {
        return false;
    }
    MentalImage& image = *observer.GetMentalImage();
    const Awareness* const known = image.FindEntry(body.GetObjectID());
    const bool isKnown = known && known->mDetail == Awareness::kBody;
    const float chance = isKnown ? 1 : sight.GetAttention() * body.GetDetectionRadius();
    if ((sight.GetDistance() > kClose && BFRandom::GetShared().GetFloat() > chance) || !sight.IsClear()) {
        return false;
    }
    image.NoticeBody(body, body.GetEyePoint(), false, kChest);
    return true;
}
