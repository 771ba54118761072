#pragma once

#include "code/shell/ShellPanel.h"

class BFTable;

// What is to be done in the mission, and after it how it ended.
class ObjectivesPanel final : public ShellPanel {
public:
    void Read(std::istream& in) override;
    void ResetImageSize() override;
    void SetVisible(bool on) override;
    void Leave() override;

private:
    void Fill();

    BFTable* mList = nullptr; // a child
};
