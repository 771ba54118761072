#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/nodes/BFProjectorNode.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSceneCamera.h"

#include <utility>

namespace {

enum StencilWord : std::uint32_t { kEqual = 2, kAlways = 7, kReplace = 2 };

} // namespace

// Mirrors come first: the camera's own view shows their images, and is drawn last.
std::size_t BFMapScene::NextImageToDraw()
{
    const std::span used = std::span(mImages).first(mImageCount);
    const auto findNext = [&](bool isLate) {
        return std::ranges::find_if(used, [&](const SceneImage& image) {
            return image.IsMirror() && !image.isDrawn && image.isDrawnLate == isLate;
        });
    };
    auto next = findNext(false);
    next = next == used.end() ? findNext(true) : next;
    const std::size_t index = next == used.end() ? 0 : std::size_t(next - used.begin());
    mImages[index].isDrawn = true;
    return index;
}

bool BFMapScene::ImageNeedsSky(std::size_t index) const
{
    return std::ranges::any_of(mImages[index].entries,
                               [](const SceneImageEntry& entry) { return entry.room->mIsOutdoor; });
}

void BFMapScene::BeginImage(BFSceneCamera& camera, const SceneImage& image) const
{
    if (!image.IsMirror()) {
        if (mImageCount > 1) {
            ShowThrough(camera, image);
        }
        return;
    }
    // The stencil buffer limits drawing to the surfaces of the mirrors.
    BFRenderer& renderer = *BFRenderer::Get();
    renderer.BeginMirrorPicture();
    ShowThrough(camera, mImages[0]);
    renderer.SetStencilState({.enabled = true, .compare = kAlways, .reference = 1, .onPass = kReplace});
    for (BFMirror* mirror : image.mirrors) {
        mirror->DrawMask(camera);
    }
    renderer.SetStencilState({.enabled = true, .compare = kEqual, .reference = 1});
    ShowThrough(camera, image);
}

void BFMapScene::DrawMirrorSurfaces(BFSceneCamera& camera, std::size_t index)
{
    const SceneImage& image = mImages[index];
    if (!image.IsMirror()) {
        return;
    }
    BFRenderer& renderer = *BFRenderer::Get();
    renderer.SetStencilState({});
    renderer.EndMirrorPicture();
    ShowThrough(camera, mImages[0]);
    DrawMirrors(camera, image, false);
}

void BFMapScene::DrawMirrors(BFSceneCamera& camera, const SceneImage& image, bool blending)
{
    for (BFMirror* mirror : image.mirrors) {
        if (bool(mirror->mFlags & BFMirror::kBlends) == blending) {
            mirror->DrawSurface(camera);
        }
    }
}

void BFMapScene::DrawSceneImage(BFSceneCamera& camera, std::size_t index, bool drawsSky)
{
    const SceneImage& image = mImages[index];
    if (mRenderFlags & kOnlyMirrors && !image.IsMirror()) {
        return;
    }
    BeginImage(camera, image);
    for (Actor* actor : image.actors) { // actors first, so that hidden parts of walls aren't shaded
        DrawActor(camera, *actor);
    }
    const bool batches = std::exchange(camera.mBatching, false); // rooms and the sky keep their order
    if (!image.hidesRooms) {
        for (std::size_t i = mRenderFlags & kDrawsFirstRoom ? 0 : 1; i < image.entries.size(); ++i) {
            if (!image.IsMirror()) {
                camera.LookThrough(image.entries[i].rect);
            }
            DrawRoom(camera, image, *image.entries[i].room);
        }
        camera.UpdateFrustum();
    }
    if (drawsSky && mSky) {
        mSky->DrawSky(camera, kLevelCategory);
    }
    camera.mBatching = batches;
    camera.EndCollect(); // draws posters of actors, which the walls behind them would have covered
    for (const SceneImage& other : GetImages()) { // blended over the view that shines through them
        if (!image.IsMirror() && other.isDrawnLate) {
            DrawMirrors(camera, other, true);
        }
    }
}

void BFMapScene::DrawEverything(BFSceneCamera& camera)
{
    const bool culls = std::exchange(camera.mCulling, false);
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        room->mVisitPass = mPass;
        room->Draw(camera);
    }
    for (const std::unique_ptr<Actor>& actor : mActors) {
        if (actor->mNode) {
            actor->mSeenPass = mPass;
            DrawActor(camera, *actor);
        }
    }
    camera.mCulling = culls;
}

void BFMapScene::SetMirrorSourcesHidden(bool hidden)
{
    if (hidden) {
        AddMirrors();
    }
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        for (const std::unique_ptr<BFMirror>& mirror : room->GetMirrors()) {
            mirror->GetSource().SetHidden(hidden || mirror->IsSourceHidden());
        }
    }
}

// A mirror that shows an image replaces its surface in the room. The others are drawn as plain surfaces:
// those seen in a mirror, and those beyond the limit of images per view.
void BFMapScene::DrawRoom(BFSceneCamera& camera, const SceneImage& image, BFRoom& room) const
{
    for (const std::unique_ptr<BFMirror>& mirror : room.GetMirrors()) {
        if (!AreMirrorsOn()) {
            break;
        }
        const auto shows = [&mirror](const SceneImage& each) {
            return std::ranges::find(each.mirrors, mirror.get()) != each.mirrors.end();
        };
        const bool isFaced = mirror->GetPlane().GetDistance(camera.mEye) >= 0;
        const bool isReplaced =
            image.IsMirror() ? shows(image) : !isFaced || std::ranges::any_of(GetImages(), shows);
        mirror->GetSource().SetHidden(isReplaced || mirror->IsSourceHidden());
    }
    room.Draw(camera);
}

void BFMapScene::DrawActor(BFSceneCamera& camera, Actor& actor) const
{
    std::size_t lights = 0;
    const BFRoom* const room = actor.mFlags & Actor::kLitByRoom ? actor.GetRoom() : nullptr;
    if (room) { // null if the actor isn't in any room
        const BFSphere sphere = actor.GetBoundingSphere();
        for (BFProjectorNode* light : room->GetLightPasses()) {
            if (!light->IsSphereCulled(sphere)) {
                camera.PushLight({light, 0});
                ++lights;
            }
        }
    }
    actor.Draw(camera);
    for (; lights > 0; --lights) {
        camera.PopLight();
    }
}
