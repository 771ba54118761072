#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;

// The objectives of the mission and, once it has ended, its result.
class ObjectivesPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Leave() override;

private:
    void Fill();

    BFTable* mList = nullptr; // child component
};
