#include "tools/lobby/Service.h"

#include <array>
#include <cstdlib>

void Service::UpdatePages()
{
    while (mPages.WaitFor(0)) {
        net::Socket socket = mPages.Accept();
        if (socket.IsOpen() && socket.SetNonBlocking(true)) {
            mReaders.push_back({std::move(socket), {}});
        }
    }
    std::erase_if(mReaders, [this](PageReader& reader) {
        std::array<std::byte, 512> bytes;
        const int received = reader.socket.Receive(bytes);
        if (received > 0) {
            reader.request.append(reinterpret_cast<const char*>(bytes.data()), std::size_t(received));
        }
        if (reader.request.find("\r\n\r\n") == std::string::npos) {
            return received == 0 || (received < 0 && reader.socket.GetError() != net::WouldBlock) ||
                   reader.request.size() > 10000;
        }
        const std::size_t start = reader.request.find(' ') + 1;
        const std::string page =
            MakePage(std::string_view(reader.request).substr(start, reader.request.find(' ', start) - start));
        const std::string answer =
            "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(page.size()) + "\r\n\r\n" + page;
        reader.socket.Send(std::as_bytes(std::span(answer)));
        return true;
    });
}

// "/refuse?lobby12=7" refuses these requests from now on with this code, "/silent?router102" leaves them
// without an answer, "/cut?2" hangs up on all clients of a role, "/forgive" ends the first two, "/quit" ends
// the program.
std::string Service::MakePage(std::string_view path)
{
    const std::string_view command = path.substr(0, path.find('?'));
    const std::string argument(path.substr(std::min(command.size() + 1, path.size())));
    if (command == "/refuse") {
        const std::size_t equals = argument.find('=');
        mRefusals[argument.substr(0, equals)] =
            equals == std::string::npos ? 0 : std::atoi(argument.c_str() + equals + 1);
    } else if (command == "/silent") {
        mSilences.insert(argument);
    } else if (command == "/forgive") {
        mRefusals.clear();
        mSilences.clear();
    } else if (command == "/cut") {
        for (Client& client : mClients) {
            if (client.role == std::atoi(argument.c_str())) {
                client.link->Close();
            }
        }
    } else if (command == "/guest") {
        AddGuest(argument);
    } else if (command == "/quit") {
        mHasEnded = true;
    } else if (command == "/jvinit.php") {
        std::string page = "[Servers]\r\nRouterIP0=127.0.0.1\r\nRouterPort0=" +
                           std::to_string(mListeners[kRouter].GetPort()) + "\r\n";
        for (std::size_t i = 0; i < std::size(mNats); ++i) {
            const std::string number = std::to_string(i);
            page += "NATServerIP" + number + "=127.0.0.1\r\nNATServerPort" + number + "=" +
                    std::to_string(mNats[i].GetPort()) + "\r\n";
        }
        return page;
    }
    return "";
}
