#pragma once

#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

class BFNetStream;

// The players at a machine, as it introduces them to the host when joining.
class BFNamedRecord : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 214;

    bool mHasSecondPlayer = false;
    BFString mName = "<NO NAME>";
    std::int32_t mID = -1;
    BFString mText;

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    bool Read(BFNetStream& stream);
    bool Write(BFNetStream& stream) const;
};
