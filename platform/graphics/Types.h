#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace gfx {

// 0 to 21 match the engine's pixel formats, so surfaces pass theirs on unchanged. Default is A8R8G8B8.
enum class Format : std::uint32_t {
    R8G8B8,
    X8R8G8B8,
    A8R8G8B8,
    R5G6B5,
    A1R5G5B5,
    A4R4G4B4,
    P8,
    P4,
    V8U8,
    X8L8V8U8,
    DXT1,
    DXT2,
    DXT3,
    DXT4,
    DXT5,
    A8,
    A2R10G10B10,
    A16B16G16R16,
    A16B16G16R16F,
    D24S8,
    R32F,
    D16,
    Default
};
Format FormatFromCode(std::uint32_t code); // 28 is A8, 75 D24S8; all others give P4, which is never supported

enum class Result : std::uint32_t { Ok, Failed, StillDrawing, Lost, OutOfVideoMemory = 0x8876017C };
const char* ResultName(Result result); // for error records
// OpenGL is always Ready; only the recording device reports the others.
enum class Status { Ready, Lost, NeedsReset };

enum Cull : std::uint32_t { CullNone = 1, CullClockwise, CullCounterClockwise };
enum Fill : std::uint32_t { FillAll, FillEdges, FillCorners }; // how triangles are drawn
enum Blend : std::uint32_t {
    Zero = 1,
    One,
    SrcColor,
    InvSrcColor,
    SrcAlpha,
    InvSrcAlpha,
    DestAlpha,
    InvDestAlpha,
    DestColor,
    InvDestColor,
    BothSrcAlpha = 12,
    BothInvSrcAlpha
};
enum Compare : std::uint32_t { Never = 1, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };
enum StencilOp : std::uint32_t { Keep = 1, ZeroOut, Replace, IncrSat, DecrSat, Invert, Incr, Decr };
enum Filter : std::uint32_t { NoFilter, Point, Linear, Anisotropic };
enum Address : std::uint32_t { Wrap = 1, Mirror, Clamp, MirrorOnce = 5 };

// Biases are the bits of a float, FogColor is ARGB, ColorWrite has bits for r, g, b and a, lowest first.
enum class State : std::uint32_t {
    CullMode,
    BlendEnable,
    SrcBlend,
    DestBlend,
    AlphaTest,
    AlphaFunc,
    AlphaRef,
    DepthTest,
    DepthFunc,
    DepthWrite,
    DepthBias,
    FogEnable,
    FogColor,
    ColorWrite,
    StencilTest,
    StencilFunc,
    StencilRef,
    StencilMask,
    StencilWriteMask,
    StencilFail,
    StencilDepthFail,
    StencilPass,
    ClipPlane,
    FillMode,
    SlopeScaledDepthBias = 175,
    Count
};
enum class Sampler : std::uint32_t {
    AddressU,
    AddressV,
    AddressW,
    MinFilter,
    MagFilter,
    MipFilter,
    MaxAnisotropy,
    MipLodBias = 8,
    Count
};

struct Rect {
    int left = 0, top = 0, right = 0, bottom = 0;
};
struct Viewport {
    int x = 0, y = 0, width = 0, height = 0;
    float minZ = 0, maxZ = 1;
};

enum class Shape : std::uint8_t { Flat, Cube, Volume };
struct TextureDesc {
    Format format = Format::A8R8G8B8;
    int width = 0, height = 0, depth = 1, levels = 1;
    int samples = 0;
    Shape shape = Shape::Flat;
    bool target = false;
};
struct Texture { // surfaces too, such as the back buffer
    TextureDesc desc;
    virtual ~Texture() = default;
};

enum class LockMode : std::uint8_t { Whole, Discard, NoOverwrite }; // the last two: dynamic buffers only
struct Buffer {
    std::size_t bytes = 0;
    virtual ~Buffer() = default;
    virtual void* Lock(std::size_t offset, std::size_t length,
                       LockMode mode) = 0; // the caller must overwrite the whole range; length 0: to the end
    virtual void Unlock() = 0;
};

enum class Semantic : std::uint8_t {
    Position,
    Normal,
    Color,
    TexCoord,
    BlendIndices,
    BlendWeight,
    Tangent,
    Binormal
};
enum class ElementType : std::uint8_t { Float2, Float3, PackedColor }; // PackedColor: one word 0xAARRGGBB
struct Element {
    std::uint8_t stream;
    std::uint16_t offset;
    ElementType type;
    Semantic semantic;
    std::uint8_t index = 0;
};
struct Declaration {
    virtual ~Declaration() = default;
};

constexpr int kStages = 8;      // texture stages
constexpr int kStreams = 2;     // vertex streams
constexpr int kRegisters = 256; // registers of four floats per shader stage

enum class Stage : std::uint8_t { Vertex, Pixel };
struct Constant { // for a sampler: name with a '$', texture stage, 0
    std::string name;
    int reg, count;
    auto operator<=>(const Constant&) const = default;
};
struct ShaderCode {
    Stage stage = Stage::Vertex;
    std::string text;
    std::vector<Constant> constants;
    int registers = 0;        // constant registers from 0 up to the last one declared
    std::uint32_t inputs = 0; // bit n: reads vertex attribute n (VertexSlots.h), or link n of the pixel stage
    auto operator<=>(const ShaderCode&) const = default;
};
using Macro = std::pair<std::string_view, std::string_view>;
struct ShaderSource {
    Stage stage = Stage::Vertex;
    std::string entry, defines, hlsl; // defines: lines to insert before the source
    auto operator<=>(const ShaderSource&) const = default;
};

// Compiles one entry point of an HLSL source. On failure returns false, with the reasons in messages.
bool CompileShader(const ShaderSource& source, ShaderCode& code, std::string& messages);
bool CompileShader(std::string_view hlsl, std::string_view entry, Stage stage, std::span<const Macro> macros,
                   ShaderCode& code, std::string& messages);
// Compiles many shaders in parallel and caches the results for CompileShader.
void PrepareShaders(std::span<const ShaderSource> sources);

struct Shader {
    ShaderCode code;
    virtual ~Shader() = default;
    const Constant* Find(std::string_view name) const; // null when the shader has no such constant
};

struct Caps {
    std::uint32_t vertexShaderVersion = 0xFFFF0200, pixelShaderVersion = 0xFFFF0200;
    int textureStages = kStages, simultaneousTextures = kStages, maxTextureSize = 4096, maxAnisotropy = 16;
    bool anisotropicMagnify = true, depthTextures = true;
    bool readsBlocksFast = true;  // sampling compressed textures costs no extra time
    std::uint32_t sampleMask = 1; // bit n: n samples are supported
    std::size_t videoMemory = 512u << 20;
    bool hasCard = true; // false: software rendering
};
struct Mode {
    int width = 0, height = 0;
    bool fullScreen = false, vsync = false;
    int samples = 0, colorBits = 32, depthBits = 32;
};
enum ClearBits : std::uint32_t { ClearTarget = 1, ClearDepth = 2, ClearStencil = 4 };
enum class Primitive : std::uint8_t { Lines, Triangles, TriangleStrip };

} // namespace gfx
