#pragma once

#include <algorithm>
#include <memory>
#include <random>
#include <string>
#include <utility>
#include <vector>

#include "net/testing/PeerCipher.h"
#include "net/testing/PeerLink.h"

namespace Quillory {

/// A service for tests. It implements the wire format independently, and shares no code with the client.
class TestPeer {
public:
    struct Frame {
        int id;
        std::string body;
        bool operator==(const Frame&) const = default;
    };

    explicit TestPeer(std::unique_ptr<PeerLink> link_) : link(std::move(link_)) {
        for (int i = 0; i < 256; ++i) cipherState += static_cast<char>(i);
        std::mt19937 random(5);
        std::shuffle(cipherState.begin(), cipherState.end(), random);
    }

    void Poll(double now) {
        if (link->Poll(now)) {
            secured = false;
            mIncoming.clear(), mOutgoing.clear();
            ++connections;
        }
        std::string bytes = link->Take();
        if (secured && !bytes.empty()) {
            bytes = mReceive.Decrypt(bytes);
            clientSpoke = true;
        }
        mIncoming += bytes;
        while (mIncoming.size() >= 8 && mIncoming.size() >= Number(mIncoming, 0)) {
            const uint32_t size = Number(mIncoming, 0);
            Handle({static_cast<int>(Number(mIncoming, 4)), mIncoming.substr(8, size - 8)});
            mIncoming.erase(0, size);
        }
        SendPending();
    }

    /// Sends a frame. Encrypts it if the handshake is complete.
    void Send(int id, const std::string& body) { SendBytes(Make(id, body)); }
    void SendBytes(const std::string& bytes) {
        mOutgoing += secured ? mSend.Encrypt(bytes) : bytes;
        SendPending();
    }

    static std::string Make(int id, const std::string& body) {
        return Number(static_cast<uint32_t>(body.size() + 8)) + Number(id) + body;
    }
    static std::string Number(uint32_t value) {
        std::string bytes;
        for (int i = 0; i < 4; ++i) bytes += static_cast<char>(value >> 8 * i);
        return bytes;
    }

    int WrongChecks() const { return mReceive.wrongChecks; }

    std::unique_ptr<PeerLink> link;
    std::vector<Frame> frames;
    std::string cipherState;
    int block = 7;
    bool echoes = false;
    /// Maximum number of bytes to send per poll; 0 for no limit.
    size_t chunk = 0;
    /// Frames to send immediately after the answer to the handshake, encrypted.
    std::string afterHandshake;
    /// Frames to send before the answer to the handshake, unencrypted.
    std::string beforeHandshake;
    bool secured = false, clientSpoke = false;
    int connections = 0;

private:
    static uint32_t Number(const std::string& bytes, size_t offset) {
        uint32_t value = 0;
        for (int i = 4; i-- > 0;) value = value << 8 | static_cast<unsigned char>(bytes[offset + i]);
        return value;
    }

    void Handle(const Frame& frame) {
        if (frame.id == 7 && !secured) return Secure();
        frames.push_back(frame);
        if (echoes) Send(frame.id, frame.body);
    }

    void Secure() {
        // Field 1 has 256 bytes. Fields 2 to 4 are numbers below 128, which take one byte each.
        const std::string body = "\x0a\x80\x02" + cipherState + "\x10\x05\x18\x63\x20" + static_cast<char>(block);
        mOutgoing += beforeHandshake + Make(7, body);
        mSend = mReceive = PeerCipher(cipherState, 5, 0x63, block);
        secured = true;
        if (!afterHandshake.empty()) SendBytes(afterHandshake);
    }

    void SendPending() {
        const std::string part = mOutgoing.substr(0, chunk ? chunk : std::string::npos);
        mOutgoing.erase(0, part.size());
        if (!part.empty()) link->Send(part);
    }

    std::string mIncoming, mOutgoing;
    PeerCipher mSend, mReceive;
};

}  // namespace Quillory
