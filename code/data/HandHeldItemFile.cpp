#include "code/data/HandHeldItemFile.h"

namespace {

constexpr Form<HandHeldItemFile> kGeneral = {
    .fields{
        {"name", Into<&HandHeldItemFile::mName>},
        {"class", Into<&HandHeldItemFile::mItemClass>},
        {"modelFile", Into<&HandHeldItemFile::mModelFile, FilePath>},
        {"fpModelFile", Into<&HandHeldItemFile::mFPModelFile, FilePath>},
        {"fpMotionSet", Into<&HandHeldItemFile::mFPMotionSet, FilePath>},
        {"simModelSet", Into<&HandHeldItemFile::mSimModelSet, FilePath>},
        {"exclusive", Into<&HandHeldItemFile::mExclusive>},
        {"count", Into<&HandHeldItemFile::mCount>},
        {"usableBy", Into<&HandHeldItemFile::mUsableBy>},
    },
    .elements{
        {"UsableByMPClasses", Into<&HandHeldItemFile::mClasses, Flags<kClassNames>>},
        {"UsableInGameModes", Into<&HandHeldItemFile::mGameModes, Flags<kGameModeNames>>},
    },
    .unknown{.method = "HandHeldItemFile::ParseXMLGeneral",
             .element = "HandHeldItemFile::ParseXMLGeneral() - Unsupported tag: "},
};

constexpr Form<HandHeldItemFile> kMine = {
    .fields{
        {"armingTime", Into<&HandHeldItemFile::mArmingTime>},
        {"triggerForce", Into<&HandHeldItemFile::mTriggerForce>},
        {"triggerRadius", Into<&HandHeldItemFile::mTriggerRadius>},
        {"detonationDelay", Into<&HandHeldItemFile::mDetonationDelay>},
    },
};

constexpr Form<HandHeldItemFile> kFile = {
    .elements{
        {"VersionNumber", Into<&HandHeldItemFile::mVersion>},
        {"GeneralSettings", Within<kGeneral>},
        {"ProximityMineSettings", Within<kMine>, &HandHeldItemFile::IsMine},
        {"ExplosionData", Into<&HandHeldItemFile::mExplosion>},
        {"UIData", Into<&HandHeldItemFile::mUI>},
    },
    .binary{
        Into<&HandHeldItemFile::mName>,
        Into<&HandHeldItemFile::mModelFile>,
        Into<&HandHeldItemFile::mFPModelFile>,
        Into<&HandHeldItemFile::mFPMotionSet>,
        Into<&HandHeldItemFile::mSimModelSet>,
        Into<&HandHeldItemFile::mExclusive>,
        Into<&HandHeldItemFile::mCount>,
        Into<&HandHeldItemFile::mItemClass>,
        Into<&HandHeldItemFile::mUsableBy>,
        Into<&HandHeldItemFile::mClasses>,
        Into<&HandHeldItemFile::mGameModes>,
        Into<&HandHeldItemFile::mExplosion>,
        Into<&HandHeldItemFile::mUI>,
    },
    .unknown{.method = "HandHeldItemFile::Load", .element = "Invalid XML tag: "},
};

} // namespace

void HandHeldItemFile::ParseXML(const BFXMLTag& root)
{
    kFile.ParseXML(*this, root);
}

void HandHeldItemFile::WriteXML(BFXMLTag& root) const
{
    kFile.WriteXML(*this, root);
}

void HandHeldItemFile::ReadFields(std::istream& in)
{
    kFile.ReadBin(*this, in);
    if (IsMine()) {
        kMine.ReadBin(*this, in);
    }
}

void HandHeldItemFile::WriteFields(std::ostream& out) const
{
    kFile.WriteBin(*this, out);
    if (IsMine()) {
        kMine.WriteBin(*this, out);
    }
}
