#pragma once

#include "code/shell/ShellPage.h"
#include "code/shell/ShellPanel.h"
#include "common/code/network/BFGameInfoMgr.h"

// The server list and its filter, on a tab each.
class HostSearchPanel final : public ShellPanel {
public:
    HostSearchPanel() : ShellPanel({kHosts, kFilter}) {}
    void Enter() override
    {
        if (!EnterOnce()) {
            ForEachPage([](ShellPage& page) { page.Enter(); });
        }
    }
    void Leave() override
    {
        if (LeaveOnce()) {
            ForEachPage([](ShellPage& page) { page.Leave(); });
            BFGameInfoMgr::Get()->StopBrowsing();
        }
    }

private:
    enum Child : std::uint16_t { kHosts = 2, kFilter };
    template <class Action> void ForEachPage(Action action)
    {
        for (const Child child : {kHosts, kFilter}) {
            if (auto* const page = dynamic_cast<ShellPage*>(GetChild(child))) {
                action(*page);
            }
        }
    }
};
