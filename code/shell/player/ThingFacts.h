#pragma once

#include "code/simulation/Loadout.h"

class GunFile;
class HandHeldItemFile;
class ProjectileFile;
class ShellMenu;

// Name and picture of a gun, a grenade or a device. Both are empty when its file is missing.
struct ThingLook {
    BFString name, picture;
};
ThingLook GetThingLook(const Loadout::Slot& thing);
BFString GetAttachmentName(std::int32_t configuration);
const char* GetAttachmentPicture(std::int32_t configuration, std::size_t slot); // `slot` is a load-out slot

// These show facts about an item beside the menu's list: its name, or captions with a figure each. Null
// clears the captions and figures.
void ShowThingName(const ShellMenu& menu, const BFString& name);
void GunDetails(const ShellMenu& menu, const GunFile* gun, std::int32_t configuration);
void ProjectileDetails(const ShellMenu& menu, const ProjectileFile* projectile);
void ItemDetails(const ShellMenu& menu, const HandHeldItemFile* item);
void ShowThing(const ShellMenu& menu, const Loadout::Slot& thing);      // name and details
void ShowAttachment(const ShellMenu& menu, const Loadout::Slot& thing); // name and details of an attachment
