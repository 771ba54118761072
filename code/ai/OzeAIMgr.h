#pragma once

#include "code/ai/CompanyAI.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

class BFGameMessage;
class BehaviorStream;
class OzeSimController;
class SimHuman;

// Owns the chain of command: companies, platoons, fire teams and their agents. It is empty except on the
// authority's machine. Lookups return null if there is no match.
class OzeAIMgr : public BFRunnable, public BFSingleton<OzeAIMgr> {
public:
    enum Order : std::uint8_t {
        kNoOrder,
        kDoorOrder,
        kBreachOrder,
        kGrenadeOrder,
        kEnterOrder,
        kMoveOrder,
        kEntryOrder, // sends one teammate to an entry point
        kSuppressOrder,
        kObjectOrder = 11 // sends one teammate to an object
    };

    ~OzeAIMgr() override;

    // These return null unless the last index is the next free one.
    CompanyAI* AddCompany(std::uint32_t company, const BFString& name);
    PlatoonAI* AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name);
    FireTeamAI* AddFireTeam(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                            const BFString& name);
    HumanAI* AddHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                        std::uint32_t member, const BFString& name, std::int32_t human);
    void SetHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team, std::uint32_t member,
                    HumanAI& agent);
    void RemoveHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                       std::uint32_t member);
    void BroadcastHumanAIToCompanies(HumanAI& agent); // ends any escort of the agent

    CompanyAI* GetCompany(std::uint32_t company) const;
    PlatoonAI* GetPlatoon(std::uint32_t company, std::uint32_t platoon) const;
    FireTeamAI* GetFireTeamAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team) const;
    HumanAI* GetHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                        std::uint32_t member) const;
    HumanAI* GetHumanAIForSimHuman(const SimHuman* human) const;
    HumanAI* FindAgent(std::int32_t human) const; // `human` is the object id of the agent's human

    template <class Visit> void VisitTeams(const Visit& visit) const // calls visit(FireTeamAI&)
    {
        for (const BFRef<CompanyAI>& company : mCompanies) {
            for (const BFRef<PlatoonAI>& platoon : company->mPlatoons) {
                for (const BFRef<FireTeamAI>& team : platoon->mFireTeams) {
                    visit(*team);
                }
            }
        }
    }

    // The local player's squad.
    FireTeamAI* GetLocalFireTeam() const; // null if the player has no human
    HumanAI* FindLocalSquadMember(std::int32_t kind) const;
    bool HasLocalSquadMember(std::int32_t kind) const;
    void CancelLocalTeamOrders();
    void CollectStartingHumanIds();

    void Update() override;
    void Notify(std::int32_t what) override; // called when the mission ends
    const char* GetName() const override { return "AI"; }
    std::uint16_t GetClassID() const override { return 20; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    // Toggled from the console.
    static inline bool sChasesSpotlight = false; // teammates keep their distance from a fighting player
    static inline bool sNudgesMates = false;     // teammates step aside when the player looks at them

    bool mAIEnabled = true;
    bool mSquadAIDisabled = false; // a script keeps the squad from following on its own
    // State of the squad's orders, for the HUD.
    bool mOrderFlag = false; // the squad waits for the go code
    bool mDoorOrderIssued = false;
    std::uint8_t mCurrentOrder = kNoOrder;

protected:
    int InitClasses() override;
    int InitHandlers() override;

private:
    friend class BFSingleton<OzeAIMgr>;
    OzeAIMgr();
    void Exchange(BehaviorStream& stream);

    // Orders, in OzeAIMgrOrders.cpp.
    FireTeamAI* GetOrderedTeam() const; // the player's squad; null if it can't take orders now
    void HandleOrderMode(const BFGameMessage& message);
    void HandleHoldDirection(const BFGameMessage& message);
    void HandleGoCode(const BFGameMessage& message);
    void HandleDoorOrder(const BFGameMessage& message);
    void HandlePointOrder(const BFGameMessage& message);
    void HandleGrenadeOrder(const BFGameMessage& message);
    void HandleMemberOrder(const BFGameMessage& message);
    void HandleTakeCover(const BFGameMessage& message);
    void HandleItemUse(const BFGameMessage& message);
    void HandleHostageHold(const BFGameMessage& message);

    std::vector<BFRef<CompanyAI>> mCompanies;
    std::vector<std::int32_t> mStartingHumanIds;
};
