// errors.h: the error code that exported functions leave behind, and the message of the last failed load or export.
#pragma once

#include <cstdint>

enum QmErrorCode : uint32_t {
    ErrNone = 0,
    ErrCancelled = 1,
    ErrWrongObject = 2,
    ErrFileName = 3,
    ErrLoad = 4,
    ErrSave = 5,
    ErrStringTag = 6,
    ErrBlockReference = 7,
    ErrViewReference = 8,
    ErrHatchAssoc = 9,
    ErrModelBlock = 10,
    ErrPaperBlock = 11,
    ErrMemory = 12,
};

extern uint32_t LastErrorCode;

/// Keeps the message of a load or export that failed, at most 255 characters; null or nothing when it has none.
void KwSetFileError(const char16_t* message);

/// The message of the last such failure if there is one, else the text of `LastErrorCode`. The next call overwrites it.
const char16_t* KwGetErrorText();
