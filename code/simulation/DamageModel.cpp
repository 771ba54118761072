#include "code/simulation/DamageModel.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameMessage.h"

namespace {

struct Points : ByType { // the current points are signed bytes
    static void Parse(const BFString& text, std::uint8_t& points)
    {
        points = std::uint8_t(std::clamp<std::int64_t>(ParseInt(text), 0, 127));
    }
};

constexpr Form<DamageModel> kHitpoints = {
    .fields{
        {"head", Into<&DamageModel::mMaximum, At<0, Points>>},
        {"chest", Into<&DamageModel::mMaximum, At<1, Points>>},
        {"leftarm", Into<&DamageModel::mMaximum, At<2, Points>>},
        {"rightarm", Into<&DamageModel::mMaximum, At<3, Points>>},
        {"leftleg", Into<&DamageModel::mMaximum, At<4, Points>>},
        {"rightleg", Into<&DamageModel::mMaximum, At<5, Points>>},
    },
};

} // namespace

constinit const Form<DamageModel> DamageModel::kForm = {.elements{{"Hitpoints", Within<kHitpoints>}}};

DamageLocation DamageModel::BoneToDamageLocation(std::uint32_t bone)
{
    struct Row {
        std::uint32_t last; // last bone; the first one follows the previous row
        DamageLocation location;
    };
    static constexpr Row kRows[] = {{0, DamageLocation::Torso},    {4, DamageLocation::LeftLeg},
                                    {8, DamageLocation::RightLeg}, {10, DamageLocation::Torso},
                                    {15, DamageLocation::LeftArm}, {17, DamageLocation::Head},
                                    {22, DamageLocation::RightArm}};
    const auto row = std::ranges::find_if(kRows, [bone](const Row& r) { return bone <= r.last; });
    if (row == std::end(kRows)) {
        BFErrorRecord("DamageModel::BoneToDamageLocation", 237) << "Unknown BoneNameType: " << bone << '\n';
        return DamageLocation::Torso;
    }
    return row->location;
}

void DamageModel::ResetCurrent()
{
    std::ranges::transform(mMaximum, mCurrent.begin(),
                           [](std::uint8_t points) { return std::int8_t(points); });
    mIsDead = mIsWounded = false;
}

BFRef<BFGameMessage> DamageModel::CreateMessage(std::int32_t human) const
{
    BFRef<BFGameMessage> message = BFGameMessage::Create(kMsgSetDamageModel, human);
    for (const std::int8_t points : mCurrent) {
        message->Add(points);
    }
    for (const std::uint8_t points : mMaximum) {
        message->Add(std::int8_t(points));
    }
    message->Add(mIsDead);
    message->Add(mIsWounded);
    return message;
}

bool DamageModel::ReadFromMessage(const BFGameMessage& message)
{
    DamageModel model;
    std::size_t index = 1;
    bool isWhole = true;
    for (std::int8_t& points : model.mCurrent) {
        isWhole &= message.Get(index++, points);
    }
    for (std::uint8_t& points : model.mMaximum) {
        std::int8_t most = 0;
        isWhole &= message.Get(index++, most) && most >= 0;
        points = std::uint8_t(most);
    }
    if (!isWhole || !message.Get(index, model.mIsDead) || !message.Get(index + 1, model.mIsWounded)) {
        return message.Refuse();
    }
    *this = model;
    return true;
}

void DamageModel::ReadBin(std::istream& in)
{
    const auto count = ReadBytes<std::uint32_t>(in);
    if (count > kLocationCount) {
        in.setstate(std::ios::failbit);
        return;
    }
    for (std::size_t i = 0; i < count; ++i) {
        ReadBytes(in, mCurrent[i]);
        ReadBytes(in, mMaximum[i]);
    }
    ByType::ReadBin(in, mIsDead);
    ByType::ReadBin(in, mIsWounded);
}

void DamageModel::WriteBin(std::ostream& out) const
{
    WriteBytes(out, std::uint32_t(kLocationCount));
    for (std::size_t i = 0; i < kLocationCount; ++i) {
        WriteBytes(out, mCurrent[i]);
        WriteBytes(out, mMaximum[i]);
    }
    ByType::WriteBin(out, mIsDead);
    ByType::WriteBin(out, mIsWounded);
}
