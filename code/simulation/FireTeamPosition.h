#pragma once

#include "common/code/core/BFStreamable.h"

// A human's place in the chain of command.
class FireTeamPosition : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 220;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::int32_t mObjectID = -1;
    std::uint32_t mCompany = 0; // these four are streamed as one byte each
    std::uint32_t mPlatoon = 0;
    std::uint32_t mFireTeam = 0;
    std::uint32_t mMember = 0;
};
