#include "platform/windows/DC.h"
#include "platform/windows/TestInput.h"
#include "platform/windows/Wnd.h"

#include <gtest/gtest.h>

#include <random>
#include <set>
#include <thread>

namespace {

// A device context on a bitmap of its own.
struct Sheet : CDC {
    explicit Sheet(int width, int height, int bitCount = 32, bool bottomUp = false) {
        BITMAPINFOHEADER header;
        header.biWidth = width;
        header.biHeight = bottomUp ? height : -height;
        header.biBitCount = static_cast<WORD>(bitCount);
        EXPECT_TRUE(bitmap.CreateDIBSection(header, nullptr));
        SelectObject(&bitmap);
    }

    std::vector<COLORREF> Pixels() const {
        std::vector<COLORREF> pixels;
        for (int y = 0; y < bitmap.GetSize().cy; ++y) {
            for (int x = 0; x < bitmap.GetSize().cx; ++x) {
                pixels.push_back(GetPixel(x, y));
            }
        }
        return pixels;
    }
    std::set<std::pair<int, int>> Marked() const { // pixels that are not black
        std::set<std::pair<int, int>> marked;
        for (int y = 0; y < bitmap.GetSize().cy; ++y) {
            for (int x = 0; x < bitmap.GetSize().cx; ++x) {
                if (GetPixel(x, y)) {
                    marked.emplace(x, y);
                }
            }
        }
        return marked;
    }

