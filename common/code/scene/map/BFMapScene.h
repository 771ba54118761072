#pragma once

#include "common/code/scene/map/Actor.h"
#include "common/code/scene/map/BFLight.h"
#include "common/code/scene/map/BFLightSwitcher.h"
#include "common/code/scene/map/BFPortal.h"
#include "common/code/scene/map/BFRoom.h"
#include "common/code/scene/map/BFSky.h"
#include "common/code/scene/view/SceneImage.h"

#include <span>

class BFSceneCamera;

// The loaded map as it is drawn: rooms, portals between them, lights, and actors in the rooms. The map loader
// fills it. In each frame it walks from room to room through the portals to find what is visible.
class BFMapScene {
public:
    static BFMapScene* Get(); // null while no map is loaded
    static BFMapScene& Create();
    static void Destroy();

    BFRoom& CreateRoom(BFRef<BFModelNode> model);
    BFPortal& CreatePortal();
    BFLight& CreateLight();
    Actor& CreateActor();
    void DeleteActor(const Actor& actor); // moves the last actor into its place

    BFRoom* FindRoomByName(std::string_view name) const; // null when there is none

    const std::vector<std::unique_ptr<BFRoom>>& GetRooms() const { return mRooms; }
    const std::vector<std::unique_ptr<BFPortal>>& GetPortals() const { return mPortals; }
    const std::vector<std::unique_ptr<BFLight>>& GetLights() const { return mLights; } // in file order
    const std::vector<std::unique_ptr<Actor>>& GetActors() const { return mActors; }

    bool CreateSky(const BFString& fileName); // false if it can't be loaded; there is no sky then
    void PrepareLoadedGeometry();             // call after loading; computes bounds and assigns lights
    void RecomputeActorMaterialFlags();
    void UpdateLights(float frameTime, float now); // in seconds of game time
    float GetTime() const { return mTime; }        // time of the last UpdateLights

    // Finds what is in view; call once a frame. Its results count as visible until the next call.
    void BuildSceneImages(BFSceneCamera& camera);
    std::span<const SceneImage> GetImages() const { return std::span(mImages).first(mImageCount); }
    bool IsInFrame(std::uint32_t pass) const { return pass >= mFirstPass; }

    // Hides the room surfaces that mirrors replace, or shows them again when reflections are off.
    void SetMirrorSourcesHidden(bool hidden);
    void RemoveMirrorFromImages(const BFMirror& mirror);

    // Draw each image in the order of NextImageToDraw. Anything drawn between DrawSceneImage and
    // DrawMirrorSurfaces also belongs to the image.
    std::size_t NextImageToDraw();
    bool ImageNeedsSky(std::size_t index) const;
    void DrawSceneImage(BFSceneCamera& camera, std::size_t index, bool drawsSky);
    void DrawMirrorSurfaces(BFSceneCamera& camera, std::size_t index);
    // Draws everything, in view or not, so that the renderer prepares it. All of it counts as visible then.
    void DrawEverything(BFSceneCamera& camera);

    enum RenderFlag : std::uint32_t { // for debugging
        kDrawsFirstRoom = 2,
        kNoPortals = 4, // draws all rooms in front of the camera
        kNoWalk = 8,    // draws only the first room
        kNoOccluders = 0x400,
        kOnlyMirrors = 0x800
    };
    std::uint32_t mRenderFlags = kDrawsFirstRoom;

    BFString mName;
    BFRef<BFSky> mSky; // null without a sky
    bool mDrawsLightDecals = true;
    bool mHasLightLists = false;             // the map says which lights shine on which geometry
    std::vector<BFRef<BFModelNode>> mModels; // kept alive as long as the map
    std::vector<std::unique_ptr<BFLightSwitcher>> mSwitchers;

private:
    friend BFRoom; // adds its visible actors
    void AddMirrors();
    void SpreadLightsThroughPortals();
    void AssignLightsToPrimitives();

    void ShowThrough(BFSceneCamera& camera, const SceneImage& image) const;
    void AddOccluders(BFSceneCamera& camera, const SceneImage& image, const BFRoom& room) const;
    void VisitAllRooms(BFSceneCamera& camera, SceneImage& image);
    void BuildSceneImage(BFSceneCamera& camera, SceneImage& image);
    void WalkFromMirrors(BFSceneCamera& camera, SceneImage& image);
    void StartWalk(BFSceneCamera& camera, SceneImage& image, BFRoom& room, const BFRect& rect);
    void EnterRoom(SceneImage& image, BFRoom& room, const BFRect& rect);
    void VisitRoom(BFSceneCamera& camera, SceneImage& image, BFRoom& room, const BFRect& rect);
    void WalkPortals(BFSceneCamera& camera, SceneImage& image, BFRoom& room, const BFRect& rect);
    bool IsInView(const BFSceneCamera& camera, BFPortal& portal, const BFRoom& room, BFRect& rect);
    static bool AreMirrorsOn(); // according to the options
    void AddMirrorImages(const BFSceneCamera& camera, BFMirror& mirror);
    void AddMirrorImage(const BFSceneCamera& camera, BFMirror& mirror, bool reflects);
    bool IsShown(const SceneImage& image, const Actor& actor) const;
    void ListActor(SceneImage& image, Actor& actor);
    void NoteActorsInView(const BFSceneCamera& camera, const SceneImage& image);

    void BeginImage(BFSceneCamera& camera, const SceneImage& image) const;
    void DrawRoom(BFSceneCamera& camera, const SceneImage& image, BFRoom& room) const;
    void DrawActor(BFSceneCamera& camera, Actor& actor) const;
    static void DrawMirrors(BFSceneCamera& camera, const SceneImage& image, bool blending);

    // Later members refer to earlier ones and must be destroyed first.
    std::vector<std::unique_ptr<BFPortal>> mPortals;
    std::vector<std::unique_ptr<BFRoom>> mRooms;
    std::vector<std::unique_ptr<Actor>> mActors;
    std::vector<std::unique_ptr<BFLight>> mLights;

    // Each search for what is in view has a number, which is stored in everything it finds.
    std::uint32_t mPass = 0;
    std::uint32_t mFirstPass = 1;       // first search of this frame
    std::array<SceneImage, 10> mImages; // reused to avoid allocations
    std::size_t mImageCount = 0;
    float mTime = 0;
};
