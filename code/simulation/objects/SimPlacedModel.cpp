#include "code/simulation/objects/SimPlacedModel.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/FiniteNumbers.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimScene.h"

void SimPlacedModel::Build(const BFVector3& position, const BFQuaternion& orientation, const char* caller)
{
    BFSimRoom* room = BFSimScene::Get()->FindRoomBelow(position);
    if (!room) {
        BFErrorRecord(caller) << "Failed to find room for '" << mModelName << "' at loc <" << position.x
                              << ", " << position.y << ", " << position.z
                              << ">. Make sure the object is over a triangle.\n";
        room = BFSimScene::Get()->GetRoom(0);
    }
    Build(room, position, orientation);
}

void SimPlacedModel::Build(BFSimRoom* room, const BFVector3& position, const BFQuaternion& orientation)
{
    const BFRef<BFGroupNode> model = LoadThingModel(mModelName);
    mNode = model ? model : CreateSceneNode();
    mActor = &BFMapScene::Get()->CreateActor();
    mActor->mKind = Actor::Kind::WorldNode;
    mActor->mName = mName;
    mActor->mNode = mNode;
    Place(position, orientation);
    SetFirstRoom(room);
    InitializeModels();
    CreatePhysics();
    AttachParts();
}

void SimPlacedModel::Place(const BFVector3& position, const BFQuaternion& orientation)
{
    mNode->SetPosition(position);
    mNode->SetOrientation(orientation);
    mNode->UpdateTransform();
    MarkMoved();
}

void SimPlacedModel::WritePlace(std::ostream& out) const
{
    WriteBytes(out, GetRoomID());
    WriteBytes(out, GetPosition());
    WriteBytes(out, GetOrientation());
}

void SimPlacedModel::ReadPlace(std::istream& in)
{
    BFSimRoom* const room = BFSimScene::Get()->GetRoom(ReadBytes<std::uint16_t>(in));
    const auto position = ReadFinite<BFVector3>(in);
    const auto orientation = ReadFinite<BFQuaternion>(in);
    if (mStates.empty()) {
        Build(room, position, orientation);
    }
}
