#pragma once

#include "code/simulation/objects/SimPlacedModel.h"
#include "platform/peripherals/AdClient.h"

struct ModelTexture;

// A poster. It shows a built-in picture or one from the advertising service, and reports to the service how
// well players see it.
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

    static void StepBoards(AdClient& client); // updates all posters, once per frame
    void StepAdState(AdClient& client);

    std::uint16_t GetClassID() const override { return kClassID; }
    void InitializeFromMessage(const BFGameMessage& setup) override;
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

private:
    void StartShow(bool isLoaded); // shows a built-in picture first

    bool ChooseBuiltInImage(bool isLoaded);
    bool ApplyAdImage(int type, std::span<const std::byte> bytes);
    std::vector<ModelTexture> FindPoster() const; // the texture to replace; empty: none
    bool ShowDownload(AdClient& client);
    void TrackImpression(AdClient& client);
    bool IsVisibleFrom(const BFVector3& eye) const;

    BFString mZoneName, mTextureName;
    AdState mAdState = kStart;
    AdClient::Handle mAdTarget = 0, mAdMedia = 0;
};
