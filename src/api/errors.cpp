// errors.cpp: what the host learns of the last failure.
#include "foundation/errors.h"

#include "morvelant.h"

int32_t qmGetErrorCode() { return static_cast<int32_t>(LastErrorCode); }

const char16_t* qmGetErrorStr() { return KwGetErrorText(); }
