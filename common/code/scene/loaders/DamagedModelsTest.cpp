#include "common/code/animation/BFAnimatedXform.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/loaders/ANMLoader.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFMorphMotionReader.h"
#include "common/code/scene/loaders/MAPLoader.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"
#include "tools/makedata/Bytes.h"

#include <cstring>
#include <gtest/gtest.h>

namespace {

std::string MakeCurves() // data of a morph motion
{
    constexpr std::array<float, 8> kKeys = {0, 0, 0, 0, 1, 0, 0, 1};
    const std::string linear = Bytes(0u, 1u, std::uint8_t(0), 2u, std::array{0.0f, 0.0f, 1.0f, 1.0f});
    return linear + Bytes(1u, 3u, std::uint8_t(0), 2u, kKeys);
}

// Creates a model file of each kind, from the sample data or as small as possible.
std::string MakeFile(const std::string& name)
{
    const std::filesystem::path data = GetProgramFolder() + "data";
    if (name == "test.mtm") {
        return Bytes(std::uint16_t(0), std::uint8_t(0), std::uint16_t(2), MakeCurves());
    }
    if (name == "test.anm") {
        std::ostringstream track;
        BFAnimatedXform().WriteSettings(track);
        const std::string keys = Bytes(1u, 0u, 1u, 4u, 0u, 0.5f, BFVector3(0, 0, 1), BFQuaternion());
        return Bytes(BFString("BeginANM"), 0u, 0u, 1u, Chunk(0, 2, "turning", track.str() + keys));
    }
    if (name == "test.rob") { // a model of the map
        const std::string map = TestFolder::Read(data / "map/yard.map");
        const std::string qob = TestFolder::Read(data / "model/frag.qob");
        std::istringstream in(qob);
        BFString begin;
        begin.ReadBin(in);
        SkipBytes(in, ReadChunkHeader(in).size);
        const std::size_t materials = std::size_t(in.tellg());
        ReadChunkHeader(in);
        ReadBytes<std::uint32_t>(in);
        const std::string model = qob.substr(std::size_t(in.tellg()));
        return qob.substr(0, materials) +
               Chunk(kGeometryListChunk, 1, "list", Bytes(1u, Chunk(kModelRecordChunk, 26, "frag", model)));
    }
    return TestFolder::Read(data / (name.ends_with(".map") ? "map" : "model") / name);
}

bool LoadFile(const std::string& name)
{
    const BFString extension = BFString(name).GetExtension();
    if (extension == "map") {
        std::istringstream stream;
        std::uint32_t word = 0;
        const bool isLoaded = MAPLoader().LoadWithSim(name, stream, word, {});
        BFMapScene::Destroy();
        return isLoaded;
    }
    if (extension == "pob") {
        return bool(POBLoader().Load(name, true, {}));
    }
    if (extension == "qob") {
        return bool(BFQOBLoader().Load(name, {}, false));
    }
    if (extension == "rob") {
        return bool(ROBLoader().Load(name, {}, false));
    }
    if (extension == "mtm") {
        return BFMorphMotionReader::Load(name, 0, false) != nullptr;
    }
    BFGroupNode root;
    const auto node = BFRef<BFAnimatedXform>::Take(new BFAnimatedXform);
    node->SetName("Turning_1");
    root.AddChild(node);
    return ANMLoader::Load(name, root);
}

void Damage(std::string& bytes, BFRandom& random)
{
    constexpr std::uint32_t kWords[] = {0, 1, 0xFF, 0xFFFF, 0x10000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    const auto place = [&] { return std::size_t(random.GetIntInRange(0, int(bytes.size()) - 4)); };
    switch (random.GetIntInRange(0, 5)) {
    case 0:
        bytes.resize(place());
        break;
    case 1:
        bytes[place()] = char(random.GetIntInRange(0, 255));
        break;
    default: {
        const std::uint32_t word = kWords[random.GetIntInRange(0, 7)];
        std::memcpy(&bytes[place()], &word, sizeof(word));
    }
    }
}

// Files may come from mods or other machines. With --gtest_repeat, each round damages them differently.
TEST(DamagedModels, DoNotCrashTheLoaders)
{
    static std::uint32_t sSeed = 0;
    TestFolder folder;
    TestLog log;
    for (const std::string name :
         {"yard.map", "waypoint_icon.pob", "rifle.qob", "test.rob", "test.anm", "test.mtm"}) {
        const std::string whole = MakeFile(name);
        const std::string path = name.ends_with(".pob") || name.ends_with(".anm") ? "data/" + name : name;
        TestFolder::Write(path, whole);
        BFFileSystem::Get().BuildRoots("data/");
        EXPECT_TRUE(LoadFile(name)) << name;
        for (int i = 0; i < (whole.size() > 100000 ? 5 : 50); ++i) {
            BFRandom random;
            random.Seed(++sSeed);
            std::string damaged = whole;
            Damage(damaged, random);
            TestFolder::Write(path, damaged);
            LoadFile(name);
        }
    }
    EXPECT_FALSE(LoadFile(std::string(300, 'x') + ".qob")); // the system can't even look for it
}

} // namespace
