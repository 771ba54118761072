#include "code/simulation/items/HandHeldItem.h"

#include "common/code/core/BFBinaryStream.h"

void HandHeldItem::SetData(const BFRef<BFDataFile>& file)
{
    if (file && file->GetClassID() == HandHeldItemFile::kClassID) {
        Item::SetData(file);
        Reset();
        LoadModel(GetFile().mModelFile);
    }
}

void HandHeldItem::Reset()
{
    mUses = GetFile().mCount;
    mIsPlaced = false;
}

void HandHeldItem::ReadBin(std::istream& in)
{
    Item::ReadBin(in);
    ReadBytes(in, mUses);
    ReadBytes(in, mIsPlaced);
}

void HandHeldItem::WriteBin(std::ostream& out) const
{
    Item::WriteBin(out);
    WriteBytes(out, mUses);
    WriteBytes(out, mIsPlaced);
}
