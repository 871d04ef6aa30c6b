// A small web server on this machine, for tests of what speaks to one.
#pragma once

#include "Platform/Base/BlockedSignals.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

// A certificate that vouches for itself, in a file that can be named as trusted.
class SelfSignedCertificate {
public:
    explicit SelfSignedCertificate(const std::string& hostName)
        : key(EVP_EC_gen("P-256"), &EVP_PKEY_free), certificate(X509_new(), &X509_free) {
        X509_set_version(certificate.get(), 2);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate.get()), 1);
        X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -3600);
        X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
        X509_set_pubkey(certificate.get(), key.get());
        X509_NAME* name = X509_get_subject_name(certificate.get());
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>(hostName.c_str()), -1, -1, 0);
        X509_set_issuer_name(certificate.get(), name);
        X509_EXTENSION* names =
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, ("DNS:" + hostName).c_str());
        X509_add_ext(certificate.get(), names, -1);
        X509_EXTENSION_free(names);
        X509_sign(certificate.get(), key.get(), EVP_sha256());
    }

    void Save(const std::string& path) const {
        std::FILE* file = std::fopen(path.c_str(), "w");
        PEM_write_X509(file, certificate.get());
        std::fclose(file);
    }

    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key;
    const std::unique_ptr<X509, decltype(&X509_free)> certificate;
};

// Each connection carries one request.
class LoopbackServer {
public:
    // Gives the whole answer to a whole request. Without one the server keeps silent.
    using Answer = std::function<std::optional<std::string>(const std::string& request)>;

    explicit LoopbackServer(Answer answerFunction, const SelfSignedCertificate* certificate = nullptr)
        : answer(std::move(answerFunction)),
          context(nullptr, &SSL_CTX_free),
          listener(socket(AF_INET, SOCK_STREAM, 0)) {
        if (certificate) {
            context.reset(SSL_CTX_new(TLS_server_method()));
            SSL_CTX_use_certificate(context.get(), certificate->certificate.get());
            SSL_CTX_use_PrivateKey(context.get(), certificate->key.get());
        }
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof address;
        bind(listener, reinterpret_cast<sockaddr*>(&address), length);
        listen(listener, 16);
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &length);
        port = ntohs(address.sin_port);
        const Platform::BlockedSignals blocked; // above all that of a closed connection
        acceptor = std::thread([this] { Accept(); });
    }

    ~LoopbackServer() {
        stopped = true;
        shutdown(listener, SHUT_RDWR);
        acceptor.join();
        for (Connection& connection : connections) {
            shutdown(connection.descriptor, SHUT_RDWR);
            connection.thread.join();
            close(connection.descriptor);
        }
        close(listener);
    }

    LoopbackServer(const LoopbackServer&) = delete;
    LoopbackServer& operator=(const LoopbackServer&) = delete;

    std::string GetAddress(const std::string& host = "127.0.0.1") const {
        return (context ? "https://" : "http://") + host + ":" + std::to_string(port);
    }

    static std::string MakeAnswer(int status, const std::string& body, const std::string& headers = "") {
        return "HTTP/1.1 " + std::to_string(status) + " X\r\nConnection: close\r\n" + headers +
               "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
    }

private:
    struct Connection {
        int descriptor;
        std::thread thread;
    };

    void Accept() {
        while (!stopped) {
            const int descriptor = accept(listener, nullptr, nullptr);
            if (descriptor >= 0)
                connections.push_back({descriptor, std::thread([this, descriptor] { Serve(descriptor); })});
        }
    }

    void Serve(int descriptor) const {
        const std::unique_ptr<SSL, decltype(&SSL_free)> secure(context ? SSL_new(context.get()) : nullptr,
                                                               &SSL_free);
        if (secure) {
            SSL_set_fd(secure.get(), descriptor);
            if (SSL_accept(secure.get()) != 1)
                return;
        }
        std::string request;
        char buffer[4096];
        while (!IsComplete(request)) {
            const auto count = secure ? SSL_read(secure.get(), buffer, sizeof buffer)
                                      : static_cast<int>(read(descriptor, buffer, sizeof buffer));
            if (count <= 0)
                return;
            request.append(buffer, count);
        }
        const auto text = answer(request);
        if (!text)
            return;
        const auto size = static_cast<int>(text->size());
        if (secure) {
            SSL_write(secure.get(), text->data(), size);
            SSL_shutdown(secure.get());
        } else if (write(descriptor, text->data(), size) != size) {
            return;
        }
        shutdown(descriptor, SHUT_WR);
    }

    static bool IsComplete(const std::string& request) {
        const auto end = request.find("\r\n\r\n");
        const auto length = request.find("Content-Length:");
        const std::size_t bodySize = length < end ? std::stoul(request.substr(length + 15)) : 0;
        return end != request.npos && request.size() >= end + 4 + bodySize;
    }

    const Answer answer;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context;
    const int listener;
    int port = 0;
    std::atomic<bool> stopped = false;
    std::vector<Connection> connections; // touched by the acceptor alone while it runs
    std::thread acceptor;
};
