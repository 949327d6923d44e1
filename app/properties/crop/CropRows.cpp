#include "app/properties/crop/CropRows.h"

#include "app/document/CropAspect.h"
#include "app/properties/PictureTexts.h"

using OrvanAV::CCropParams;
using OrvanAV::CTPos;
using Timeline::CVideoFileSource;

namespace {

constexpr int FirstId = 2201; // beyond those that dialogs count up to
constexpr int MatchImage = 6, ResetImage = 17;

constexpr struct {
    UINT label;
    CropPart part;
    double O2DDblRect::*place;
} Edges[] = {{PictureText::LeftEdge, Crop_Left, &O2DDblRect::left},
             {PictureText::TopEdge, Crop_Top, &O2DDblRect::top},
             {PictureText::RightEdge, Crop_Right, &O2DDblRect::right},
             {PictureText::BottomEdge, Crop_Bottom, &O2DDblRect::bottom}};

} // namespace

CropPanel::CropPanel() : m_stretch(PictureText::Stretch), m_match(PictureText::MatchAspect, MatchImage) {
    m_match.SetText(PictureText::MatchAspect);
    m_fit.AddItems(m_match, m_stretch);
    AddItems(m_picture, m_fit);
}

void CropPanel::Show(const CVideoFileSource& clip, CTPos position, const CCropParams& crop) {
    const CropAspect shapes(clip);
    const CCropParams::CropMode mode = shapes.ResolveMode(crop);
    m_picture.SetObject(&clip, position);
    m_picture.SetCrop(shapes.GetSrcRect(crop));
    m_match.SetCheck(mode == CCropParams::CropNormal);
    m_stretch.SetCheck(mode == CCropParams::CropStretch);
    m_stretch.EnableControls(mode != CCropParams::CropNormal);
}

bool CropPanel::Change(UINT id, int code, const CVideoFileSource& clip, CCropParams& crop) const {
    if (code != BN_CLICKED) {
        return false;
    }
    if (m_match.HasCtrlId(id)) {
        crop.SetMode(CCropParams::CropNormal);
    } else if (m_picture.HasCtrlId(id) || m_stretch.HasCtrlId(id)) {
        CropAspect(clip).SetSrcRect(crop, m_picture.GetCrop(), m_stretch.IsChecked());
    } else {
        return false;
    }
    return true;
}

// --- CropRows --------------------------------------------------------------------------------------------------------
CropRows::CropRows()
    : m_reset(PictureText::Reset, ResetImage), m_manual(PictureText::Manual, u"ShowProperties Manual", true) {
    SetFixedId(FirstId);
    m_picture.SetSizes({50, 160}, {SizeLimits::Unlimited, 160});
    m_reset.SetText(PictureText::Reset);
    AddItems(m_reset, m_manual);
    for (std::size_t i = 0; i < std::size(Edges); ++i) {
        m_edges[i].SetLabel(Edges[i].label);
        m_edges[i].SetRange({0, 100, 100, 0.1, u"%.2lf%%"});
        m_manual.AddItem(m_edges[i]);
    }
}

void CropRows::Show(const CVideoFileSource& clip, CTPos position, const CCropParams& crop) {
    CropPanel::Show(clip, position, crop);
    for (std::size_t i = 0; i < std::size(Edges); ++i) {
        m_edges[i].SetValue(m_picture.GetCrop().*Edges[i].place);
    }
    m_reset.EnableControls(CropAspect(clip).ResolveMode(crop) != CCropParams::CropLetterbox || crop.GetArea() < 1);
}

bool CropRows::Change(UINT id, int code, const CVideoFileSource& clip, CCropParams& crop) const {
    if (code == BN_CLICKED && m_reset.HasCtrlId(id)) {
        crop = CCropParams();
        crop.SetMode(CCropParams::CropLetterbox);
        return true;
    }
    for (std::size_t i = 0; i < std::size(Edges); ++i) {
        if (code == CN_VALUE_CHANGED && m_edges[i].HasCtrlId(id)) {
            const CropAspect shapes(clip);
            const bool keepShape = shapes.ResolveMode(crop) == CCropParams::CropNormal;
            shapes.SetSrcRect(crop, PlaceCropEdge(m_picture.GetCrop(), Edges[i].part, m_edges[i].GetValue(), keepShape),
                              m_stretch.IsChecked());
            return true;
        }
    }
    return CropPanel::Change(id, code, clip, crop);
}
