// The player's camera.
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/BFMapScene.h"

#include <cmath>

float OzeDisplayMgr::GetCameraZoom()
{
    return std::tan(OzeGameConstants::kFieldOfView / 2) / std::tan(GetCameraFOV() / 2);
}

// On a split screen the camera has the view of only one player, so nothing can be ruled out.
bool OzeDisplayMgr::MayBeSeen(const BFSphere& sphere)
{
    return BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kSplitScreen) ||
           !GetCamera().IsSphereCulled(sphere);
}

void OzeDisplayMgr::FitCameraToWindow(bool full)
{
    BFSceneCamera& camera = GetCamera();
    if (full) {
        camera.mViewport = {0, float(GetWidth()), 0, float(GetHeight())};
        camera.mAspect = float(GetWidth()) / float(GetHeight());
    }
    camera.UpdateMatrices();
}

void OzeDisplayMgr::ResetCamera()
{
    BFSceneCamera& camera = GetCamera();
    camera.mFar = 1000;
    camera.mEye = {};
    camera.mOrientation = {};
    camera.mLookDirection = {1, 0, 0};
    camera.UpdateMatrices();
}

void OzeDisplayMgr::RefreshCamera()
{
    BFSceneCamera& camera = GetCamera();
    camera.UpdateMatrices();
    camera.Apply();
    if (BFMapScene* const scene = BFMapScene::Get()) {
        scene->BuildSceneImages(camera);
    }
}

bool OzeDisplayMgr::HasActiveSky() const
{
    const BFMapScene* const scene = BFMapScene::Get();
    return scene && scene->mSky && !scene->mSky->IsHidden();
}
