#pragma once

#include "common/code/framework/BFDisplayMgr.h"

class BFModelNode;
enum class BFPerformanceType : std::uint8_t;

// The game's display: follows the player's options and the state of the device.
class OzeDisplayMgr : public BFDisplayMgr {
public:
    static OzeDisplayMgr* Create(); // the one there is, made on the first call
    static OzeDisplayMgr* Get();

    int InitDisplay(bool forceWindowed) override;
    void ApplyVideoOptions();
    void ApplyBrightness();
    void SetReflectionMode(int mode); // 0 none to 4 all
    void SetDisplayMode(int width, int height);
    void SetSplitViewport(int view, int viewCount); // on a shared screen
    // The model itself, also of a ".pob" file that holds one. The first caller gets the one in the cache, the
    // others copies.
    BFRef<BFModelNode> GetModel(const BFString& name, bool isPlain, bool isShared);
    void HandleDeviceLost(); // resets the device when it needs that and allows it
    void EndFrame() override;

protected:
    int InitHandlers() override;

private:
    OzeDisplayMgr() = default;
    void ApplyTextureDetail(BFPerformanceType type, int detail);
    void HandleTakeScreenshot(const BFGameMessage& message);
    void HandleWindowFocus(const BFGameMessage& message);
    void HandleWindowActivation(const BFGameMessage& message);

    bool mIsResetting = false;
    bool mWantsScreenshot = false;
};
