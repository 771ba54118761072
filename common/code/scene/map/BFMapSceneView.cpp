#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/map/BFMirror.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSceneCamera.h"

namespace {

// Options for BFRenderer::IsReflected.
constexpr int kReflectedActors = 1, kReflectedCharacters = 2;

} // namespace

void BFMapScene::BuildSceneImages(BFSceneCamera& camera)
{
    mFirstPass = mPass + 1;
    mImageCount = 1;
    SceneImage& main = mImages[0];
    main.Start(camera.mRoom, camera.mViewport);
    if (!camera.mRoom || mRenderFlags & kNoPortals) {
        VisitAllRooms(camera, main);
        return;
    }
    for (std::size_t i = 0; i < mImageCount; ++i) { // mirrors seen in the first image add more images
        BuildSceneImage(camera, mImages[i]);
    }
    if (mImageCount > 1) {
        ShowThrough(camera, main);
    }
}

// Sets up the renderer and the camera for the image.
void BFMapScene::ShowThrough(BFSceneCamera& camera, const SceneImage& image) const
{
    if (BFRenderer* renderer = BFRenderer::Get()) {
        renderer->SetBaseMatrix(image.reflects ? std::optional(image.reflection) : std::nullopt);
        renderer->SetClipPlane(image.IsMirror() ? std::optional(image.plane) : std::nullopt);
        if (image.IsMirror()) {
            renderer->SetRenderOptions(image.isNested);
        }
    }
    camera.UpdateFrustum();
    camera.ClearOccluders();
    for (const SceneImageEntry& entry : image.entries) {
        AddOccluders(camera, image, *entry.room);
    }
}

// Reflections have no occluders: those behind the mirror would wrongly hide things.
void BFMapScene::AddOccluders(BFSceneCamera& camera, const SceneImage& image, const BFRoom& room) const
{
    if (image.reflects || mRenderFlags & kNoOccluders) {
        return;
    }
    for (const std::unique_ptr<BFOccluder>& occluder : room.GetAttachments()) {
        if (occluder->UpdateForEye(camera.mEye)) {
            camera.AddOccluder(*occluder);
        }
    }
}

void BFMapScene::VisitAllRooms(BFSceneCamera& camera, SceneImage& image)
{
    ++mPass;
    camera.ClearOccluders();
    for (const std::unique_ptr<BFRoom>& room : mRooms) {
        if (!camera.IsSphereCulled(room->GetModel()->GetWorldSphere())) {
            EnterRoom(image, *room, image.rect);
            room->CollectActors(camera, image, camera.GetPlanes());
        }
    }
}

void BFMapScene::BuildSceneImage(BFSceneCamera& camera, SceneImage& image)
{
    ++mPass;
    ShowThrough(camera, image);
    if (!image.reflects) {
        StartWalk(camera, image, *image.startRoom, image.IsMirror() ? image.mirrorRect : image.rect);
    } else {
        WalkFromMirrors(camera, image);
    }
    for (const SceneImageEntry& entry : image.entries) { // the screen areas of the rooms are final now
        const BFFrustumPlanes seen = camera.GetPlanesThrough(entry.rect);
        entry.room->CollectActors(camera, image, seen);
        entry.room->CollectNeighbourActors(camera, image, seen);
    }
    NoteActorsInView(camera, image);
}

// Actors beside an opening also count as visible, as their shadows may be.
void BFMapScene::NoteActorsInView(const BFSceneCamera& camera, const SceneImage& image)
{
    for (const SceneImageEntry& entry : image.entries) {
        for (Actor* actor : entry.room->mActors) {
            if (IsShown(image, *actor) && !camera.IsSphereCulled(actor->GetBoundingSphere())) {
                actor->mSeenPass = mPass;
            }
        }
    }
}

void BFMapScene::WalkFromMirrors(BFSceneCamera& camera, SceneImage& image)
{
    // Mirrors in one plane may hang in several rooms. Each covers no more of the screen than its room does.
    const std::vector<SceneImageEntry>& seen = mImages[0].entries;
    for (auto mirror = image.mirrors.begin(); mirror != image.mirrors.end(); ++mirror) {
        BFRoom& room = (*mirror)->GetRoom();
        const auto isOfRoom = [&](const BFMirror* other) { return &other->GetRoom() == &room; };
        if (std::none_of(image.mirrors.begin(), mirror, isOfRoom)) {
            const auto entry = std::ranges::find(seen, &room, &SceneImageEntry::room);
            BFRect rect = image.mirrorRect;
            if (entry == seen.end() || rect.Intersect(entry->rect)) {
                StartWalk(camera, image, room, rect);
            }
        }
    }
}

void BFMapScene::StartWalk(BFSceneCamera& camera, SceneImage& image, BFRoom& room, const BFRect& rect)
{
    VisitRoom(camera, image, room, rect);
    if (!(mRenderFlags & kNoWalk)) {
        WalkPortals(camera, image, room, rect);
    }
}

void BFMapScene::EnterRoom(SceneImage& image, BFRoom& room, const BFRect& rect)
{
    room.mVisitPass = mPass;
    room.mEntry = image.entries.size();
    image.entries.push_back({&room, rect, {}});
}

