#pragma once

// Shows the user's styles, each on a letter. Its context menu adds and deletes styles, and sets the size of the
// letters.

#include "platform/uikit/SwatchWnd.h"

#include <optional>

struct CObjectStyle;

class StyleSwatch : public OUISwatchWnd {
public:
    // The function tells the looks of what is selected, if there are letters.
    using CurrentStyle = std::optional<CObjectStyle> (*)();
    explicit StyleSwatch(CurrentStyle getCurrent) : m_getCurrent(getCurrent) {}

    bool Create(CWnd* parent, UINT id);
    const CObjectStyle& GetSelectedStyle() const; // when the parent hears of a choice

private:
    void SendCmd(Notification what) override;
    void OnAdd();
    void OnDelete();
    void OnPreviewSize(UINT id);
    DECLARE_MESSAGE_MAP()

    const CurrentStyle m_getCurrent;
};
