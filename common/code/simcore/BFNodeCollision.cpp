#include "common/code/simcore/BFNodeCollision.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/geometry/BFPolygonalModelBase.h"
#include "common/code/simcore/CollisionShapes.h"

std::unique_ptr<BFNodeCollision> BFNodeCollision::Read(std::istream& in, const BFString& name,
                                                       std::uint32_t version, BFGeometryNode& node)
{
    constexpr std::uint32_t kFirstWithMaterials = 26;
    auto collision = std::make_unique<BFNodeCollision>();
    collision->mName = name;
    collision->mNode = &node;
    std::vector<BFVector3> vertices(ReadCount(in, sizeof(BFVector3)));
    ReadItems(in, std::span(vertices));
    collision->mVertices = std::make_shared<const std::vector<BFVector3>>(std::move(vertices));
    ReadBytes(in, collision->mVolume);
    ReadBytes(in, collision->mMass);
    ReadBytes(in, collision->mCentreOfMass);
    std::array<BFVector4, 3> rows; // the last two are swapped
    ReadBytes(in, rows);
    collision->mInertia = {rows[0].XYZ(), rows[2].XYZ(), rows[1].XYZ()};

    const BFCollisionReading reading = {*collision, version >= kFirstWithMaterials};
    const auto count = ReadBytes<std::uint8_t>(in);
    for (int i = 0; i < count; ++i) {
        const std::shared_ptr<BFCollisionShape> shape = ReadCollisionShape(in, reading);
        if (!shape) {
            BFErrorRecord("BFSimScene::ReadObjectCollision") << "Damaged collision shape of " << name << '\n';
            in.setstate(std::ios::failbit);
            return nullptr;
        }
        if (shape->shape || shape->type == BFCollisionShape::kRoomTriangles) {
            collision->mShapes.push_back(shape);
        }
    }
    return collision;
}

std::unique_ptr<BFNodeData> BFNodeCollision::Clone(BFGeometryNode& node) const
{
    auto copy = std::make_unique<BFNodeCollision>(*this);
    copy->mNode = &node;
    return copy;
}

std::span<const BFVector3> BFNodeCollision::GetVertices(const BFCollisionPart& part) const
{
    if (part.kind & BFCollisionPart::kOwnVertices) {
        return *mVertices;
    }
    const auto* const model = dynamic_cast<BFPolygonalModelBase*>(mNode);
    return model ? std::span<const BFVector3>(model->GetVertexPool()->positions)
                 : std::span<const BFVector3>();
}
