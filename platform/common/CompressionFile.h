#pragma once

// A file that people keep, compressed: written as gzip through a CReplaceFile. Reading takes files that are not
// compressed too. A compressed file is checked as a whole when it is opened, so that nothing damaged is ever read.

#include "platform/base/File.h"

#include <memory>

class OCCompressionFile : public CReplaceFile {
    DECLARE_DYNAMIC(OCCompressionFile)
public:
    OCCompressionFile();
    ~OCCompressionFile() override;

    // With modeCreate to write, else to read. Positions and lengths are those of the content.
    bool Open(const CString& path, UINT flags, CFileException* error = nullptr) override;
    UINT Read(void* buffer, UINT count) override;
    void Write(const void* buffer, UINT count) override;
    ULONGLONG Seek(LONGLONG offset, UINT from) override; // only while reading
    ULONGLONG GetPosition() const override;
    ULONGLONG GetLength() const override;
    void Close() override;
    void Abort() override;

private:
    struct Stream;

    void StartReading();
    UINT Unpack(BYTE* buffer, UINT count);
    void Pack(const BYTE* bytes, UINT count, bool last);

    std::unique_ptr<Stream> m_stream; // none for a plain file, and before the first byte is written
    ULONGLONG m_position = 0;
    ULONGLONG m_length = 0;
    bool m_creates = false;
};
