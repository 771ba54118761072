#pragma once

#include "common/code/animation/BFMorphManager.h"
#include "common/code/animation/BFSkinnedModel.h"
#include "common/code/animation/CharacterLoader.h"
#include "common/code/animation/MotionLoader.h"
#include "common/code/framework/BFRunnable.h"
#include "common/code/framework/BFSingleton.h"
#include "common/code/scene/view/BFSurface.h"

#include <optional>

// Skeletons and motions shared by all people, loaded for as long as the program runs. For missions, also the
// arms and items of the first-person view and their motions.
class OzeUIDataMgr : public BFRunnable, public BFSingleton<OzeUIDataMgr> {
public:
    int Initialize() override;
    void Notify(std::int32_t what) override;
    const char* GetName() const override { return "Data Manager"; }
    std::uint16_t GetClassID() const override { return 0x1A; }

    void SetMotionEvents(const MotionEventMaker& events) { mMotionEvents = &events; } // before Initialize
    const MotionTable& GetHumanMotions() const { return mHumanMotions; }
    const MorphMotionTable& GetMorphMotions() const { return mMorphMotions; } // facial

    // First person, in OzeUIDataMgrItems.cpp. On a split screen, each player has separate models.
    static constexpr std::size_t kMostViews = 2;
    enum FPRow { kRightArm, kLeftArm, kItem, kFPRowCount }; // each has its own bones and motions
    struct FPArms {
        BFString name;
        BFRef<BFSkinnedModel> left, right;
    };
    struct FPMotionSet {
        BFString name;
        std::array<MotionTable, kFPRowCount> motions;
    };
    struct FPItem {
        BFString name;
        std::vector<BFRef<BFSkinnedModel>> levels; // one for holding the item, one for aiming it
        BFRef<BFModelNode> model;                  // used by items without bones
        const FPMotionSet* motions = nullptr;
    };
    struct FPItemSource {
        BFString file, motionSet;
        bool isCharacter = true, hasOneLevel = false, isLoaded = true;
    };

    // These load what is missing and return its index, or -1 if a file doesn't exist.
    int LoadFPArms(const BFString& name, const CharacterLoader::Textures* textures);
    int CreateFPItem(const FPItemSource& source);
    bool FindArms(const BFString& name, std::uint32_t& index) const;
    bool FindFPItem(const BFString& name, std::uint32_t& index) const;
    bool FindFPMotionSet(const BFString& name, std::uint32_t& index) const;
    const FPArms& GetFPArms(std::size_t view, std::size_t index) const { return mViews[view].arms[index]; }
    const FPItem& GetFPItem(std::size_t view, std::size_t index) const { return mViews[view].items[index]; }
    void ReleaseData();

    // HUD images, preloaded so that no file is read during play. Side 1 is Corvale, others the mercenaries.
    void LoadTeamGraphic(int side);
    BFSurface* GetTeamGraphic(int side) const { return mTeamGraphics[side == 1 ? 0 : 1].Get(); }
    BFSurface* GetSniperIndicator(); // loads it on first use
    void ReleaseTeamGraphics() { mTeamGraphics = {}; }

protected:
    int InitHandlers() override { return 0; }

private:
    friend class BFSingleton<OzeUIDataMgr>;
    OzeUIDataMgr() = default;

    struct View {                                                  // one for each local player
        std::array<std::shared_ptr<SkeletonInstance>, 2> armBones; // shared by all arms: right, left
        std::vector<FPArms> arms;
        std::vector<FPItem> items;
    };
    static std::size_t GetViewCount();
    static BFRef<BFSkinnedModel> LoadCharacterModel(const BFString& file,
                                                    std::shared_ptr<SkeletonInstance>& bones,
                                                    const CharacterLoader::Textures* textures);
    const FPMotionSet& GetFPMotionSet(const BFString& name);

    const MotionEventMaker* mMotionEvents = nullptr;
    MotionTable mHumanMotions;
    MorphMotionTable mMorphMotions;
    std::array<View, kMostViews> mViews;
    std::vector<std::unique_ptr<FPMotionSet>> mFPMotionSets;
    std::array<BFRef<BFSurface>, 2> mTeamGraphics;
    BFRef<BFSurface> mSniperIndicator;
};