void BFMapScene::VisitRoom(BFSceneCamera& camera, SceneImage& image, BFRoom& room, const BFRect& rect)
{
    if (room.mVisitPass == mPass) {
        image.entries[room.mEntry].rect.Add(rect);
        return;
    }
    EnterRoom(image, room, rect);
    AddOccluders(camera, image, room);
    if (!image.IsMirror() && AreMirrorsOn()) {
        for (const std::unique_ptr<BFMirror>& mirror : room.GetMirrors()) {
            if (mirror->ComputeScreenRect(camera)) {
                AddMirrorImages(camera, *mirror);
            }
        }
    }
}

void BFMapScene::WalkPortals(BFSceneCamera& camera, SceneImage& image, BFRoom& room, const BFRect& rect)
{
    BFRect& walked = image.entries[room.mEntry].walked;
    if (walked.Contains(rect)) { // nothing new to see; outdoors, thousands of paths may lead here
        return;
    }
    if (rect.Contains(walked) || walked.minX > walked.maxX) {
        walked = rect;
    }
    for (BFPortal* portal : room.mPortals) {
        BFRect seen = camera.mViewport;
        if (portal->mIsEntered || !IsInView(camera, *portal, room, seen) || !seen.Intersect(rect)) {
            continue;
        }
        portal->mIsEntered = true;
        if (portal->mIsOpen) { // otherwise a door hides what is behind
            BFRoom& next = *portal->OtherRoom(&room);
            VisitRoom(camera, image, next, seen);
            WalkPortals(camera, image, next, seen);
        } else if (!image.IsMirror() || BFRenderer::Get()->IsReflected(kReflectedActors)) {
            for (Actor* actor : portal->mAttachedActors) {
                if (!actor->mNode->IsHidden() && actor->mSeenPass != mPass) {
                    ListActor(image, *actor);
                }
            }
        }
        portal->mIsEntered = false;
    }
}

// Narrows the rectangle to that of the portal.
bool BFMapScene::IsInView(const BFSceneCamera& camera, BFPortal& portal, const BFRoom& room, BFRect& rect)
{
    if (portal.CameraInside(camera)) {
        return true; // the eye may have passed it already, and only a part of it lies ahead
    }
    if (!portal.CameraSees(camera, &room)) {
        return false;
    }
    if (portal.mRectPass != mPass) { // once per pass, as many paths may lead here
        portal.mRectPass = mPass;
        portal.mIsInView =
            !camera.IsSphereCulled(portal.GetBoundingSphere()) && portal.ComputeScreenRect(camera);
    }
    if (portal.mIsInView) {
        rect = portal.GetScreenRect();
    }
    return portal.mIsInView;
}

bool BFMapScene::IsShown(const SceneImage& image, const Actor& actor) const
{
    if (actor.mSeenPass == mPass || !actor.mNode || actor.mNode->IsHidden()) {
        return false;
    }
    if (!image.IsMirror() || actor.mFlags & Actor::kNotSimulated) {
        return true;
    }
    const BFRenderer& renderer = *BFRenderer::Get();
    return renderer.IsReflected(kReflectedActors) &&
           (actor.mCategory != kCharacterCategory || renderer.IsReflected(kReflectedCharacters));
}

void BFMapScene::ListActor(SceneImage& image, Actor& actor)
{
    actor.mSeenPass = mPass;
    if (actor.mFlags & Actor::kListed) {
        image.actors.push_back(&actor);
    }
}

bool BFMapScene::AreMirrorsOn()
{
    const BFRenderer* renderer = BFRenderer::Get();
    return renderer && renderer->GetFeatures() & BFRenderer::kReflections;
}

void BFMapScene::RemoveMirrorFromImages(const BFMirror& mirror)
{
    for (SceneImage& image : mImages) {
        std::erase(image.mirrors, &mirror);
    }
}

void BFMapScene::AddMirrorImages(const BFSceneCamera& camera, BFMirror& mirror)
{
    if (mirror.mFlags & BFMirror::kReflects) {
        AddMirrorImage(camera, mirror, true);
    }
    if (mirror.mFlags & BFMirror::kSeesThrough) {
        AddMirrorImage(camera, mirror, false);
    }
}

void BFMapScene::AddMirrorImage(const BFSceneCamera& camera, BFMirror& mirror, bool reflects)
{
    const BFPlane& own = mirror.GetPlane();
    const BFPlane plane = reflects ? own : BFPlane(-own.normal, -own.d);
    const std::span used = std::span(mImages).first(mImageCount);
    const auto same = std::ranges::find_if(used, [&](const SceneImage& image) {
        return image.IsMirror() && image.reflects == reflects &&
               image.plane.normal.Dot(plane.normal) >= 0.999f && std::abs(image.plane.d - plane.d) <= 0.02f;
    });
    if (same != used.end()) {
        same->mirrors.push_back(&mirror);
        same->mirrorRect.Add(mirror.GetScreenRect());
        same->isDrawnLate |= bool(mirror.mFlags & BFMirror::kBlends);
    } else if (mImageCount < mImages.size()) {
        SceneImage& image = mImages[mImageCount++];
        image.Start(&mirror.GetRoom(), camera.mViewport);
        image.mirrors.push_back(&mirror);
        image.mirrorRect = mirror.GetScreenRect();
        image.reflects = reflects;
        image.isDrawnLate = mirror.mFlags & BFMirror::kBlends;
        image.hidesRooms = mirror.mFlags & BFMirror::kHidesRooms;
        image.isNested = mirror.mFlags & BFMirror::kNested;
        image.plane = plane;
        image.reflection = mirror.GetReflection();
    }
}
