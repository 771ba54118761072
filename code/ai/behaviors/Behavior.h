#pragma once

#include "code/ai/behaviors/BehaviorList.h"
#include "common/code/core/BFStreamable.h"

class BehaviorStream;

// What never changes about a class of behaviours.
struct BehaviorInfo {
    enum Answer : std::uint8_t {
        kFixesPace = 0x1,    // no to AllowsPaceChange
        kLeavesCrouch = 0x2, // no to KeepsCrouchMode
        kDivertible = 0x4,   // yes to AllowsDiversion
        kRegroups = 0x8,     // yes to AllowsRegroup
        kInCover = 0x10,     // yes to IsInCover
        kKeepsPost = 0x20    // yes to KeepsPost
    };

    int type = 0; // 0: a composite, which only has parts
    int classID = 108;
    int priority = 0;
    int answers = 0; // what stays open is asked of the current part
};

// What a step of a behaviour answers: true ends it.
struct BehaviorOutcome {
    BehaviorOutcome(bool isDone = false);
    BehaviorOutcome(bool isDone, BFRef<Behavior> following);
    BehaviorOutcome(BehaviorOutcome&&) = default;
    BehaviorOutcome& operator=(BehaviorOutcome&&) = default;
    ~BehaviorOutcome();

    bool done;
    BFRef<Behavior> next; // runs from the next step on, before whatever is left
};

// One thing that people do, alone or as a team. It may be made of parts, which its sub-list holds.
class Behavior : public BFStreamable {
public:
    enum Priority { kUsual = 0, kScripted = 2, kCover = 3, kRush = 4, kGuard = 5, kOutOfAction = 6 };

    virtual const BehaviorInfo& GetInfo() const;
    virtual BehaviorOutcome ProcessTeam(FireTeamAI& team);
    virtual BehaviorOutcome ProcessAgent(HumanAI& agent);
    virtual void Exchange(BehaviorStream&) {} // its fields, in the order of its record
    virtual void OnRemoved() {}               // from its list; it may still be running

    virtual bool AllowsPaceChange() const;
    virtual bool KeepsCrouchMode() const;
    virtual bool AllowsDiversion() const;
    virtual bool AllowsRegroup() const;
    virtual bool IsInCover() const;
    bool KeepsPost() const { return Has(BehaviorInfo::kKeepsPost); } // whatever his team does

    int GetType() const { return GetInfo().type; }
    int GetPriority() const; // a composite has that of its current part
    std::uint16_t GetClassID() const override { return std::uint16_t(GetInfo().classID); }

    // What a team lets one of its members do. Whoever waits for its end sees that it has no delegate any
    // more.
    void HandOver(Behavior& delegate);
    void Unlink();
    Behavior* GetIssuer() const { return mIssuer; }
    Behavior* GetDelegate() const { return mDelegate; }

    BehaviorList mSubList;
    int mPriority = kUsual;

private:
    bool Has(BehaviorInfo::Answer answer) const { return (GetInfo().answers & answer) != 0; }

    Behavior *mIssuer = nullptr, *mDelegate = nullptr;
};

// Base of a class of behaviours: class WaitBehavior : public BehaviorOf<BehaviorInfo{.type = 16, ...}>.
template <BehaviorInfo kInfo> class BehaviorOf : public Behavior {
public:
    static constexpr int kType = kInfo.type;
    static constexpr std::uint16_t kClassID = kInfo.classID;

    BehaviorOf() { mPriority = kInfo.priority; }
    const BehaviorInfo& GetInfo() const override { return kRow; }

private:
    static constexpr BehaviorInfo kRow = kInfo;
};

template <class T, class... Arguments> BFRef<T> MakeBehavior(Arguments&&... arguments)
{
    return BFRef<T>::Take(new T(std::forward<Arguments>(arguments)...));
}
