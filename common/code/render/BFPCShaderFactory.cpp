#include "common/code/render/BFPCShaderFactory.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "platform/os/Files.h"

#include <cassert>
#include <set>
#include <sstream>

namespace {

std::string MakeDefines(std::string_view macros)
{
    std::string defines;
    std::istringstream words{std::string(macros)};
    for (std::string word; words >> word;) {
        const std::size_t equals = word.find('=');
        const std::string value = equals == word.npos ? "1" : word.substr(equals + 1);
        defines += "#define " + word.substr(0, equals) + " " + value + "\n";
    }
    return defines;
}

std::string LoadShipped(const std::string& file)
{
    const std::string_view text = FindShaderText(file);
    assert(!text.empty());
    return std::string(text);
}

std::string LoadFromData(const std::string& file) // the compiler reports missing files
{
    BFString path;
    return BFFileSystem::Get().FindFile(file, path) ? LoadFile(path.GetText())
                                                    : "#error " + file + " is missing\n";
}

// The compiler doesn't support #include, so this inserts the files. Recursive includes are dropped.
std::string LoadText(const std::string& file, std::string (*load)(const std::string& file),
                     std::set<std::string>& includers)
{
    constexpr std::string_view kInclude = "#include \"";
    const auto [self, isNew] = includers.insert(file);
    if (!isNew) {
        return "";
    }
    const std::string text = load(file);
    std::string whole;
    std::size_t done = 0;
    for (std::size_t at = text.find(kInclude); at != text.npos; at = text.find(kInclude, done)) {
        const std::size_t name = at + kInclude.size();
        const std::size_t end = text.find('"', name);
        if (end == text.npos) {
            break;
        }
        whole.append(text, done, at - done);
        whole += LoadText(text.substr(name, end - name), load, includers);
        done = end + 1;
    }
    includers.erase(self);
    return whole.append(text, done);
}

std::string LoadText(std::string_view file, std::string (*load)(const std::string& file))
{
    std::set<std::string> includers;
    return LoadText(std::string(file), load, includers);
}

} // namespace

BFPCShader BFPCShaderFactory::CreateVertexShaderFromCode(std::string_view file, std::string_view entry,
                                                         std::string_view macros)
{
    return Make("BFPCShader::CreateVertexShaderFromCode",
                {gfx::Stage::Vertex, std::string(entry), MakeDefines(macros), LoadText(file, LoadShipped)});
}

BFPCPixelShader BFPCShaderFactory::CreatePixelShaderFromCode(std::string_view file, std::string_view entry,
                                                             std::string_view macros)
{
    const std::string whole = LoadText(file, LoadShipped);
    const auto make = [&](const char* grey) {
        return Make("BFPCShader::CreatePixelShaderFromCode",
                    {gfx::Stage::Pixel, std::string(entry), MakeDefines(macros) + grey, whole});
    };
    return {make(""), make("#define GREY 1\n")};
}

BFPCShader BFPCShaderFactory::CompileVertexShader(const BFString& file, std::string_view entry,
                                                  std::string_view macros)
{
    constexpr const char* kMethod = "BFPCShader::CompileVertexShaderImp";
    BFString path;
    if (!BFFileSystem::Get().FindFile(file, path)) {
        if (!mIsPreparing) {
            BFErrorRecord(kMethod) << "Failed to compile shader " << file << " : file not found.\n";
        }
        return nullptr;
    }
    return Make(kMethod, {gfx::Stage::Vertex, std::string(entry), MakeDefines(macros),
                          LoadText(file.View(), LoadFromData)});
}

void BFPCShaderFactory::Prepare(const std::function<void()>& makeShaders)
{
    mIsPreparing = true;
    makeShaders();
    mIsPreparing = false;
    gfx::PrepareShaders(std::exchange(mPrepared, {}));
}

BFPCShader BFPCShaderFactory::Make(const char* method, const gfx::ShaderSource& source)
{
    if (mIsPreparing) {
        mPrepared.push_back(source);
        return nullptr;
    }
    gfx::ShaderCode code;
    std::string messages;
    if (!gfx::CompileShader(source, code, messages)) {
        BFErrorRecord(method) << messages;
        return nullptr;
    }
    for (const std::weak_ptr<gfx::Shader>& known : mShaders) {
        if (const BFPCShader shader = known.lock(); shader && shader->code == code) {
            return shader;
        }
    }
    BFPCShader shader;
    gfx::Result result = Create(code, shader);
    if (result == gfx::Result::OutOfVideoMemory) {
        mFreeMemory();
        result = Create(code, shader);
        if (result == gfx::Result::OutOfVideoMemory) {
            BFErrorRecord("BFPCShader::CompileVertexShader")
                << "Still can't create vertex shader after releasing all video surfaces.\n";
        }
    }
    std::erase_if(mShaders, [](const auto& known) { return known.expired(); });
    mShaders.push_back(shader);
    return shader;
}

gfx::Result BFPCShaderFactory::Create(const gfx::ShaderCode& code, BFPCShader& shader)
{
    std::unique_ptr<gfx::Shader> made;
    const gfx::Result result = mDevice.CreateShader(code, made);
    shader = std::move(made);
    return result;
}
