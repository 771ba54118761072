#pragma once

#include "common/code/sound/SndEmitter.h"
#include "common/code/sound/SndStream.h"

// Plays a stream at a position in the world.
class StreamSndEmitter final : public SndEmitter {
public:
    void SetStream(const BFString& name); // ignores unknown names

    void Reset() override;
    void Update() override;
    void ReturnToPool() override;
    void UpdateVolume() override;

protected:
    void StartChannel() override;
    void StopChannel() override;
    bool IsChannelPlaying() const override;

private:
    BFString mName;
    SndStreamRef mStream;
};
