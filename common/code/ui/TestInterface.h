#pragma once

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/scene/geometry/BFDynamicGeometry.h"
#include "common/code/scene/view/TestRenderer.h"
#include "common/code/ui/BFArea.h"
#include "common/code/ui/BFFontMgr.h"
#include "common/code/ui/BFScreen.h"
#include "common/code/ui/BFStrMgr.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

// A renderer for tests that records the quads it is asked to draw.
class QuadRenderer : public TestRenderer {
public:
    struct Quad {
        BFArea screen, texture;
        std::uint32_t first, second; // colours
    };
    std::vector<Quad> Take() { return std::exchange(mQuads, {}); }

    std::unique_ptr<BFDeviceData> CreateDeviceDataFor(BFGeometry& geometry) override
    {
        return std::make_unique<Data>(geometry, mQuads);
    }

private:
    class Data : public BFDeviceData {
    public:
        Data(BFGeometry& geometry, std::vector<Quad>& quads) : BFDeviceData(geometry), mQuads(quads) {}
        void Draw(BFCamera&, int) override
        {
            const auto& geometry = static_cast<const BFDynamicGeometry&>(*GetOwner());
            const auto places = geometry.Get<kPositions>();
            const std::vector<BFVector2>& texture = geometry.Get<kTextureSets>()[0];
            const auto colours = geometry.Get<kPackedColours>();
            for (std::size_t i = 0; i < 2 * geometry.GetQuadCount(); i += 2) {
                mQuads.push_back({{places[i].x, places[i].y, places[i + 1].x, places[i + 1].y},
                                  {texture[i].x, texture[i].y, texture[i + 1].x, texture[i + 1].y},
                                  colours[i],
                                  colours[i + 1]});
            }
        }
        void DrawQueued(BFCamera&, int) override {}
        void Refresh() override {}

    private:
        std::vector<Quad>& mQuads;
    };

    std::vector<Quad> mQuads;
};

// Everything that components need to run. The data folder is empty until CopySampleData.
struct TestInterface {
    TestInterface()
    {
        BFStrMgr::Create();
        BFFontMgr::Create()->Initialize(-1);
    }
    ~TestInterface()
    {
        BFFontMgr::Destroy();
        BFStrMgr::Destroy();
    }
    TestInterface(const TestInterface&) = delete;
    TestInterface& operator=(const TestInterface&) = delete;

    static void CopySampleData()
    {
        const std::filesystem::path data = GetProgramFolder() + "data";
        std::filesystem::create_directories("data");
        std::filesystem::copy(data / "shell", "data/shell", std::filesystem::copy_options::recursive);
        BFFileSystem::Get().BuildRoots("data");
    }

    TestFolder folder;
    TestLog log;
    TestManagers managers;
    QuadRenderer renderer;
};
