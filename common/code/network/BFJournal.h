#pragma once

#include "common/code/core/BFRef.h"

#include <cstdint>

class BFNetMessage;

// A replay is a recording of the game messages that this machine sends, in the state manager's journal files.
// The recorder and the player count as machines of their own, which the game addresses like any other.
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
    bool Play(float time); // handles all messages that are due; false at the end

private:
    BFRef<BFNetMessage> ReadMessage();

    float mOffset; // recorded time minus current time
    BFRef<BFNetMessage> mNext;
};
