/*
 * Serves a minimal HTTP page that tells games where the router and the Nats listen, and takes
 * commands for tests through the same port. Connections are gathered in mReaders, and each is read
 * a piece at a time until its header is complete, so that a slow reader doesn't hold up the rest
 * of the service. One answer is sent per connection, which is then dropped.
 */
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
        // A blank line ends the header. Until it comes, the reader stays unless it has closed,
        // failed or sent more than 10000 bytes; having nothing to read yet is no failure.
        if (reader.request.find("\r\n\r\n") == std::string::npos) {
            return received == 0 || (received < 0 && reader.socket.GetError() != net::WouldBlock) ||
                   reader.request.size() > 10000;
        }
        // In "GET /jvinit.php HTTP/1.1" the path starts at 4 and the next space is at 15, which
        // gives 11 characters. Without a second space the path runs to the end of the request.
        const std::size_t start = reader.request.find(' ') + 1;
        const std::string page =
            MakePage(std::string_view(reader.request).substr(start, reader.request.find(' ', start) - start),
                     reader.socket);
        const std::string answer =
            "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(page.size()) + "\r\n\r\n" + page;
        reader.socket.Send(std::as_bytes(std::span(answer)));
        return true;
    });
}

std::string Service::MakePage(std::string_view path, const net::Socket& reader)
{
    const std::string_view name = path.substr(0, path.find('?'));
    if (name == "/jvinit.php") {
        // The address at which this reader reached the machine, so the ports named below are
        // offered on the same one.
        const std::string host = net::Format(reader.GetOwnAddress());
        std::string page = "[Servers]\r\nRouterIP0=" + host +
                           "\r\nRouterPort0=" + std::to_string(mListeners[kRouter].GetPort()) + "\r\n";
        for (std::size_t i = 0; i < std::size(mNats); ++i) {
            const std::string number = std::to_string(i);
            page += "NATServerIP" + number + "=" + host + "\r\nNATServerPort" + number + "=" +
                    std::to_string(mNats[i].GetPort()) + "\r\n";
        }
        return page;
    }
    std::uint32_t address = 0;
    std::uint16_t port = 0;
    if (reader.GetPeer(address, port) && net::Format(address).starts_with("127.")) { // local commands only
        // "/cut?2" gives "2". For "/quit" the start would be 6, past the end of 5 characters,
        // where substr throws; the minimum makes it 5 and the argument empty.
        RunCommand(name, std::string(path.substr(std::min(name.size() + 1, path.size()))));
    }
    return "";
}

// "/refuse?lobby12=7" refuses these requests from now on with this error code, "/silent?router102" leaves
// them unanswered, "/forgive" ends both. "/cut?2" closes the links of all clients of a role, "/guest?Ann"
// announces a player, "/quit" ends the program.
void Service::RunCommand(std::string_view command, const std::string& argument)
{
    if (command == "/refuse") {
        const std::size_t equals = argument.find('=');
        // Without "=" the whole argument is the key and the error code is 0.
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
                // The client stays in the list during this loop; Service::Update removes it once
                // its link reports the end.
                client.link->Close();
            }
        }
    } else if (command == "/guest") {
        AddGuest(argument);
    } else if (command == "/quit") {
        // Service::Update still finishes its pass, so this request gets its answer before the
        // program ends.
        mHasEnded = true;
    }
}
