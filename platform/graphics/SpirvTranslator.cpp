#include "platform/graphics/SpirvTranslator.h"

#include "platform/graphics/VertexSlots.h"

#include <spirv_cross_c.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <map>
#include <sstream>

namespace gfx {
namespace {

// Every value passed from the vertex to the pixel stage is a vec4 with a fixed location, so any vertex shader
// works with any pixel shader, even if one of them omits some values.
constexpr int kFogLink = 2; // after two colours
constexpr int kFirstCoordinate = 3;
constexpr int kLinks = 11;
constexpr int kPosition = 100;
constexpr int kNoSlot = -1;

constexpr unsigned kRegisterBytes = 16;

int InputSlot(const std::string& semantic, int index)
{
    static const std::map<std::string, Semantic> kMeanings = {
        {"POSITION", Semantic::Position},
        {"NORMAL", Semantic::Normal},
        {"COLOR", Semantic::Color},
        {"TEXCOORD", Semantic::TexCoord},
        {"BLENDINDICES", Semantic::BlendIndices},
        {"BLENDWEIGHT", Semantic::BlendWeight},
        {"TANGENT", Semantic::Tangent},
        {"BINORMAL", Semantic::Binormal},
    };
    const auto meaning = kMeanings.find(semantic);
    return meaning == kMeanings.end() ? kNoSlot : VertexSlot(meaning->second, index);
}

int LinkSlot(const std::string& semantic, int index)
{
    static const std::map<std::string, std::array<int, 2>> kSlots = {
        // first slot, count
        {"COLOR", {0, kFogLink}},
        {"FOG", {kFogLink, 1}},
        {"TEXCOORD", {kFirstCoordinate, kLinks - kFirstCoordinate}},
        {"POSITION", {kPosition, 1}},
        {"SV_POSITION", {kPosition, 1}},
    };
    const auto slot = kSlots.find(semantic);
    return slot != kSlots.end() && index < slot->second[1] ? slot->second[0] + index : kNoSlot;
}

int TargetSlot(const std::string& semantic, int index)
{
    return index == 0 && (semantic == "COLOR" || semantic == "SV_TARGET") ? 0 : kNoSlot;
}

// Converts between vec4 and the type that a shader declares.
struct LinkType {
    std::string_view name, before, after, rest;
    std::string Narrow(const std::string& value) const
    {
        return std::string(before) + value + std::string(after);
    }
    std::string Widen(const std::string& value) const { return "vec4(" + value + std::string(rest) + ")"; }
};
constexpr LinkType kTypes[] = {
    {"vec4", "", "", ""},
    {"vec3", "", ".xyz", ", 1.0"},
    {"vec2", "", ".xy", ", 0.0, 1.0"},
    {"float", "", ".x", ", 0.0, 0.0, 1.0"},
    {"ivec4", "ivec4(", " * 255.0 + 0.5)", ""}, // bone indices are passed as colours
};

// The device's own part of every shader. Positions are moved by half a pixel and the depth bias.
constexpr const char* kVertexEnd = R"(
    gl_ClipDistance[0] = dot(gl_Position, gfx_Device[0]);
    gl_Position.xyz += gfx_Device[1].xyz * gl_Position.w;
)";
constexpr const char* kPixelEnd = R"(
#ifdef ALPHA_PASSES
    float gfx_alpha = floor(clamp(gfx_target.a, 0.0, 1.0) * 255.0 + 0.5);
    if (!(ALPHA_PASSES(gfx_alpha, gfx_Device[1].w))) discard;
#endif
#if FOG
    gfx_target.rgb = mix(gfx_Device[2].rgb, gfx_target.rgb, gfx_link2.x);
#endif
)";

// True if the source itself assigns a register to the global, as in "float4 lights[12] : register(c11)".
bool HasRegister(std::string_view hlsl, const std::string& global)
{
    constexpr std::string_view kBlanks = " \t\r\n";
    const auto skip = [&hlsl, kBlanks](std::size_t at) {
        return std::min(hlsl.find_first_not_of(kBlanks, at), hlsl.size());
    };
    for (std::size_t at = hlsl.find(global); at != hlsl.npos; at = hlsl.find(global, at + 1)) {
        std::size_t next = skip(at + global.size());
        while (next < hlsl.size() && hlsl[next] == '[') {
            next = skip(std::min(hlsl.find(']', next), hlsl.size() - 1) + 1);
        }
        const bool wholeWord = at == 0 || (!std::isalnum(std::uint8_t(hlsl[at - 1])) && hlsl[at - 1] != '_');
        if (wholeWord && next < hlsl.size() && hlsl[next] == ':' &&
            hlsl.substr(skip(next + 1)).starts_with("register")) {
            return true;
        }
    }
    return false;
}

