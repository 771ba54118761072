#pragma once

// The engine's codes for everything that can be bound to an action. Key mappings store them.
enum BFKeyCode : int {
    kKeyMouseX = 58, // positive to the right
    kKeyMouseY,      // positive downwards
    kKeyWheelUp,
    kKeyWheelDown,
    kKeyLeftMouse, // the eight buttons
    kKeyRightMouse,
    kKeyMiddleMouse,
    kKeyMouse4,
    kKeyMouse5,
    kKeyMouse6,
    kKeyMouse7,
    kKeyMouse8,

    // The main block and the keypad, in the order of their scan codes 1 to 83.
    // clang-format off
    kKeyEscape = 71, kKey1, kKey2, kKey3, kKey4, kKey5, kKey6, kKey7, kKey8, kKey9, kKey0, kKeyMinus,
    kKeyEquals, kKeyBackspace, kKeyTab, kKeyQ, kKeyW, kKeyE, kKeyR, kKeyT, kKeyY, kKeyU, kKeyI, kKeyO, kKeyP,
    kKeyLeftBracket, kKeyRightBracket, kKeyReturn, kKeyLeftCtrl, kKeyA, kKeyS, kKeyD, kKeyF, kKeyG, kKeyH,
    kKeyJ, kKeyK, kKeyL, kKeySemicolon, kKeyApostrophe, kKeyGrave, kKeyLeftShift, kKeyBackslash, kKeyZ, kKeyX,
    kKeyC, kKeyV, kKeyB, kKeyN, kKeyM, kKeyComma, kKeyPeriod, kKeySlash, kKeyRightShift, kKeyNumpadMultiply,
    kKeyLeftAlt, kKeySpace, kKeyCapsLock, kKeyF1, kKeyF2, kKeyF3, kKeyF4, kKeyF5, kKeyF6, kKeyF7, kKeyF8,
    kKeyF9, kKeyF10, kKeyNumLock, kKeyScrollLock, kKeyNumpad7, kKeyNumpad8, kKeyNumpad9, kKeyNumpadMinus,
    kKeyNumpad4, kKeyNumpad5, kKeyNumpad6, kKeyNumpadPlus, kKeyNumpad1, kKeyNumpad2, kKeyNumpad3, kKeyNumpad0,
    kKeyNumpadDecimal,

    // The remaining keys, also in the order of their scan codes.
    kKeyOem102, kKeyF11, kKeyF12, kKeyF13, kKeyF14, kKeyF15, kKeyKana, kKeyAbntC1, kKeyConvert, kKeyNoConvert,
    kKeyYen, kKeyAbntC2, kKeyPrevTrack, kKeyAt, kKeyColon, kKeyUnderline, kKeyKanji, kKeyStop, kKeyAx,
    kKeyUnlabeled, kKeyNextTrack, kKeyNumpadEnter, kKeyRightCtrl, kKeyMute, kKeyCalculator, kKeyPlayPause,
    kKeyMediaStop, kKeyVolumeDown, kKeyVolumeUp, kKeyWebHome, kKeyNumpadDivide, kKeySysRq, kKeyRightAlt,
    kKeyPause, kKeyHome, kKeyUp, kKeyPageUp, kKeyLeft, kKeyRight, kKeyEnd, kKeyDown, kKeyPageDown, kKeyInsert,
    kKeyDelete,
    // clang-format on
    kKeyCodeCount
};
static_assert(kKeyDelete == 197);
