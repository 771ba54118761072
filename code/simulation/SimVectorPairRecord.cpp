#include "code/simulation/SimVectorPairRecord.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFTypedValues.h"

#include <algorithm>

void SimVectorPairRecord::ReadBin(std::istream& in)
{
    mMissing = kNothingRead;
    std::uint8_t field = 1;
    const auto note = [this, &in, &field] {
        mMissing = std::uint8_t(in ? mMissing & ~field : mMissing);
        field = std::uint8_t(field << 1);
    };
    for (std::array<float, 3>& vector : mVectors) {
        const BFRef<BFFloat3> value = BFFloat3::Create();
        value->ReadBin(in);
        std::copy_n(value->GetFloat3(), vector.size(), vector.begin());
        note();
    }
    for (std::uint8_t& byte : mBytes) {
        ReadBytes(in, byte);
        note();
    }
}

void SimVectorPairRecord::WriteBin(std::ostream& out) const
{
    for (const std::array<float, 3>& vector : mVectors) {
        BFFloat3::Create(vector)->WriteBin(out);
    }
    for (const std::uint8_t byte : mBytes) {
        WriteBytes(out, byte);
    }
}
