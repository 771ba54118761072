/*
 * Keeps a player's progress, difficulty and accounts in an XML file. Load starts from an empty
 * profile and hands each section to its own parser; Save writes the same sections from the
 * members. An account holds its password in clear text and, if it was read in protected form, also
 * the text from the file, which Save then writes back. TakeChanges merges what changed between two
 * profiles into a third.
 */
#include "code/data/UserProfile.h"

#include "common/code/core/BFBytePair.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/records/DataRecord.h"
#include "common/code/core/records/XMLFile.h"
#include "platform/os/System.h"

namespace {

constexpr const char* kRootName = "UserProfile";
constexpr float kProtectedSince = 1.2f; // the version; passwords in older files are in clear text
constexpr std::size_t kLongestText = 32;

// SetMissionCompleted uses the level as an index into this table, so normal must stay before
// challenge.
constexpr FlagName kMissionFlagNames[] = {{"completedNormal", 0x01}, {"completedChallenge", 0x10}};

// Save protects passwords whatever version was loaded. A profile of version 1.0 is therefore
// written as 1.2; otherwise the next Load would take the protected text for a clear password.
struct WrittenVersion : ByType {
    static BFString Print(float version) { return PrintFloat(std::max(version, kProtectedSince)); }
};

constexpr Form<UserProfile> kGeneral = {
    .fields{
        {"VersionNumber", Into<&UserProfile::mVersionNumber, WrittenVersion>},
        {"difficultyLevel", Into<&UserProfile::mDifficultyLevel>},
        {"percentComplete", Into<&UserProfile::mPercentComplete>},
    },
};
constexpr Form<UserProfile> kAccounts = {.fields{{"current", Into<&UserProfile::mCurrentAccount>}}};

// Counts bytes, so a character of several bytes can be cut in two.
BFString Shorten(std::string_view text)
{
    return text.substr(0, kLongestText);
}

// Encodes each byte as three characters from '#' to '~', whose distances from '#' add up to the byte.
std::string EncodeBytes(std::string_view bytes)
{
    std::string text;
    for (const char byte : bytes) {
        int left = std::uint8_t(byte);
        for (int i = 0; i < 3; ++i) {
            // One character holds up to 91, and three hold 273, enough for any byte. A byte of 200
            // is split into 91, 91 and 18, which gives "~~5"; a zero gives "###".
            const int part = std::min(left, '~' - '#');
            text += char('#' + part);
            left -= part;
        }
    }
    return text;
}

std::string DecodeBytes(std::string_view text)
{
    std::string bytes;
    // One or two characters left at the end are ignored.
    for (; text.size() >= 3; text.remove_prefix(3)) {
        bytes += char(text[0] + text[1] + text[2] - 3 * '#');
    }
    return bytes;
}

void ReadPassword(const BFString& text, bool isClear, UserAccount& account)
{
    if (isClear) {
        account.mPassword = Shorten(text);
        return;
    }
    const std::string bytes = DecodeBytes(text);
    std::string password;
    if (bytes.find('\0') != std::string::npos) { // only compressed: protected passwords are printable
        password.resize(kLongestText);
        const std::span input(reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size());
        const std::span output(reinterpret_cast<std::uint8_t*>(password.data()), password.size());
        password.resize(BytePairExpand(input, output));
        password = password.c_str(); // up to the terminating zero
    } else {
        Unprotect(bytes, password);
        // Only this branch keeps the file's text, and WriteAccounts writes it back whatever
        // Unprotect made of it. A clear or compressed password leaves it empty and is protected at
        // the next Save.
        account.mStoredPassword = text;
    }
    account.mPassword = Shorten(password);
}

} // namespace

void UserProfile::Reset()
{
    *this = UserProfile();
}

// A failed load leaves an empty profile, not the previous one. General has to come before Accounts
// in the file, as its version number decides how passwords are read; Save writes them in this
// order.
bool UserProfile::Load(const BFString& path)
{
    Reset();
    BFXMLDocument document;
    const std::string error = ReadXMLFile(path, kRootName, document);
    if (!error.empty()) {
        BFErrorRecord("UserProfile::Load") << error << '\n';
        return false;
    }
    for (const BFXMLTag& child : document.GetRoot()->Children()) {
        if (child.GetName() == "General") {
            kGeneral.ParseXML(*this, child);
            mDifficultyLevel = std::clamp<std::uint8_t>(mDifficultyLevel, kNormal, kChallenge);
        } else if (child.GetName() == "MissionData") {
            ParseMissions(child);
        } else if (child.GetName() == "Accounts") {
            ParseAccounts(child);
        } else {
            BFErrorRecord("UserProfile::Load")
                << "Invalid XML tag: '" << child.GetName() << "', file '" << path << "'\n";
        }
    }
    return true;
}

// A password that can't be protected is written as an empty text. The file is still saved, but the
// result is false.
bool UserProfile::Save(const BFString& path) const
{
    BFXMLWriter document(kRootName);
    BFXMLTag& root = *document.GetRoot();
    kGeneral.WriteXML(*this, root.AddChild(BFXMLTag::Create("General")));
    WriteMissions(root.AddChild(BFXMLTag::Create("MissionData")));
    const bool isComplete = WriteAccounts(root.AddChild(BFXMLTag::Create("Accounts")));
    const std::string error = WriteXMLFile(path, document);
    if (!error.empty()) {
        BFErrorRecord("UserProfile::Save") << error << '\n';
    }
    return isComplete && error.empty();
}

