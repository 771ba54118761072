#pragma once

#include "common/code/network/BFNetMessage.h"

// The network format of a frequent game message: its values without their types, as compact as possible.
// Positions need the same map on both machines.
struct CompactForm {
    std::uint16_t classID, type, message;
    const char* values; // one letter each; see CompactMessage.cpp
    bool needsNoMap = false;
};

class CompactMessage final : public BFNetMessage {
public:
    explicit CompactMessage(const CompactForm& form) : BFNetMessage(form.type), mForm(form) {}
    CompactMessage(const CompactForm& form, int sourceSlot, const BFAddress* sender, BFNetStream& stream);

    static void RegisterClasses();               // needed to send them
    static void RegisterCreators(BFNetSet& set); // needed to receive them

    bool Write(BFNetStream& stream) const override;
    BFRef<BFTransportMessage> Clone() const override;
    std::uint16_t GetClassID() const override { return mForm.classID; }
    void ReadBin(std::istream& in) override; // used by replays, which also need the message's time
    void WriteBin(std::ostream& out) const override;

private:
    void ReadValues(std::istream& in);
    void WriteValues(std::ostream& out) const;

    const CompactForm& mForm;
};
