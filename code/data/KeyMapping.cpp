#include "code/data/KeyMapping.h"

#include "common/code/framework/BFInputDeviceMgr.h"
#include "common/code/framework/BFMessageIds.h"

namespace {

struct NumberName {
    const char* name;
    std::int32_t number;
};

// clang-format off
constexpr NumberName kActionNames[] = {
    {"forward", kMsgMoveForward}, {"backward", kMsgMoveBackward}, {"sidestep_left", kMsgStepLeft},
    {"sidestep_right", kMsgStepRight}, {"run", kMsgRun}, {"always_run", kMsgAlwaysRun},
    {"toggle_stance", kMsgToggleStance}, {"peek_left", kMsgPeekLeft}, {"peek_right", kMsgPeekRight},
    {"fire_weapon", kMsgFireWeapon}, {"use_item", kMsgUseItem}, {"holding_breath", kMsgHoldBreath},
    {"change_magazine", kMsgReload}, {"switch_rof", kMsgSwitchFireMode},
    {"toggle_weapon_zoom", kMsgToggleWeaponZoom}, {"analog_zoom_in", kMsgAnalogZoomIn},
    {"analog_zoom_out", kMsgAnalogZoomOut}, {"dec_c4_timer", kMsgDecreaseTimer},
    {"inc_c4_timer", kMsgIncreaseTimer}, {"toggle_item", kMsgToggleItem},
    {"toggle_primary_secondary", kMsgToggleWeapon}, {"gocode", kMsgGoCode},
    {"toggle_assault_recon", kMsgToggleAssaultRecon}, {"toggle_corvwale_follow_hold", kMsgToggleSquadHold},
    {"toggle_hostage_follow_hold", kMsgToggleHostageHold}, {"toggle_all_follow_hold", kMsgToggleAllHold},
    {"adv_orders_menu", kMsgOpenAdvancedOrders}, {"toggle_scoreboard", kMsgToggleScoreboard},
    {"enter_chat", kMsgEnterChat}, {"chat_global", kMsgChatToAll}, {"chat_team", kMsgChatToTeam},
    {"chat_whisper", kMsgChatWhisper}, {"chat_reply", kMsgChatReply}, {"chat_macro0", kMsgChatMacro0},
    {"chat_macro1", kMsgChatMacro1}, {"chat_macro2", kMsgChatMacro2}, {"chat_macro3", kMsgChatMacro3},
    {"smooth_open_door", kMsgSmoothOpenDoor}, {"push_to_talk", kMsgPushToTalk},
    {"smooth_close_door", kMsgSmoothCloseDoor}, {"toggle_night_vision", kMsgToggleNightVision},
    {"toggle_special_vision", kMsgToggleSpecialVision}, {"screenshot", kMsgTakeScreenshot},
    {"quick_save", kMsgQuickSave}, {"quick_load", kMsgQuickLoad}, {"perform_action", kMsgPerformAction},
};

constexpr NumberName kKeyNames[] = {
    {"key_1", kKey1}, {"key_2", kKey2}, {"key_3", kKey3}, {"key_4", kKey4}, {"key_5", kKey5},
    {"key_6", kKey6}, {"key_7", kKey7}, {"key_8", kKey8}, {"key_9", kKey9}, {"key_0", kKey0},
    {"key_-", kKeyMinus}, {"key_=", kKeyEquals}, {"key_backspace", kKeyBackspace}, {"key_tab", kKeyTab},
    {"key_a", kKeyA}, {"key_b", kKeyB}, {"key_c", kKeyC}, {"key_d", kKeyD}, {"key_e", kKeyE},
    {"key_f", kKeyF}, {"key_g", kKeyG}, {"key_h", kKeyH}, {"key_i", kKeyI}, {"key_j", kKeyJ},
    {"key_k", kKeyK}, {"key_l", kKeyL}, {"key_m", kKeyM}, {"key_n", kKeyN}, {"key_o", kKeyO},
    {"key_p", kKeyP}, {"key_q", kKeyQ}, {"key_r", kKeyR}, {"key_s", kKeyS}, {"key_t", kKeyT},
    {"key_u", kKeyU}, {"key_v", kKeyV}, {"key_w", kKeyW}, {"key_x", kKeyX}, {"key_y", kKeyY},
    {"key_z", kKeyZ}, {"key_[", kKeyLeftBracket}, {"key_]", kKeyRightBracket}, {"key_return", kKeyReturn},
    {"key_left_ctrl", kKeyLeftCtrl}, {"key_;", kKeySemicolon}, {"key_'", kKeyApostrophe},
    {"key_left_shift", kKeyLeftShift}, {"key_left_alt", kKeyLeftAlt}, {"key_right_alt", kKeyRightAlt},
    {"key_pause", kKeyPause}, {"key_sysrq", kKeySysRq}, {"key_numlock", kKeyNumLock},
    {"key_scroll", kKeyScrollLock}, {"key_caps", kKeyCapsLock}, {"key_backslash", kKeyBackslash},
    {"key_comma", kKeyComma}, {"key_period", kKeyPeriod}, {"key_slash", kKeySlash},
    {"key_right_shift", kKeyRightShift}, {"key_numpad_multiply", kKeyNumpadMultiply},
    {"key_space", kKeySpace}, {"key_f1", kKeyF1}, {"key_f2", kKeyF2}, {"key_f3", kKeyF3}, {"key_f4", kKeyF4},
    {"key_f5", kKeyF5}, {"key_f6", kKeyF6}, {"key_f7", kKeyF7}, {"key_f8", kKeyF8}, {"key_f9", kKeyF9},
    {"key_f10", kKeyF10}, {"key_f11", kKeyF11}, {"key_f12", kKeyF12}, {"key_numpad_minus", kKeyNumpadMinus},
    {"key_numpad_plus", kKeyNumpadPlus}, {"key_numpad_decimal", kKeyNumpadDecimal},
    {"key_numpad1", kKeyNumpad1}, {"key_numpad2", kKeyNumpad2}, {"key_numpad3", kKeyNumpad3},
    {"key_numpad4", kKeyNumpad4}, {"key_numpad5", kKeyNumpad5}, {"key_numpad6", kKeyNumpad6},
    {"key_numpad7", kKeyNumpad7}, {"key_numpad8", kKeyNumpad8}, {"key_numpad9", kKeyNumpad9},
    {"key_numpad0", kKeyNumpad0}, {"key_numpad_enter", kKeyNumpadEnter}, {"key_rcontrol", kKeyRightCtrl},
    {"key_numpad_divide", kKeyNumpadDivide}, {"key_insert", kKeyInsert}, {"key_delete", kKeyDelete},
    {"key_home", kKeyHome}, {"key_end", kKeyEnd}, {"key_up", kKeyUp}, {"key_down", kKeyDown},
    {"key_left", kKeyLeft}, {"key_right", kKeyRight}, {"key_pageup", kKeyPageUp},
    {"key_pagedown", kKeyPageDown}, {"key_left_mouse", kKeyLeftMouse}, {"key_right_mouse", kKeyRightMouse},
    {"key_middle_mouse", kKeyMiddleMouse}, {"key_mouse4", kKeyMouse4}, {"key_mouse5", kKeyMouse5},
    {"key_mouse6", kKeyMouse6}, {"key_mouse7", kKeyMouse7}, {"key_mouse8", kKeyMouse8},
    {"key_mwheelup", kKeyWheelUp}, {"key_mwheeldown", kKeyWheelDown},
};
// clang-format on

std::int32_t FindNumber(std::span<const NumberName> names, std::string_view name)
{
    const auto found = std::ranges::find(names, name, &NumberName::name);
    return found != names.end() ? found->number : -1;
}

bool FindName(std::span<const NumberName> names, std::int32_t number, BFString& name)
{
    const auto found = std::ranges::find(names, number, &NumberName::number);
    if (found == names.end()) {
        return false;
    }
    name = found->name;
    return true;
}

template <const auto& kNames> struct Named : ByType {
    static void Parse(const BFString& text, std::int32_t& number)
    {
        BFString name;
        LowerCase::Parse(text, name);
        number = FindNumber(kNames, name);
    }
    static BFString Print(std::int32_t number)
    {
        BFString name;
        FindName(kNames, number, name);
        return name;
    }
};

} // namespace

