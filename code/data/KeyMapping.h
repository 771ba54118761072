#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFPooledObject.h"
#include "common/code/core/records/BFDataFile.h"
#include "common/code/core/records/DataRecord.h"

#include <span>

struct KeyBinding : DataRecord<KeyBinding> {
    static const Form<KeyBinding> kForm;

    std::int32_t mAction = -1;
    std::int32_t mKey1 = -1, mKey2 = -1; // BFKeyCode values; -1: none

    bool operator==(const KeyBinding& other) const
    {
        return mAction == other.mAction && mKey1 == other.mKey1 && mKey2 == other.mKey2;
    }
};

// A binding that applies unless the player has chosen other keys.
struct DefaultKeyBinding {
    enum Group : std::uint8_t { kMovement, kWeapon, kChat, kTeam, kOther }; // pages of the key screen
    enum View : std::uint8_t { kNoView = 0, kOnFoot = 1, kScoped = 2, kAnyView = 3 };
    enum Game : std::uint8_t { kAnyGame, kAlone, kNetworked };

    std::int32_t mKey1 = -1, mKey2 = -1;
    std::int32_t mAction = -1;
    bool mIsBindable = false; // the player may choose other keys
    std::uint32_t mContext = 0;
    Group mGroup = kOther;
    View mViews = kAnyView; // the action is only bound in these views
    Game mGame = kAnyGame;
};

// The player's key bindings. The file has names for actions and keys, the game uses numbers.
class KeyMapping final : public BFDataFile, public BFPooledObject<KeyMapping> {
public:
    static constexpr BFPoolSettings kPool = {"FileReaders", "KeyMapping", 1, 24};

    KeyMapping() : BFDataFile(1) {}
    std::uint16_t GetClassID() const override { return 0; }
    void ResetToDefaults() override;

    // If nothing is found, these return -1 or false and leave their output parameters unchanged.
    static std::int32_t FindActionId(std::string_view name);
    static std::int32_t FindKeyCode(std::string_view name);
    static bool GetActionName(std::int32_t action, BFString& name);
    static bool GetKeyName(std::int32_t keyCode, BFString& name);
    bool FindBinding(std::int32_t action, std::int32_t& key1, std::int32_t& key2) const; // the first match

    void AddBinding(std::int32_t key1, std::int32_t key2, std::int32_t action);
    void TakeChanges(const KeyMapping& before, const KeyMapping& now);
    void FillDefaultsIfEmpty(std::span<const DefaultKeyBinding> defaults);
    void ApplyBinding(const DefaultKeyBinding& binding) const; // passes it to the input device manager

    BFArray<KeyBinding> mBindings{1};

protected:
    const char* GetClassName() const override { return "KeyMapping"; }
    void ParseXML(const BFXMLTag& root) override;
    void WriteXML(BFXMLTag& root) const override;
};
