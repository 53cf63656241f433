// monkey.cpp: a host without sense. It shows two drawings that hold every kind of entity, and calls every function of the
// interface at random, from inside callbacks and while dialogs are open, too, with handles of the right and the wrong
// kind. It clicks and types into whatever windows there are, lets messages through while files are read and views are
// made, and destroys controls. In the end its windows have to be usable, and its drawings to be saved and loaded.
//
//     tools/build sanitize monkey
//     build/sanitize/tests/monkey 1 1000             the seeds 1 to 1000, each in a process of its own
//     build/sanitize/tests/monkey 17 1 pline         the seed 17, mostly with functions whose names contain "pline"
//
// It types names of files, too: who runs it as root finds drawings in the root folder.
//
// A failing seed leaves its calls and what the sanitizer said in monkey.SEED.
#include "database/block.h"
#include "foundation/object.h"
#include "morvelant.h"
#include "morvelant_windows.h"
#include "platform/system/utf.h"
#include "tests/engine.h"
#include "tests/platform/noting_presenter.h"

#include <fcntl.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstring>
#include <fstream>
#include <random>
#include <set>
#include <sstream>
#include <tuple>

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
static bool IsFreed(void* handle) { return __asan_address_is_poisoned(handle); }
#else
// Dead handles stay readable.
static bool IsFreed(void*) { return false; }
#endif

namespace {

/// A host's buffer for what a function writes.
struct Room {
    alignas(8) char bytes[4096] = {};
};

class Monkey {
public:
    Monkey(unsigned seed, std::string favourites) : random(seed), favourites(std::move(favourites)) {
        SetPrinterFile((engine.folder / "print.pdf").u16string().c_str());
        std::ofstream(engine.folder / "old.qmd") << "QMD0010 is older than what anybody can read";
        std::filesystem::copy_file(TEST_DATA "/drawings/kinds.qmt", kinds);
        // Where dialogs begin to look, and save.
        std::filesystem::current_path(engine.folder);
        setenv("HOME", engine.folder.c_str(), true);
    }
    void Play(int calls);

    /// Values by the names of their parameters.
    void* AnyHandle(const std::string& name);
    double AnyReal(const std::string& name);
    int32_t AnyInteger(const std::string& name);
    const char16_t* AnyText(const std::string& name);
    void* NewRoom() { return rooms[Below(std::size(rooms))].bytes; }

    void Keep(void* handle);
    /// After a call that answered something: its parameter `name` takes objects like this one.
    template <class T>
    void Learn(const std::string& name, const T& argument) {
        if constexpr (std::is_same_v<T, void*>)
            if (IsPointer(argument) && !IsFreed(argument)) accepted[name].insert(KindOf(argument));
    }
    void Log(const std::string& text);

private:
    std::mt19937 random;
    const std::string favourites;
    TestEngine engine;
    /// A drawing with an entity of each kind.
    const std::u16string kinds = (engine.folder / "kinds.qmt").u16string();
    std::vector<void*> handles;
    std::vector<HWND> windows;
    Room rooms[4];
    /// Which kinds of objects a parameter has been seen to take.
    std::map<std::string, std::set<std::pair<uint64_t, int>>> accepted;
    int depth = 0, idle = 0;

    size_t Below(size_t limit) { return std::uniform_int_distribution<size_t>(0, limit - 1)(random); }
    bool Chance(int percent) { return Below(100) < static_cast<size_t>(percent); }
    /// Behind the virtual table, which a dead one may have lost, stands the word that tells what it is.
    static uint64_t GetWord(void* handle) { return static_cast<const uint64_t*>(handle)[1]; }
    /// Windows and drawing tools are small numbers.
    static bool IsPointer(void* handle) { return reinterpret_cast<uintptr_t>(handle) >> 44; }
    static bool IsLive(void* handle, uint64_t kind) { return handle && !IsFreed(handle) && GetWord(handle) == kind; }
    static std::pair<uint64_t, int> KindOf(void* handle) {
        const uint64_t word = GetWord(handle);
        return {word, word == TagEntity || word == TagRecord ? static_cast<CKwObject*>(handle)->kind : 0};
    }
    /// A window of the host with a drawing window in it.
    struct Sheet {
        HWND host = nullptr;
        void *window = nullptr, *drawing = nullptr;
    };
    Sheet sheets[2];

