/*
 * Loads libraries from a folder, lists their interfaces in Plugins, and hands files, options and
 * previews to them. DbLoadPlugins has to run first: DbReadPluginStates only changes entries that
 * are already listed, and loading again switches them all back on. The file dialog lists are
 * copies, so DbBuildFileFilters has to follow a change of Plugins that should show there. Calls
 * into a library go through Call, which answers 0 for a missing function or an exception.
 */
#include "database/plugins.h"

#include "database/drawing.h"
#include "foundation/engine.h"
#include "foundation/errors.h"
#include "foundation/events.h"
#include "foundation/handle.h"
#include "foundation/options.h"
#include "foundation/paths.h"
#include "foundation/temporary.h"
#include "foundation/text.h"
#include "morvelant_plugin.h"
#include "platform/system/files.h"
#include "platform/system/module.h"

#include <algorithm>
#include <cstring>
#include <map>

// DbLoadPlugins clears this list, so pointers and references into it must not be kept across a
// call that may load anew.
constinit KwLasting<std::vector<QmPlugin>> Plugins;
constinit KwLasting<std::vector<QmFileType>> OpenFileTypes, SaveFileTypes;

/// By their paths. Those with plug-ins stay loaded as long as we do: they may have left callbacks, or be at work.
static constinit KwLasting<std::map<std::u16string, Module>> Libraries;

/// Calls a function, or answers 0 when the library has none. What it throws ends that call alone.
template <class Function, class... Args>
static int32_t Call(const Module* library, const char* name, Args... args) {
    const auto function = library ? library->Find<Function>(name) : nullptr;
    if (!function) return 0;
    try {
        if constexpr (std::is_void_v<std::invoke_result_t<Function, Args...>>)
            function(args...);
        else
            return function(args...);
    } catch (...) {
    }
    return 0;
}
/// With the types that the header gives it.
#define CALL(library, function, ...) Call<decltype(&function)>(library, #function __VA_OPT__(, ) __VA_ARGS__)

/* Finding them. */

/// What a plug-in has written. It may have forgotten the end.
template <size_t size>
static std::u16string Take(char (&text)[size]) {
    // A text that fills its buffer has no end, and reading on would run past the array. So the
    // last unit becomes 0 before the conversion.
    text[size - 1] = 0;
    return std::u16string(CutText(ToUtf16(text), size - 2));
}

/// False for a kind that we have no use for.
static bool Describe(QmPlugin& plugin) {
    plugin.type = static_cast<QmPluginType>(CALL(plugin.module, QmPlug_GetIType, plugin.index));
    // The enum has a fixed underlying type and can hold whatever number came back, so the check
    // may follow the cast. A library without this function gives 0, which is turned down here.
    if (plugin.type < PluginImport || PluginLoadImage < plugin.type) return false;
    char name[64] = {}, description[256] = {}, author[64] = {}, extensions[16] = {}, filter[64] = {};
    CALL(plugin.module, QmPlug_GetIName, plugin.index, name, description, author);
    CALL(plugin.module, QmPlug_GetFileExt, plugin.index, extensions, filter);
    plugin.name = Take(name);
    plugin.description = Take(description);
    plugin.author = Take(author);
    plugin.extensions = Take(extensions);
    plugin.filter = Take(filter);
    if (const auto* info = plugin.module->Find<const QmPlugInfo*>("QmPlug_Info")) {
        // Take writes into its text, so it gets a copy and the library's own data stays as it is.
        QmPlugInfo own = *info;
        std::copy_n(own.version, std::size(own.version), plugin.version);
        plugin.copyright = Take(own.copyright);
    }
    plugin.has_options = plugin.module->Find<void*>("QmPlug_DlgOptions");
    return true;
}

void DbLoadPlugins() {
    constexpr int32_t most_in_library = 100;
    constexpr size_t longest_name = 15;
    Plugins->clear();
    const std::u16string folder = KwJoinPath(KwEngine().library_folder, u"");
    for (const FileInfo& file : ListFiles(folder, u"qmplug")) {
        const std::u16string path = folder + file.name;
        // A path known from an earlier run yields the library that is already loaded. Pointers to
        // map values stay good when other entries come or go, so a plug-in can keep one in module.
        const auto [library, is_new] = Libraries->try_emplace(path, path);
        const size_t before = Plugins->size();
        QmPlugin plugin;
        plugin.library = CutText(file.name.substr(0, file.name.rfind(u'.')), longest_name);
        plugin.file_time = file.change_time;
        plugin.file_size = file.size;
        plugin.module = &library->second;
        const int32_t count = CALL(plugin.module, QmPlug_CountIfaces);
        // A count above 100 passes over the whole library, not just the rest. The index also moves
        // on past a refused interface, while ids have no gaps: if the second of three is refused
        // in the first library, the ids 1 and 2 go with the indexes 0 and 2.
        for (; plugin.index < count && count <= most_in_library; ++plugin.index) {
            plugin.id = Plugins->size() + 1;
            if (Describe(plugin)) Plugins->push_back(plugin);
        }
        if (is_new && Plugins->size() == before) Libraries->erase(library);
    }
}

