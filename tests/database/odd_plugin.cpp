/*
 * Answers a host's plug-in calls from one shared OddPlugin, which a test gets through GetOddPlugin
 * and fills in beforehand. Import, export, preview and option setting go to its std::function
 * members, which start empty and throw when called so, hence a test sets those it will reach.
 * Calls with no handler leave their mark in calls, in the order they came.
 */
#include "tests/database/odd_plugin.h"

#include <cstring>

static OddPlugin plugin;
OddPlugin* GetOddPlugin() { return &plugin; }

/// All of the text that there is room for, with or without its end.
static void Put(const std::string& text, char* buffer, size_t size) {
    std::memcpy(buffer, text.data(), std::min(text.size(), size));
}

const QmPlugInfo QmPlug_Info = {{1, 2, 3, 4}, "Nobody's"};

int32_t QmPlug_CountIfaces() { return plugin.interfaces; }
// A test may claim more interfaces than there are types: index 4 answers types[1].
int32_t QmPlug_GetIType(int32_t index) { return plugin.types[index % 3]; }
void QmPlug_GetIName(int32_t, char* name, char* description, char*) {
    Put(plugin.name, name, 64);
    Put(plugin.name, description, 256);
}
void QmPlug_GetFileExt(int32_t, char* extensions, char* filter) {
    Put(plugin.extensions, extensions, 16);
    Put(plugin.filter, filter, 64);
}
int32_t QmPlug_Import(int32_t index, void* drawing, const char16_t* file, QmPlugProgress progress, char16_t* message) {
    return plugin.import(index, drawing, file, progress, message);
}
int32_t QmPlug_Export(int32_t index, void* drawing, const char16_t* file, const void* preview, int32_t size,
                      QmPlugProgress progress, char16_t* message) {
    // Noted before write runs, so the mark stays even if the export fails.
    plugin.calls += " preview " + std::string(static_cast<const char*>(preview), 2);
    return plugin.write(index, drawing, file, progress, message);
}
int32_t QmPlug_GetPreview(const char16_t*, void* memory, int32_t capacity) { return plugin.preview(memory, capacity); }

void QmPlug_DlgOptions(int32_t index, void*, int32_t flag) {
    plugin.calls += " options " + std::to_string(index) + ' ' + std::to_string(flag);
}
void QmPlug_LoadOptions(const char16_t*) { plugin.calls += " load"; }
// An option's value is its own number: option 7 reads back as 7.
void QmPlug_GetOption(int32_t option, void* buffer) { std::memcpy(buffer, &option, sizeof option); }
int32_t QmPlug_SetOption(int32_t option, int32_t value, int32_t flag) { return plugin.set_option(option, value, flag); }
