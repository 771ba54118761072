#include "code/main/DataDigests.h"

#include "code/data/StringHash.h"
#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace {

using Hash = std::uint32_t (*)(std::string_view bytes);

Hash GetHash(std::uint16_t number)
{
    static constexpr Hash kHashes[] = {BFStringHash, HashAP, HashSDBM, HashDJB, HashOneAtATime};
    return number < std::size(kHashes) ? kHashes[number] : BFStringHash;
}

} // namespace

bool DataDigests::Load(const BFString& path)
{
    mEntries.clear();
    std::ifstream in(FindRealPath(path.GetText()), std::ios::binary);
    ReadBytes(in, mHash);
    const auto count = ReadBytes<std::int16_t>(in);
    const auto checksum = ReadBytes<std::uint32_t>(in);
    if (!in || count < 0) {
        return false;
    }
    mEntries.resize(std::size_t(count));
    for (Entry& entry : mEntries) {
        ReadBytes(in, entry);
    }
    return in && HashELF(GetBytes()) == checksum;
}

bool DataDigests::Save(const BFString& path) const
{
    std::ostringstream out;
    WriteBytes(out, mHash);
    WriteBytes(out, std::int16_t(mEntries.size()));
    WriteBytes(out, HashELF(GetBytes()));
    out << GetBytes();
    return mEntries.size() <= INT16_MAX && SaveFile(path.GetText(), out.str());
}

void DataDigests::Add(const BFString& file)
{
    mEntries.push_back(MakeEntry(file));
}

bool DataDigests::Contains(const BFString& file) const
{
    return std::ranges::find(mEntries, MakeEntry(file)) != mEntries.end();
}

DataDigests::Entry DataDigests::MakeEntry(const BFString& file) const
{
    const Hash hash = GetHash(mHash);
    return {hash(file.GetFileName()), hash(LoadFile(file.GetText()))};
}

std::string_view DataDigests::GetBytes() const
{
    return {reinterpret_cast<const char*>(mEntries.data()), mEntries.size() * sizeof(Entry)};
}
