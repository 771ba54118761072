#pragma once

#include "common/code/core/BFRandom.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/view/BFSceneCamera.h"

#include <functional>
#include <string>

// A rectangle with one texture set.
inline BFRef<BFPolygonalModelBase> MakePane(const std::vector<BFVector3>& corners, const BFVector3& normal)
{
    auto pane = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    const BFRef<BFGeometry> part = pane->NewGeometry();
    part->SetVertexCount(4);
    part->SetFaceCount(2);
    part->SetTextureSetCount(1);
    pane->AddSubMesh(part);
    pane->GetPositions() = corners;
    pane->SetTriangle(0, 0, {0, 1, 2}, {0, 1, 2});
    pane->SetTriangle(0, 1, {0, 2, 3}, {0, 2, 3});
    std::ranges::fill(part->Get<kNormals>(), normal);
    return pane;
}

// A grid of box-shaped rooms with objects, and a randomly placed door in each wall between two rooms.
struct TestMap {
    static constexpr float kSize = 10, kHeight = 4;

    // Makes the node of each object, which is then placed at random.
    using MakeNode = std::function<BFRef<BFXformObject>()>;

    TestMap(int columnCount, int rowCount, int thingsPerRoom, const MakeNode& makeNode, float width = 2)
        : columns(columnCount), rows(rowCount), doorWidth(width)
    {
        random.Seed(1);
        for (int i = 0; i < columns * rows; ++i) {
            const BFVector3 middle = {kSize * (float(i % columns) + 0.5f),
                                      kSize * (float(i / columns) + 0.5f), kHeight / 2};
            auto model = BFRef<BFModelNode>::Take(new BFPolygonalModel);
            static_cast<BFPolygonalModel&>(*model).BuildBox({kSize / 2, kSize / 2, kHeight / 2});
            model->SetName(std::to_string(i));
            model->SetPosition(middle);
            model->UpdateTransform();
            scene.CreateRoom(model);
            for (int j = 0; j < thingsPerRoom; ++j) {
                AddActor(i, middle + BFVector3{Draw(kSize / 2 - 1), Draw(kSize / 2 - 1), Draw(1)},
                         makeNode());
            }
        }
        for (int i = 0; i < columns * rows; ++i) {
            if (i % columns + 1 < columns) {
                AddDoor(i, i + 1, {0, 1, 0});
            }
            if (i / columns + 1 < rows) {
                AddDoor(i, i + columns, {-1, 0, 0});
            }
        }
        scene.PrepareLoadedGeometry();
    }
    ~TestMap() { BFMapScene::Destroy(); }

    BFRoom& GetRoom(int index) const { return *scene.GetRooms()[std::size_t(index)]; }

    Actor& AddActor(int room, const BFVector3& position, const BFRef<BFXformObject>& node)
    {
        Actor& actor = scene.CreateActor();
        actor.mNode = node;
        actor.mPosition = position;
        actor.SyncNodeTransform();
        actor.SetRoom(&GetRoom(room));
        return actor;
    }

    BFSceneCamera MakeCamera(const BFVector3& eye, const BFVector3& target) const
    {
        BFSceneCamera camera;
        camera.mNear = 0.1f;
        camera.mFar = 1000;
        camera.mFieldOfView = kBFPi / 2;
        camera.SetLookAt(eye, target, {0, 0, 1});
        camera.UpdateMatrices();
        camera.mRoom = &GetRoom(int(eye.y / kSize) * columns + int(eye.x / kSize));
        return camera;
    }
    BFSceneCamera MakeRandomCamera()
    {
        const BFVector3 eye = {(0.5f + Draw(0.5f)) * kSize * float(columns) * 0.999f,
                               (0.5f + Draw(0.5f)) * kSize * float(rows) * 0.999f, 1.7f};
        return MakeCamera(eye, eye + BFVector3{Draw(1), Draw(1), Draw(0.2f)});
    }

    // True if a straight line between the points only crosses walls at doors.
    bool IsFree(const BFVector3& a, const BFVector3& b) const
    {
        const BFVector3 way = b - a;
        const auto isDoor = [&](float t) {
            const BFVector3 p = a + t * way;
            return std::ranges::any_of(scene.GetPortals(), [&](const auto& portal) {
                return std::abs(portal->GetPlane().GetDistance(p)) < 0.001f && portal->IsPointInside(p);
            });
        };
        for (int i = 1; i < std::max(columns, rows); ++i) {
            const float x = (kSize * float(i) - a.x) / way.x, y = (kSize * float(i) - a.y) / way.y;
            if ((x > 0 && x < 1 && !isDoor(x)) || (y > 0 && y < 1 && !isDoor(y))) {
                return false;
            }
        }
        return true;
    }

    BFMapScene& scene = BFMapScene::Create();
    BFRandom random;
    int columns, rows;
    float doorWidth;

private:
    float Draw(float most) { return random.GetFloatInRange(-most, most); }

    void AddDoor(int from, int to, const BFVector3& along) // along points left, seen from the first room
    {
        BFRoom &a = GetRoom(from), &b = GetRoom(to);
        BFVector3 middle = (a.GetModel()->GetWorld().position + b.GetModel()->GetWorld().position) / 2;
        middle += along * Draw((kSize - doorWidth) / 2);
        middle.z = 0;
        const BFVector3 side = along * (doorWidth / 2), top = {0, 0, 2.5f};
        BFPortal& portal = scene.CreatePortal();
        portal.SetCorners({middle - side, middle - side + top, middle + side + top, middle + side});
        portal.mRooms = {&a, &b};
        a.AddPortal(portal);
        b.AddPortal(portal);
    }
};