    CBitmap bitmap;
};

void DrawEverything(CDC& dc) {
    const CBrush brush(RGB(10, 200, 90));
    const POINT points[] = {{5, 60}, {50, 3}, {90, 44}, {20, 20}, {70, 71}, {33, 9}, {60, 60}};
    const CRect rect(7, 11, 64, 51);
    for (const CPen& pen :
         {CPen(PS_SOLID, 1, RGB(255, 255, 255)), CPen(PS_SOLID, 4, RGB(9, 99, 199)), CPen(PS_DOT, 1, RGB(1, 2, 3))}) {
        dc.SelectObject(&pen);
        for (const CBrush* inside : {&brush, static_cast<const CBrush*>(CDC::GetHalftoneBrush())}) {
            dc.SelectObject(inside);
            dc.MoveTo(-300, -20);
            dc.LineTo(400, 90);
            dc.Polyline(points, 7);
            dc.PolyBezier(points, 7);
            dc.Polygon(points, 7);
            dc.Rectangle(rect);
            dc.Ellipse(rect);
            dc.DrawFocusRect(&rect);
            dc.PatBlt(3, 3, 60, 30, PATINVERT);
            dc.InvertRect(&rect);
        }
        dc.SelectStockObject(BLACK_PEN);
        dc.SelectStockObject(WHITE_BRUSH);
    }
}

TEST(Drawing, TwiceWithAnInvertingOperationRestoresEveryPixel) {
    for (const int bitCount : {24, 32}) {
        for (const int operation : {R2_XORPEN, R2_NOTXORPEN, R2_NOT}) {
            Sheet sheet(97, 80, bitCount, bitCount == 24);
            std::mt19937 random(1);
            for (int i = 0; i < 97 * 80; ++i) {
                sheet.SetPixel(i % 97, i / 97, random() & 0xFFFFFF);
            }
            sheet.SetROP2(operation);
            sheet.SetViewportOrg(2, -1);
            const CRgn clip({{0, 0, 50, 40}, {20, 40, 97, 80}});
            sheet.SelectClipRgn(&clip);
            const std::vector<COLORREF> before = sheet.Pixels();
            DrawEverything(sheet);
            EXPECT_NE(sheet.Pixels(), before);
            DrawEverything(sheet);
            EXPECT_EQ(sheet.Pixels(), before) << bitCount << " bits, operation " << operation;
        }
    }
}

TEST(Drawing, LinesLeaveOutTheirLastPoint) {
    using Points = std::set<std::pair<int, int>>;
    const struct {
        CPoint from, to;
        Points pixels;
    } lines[] = {
        {{1, 1}, {4, 1}, {{1, 1}, {2, 1}, {3, 1}}},
        {{4, 1}, {1, 1}, {{4, 1}, {3, 1}, {2, 1}}},
        {{2, 4}, {2, 2}, {{2, 4}, {2, 3}}},
        {{0, 0}, {3, 3}, {{0, 0}, {1, 1}, {2, 2}}},
        {{2, 2}, {2, 2}, {}},
    };
    for (const auto& line : lines) {
        Sheet sheet(6, 6);
        sheet.SetROP2(R2_NOT); // sloped lines are smooth otherwise
        sheet.MoveTo(line.from);
        sheet.LineTo(line.to);
        EXPECT_EQ(sheet.Marked(), line.pixels);
    }
}

TEST(Drawing, ALineHasTheSamePixelsHoweverItIsClipped) {
    Sheet whole(60, 40);
    Sheet parts(60, 40);
    for (Sheet* sheet : {&whole, &parts}) {
        sheet->SetROP2(R2_NOT);
    }
    const POINT line[] = {{-70000, -30011}, {100000, 42857}};
    whole.Polyline(line, 2);
    for (int x = 0; x < 60; x += 7) {
        const CRgn clip(CRect(x, 0, x + 7, 40));
        parts.SelectClipRgn(&clip);
        parts.Polyline(line, 2);
    }
    EXPECT_FALSE(whole.Marked().empty());
    EXPECT_EQ(whole.Marked(), parts.Marked());
}

TEST(Drawing, SmoothShapesCoverTheirArea) {
    Sheet sheet(100, 100);
    const CBrush white(RGB(255, 255, 255));
    sheet.SelectObject(&white);
    sheet.SelectStockObject(NULL_PEN);
    sheet.Ellipse(10, 10, 91, 71);
    double covered = 0;
    for (const COLORREF pixel : sheet.Pixels()) {
        covered += GetRValue(pixel) / 255.0;
    }
    EXPECT_NEAR(covered, 3.14159 * 40.5 * 30.5, 12);
}

TEST(Drawing, CopiesWithinABitmapAndStretchesFromOutside) {
    Sheet sheet(8, 1);
    for (int x = 0; x < 8; ++x) {
        sheet.SetPixel(x, 0, static_cast<COLORREF>(x + 1));
    }
    sheet.BitBlt(2, 0, 6, 1, &sheet, 0, 0, SRCCOPY);
    EXPECT_EQ(sheet.Pixels(), (std::vector<COLORREF>{1, 2, 1, 2, 3, 4, 5, 6}));

    Sheet wide(8, 1);
    wide.StretchBlt(0, 0, 8, 1, &sheet, -2, 0, 4, 1, SRCCOPY); // half of it lies before the source
    EXPECT_EQ(wide.Pixels(), (std::vector<COLORREF>{0, 0, 0, 0, 1, 1, 2, 2}));
}

TEST(Drawing, BlendsByAlphaAndOpacity) {
    const BYTE pixels[] = {0, 0, 255, 255, 0, 0, 255, 128, 9, 9, 9, 0};
    const PixelView view{pixels, 3, 1, 12, 4, true};
    Sheet sheet(3, 1);
    sheet.DrawPixels(view, CRect(0, 0, 3, 1));
    EXPECT_EQ(sheet.Pixels(), (std::vector<COLORREF>{255, 128, 0}));
    sheet.FillSolidRect(0, 0, 3, 1, 0);
    sheet.DrawPixels(view, CRect(0, 0, 3, 1), 100);
    EXPECT_EQ(sheet.Pixels(), (std::vector<COLORREF>{100, 50, 0}));
}

TEST(Drawing, StaysInAWindowAndComesFromAnyThread) {
    TestInput::Start();
    CWnd window;
    ASSERT_TRUE(window.CreateEx(0, nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(10, 10, 110, 60), nullptr, 0));
    TestInput::HandleMessages();
    const auto drawPlayLine = [&window] {
        CClientDC dc(&window);
        const CPen white(PS_SOLID, 0, RGB(255, 255, 255));
        dc.SelectObject(&white);
        dc.SetROP2(R2_XORPEN);
        dc.MoveTo(50, 0);
        dc.LineTo(50, 50);
    };
    CClientDC(&window).FillSolidRect(0, 0, 100, 50, RGB(10, 20, 30));
    std::jthread(drawPlayLine).join();
    EXPECT_EQ(CClientDC(&window).GetPixel(50, 49), RGB(245, 235, 225));
    drawPlayLine();
    EXPECT_EQ(CClientDC(&window).GetPixel(50, 49), RGB(10, 20, 30));

    const CClientDC late(&window);
    window.DestroyWindow();
    TestInput::HandleMessages();
    EXPECT_EQ(late.GetPixel(50, 49), CLR_INVALID);
}

TEST(Text, IsDrawnWhereItWasMeasured) {
    TestInput::Start();
    const struct {
        const char16_t* text;
        UINT format;
    } cases[] = {
        {u"one line", DT_SINGLELINE | DT_CENTER | DT_VCENTER},
        {u"at the end", DT_SINGLELINE | DT_RIGHT | DT_BOTTOM},
        {u"words that go on until they need three lines or so", DT_WORDBREAK},
        {u"two\nlines", DT_CENTER},
    };
    for (const auto& [text, format] : cases) {
        Sheet sheet(160, 60);
        sheet.SetTextColor(RGB(255, 255, 255));
        sheet.SetBkMode(TRANSPARENT);
        const CRect rect(10, 5, 150, 55);
        CRect measured = rect;
        const int height = sheet.DrawText(text, &measured, format | DT_CALCRECT);
        EXPECT_EQ(height, measured.Height());
        EXPECT_LE(measured.Width(), rect.Width());
        CRect drawnIn = rect;
        sheet.DrawText(text, &drawnIn, format);
        CRect drawn;
        for (const auto& [x, y] : sheet.Marked()) {
            drawn |= CRect(x, y, x + 1, y + 1);
        }
        EXPECT_EQ(drawn & rect, drawn);
        EXPECT_NEAR(drawn.Width(), measured.Width(), 4);
        EXPECT_NEAR(drawn.Height(), measured.Height(), 6);
        EXPECT_NEAR(format & DT_RIGHT    ? drawn.right - rect.right
                    : format & DT_CENTER ? drawn.CenterPoint().x - rect.CenterPoint().x
                                         : drawn.left - rect.left,
                    0, 3);
    }
}

} // namespace
