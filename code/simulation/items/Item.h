#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/scene/nodes/BFModelNode.h"

class SimHuman;

// Something that a person carries and uses. Its data file says what kind it is.
class Item : public BFStreamable {
public:
    virtual void SetData(const BFRef<BFDataFile>& file) { mFile = file; }
    BFDataFile* GetData() const { return mFile.Get(); }
    virtual const char* GetDisplayName() const = 0;
    virtual int GetUsesLeft() const { return 1; }

    virtual bool CanUse(const SimHuman&) const { return true; }
    // Its use is started, continued in each frame, then stopped or aborted.
    virtual void StartUse(SimHuman&) { mIsInUse = true; }
    virtual void ContinueUse(SimHuman&) {}
    virtual void StopUse(SimHuman&) { mIsInUse = false; }
    virtual void AbortUse(SimHuman&) { mIsInUse = false; }
    bool IsInUse() const { return mIsInUse; }
    virtual void Refill(const SimHuman& owner) = 0;
    virtual void Reset() = 0; // restores the initial state

    const BFRef<BFModelNode>& GetModel() const { return mModel; } // null without one

    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

protected:
    static BFRef<BFModelNode> LoadModel(const BFString& name); // null without one

    BFRef<BFDataFile> mFile;
    BFRef<BFModelNode> mModel;
    bool mIsInUse = false;
};
