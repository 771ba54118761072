#include "code/simulation/items/Item.h"

#include "code/main/OzeDataMgr.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

BFRef<BFModelNode> Item::LoadModel(const BFString& name)
{
    OzeDisplayMgr* const display = OzeDisplayMgr::Get(); // none on a dedicated server
    return display && !name.IsEmpty() ? display->GetModel(name, false, true) : BFRef<BFModelNode>();
}

void Item::ReadBin(std::istream& in)
{
    const auto classID = ReadBytes<std::uint16_t>(in);
    BFString key;
    key.ReadBin(in);
    if (const BFRef<BFDataFile> file = OzeDataMgr::Get()->GetDataFilePtr(classID, key)) {
        SetData(file);
    } else {
        in.setstate(std::ios::failbit);
    }
}

void Item::WriteBin(std::ostream& out) const
{
    WriteBytes(out, mFile->GetClassID());
    mFile->GetKey().WriteBin(out);
}
