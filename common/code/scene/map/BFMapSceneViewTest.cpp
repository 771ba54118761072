#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gmock/gmock.h>

#include <set>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

class MapView : public testing::Test {
protected:
    std::set<const BFSceneNode*> Draw(TestMap& map, BFSceneCamera& camera) // returns the visible leaves
    {
        mLeaves.clear();
        mRenderer.mDrawn.clear();
        map.scene.BuildSceneImages(camera);
        for (std::size_t i = 0; i < map.scene.GetImages().size(); ++i) {
            map.scene.DrawSceneImage(camera, map.scene.NextImageToDraw(), false);
        }
        std::set<const BFSceneNode*> seen;
        for (const TestLeaf::Drawing& drawing : mLeaves) {
            seen.insert(drawing.leaf);
        }
        mDrawCount += mLeaves.size() + mRenderer.mDrawn.size();
        return seen;
    }

    BFRef<BFXformObject> MakeLeaf() { return BFRef<TestLeaf>::Take(new TestLeaf(mLeaves, {}, 0.5f)); }

    TestRenderer mRenderer;
    std::vector<TestLeaf::Drawing> mLeaves;
    std::size_t mDrawCount = 0;
};

TEST_F(MapView, DrawsEverythingInSightAndLittleElse)
{
    TestMap map(8, 6, 10, [this] { return MakeLeaf(); });
    std::size_t inSight = 0, drawn = 0, allDrawn = 0;
    for (int i = 0; i < 100; ++i) {
        BFSceneCamera camera = map.MakeRandomCamera();
        mDrawCount = 0;
        const std::set<const BFSceneNode*> seen = Draw(map, camera);
        drawn += mDrawCount;

        mDrawCount = 0;
        map.scene.mRenderFlags |= BFMapScene::kNoPortals;
        const std::set<const BFSceneNode*> all = Draw(map, camera);
        map.scene.mRenderFlags &= ~std::uint32_t(BFMapScene::kNoPortals);
        allDrawn += mDrawCount;

        std::set<const BFSceneNode*> visible;
        for (const std::unique_ptr<Actor>& actor : map.scene.GetActors()) {
            if (all.contains(actor->mNode.Get()) && !camera.IsSphereCulled({actor->mPosition, 0}) &&
                map.IsFree(camera.mEye, actor->mPosition)) {
                visible.insert(actor->mNode.Get());
            }
        }
        inSight += visible.size();
        EXPECT_THAT(seen, IsSupersetOf(visible)) << i;
        EXPECT_THAT(all, IsSupersetOf(seen)) << i;
    }
    EXPECT_GT(inSight, 300u);
    EXPECT_LT(drawn, allDrawn / 4);
}

TEST_F(MapView, SeesBothRoomsFromWithinADoorway)
{
    TestMap map(2, 1, 1, [this] { return MakeLeaf(); });
    const BFPortal& door = *map.scene.GetPortals()[0];
    const BFVector3 middle = door.GetBoundingSphere().center;
    for (const float side : {-0.04f, 0.04f}) { // on either side of the opening, looking along the wall
        BFSceneCamera camera = map.MakeCamera(middle + BFVector3{side, 0, 0}, middle + BFVector3{side, 1, 0});
        map.scene.BuildSceneImages(camera);
        EXPECT_EQ(map.scene.GetImages()[0].entries.size(), 2u);
    }

    const Actor& next = map.AddActor(1, middle + BFVector3{2, 1, 0}, MakeLeaf());
    const BFVector3 eye = middle + BFVector3{0.04f, 0, 0}; // has passed, but not yet changed rooms
    for (const float angle : {-0.9f, -0.4f, 0.0f, 0.4f, 0.9f, 1.4f}) {
        BFSceneCamera camera = map.MakeCamera(eye, eye + BFVector3{std::cos(angle), std::sin(angle), 0});
        camera.mRoom = &map.GetRoom(0);
        const std::set<const BFSceneNode*> seen = Draw(map, camera);
        EXPECT_EQ(seen.contains(next.mNode.Get()), !camera.IsSphereCulled(next.GetBoundingSphere())) << angle;
    }
}

