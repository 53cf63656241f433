// host.h: the commands of hosts: each input goes to the host, which answers with calls.
#pragma once

#include "view/command.h"
#include "view/window.h"

#include <map>

/// Asks for one point, for `qmWndGetPoint`.
constexpr int32_t CmdUserPoint = 32201;

class QmUserPointCommand : public QmCommand {
public:
    static constexpr size_t MaxPrompt = 62;

    std::u16string prompt;
    /// The snap for the point; 0: as set in the view.
    uint32_t snap = 0;
    bool got_point = false;
    CGePoint point;

    explicit QmUserPointCommand(QmWindow& window) : QmCommand(window) { wants_points = tells_where = true; }

    /// The parameter is the place in the window's list of points.
    bool Start(int32_t index) override;
    bool OnText(std::u16string_view text) override;
    void OnLButtonDown(const CGePoint& at) override;
    void OnRButtonDown(const CGePoint& at) override { Stop(); }
    void OnMouseMove(HDC dc, const CGePoint& at) override;
};
QmCommand* CmdMakeUserPoint(QmWindow& window);
QmUserPointCommand& CmdGetUserPoint(QmWindow& window);

class QmHostCommand : public QmCommand {
public:
    static constexpr int32_t FirstId = 30001;
    static constexpr size_t MaxText = 510, MaxTyped = 127;
    /// The step while the user selects what the command is for.
    static constexpr int32_t Selecting = 17101;

    const bool select_first;
    /// Only while the mouse moves.
    HDC rubber = nullptr;

    std::map<int32_t, CGePoint> points;
    int32_t user_ints[10] = {};
    double user_reals[10] = {};
    void* user_handles[10] = {};
    std::u16string user_text, typed_text;

    QmHostCommand(QmWindow& window, int32_t id, std::u16string_view name, bool select_first);

    bool Start(int32_t parameter) override;
    void Finish() override;
    bool OnText(std::u16string_view text) override;
    void OnLButtonDown(const CGePoint& at) override;
    void OnLButtonUp(const CGePoint& at) override;
    void OnRButtonDown(const CGePoint& at) override;
    void OnRButtonUp(const CGePoint& at) override;
    void OnMouseMove(HDC dc, const CGePoint& at) override;

private:
    int32_t parameter = 0;

    template <class Event>
    void Tell(const Event& event, int32_t button, const CGePoint& at);
    bool HasSelection() const;
};
