#pragma once

// "Media Properties": what is known of the files of some clips or media items, and what the user says instead of them:
// frame rate, interlacing, pixel aspect, sample rate. Where the items differ a field is empty, and changes nothing
// while it stays so. The file's own value is marked with a star.

#include "platform/windows/Dialog.h"

#include <optional>

struct StreamOverrides;
namespace OrvanAV {
class CAudioStreamInfo;
class CMediaFileStreamsInfo;
class CVideoStreamInfo;
} // namespace OrvanAV

class CStreamPropDlg : public CDialog {
public:
    struct Streams { // either may be null
        const OrvanAV::CVideoStreamInfo* video;
        const OrvanAV::CAudioStreamInfo* audio;
    };

    explicit CStreamPropDlg(bool canReplace); // the file by another
    // `file` is null when it cannot be read.
    void AddItem(const CString& path, Streams streams, const OrvanAV::CMediaFileStreamsInfo* file, bool useVideo = true,
                 bool useAudio = true);

    // --- After OK ---
    CString GetNewPath() const { return m_newPath; } // empty: none was chosen
    bool HasChanges() const;                         // of the streams
    void ApplyToStreams(OrvanAV::CVideoStreamInfo* video, OrvanAV::CAudioStreamInfo* audio) const; // may be null
    void GetChanges(StreamOverrides& overrides, const OrvanAV::CMediaFileStreamsInfo* file) const;

private:
    // What all items have alike.
    template<class T>
    class Common {
    public:
        void Add(const T& value, double tolerance = 0);
        bool IsSeen() const { return m_seen; }
        const std::optional<T>& Get() const { return m_value; } // nothing when they differ

    private:
        bool m_seen = false;
        std::optional<T> m_value;
    };

    // A value that the user may set.
    class Field {
    public:
        Field(CString (*toText)(double), std::vector<double> usual, double tolerance, double least, double most);
        void Add(double value, std::optional<double> own);
        bool IsSeen() const { return m_current.IsSeen(); }
        void Fill();
        void Read();
        const std::optional<double>& GetChosen() const { return m_chosen; } // nothing: as it was
        template<class T>
        void Override(T& value, double own) const; // -1 for the file's own

        CComboBox combo;

    private:
        bool IsSame(double a, std::optional<double> b) const;

        CString (*const m_toText)(double);
        std::vector<double> m_entries;
        const double m_tolerance, m_least, m_most;
        Common<double> m_current, m_own;
        CString m_shown;
        std::optional<double> m_chosen;
    };

    static int ToCheck(const Common<bool>& used);
    bool OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnOK() override;
    void OnUseStream(UINT id);
    void OnReplace();
    void ShowFile(const CString& path);
    void UpdateEnabling();

    const bool m_canReplace;
    Common<CString> m_path;
    Common<CSize> m_frameSize;
    Common<int> m_bitDepth, m_channels;
    Common<bool> m_useVideo, m_useAudio;
    bool m_allHaveBoth = true;
    bool m_allVariableRate = true;
    Field m_frameRate, m_interlacing, m_pixelAspect, m_sampleRate;

    int m_videoCheck = BST_UNCHECKED, m_audioCheck = BST_UNCHECKED;
    CString m_newPath;

    DECLARE_MESSAGE_MAP()
};
