#include "common/code/render/BFPCShaderFactory.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"

#include <cassert>
#include <fstream>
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

// The compiler knows no includes, so the lines that ask for other files are replaced by those.
std::string LoadText(std::string_view file)
{
    constexpr std::string_view kInclude = "#include \"";
    const std::string_view text = FindShaderText(file);
    assert(!text.empty());
    std::string whole;
    std::size_t done = 0;
    for (std::size_t at = text.find(kInclude); at != text.npos; at = text.find(kInclude, done)) {
        const std::size_t name = at + kInclude.size();
        const std::size_t end = text.find('"', name);
        whole += text.substr(done, at - done);
        whole += LoadText(text.substr(name, end - name));
        done = end + 1;
    }
    return whole += text.substr(done);
}

} // namespace

BFPCShader BFPCShaderFactory::CreateVertexShaderFromCode(std::string_view file, std::string_view entry,
                                                         std::string_view macros)
{
    return Make("BFPCShader::CreateVertexShaderFromCode",
                {gfx::Stage::Vertex, std::string(entry), MakeDefines(macros), LoadText(file)});
}

BFPCPixelShader BFPCShaderFactory::CreatePixelShaderFromCode(std::string_view file, std::string_view entry,
                                                             std::string_view macros)
{
    const auto make = [&](const char* grey) {
        return Make("BFPCShader::CreatePixelShaderFromCode",
                    {gfx::Stage::Pixel, std::string(entry), MakeDefines(macros) + grey, LoadText(file)});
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
    std::stringstream text;
    text << std::ifstream(path.GetText()).rdbuf();
    return Make(kMethod, {gfx::Stage::Vertex, std::string(entry), MakeDefines(macros), text.str()});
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
