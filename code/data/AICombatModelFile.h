#pragma once

#include "code/simulation/AccuracyData.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"

// How well an AI team aims, depending on difficulty, situation and the target's movement.
class AICombatModelFile final : public BFDataFile, public BFPooledObject<AICombatModelFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "AICombatModelFile", 4, 8};
    static constexpr std::uint16_t kClassID = 197;

    AICombatModelFile() : BFDataFile(1) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { mAccuracy = {}; }
    bool Load(const BFString& path) override;

    AITeamAccuracyData mAccuracy;

protected:
    const char* GetClassName() const override { return "AICombatModelFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override { mAccuracy.ReadBin(in); }
    void WriteFields(std::ostream& out) const override { mAccuracy.WriteBin(out); }

private:
    BFString mLoadPath; // named in errors about unknown elements
};
