#include "commands/insert.h"

constinit KwLasting<QmInsertSettings> InsertSettings;
