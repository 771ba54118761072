#pragma once

#include <cstdint>
#include <limits>
#include <map>

class BFBinaryExchange;
class SimHuman;
class SpeechMgr;

// The commander's radio reports on the health of the player and the squad.
class SquadReports {
public:
    void Update(SpeechMgr& speech);
    void Exchange(BFBinaryExchange& stream); // so that reports aren't repeated after a load

private:
    struct Told {
        bool isCritical = false, isOut = false;
    };
    struct Reminder { // limits how often a lasting condition is reported
        bool IsDue(float now) const { return now > next; }
        float next = 0;
    };
    bool ReportMember(SpeechMgr& speech, const SimHuman& human); // true if there was news
    void ReportPlayer(SpeechMgr& speech, const SimHuman& player);
    void ReportHarm(SpeechMgr& speech, const SimHuman& player);

    std::map<std::int32_t, Told> mTold; // keyed by object id
    Reminder mExposed, mInfected, mWounded;
    int mLastHealth = std::numeric_limits<int>::max(); // lowest health of any body part at the last check
};
