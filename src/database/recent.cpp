#include "database/recent.h"

QmRecentFiles RecentFiles;

bool QmRecentFiles::Load(const std::u16string&) { return false; }
