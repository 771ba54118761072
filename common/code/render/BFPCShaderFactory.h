#pragma once

#include "common/code/core/BFString.h"
#include "common/code/render/BFPCShader.h"
#include "platform/graphics/Device.h"

#include <functional>

// One of the files in shaders/, which are part of the program; empty when there is none of that name.
std::string_view FindShaderText(std::string_view file);

// Makes the shaders of one device. Equal ones become one, so that the device links each pair only once.
// Macros are "NAME" or "NAME=VALUE", with blanks between them. On failure the answer is null, with an error
// record.
class BFPCShaderFactory {
public:
    using FreeMemory = std::function<void()>; // makes room in video memory
    BFPCShaderFactory(gfx::Device& device, FreeMemory freeMemory)
        : mDevice(device), mFreeMemory(std::move(freeMemory))
    {
    }

    // Of a file in shaders/.
    BFPCShader CreateVertexShaderFromCode(std::string_view file, std::string_view entry,
                                          std::string_view macros = {});
    BFPCPixelShader CreatePixelShaderFromCode(std::string_view file, std::string_view entry,
                                              std::string_view macros = {});
    // Of a file in the data tree.
    BFPCShader CompileVertexShader(const BFString& file, std::string_view entry, std::string_view macros);

    // Calls something that makes many shaders. They are all null this time, but translated at once, so that
    // they can be made quickly when it is called again.
    void Prepare(const std::function<void()>& makeShaders);
    bool IsPreparing() const { return mIsPreparing; }

private:
    BFPCShader Make(const char* method, const gfx::ShaderSource& source);
    gfx::Result Create(const gfx::ShaderCode& code, BFPCShader& shader);

    gfx::Device& mDevice;
    FreeMemory mFreeMemory;
    std::vector<std::weak_ptr<gfx::Shader>> mShaders;
    bool mIsPreparing = false;
    std::vector<gfx::ShaderSource> mPrepared;
};
