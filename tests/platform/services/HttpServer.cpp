/*
 * Serves a single HTTP exchange for a test. The constructor opens the port and starts a thread,
 * which accepts one connection, collects the request, sends the prepared answer and closes.
 * Request() joins that thread, so the text is read only after the thread has finished writing it.
 */
#include "HttpServer.h"

#include <cstdlib>
#include <stdexcept>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

HttpServer::HttpServer(std::string answer)
    : m_socket(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    // The port stays 0, so the system picks a free one, which Address() asks for later.
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    if (bind(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 ||
        listen(m_socket, 1) != 0)
        throw std::runtime_error("no port for the test's server");
    m_thread = std::jthread([this, answer = std::move(answer)] { Serve(answer); });
}

HttpServer::~HttpServer() {
    shutdown(m_socket, SHUT_RDWR); // Ends a wait for a request that never came.
    // Joins the thread before the socket it uses is closed.
    Request();
    close(m_socket);
}

const std::string& HttpServer::Request() {
    if (m_thread.joinable())
        m_thread.join();
    return m_request;
}

std::string HttpServer::Address() const {
    sockaddr_in address{};
    socklen_t size = sizeof address;
    getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
    return "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/";
}

void HttpServer::Serve(const std::string& answer) {
    const int connection = accept(m_socket, nullptr, nullptr);
    const auto isWhole = [&] {
        // Without a Content-Length among the headers the request never counts as whole, and
        // reading goes on until the client closes.
        const size_t end = m_request.find("\r\n\r\n");
        const size_t length = m_request.find("Content-Length: ");
        return end != std::string::npos && length < end &&
               m_request.size() >= end + 4 + std::strtoul(&m_request[length + 16], nullptr, 10);
    };
    char block[4096];
    for (ssize_t size; !isWhole() && (size = recv(connection, block, sizeof block, 0)) > 0;)
        m_request.append(block, static_cast<size_t>(size));
    const std::string text = "HTTP/1.1 " + answer;
    send(connection, text.data(), text.size(), MSG_NOSIGNAL);
    close(connection);
}
