#pragma once

#include "code/simulation/objects/SimPlacedModel.h"
#include "platform/peripherals/AdClient.h"

struct ModelTexture;

// A poster. It shows a picture of the game's own, or one that the advertising service has for it, and then
// tells the service how well it is seen.
class SimAdvertisement : public SimPlacedModel {
public:
    static constexpr std::uint16_t kClassID = 222;
    enum AdState : std::int32_t {
        kStart,
        kTargetRequested,
        kNoTarget,
        kTargetReady,
        kMediaRequested,
        kNoMedia,
        kMediaReady,
        kDownloading,
        kFailed,
        kDownloaded,
        kShowing
    };

    static void StepBoards(AdClient& client); // all of them, each frame
    void StepAdState(AdClient& client);

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    void StartShow(bool isLoaded); // with a picture of the game's own

    bool ChooseBuiltInImage(bool isLoaded);
    bool ApplyAdImage(int type, std::span<const std::byte> bytes);
    std::vector<ModelTexture> FindPoster() const; // the one that is replaced, if any
    bool ShowDownload(AdClient& client);
    void TrackImpression(AdClient& client);
    bool IsVisibleFrom(const BFVector3& eye) const;

    BFString mZoneName, mTextureName;
    AdState mAdState = kStart;
    AdClient::Handle mAdTarget = 0, mAdMedia = 0;
};
