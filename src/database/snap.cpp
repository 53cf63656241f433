#include "database/snap.h"

void QmSnapChoice::Add(QmOsnapMode offered, const CGePoint& at) {
    if (!(request.modes & offered)) return;
    const double away = GeDistance(request.cursor, at);
    if (!(away < distance)) return;
    kind = offered;
    point = at;
    distance = away;
}

void QmSnapChoice::Defer(QmOsnapMode offered, QmDbEntity* entity) {
    if (!(request.modes & offered)) return;
    request.kind = offered;
    request.point = request.cursor;
    request.deferred = entity;
}

bool QmSnapChoice::Answer() {
    if (!kind) return false;
    request.kind = kind;
    request.point = point;
    request.distance = distance;
    return true;
}