TEST_F(MapView, ShowsTheNextRoomOnlyThroughItsOpenDoor)
{
    TestMap map(2, 1, 0, {});
    BFPortal& door = *map.scene.GetPortals()[0];
    const BFVector3 middle = door.GetBoundingSphere().center;
    const Actor& inDoor = map.AddActor(1, middle + BFVector3{0.3f, 0, 0}, MakeLeaf());
    const Actor& behind = map.AddActor(1, middle + BFVector3{3, 0, 0}, MakeLeaf());
    const Actor& aside = map.AddActor(1, middle + BFVector3{3, 2.8f, 0}, MakeLeaf());
    BFSceneCamera camera = map.MakeCamera(middle - BFVector3{4, 0, 0}, middle);
    ASSERT_FALSE(camera.IsSphereCulled(aside.GetBoundingSphere()));
    for (const bool isOpen : {true, false}) {
        door.mIsOpen = isOpen;
        map.scene.BuildSceneImages(camera);
        EXPECT_TRUE(inDoor.IsVisibleThisFrame());
        EXPECT_EQ(behind.IsVisibleThisFrame(), isOpen);
        EXPECT_EQ(aside.IsVisibleThisFrame(), isOpen); // its shadow may be in view
        EXPECT_THAT(map.scene.GetImages()[0].actors, Not(Contains(&aside)));
    }
}

TEST_F(MapView, DrawEverythingIncludesActorsOutOfView)
{
    TestMap map(3, 2, 4, [this] { return MakeLeaf(); });
    map.scene.GetPortals()[0]->mIsOpen = false;
    BFSceneCamera camera = map.MakeCamera({5, 5, 1}, {0, 5, 1});
    camera.mCulling = true;
    map.scene.BuildSceneImages(camera);
    map.scene.DrawEverything(camera);
    EXPECT_EQ(mLeaves.size(), map.scene.GetActors().size());
    EXPECT_TRUE(camera.mCulling);
}

TEST_F(MapView, EffectsThatReachThroughAnOpenDoorAreVisible)
{
    TestMap map(2, 1, 0, {});
    BFPortal& door = *map.scene.GetPortals()[0];
    const BFVector3 middle = door.GetBoundingSphere().center;
    BFSceneCamera camera = map.MakeCamera(middle - BFVector3{2, 0, 0}, middle - BFVector3{4, 0, 0});
    map.scene.BuildSceneImages(camera);
    const BFRoom& next = map.GetRoom(1);
    ASSERT_FALSE(next.IsVisibleThisFrame());
    EXPECT_TRUE(next.IsVisibleThisFrame({middle + BFVector3{1, 0, 0}, 2}));
    EXPECT_FALSE(next.IsVisibleThisFrame({middle + BFVector3{3, 0, 0}, 2}));
    door.mIsOpen = false;
    EXPECT_FALSE(next.IsVisibleThisFrame({middle + BFVector3{1, 0, 0}, 2}));
}

TEST_F(MapView, OnlyActorsInViewAreVisibleThisFrame)
{
    TestMap map(2, 1, 0, {});
    Actor& near = map.AddActor(0, {8, 5, 1}, MakeLeaf());
    Actor& behind = map.AddActor(0, {1, 5, 1}, MakeLeaf());
    EXPECT_FALSE(near.IsVisibleThisFrame());
    BFSceneCamera camera = map.MakeCamera({4, 5, 1}, {5, 5, 1});
    map.scene.BuildSceneImages(camera);
    EXPECT_TRUE(near.IsVisibleThisFrame());
    EXPECT_FALSE(behind.IsVisibleThisFrame());
    EXPECT_TRUE(map.GetRoom(0).IsVisibleThisFrame());

    near.mNode->SetHidden(true);
    map.scene.BuildSceneImages(camera);
    EXPECT_FALSE(near.IsVisibleThisFrame());
    near.SetRoom(nullptr);
    EXPECT_FALSE(near.IsVisibleThisFrame());
}

// The camera looks from the middle of the room at the mirror on the far wall.
class MirrorView : public MapView {
protected:
    static constexpr std::uint32_t kReflecting = 1, kSeeThrough = 2, kBoth = 3;
    static constexpr std::uint32_t kDark = 0xFF102030; // colour in the room's second light state

