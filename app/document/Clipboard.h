#pragma once

// Copying and pasting objects. The owner writes into, or reads from, an archive:
//   CClipboardWriter writer(format);  writer.GetArchive() << selection;
//   CClipboardReader reader(format);  if (reader.HasData()) reader.GetArchive() >> selection;

#include "platform/base/Archive.h"
#include "platform/base/File.h"
#include "platform/kernel/PtrMap.h"

UINT GetSelectionClipboardFormat(); // of selected objects of the film

class CClipboardWriter {
public:
    explicit CClipboardWriter(UINT format);
    ~CClipboardWriter(); // puts it on the clipboard, unless it was taken, or an exception passes
    CClipboardWriter(const CClipboardWriter&) = delete;
    CClipboardWriter& operator=(const CClipboardWriter&) = delete;

    CArchive& GetArchive() { return m_archive; }
    HGLOBAL Take(); // what was written; the clipboard does not get it

private:
    const UINT m_format;
    const int m_exceptions = std::uncaught_exceptions();
    CSharedFile m_file;
    CArchive m_archive{&m_file, CArchive::store | CArchive::bNoFlushOnDelete};
    const Persist::CPtrMapsSession m_session{m_archive};
};

class CClipboardReader {
public:
    explicit CClipboardReader(UINT format, CClipboardWriter* writer = nullptr); // from the writer, or the clipboard
    bool HasData() const { return m_hasData; }
    CArchive& GetArchive() { return m_archive; }

private:
    bool m_hasData = false;
    CSharedFile m_file;
    CArchive m_archive{&m_file, CArchive::load};
    const Persist::CPtrMapsSession m_session{m_archive};
};