    void Open(Sheet& sheet);
    void KeepRecords(void* drawing);
    void CallOne();
    void CallInside();
    void RunCommand();
    void Drive();
    void GoOn();
    void Hear(const FiredEvent& event);
    void Check();
    void Expect(bool holds, const char* what);
    static BOOL WhenIdle(void* data);
};

struct Call {
    std::string name;
    std::vector<std::string> parameters;
    void (*make)(Monkey&, const Call&);
};

template <class T>
T Any(Monkey& monkey, const std::string& name, std::ostream& log) {
    T value;
    log << ' ' << name << '=';
    if constexpr (std::is_same_v<T, double>) {
        log << (value = monkey.AnyReal(name));
    } else if constexpr (std::is_integral_v<T>) {
        log << (value = monkey.AnyInteger(name));
    } else if constexpr (std::is_same_v<T, const char16_t*>) {
        value = monkey.AnyText(name);
        log << 'u' << '"' << (value ? std::filesystem::path(value).string() : "0") << '"';
    } else if constexpr (std::is_same_v<T, void*>) {
        log << (value = monkey.AnyHandle(name));
    } else {
        value = static_cast<T>(monkey.NewRoom());
        log << "out";
    }
    return value;
}

template <class R, class... Args>
void Make(Monkey& monkey, const Call& call, R (*function)(Args...)) {
    std::ostringstream log;
    log.precision(17);
    log << call.name;
    auto name = call.parameters.begin();
    // Braces keep the order of the arguments.
    const std::tuple<Args...> arguments{Any<Args>(monkey, *name++, log)...};
    monkey.Log(log.str());
    if constexpr (std::is_void_v<R>) {
        std::apply(function, arguments);
    } else {
        const R result = std::apply(function, arguments);
        if (!result) return;
        if constexpr (std::is_same_v<R, void*>) monkey.Keep(result);
        name = call.parameters.begin();
        std::apply([&](const auto&... argument) { (monkey.Learn(*name++, argument), ...); }, arguments);
    }
}

std::vector<std::string> Words(const char* text) {
    std::vector<std::string> words;
    std::istringstream stream(text);
    for (std::string word; stream >> word;) words.push_back(word.substr(0, word.find(',')));
    return words;
}

const Call Calls[] = {
#define CALL(name, parameters) \
    {#name, Words(parameters), [](Monkey& monkey, const Call& call) { Make(monkey, call, &name); }},
#include "calls.inc"
#undef CALL
};

/// These start and stop the engine, take raw memory of the host, replace the callbacks, or may make huge pictures.
bool IsLeftOut(const Call& call) {
    static const std::set<std::string> names = {"qmInitialize",     "qmUninitialize",     "qmDrwLoadMem",
                                                "qmDrwSaveMem",     "qmAddFontBin",       "qmAddFontRes",
                                                "qmExtractPreview", "qmTextOut",          "qmExtractFileInfo",
                                                "qmPropGetStrA",    "qmViewRasterizeMem", "qmViewRasterize"};
    return names.contains(call.name) || call.name.starts_with("qmOnEvent");
}

void Monkey::Log(const std::string& text) {
    const std::string line = std::string(2 * depth, ' ') + text + '\n';
    if (write(STDOUT_FILENO, line.data(), line.size()) < 0) std::abort();
}

void Monkey::Keep(void* handle) {
    if (IsWindow(handle)) {
        windows.push_back(handle);
    } else if (IsPointer(handle)) {
        handles.push_back(handle);
    }
}

void* Monkey::AnyHandle(const std::string& name) {
    if (name == "parent") return windows.empty() || Chance(50) ? nullptr : windows[Below(windows.size())];
    if (name == "before" ? Chance(60) : Chance(5)) return nullptr;
    std::erase_if(handles, [](void* handle) { return IsFreed(handle) || !GetWord(handle); });
    if (handles.empty()) return nullptr;
    const auto known = accepted.find(name);
    for (int attempt = 0; attempt < 60; ++attempt) {
        void* const handle = handles[Below(handles.size())];
        if (known == accepted.end() || attempt == 59 || known->second.contains(KindOf(handle)) || Chance(1))
            return handle;
    }
    return nullptr;
}

double Monkey::AnyReal(const std::string& name) {
    static const double odd[] = {0,    -0.0,     1e-9,     1e-300, 1e17, -1e17,    1e300,       -1e300,
                                 M_PI, M_PI / 2, 2 * M_PI, -1,     1e7,  INFINITY, std::nan("")};
    if (Chance(8)) return odd[Below(std::size(odd))];
    const double value = static_cast<int>(Below(2001)) / 10.0 - 100;
    if (name.find("angle") != std::string::npos || name == "rotation" || name == "sweep") return value / 30;
    return name == "scale" || name == "factor" ? std::abs(value) / 50 : value;
}

int32_t Monkey::AnyInteger(const std::string& name) {
    if (name == "property") {
        // Where the properties of all kinds lie.
        static const int ranges[][2] = {{1, 620}, {1000, 1420}, {3001, 3060}, {3101, 3400}, {3401, 3800}, {5001, 5060}};
        const auto& range = ranges[Below(std::size(ranges))];
        return range[0] + static_cast<int>(Below(range[1] - range[0]));
    }
    if (name == "command") {
        // Where the commands lie.
        static const int ranges[][2] = {{2, 10}, {101, 131}, {201, 246}, {301, 336}, {401, 426}, {501, 518}};
        const auto& range = ranges[Below(std::size(ranges))];
        return range[0] + static_cast<int>(Below(range[1] - range[0]));
    }
    static const int odd[] = {-1, -2147483647 - 1, 2147483647, 65536, 255, 256};
    if (Chance(4)) return odd[Below(std::size(odd))];
    return static_cast<int>(name == "width" || name == "height" ? Below(900) : Below(Chance(70) ? 3 : 40));
}

const char16_t* Monkey::AnyText(const std::string& name) {
    static const std::u16string folder = engine.folder.u16string();
    static const std::u16string files[] = {
        folder + u"/a.qmd", folder + u"/b.qmt", folder + u"/no/c.qmd", folder, u"", folder + u"/old.qmd", kinds,
        u"<Dialog>",        u"<Recent>"};
    static const std::u16string long_text(3000, u'x');
    static const char16_t* const texts[] = {u"a",
                                            u"b",
                                            u"A",
                                            u"0",
                                            u"Standard",
                                            u"1, 2, 3",
                                            u"",
                                            u"%s%n",
                                            u"A,1,-1",
                                            u"simplex",
                                            u"Line 1\r\nLine 2",
                                            u"7",
                                            u"1F",
                                            long_text.c_str()};
    if (Chance(3)) return nullptr;
    if (name == "file") return files[Below(std::size(files))].c_str();
    return texts[Below(std::size(texts))];
}

void Monkey::CallOne() {
    const Call* call;
    do {
        call = &Calls[Below(std::size(Calls))];
        std::string lower = call->name;
        std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return std::tolower(c); });
        if (!favourites.empty() && lower.find(favourites) == std::string::npos && Chance(80)) continue;
    } while (IsLeftOut(*call) || (call->name == "qmDeleteDrawing" && Chance(80)));
    call->make(*this, *call);
}

