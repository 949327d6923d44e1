#pragma once

// Cuts clips in two:
//
//   before   |---[abcdef]---|
//   after    |---[abc][def]-|
//
// Both parts are new clips. Those that came from linked clips are linked, on each side of the cut, and so are clips of
// the same group that were not cut.

#include "app/document/Links.h"
#include "app/edits/Exchange.h"
#include "app/edits/PositionCmds.h"

class CSplitCmd : public SourceCmd {
public:
    explicit CSplitCmd(OrvanAV::CTPos position) : m_position(position) {} // on the timeline
    OrvanAV::CTPos GetPosition() const { return m_position; }
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override { return CrossesAny(); }
    bool IsNoOp() const override { return !CrossesAny(); }
    SourceSelection GetPartsOf(const SourceSelection& clips, bool left) const; // those that were not split have none
    std::unique_ptr<Selection> CreateResultSelection() const override { return m_rightParts.Clone(); }

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    bool CrossesAny() const;
    std::unique_ptr<Timeline::CSource> CreatePart(const Timeline::CSource& clip, OrvanAV::CTPos at, bool left) const;

    void FindClipsBehind(const Timeline::LinkIdRemap& rightLinks);
    void ExchangeLinksBehind();

    const OrvanAV::CTPos m_position;
    SourceSelection m_parts, m_rightParts;
    TimeObjectSelection m_splitClips;
    TimeObjectSelection m_parents;
    TakenOut<Timeline::CTimeObject> m_clipsOut, m_partsOut;
    SavedMarkerLists m_markerLists;
    std::vector<std::pair<Timeline::CSource*, std::int32_t>> m_linksBehind; // the ids that they do not have now
    Timeline::LinkIDBackup m_links;
};

// As the user means it: with what is linked to the clips. In a transition both of its clips are cut; where one begins,
// there is a cut already. Linked sound that fades while only one of the two pictures is cut leaves the other's alone.
Kernel::CPtr<CSplitCmd> CreateSplitCmd(const SourceSelection& clips, OrvanAV::CTPos position);
void SplitClips(CSplitCmd& split); // and what has faded away there goes
