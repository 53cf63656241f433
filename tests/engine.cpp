/*
 * Runs the engine inside a test as a host would, and turns the callbacks it fires into text. The
 * constructor makes a temporary folder, sets the environment, attaches the engine and starts it if
 * asked; the destructor takes this back, so that the next test starts afresh. In between,
 * RecordEvents fills HostEvents with instances of Record, which find the running TestEngine
 * through `current` and append to `events` until TakeEvents empties the list.
 */
#include "tests/engine.h"

#include "foundation/errors.h"
#include "foundation/hotkeys.h"
#include "foundation/language.h"
#include "platform/windows/questions.h"

#include <unistd.h>

/// Under the address sanitizer, too, memory that is not there is refused and not the end. memory_test.cpp takes the place
/// of `new` for our own code, but not everywhere of `delete`.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return "allocator_may_return_null=1:alloc_dealloc_mismatch=0";
}

/// Fontconfig keeps offsets where the sanitizer looks for pointers.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig";
}

namespace {

// The callbacks take no pointer of our own, so they reach the running test through this one. It is
// null while no TestEngine lives.
TestEngine* current;

void Add(FiredEvent& event, int32_t value) { event.what += ' ' + std::to_string(value); }
void Add(FiredEvent& event, double value) {
    char text[32];
    std::snprintf(text, sizeof text, " %.10g", value);
    event.what += text;
}
void Add(FiredEvent& event, double* value) { Add(event, *value); }
void Add(FiredEvent& event, void* handle) { event.handles.push_back(handle); }
void Add(FiredEvent& event, const char16_t* text) {
    if (text) event.what += ' ' + std::filesystem::path(text).string();
}

template <auto slot>
const char* name;

template <auto slot, class... Args>
void Record(Args... args) {
    FiredEvent event{name<slot>, {}};
    (Add(event, args), ...);
    current->events.push_back(event);
    if (current->during) current->during(event);
    // Looked up after `during`, which may still set the answer to this very event.
    const auto answer = current->answers.find(name<slot>);
    if (answer != current->answers.end()) qmEventReturnCode(answer->second);
}

template <auto slot, class... Args>
void Listen(const char* called, void (*&callback)(Args...)) {
    name<slot> = called;
    callback = Record<slot, Args...>;
}

}  // namespace

static std::filesystem::path MakeFolder() {
    // mkdtemp writes over the six X in place, so the name must be a string that can be changed. If
    // it fails, the path is empty.
    std::string name = (std::filesystem::temp_directory_path() / "morvelant.XXXXXX").string();
    return mkdtemp(name.data()) ? name : std::string();
}

TestEngine::TestEngine(Kept kept, bool start) : folder(MakeFolder()) {
    if (kept == WithConfig) std::filesystem::create_directory(folder / "Config");
    // The user's settings and papers are none of the tests' business.
    for (const char* const place : {"XDG_CONFIG_HOME", "HOME"}) setenv(place, user_folder.c_str(), true);
    current = this;
    KwOnProcessAttach(folder.u16string());
    if (start) qmInitialize();
}

TestEngine::~TestEngine() {
    // Comes first, so that what the engine fires while it stops is no longer recorded.
    HostEvents = {};
    while (KwEngine().start_count) qmUninitialize(0);
    KwLangReset();
    KwBuiltInStrings().id = KwCurrentStrings().id = 1;
    KwClearHotKeyTable();
    CommandAliasList->DeleteAll();
    LastErrorCode = ErrNone;
    KwSetFileError(nullptr);
    ResetQuestions();
    std::error_code ignored;
    std::filesystem::remove_all(folder, ignored);
    std::filesystem::remove_all(user_folder, ignored);
    current = nullptr;
}

void TestEngine::RecordEvents() {
// The member's address gives each event its own instance of Record, and its spelling is the key
// used in `answers`.
#define LISTEN(event) Listen<&HostEventTable::event>(#event, HostEvents.event.callback)
    LISTEN(MouseMove), LISTEN(MouseDown), LISTEN(MouseUp), LISTEN(MouseDblClk), LISTEN(MouseSnap);
    LISTEN(MouseLeave), LISTEN(MouseWheel), LISTEN(KeyDown), LISTEN(Paint), LISTEN(Zoom), LISTEN(SelectView);
    LISTEN(GetPoint), LISTEN(AddCommand), LISTEN(CmdStart), LISTEN(CmdFinish), LISTEN(CmdString);
    LISTEN(CmdMouseDown), LISTEN(CmdMouseUp), LISTEN(CmdMouseMove), LISTEN(AddEntity), LISTEN(Regen);
    LISTEN(FioProgress), LISTEN(Selection), LISTEN(PropChanged), LISTEN(GripSelect), LISTEN(GripMove);
    LISTEN(EntErase), LISTEN(EntMove), LISTEN(EntRotate), LISTEN(EntScale), LISTEN(EntMirror), LISTEN(EntProp);
    LISTEN(Help), LISTEN(AddStr), LISTEN(FontReplace);
#undef LISTEN
}

std::string TestEngine::TakeEvents() {
    std::string all;
    for (const FiredEvent& event : events) all += (all.empty() ? "" : "; ") + event.what;
    events.clear();
    return all;
}
