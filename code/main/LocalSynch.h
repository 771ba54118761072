#pragma once

#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

class BFGameMessage;

// Where there are no other machines to wait for, everybody is ready with the next update.
class LocalSynch : public BFRunnable, public BFSingleton<LocalSynch> {
public:
    const char* GetName() const override { return "Local synch"; }
    std::uint16_t GetClassID() const override { return 0; }

protected:
    int InitHandlers() override;

private:
    friend class BFSingleton<LocalSynch>;
    LocalSynch() = default;
    void HandleStart(const BFGameMessage& message);
};
