#include "app/edits/ValueCmds.h"

#include "app/edits/Texts.h"
#include "ui/program/Program.h"

using namespace OrvanAV;
using namespace Timeline;

CString GainCmd::GetDescription(int) const {
    return DescribeEdit(Text_GainOf, Text_Gain, m_objects);
}
CString PanCmd::GetDescription(int) const {
    return DescribeEdit(Text_PanOf, Text_Pan, m_objects);
}
CString OpacityCmd::GetDescription(int) const {
    return DescribeEdit(Text_OpacityOf, Text_Opacity, m_objects);
}

BlendModeCmd::BlendModeCmd(const VideoObjectSelection& objects, OrvanAV::LayerBlend mode) : MediaValueCmd(mode) {
    SetSelection(objects);
}
CString BlendModeCmd::GetDescription(int) const {
    return DescribeEdit(Text_BlendModeOf, Text_BlendMode, m_objects);
}

MuteCmd::MuteCmd(const MutableSelection& objects)
    : ValueCmd(objects, !std::ranges::all_of(objects, &CMutable::IsMuted)) {}
CString MuteCmd::GetDescription(int) const {
    return DescribeEdit(Text_MuteOf, Text_Mute, m_objects);
}

// --- SoloCmd ---------------------------------------------------------------------------------------------------------
CString SoloCmd::GetDescription(int) const {
    return DescribeEdit(Text_SoloOf, Text_Solo, m_objects);
}

void SoloCmd::Change() {
    const bool solo = !std::ranges::all_of(m_objects, &CSoloable::IsSoloed);
    for (CSoloable* object : m_objects) {
        m_states.Keep(object, {solo, object->IsMuted() && !solo});
    }
    Exchange();
}

void SoloCmd::Exchange() {
    m_states.Exchange(
        [](const CSoloable& object) {
            return State{object.IsSoloed(), object.IsMuted()};
        },
        [](CSoloable& object, const State& state) {
            object.SetSoloed(state.soloed);
            object.SetMuted(state.muted);
        });
}

// --- Names and switches ----------------------------------------------------------------------------------------------
CString RenameCmd::GetDescription(int) const {
    CString text = LoadResourceString(Text_RenameTo);
    text.Replace(u"%s", m_name);
    return text;
}
CString CrossfadeModeCmd::GetDescription(int) const {
    return LoadResourceString(Text_FadeType);
}
CString AutoCaptionCmd::GetDescription(int) const {
    return LoadResourceString(Text_MatchClip);
}
CString ScrollDirectionCmd::GetDescription(int) const {
    return DescribeEdit(Text_ScrollDirectionOf, Text_ScrollDirection, m_objects);
}
