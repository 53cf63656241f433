// unused.cpp: functions that older hosts still call. They do nothing.
#include "morvelant.h"

int32_t qmIndicCreate(int32_t, int32_t) { return 0; }
int32_t qmIndicSetRange(int32_t, int32_t) { return 0; }
int32_t qmIndicSetPos(int32_t) { return 0; }
int32_t qmIndicSetText(int32_t) { return 0; }
int32_t qmIndicStep() { return 0; }
int32_t qmIndicDestroy() { return 0; }

int32_t qmTinAddPtype(void*, int32_t, int32_t, int32_t) { return 0; }
int32_t qmTinPtypeDialog(void*, int32_t, int32_t) { return 0; }
int32_t qmTinDelPtype(int32_t, int32_t) { return 0; }
int32_t qmTinPtypeGetByName(int32_t, int32_t) { return 0; }
int32_t qmTinPtypeGetFirst(int32_t) { return 0; }
int32_t qmTinPtypeGetNext(int32_t, int32_t) { return 0; }
