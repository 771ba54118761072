#include "code/data/ProjectileFile.h"

namespace {

constexpr Form<ProjectileFile> kGeneral = {
    .fields{
        {"name", Into<&ProjectileFile::mName>},
        {"class", Into<&ProjectileFile::mProjectileClass>},
        {"modelFile", Into<&ProjectileFile::mModelFile, FilePath>},
        {"fpModelFile", Into<&ProjectileFile::mFPModelFile, FilePath>},
        {"fpMotionSet", Into<&ProjectileFile::mFPMotionSet, FilePath>},
        {"detonationDelay", Into<&ProjectileFile::mDetonationDelay, Decimals<6>>},
        {"detonateOnImpact", Into<&ProjectileFile::mDetonateOnImpact>},
        {"velocity", Into<&ProjectileFile::mVelocity, Decimals<6>>},
        {"count", Into<&ProjectileFile::mCount>},
        {"isAmmoOnly", Into<&ProjectileFile::mIsAmmoOnly>},
        {"usableBy", Into<&ProjectileFile::mUsableBy>},
    },
    .elements{
        {"UsableByMPClasses", Into<&ProjectileFile::mClasses, Flags<kClassNames>>},
        {"UsableInGameModes", Into<&ProjectileFile::mGameModes, Flags<kGameModeNames>>},
    },
    .unknown{.method = "ProjectileFile::ParseXMLGeneral", .element = "Unsupported tag: "},
};

constexpr Form<ProjectileFile> kFile = {
    .elements{
        {"VersionNumber", Into<&ProjectileFile::mVersion>},
        {"GeneralSettings", Within<kGeneral>},
        {"ExplosionData", Into<&ProjectileFile::mExplosion>},
        {"UIData", Into<&ProjectileFile::mUI>},
        {"VirusBombData", Into<&ProjectileFile::mVirusBomb>},
    },
    .binary{
        Into<&ProjectileFile::mName>,
        Into<&ProjectileFile::mModelFile>,
        Into<&ProjectileFile::mFPModelFile>,
        Into<&ProjectileFile::mFPMotionSet>,
        Into<&ProjectileFile::mDetonationDelay>,
        Into<&ProjectileFile::mDetonateOnImpact>,
        Into<&ProjectileFile::mVelocity>,
        Into<&ProjectileFile::mCount>,
        Into<&ProjectileFile::mReserved>,
        Into<&ProjectileFile::mIsAmmoOnly>,
        Into<&ProjectileFile::mProjectileClass>,
        Into<&ProjectileFile::mClasses>,
        Into<&ProjectileFile::mGameModes>,
        Into<&ProjectileFile::mUsableBy>,
        Into<&ProjectileFile::mExplosion>,
        Into<&ProjectileFile::mUI>,
        Into<&ProjectileFile::mVirusBomb>,
    },
    .unknown{.method = "ProjectileFile::Load", .element = "Invalid XML tag: "},
};

} // namespace

void ProjectileFile::ParseXML(const BFXMLTag& root)
{
    kFile.ParseXML(*this, root);
}

void ProjectileFile::WriteXML(BFXMLTag& root) const
{
    kFile.WriteXML(*this, root);
}

void ProjectileFile::ReadFields(std::istream& in)
{
    kFile.ReadBin(*this, in);
}

void ProjectileFile::WriteFields(std::ostream& out) const
{
    kFile.WriteBin(*this, out);
}
