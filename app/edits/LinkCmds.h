#pragma once

// Which clips are edited together.

#include "app/document/Links.h"
#include "app/edits/PositionCmds.h"

class CLinkCmd : public SourceCmd {
protected:
    virtual std::int32_t GetGroupId() = 0; // that all clips get; asked once
    void Change() override;
    void Exchange() override;
    void TellBefore() const override;
    void TellAfter() const override;

private:
    SavedValues<Timeline::CSource, std::int32_t> m_ids;
    Timeline::LinkIDBackup m_tidied; // clips that were left alone in a group
    bool m_done = false;
};

// A clip that was copied without the others of its group is not linked.
class TidyLinksCmd : public CKestravaCmd {
public:
    CString GetDescription(int) const override { return {}; } // a part of the edit that has inserted it

protected:
    void Change() override;
    void Exchange() override;
    void TellBefore() const override {}
    void TellAfter() const override;

private:
    Timeline::LinkIDBackup m_tidied;
    bool m_done = false;
};

class CCreateLinkCmd : public CLinkCmd {
public:
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override; // false also for a whole group

protected:
    std::int32_t GetGroupId() override;
};

// The clips that are linked already have one group, which the others join.
class CAddLinkCmd : public CLinkCmd {
public:
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override;

protected:
    std::int32_t GetGroupId() override { return FindGroup(); }

private:
    std::int32_t FindGroup() const;
};

class CRemoveLinkCmd : public CLinkCmd {
public:
    CString GetDescription(int lengthLimit) const override;
    bool IsValid() const override;

protected:
    std::int32_t GetGroupId() override { return Timeline::CSource::NotLinked; }
};

// A part of the edit that has moved them away from their clips.
class FreeCaptionsCmd : public CRemoveLinkCmd {
public:
    CString GetDescription(int) const override { return {}; }
};

// Whole groups.
class CClearLinkCmd : public CRemoveLinkCmd {
public:
    void SetSelection(const SourceSelection& clips) override;
    CString GetDescription(int lengthLimit) const override;
};
