#pragma once

#include <cstdint>
#include <limits>
#include <map>

class BFBinaryExchange;
class SimHuman;
class SpeechMgr;

// The commander tells the player by radio how he and his squad are.
class SquadReports {
public:
    void Update(SpeechMgr& speech);
    void Exchange(BFBinaryExchange& stream); // what he need not tell again after a load

private:
    struct Told {
        bool isCritical = false, isOut = false;
    };
    struct Reminder { // of something that lasts
        bool IsDue(float now) const { return now > next; }
        float next = 0;
    };
    bool ReportMember(SpeechMgr& speech, const SimHuman& human); // one in a frame
    void ReportPlayer(SpeechMgr& speech, const SimHuman& player);
    void ReportHarm(SpeechMgr& speech, const SimHuman& player);

    std::map<std::int32_t, Told> mTold; // by their ids
    Reminder mExposed, mInfected, mWounded;
    int mLastHealth = std::numeric_limits<int>::max(); // of his worst wound
};