constinit const Form<KeyBinding> KeyBinding::kForm = {
    .fields{
        {"action", Into<&KeyBinding::mAction, Named<kActionNames>>},
        {"key1", Into<&KeyBinding::mKey1, Named<kKeyNames>>},
        {"key2", Into<&KeyBinding::mKey2, Named<kKeyNames>>},
    },
};

void KeyMapping::ResetToDefaults()
{
    mVersion = 1;
    mBindings.SetSize(0);
}

std::int32_t KeyMapping::FindActionId(std::string_view name)
{
    return FindNumber(kActionNames, name);
}

std::int32_t KeyMapping::FindKeyCode(std::string_view name)
{
    return FindNumber(kKeyNames, name);
}

bool KeyMapping::GetActionName(std::int32_t action, BFString& name)
{
    return FindName(kActionNames, action, name);
}

bool KeyMapping::GetKeyName(std::int32_t keyCode, BFString& name)
{
    return FindName(kKeyNames, keyCode, name);
}

bool KeyMapping::FindBinding(std::int32_t action, std::int32_t& key1, std::int32_t& key2) const
{
    const auto found = std::ranges::find(mBindings, action, &KeyBinding::mAction);
    if (found == mBindings.end()) {
        return false;
    }
    key1 = found->mKey1;
    key2 = found->mKey2;
    return true;
}