/* Which are switched on. */

/// Takes the number off the end of a line, with the blank before it.
static bool TakeLastInt(std::u16string_view& line, int32_t& value) {
    // Called twice for a line: "My Tools 2 1" gives 1, then 2, and leaves "My Tools". The line is
    // shortened even if its end is no number, so it is of no use after false.
    const size_t blank = line.rfind(u' ');
    if (blank == line.npos) return false;
    std::u16string_view number = line.substr(blank + 1);
    line = line.substr(0, blank);
    return TakeInt(number, value) && number.empty();
}

bool DbReadPluginStates(const std::u16string& path) {
    File file(path, File::ReadText);
    for (std::string bytes; file.GetLine(bytes);) {
        // Blanks at the end have to go, or TakeLastInt would find the last one with no number
        // behind it.
        const std::u16string text = ToUtf16(bytes.substr(0, bytes.find_last_not_of(" \n") + 1));
        std::u16string_view name = text;
        int32_t index, enabled;
        // A library's name may have blanks, too.
        if (!TakeLastInt(name, enabled) || !TakeLastInt(name, index)) continue;
        const auto found = std::find_if(Plugins->begin(), Plugins->end(), [&](const QmPlugin& plugin) {
            return plugin.index == index && EqualNoCase(plugin.library, name);
        });
        if (found != Plugins->end()) found->enabled = enabled;
    }
    return file.IsOpen();
}

bool DbWritePluginStates(const std::u16string& path) {
    File file(path, File::WriteText);
    for (const QmPlugin& plugin : *Plugins)
        file.Put(ToUtf8(FormatText(u"%s %d %d\n", plugin.library, plugin.index, plugin.enabled)));
    return file.Close();
}

/* Their options. Each may do anything, even start the engine anew. */

void DbLoadPluginOptions() {
    // Goes by index and asks for the size each time, because a plug-in may cause the list to be
    // rebuilt during its call; an iterator would then dangle.
    for (size_t i = 0; i < Plugins->size(); ++i)
        if (const QmPlugin& plugin = (*Plugins)[i]; plugin.has_options)
            CALL(plugin.module, QmPlug_LoadOptions, KwGetConfigFolder().c_str());
}

void DbShowPluginOptions(const QmPlugin& plugin, HWND owner) {
    if (!plugin.has_options) return;
    // They are kept there.
    KwMakeConfigFolder();
    CALL(plugin.module, QmPlug_DlgOptions, plugin.index, owner, KwEngine().save_recent_at_once);
}

/// The library of that name, if its first plug-in has options.
static const Module* FindWithOptions(std::u16string_view library) {
    const auto found = std::find_if(Plugins->begin(), Plugins->end(),
                                    [&](const QmPlugin& plugin) { return EqualNoCase(plugin.library, library); });
    return found != Plugins->end() && found->has_options ? found->module : nullptr;
}

void DbGetPluginOption(std::u16string_view library, int32_t option, void* buffer) {
    // Without such a library or function the buffer stays as the caller left it.
    CALL(FindWithOptions(library), QmPlug_GetOption, option, buffer);
}

int32_t DbSetPluginOption(std::u16string_view library, int32_t option, int32_t value, bool flag) {
    KwMakeConfigFolder();
    return CALL(FindWithOptions(library), QmPlug_SetOption, option, value, flag);
}

/* Files. */