// Only differences between before and now are applied, so other values of this profile survive.
// For flags, these are the newly set bits: with 0x01 before and 0x11 now, just 0x10 is added.
// Progress never goes down.
void UserProfile::TakeChanges(const UserProfile& before, const UserProfile& now)
{
    if (now.mDifficultyLevel != before.mDifficultyLevel) {
        mDifficultyLevel = now.mDifficultyLevel;
    }
    mPercentComplete = std::max(mPercentComplete, now.mPercentComplete);
    for (std::size_t i = 0; i < kMissionCount; ++i) {
        mMissionFlags[i] = std::uint8_t(mMissionFlags[i] | (now.mMissionFlags[i] & ~before.mMissionFlags[i]));
    }
    for (std::size_t i = 0; i < kAccountCount; ++i) {
        const UserAccount &old = before.mAccounts[i], &changed = now.mAccounts[i];
        if (changed == old) {
            continue;
        }
        // Accounts are matched by name: a slot that was free here may hold another account in the file.
        int place = FindAccount(old.mName.IsEmpty() ? changed.mName : old.mName);
        // An account that isn't found goes to a free slot; if there is none, its change is
        // dropped.
        place = place < 0 ? FindFreeAccount() : place;
        if (place >= 0) {
            mAccounts[std::size_t(place)] = changed;
        }
    }
    BFString current, last;
    now.GetCurrentAccountName(current);
    before.GetCurrentAccountName(last);
    // Looks up the selected account by name, after the merge above, because its slot may have
    // another number in this profile.
    if (const int place = FindAccount(current); current != last && place >= 0) {
        mCurrentAccount = std::uint8_t(place);
    }
}

void UserProfile::ParseMissions(const BFXMLTag& tag)
{
    auto next = mMissionFlags.begin(); // missions count by order, not by number
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() != "Mission" || next == mMissionFlags.end()) {
            continue;
        }
        for (const auto& [name, bit] : kMissionFlagNames) {
            BFString text;
            // Only the low byte of the number counts: 2 sets the flag, 256 doesn't.
            if (child.GetAttribute(name, text) && std::uint8_t(ParseInt(text)) != 0) {
                *next = std::uint8_t(*next | bit);
            }
        }
        ++next;
    }
}

void UserProfile::ParseAccounts(const BFXMLTag& tag)
{
    kAccounts.ParseXML(*this, tag);
    mCurrentAccount = mCurrentAccount < kAccountCount ? mCurrentAccount : std::uint8_t(0);
    // Accounts without a name take up a slot too. The index in mCurrentAccount depends on that,
    // which is why WriteAccounts writes every slot, even empty ones.
    auto next = mAccounts.begin();
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Account" && next != mAccounts.end()) {
            BFString name, password;
            child.GetAttribute("name", name);
            child.GetAttribute("password", password);
            next->mName = Shorten(name);
            ReadPassword(password, mVersionNumber < kProtectedSince, *next);
            ++next;
        }
    }
}

void UserProfile::WriteMissions(BFXMLTag& tag) const
{
    int number = 0;
    // Writes missions without flags as well, since ParseMissions goes by their order and ignores
    // the number.
    for (const std::uint8_t flags : mMissionFlags) {
        BFXMLTag& mission = tag.AddChild(BFXMLTag::Create("Mission"));
        mission.AddAttributeInt("number", ++number);
        Flags<kMissionFlagNames>::WriteXML(mission, flags);
    }
}

bool UserProfile::WriteAccounts(BFXMLTag& tag) const
{
    bool isComplete = true;
    kAccounts.WriteXML(*this, tag);
    for (const UserAccount& account : mAccounts) {
        // The text from the file takes precedence; Protect is called only for passwords without
        // one.
        BFString password = account.mStoredPassword;
        if (password.IsEmpty() && !account.mPassword.IsEmpty()) {
            password = EncodeBytes(Protect(account.mPassword));
            if (password.IsEmpty()) {
                BFErrorRecord("UserProfile::Save")
                    << "Could not protect the password of account " << account.mName << '\n';
                isComplete = false;
            }
        }
        BFXMLTag& child = tag.AddChild(BFXMLTag::Create("Account"));
        child.AddAttribute("name", account.mName);
        child.AddAttribute("password", password);
    }
    return isComplete;
}

void UserProfile::SetFileName(std::string_view name)
{
    mFileName = Shorten(name);
}

// Either level is enough.
bool UserProfile::IsMissionCompleted(std::uint32_t mission) const
{
    return mission < kMissionCount && mMissionFlags[mission] != 0;
}

// Adds a flag and keeps the other, so a mission can be completed on both levels. Other levels and
// missions out of range are ignored.
void UserProfile::SetMissionCompleted(std::uint32_t mission, int level)
{
    if (mission < kMissionCount && (level == kNormal || level == kChallenge)) {
        const std::uint32_t flag = kMissionFlagNames[level - kNormal].bit;
        mMissionFlags[mission] = std::uint8_t(mMissionFlags[mission] | flag);
    }
}

void UserProfile::GetCurrentAccountName(BFString& name) const
{
    name = mCurrentAccount < kAccountCount ? mAccounts[mCurrentAccount].mName : BFString();
}

void UserProfile::SetAccountName(std::uint32_t account, std::string_view name)
{
    if (account < kAccountCount) {
        mAccounts[account].mName = Shorten(name);
    }
}

void UserProfile::SetAccountPassword(std::uint32_t account, std::string_view password)
{
    if (account < kAccountCount) {
        mAccounts[account].mPassword = Shorten(password);
        // Without this, Save would write the old password again.
        mAccounts[account].mStoredPassword.Clear();
    }
}

int UserProfile::FindAccount(const BFString& name) const
{
    // Finds the first match; an empty name finds the first slot without a name.
    const auto found = std::ranges::find(mAccounts, name, &UserAccount::mName);
    return found != mAccounts.end() ? int(found - mAccounts.begin()) : -1;
}
