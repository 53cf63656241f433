// canvas.h: a display list over a small picture whose pixels a test can read.
#pragma once

#include "display/dib.h"
#include "platform/graphics/gdi.h"
#include "test_entity.h"

#include <cstring>
#include <memory>
#include <string>
#include <vector>

class Canvas {
public:
    const int width, height;
    CDispList list;
    CDispDrawParams request;

    /// One drawing unit is a pixel, and the middle pixel shows (0, 0). Everything is as in a new drawing: white on
    /// black.
    Canvas(int width, int height) : width(width), height(height) {
        bitmap = CreateCompatibleBitmap(nullptr, width, height);
        all = GetBitmapPixels(bitmap);
        request.dc = CreateCompatibleDC(nullptr);
        SelectObject(request.dc, bitmap);
        request.pixels = {0, 0, width - 1, height - 1};
        // Fractions are cut off towards the middle; half a unit aside, whole units are whole pixels on all sides of it.
        request.center = {0.5, -0.5};
        Clear();
    }
    ~Canvas() {
        DeleteDC(request.dc);
        DeleteObject(bitmap);
    }

    /// Lives as long as the canvas.
    TestEntity& Add() {
        entities.push_back(std::make_unique<TestEntity>());
        entities.back()->layer = &layer;
        return *entities.back();
    }
    /// An entity with what `build(entity)` puts into the list.
    template <class Build>
    TestEntity& Add(Build build) {
        TestEntity& entity = Add();
        list.BeginGroup(&entity);
        build(entity);
        list.EndGroup();
        return entity;
    }
    TestEntity& AddLine(double x1, double y1, double x2, double y2) {
        return Add([&](TestEntity& entity) { list.AddLine(&entity, {x1, y1}, {x2, y2}, false); });
    }

    void Clear() { PatBlt(0x000000); }
    void PatBlt(COLORREF color) {
        const RECT all{0, 0, width, height};
        const HGDIOBJ brush = CreateSolidBrush(color);
        FillRect(request.dc, &all, brush);
        DeleteObject(brush);
    }
    bool Draw() {
        Clear();
        return list.Draw(request);
    }

    /// 0x00RRGGBB.
    uint32_t At(int x, int y) const { return all.pixels[y * all.stride + x] & 0xFFFFFF; }
    std::vector<uint32_t> GetPixels() const {
        std::vector<uint32_t> pixels;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) pixels.push_back(At(x, y));
        return pixels;
    }
    int Count(uint32_t color) const {
        const std::vector<uint32_t> pixels = GetPixels();
        return static_cast<int>(std::count(pixels.begin(), pixels.end(), color));
    }
    /// The picture with a line of characters for each row: "." black, "#" white, else the first letter of the colour.
    std::string Show() const {
        std::string text;
        for (int y = 0; y < height; ++y) {
            text += '\n';
            for (int x = 0; x < width; ++x) {
                const uint32_t pixel = At(x, y);
                const char* found = nullptr;
                for (const auto& [color, name] : {std::pair{0x000000u, "."},
                                                  {0xFFFFFFu, "#"},
                                                  {0xFF0000u, "r"},
                                                  {0x00FF00u, "g"},
                                                  {0x0000FFu, "b"}})
                    if (pixel == color) found = name;
                text += found ? *found : '?';
            }
        }
        return text;
    }
    void Save(const char16_t* path) const {
        CKwDib picture;
        picture.Create(width, height, 24);
        BITMAPINFO info{picture.header, {}};
        GetDIBits(request.dc, bitmap, 0, static_cast<UINT>(height), picture.pixels.get(), &info, DIB_RGB_COLORS);
        picture.SaveBmp(path);
    }

    TestLayer layer;

private:
    HGDIOBJ bitmap;
    BitmapPixels all;
    std::vector<std::unique_ptr<TestEntity>> entities;
};

constexpr COLORREF Red = 0x0000FF, Green = 0x00FF00, Blue = 0xFF0000;
