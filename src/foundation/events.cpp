#include "foundation/events.h"

constinit HostEventTable HostEvents;