void Monkey::CallInside() {
    if (depth >= 3) return;
    ++depth;
    Chance(10) ? RunCommand() : CallOne();
    --depth;
}

/// In one of the two windows, as their users do.
void Monkey::RunCommand() {
    const Sheet& sheet = sheets[Below(2)];
    if (!IsLive(sheet.window, SignWindow)) return;
    const int command = AnyInteger("command"), parameter = static_cast<int>(Below(3));
    Log("command " + std::to_string(command) + ' ' + std::to_string(parameter));
    qmWndExeCommand(sheet.window, command, parameter);
}

/// With all that stands in it.
void AddWindows(HWND window, std::vector<HWND>& all) {
    all.push_back(window);
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT)) AddWindows(child, all);
}

/// Clicks, keys and moves, mostly to the window on top.
void Monkey::Drive() {
    static const UINT clicks[] = {WM_MOUSEMOVE, WM_MOUSEMOVE,   WM_LBUTTONDOWN,
                                  WM_LBUTTONUP, WM_RBUTTONDOWN, WM_RBUTTONUP};
    std::vector<HWND> all;
    for (HWND top = FindWindowExW(nullptr, nullptr, nullptr, nullptr); top; top = GetWindow(top, GW_HWNDNEXT)) {
        AddWindows(top, all);
        if (Chance(50)) break;
    }
    if (all.empty()) return;
    const Sheet& sheet = sheets[Below(2)];
    HWND const drawn = IsLive(sheet.window, SignWindow) && Chance(40) ? qmPropGetHandle(sheet.window, 308) : nullptr;
    HWND const window = drawn ? drawn : all[Below(all.size())];
    const bool is_host = window == sheets[0].host || window == sheets[1].host;
    if (!is_host && Below(300) == 0) {
        Log("DestroyWindow");
        DestroyWindow(window);
        return;
    }
    DriveClock(static_cast<int64_t>(Below(1000)));
    const UINT message = clicks[Below(std::size(clicks))];
    RECT area{};
    GetClientRect(window, &area);
    const int x = static_cast<int>(Below(std::max(area.right, 1))),
              y = static_cast<int>(Below(std::max(area.bottom, 1)));
    if (Chance(60)) {
        DriveMouse(window, message, x, y, Chance(10) ? MK_SHIFT : 0);
        if (message == WM_LBUTTONDOWN) DriveMouse(window, WM_LBUTTONUP, x, y, 0);
    } else if (Chance(20)) {
        DriveWheel(window, x, y, Chance(50) ? 120 : -120, 0);
    } else {
        static const int keys[] = {VK_RETURN, VK_ESCAPE, VK_TAB, VK_DELETE,    VK_UP, VK_DOWN,
                                   VK_SPACE,  '1',       '5',    VK_OEM_COMMA, 'A',   VK_F1 + 6};
        const int key = keys[Below(std::size(keys))];
        DriveKey(key, 1);
        DriveKey(key, 0);
    }
}

