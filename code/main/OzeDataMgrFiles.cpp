// Loads the single files, and saves the user profile.
#include "code/main/OzeDataMgr.h"

#include "code/data/AttachmentTableFile.h"
#include "code/data/CampaignFile.h"
#include "code/data/CollisionSoundDBFile.h"
#include "code/data/CombatModelFile.h"
#include "code/data/UserProfile.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/UIMissionData.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFPaths.h"
#include "common/code/core/records/SharedFile.h"
#include "common/code/framework/BFEnvironmentFile.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "platform/os/Files.h"

#include <filesystem>

namespace {

constexpr const char* kProfileFile = "brimwall.pro";

enum class WhenMissing { Silent, Told };

// Of several files with that name, a damaged one is skipped: a mod must not keep the game from starting.
bool LoadByName(BFDataFile& file, const BFString& name, const char* method, const char* failure,
                WhenMissing whenMissing = WhenMissing::Silent)
{
    file.ResetToDefaults();
    bool isFound = false;
    for (const auto& root : BFFileSystem::Get().GetRoots()) {
        const BFString path =
            root->IsEnabled() ? root->FindFile(MakeFilePath(name.GetFileName()), "") : BFString();
        if (!path.IsEmpty() && file.Load(path)) {
            file.SetPath(name);
            return true;
        }
        isFound |= !path.IsEmpty();
    }
    if (isFound || whenMissing == WhenMissing::Told) {
        BFErrorRecord(method) << failure << name << '\n';
    }
    return false;
}

} // namespace

bool OzeDataMgr::LoadCampaignFile(const BFString& name)
{
    return LoadByName(*mCampaign, name, "OzeDataMgr::LoadCampaignFile", "Could not load campaign file ");
}

bool OzeDataMgr::LoadCombatModel(const BFString& name)
{
    return LoadByName(*mCombatModel, name, "OzeDataMgr::LoadCombatModel",
                      "Could not load combat model file ");
}

bool OzeDataMgr::LoadCollisionSoundDBFile(const BFString& name)
{
    return LoadByName(*mCollisionSounds, name, "OzeDataMgr::LoadCollisionSoundDBFile",
                      "Could not load the collision sound DB file ");
}

bool OzeDataMgr::LoadAttachmentTableFile(const BFString& name)
{
    return LoadByName(*mAttachmentTable, name, "OzeDataMgr::LoadAttachmentTableFile",
                      "Could not load attachment table file ");
}

bool OzeDataMgr::LoadEnvironmentFile(const BFString& name)
{
    return LoadByName(*mEnvironment, name, "OzeDataMgr::LoadEnvironmentFile",
                      "Could not load EnvironmentFile: ", WhenMissing::Told);
}

const BFEnvironmentFile& OzeDataMgr::GetEnvironmentFile(const BFString& name)
{
    if (mEnvironment->GetPath() != name) {
        LoadEnvironmentFile(name);
    }
    return *mEnvironment;
}

bool OzeDataMgr::FindAttachment(const BFString& name, BFString& modelFile) const
{
    std::uint32_t index = 0;
    if (!mAttachmentTable->FindEntry(name, index)) {
        return false;
    }
    modelFile = mAttachmentTable->mEntries[index].mFile;
    return true;
}

bool OzeDataMgr::LoadUserProfile()
{
    UserProfile& profile = *mUserProfile;
    BFString path;
    const bool isThere = BFFileSystem::Get().FindFile(kProfileFile, path);
    const bool isGood = !isThere || profile.Load(path);
    if (!isGood) {
        BFErrorRecord("OzeDataMgr::LoadUserProfile")
            << "Could not load user profile " << kProfileFile << '\n';
    }
    if (isThere && isGood) {
        mProfileFile->SetKnown(profile);
    } else {
        SaveUserProfile();
    }
    profile.SetFileName(kProfileFile); // loading has reset it
    profile.mLoaded = true;
    OzeRulesMgr::Get()->mDifficultyLevel = profile.mDifficultyLevel;
    return isGood;
}

bool OzeDataMgr::SaveUserProfile() const
{
    const BFPaths& paths = *BFGameStateMgr::Get()->GetPaths();
    const BFString folder = paths.mRoot + paths.mSaveFolder;
    std::error_code error; // reported by the save
    std::filesystem::create_directories(FindRealPath(folder.GetText()), error);
    return mProfileFile->Save(folder + kProfileFile, *mUserProfile);
}
