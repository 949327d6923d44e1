#include "platform/common/CompressionFile.h"

#include <algorithm>
#include <vector>
#include <zlib.h>

IMPLEMENT_DYNAMIC(OCCompressionFile, CReplaceFile)

namespace {

constexpr std::size_t BufferSize = 0x80000;
constexpr ULONGLONG MostUnpacked = 1 << 29; // far more than any film; a small file can be made to unpack without end
constexpr int GzipWindow = 15 + 16;         // the largest window, with the header and the check sum of gzip
constexpr int Level = 3;                    // half the time of the usual level, for a file that is a tenth larger

} // namespace

struct OCCompressionFile::Stream : z_stream {
    explicit Stream(bool packs) : z_stream(), packs(packs) {
        const int result = packs ? deflateInit2(this, Level, Z_DEFLATED, GzipWindow, 9, Z_DEFAULT_STRATEGY)
                                 : inflateInit2(this, GzipWindow);
        if (result != Z_OK) {
            AfxThrowMemoryException();
        }
    }
    ~Stream() { packs ? deflateEnd(this) : inflateEnd(this); }

    const bool packs;
    bool ended = false;
    std::vector<BYTE> buffer = std::vector<BYTE>(BufferSize); // compressed bytes
};

OCCompressionFile::OCCompressionFile() = default;
OCCompressionFile::~OCCompressionFile() = default;

bool OCCompressionFile::Open(const CString& path, UINT flags, CFileException* error) {
    if (!CReplaceFile::Open(path, flags, error)) {
        return false;
    }
    m_creates = flags & modeCreate;
    m_position = m_length = 0;
    if (m_creates) {
        return true;
    }
    try {
        BYTE start[2] = {};
        if (CFile::Read(start, 2) == 2 && start[0] == 0x1F && start[1] == 0x8B) {
            StartReading();
            std::vector<BYTE> block(BufferSize);
            while (const UINT count = Unpack(block.data(), BufferSize)) {
                m_length += count;
                if (m_length > MostUnpacked) {
                    AfxThrowFileException(CFileException::invalidFile, 0, path);
                }
            }
            StartReading();
        } else {
            CFile::Seek(0, begin);
        }
        return true;
    } catch (CFileException* e) {
        if (error) {
            *error = *e;
        }
        e->Delete();
        Abort();
        return false;
    }
}

void OCCompressionFile::StartReading() {
    CFile::Seek(0, begin);
    m_stream = std::make_unique<Stream>(false);
    m_position = 0;
}

UINT OCCompressionFile::Unpack(BYTE* buffer, UINT count) {
    Stream& stream = *m_stream;
    stream.next_out = buffer;
    stream.avail_out = count;
    while (stream.avail_out > 0 && !stream.ended) {
        if (stream.avail_in == 0) {
            stream.next_in = stream.buffer.data();
            stream.avail_in = CFile::Read(stream.buffer.data(), BufferSize);
        }
        const int result = inflate(&stream, Z_NO_FLUSH);
        stream.ended = result == Z_STREAM_END;
        if (result != Z_OK && !stream.ended) { // also when the file ends too early
            AfxThrowFileException(CFileException::invalidFile, 0, GetFilePath());
        }
    }
    return count - stream.avail_out;
}

UINT OCCompressionFile::Read(void* buffer, UINT count) {
    if (!m_stream) {
        return CReplaceFile::Read(buffer, count);
    }
    const UINT done = Unpack(static_cast<BYTE*>(buffer), count);
    m_position += done;
    return done;
}

void OCCompressionFile::Pack(const BYTE* bytes, UINT count, bool last) {
    Stream& stream = *m_stream;
    stream.next_in = const_cast<BYTE*>(bytes);
    stream.avail_in = count;
    do {
        stream.next_out = stream.buffer.data();
        stream.avail_out = BufferSize;
        deflate(&stream, last ? Z_FINISH : Z_NO_FLUSH);
        if (const UINT packed = BufferSize - stream.avail_out) {
            CReplaceFile::Write(stream.buffer.data(), packed);
        }
    } while (stream.avail_out == 0);
}

void OCCompressionFile::Write(const void* buffer, UINT count) {
    if (!m_creates) {
        AfxThrowNotSupportedException();
    }
    if (count == 0) {
        return;
    }
    if (!m_stream) {
        m_stream = std::make_unique<Stream>(true);
    }
    Pack(static_cast<const BYTE*>(buffer), count, false);
    m_length = m_position += count;
}

ULONGLONG OCCompressionFile::Seek(LONGLONG offset, UINT from) {
    if (!m_stream && !m_creates) {
        return CReplaceFile::Seek(offset, from);
    }
    const LONGLONG origin = static_cast<LONGLONG>(from == begin ? 0 : from == current ? m_position : m_length);
    const auto target = static_cast<ULONGLONG>(std::max<LONGLONG>(origin + offset, 0));
    if (target == m_position) {
        return target;
    }
    if (m_creates) {
        AfxThrowNotSupportedException();
    }
    if (target < m_position) {
        StartReading();
    }
    std::vector<BYTE> skipped(BufferSize);
    while (m_position < target &&
           Read(skipped.data(), static_cast<UINT>(std::min<ULONGLONG>(BufferSize, target - m_position))) > 0) {
    }
    return m_position;
}

ULONGLONG OCCompressionFile::GetPosition() const {
    return m_stream || m_creates ? m_position : CReplaceFile::GetPosition();
}
ULONGLONG OCCompressionFile::GetLength() const {
    return m_stream || m_creates ? m_length : CReplaceFile::GetLength();
}

void OCCompressionFile::Close() {
    if (m_stream && m_stream->packs) {
        Pack(nullptr, 0, true);
    }
    m_stream.reset();
    CReplaceFile::Close();
}
void OCCompressionFile::Abort() {
    m_stream.reset();
    CReplaceFile::Abort();
}
