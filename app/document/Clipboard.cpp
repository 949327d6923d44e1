#include "app/document/Clipboard.h"

#include "platform/windows/Clipboard.h"

UINT GetSelectionClipboardFormat() {
    static const UINT format = RegisterClipboardFormatW(u"Kestrava2");
    return format;
}

CClipboardWriter::CClipboardWriter(UINT format) : m_format(format) {}

CClipboardWriter::~CClipboardWriter() {
    if (std::uncaught_exceptions() > m_exceptions) {
        m_archive.Abort();
        return;
    }
    if (const HGLOBAL memory = Take()) {
        auto source = std::make_unique<COleDataSource>();
        source->CacheGlobalData(m_format, memory);
        COleDataSource::SetClipboard(std::move(source));
    }
}

HGLOBAL CClipboardWriter::Take() {
    m_archive.Flush();
    return m_file.Detach();
}

CClipboardReader::CClipboardReader(UINT format, CClipboardWriter* writer) {
    const HGLOBAL memory = writer                               ? writer->Take()
                           : IsClipboardFormatAvailable(format) ? GetClipboardData(format)
                                                                : nullptr;
    if (memory) {
        m_file.SetHandle(memory);
        m_hasData = true;
    }
}
