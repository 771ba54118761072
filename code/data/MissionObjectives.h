#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/records/DataRecord.h"

// An object that the mission's script refers to by number.
struct MissionDependency : DataRecord<MissionDependency> {
    static const Form<MissionDependency> kForm;
    friend bool operator==(const MissionDependency& a, const MissionDependency& b)
    {
        return a.mTag == b.mTag && a.mScriptId == b.mScriptId;
    }

    BFString mTag; // its name in the world
    std::uint32_t mScriptId = 0;
};

struct MissionObjective : DataRecord<MissionObjective> {
    static const Form<MissionObjective> kForm;

    std::int32_t mScriptId = -1;
    std::int32_t mStringId = -1; // -1: use mText
    bool mAddPregame = false, mOptional = false, mSecondary = false, mTransition = false;
    BFString mText; // in capitals
    BFString mName;
};

// The parts of a mission file that the mission's script needs.
class MissionObjectives {
public:
    static constexpr std::size_t kKindCount = 7;

    bool ReadXMLTag(const BFXMLTag& tag); // false for other elements
    void WriteXML(BFXMLTag& parent) const;
    void ReadBin(std::istream& in); // the objectives only
    void WriteBin(std::ostream& out) const;
    void Reset() { *this = {}; }

    static bool IsDependencyKind(std::string_view kind); // "Actor", "Team" ...
    void AddDependency(std::string_view kind, const BFString& tag, std::uint32_t scriptId);
    std::uint32_t GetDependencyCount(std::string_view kind) const;
    const MissionDependency* GetDependency(std::string_view kind, std::uint32_t index) const; // null: none

    const MissionObjective* Find(std::int32_t scriptId) const; // null when there is none

    BFArray<MissionObjective> mObjectives;
    std::int32_t mTable = -1;
    BFString mScriptCompiled; // each byte as two letters from A to P, low half first

private:
    std::array<BFArray<MissionDependency>, kKindCount> mDependencies;
};