void Monkey::GoOn() {
    MSG message;
    for (int i = 0; i < 50 && PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE); ++i) {
        // That is meant for the loops around this one.
        if (message.message == WM_QUIT) return depth ? PostQuitMessage(0) : void();
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

void Monkey::Hear(const FiredEvent& event) {
    // Of drawings, too, that live only for a while.
    if (Chance(20))
        for (void* handle : event.handles) Keep(handle);
    const std::string what = event.what;
    engine.events.clear();
    if (depth >= 3) return;
    // As the bar does that shows how far the engine has come.
    const bool shows_progress = what.starts_with("FioProgress") || what.starts_with("Regen");
    if (Chance(shows_progress ? 30 : 2)) {
        Log("(" + what + ")");
        ++depth;
        Drive();
        GoOn();
        --depth;
    }
    if (Chance(10)) CallInside();
}

BOOL Monkey::WhenIdle(void* data) {
    Monkey& monkey = *static_cast<Monkey*>(data);
    // After a while whatever runs is ended, by keys or by force.
    if (++monkey.idle > 80) return 0;
    if (monkey.idle > 50) {
        DriveKey(VK_ESCAPE, 1);
        DriveKey(VK_ESCAPE, 0);
    } else {
        monkey.Drive();
        if (monkey.Chance(15)) monkey.CallInside();
    }
    return 1;
}

void Monkey::KeepRecords(void* drawing) {
    for (int table : {1, 2, 3, 4, 5, 7, 8})
        for (void* record = qmDrwGetFirstObject(drawing, table); record; record = qmDrwGetNextObject(drawing, record)) {
            Keep(record);
            if (table != 5) continue;
            for (void* entity = qmBlockGetFirstEnt(record); entity; entity = qmBlockGetNextEnt(record, entity))
                Keep(entity);
        }
}

/// What is there stays.
void Monkey::Open(Sheet& sheet) {
    if (!sheet.host) {
        WNDCLASSW known{};
        known.lpfnWndProc = DefWindowProcW;
        known.lpszClassName = u"Host";
        RegisterClassW(&known);
        sheet.host = CreateWindowExW(0, u"Host", u"", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 0, 0, 800, 600, nullptr,
                                     nullptr, nullptr, nullptr);
        Keep(sheet.host);
    }
    if (IsLive(sheet.drawing, SignDrawing) && IsLive(sheet.window, SignWindow)) return;
    if (!IsLive(sheet.drawing, SignDrawing)) {
        Keep(sheet.drawing = qmCreateDrawing());
        qmDrwLoad(sheet.drawing, kinds.c_str(), sheet.host, nullptr);
        KeepRecords(sheet.drawing);
    }
    if (!IsLive(sheet.window, SignWindow)) {
        Keep(sheet.window = qmCreateWindow(sheet.host, Below(2) * 256 + 3, 0, 0, 500, 400));
        Keep(qmPropGetHandle(sheet.window, 308));
    }
    qmWndSelectView(sheet.window, qmDrwGetFirstObject(sheet.drawing, 7));
    constexpr int zoom_extents = 403;
    qmWndExeCommand(sheet.window, zoom_extents, 0);
}

void Monkey::Expect(bool holds, const char* what) {
    if (holds) return;
    Log(std::string("FAILED: ") + what);
    std::abort();
}

/// Whatever happened, people can go on, and have not lost their work.
void Monkey::Check() {
    for (const Sheet& sheet : sheets) Expect(IsWindowEnabled(sheet.host), "a host's window is enabled");
    const std::u16string file = (engine.folder / "last.qmd").u16string();
    // Left out are blocks that are about to be deleted, and references that show nothing.
    const auto count = [](void* drawing, bool with_empty) {
        std::map<std::string, int> all;
        for (void* block = qmDrwGetFirstObject(drawing, 5); block; block = qmDrwGetNextObject(drawing, block)) {
            if (qmPropGetBool(block, 1005)) continue;
            for (void* handle = qmBlockGetFirstEnt(block); handle; handle = qmBlockGetNextEnt(block, handle)) {
                const auto& entity = *static_cast<QmDbEntity*>(handle);
                const QmDbBlock* const inserted = entity.GetReferencedBlock();
                const bool shows = with_empty || entity.kind != EntBlockRef || (inserted && inserted->CountNonErased());
                if (!entity.IsErased() && shows) ++all[ToUtf8(entity.GetTypeName())];
            }
        }
        return all;
    };
    for (const Sheet& sheet : sheets) {
        if (!IsLive(sheet.drawing, SignDrawing)) continue;
        Log("saved and loaded");
        Expect(qmDrwSave(sheet.drawing, file.c_str(), 0, nullptr), "a drawing is saved");
        void* const copy = qmCreateDrawing();
        Expect(qmDrwLoad(copy, file.c_str(), nullptr, nullptr), "a drawing is loaded");
        // There a reference may have found its block, or a block lost its only reference, which showed nothing.
        auto loaded = count(copy, true);
        for (const auto& [kind, number] : count(sheet.drawing, false))
            Expect(loaded[kind] >= number, ("each " + kind + " is in the file").c_str());
        qmDeleteDrawing(copy);
    }
}

void Monkey::Play(int calls) {
    DriveIdle(WhenIdle, this);
    for (Sheet& sheet : sheets) Open(sheet);
    engine.during = [this](const FiredEvent& event) { Hear(event); };
    engine.RecordEvents();
    for (int i = 0; i < calls; ++i) {
        idle = 0;
        Chance(20) ? RunCommand() : CallOne();
        if (Chance(30)) Drive(), GoOn();
        if (Chance(5))
            for (Sheet& sheet : sheets) Open(sheet);
    }
    engine.during = nullptr;
    DriveReset();
    Check();
    for (uint64_t kind : {SignWindow, SignDrawing})
        for (void* handle : handles)
            if (IsLive(handle, kind)) kind == SignWindow ? qmDeleteWindow(handle) : qmDeleteDrawing(handle);
}

/// Plays in a process of its own; true when that ended well.
bool PlayApart(unsigned seed, const std::string& favourites, const std::string& log) {
    const pid_t child = fork();
    if (!child) {
        const int file = open(log.c_str(), O_CREAT | O_TRUNC | O_WRONLY, 0644);
        dup2(file, STDOUT_FILENO);
        dup2(file, STDERR_FILENO);
        // Of processor time, so that a busy machine makes no failures.
        constexpr itimerval limit = {{}, {120, 0}};
        setitimer(ITIMER_PROF, &limit, nullptr);
        // Somebody could answer, so boxes and menus open, too.
        SetPresenter(std::make_unique<NotingPresenter>());
        Monkey(seed, favourites).Play(400);
        std::exit(0);
    }
    int status;
    waitpid(child, &status, 0);
    if (status != 0) return false;
    unlink(log.c_str());
    return true;
}

}  // namespace

int main(int count, char** arguments) {
    const unsigned first = count > 1 ? std::atoi(arguments[1]) : 1, seeds = count > 2 ? std::atoi(arguments[2]) : 100;
    const std::string favourites = count > 3 ? arguments[3] : "";
    int failed = 0;
    for (unsigned seed = first; seed < first + seeds; ++seed) {
        const std::string log = "monkey." + std::to_string(seed);
        if (PlayApart(seed, favourites, log)) continue;
        ++failed;
        std::printf("%s\n", log.c_str());
        std::fflush(stdout);
    }
    std::printf("%u seeds, %d failed\n", seeds, failed);
    return failed != 0;
}
