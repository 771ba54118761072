#pragma once

class BFButton;

// Radio buttons: at most one button of a group is selected.
struct BFButtonGroup {
    BFButton* selected = nullptr;

    void Select(BFButton& button, bool withSound);
};
