#include "platform/graphics/GLPrograms.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/graphics/GLDevice.h"

#include <algorithm>
#include <cassert>
#include <cstring>

namespace gfx {
namespace {

// Indexed by Compare - 1: the condition for alpha a to pass the reference r, both from 0 to 255.
constexpr const char* kAlphaTests[] = {"false",     "(a) < (r)",  "(a) == (r)", "(a) <= (r)",
                                       "(a) > (r)", "(a) != (r)", "(a) >= (r)"};

GLuint Compile(const ShaderCode& code, Compare alphaTest, bool fog)
{
    std::string head = "#version 430 core\n";
    head += fog ? "#define FOG 1\n" : "#define FOG 0\n";
    if (alphaTest != Always) { // only if needed: a discard prevents the early depth test
        head += std::string("#define ALPHA_PASSES(a, r) (") + kAlphaTests[alphaTest - 1] + ")\n";
    }
    head += "uniform vec4 gfx_Device[3];\n";
    const char* texts[] = {head.c_str(), code.text.c_str()};
    const GLuint id = glCreateShader(code.stage == Stage::Vertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER);
    glShaderSource(id, 2, texts, nullptr);
    glCompileShader(id);
    GLint compiled = 0;
    glGetShaderiv(id, GL_COMPILE_STATUS, &compiled);
    if (!compiled) {
        char log[2048] = "";
        glGetShaderInfoLog(id, sizeof log, nullptr, log);
        BFErrorRecord("GLShader::Create") << "OpenGL refuses a shader: " << log << '\n';
        glDeleteShader(id);
        return 0;
    }
    return id;
}

} // namespace

Result GLShader::Create(const ShaderCode& code, const GLOwnerRef& owner, std::unique_ptr<Shader>& shader)
{
    const GLuint id = code.registers <= kRegisters ? Compile(code, Always, false) : 0;
    if (id == 0) {
        return Result::Failed;
    }
    shader = std::make_unique<GLShader>(code, id, owner);
    return Result::Ok;
}

GLShader::GLShader(const ShaderCode& translated, GLuint id, const GLOwnerRef& owner)
    : mOwner(owner), mSerial(++owner->lastSerial), mId(id)
{
    code = translated;
}

GLShader::~GLShader()
{
    if (mOwner->device) {
        mOwner->device->Forget(*this);
        glDeleteShader(mId);
    }
}

void GLPrograms::SetConstants(Stage stage, int first, const float* values, int count)
{
    assert(first >= 0 && count >= 0 && first + count <= kRegisters);
    const auto file = std::size_t(stage);
    const std::size_t bytes = std::size_t(count) * sizeof mRegisters[0][0];
    if (std::memcmp(mRegisters[file].data() + first, values, bytes) != 0) {
        std::memcpy(mRegisters[file].data() + first, values, bytes);
        ++mVersions[file];
    }
}

DeviceConstants& GLPrograms::ChangeDeviceConstants()
{
    ++mDeviceVersion;
    return mDevice;
}

bool GLPrograms::Use(Compare alphaTest, bool fog)
{
    if (!mShaders[0] || !mShaders[1]) {
        return false;
    }
    const Key key{{mShaders[0]->GetSerial(), mShaders[1]->GetSerial()}, alphaTest, fog};
    if (!mCurrent || key != mCurrentKey) {
        auto known = mPrograms.find(key);
        if (known == mPrograms.end()) {
            known = mPrograms.emplace(key, Link(key)).first;
        }
        mCurrentKey = key;
        mCurrent = &known->second;
        glUseProgram(mCurrent->id);
    }
    if (mCurrent->id == 0) {
        return false;
    }
    SendConstants(*mCurrent);
    return true;
}

GLPrograms::Program GLPrograms::Link(const Key& key) const
{
    const ShaderCode& pixels = mShaders[1]->code;
    const bool plain = key.alphaTest == Always && !key.fog;
    const GLuint pixelShader = plain ? mShaders[1]->GetId() : Compile(pixels, key.alphaTest, key.fog);
    Program program;
    program.id = glCreateProgram();
    glAttachShader(program.id, mShaders[0]->GetId());
    glAttachShader(program.id, pixelShader);
    glLinkProgram(program.id);
    if (!plain) {
        glDeleteShader(pixelShader);
    }
    GLint linked = 0;
    glGetProgramiv(program.id, GL_LINK_STATUS, &linked);
    if (!linked) {
        char log[2048] = "";
        glGetProgramInfoLog(program.id, sizeof log, nullptr, log);
        BFErrorRecord("GLPrograms::Link") << "OpenGL refuses a pair of shaders: " << log << '\n';
        glDeleteProgram(program.id);
        program.id = 0;
        return program;
    }
    program.files[0] = glGetUniformLocation(program.id, "gfx_VertexFile");
    program.files[1] = glGetUniformLocation(program.id, "gfx_PixelFile");
    program.device = glGetUniformLocation(program.id, "gfx_Device");
    program.registers[0] = mShaders[0]->code.registers;
    program.registers[1] = pixels.registers;
    for (const Constant& constant : pixels.constants) {
        program.stages |= constant.name.starts_with('$') ? 1u << constant.reg : 0;
    }
    return program;
}

// One call per stage: a uniform buffer with a new range for each draw takes 50% longer.
void GLPrograms::SendConstants(Program& program)
{
    for (const std::size_t stage : {0, 1}) {
        if (program.seen[stage] != mVersions[stage]) {
            glUniform4fv(program.files[stage], program.registers[stage], mRegisters[stage][0].data());
            program.seen[stage] = mVersions[stage];
        }
    }
    if (program.seenDevice != mDeviceVersion) {
        glUniform4fv(program.device, 3, mDevice.clipPlane.data());
        program.seenDevice = mDeviceVersion;
    }
}

void GLPrograms::Forget(const GLShader& shader)
{
    std::erase_if(mPrograms, [&shader](const auto& entry) {
        const bool uses = std::ranges::count(entry.first.shaders, shader.GetSerial()) > 0;
        if (uses) {
            glDeleteProgram(entry.second.id);
        }
        return uses;
    });
    std::ranges::replace(mShaders, &shader, nullptr);
    mCurrent = nullptr;
}

} // namespace gfx
