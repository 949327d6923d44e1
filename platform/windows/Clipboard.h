#pragma once

// Copying and pasting, also between programs. User-interface thread only.

#include "platform/base/File.h"

#include <map>
#include <memory>
#include <vector>

// What the data is. Texts end with a zero; a picture is a BITMAPINFOHEADER and its rows.
inline constexpr UINT CF_TEXT = 1; // UTF-8
inline constexpr UINT CF_DIB = 8;
inline constexpr UINT CF_UNICODETEXT = 13;
UINT RegisterClipboardFormatW(const CString& name); // the same number for the same name while the program runs

bool IsClipboardFormatAvailable(UINT format); // whoever put it there
HGLOBAL GetClipboardData(UINT format);        // a copy for the caller, or null; for all but pictures

void SetClipboardText(const CString& text);
CString GetClipboardText(); // empty when there is none

// What is offered for pasting, in one or more formats.
class COleDataSource {
public:
    COleDataSource() = default;
    virtual ~COleDataSource();
    COleDataSource(const COleDataSource&) = delete;
    COleDataSource& operator=(const COleDataSource&) = delete;

    void CacheGlobalData(UINT format, HGLOBAL memory); // which belongs to the source from now on
    void DelayRenderData(UINT format) { m_data[format] = nullptr; }

    // Makes it the clipboard's content, and the clipboard its owner until there is another.
    static void SetClipboard(std::unique_ptr<COleDataSource> source);

    std::vector<UINT> GetFormats() const;
    HGLOBAL GetGlobalData(UINT format); // a copy for the caller, or null

protected:
    // Makes data that was delayed, each time somebody asks for it.
    virtual HGLOBAL OnRenderGlobalData(UINT /*format*/) { return nullptr; }

private:
    std::map<UINT, HGLOBAL> m_data; // null: delayed
};