class Translator {
public:
    Translator(const ShaderSource& source, ShaderCode& code, std::string& messages)
        : mSource(source), mVertex(source.stage == Stage::Vertex), mCode(code), mMessages(messages)
    {
        mCode = {};
        mCode.stage = source.stage;
    }
    ~Translator() { spvc_context_destroy(mContext); }
    Translator(const Translator&) = delete;
    Translator& operator=(const Translator&) = delete;

    bool Run(std::span<const std::uint32_t> spirv)
    {
        static constexpr std::array kSteps = {&Translator::ReadSamplers, &Translator::ReadConstants,
                                              &Translator::NameLinks, &Translator::WriteBody,
                                              &Translator::WriteMain};
        return Load(spirv) &&
               std::ranges::all_of(kSteps, [this](const auto step) { return (this->*step)(); });
    }

private:
    struct Link {
        int slot;
        bool input;
        const LinkType* type;
    };

    bool Fail(const std::string& message)
    {
        mMessages = message + "\n";
        return false;
    }
    bool Check(spvc_result result)
    {
        return result == SPVC_SUCCESS || Fail(spvc_context_get_last_error_string(mContext));
    }

    bool Load(std::span<const std::uint32_t> spirv)
    {
        if (spvc_context_create(&mContext) != SPVC_SUCCESS) {
            return Fail("out of memory");
        }
        spvc_parsed_ir module = nullptr;
        return Check(spvc_context_parse_spirv(mContext, spirv.data(), spirv.size(), &module)) &&
               Check(spvc_context_create_compiler(mContext, SPVC_BACKEND_GLSL, module,
                                                  SPVC_CAPTURE_MODE_TAKE_OWNERSHIP, &mCompiler));
    }

    std::span<const spvc_reflected_resource> List(spvc_resource_type type)
    {
        const spvc_reflected_resource* first = nullptr;
        std::size_t count = 0;
        spvc_resources_get_resource_list_for_type(mResources, type, &first, &count);
        return {first, count};
    }

    bool ReadSamplers();
    bool ReadConstants();
    bool ReadGlobals(spvc_type_id block, std::vector<Constant>& globals);
    bool NameLinks();
    bool WriteBody();
    bool WriteMain();

    const ShaderSource& mSource;
    const bool mVertex;
    ShaderCode& mCode;
    std::string& mMessages;
    spvc_context mContext = nullptr;
    spvc_compiler mCompiler = nullptr;
    spvc_resources mResources = nullptr;
    std::map<std::string, Link> mLinks; // by name in the translated text
    std::string mBody;
};

bool Translator::ReadSamplers()
{
    // Combines a texture and a comparison sampler of the same number, as shadow maps use, into one sampler.
    const spvc_combined_image_sampler* pairs = nullptr;
    std::size_t count = 0;
    if (!Check(spvc_compiler_build_combined_image_samplers(mCompiler)) ||
        !Check(spvc_compiler_get_combined_image_samplers(mCompiler, &pairs, &count))) {
        return false;
    }
    std::map<SpvId, std::string> names;
    for (const auto& pair : std::span(pairs, count)) {
        const unsigned stage = spvc_compiler_get_decoration(mCompiler, pair.image_id, SpvDecorationBinding);
        spvc_compiler_set_decoration(mCompiler, pair.combined_id, SpvDecorationBinding, stage);
        names[pair.combined_id] = spvc_compiler_get_name(mCompiler, pair.image_id);
        spvc_compiler_set_name(mCompiler, pair.combined_id, (names[pair.combined_id] + "_gfx").c_str());
    }
    if (!Check(spvc_compiler_create_shader_resources(mCompiler, &mResources))) {
        return false;
    }
    for (const auto& sampler : List(SPVC_RESOURCE_TYPE_SAMPLED_IMAGE)) {
        const auto pair = names.find(sampler.id);
        const std::string name =
            pair == names.end() ? spvc_compiler_get_name(mCompiler, sampler.id) : pair->second;
        const int stage = int(spvc_compiler_get_decoration(mCompiler, sampler.id, SpvDecorationBinding));
        if (stage >= kStages) {
            return Fail("sampler " + name + ": there is no texture stage " + std::to_string(stage));
        }
        mCode.constants.push_back({"$" + name, stage, 0});
    }
    return true;
}

