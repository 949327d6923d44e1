#include "engine/foundation/Bitmap.h"

#include "engine/foundation/DVPacks.h"
#include "engine/foundation/FillPixels.h"
#include "platform/common/ArchiveHelpers.h"
#include "platform/media/DecodedPicture.h"
#include "platform/windows/DC.h"

namespace OrvanAV {
namespace {

const Persist::Class<CBitmap> enteredBitmap{"class OrvanAV::CBitmap", "CBitmap"};

// What a bitmap needs; false when there is no such bitmap.
bool GetMemorySize(int width, int height, PixelFormat format, std::size_t& size) {
    if (format == PixelFormat::Dv) {
        size = GetDVFrameSize(height == 576);
        return width == 720 && (height == 480 || height == 576);
    }
    const int bits = BitsPerPixel(format);
    if (width < 0 || height < 0 || bits < 0) {
        return false;
    }
    size = CBitmap::GetRequiredBufferSize(width, height, bits);
    return true;
}

} // namespace

CBitmap::CBitmap(CMemAllocator* allocator) : m_allocator(allocator ? allocator : GetMemAllocator()) {}
CBitmap::~CBitmap() = default;

int CBitmap::GetRequiredPadding(int width, int bitsPerPixel) {
    return -(width * (bitsPerPixel / 8)) & 3;
}
std::size_t CBitmap::GetRequiredBufferSize(int width, int height, int bitsPerPixel) {
    const auto row = static_cast<std::size_t>(width) * static_cast<std::size_t>(bitsPerPixel / 8);
    return (row + 3) / 4 * 4 * static_cast<std::size_t>(height);
}

bool CBitmap::CreateEx(int width, int height, PixelFormat format, bool zero, bool topDown, CMemBlock* memory) {
    std::size_t size = 0;
    if (!GetMemorySize(width, height, format, size) || (memory && memory->GetSize() < size)) {
        return false;
    }
    m_picture.reset();
    m_needsPixels = false;
    m_memory = memory ? memory : m_allocator->Allocate(size, zero);
    m_width = width;
    m_height = height;
    m_format = format;
    m_clip = {0, 0, width, height};
    SetTopDown(topDown);
    return m_memory;
}
bool CBitmap::Create(int width, int height, int bitsPerPixel, int, Kernel::BitmapOrigin::Type origin) {
    const PixelFormat format = bitsPerPixel == 8    ? PixelFormat::Grey8
                               : bitsPerPixel == 24 ? PixelFormat::Bgr24
                               : bitsPerPixel == 32 ? PixelFormat::Bgra32
                                                    : PixelFormat{-1};
    return CreateEx(width, height, format, true, origin == Kernel::BitmapOrigin::TopDown);
}
bool CBitmap::CreateUninit(int width, int height, PixelFormat format) {
    return CreateEx(width, height, format, false, false);
}
void CBitmap::SetTopDown(bool topDown) {
    m_origin = topDown ? Kernel::BitmapOrigin::TopDown : Kernel::BitmapOrigin::BottomUp;
}

CBitmap* CBitmap::Clone() const {
    CBitmap* const clone = Fresh({m_width, m_height}, false);
    clone->m_clip = m_clip;
    if (m_picture) {
        clone->SetPicture(m_picture);
    } else if (m_memory && clone->m_memory) {
        std::copy_n(m_memory->GetData(), std::min(GetByteCount(), clone->GetByteCount()), clone->m_memory->GetData());
    }
    return clone;
}

CBitmap* CBitmap::Fresh(const CSize& size, bool zero) const {
    auto* const fresh = new CBitmap(m_allocator);
    if (m_memory || m_picture) {
        fresh->CreateEx(size.cx, size.cy, m_format, zero, IsTopDown());
    } else {
        fresh->m_width = m_width;
        fresh->m_height = m_height;
        fresh->m_format = m_format;
        fresh->m_origin = m_origin;
    }
    return fresh;
}

// --- Pixels --------------------------------------------------------------------------------------------------------
void CBitmap::SetPicture(std::shared_ptr<const DecodedPicture> picture) {
    if (GetBytesPerPixel() >= 3) {
        m_picture = std::move(picture);
        m_memory = nullptr;
        m_needsPixels = true;
    }
}

void CBitmap::MakePixels() const {
    const std::lock_guard lock(m_lock);
    if (!m_needsPixels) {
        return; // another thread was faster
    }
    std::size_t size = 0;
    GetMemorySize(m_width, m_height, m_format, size);
    const Kernel::CPtr<CMemBlock> memory = m_allocator->Allocate(size);
    if (memory && size > 0) {
        auto* const start = reinterpret_cast<BYTE*>(memory->GetData());
        const std::ptrdiff_t down = GetRowByteInc();
        BYTE* const top = down < 0 ? start - down * (m_height - 1) : start;
        if (!m_picture->Write(top, down, GetBytesPerPixel(), {m_width, m_height})) {
            std::fill_n(start, size, BYTE{0});
        }
    }
    m_memory = memory;
    m_needsPixels = false;
}

const BYTE* CBitmap::GetBits() const {
    if (m_needsPixels) {
        MakePixels();
    }
    return m_memory ? reinterpret_cast<const BYTE*>(m_memory->GetData()) : nullptr;
}
BYTE* CBitmap::GetBits() {
    const BYTE* const bits = std::as_const(*this).GetBits();
    m_picture.reset();
    return const_cast<BYTE*>(bits);
}

std::size_t CBitmap::GetByteCount() const {
    std::size_t size = 0;
    if (m_needsPixels) {
        GetMemorySize(m_width, m_height, m_format, size);
    } else if (m_memory) {
        size = m_memory->GetSize();
    }
    return size;
}

void CBitmap::BlendOverChecker(CDC& dc, const CRect& destination, const CRect& source) const {
    constexpr int Square = 8;
    CRect visible;
    dc.GetClipBox(&visible);
    visible &= destination;
    if (IsDrawnWithAlpha(m_format) && !visible.IsRectEmpty()) {
        visible.left -= (visible.left - destination.left) % (2 * Square); // the squares hang on to the picture
        visible.top -= (visible.top - destination.top) % (2 * Square);
        CBitmap squares(m_allocator);
        if (squares.CreateUninit(visible.Width(), visible.Height(), PixelFormat::Bgr32)) {
            FillChequerboard(squares, RGB(0, 0, 0), RGB(64, 64, 64), Square);
            squares.PaintToDevice(dc, visible, {CPoint(), visible.Size()});
        }
    }
    BlendToDevice(dc, destination, source);
}

// --- Record --------------------------------------------------------------------------------------------------------
void CBitmap::Serialize(CArchive& archive) {
    std::int32_t schema = 10;
    OCFF::SerializeSchema(archive, schema);
    CBaseBitmap::Serialize(archive);
    if (archive.IsLoading()) {
        return Load(archive);
    }
    const BYTE* const bits = std::as_const(*this).GetBits();
    const auto size = static_cast<DWORD>(GetByteCount());
    archive << m_width << m_height << GetBitsPerPixel() << GetScanlinePadding() << static_cast<std::int32_t>(m_format)
            << static_cast<std::int32_t>(m_origin) << m_clip << size;
    archive.Write(bits, size);
}

void CBitmap::Load(CArchive& archive) {
    std::int32_t width = 0, height = 0, unused = 0, format = 0, origin = 0;
    CRect clip;
    DWORD stored = 0;
    archive >> width >> height >> unused >> unused >> format >> origin >> clip >> stored;
    archive.CheckCount(stored, 1);
    std::size_t needed = 0;
    const bool possible = GetMemorySize(width, height, PixelFormat{format}, needed);
    if (stored > 0 && (!possible || stored < needed)) {
        AfxThrowArchiveException(CArchiveException::genericException);
    }
    m_picture.reset();
    m_needsPixels = false;
    m_width = width;
    m_height = height;
    m_format = PixelFormat{format};
    m_clip = clip;
    SetTopDown(origin == Kernel::BitmapOrigin::TopDown);
    if (stored > 0) {
        m_memory = m_allocator->Allocate(stored);
        if (!m_memory) {
            AfxThrowMemoryException();
        }
        archive.ReadAll(m_memory->GetData(), stored);
    }
}

} // namespace OrvanAV
