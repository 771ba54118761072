#pragma once

#include "code/shell/hud/HUDPopupMenu.h"
#include "common/code/core/BFVector3.h"

class BFHudContainer;
class SimHuman;

// The squad's orders for the object that the player looks at. For a closed door, opens HUDClearRoomMenu.
class HUDOrderMenu final : public HUDPopupMenu {
public:
    // Takes the values of kMsgShowOrderPrompt: a HumanUse::Kind and, for a door, HumanDoorOrder bits. Returns
    // false if there is nothing to order.
    bool TakePrompt(std::uint32_t kind, std::uint32_t options);

private:
    void OnOpen() override;
    bool Choose(std::uint32_t choice) override;
    bool ChooseForDoor(const SimHuman& player, std::uint32_t choice);
    void OfferForDoor();

    std::uint32_t mKind = 0, mOptions = 0;
};

// How to clear the room behind a door.
class HUDClearRoomMenu final : public HUDPopupMenu {
public:
    void OpenFor(std::int32_t opening, std::uint32_t options);

private:
    void OnOpen() override;
    bool Choose(std::uint32_t choice) override;

    std::int32_t mOpening = 0; // 0 by hand, 1 charge, 2 shotgun, 3 ram
    std::uint32_t mOptions = 0;
};

// What the squad should do at the place that the player looked at when the menu opened.
class HUDPlaceMenu final : public HUDPopupMenu {
public:
    HUDPlaceMenu() : HUDPopupMenu(kMsgCloseAdvancedOrders) {}

private:
    void OnOpen() override;
    bool Choose(std::uint32_t choice) override;

    BFVector3 mPoint;
};

// Opened by HUDPlaceMenu: which grenade to throw at the place.
class HUDGrenadeMenu final : public HUDPopupMenu {
public:
    HUDGrenadeMenu() : HUDPopupMenu(kMsgCloseAdvancedOrders) {}
    void OpenFor(const BFVector3& point);

private:
    void OnOpen() override;
    bool Choose(std::uint32_t choice) override;

    BFVector3 mPoint;
};
