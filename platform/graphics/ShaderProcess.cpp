#include "platform/graphics/ShaderProcess.h"

#include "common/code/core/BFBinaryStream.h"
#include "platform/os/Files.h"

#include <csignal>
#include <cstdlib>
#include <ctime>
#include <sstream>
#include <sys/resource.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace gfx {
namespace {

// In seconds. A shader takes milliseconds of CPU time, but may wait much longer on a busy machine.
constexpr rlim_t kMostWork = 10;
constexpr timeval kPatience = {100, 0};

void WriteText(std::ostream& out, const std::string& text)
{
    WriteBytes(out, std::uint32_t(text.size()));
    out << text;
}

std::string ReadText(std::istream& in)
{
    std::string text(ReadCount(in, 1), 0);
    in.read(text.data(), std::streamsize(text.size()));
    return text;
}

bool SendAll(int socket, const char* data, std::size_t size)
{
    while (size > 0) {
        const ssize_t sent = send(socket, data, size, MSG_NOSIGNAL);
        if (sent <= 0) {
            return false;
        }
        data += sent;
        size -= std::size_t(sent);
    }
    return true;
}

bool Send(int socket, const std::string& message)
{
    const auto size = std::uint32_t(message.size());
    return SendAll(socket, reinterpret_cast<const char*>(&size), sizeof size) &&
           SendAll(socket, message.data(), message.size());
}

bool Receive(int socket, std::string& message)
{
    std::uint32_t size = 0;
    if (recv(socket, &size, sizeof size, MSG_WAITALL) != sizeof size) {
        return false;
    }
    message.resize(size);
    return recv(socket, message.data(), size, MSG_WAITALL) == ssize_t(size);
}

std::string Answer(const std::string& request)
{
    std::istringstream in(request);
    ShaderSource source;
    ReadBytes(in, source.stage);
    source.entry = ReadText(in);
    source.defines = ReadText(in);
    source.hlsl = ReadText(in);

    ShaderCode code;
    std::string messages;
    const bool compiled = CompileHlsl(source, code, messages);
    std::ostringstream out;
    WriteBytes(out, compiled);
    WriteText(out, messages);
    WriteBytes(out, code.registers);
    WriteBytes(out, code.inputs);
    WriteText(out, code.text);
    WriteBytes(out, std::uint32_t(code.constants.size()));
    for (const Constant& constant : code.constants) {
        WriteText(out, constant.name);
        WriteBytes(out, constant.reg);
        WriteBytes(out, constant.count);
    }
    return out.str();
}

bool ReadAnswer(const std::string& answer, ShaderCode& code, std::string& messages)
{
    std::istringstream in(answer);
    const bool compiled = ReadBytes<std::uint8_t>(in) != 0;
    messages = ReadText(in);
    ReadBytes(in, code.registers);
    ReadBytes(in, code.inputs);
    code.text = ReadText(in);
    code.constants.resize(ReadCount(in, 12));
    for (Constant& constant : code.constants) {
        constant.name = ReadText(in);
        ReadBytes(in, constant.reg);
        ReadBytes(in, constant.count);
    }
    return compiled && in;
}

// Path of the file that caches the answer for other programs, or empty without a cache. All suites of a test
// run use the same shaders.
std::string GetKeptFile(const std::string& request)
{
    const char* const folder = std::getenv("OZE_KEPT_SHADERS");
    return folder ? folder + ('/' + std::to_string(std::hash<std::string>()(request))) : std::string();
}

void LimitWork() // so that a source can't keep the compiler, and thus the game, busy for ever
{
    const auto done = rlim_t(std::clock() / CLOCKS_PER_SEC);
    const rlimit limit{done + kMostWork, RLIM_INFINITY};
    setrlimit(RLIMIT_CPU, &limit);
}

[[noreturn]] void Serve(int inherited)
{
    constexpr int kSocket = 3; // keep nothing else open: peers must see the game's files and sockets close
    dup2(inherited, kSocket);
    closefrom(kSocket + 1);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) { // without the game's crash handler
        std::signal(signal, SIG_DFL);
    }
    const rlimit noCore{0, 0};
    setrlimit(RLIMIT_CORE, &noCore);
    for (std::string request; Receive(kSocket, request);) {
        LimitWork();
        Send(kSocket, Answer(request));
    }
    _exit(0);
}

} // namespace

bool ShaderProcess::Compile(const ShaderSource& source, ShaderCode& code, std::string& messages)
{
    // Tries twice, because something else may have killed the process.
    for (int i = 0; i < 2; ++i) {
        if (Begin(source)) {
            const bool compiled = Finish(code, messages);
            if (mProcess > 0 || !mKept.empty()) {
                return compiled;
            }
        }
    }
    messages = "the compiler crashes on this source\n";
    return false;
}

bool ShaderProcess::Begin(const ShaderSource& source)
{
    std::ostringstream request;
    WriteBytes(request, source.stage);
    WriteText(request, source.entry);
    WriteText(request, source.defines);
    WriteText(request, source.hlsl);
    mStage = source.stage;
    mKeptFile = GetKeptFile(request.str());
    mKept = LoadFile(mKeptFile);
    if (!mKept.empty()) {
        return true;
    }
    const bool sent = (mProcess > 0 || Start()) && Send(mSocket, request.str());
    if (!sent) {
        Stop();
    }
    return sent;
}

bool ShaderProcess::Finish(ShaderCode& code, std::string& messages)
{
    code.stage = mStage;
    if (!mKept.empty()) {
        return ReadAnswer(mKept, code, messages);
    }
    std::string answer;
    if (mProcess <= 0 || !Receive(mSocket, answer)) {
        Stop();
        return false;
    }
    if (!mKeptFile.empty()) {
        SaveFile(mKeptFile, answer);
    }
    return ReadAnswer(answer, code, messages);
}

bool ShaderProcess::Start()
{
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) {
        return false;
    }
    mProcess = fork();
    if (mProcess == 0) {
        Serve(ends[1]);
    }
    close(ends[1]);
    mSocket = ends[0];
    setsockopt(mSocket, SOL_SOCKET, SO_RCVTIMEO, &kPatience, sizeof kPatience);
    return mProcess > 0;
}

void ShaderProcess::Stop()
{
    if (mProcess > 0) {
        kill(mProcess, SIGKILL);
        waitpid(mProcess, nullptr, 0);
    }
    if (mSocket >= 0) {
        close(mSocket);
    }
    mProcess = -1;
    mSocket = -1;
}

} // namespace gfx
