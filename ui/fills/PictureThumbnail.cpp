#include "ui/fills/PictureThumbnail.h"

#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"
#include "platform/common/ReadWhole.h"
#include "ui/controls/KVFilterManager.h"

#include <algorithm>
#include <cstring>
#include <string>

using OrvanGDI::CLtBitmap;

namespace {

constexpr CSize Largest(85, 64);

// A thumbnail file has three parts, each behind its length: the path of the picture, its place, and the small picture.
void AddPart(std::string& file, std::string_view part) {
    const auto length = static_cast<std::int32_t>(part.size());
    file.append(reinterpret_cast<const char*>(&length), sizeof(length));
    file += part;
}

std::string MakeHead(const CString& root, const CString& place) {
    std::string head;
    AddPart(head, ToNative(root + place));
    AddPart(head, ToNative(place));
    return head;
}

CString GetThumbnailPath(const CString& place) {
    return GetSpecialFolder(CSIDL_APPDATA) + u"/Orvan/Fills/ReflectionMaps/Thumbnails" +
           place.Left(place.ReverseFind(u'.')) + u".thm";
}

// A picture that was moved here is new, however old it is.
bool IsCurrent(const CString& thumbnail, const CString& picture) {
    CFileStatus small, large;
    return CFile::GetStatus(thumbnail, small) && CFile::GetStatus(picture, large) &&
           small.m_mtime.Value() >= std::max(large.m_mtime.Value(), large.m_ctime.Value());
}

// Null when the file is damaged, or of another picture.
Kernel::CPtr<CLtBitmap> Read(const CString& path, const std::string& head) {
    constexpr ULONGLONG MostBytes = 64 << 10;
    CFile file;
    if (!file.Open(path, CFile::modeRead | CFile::shareDenyWrite) || file.GetLength() > MostBytes) {
        return nullptr;
    }
    std::string bytes(static_cast<std::size_t>(file.GetLength()), 0);
    std::int32_t length = 0;
    const std::size_t begin = head.size() + sizeof(length);
    if (!ReadWhole(file, bytes.data(), bytes.size()) || bytes.size() <= begin || !bytes.starts_with(head)) {
        return nullptr;
    }
    std::memcpy(&length, &bytes[head.size()], sizeof(length));
    const auto picture = static_cast<std::size_t>(length) == bytes.size() - begin
                             ? GetKVFilterManager().LoadMemory(&bytes[begin], bytes.size() - begin, 32)
                             : nullptr;
    return picture && picture->Width() <= Largest.cx && picture->Height() <= Largest.cy ? picture : nullptr;
}

void Write(const CString& path, std::string file, const CLtBitmap& picture) {
    const std::vector<BYTE> image = GetKVFilterManager().SaveMemory(picture, "png");
    AddPart(file, {reinterpret_cast<const char*>(image.data()), image.size()});
    CreateFolder(OCFileName::GetPath(path));
    try {
        CReplaceFile target;
        target.OpenOrThrow(path, CFile::modeCreate | CFile::modeWrite);
        target.Write(file.data(), static_cast<UINT>(file.size()));
        target.Close();
    } catch (CFileException* const error) { // it is made again the next time
        error->Delete();
    }
}

} // namespace

Kernel::CPtr<CLtBitmap> GetPictureThumbnail(const CString& root, const CString& place) {
    const CString path = GetThumbnailPath(place);
    const std::string head = MakeHead(root, place);
    if (const auto kept = IsCurrent(path, root + place) ? Read(path, head) : nullptr) {
        return kept;
    }
    const Kernel::CPtr<CLtBitmap> picture = GetKVFilterManager().Load(root + place, 32); // 24 bits take longer to size
    if (picture) {
        const int width = picture->Width(), height = picture->Height();
        const CSize size = height * Largest.cx < width * Largest.cy ? CSize(Largest.cx, height * Largest.cx / width)
                                                                    : CSize(width * Largest.cy / height, Largest.cy);
        picture->Resize(std::max(size.cx, 1), std::max(size.cy, 1));
        Write(path, head, *picture);
    }
    return picture;
}
