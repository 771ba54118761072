#pragma once

#include "code/ai/behaviors/BehaviorList.h"
#include "common/code/core/BFStreamable.h"

class BehaviorStream;

// Properties that all behaviours of a class share.
struct BehaviorInfo {
    enum Answer : std::uint8_t {
        kFixesPace = 0x1,    // AllowsPaceChange is false
        kLeavesCrouch = 0x2, // KeepsCrouchMode is false
        kDivertible = 0x4,   // AllowsDiversion is true
        kRegroups = 0x8,     // AllowsRegroup is true
        kInCover = 0x10,     // IsInCover is true
        kKeepsPost = 0x20    // KeepsPost is true
    };

    int type = 0; // 0: a composite, which only runs its parts
    int classID = 108;
    int priority = 0;
    int answers = 0; // flags of Answer; the current part can add to them
};

// Result of one step: true ends the behaviour.
struct BehaviorOutcome {
    BehaviorOutcome(bool isDone = false);
    BehaviorOutcome(bool isDone, BFRef<Behavior> following);
    BehaviorOutcome(BehaviorOutcome&&) = default;
    BehaviorOutcome& operator=(BehaviorOutcome&&) = default;
    ~BehaviorOutcome();

    bool done;
    BFRef<Behavior> next; // runs from the next step on, ahead of the rest of the list
};

// One activity of an agent or a team. It may consist of parts, which its sub-list holds.
class Behavior : public BFStreamable {
public:
    enum Priority { kUsual = 0, kScripted = 2, kCover = 3, kRush = 4, kGuard = 5, kOutOfAction = 6 };

    virtual const BehaviorInfo& GetInfo() const;
    virtual BehaviorOutcome ProcessTeam(FireTeamAI& team);
    virtual BehaviorOutcome ProcessAgent(HumanAI& agent);
    virtual void Exchange(BehaviorStream&) {} // reads or writes the fields, in file order
    virtual void OnRemoved() {}               // called by its list; its step may still be running

    virtual bool AllowsPaceChange() const;
    virtual bool KeepsCrouchMode() const;
    virtual bool AllowsDiversion() const;
    virtual bool AllowsRegroup() const;
    virtual bool IsInCover() const;
    bool KeepsPost() const { return Has(BehaviorInfo::kKeepsPost); } // whatever the team does

    int GetType() const { return GetInfo().type; }
    int GetPriority() const; // a composite has that of its current part
    std::uint16_t GetClassID() const override { return std::uint16_t(GetInfo().classID); }

    // Links a team's behaviour to its delegate, which a member runs. GetDelegate is null once that has ended.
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
