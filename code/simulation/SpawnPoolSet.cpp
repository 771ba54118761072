#include "code/simulation/SpawnPoolSet.h"

constinit const Form<SpawnPool> SpawnPool::kForm = {
    .fields{
        {"Size", Into<&SpawnPool::mSize>},
        {"Name", Into<&SpawnPool::mName>},
        {"ModelFile", Into<&SpawnPool::mModelFile>},
        {"GameFile", Into<&SpawnPool::mGameFile>},
        {"WeaponFile", Into<&SpawnPool::mWeaponFile>},
    },
};

const SpawnPool* SpawnPoolSet::FindSpawnPool(std::string_view name) const
{
    const auto found =
        std::ranges::find(mPools, name, [](const SpawnPool& pool) { return pool.mName.View(); });
    return found != mPools.end() ? &*found : nullptr;
}

void SpawnPoolSet::Add(const SpawnPool& pool)
{
    const SpawnPool* const old = FindSpawnPool(pool.mName);
    if (old) {
        mPools[std::uint32_t(old - &mPools[0])] = pool;
    } else {
        mPools.Append(pool);
    }
}

void SpawnPoolSet::ParseXML(const BFXMLTag& tag)
{
    Clear();
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Pool") {
            SpawnPool pool;
            pool.mSize = 0; // if the element has no size
            pool.ParseXML(child);
            Add(pool);
        }
    }
}

void SpawnPoolSet::WriteXML(BFXMLTag& tag) const
{
    for (const SpawnPool& pool : mPools) {
        pool.WriteXML(tag.AddChild(BFXMLTag::Create("Pool")));
    }
}

void SpawnPoolSet::ReadBin(std::istream& in)
{
    Clear();
    BFArray<SpawnPool> pools;
    Counted<std::uint32_t>::ReadBin(in, pools);
    for (const SpawnPool& pool : pools) {
        Add(pool);
    }
}

void SpawnPoolSet::WriteBin(std::ostream& out) const
{
    Counted<std::uint32_t>::WriteBin(out, mPools);
}