// Combines the source's globals into one array, the register file, which is indexed by register number.
bool Translator::ReadConstants()
{
    const auto blocks = List(SPVC_RESOURCE_TYPE_UNIFORM_BUFFER);
    if (blocks.size() > 1) {
        return Fail("constant buffers are not supported");
    }
    for (const auto& block : blocks) {
        std::vector<Constant> globals;
        const spvc_buffer_range* used = nullptr;
        std::size_t count = 0;
        if (!ReadGlobals(block.base_type_id, globals) ||
            !Check(spvc_compiler_get_active_buffer_ranges(mCompiler, block.id, &used, &count))) {
            return false;
        }
        for (unsigned i = 0; i < globals.size(); ++i) {
            const Constant& global = globals[i];
            if (std::any_of(used, used + count, [i](const auto& range) { return range.index == i; })) {
                mCode.registers = std::max(mCode.registers, global.reg + global.count);
                mCode.constants.push_back(global);
            }
        }
        const char* file = mVertex ? "gfx_VertexFile" : "gfx_PixelFile";
        spvc_compiler_set_name(mCompiler, block.id, file);
        spvc_compiler_set_name(mCompiler, block.base_type_id, file);
        if (!Check(spvc_compiler_flatten_buffer_block(mCompiler, block.id))) {
            return false;
        }
    }
    return mCode.registers <= kRegisters || Fail("more than " + std::to_string(kRegisters) + " registers");
}

// glslang places a global without a register right after the previous one, even if that register is taken. As
// constants are set by whole registers, such a global is moved behind all others.
bool Translator::ReadGlobals(spvc_type_id block, std::vector<Constant>& globals)
{
    const spvc_type type = spvc_compiler_get_type_handle(mCompiler, block);
    std::vector<unsigned> offsets;
    int end = 0;
    for (unsigned member = 0; member < spvc_type_get_num_member_types(type); ++member) {
        unsigned& offset = offsets.emplace_back();
        std::size_t bytes = 0;
        if (!Check(spvc_compiler_type_struct_member_offset(mCompiler, type, member, &offset)) ||
            !Check(spvc_compiler_get_declared_struct_member_size(mCompiler, type, member, &bytes))) {
            return false;
        }
        const Constant& global = globals.emplace_back(spvc_compiler_get_member_name(mCompiler, block, member),
                                                      int(offset / kRegisterBytes),
                                                      int((bytes + kRegisterBytes - 1) / kRegisterBytes));
        end = std::max(end, global.reg + global.count);
    }
    for (unsigned member = 0; member < globals.size(); ++member) {
        Constant& global = globals[member];
        const auto overlaps = [&global](const Constant& other) {
            return &other != &global && other.reg < global.reg + global.count &&
                   global.reg < other.reg + other.count;
        };
        const bool shares = offsets[member] % kRegisterBytes != 0 || std::ranges::any_of(globals, overlaps);
        if (shares && !HasRegister(mSource.hlsl, global.name)) {
            global.reg = end;
            end += global.count;
            spvc_compiler_set_member_decoration(mCompiler, block, member, SpvDecorationOffset,
                                                unsigned(global.reg) * kRegisterBytes);
        }
    }
    return true;
}

bool Translator::NameLinks()
{
    for (const auto kind : {SPVC_RESOURCE_TYPE_STAGE_INPUT, SPVC_RESOURCE_TYPE_STAGE_OUTPUT}) {
        const bool input = kind == SPVC_RESOURCE_TYPE_STAGE_INPUT;
        const auto slotOf = input == mVertex ? (input ? InputSlot : TargetSlot) : LinkSlot;
        for (const auto& variable : List(kind)) {
            const std::string full =
                spvc_compiler_get_decoration_string(mCompiler, variable.id, SpvDecorationHlslSemanticGOOGLE);
            const std::size_t end = full.find_last_not_of("0123456789") + 1;
            std::string semantic = full.substr(0, end);
            std::ranges::transform(semantic, semantic.begin(),
                                   [](unsigned char c) { return std::toupper(c); });
            int index = 0;
            std::from_chars(full.data() + end, full.data() + full.size(), index);
            const int slot = slotOf(semantic, index);
            if (slot == kNoSlot) {
                return Fail("semantic " + full + " is not supported here");
            }
            const std::string name = (input ? "gfx_in" : "gfx_out") + std::to_string(slot);
            spvc_compiler_set_name(mCompiler, variable.id, name.c_str());
            if (!mLinks.emplace(name, Link{slot, input, nullptr}).second) {
                return Fail("semantic " + full + " is there twice");
            }
        }
    }
    return true;
}

