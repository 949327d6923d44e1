#pragma once

// Place, size and turn of an object as numbers: for one key of its motion, or for the object itself at the caret.

#include "ui/rows/ImageButtonDlgCtrl.h"
#include "ui/rows/MappedCtrls.h"

#include <deque>

namespace OrvanAV {
class CMotionParams;
}

class MotionRows : public CVertContainer {
public:
    MotionRows();

    void Show(const OrvanAV::CMotionParams& motion);
    // Writes what a control has reported. False: that was none of these, or no change.
    bool Change(UINT id, int code, OrvanAV::CMotionParams& motion) const;

private:
    std::deque<CDoubleLabelSpinEdit> m_numbers;
    CHorzContainer m_lastRow{Start, 12};
    CImageButtonDlgCtrl m_reset;
    CCheckBoxDlgCtrl m_clip;
};
