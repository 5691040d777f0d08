/*
 * A tiny HTTP server for tests. The constructor binds a free local port, publishes it in url and
 * starts a thread that accepts one connection, reads the request and sends the reply. The
 * destructor wakes and joins that thread.
 */
#pragma once

#include <juce_core/juce_core.h>

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

/** Answers one request on this machine with the given bytes, or keeps silent when there are none. */
class OneRequestServer
{
public:
    explicit OneRequestServer (std::string replyToSend) : reply (std::move (replyToSend))
    {
        sockaddr_in address {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl (INADDR_LOOPBACK);
        socklen_t size = sizeof (address);

        /* Listening begins before the constructor returns, so a client can connect at once, even
           if the thread hasn't reached accept yet. */
        EXPECT_EQ (bind (listener, (sockaddr*) &address, size), 0);
        EXPECT_EQ (listen (listener, 1), 0);
        /* Port 0 let the system choose, so the actual port has to be asked for. */
        getsockname (listener, (sockaddr*) &address, &size);
        url = "http://127.0.0.1:" + juce::String (ntohs (address.sin_port));
        thread = std::thread ([this] { serve(); });
    }

    ~OneRequestServer()
    {
        /* This wakes an accept that no client has come to, or join would wait forever. The sockets
           are closed after the join, as the thread may still be using them. */
        shutdown (listener, SHUT_RDWR);
        thread.join();
        close (connection);
        close (listener);
    }

    juce::String url;
    std::string request;

private:
    void serve()
    {
        connection = accept (listener, nullptr, nullptr);
        char bytes[2000];
        /* Takes what a single read gives, at most 2000 bytes; a failed read leaves the request
           empty. */
        request = std::string (bytes, (size_t) std::max<ssize_t> (0, recv (connection, bytes, sizeof (bytes), 0)));

        if (! reply.empty())
        {
            send (connection, reply.data(), reply.size(), MSG_NOSIGNAL);
            shutdown (connection, SHUT_RDWR);
        }
    }

    const std::string reply;
    const int listener = socket (AF_INET, SOCK_STREAM, 0);
    int connection = -1;
    std::thread thread;
};

inline std::string ok (const std::string& body)
{
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string (body.size()) + "\r\n\r\n" + body;
}
