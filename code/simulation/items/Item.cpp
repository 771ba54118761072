#include "code/simulation/items/Item.h"

#include "code/simulation/items/FindItemData.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

BFRef<BFModelNode> Item::LoadModel(const BFString& name)
{
    OzeDisplayMgr* const display = OzeDisplayMgr::Get(); // none on a dedicated server
    const BFRef<BFModelNode> model =
        display && !name.IsEmpty() ? display->GetModel(name, false, true) : BFRef<BFModelNode>();
    if (model) {
        model->SetSubMeshFlag25(true); // lit like the person who carries it
    }
    return model;
}

void Item::ReadBin(std::istream& in)
{
    ReadBytes<std::uint16_t>(in); // class of the data file, which follows from the item's own
    BFString key;
    key.ReadBin(in);
    if (const BFRef<BFDataFile> file = FindItemData(GetClassID(), key)) {
        SetData(file);
    }
}

void Item::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mFile->GetClassID());
    mFile->GetKey().WriteBin(out);
}
