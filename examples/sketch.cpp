// sketch.cpp: a plug-in that reads and writes sketches, in which every line of text is a shape or changes the layer:
//
//     layer Walls
//     line 0 0 4000 0
//     circle 2000 1500 250
#include <morvelant.h>
#include <morvelant_plugin.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

using std::filesystem::path;

namespace {

/// The interfaces, by their indexes.
enum { Reader, Writer };

/// Tables of a drawing, kinds of entities, and properties.
enum { Layers = 1, Blocks = 5 };
enum { Line = 101, Circle = 103 };
enum { CurrentLayer = 511, EntityLayer = 3013, EntityKind = 3025, EntityErased = 3026 };

/// How many digits are written: the plug-in's option 1. It is kept in a file in the folder for settings.
int32_t digits = 15;
path digits_file;

void SetDigits(int32_t value) {
    digits = std::clamp(value, 1, 17);
    std::ofstream(digits_file) << digits;
}

void Say(char16_t* message, const std::string& text) {
    constexpr size_t most = 255;
    path(text).u16string().copy(message, most);
}

/// False for what is no line of a sketch.
bool Draw(void* drawing, const std::string& text) {
    void* const model = qmDrwGetFirstObject(drawing, Blocks);
    std::istringstream in(text);
    in.imbue(std::locale::classic());
    std::string word;
    if (!(in >> word)) return true;
    if (word == "layer") {
        std::string name;
        std::getline(in >> std::ws, name);
        const std::u16string known = path(name).u16string();
        void* layer = qmDrwGetObjectByName(drawing, Layers, known.c_str());
        if (!layer) layer = qmDrwAddLayer(drawing, known.c_str(), u"foreground", nullptr, -3);
        return qmPropPutHandle(drawing, CurrentLayer, layer);
    }
    std::vector<double> v;
    for (double value; in >> value;) v.push_back(value);
    if (!in.eof()) return false;
    if (word == "line" && v.size() == 4) return qmBlockAddLine(model, v[0], v[1], v[2], v[3]);
    if (word == "circle" && v.size() == 3) return qmBlockAddCircle(model, v[0], v[1], v[2], 0);
    return false;
}

}  // namespace

const QmPlugInfo QmPlug_Info = {{1, 0, 0, 0}, "An example, free for any use"};

int32_t QmPlug_CountIfaces() { return 2; }
int32_t QmPlug_GetIType(int32_t index) { return index == Reader ? 2 : 3; }

void QmPlug_GetIName(int32_t index, char* name, char* description, char* author) {
    std::strcpy(name, index == Reader ? "Sketch reader" : "Sketch writer");
    std::strcpy(description, "Lines and circles on their layers, as text");
    std::strcpy(author, "Morvelant");
}

void QmPlug_GetFileExt(int32_t, char* extensions, char* filter) {
    std::strcpy(extensions, "sketch");
    std::strcpy(filter, "Sketch  (*.sketch)|*.sketch|");
}

int32_t QmPlug_Import(int32_t, void* drawing, const char16_t* file, QmPlugProgress progress, char16_t* message) {
    std::ifstream in{path(file)};
    std::vector<std::string> lines;
    for (std::string line; std::getline(in, line);) {
        // Other systems end their lines with two signs.
        if (line.ends_with('\r')) line.pop_back();
        lines.push_back(line);
    }
    if (!in.eof()) Say(message, "The sketch cannot be read.");
    if (!in.eof()) return 0;
    progress(2, static_cast<int32_t>(lines.size()));
    for (size_t i = 0; i < lines.size(); ++i) {
        if (!Draw(drawing, lines[i])) {
            Say(message, "Line " + std::to_string(i + 1) + " of the sketch is wrong: " + lines[i]);
            return 0;
        }
        progress(3, 0);
    }
    return 1;
}

int32_t QmPlug_Export(int32_t, void* drawing, const char16_t* file, const void*, int32_t, QmPlugProgress,
                      char16_t* message) {
    // The old file stays until the new one is whole.
    const path made = path(file) += ".new";
    std::ofstream out{made};
    out.imbue(std::locale::classic());
    out.precision(digits);
    std::string layer;
    void* const model = qmDrwGetFirstObject(drawing, Blocks);
    for (void* entity = qmBlockGetFirstEnt(model); entity; entity = qmBlockGetNextEnt(model, entity)) {
        const int32_t kind = qmPropGetInt(entity, EntityKind);
        if (qmPropGetBool(entity, EntityErased)) continue;
        if (kind != Line && kind != Circle) {
            // Whoever saves wants to find everything again.
            Say(message, "A sketch can only keep lines and circles.");
            out.setstate(std::ios::failbit);
            break;
        }
        char own_layer[1024];
        qmPropGetStrA(entity, EntityLayer, own_layer, sizeof own_layer);
        if (layer != own_layer) out << "layer " << (layer = own_layer) << '\n';
        out << (kind == Line ? "line" : "circle");
        const std::vector<int32_t> values =
            kind == Line ? std::vector<int32_t>{3121, 3122, 3124, 3125} : std::vector<int32_t>{3201, 3202, 3204};
        for (const int32_t value : values) out << ' ' << qmPropGetFloat(entity, value);
        out << '\n';
    }
    out.close();
    std::error_code error;
    if (!out.fail()) rename(made, path(file), error);
    const bool done = !out.fail() && !error;
    if (!done) remove(made, error);
    return done;
}

/* The option. */

void QmPlug_LoadOptions(const char16_t* folder) {
    if (*folder) digits_file = path(folder) / "sketch.cfg";
    // A damaged file changes nothing: with fewer digits, drawings would be saved less exactly.
    if (int32_t kept; std::ifstream(digits_file) >> kept && 1 <= kept && kept <= 17) digits = kept;
}

void QmPlug_GetOption(int32_t option, void* buffer) {
    if (option == 1) std::memcpy(buffer, &digits, sizeof digits);
}

int32_t QmPlug_SetOption(int32_t option, int32_t value, int32_t) {
    if (option == 1) SetDigits(value);
    return option == 1;
}

void QmPlug_DlgOptions(int32_t, void* owner, int32_t) {
    char16_t text[8] = {};
    const std::string shown = std::to_string(digits);
    std::copy(shown.begin(), shown.end(), text);
    if (qmDgGetValue2(owner, -1, -1, u"Sketches", u"Digits of a number:", text, 8))
        SetDigits(std::atoi(path(text).c_str()));
}
