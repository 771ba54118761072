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

// The loaded map as it is drawn: rooms, the portals between them, lights, and actors in the rooms. The map
// loader fills it. In each frame it finds what the camera sees, from room to room through the portals.
class BFMapScene {
public:
    static BFMapScene* Get(); // null while no map is loaded
    static BFMapScene& Create();
    static void Destroy();

    BFRoom& CreateRoom(BFRef<BFModelNode> model);
    BFPortal& CreatePortal();
    BFLight& CreateLight();
    Actor& CreateActor();
    void DeleteActor(const Actor& actor); // the last one takes its place

    BFRoom* FindRoomByName(std::string_view name) const; // null when there is none

    const std::vector<std::unique_ptr<BFRoom>>& GetRooms() const { return mRooms; }
    const std::vector<std::unique_ptr<BFPortal>>& GetPortals() const { return mPortals; }
    const std::vector<std::unique_ptr<BFLight>>& GetLights() const
    {
        return mLights;
    } // in the order of the file
    const std::vector<std::unique_ptr<Actor>>& GetActors() const { return mActors; }

    bool CreateSky(const BFString& fileName); // false, and no sky, when it can't be loaded
    void PrepareLoadedGeometry();             // once all is there: its bounds, and what the lights fall on
    void RecomputeActorMaterialFlags();       // of all actors
    void UpdateLights(float frameTime, float now); // seconds of the game clock
    float GetTime() const { return mTime; }        // then

    // Once a frame: finds what is in view. What was in view then counts as visible until the next time.
    void BuildSceneImages(BFSceneCamera& camera);
    std::span<const SceneImage> GetImages() const { return std::span(mImages).first(mImageCount); }
    bool IsInFrame(std::uint32_t pass) const { return pass >= mFirstPass; }

    // The surfaces of the rooms themselves, in place of their mirrors, as when the options want none.
    void SetMirrorSourcesHidden(bool hidden);
    void RemoveMirrorFromImages(const BFMirror& mirror);

    // Then each image is drawn, in the order of NextImageToDraw. What is drawn after DrawSceneImage still
    // belongs to the image; with DrawMirrorSurfaces it is done.
    std::size_t NextImageToDraw();
    bool ImageNeedsSky(std::size_t index) const;
    void DrawSceneImage(BFSceneCamera& camera, std::size_t index, bool drawsSky);
    void DrawMirrorSurfaces(BFSceneCamera& camera, std::size_t index);
    // In view or not, so that the renderer has it all. It counts as seen in this frame.
    void DrawEverything(BFSceneCamera& camera);

    enum RenderFlag : std::uint32_t { // for finding faults
        kDrawsFirstRoom = 2,
        kNoPortals = 4, // all rooms in front of the camera
        kNoWalk = 8,    // only the first room
        kNoOccluders = 0x400,
        kOnlyMirrors = 0x800
    };
    std::uint32_t mRenderFlags = kDrawsFirstRoom;

    BFString mName;
    BFRef<BFSky> mSky; // or null
    bool mDrawsLightDecals = true;
    bool mHasLightLists = false;             // the map says which lights shine on which geometry
    std::vector<BFRef<BFModelNode>> mModels; // of the map, which live as long as it
    std::vector<std::unique_ptr<BFLightSwitcher>> mSwitchers;

private:
    friend BFRoom; // lists its actors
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
    static bool AreMirrorsOn(); // by the options
    void AddMirrorImages(const BFSceneCamera& camera, BFMirror& mirror);
    void AddMirrorImage(const BFSceneCamera& camera, BFMirror& mirror, bool reflects);
    bool IsShown(const SceneImage& image, const Actor& actor) const;
    void ListActor(SceneImage& image, Actor& actor);
    void NoteActorsInView(const BFSceneCamera& camera, const SceneImage& image);

    void BeginImage(BFSceneCamera& camera, const SceneImage& image) const;
    void DrawRoom(BFSceneCamera& camera, const SceneImage& image, BFRoom& room) const;
    void DrawActor(BFSceneCamera& camera, Actor& actor) const;
    static void DrawMirrors(BFSceneCamera& camera, const SceneImage& image, bool blending);

    // What comes later refers to what comes before, and goes first.
    std::vector<std::unique_ptr<BFPortal>> mPortals;
    std::vector<std::unique_ptr<BFRoom>> mRooms;
    std::vector<std::unique_ptr<Actor>> mActors;
    std::vector<std::unique_ptr<BFLight>> mLights;

    // Each search for what is in view has a number. Whatever it finds notes that down.
    std::uint32_t mPass = 0;
    std::uint32_t mFirstPass = 1;       // of the frame
    std::array<SceneImage, 10> mImages; // keep their memory
    std::size_t mImageCount = 0;
    float mTime = 0;
};
