#pragma once

// What the reader of a command's result needs of it. These records travel from the end of a graph of commands to its
// sources, so that each command makes no more than is used.

#include "platform/base/Rect.h"

#include <memory>

namespace OrvanAV::Cmd {

class CConfig {
public:
    virtual ~CConfig() = default;
    virtual bool IsEqual(const CConfig& other) const = 0;
    virtual std::unique_ptr<CConfig> Clone() const = 0;
    virtual bool Contains(const CConfig&) const { return true; } // is all there that the other one asks for?
    virtual void Merge(const CConfig&) {}                        // asks for what the other needs as well

protected:
    CConfig() = default;
    CConfig(const CConfig&) = default;
    CConfig& operator=(const CConfig&) = default;
};

namespace Video {

// A part of the picture, in the coordinates of the frame, and the code of a pixel format.
class CVideoConfig : public CConfig {
public:
    static constexpr int AnyFormat = 4;

    explicit CVideoConfig(const CRect& rect = {}, int format = AnyFormat) : m_rect(rect), m_format(format) {}

    const CRect& GetRect() const { return m_rect; }
    int GetFormat() const { return m_format; }

    bool IsEqual(const CConfig& other) const override;
    std::unique_ptr<CConfig> Clone() const override { return std::make_unique<CVideoConfig>(*this); }
    bool Contains(const CConfig& other) const override; // whatever the formats
    void Merge(const CConfig& other) override;

private:
    CRect m_rect;
    int m_format;
};

} // namespace Video
} // namespace OrvanAV::Cmd
