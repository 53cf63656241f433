// scan.h: pictures from scanners and cameras, which a TWAIN source manager brings.
#pragma once

#include "display/dib.h"
#include "platform/system/module.h"

#include <functional>

/* What a manager is called with; the numbers and structures are those of the protocol. */

enum ImgTwainSubject : uint16_t {
    TwainEvent = 2,
    TwainIdentity = 3,
    TwainManager = 4,
    TwainPending = 5,
    TwainInterface = 9,
    TwainPicture = 0x104
};
enum ImgTwainMessage : uint16_t {
    TwainGet = 1,
    TwainGetDefault = 3,
    TwainPictureReady = 0x101,
    TwainWantsToClose = 0x102,
    TwainWasAccepted = 0x103,
    TwainOpenManager = 0x301,
    TwainCloseManager = 0x302,
    TwainOpenSource = 0x401,
    TwainCloseSource = 0x402,
    TwainLetUserSelect = 0x403,
    TwainDisable = 0x501,
    TwainEnable = 0x502,
    TwainProcess = 0x601,
    TwainEndTransfer = 0x701
};
enum ImgTwainResult : uint16_t {
    TwainSuccess = 0,
    TwainFailure = 1,
    TwainWasForSource = 4,
    TwainWasNotForSource = 5,
    TwainHasPicture = 6
};

#pragma pack(push, 2)
struct ImgTwainIdentity {
    uint32_t id;
    uint16_t version, release, language, country;
    char info[34];
    uint16_t protocol, protocol_release;
    uint32_t groups;
    char maker[34], family[34], name[34];
};
struct ImgTwainInterface {
    uint16_t is_shown, is_modal;
    HWND parent;
};
struct ImgTwainEvent {
    MSG* message;
    uint16_t notice;
};
struct ImgTwainPending {
    uint16_t count;
    uint32_t end_of_job;
};
#pragma pack(pop)
static_assert(sizeof(ImgTwainIdentity) == 156);

using ImgTwainEntry = uint16_t (*)(ImgTwainIdentity* application, ImgTwainIdentity* source, uint32_t group,
                                   uint16_t subject, uint16_t message, void* data);
/// In place of the manager that would be looked for.
extern ImgTwainEntry ImgOwnTwainEntry;

/// While one is open, the user scans in a window of the source: whoever opened it runs a message loop meanwhile.
class ImgScanner {
public:
    /// Gets each picture.
    using Take = std::function<void(const CKwDib& picture)>;

    explicit ImgScanner(Take take) : take(std::move(take)) {}
    ~ImgScanner() { Close(); }
    ImgScanner(const ImgScanner&) = delete;

    /// Lets the user choose a source. False, and all is closed again, when there is none to be had.
    bool Open(HWND owner);
    bool IsOpen() const { return has_source; }
    /// Whether a message was meant for the source.
    bool Filter(MSG& message);

private:
    const Take take;
    Module module;
    ImgTwainEntry entry = nullptr;
    ImgTwainIdentity application{}, source{};
    HWND window = nullptr;
    bool has_manager = false, has_source = false, is_enabled = false;

    ImgTwainResult Call(ImgTwainSubject subject, ImgTwainMessage message, void* data, bool to_source = true);
    bool OpenManager();
    bool OpenSource();
    void Close();
    void Transfer();
};
