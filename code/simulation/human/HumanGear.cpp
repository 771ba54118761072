#include "code/simulation/human/HumanGear.h"

#include "code/data/ActorData.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/items/Inventory.h"
#include "code/simulation/items/ShownAttachment.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/SceneFunctions.h"

#include <numbers>

bool HumanGear::AddPiece(Piece& piece, const char* point, const MotionManager& body) const
{
    const auto place = body.FindAttachmentPoint(point);
    if (place) {
        piece.point = *place;
        piece.node = CreateSceneNode();
        mPerson->AddChild(BFRef<BFXformObject>(piece.node.Get()));
    }
    return place.has_value();
}

void HumanGear::Show(Piece& piece, const BFRef<BFModelNode>& model)
{
    if (!piece.node || piece.model == model) {
        return;
    }
    if (piece.model) {
        piece.node->RemoveChild(*piece.model);
    }
    if (model) {
        piece.node->AddChild(BFRef<BFXformObject>(model.Get()));
    }
    piece.model = model;
}

void HumanGear::Load(const ActorData& actor, const BFRef<BFGroupNode>& person, const MotionManager& body)
{
    static constexpr std::array<const char*, kGunCount> kGunPoints = {"primary_attachment",
                                                                      "secondary_attachment"};
    mPerson = person;
    OzeDisplayMgr* const display = OzeDisplayMgr::Get(); // none on a dedicated server
    if (!display) {
        return;
    }
    for (const ActorData::Attachment& attachment : actor.mAttachments) {
        if (Piece piece; AddPiece(piece, attachment.mName.GetText(), body)) {
            piece.node->SetScale(kHumanScale); // like the body
            Show(piece, display->GetModel(attachment.mFile, false, true));
            piece.node->SetModelsPartFlag25(true); // lit like the body
            mKit.push_back(piece);
        }
    }
    const BFQuaternion down = BFQuaternion().SetFromAxisAngle({0, 1, 0}, std::numbers::pi_v<float> / 2);
    for (std::size_t i = 0; i < kGunCount; ++i) {
        AddPiece(mGuns[i], kGunPoints[i], body);
        mGuns[i].turn = down; // muzzle down
    }
    AddPiece(mRam, "breach_attachment", body);
    mRam.turn = down;
}

void HumanGear::ShowItems(const Inventory* inventory, const Item* held)
{
    for (std::size_t i = 0; i < kGunCount; ++i) {
        const Item* const gun = inventory && inventory->mWeaponSlot != i ? inventory->Get(i) : nullptr;
        Show(mGuns[i], gun ? gun->GetModel() : BFRef<BFModelNode>());
        if (mGuns[i].node) {
            ShowAttachment(*mGuns[i].node, gun);
        }
    }
    BFRef<BFModelNode> ram;
    for (std::size_t i = Inventory::kFirstItem; inventory && i < Inventory::kSlotCount; ++i) {
        const auto* const tool = dynamic_cast<const HandHeldItem*>(inventory->Get(i));
        if (tool && tool != held && tool->GetItemClass() == ItemClass::Ram) {
            ram = tool->GetModel();
        }
    }
    Show(mRam, ram);
}

void HumanGear::Place(const MotionManager& body)
{
    constexpr float kGunWidth = 0.075f;
    const auto place = [&body](Piece& piece, float lift = 0) {
        if (piece.model) {
            const BonePlace at = body.GetAttachmentPlace(piece.point);
            const BFQuaternion turn = at.rotation * piece.turn;
            piece.node->SetPosition(at.translation + turn.Rotate({0, 0, lift}));
            piece.node->SetOrientation(turn);
            piece.node->UpdateTransform();
        }
    };
    std::ranges::for_each(mKit, place);
    std::ranges::for_each(mGuns, place);
    place(mRam, mGuns[0].model ? kGunWidth : 0); // outside the gun on the back
}

void HumanGear::SetVisible(bool on)
{
    for (Piece& piece : mKit) {
        piece.node->SetHidden(!on);
    }
}

void HumanGear::CollectNodes(std::vector<BFGroupNode*>& nodes) const
{
    for (const Piece& piece : mKit) {
        nodes.push_back(piece.node.Get());
    }
}
