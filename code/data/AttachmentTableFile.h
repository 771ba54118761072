#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/core/records/DataRecord.h"

// Maps names to the models that people wear on their attachment points. All text is in lower case.
class AttachmentTableFile final : public BFDataFile, public BFPooledObject<AttachmentTableFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "AttachmentTableFile", 1, 24};
    static constexpr std::uint16_t kClassID = 187;

    struct Entry : DataRecord<Entry> {
        static const Form<Entry> kForm;

        BFString mName, mFile;
    };

    AttachmentTableFile() : BFDataFile(1) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override;
    bool FindEntry(std::string_view name, std::uint32_t& index) const; // case-sensitive

    BFArray<Entry> mEntries{20};

protected:
    const char* GetClassName() const override { return "AttachmentTableFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;
    std::string WordError(const std::string& error) const override;
};