    MirrorView() { mRenderer.SetFeatures(BFRenderer::kReflections | 0x600); }

    void AddMirror(int room, float x, std::uint32_t kind, float left = 4, float right = 6)
    {
        const BFRef<BFPolygonalModelBase> model = // faces the camera
            MakePane({{x, left, 1}, {x, left, 3}, {x, right, 3}, {x, right, 1}}, {-1, 0, 0});
        mModels.push_back(model);
        auto material = BFRef<TestMaterial>::Take(new TestMaterial);
        material->mMaterial.mMirrorKind = kind;
        model->GetSubMesh(0)->SetMaterial(material.Get());
        model->BuildVariants();
        std::ranges::fill(model->GetVariant(0)->Get<kPackedColours>(), kDark);
        mMap.GetRoom(room).AddMirrors(*model);
    }

    TestMap mMap{2, 1, 0, {}};
    BFSceneCamera mCamera = mMap.MakeCamera({5, 5, 2}, {6, 5, 2});
    std::vector<BFRef<BFPolygonalModelBase>> mModels;
};

TEST_F(MirrorView, ShowsActorsBehindTheCamera)
{
    Actor& behind = mMap.AddActor(0, {2, 5, 2}, MakeLeaf());
    mMap.AddActor(0, {2, 9.5f, 2}, MakeLeaf()); // too far to the side to be reflected
    mMap.scene.BuildSceneImages(mCamera);
    EXPECT_FALSE(behind.IsVisibleThisFrame());
    AddMirror(0, 9, kReflecting);
    mMap.scene.BuildSceneImages(mCamera);
    ASSERT_EQ(mMap.scene.GetImages().size(), 2u);
    EXPECT_TRUE(behind.IsVisibleThisFrame());
    EXPECT_THAT(mMap.scene.GetImages()[1].actors, ElementsAre(&behind));
    EXPECT_TRUE(mMap.scene.GetImages()[0].actors.empty());
    EXPECT_FALSE(mRenderer.GetBaseMatrix()); // restored
    EXPECT_EQ(mMap.scene.NextImageToDraw(), 1u);
    EXPECT_EQ(mMap.scene.NextImageToDraw(), 0u);
}

TEST_F(MirrorView, UsesTheLightStateOfItsRoom)
{
    AddMirror(0, 9, kReflecting);
    const BFMirror& mirror = *mMap.GetRoom(0).GetMirrors()[0];
    const auto getColour = [&] { return mirror.GetMesh().GetSubMesh(0)->Get<kPackedColours>()[0]; };
    EXPECT_NE(getColour(), kDark);
    mMap.GetRoom(0).SetLightState(1);
    EXPECT_EQ(getColour(), kDark);
}

TEST_F(MirrorView, IsReplacedWithTheModelOfItsRoom)
{
    AddMirror(0, 9, kReflecting);
    const BFRef<BFPolygonalModelBase> walls = mModels.back();
    BFRoom& room = mMap.GetRoom(0);
    mMap.scene.BuildSceneImages(mCamera);
    room.SetModel(mMap.GetRoom(1).GetModel());
    EXPECT_TRUE(room.GetMirrors().empty());
    EXPECT_TRUE(mMap.scene.GetImages()[1].mirrors.empty());
    room.SetModel(walls);
    EXPECT_EQ(room.GetMirrors().size(), 1u);
}

TEST_F(MirrorView, CoplanarMirrorsShareOneOfAtMostTenImages)
{
    AddMirror(0, 9, kReflecting, 3, 4);
    AddMirror(0, 9.01f, kBoth, 6, 7);
    mMap.scene.BuildSceneImages(mCamera);
    EXPECT_EQ(mMap.scene.GetImages().size(), 3u);
    EXPECT_EQ(mMap.scene.GetImages()[1].mirrors.size(), 2u);
    for (int i = 0; i < 10; ++i) {
        AddMirror(0, 8 - float(i) / 10, kSeeThrough);
    }
    mMap.scene.BuildSceneImages(mCamera);
    EXPECT_EQ(mMap.scene.GetImages().size(), 10u);
}

} // namespace
