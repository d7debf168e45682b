#pragma once

#include <string>
#include <thread>

// Takes one request on 127.0.0.1 and gives the answer it was made with. Has a thread, so it belongs into the
// process of a death test, never before its fork.
class HttpServer {
public:
    explicit HttpServer(std::string answer);
    ~HttpServer();

    std::string Address() const;
    // Waits for the request: its first line, headers and body as they came.
    const std::string& Request();

private:
    void Serve(const std::string& answer);

    int m_socket;
    std::string m_request;
    std::jthread m_thread;
};
