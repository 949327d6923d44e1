#include "platform/discs/ImageSource.h"

#include <algorithm>

namespace {

constexpr char Program[] = "genisoimage";

// A disc has room for 32 bytes; cut between letters.
std::string MakeVolumeName(const CString& label) {
    std::string name = label.ToUtf8();
    std::size_t length = std::min<std::size_t>(name.size(), 32);
    while (length < name.size() && (name[length] & 0xC0) == 0x80) {
        --length;
    }
    name.resize(length);
    return name;
}

} // namespace

FolderImage::FolderImage(const CString& folder, const CString& label, DiscTask& task) {
    ChildCommand command{.program = Program,
                         .arguments = {"-quiet", "-input-charset", "utf-8", "-dvd-video", "-udf", "-m", "*.qdi", "-V",
                                       MakeVolumeName(label), "-print-size", "."},
                         .folder = folder};
    task.Run(command, [this](const CString& line) { m_size = static_cast<ULONGLONG>(_wtoi64(line)) * BlockSize; });

    std::erase(command.arguments, "-print-size");
    command.isRead = true;
    task.Start(m_child, command);
}

void FolderImage::Finish(DiscTask& task) {
    task.Finish(m_child, Program);
}

std::size_t FileImage::Read(void* buffer, std::size_t size) {
    try {
        return m_file.Read(buffer, static_cast<UINT>(size));
    } catch (CFileException* const failure) {
        m_failure.reset(failure);
        return 0;
    }
}

void FileImage::Finish(DiscTask&) {
    if (m_failure) {
        throw m_failure.release();
    }
}
