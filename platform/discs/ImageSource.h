#pragma once

// Inside this folder: the bytes of a disc, from the first to the last. They go into a file or straight to a drive, so
// that writing a disc needs no image of it.

#include "platform/discs/DiscTask.h"

class ImageSource {
public:
    virtual ~ImageSource() = default;

    virtual ULONGLONG GetSize() const = 0;
    // Fewer bytes than asked for only at the end, or when something went wrong. May be called on another thread.
    virtual std::size_t Read(void* buffer, std::size_t size) = 0;
    virtual void Finish(DiscTask&) {} // after the last byte; throws when they were not the right ones

    static constexpr ULONGLONG BlockSize = 2048;
};

// Of a folder with the files of a DVD.
class FolderImage : public ImageSource {
public:
    FolderImage(const CString& folder, const CString& label, DiscTask& task);

    ULONGLONG GetSize() const override { return m_size; }
    std::size_t Read(void* buffer, std::size_t size) override { return m_child.Read(buffer, size); }
    void Finish(DiscTask& task) override;

private:
    CChildProcess m_child;
    ULONGLONG m_size = 0;
};

// Of an image that is a file.
class FileImage : public ImageSource {
public:
    explicit FileImage(const CString& path) : m_file(path, CFile::modeRead) {}

    ULONGLONG GetSize() const override { return m_file.GetLength(); }
    std::size_t Read(void* buffer, std::size_t size) override;
    void Finish(DiscTask& task) override;

private:
    CFile m_file;
    std::unique_ptr<CFileException> m_failure;
};