static std::vector<std::u16string> GetExtensions(const QmPlugin& plugin) {
    std::vector<std::u16string> extensions;
    for (std::u16string_view rest = plugin.extensions; !rest.empty();) {
        const size_t end = std::min(rest.find(u','), rest.size());
        if (end) extensions.emplace_back(rest.substr(0, end));
        // The cut is limited to what is left, as remove_prefix may not go past the end. From
        // "dxf,,dwg" come dxf and dwg, since the empty piece has end 0 and is left out.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return extensions;
}

static const QmPlugin* FindForFile(QmPluginType type, std::u16string_view file) {
    const std::u16string extension = KwGetFileExt(file);
    for (const QmPlugin& plugin : *Plugins)
        if (plugin.enabled && plugin.type == type)
            for (const std::u16string& listed : GetExtensions(plugin))
                if (EqualNoCase(listed, extension)) return &plugin;
    return nullptr;
}

/// The host does not hear of which drawing.
static void TellProgress(int32_t kind, int32_t value) {
    // The count outlasts a call. Kind 2 starts it over, and each kind 3 sends the next number in
    // place of the given value: after a 2, two calls with kind 3 send 1 and 2.
    static int32_t done = 0;
    if (kind == 2) done = 0;
    if (kind == 3) value = ++done;
    HostEvents.FioProgress.Fire(nullptr, kind, value, nullptr);
}

bool DbImportDrawing(QmDrawing& drawing, const std::u16string& file, std::u16string& message) {
    const QmPlugin* const plugin = FindForFile(PluginImport, file);
    // It might also load the file that it was asked to load.
    if (!plugin || drawing.lent) return false;
    const KwTemporary lent(drawing.lent, true), importing(drawing.importing, true);
    const std::u16string name = drawing.GetFileName();
    // The old content is gone from here on, even if the plug-in then fails. The name is a copy
    // taken before, so it can be put back.
    drawing.InitNew();
    drawing.SetFileName(name);
    char16_t text[256] = {};
    const bool done = CALL(plugin->module, QmPlug_Import, plugin->index, KwToHandle(&drawing),
                           GetRealPath(file).c_str(), TellProgress, text);
    text[std::size(text) - 1] = 0;
    message = text;
    return done;
}

bool DbExportDrawing(QmDrawing& drawing, const std::u16string& file, const std::vector<uint8_t>& preview) {
    const QmPlugin* const plugin = FindForFile(PluginExport, file);
    if (!plugin || drawing.lent) return false;
    const KwTemporary lent(drawing.lent, true);
    // The plug-in sees the same options, but what it changes in them lasts only for this export.
    const KwTemporary options(*Options, KwOptions(*Options));
    char16_t message[256] = {};
    const bool done = CALL(plugin->module, QmPlug_Export, plugin->index, KwToHandle(&drawing), file.c_str(),
                           preview.data(), static_cast<int32_t>(preview.size()), TellProgress, message);
    message[std::size(message) - 1] = 0;
    if (!done) KwSetFileError(message);
    return done;
}

int64_t DbGetPluginPreview(const std::u16string& file, void* picture, size_t capacity) {
    const QmPlugin* const plugin = FindForFile(PluginImport, file);
    const HGLOBAL memory = plugin ? GlobalAlloc(GMEM_MOVEABLE, capacity) : nullptr;
    if (!memory) return 0;
    const auto most = static_cast<int32_t>(std::min<size_t>(capacity, INT32_MAX));
    int32_t size = CALL(plugin->module, QmPlug_GetPreview, GetRealPath(file).c_str(), memory, most);
    const void* const made = GlobalLock(memory);
    // An answer outside 0 to most would make the copy run over the block or the caller's buffer,
    // which must hold capacity bytes. With size 0 nothing is copied, so the null from a failed
    // lock is not read.
    if (!made || size < 0 || size > most) size = 0;
    std::copy_n(static_cast<const uint8_t*>(made), size, static_cast<uint8_t*>(picture));
    GlobalUnlock(memory);
    GlobalFree(memory);
    return size;
}

/* Their types in the file dialogs. */

/// Whether it is one line for a file dialog, as in "Drawings|*.dxf|".
static bool IsFilter(std::u16string_view text) {
    // In "Drawings|*.dxf|" the bars stand at 8 and 14 of 15 units. "|*.dxf|" fails for want of a
    // name, and "A|*.a|B|*.b|" because its second bar is not the last.
    const size_t first = text.find(u'|'), last = text.rfind(u'|');
    return first != text.npos && 0 < first && first + 1 < last && last + 1 == text.size() &&
           text.find(u'|', first + 1) == last;
}

/// One for each extension. Where the plug-in's own line would spoil the others, there is a plain one.
static void AddTypes(const QmPlugin& plugin, std::vector<QmFileType>& types) {
    // The first candidate that passes is taken. "Drawings|*.dxf" passes with a bar added, while an
    // empty filter becomes "|", fails, and leaves "*.dxf|*.dxf|" for dxf.
    for (const std::u16string& extension : GetExtensions(plugin))
        for (const std::u16string& filter :
             {plugin.filter, plugin.filter + u'|', FormatText(u"*.%s|*.%s|", extension, extension)})
            if (IsFilter(filter)) {
                types.push_back({extension, filter});
                break;
            }
}

void DbBuildFileFilters(bool with_native) {
    const QmFileType binary{u"qmd", {}, u"TYPE_DRAWING"};
    const QmFileType text{u"qmt", {}, u"TYPE_DRAWING_TEXT"};
    OpenFileTypes->clear();
    SaveFileTypes->clear();
    if (with_native) {
        *OpenFileTypes = {binary};
        *SaveFileTypes = {binary, text};
    }
    for (const QmPlugin& plugin : *Plugins) {
        if (!plugin.enabled) continue;
        if (plugin.type == PluginImport) AddTypes(plugin, *OpenFileTypes);
        if (plugin.type == PluginExport) AddTypes(plugin, *SaveFileTypes);
    }
}