// Turns interface variables into plain globals, and main into a function that the real main calls.
bool Translator::WriteBody()
{
    spvc_compiler_options options = nullptr;
    const char* glsl = nullptr;
    if (!Check(spvc_compiler_create_compiler_options(mCompiler, &options)) ||
        !Check(spvc_compiler_options_set_uint(options, SPVC_COMPILER_OPTION_GLSL_VERSION, 430)) ||
        !Check(spvc_compiler_options_set_bool(options, SPVC_COMPILER_OPTION_GLSL_ES, false)) ||
        !Check(spvc_compiler_install_compiler_options(mCompiler, options)) ||
        !Check(spvc_compiler_compile(mCompiler, &glsl))) {
        return false;
    }
    std::istringstream lines(glsl);
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("#version")) {
            continue;
        }
        if (line.starts_with("layout(location")) { // "layout(location = 3) in vec2 gfx_in3;"
            const std::size_t nameAt = line.rfind(' ') + 1;
            const std::size_t typeAt = line.rfind(' ', nameAt - 2) + 1;
            const std::string name = line.substr(nameAt, line.size() - nameAt - 1);
            const std::string typeName = line.substr(typeAt, nameAt - typeAt - 1);
            const auto type = std::ranges::find(kTypes, typeName, &LinkType::name);
            if (type == std::end(kTypes)) {
                return Fail("type " + typeName + " is not supported between the stages");
            }
            mLinks.at(name).type = type;
            line = line.substr(typeAt);
        } else if (line == "void main()") {
            line = "void gfx_main()";
        }
        mBody += line + "\n";
    }
    return true;
}

bool Translator::WriteMain()
{
    std::string declarations, before, after;
    std::array<bool, kLinks> linked{};
    for (const auto& [name, link] : mLinks) {
        if (!link.type) {
            continue; // SPIRV-Cross has omitted it
        }
        const std::string slot = std::to_string(link.slot);
        const std::string outside = (mVertex && link.input ? "gfx_attribute" : "gfx_link") + slot;
        const std::string wide = link.type->Widen(name);
        if (link.input) {
            const bool position = link.slot == kPosition; // read by a pixel shader
            before += "    " + name + " = " + link.type->Narrow(position ? "gl_FragCoord" : outside) + ";\n";
            if (!position) {
                declarations += "layout(location = " + slot + ") in vec4 " + outside + ";\n";
                mCode.inputs |= 1u << link.slot;
            }
        } else if (!mVertex) {
            after += "    gfx_target = " + wide + ";\n";
        } else if (link.slot == kPosition) {
            after += "    gl_Position = " + wide + ";\n";
        } else {
            const bool clamped = link.slot <= kFogLink;
            after += "    " + outside + " = " + (clamped ? "clamp(" + wide + ", 0.0, 1.0)" : wide) + ";\n";
            linked[std::size_t(link.slot)] = true;
        }
    }
    if (mVertex) {
        declarations += "invariant gl_Position;\n"; // several passes over a surface must produce equal depths
        for (int slot = 0; slot < kLinks; ++slot) {
            const std::string outside = "gfx_link" + std::to_string(slot);
            declarations += "layout(location = " + std::to_string(slot) + ") out vec4 " + outside + ";\n";
            if (!linked[std::size_t(slot)]) {
                after += "    " + outside +
                         (slot <= kFogLink ? " = vec4(1.0);\n" : " = vec4(0.0, 0.0, 0.0, 1.0);\n");
            }
        }
        after += kVertexEnd;
    } else {
        declarations += "layout(location = 0) out vec4 gfx_target;\n";
        if ((mCode.inputs & 1u << kFogLink) == 0) {
            declarations += "#if FOG\nlayout(location = 2) in vec4 gfx_link2;\n#endif\n";
        }
        after += kPixelEnd;
    }
    mCode.text = declarations + mBody + "void main()\n{\n" + before + "    gfx_main();\n" + after + "}\n";
    return true;
}

} // namespace

bool TranslateSpirv(std::span<const std::uint32_t> spirv, const ShaderSource& source, ShaderCode& code,
                    std::string& messages)
{
    return Translator(source, code, messages).Run(spirv);
}

} // namespace gfx
