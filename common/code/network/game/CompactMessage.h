#pragma once

#include "common/code/network/BFNetMessage.h"

// The form in which a frequent game message travels: its values without their types, each as short as it can
// be. Places need the same map on both machines.
struct CompactForm {
    std::uint16_t classID, type, message;
    const char* values; // a letter each, as in CompactMessage.cpp
    bool needsNoMap = false;
};

class CompactMessage final : public BFNetMessage {
public:
    explicit CompactMessage(const CompactForm& form) : BFNetMessage(form.type), mForm(form) {}
    CompactMessage(const CompactForm& form, int sourceSlot, const BFAddress* sender, BFNetStream& stream);

    static void RegisterClasses();               // to send them
    static void RegisterCreators(BFNetSet& set); // to receive them

    bool Write(BFNetStream& stream) const override;
    BFRef<BFTransportMessage> Clone() const override;
    std::uint16_t GetClassID() const override { return mForm.classID; }
    void ReadBin(std::istream& in) override; // from a replay, which needs the message's time, too
    void WriteBin(std::ostream& out) const override;

private:
    void ReadValues(std::istream& in);
    void WriteValues(std::ostream& out) const;

    const CompactForm& mForm;
};
