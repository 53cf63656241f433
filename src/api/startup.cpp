// startup.cpp: what happens when the library is loaded, started, stopped and unloaded.
#include "database/plugins.h"
#include "database/recent.h"
#include "fonts/fontmap.h"
#include "fonts/registry.h"
#include "foundation/engine.h"
#include "foundation/hotkeys.h"
#include "foundation/language.h"
#include "foundation/lasting.h"
#include "foundation/settings.h"
#include "geometry/intersect.h"
#include "platform/system/files.h"
#include "raster/libraries.h"
#include "view/printer.h"

#include "morvelant.h"

// Later the host may be in another folder, and a relative path of the library would lead nowhere.
__attribute__((constructor)) static void OnLoad() { KwEngine(); }

__attribute__((destructor)) static void OnUnload() {
    ImgFreeFreeImage();
    KwLastingBase::DeleteAll();
}

// A service that finds nothing goes without; none stops the others.
int32_t qmInitialize() {
    QmEngineState& engine = KwEngine();
    if (++engine.start_count > 1) return 0;
    GeCircleTolerance = GeNarrowCircleTolerance;
    KwReadSettingsFile(KwGetConfigPath(engine.settings_file));
    RecentFiles->Load(KwGetConfigPath(engine.recent_file));
    KwSetDefaultHotKeys();
    KwSetDefaultAliases();
    TxtAddBuiltInFont(109, u"simplex");
    TxtAddBuiltInFont(110, u"complex");
    TxtAddBuiltInFont(111, u"monotxt");
    TxtScanFonts();
    DbLoadPlugins();
    ImgLoadFreeImage();
    TxtReadFontMap(KwGetConfigPath(engine.font_map_file));
    DbLoadPluginOptions();
    DbReadPluginStates(KwGetConfigPath(engine.plugin_file));
    DbBuildFileFilters(!engine.hide_native_types);
    KwLoadDefaultStrings();
    ViewInitDefaultPrinter();
    ImgLoadEcwLibrary();
    return 1;
}

int32_t qmUninitialize(int32_t save) {
    QmEngineState& engine = KwEngine();
    if (engine.start_count == 0 || --engine.start_count > 0) return 0;
    if (!save) return 1;
    KwMakeConfigFolder();
    // It goes where it was read. The host may have named another folder since.
    TxtWriteFontMap();
    File settings(KwGetConfigPath(engine.settings_file), File::WriteText);
    const bool saved = KwWriteSettingsFile(settings);
    return DbWritePluginStates(KwGetConfigPath(engine.plugin_file)) && saved;
}
