/*
 * Checks that Network::Http accepts a TLS server only if its certificate is trusted and names the
 * host asked for. Each case starts a server with a fresh certificate, saves that certificate as
 * the trusted one where the case wants it, and points SSL_CERT_FILE there before the request is
 * made. The server runs in a thread of its own that handles a single connection, and its
 * destructor joins that thread.
 */
#include "Platform/Base/BlockedSignals.h"
#include "VyxBase/Network/Http.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>
#include <netinet/in.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <memory>
#include <thread>

namespace {

// The function is part of the type, so the deleter has no state and a Handle can be made from the
// pointer alone.
template <typename Object, void (*release)(Object*)>
struct Release {
    void operator()(Object* object) const { release(object); }
};

template <typename Object, void (*release)(Object*)>
using Handle = std::unique_ptr<Object, Release<Object, release>>;

// Answers one request over TLS, with a self-signed certificate.
class SecureServer {
public:
    // The name as in a certificate, with its kind.
    explicit SecureServer(const std::string& serverName)
        : context(SSL_CTX_new(TLS_server_method())), listener(socket(AF_INET, SOCK_STREAM, 0)) {
        MakeCertificate(serverName);
        SSL_CTX_use_certificate(context.get(), certificate.get());
        SSL_CTX_use_PrivateKey(context.get(), key.get());
        // The port stays 0, so the system picks a free one, which GetURL() reads back from the
        // socket.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address);
        listen(listener, 1);
        // A thread inherits the signal mask of its creator, so the signals have to be blocked
        // before it starts.
        const Platform::BlockedSignals blocked; // above all that of a closed connection
        thread = std::thread([this] { Serve(); });
    }

    ~SecureServer() {
        // Wakes an accept() that still waits, as join() would otherwise hang when no client came.
        // The descriptor is closed only after the thread has stopped using it.
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
    }

    std::string GetURL(const std::string& host) const {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
        return "https://" + host + ":" + std::to_string(ntohs(address.sin_port));
    }

    void SaveCertificate(const std::string& path) const {
        std::FILE* file = std::fopen(path.c_str(), "w");
        PEM_write_X509(file, certificate.get());
        std::fclose(file);
    }

private:
    void MakeCertificate(const std::string& serverName) {
        X509* made = certificate.get();
        // Versions count from 0, so 2 means version 3, the one that allows extensions.
        X509_set_version(made, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(made), 1);
        X509_gmtime_adj(X509_getm_notBefore(made), -3600);
        X509_gmtime_adj(X509_getm_notAfter(made), 3600);
        X509_set_pubkey(made, key.get());
        X509_NAME* name = X509_get_subject_name(made);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("Test"),
                                   -1, -1, 0);
        X509_set_issuer_name(made, name);
        const Handle<X509_EXTENSION, X509_EXTENSION_free> names(
            X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, serverName.c_str()));
        // Adds a copy, so the handle still frees its own extension.
        X509_add_ext(made, names.get(), -1);
        // The signature covers all fields set above and therefore comes last.
        X509_sign(made, key.get(), EVP_sha256());
    }

    void Serve() const {
        const int connection = accept(listener, nullptr, nullptr);
        const Handle<SSL, SSL_free> secure(SSL_new(context.get()));
        SSL_set_fd(secure.get(), connection);
        char request[4096];
        // A client that refuses the certificate breaks off the handshake, and no answer is sent.
        if (SSL_accept(secure.get()) == 1 && SSL_read(secure.get(), request, sizeof request) > 0) {
            const std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: 6\r\n\r\nsecret";
            SSL_write(secure.get(), answer.data(), static_cast<int>(answer.size()));
            SSL_shutdown(secure.get());
        }
        close(connection);
    }

    const Handle<EVP_PKEY, EVP_PKEY_free> key{EVP_EC_gen("P-256")};
    const Handle<X509, X509_free> certificate{X509_new()};
    const Handle<SSL_CTX, SSL_CTX_free> context;
    const int listener;
    std::thread thread;
};

TEST(Certificate, HasToBeTrustedAndOfTheRightServer) {
    const TemporaryFolder folder;

    struct Case {
        const char* name;
        const char* host;
        bool isTrusted;
        const char* answer;
    };

    // In turn: the right name without trust, the same with trust, trust with a wrong name, and an
    // address in place of a name.
    constexpr Case cases[] = {{"DNS:localhost", "localhost", false, ""},
                              {"DNS:localhost", "localhost", true, "secret"},
                              {"DNS:other.example", "localhost", true, ""},
                              {"IP:::ffff:127.0.0.1", "[::ffff:127.0.0.1]", true, "secret"}};
    for (const auto& [name, host, isTrusted, answer] : cases) {
        const SecureServer server(name);
        const std::string trusted = folder / "trusted.pem";
        // Without this the variable names a file that does not exist. The folder serves all cases,
        // so an untrusted case has to come before the first trusted one.
        if (isTrusted)
            server.SaveCertificate(trusted);
        setenv("SSL_CERT_FILE", trusted.c_str(), 1);
        Network::Http http;
        http.Get(String(server.GetURL(host)));
        while (!http.WaitForCompletion())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_EQ(http.GetResponseString(), answer);
        EXPECT_EQ(http.GetErrorString().IsEmpty(), *answer != '\0') << http.GetErrorString().GetCString();
        unsetenv("SSL_CERT_FILE");
    }
}

} // namespace
