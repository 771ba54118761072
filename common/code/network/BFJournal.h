#pragma once

#include "common/code/core/BFRef.h"

#include <cstdint>

class BFNetMessage;

// A replay holds all that this machine sends, in the state manager's replay files. It is recorded and played
// by machines of its own, to which the game speaks as to any other.
class BFJournalRecorder {
public:
    explicit BFJournalRecorder(float time);
    ~BFJournalRecorder(); // closes the file
    BFJournalRecorder(const BFJournalRecorder&) = delete;
    BFJournalRecorder& operator=(const BFJournalRecorder&) = delete;
    void Add(const BFNetMessage& message);
};

class BFJournalPlayer {
public:
    explicit BFJournalPlayer(float time);
    ~BFJournalPlayer();
    BFJournalPlayer(const BFJournalPlayer&) = delete;
    BFJournalPlayer& operator=(const BFJournalPlayer&) = delete;
    bool Play(float time); // all that is due; false at the end

private:
    BFRef<BFNetMessage> ReadMessage();

    float mOffset; // from our time to that of the recording
    BFRef<BFNetMessage> mNext;
};
