// strings.cpp: the host reads, changes and translates the engine's texts.
#include "foundation/engine.h"
#include "foundation/errors.h"
#include "foundation/language.h"
#include "foundation/options.h"
#include "platform/system/files.h"

#include "morvelant.h"

static std::u16string_view OrNothing(const char16_t* text) { return text ? text : u""; }

const char16_t* qmStrGet(const char16_t* key) { return KwTranslate(key); }

int32_t qmStrAdd(const char16_t* key, const char16_t* text) {
    if (!key) return 0;
    KwLangAdd(key, OrNothing(text));
    return 1;
}

/// Moves the host's enumeration of keys and answers whether it stands on one.
static bool Enumerate(std::u16string_view step) {
    auto& [built_in, current] = LangPositions;
    if (step == u"*F") {
        built_in = KwBuiltInStrings().GetFirst();
        current = KwCurrentStrings().GetFirst();
    } else if (step == u"*N") {
        if (built_in) built_in = built_in->GetNext();
        if (current) current = current->GetNext();
    } else {
        return false;
    }
    return built_in != nullptr;
}

int32_t qmStrSet(const char16_t* key, const char16_t* text) {
    if (OrNothing(key).empty()) return Enumerate(OrNothing(text));
    CKwLangStr* entry = KwLangFindToSet(KwCurrentStrings(), key);
    if (!entry) {
        LastErrorCode = ErrStringTag;
        return 0;
    }
    entry->text = OrNothing(text);
    return 1;
}

/// A bare name lies in the Languages folder; without one there is no such file.
static std::u16string GetLanguagePath(std::u16string_view file) {
    if (file.find_first_of(u"/\\") != file.npos) return std::u16string(file);
    const std::u16string& folder = KwEngine().language_folder;
    return file.empty() || folder.empty() ? std::u16string() : (folder + u'/').append(file);
}

int32_t qmStrFileLoad(const char16_t* name) {
    if (OrNothing(name).empty()) {
        KwLoadDefaultStrings();
        return 1;
    }
    File file(GetLanguagePath(name), File::Read);
    return file.IsOpen() && KwLangRead(KwCurrentStrings(), Options->rebuild_language, file);
}

int32_t qmStrFileSave(const char16_t* name, const char16_t* language, int32_t keys_only) {
    File file(GetLanguagePath(OrNothing(name)), File::Write);
    if (!file.IsOpen()) return 0;
    KwCurrentStrings().SetName(OrNothing(language));
    return KwLangWrite(KwCurrentStrings(), keys_only, file);
}
