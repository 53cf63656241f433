// drafting.h: the pages of the dialog of drafting settings.
#pragma once

#include "database/view.h"
#include "dialogs/dialog.h"

/// What they edit: the aids of a view, until the dialog is confirmed.
struct DgAids : CDorvaAids {
    const QmDbView* view;
    /// The additional angle that is chosen.
    int32_t angle = 0;
};

const DgTable<DgAids>& DgGetGridPage();
const DgTable<DgAids>& DgGetPolarPage();
const DgTable<DgAids>& DgGetSnapPage();
