/*
 * Defines the tables that connect the attribute names in setup files with the members of the world
 * entries. A row gives the name, the member and, where plain conversion isn't enough, a type that
 * converts the text; some rows add a text or a member function as a condition. The tables are
 * constant-initialized, so they are ready before any dynamic initialization runs. PointKept
 * supplies the number format for the wind settings.
 */
#include "code/data/WorldEntries.h"

#include "code/data/SetupWays.h"

namespace {

struct PointKept : ByType { // "2.", "0.125", "5.e-002": six digits, no trailing zeros, always a point
    // The exponent is taken from the rounded text, not from the value. So 9.999999 counts as
    // 1.00000e+01, gets four decimals and ends as "10." with six digits.
    static BFString Print(float value)
    {
        char scientific[32];
        std::snprintf(scientific, sizeof(scientific), "%.5e", double(value)); // "1.25000e-01"
        const std::string_view text = scientific;
        const std::size_t mark = text.find('e');
        const int exponent = int(ParseInt(text.substr(mark + 1)));
        if (exponent >= -1 && exponent < 6) {
            // The decimals fill up to six digits: 0.125 has the exponent -1 and gives "0.125000"
            // before trimming. With the exponent 5 there are no decimals, so the point is added by
            // hand; without it, trimming would turn 100000 into "1".
            return TrimZeros(PrintDecimals(value, 5 - exponent) + (exponent == 5 ? "." : ""));
        }
        char tail[16];
        // The exponent gets at least three digits: 0.05 becomes "5." and "e-002".
        std::snprintf(tail, sizeof(tail), "e%c%03d", exponent < 0 ? '-' : '+', std::abs(exponent));
        return TrimZeros(text.substr(0, mark)) + tail;
    }

private:
    // Expects a point in the text, which stops the trimming before the zeros of the whole part.
    // Zero itself becomes "0.".
    static BFString TrimZeros(std::string_view text)
    {
        return text.substr(0, text.find_last_not_of('0') + 1);
    }
};

} // namespace

// Grounded is a known attribute that has no member, so its value isn't kept.
constinit const Form<SetupFileEffectEntry> SetupFileEffectEntry::kForm = {
    .fields{
        {"Type", Into<&Self::mType>},
        {"Pos", Into<&Self::mPos>},
        {"Facing", Into<&Self::mFacing, Decimals<3>>, "0.000"},
        {"Startup", Into<&Self::mStartup>},
        {"Room", Into<&Self::mRoom>},
    },
    .ignored{"Grounded"},
};

// The binary fields have their own order and include mFlag, which has no attribute. Changing that
// order would make existing streams unreadable. The color is packed only as text.
constinit const Form<SetupFileNoteEntry> SetupFileNoteEntry::kForm = {
    .fields{
        {"Text", Into<&Self::mText>},
        {"Color", Into<&Self::mColor, PackedColor>},
        {"Pos", Into<&Self::mPos>},
    },
    .binary{Into<&Self::mText>, Into<&Self::mFlag>, Into<&Self::mPos>, Into<&Self::mColor>},
};

constinit const Form<SetupFileObjectEntry> SetupFileObjectEntry::kForm = {
    .fields{
        {"File", Into<&Self::mFile, FilePath>},
        {"Pos", Into<&Self::mPos>},
        {"Lvl", Into<&Self::mLvl>, "0"},
        {"Facing", Into<&Self::mFacing, Decimals<2>>},
    },
};

constinit const Form<SetupFileRoomEntry> SetupFileRoomEntry::kForm = {
    .fields{
        {"Room", Into<&Self::mRoom>},
        {"AvatarRain", Into<&Self::mAvatarRain>},
        {"RoofHeight", Into<&Self::mRoofHeight>},
        {"Cold", Into<&Self::mCold>},
        {"Hot", Into<&Self::mHot>},
    },
};
// Has no attributes of its own: its binary part consists of the whole of kForm, so a row added
// there changes this layout too.
constinit const Form<SetupFileRoomEntry> SetupFileRoomEntry::kState = {.binary{Within<kForm>}};

// The spelling of "force" differs from the other names in its small first letter and must stay as
// the files have it.
constinit const Form<SetupFileForceGeneratorEntry> SetupFileForceGeneratorEntry::kForm = {
    .fields{
        {"Pos", Into<&Self::mPos>},
        {"Normal", Into<&Self::mNormal>},
        {"Range", Into<&Self::mRange, Decimals<6>>},
        {"force", Into<&Self::mForce, Decimals<6>>},
    },
};

// The last seven rows depend on Explodes(), and so on mType: they concern types 4 and 9 only. The
// text "-1" equals the member's initial value.
constinit const Form<SetupFileMissionObjectEntry> SetupFileMissionObjectEntry::kForm = {
    .fields{
        {"Type", Into<&Self::mType>},
        {"ModelFile", Into<&Self::mModelFile, FileName>},
        {"Pos", Into<&Self::mPos>},
        {"Facing", Into<&Self::mFacing, Rotation<0>>},
        {"ManipulationTime", Into<&Self::mManipulationTime>},
        {"associatedObject", Into<&Self::mAssociatedObject>, "-1"},
        {"visualType", Into<&Self::mVisualType>, &Self::Explodes},
        {"explosionDelay", Into<&Self::mExplosionDelay>, &Self::Explodes},
        {"killRange", Into<&Self::mKillRange>, &Self::Explodes},
        {"maxRange", Into<&Self::mMaxRange>, &Self::Explodes},
        {"blastForce", Into<&Self::mBlastForce>, &Self::Explodes},
        {"baseDamageMin", Into<&Self::mBaseDamageMin>, &Self::Explodes},
        {"baseDamageMax", Into<&Self::mBaseDamageMax>, &Self::Explodes},
    },
};

// The six float rows use PointKept, so a force of 2 is written as "2." and not as "2". mColor has
// no row here.
constinit const Form<SetupFileSoftBodyObjectEntry> SetupFileSoftBodyObjectEntry::kForm = {
    .fields{
        {"UsingWind", Into<&Self::mUsingWind>},
        {"UsingEnvWind", Into<&Self::mUsingEnvWind>},
        {"MinForce", Into<&Self::mMinForce, PointKept>},
        {"MaxForce", Into<&Self::mMaxForce, PointKept>},
        {"MinDir", Into<&Self::mMinDir, PointKept>},
        {"MaxDir", Into<&Self::mMaxDir, PointKept>},
        {"ForcePeriod", Into<&Self::mForcePeriod, PointKept>},
        {"DirPeriod", Into<&Self::mDirPeriod, PointKept>},
    },
};

// Only the model goes through FileName; the texture and the inventory element are taken as plain
// text.
constinit const Form<SetupFileAdvertisementEntry> SetupFileAdvertisementEntry::kForm = {
    .fields{
        {"ModelFile", Into<&Self::mModelFile, FileName>},
        {"Pos", Into<&Self::mPos>},
        {"Facing", Into<&Self::mFacing, Rotation<0>>},
        {"InventoryElement", Into<&Self::mInventoryElement>},
        {"Texture", Into<&Self::mTexture>},
    },
};