void KeyMapping::AddBinding(std::int32_t key1, std::int32_t key2, std::int32_t action)
{
    KeyBinding binding;
    binding.mAction = action;
    binding.mKey1 = key1;
    binding.mKey2 = key2;
    mBindings.Append(binding);
}

void KeyMapping::TakeChanges(const KeyMapping& before, const KeyMapping& now)
{
    for (const KeyBinding& changed : now.mBindings) {
        if (before.mBindings.Find(changed) >= 0) {
            continue;
        }
        for (KeyBinding& own : mBindings) {
            for (std::int32_t* const key : {&own.mKey1, &own.mKey2}) {
                const bool isTaken = *key == changed.mKey1 || *key == changed.mKey2;
                if (isTaken && now.mBindings.Find(own) < 0) { // unless the new mapping shares the key
                    *key = -1;
                }
            }
        }
        const auto own = std::ranges::find(mBindings, changed.mAction, &KeyBinding::mAction);
        if (own != mBindings.end()) {
            *own = changed;
        } else {
            mBindings.Append(changed);
        }
    }
}

void KeyMapping::FillDefaultsIfEmpty(std::span<const DefaultKeyBinding> defaults)
{
    if (!mBindings.IsEmpty()) {
        return;
    }
    for (const DefaultKeyBinding& binding : defaults) {
        if (binding.mIsBindable) {
            AddBinding(binding.mKey1, binding.mKey2, binding.mAction);
        }
    }
}

void KeyMapping::ApplyBinding(const DefaultKeyBinding& binding) const
{
    std::int32_t key1 = binding.mKey1, key2 = binding.mKey2;
    if (binding.mIsBindable) {
        FindBinding(binding.mAction, key1, key2);
    }
    for (const std::int32_t key : {key1, key2}) {
        if (key != -1) {
            BFInputDeviceMgr::Instance().SetBinding(key, binding.mAction, binding.mContext);
        }
    }
}

void KeyMapping::ParseXML(const BFXMLTag& root)
{
    for (const BFXMLTag& actions : root.Children()) {
        if (actions.GetName() != "Actions") {
            continue;
        }
        for (const BFXMLTag& tag : actions.Children()) {
            KeyBinding binding;
            binding.ParseXML(tag);
            if (tag.GetName() == "bind" && binding.mAction != -1) {
                mBindings.Append(binding);
            }
        }
    }
}

void KeyMapping::WriteXML(BFXMLTag& root) const
{
    BFXMLTag& actions = root.AddChild(BFXMLTag::Create("Actions"));
    for (const KeyBinding& binding : mBindings) {
        BFString name;
        if (GetActionName(binding.mAction, name)) {
            binding.WriteXML(actions.AddChild(BFXMLTag::Create("bind")));
        }
    }
}
