#include "app/sharing/PlayerFolder.h"

#include "platform/base/FileFind.h"
#include "platform/base/Path.h"
#include "platform/base/Translation.h"
#include "platform/common/FileName.h"
#include "platform/drawing/FilterManager.h"
#include "ui/controls/UiHelpers.h"

#include <cmath>
#include <set>

CString FindFreeFilmPath(const CString& folder) {
    constexpr int Digits = 5;
    std::set<int> taken;
    CFileFind films;
    for (bool more = films.FindFile(OCFileName::Join(folder, u"MAQ?????.mp4")); more;) {
        more = films.FindNextFile();
        taken.insert(_wtoi(OCFileName::GetTitle(films.GetFilePath()).Right(Digits)));
    }
    CString path;
    int number = 0;
    do { // the drive may not have told all
        path = OCFileName::Join(folder, FormatText(u"MAQ%05d.mp4", ++number));
    } while (taken.contains(number) || OCFileName::Exists(path));
    return path;
}

bool SaveFilmPicture(OrvanGDI::CLtBitmap picture, const CString& filmPath) {
    const CString path = filmPath.Left(filmPath.ReverseFind(u'.')) + u".THM";
    const PixelView pixels = picture.GetPixels();
    if (pixels.width == 0) {
        return false;
    }
    const double scale = std::min(160.0 / pixels.width, 120.0 / pixels.height);
    const auto fit = [scale](int length) { return std::max(static_cast<int>(std::lround(length * scale)), 1); };
    return picture.Resize(fit(pixels.width), fit(pixels.height)) &&
           OrvanGDI::FilterManager::GetInstance()->Save(picture, path, "JPEG", 24);
}

CCopyFilmThread::CCopyFilmThread(const CString& from, const CString& to) : m_from(from), m_to(to) {
    m_bAutoDelete = false;
}

CCopyFilmThread::~CCopyFilmThread() {
    Abort();
    WaitUntilFinished();
}

void CCopyFilmThread::Go() {
    const CopyProgress report = [](ULONGLONG done, ULONGLONG total, void* self) {
        const ULONGLONG percent = total ? done * 100 / total : 100;
        return static_cast<CCopyFilmThread*>(self)->SendNotification(Progress, static_cast<LPARAM>(percent)), true;
    };
    m_hasSucceeded = CreateFolder(OCFileName::GetPath(m_to)) && CopyFileEx(m_from, m_to, report, this, &m_cancel);
}
