#include "database/recent.h"

constinit KwLasting<QmRecentFiles> RecentFiles;

bool QmRecentFiles::Load(const std::u16string&) { return false; }
