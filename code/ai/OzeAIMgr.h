#pragma once

#include "code/ai/CompanyAI.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"

class SimHuman;

// Owns the order of command of all people whom the computer leads: companies, platoons, fire teams and their
// agents. Only on the authority's machine; elsewhere it is empty. Lookups answer null for what there is not.
class OzeAIMgr : public BFRunnable, public BFSingleton<OzeAIMgr> {
public:
    enum Order : std::uint8_t { kNoOrder, kDoorOrder, kGrenadeOrder = 3, kMoveOrder = 5, kSuppressOrder = 7 };

    ~OzeAIMgr() override;

    // Null unless the index is the next free one.
    CompanyAI* AddCompany(std::uint32_t company, const BFString& name);
    PlatoonAI* AddPlatoon(std::uint32_t company, std::uint32_t platoon, const BFString& name);
    FireTeamAI* AddFireTeam(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                            const BFString& name);
    HumanAI* AddHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                        std::uint32_t member, const BFString& name, std::int32_t human);
    void SetHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team, std::uint32_t member,
                    HumanAI& agent); // one that exists
    void RemoveHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                       std::uint32_t member);
    void BroadcastHumanAIToCompanies(HumanAI& agent); // nobody escorts him any more

    CompanyAI* GetCompany(std::uint32_t company) const;
    PlatoonAI* GetPlatoon(std::uint32_t company, std::uint32_t platoon) const;
    FireTeamAI* GetFireTeamAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team) const;
    HumanAI* GetHumanAI(std::uint32_t company, std::uint32_t platoon, std::uint32_t team,
                        std::uint32_t member) const;
    HumanAI* GetHumanAIForSimHuman(const SimHuman* human) const;
    HumanAI* FindAgent(std::int32_t human) const; // by the object of his human

    // The player's squad.
    FireTeamAI* GetLocalFireTeam() const; // null also without a player's human
    HumanAI* FindLocalSquadMember(std::int32_t kind) const;
    bool HasLocalSquadMember(std::int32_t kind) const;
    void CancelLocalTeamOrders();
    void CollectStartingHumanIds();

    void Update() override;
    void Notify(std::int32_t what) override; // the mission has ended
    const char* GetName() const override { return "AI"; }
    std::uint16_t GetClassID() const override { return 20; }

    bool mAIEnabled = true;
    bool mSquadAIDisabled = false; // by a script: the squad does not follow by itself
    // What the HUD shows of the squad's orders.
    bool mOrderFlag = false; // the squad waits for the go code
    bool mDoorOrderIssued = false;
    std::uint8_t mCurrentOrder = kNoOrder;

protected:
    int InitHandlers() override { return 0; }

private:
    friend class BFSingleton<OzeAIMgr>;
    OzeAIMgr();

    std::vector<BFRef<CompanyAI>> mCompanies;
    std::vector<std::int32_t> mStartingHumanIds;
};
