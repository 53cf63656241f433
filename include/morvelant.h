/* morvelant.h: the whole public interface of the drawing engine.
 *
 * Conventions: a handle is a `void*`, a text is UTF-16 (`const char16_t*`) and ends with 0, a whole number is an
 * `int32_t`, a coordinate or length a `double`. Results come back through pointers. A function that fails, or is given
 * a handle of the wrong kind, answers 0. Everything is called from one thread.
 */
#ifndef MORVELANT_H
#define MORVELANT_H

#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#ifndef MORVELANT_API
#define MORVELANT_API __attribute__((visibility("default")))
#endif

#ifdef __cplusplus
extern "C" {
#endif

/* ---- Start and stop -------------------------------------------------------------------------------------------- */

/** Starts the engine. Calls are counted; only the first one works and answers 1. */
MORVELANT_API int32_t qmInitialize(void);

/** Takes back one start. The call that brings the count to zero shuts down, saving the settings if asked. */
MORVELANT_API int32_t qmUninitialize(int32_t save);

#ifdef __cplusplus
}
#endif

#endif
