#include "code/data/ActorData.h"

#include "common/code/core/BFFileSystem.h"

namespace {

struct TextureMap : ByType {
    static void ReadBin(std::istream& in, BFMap<BFString, BFString>& textures)
    {
        textures.Clear();
        for (auto left = ReadBytes<std::uint32_t>(in); left > 0 && in; --left) {
            BFString key, value;
            key.ReadBin(in);
            value.ReadBin(in);
            textures.Insert(key, value);
        }
    }
    static void WriteBin(std::ostream& out, const BFMap<BFString, BFString>& textures)
    {
        WriteBytes(out, textures.GetCount());
        for (const auto& [key, value] : textures) {
            key.WriteBin(out);
            value.WriteBin(out);
        }
    }
};

constexpr Form<ActorData> kActor = {
    .binary{
        Into<&ActorData::mName>,
        Into<&ActorData::mHeadModel>,
        Into<&ActorData::mBodyModel>,
        Into<&ActorData::mBodyFPModel>,
        Into<&ActorData::mReserved>,
        Into<&ActorData::mSide>,
        Into<&ActorData::mTextures, TextureMap>,
        Into<&ActorData::mAttachments, CountedUnlessNone<std::uint16_t>>,
        Into<&ActorData::mMorphs, CountedUnlessNone<std::uint16_t>>,
        Into<&ActorData::mAIData>,
        Into<&ActorData::mDamageModel>,
    },
};

// The levels after "soldier.chr" are "soldier_a.chr", "soldier_b.chr" and so on; after "soldier_a.chr", they
// start with "soldier_b.chr".
BFString GetLODName(const BFString& model, int level)
{
    if (level == 0) {
        return model;
    }
    BFString base = model.GetBaseName();
    char letter = char('a' + level - 1);
    if (base.EndsWith("_a")) {
        base.Truncate(base.GetLength() - 2);
        ++letter;
    }
    return base + "_" + std::string_view(&letter, 1) + ".chr";
}

int CountLODs(const BFString& model)
{
    int count = 0;
    while (BFFileSystem::Get().Exists(GetLODName(model, count))) {
        ++count;
    }
    return count;
}

} // namespace

constinit const Form<ActorData::Attachment> ActorData::Attachment::kForm = {
    .binary{Into<&Attachment::mName>, Into<&Attachment::mFile>},
};
constinit const Form<ActorData::Morph> ActorData::Morph::kForm = {
    .binary{Into<&Morph::mTarget>, Into<&Morph::mWeight>},
};

bool ActorData::HasAttachment(std::string_view name, std::uint32_t& index) const
{
    const auto found =
        std::ranges::find(mAttachments, name, [](const Attachment& a) { return a.mName.View(); });
    if (found == mAttachments.end()) {
        return false;
    }
    index = std::uint32_t(found - mAttachments.begin());
    return true;
}

void ActorData::AddAttachment(const BFString& name, const BFString& file)
{
    std::uint32_t index = 0;
    if (!HasAttachment(name, index)) {
        Attachment attachment;
        attachment.mName = name;
        attachment.mFile = file;
        mAttachments.Append(attachment);
    }
}

BFString ActorData::GetModelLODName(int level) const
{
    return GetLODName(mHeadModel, level);
}

BFString ActorData::GetSecondModelLODName(int level) const
{
    return GetLODName(mBodyModel, level);
}

int ActorData::GetModelLODCount() const
{
    return CountLODs(mHeadModel);
}

int ActorData::GetSecondModelLODCount() const
{
    return CountLODs(mBodyModel);
}

void ActorData::ReadFields(std::istream& in)
{
    kActor.ReadBin(*this, in);
}

void ActorData::WriteFields(std::ostream& out) const
{
    kActor.WriteBin(*this, out);
}
