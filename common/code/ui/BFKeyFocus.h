#pragma once

#include "common/code/core/BFRef.h"

#include <memory>

class BFComponent;
class BFComponentModel;
class BFScreen;

// The keyboard focus. It follows both the pointer and the arrow keys, so the player can switch between them
// at any time. A screen opens without a focus, a dialog with its main button focused.
//
// Arrow keys stop at each focusable component of the open screens. Lists and number boxes are one stop each,
// but the column heads that sort a list are separate stops.
class BFKeyFocus {
public:
    explicit BFKeyFocus(BFScreen& root);
    ~BFKeyFocus();
    BFKeyFocus(const BFKeyFocus&) = delete;
    BFKeyFocus& operator=(const BFKeyFocus&) = delete;

    void SetByPointer(BFComponent* hit); // null clears the focus
    // Handles an arrow key: 0 left, 1 right, 2 up, 3 down. The focused component and its ancestors may use
    // it, as lists do; otherwise the focus moves to the nearest stop. Returns false if there is none.
    bool Move(int direction);
    bool MoveToNextField(); // text fields only, wrapping around

    BFComponent* Get() const; // null if hidden or disabled; while a dialog is open, the dialog's focus
    bool CameByKeys() const { return mCameByKeys && Get(); }
    void DrawFrame(); // around the focus, if keys moved it there

private:
    void Set(BFComponent& component, bool byKeys);

    BFScreen& mRoot;
    BFRef<BFComponent> mContainer; // its focused child is the focus
    bool mCameByKeys = false;
    std::unique_ptr<BFComponentModel> mFrame;
};
