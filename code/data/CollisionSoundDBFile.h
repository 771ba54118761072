#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/BFShortArray.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/core/records/DataRecord.h"

struct CollisionSoundObject : DataRecord<CollisionSoundObject> { // one side of a collision
    static const Form<CollisionSoundObject> kForm;

    std::uint8_t mClassCount = 0;
    std::uint8_t mClasses = 0; // bits: 2 light, 4 medium, 8 heavy, 16 immovable
    BFArray<std::uint8_t> mSurfaces{16};
};

struct CollisionSoundEntry : DataRecord<CollisionSoundEntry> {
    static const Form<CollisionSoundEntry> kForm;
    bool IsComplete() const; // incomplete entries match no collision and aren't saved

    std::int32_t mCollisionSoundID = -1;
    std::uint8_t mTypeCount = 0;
    std::uint8_t mTypes = 0; // kinds of collision, one bit each
    CollisionSoundObject mObjectA, mObjectB;
    float mScore = 0; // unused
};

// Maps collisions of two objects to sounds. The most specific matching entry wins.
class CollisionSoundDBFile final : public BFDataFile, public BFPooledObject<CollisionSoundDBFile> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "CollisionSoundDBFile", 4, 8};
    static constexpr std::uint16_t kClassID = 189;

    CollisionSoundDBFile() : BFDataFile(666) {}
    std::uint16_t GetClassID() const override { return kClassID; }
    void ResetToDefaults() override { ResetAllButPath(*this); }

    BFShortArray<CollisionSoundEntry> mEntries;

protected:
    const char* GetClassName() const override { return "CollisionSoundDBFile"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
    void ReadFields(std::istream& in) override;
    void WriteFields(std::ostream& out) const override;

private:
    BFShortArray<CollisionSoundEntry> GetCompleteEntries() const;
};
