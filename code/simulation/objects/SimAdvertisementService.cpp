// Shows pictures from the advertising service on posters, and reports when players see them.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/objects/ModelTextures.h"
#include "code/simulation/objects/SimAdvertisement.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/simcore/BFSimScene.h"

void SimAdvertisement::StepBoards(AdClient& client)
{
    if (const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get()) {
        for (const BFRef<OzeSimController>& object : simulation->GetSimObjects()) {
            if (auto* const board = dynamic_cast<SimAdvertisement*>(object.Get())) {
                board->StepAdState(client);
            }
        }
    }
}

void SimAdvertisement::StepAdState(AdClient& client)
{
    int status = 0;
    const auto giveUp = [this](AdState state) {
        mAdMedia = 0; // the next request starts again with the first media
        return state;
    };
    const auto wait = [&](int error, AdState ready, AdState failed) { // keeps the state while pending
        if (error != 0 || status != AdClient::kPending) {
            mAdState = error == 0 && status == AdClient::kReady ? ready : giveUp(failed);
        }
    };
    switch (mAdState) {
    case kStart:
        mAdState = client.RequestTarget(mZoneName.GetText(), mAdTarget) == 0 ? kTargetRequested : kNoTarget;
        break;
    case kTargetRequested:
        wait(client.PollTarget(mAdTarget, status), kTargetReady, kNoTarget);
        break;
    case kNoTarget:
        break;
    case kTargetReady:
        mAdState = client.RequestMedia(mAdTarget, mAdMedia) == 0 ? kMediaRequested : giveUp(kNoMedia);
        break;
    case kMediaRequested:
        wait(client.PollMedia(mAdMedia, status), kMediaReady, kNoMedia);
        break;
    case kMediaReady:
        mAdState = client.DownloadMedia(mAdMedia) == 0 ? kDownloading : giveUp(kFailed);
        break;
    case kDownloading:
        wait(client.PollMedia(mAdMedia, status), kDownloaded, kFailed);
        break;
    case kDownloaded:
        mAdState = ShowDownload(client) ? kShowing : kFailed;
        break;
    case kNoMedia:
    case kFailed:
    case kShowing:
        TrackImpression(client);
    }
}

bool SimAdvertisement::ShowDownload(AdClient& client)
{
    std::span<const std::byte> bytes;
    if (client.GetMediaBytes(mAdMedia, bytes) != 0 || bytes.empty()) {
        mAdMedia = 0;
        return false;
    }
    client.MarkMediaUsed(mAdMedia);
    return ApplyAdImage(client.GetMediaType(mAdMedia), bytes);
}

bool SimAdvertisement::IsVisibleFrom(const BFVector3& eye) const
{
    constexpr float kNear = 0.5f;
    constexpr std::uint32_t kSightRay = 0xD98F;
    const BFBox& box = mBox;
    const BFVector3 centre = box.GetCenter();
    for (const BFVector3& point : {centre, box.min, box.max, BFVector3(centre.x, box.min.y, box.max.z)}) {
        const BFVector3 way = GetPlace().TransformPoint(point) - eye;
        BFRayCastResult hit;
        if (way.Length() <= kNear ||
            !BFSimScene::Get()->CastRay({eye, way.GetNormalized()}, hit, way.Length() - kNear, nullptr,
                                        kSightRay) ||
            hit.mOwner == this) {
            return true;
        }
    }
    return false;
}

// Reports only the first player on this machine who sees the poster.
void SimAdvertisement::TrackImpression(AdClient& client)
{
    const BFRenderer* const renderer = BFRenderer::Get();
    if (!renderer || !mAdTarget || !mActor || !mActor->IsVisibleThisFrame() ||
        BFClockMgr::Get()->GetFrameTime() <= 0) {
        return;
    }
    const OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    for (std::size_t player = 0; const SimCamera* const camera = simulation.GetCamera(player); ++player) {
        const BFVector3 way = camera->GetPosition() - GetBoundsCentre();
        const float facing = GetOrientation().Rotate(OzeGameConstants::kForward).Dot(way.GetNormalized());
        if (facing <= 0 || camera->GetLookDirection().Dot(way) >= 0 ||
            !IsVisibleFrom(camera->GetPosition())) {
            continue;
        }
        const float size = 2 * mNode->GetWorldSphere().radius / way.Length();
        const BFRect& display = renderer->GetViewData().viewport;
        client.ReportImpression(mAdTarget, {true, facing, size, int(display.maxX - display.minX),
                                            int(display.maxY - display.minY)});
        int status = 0;
        if (client.PollTarget(mAdTarget, status) == 0 && status == AdClient::kWantsNextMedia) {
            mAdState = kTargetReady;
        }
        return;
    }
}
