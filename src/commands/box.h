// box.h: the commands that ask for two corners.
#pragma once

#include "commands/command.h"

class QmBoxCommand : public QmStepCommand {
public:
    explicit QmBoxCommand(QmWindow& window);

    bool Start(int32_t) override {
        Ask(First);
        return true;
    }
    void Finish() override { hides_crosshair = false; }
    bool OnText(std::u16string_view) override { return false; }
    void OnRButtonDown(const CGePoint&) override {}

protected:
    enum Step { First = 1, Second = 2 };

    /// The command stops itself when it has what it needs.
    virtual void Take(const CGeRect& box) = 0;

private:
    static const QmCmdStep Steps[];
    CGePoint corner;

    void Begin(const CGePoint& at);
    void End(const CGePoint& at);
    void ShowBox(const CGePoint& cursor);
};
