// edit.h: the commands that change what is selected.
#pragma once

#include "commands/command.h"

/// Takes what is selected already, or lets the user select first.
class QmEditCommand : public QmStepCommand {
public:
    bool Start(int32_t given) override;
    void OnRButtonDown(const CGePoint& at) override;
    void Finish() override;

protected:
    /// What the command was started with.
    int32_t parameter = 0;

    using QmStepCommand::QmStepCommand;

    /// Something is selected: does the work and stops, or asks for the first point.
    virtual void Begin() = 0;
};
