#pragma once

// The parts of a graph of media components: filters, the pins that join them, and what flows through these.
//
//   source --> encoder --> multiplexer --> file writer
//
// Only sources have threads. All behind one is called directly, so a filter with several inputs guards itself.

#include "platform/base/String.h"
#include "platform/kernel/RefCount.h"
#include "platform/media/DecodedPicture.h"

#include <deque>
#include <vector>

struct AVCodecContext;
struct AVPacket;
class FilterGraph;
class GraphFilter;

using REFERENCE_TIME = std::int64_t; // steps of 100 ns

// What flows between two pins.
struct CMediaType {
    enum Major { None, Video, Audio, Interleaved, Stream }; // both in the frames of DV; the bytes of a file
    enum Fields : std::int32_t { Progressive, TopFirst, BottomFirst };

    Major majortype = None;
    bool isCompressed = false;
    // Of pictures
    CSize size = {};
    double frameRate = 0;
    double pixelAspect = 1;
    Fields fields = Progressive;
    // Of sound
    int sampleRate = 0;
    int channelCount = 0;
    int bitsPerSample = 16;
};

// It carries one of three things. Pictures and samples are numbered by counting: times are too coarse for that.
struct CMediaSample {
    std::shared_ptr<const DecodedPicture> picture = nullptr; // as the receiving pin wants it
    std::vector<BYTE> bytes = {};                            // of sound, with the channels in turn; or of a file
    AVPacket* packet = nullptr;                              // compressed; the receiver may use it up
    REFERENCE_TIME start = 0, stop = 0;                      // for the bytes of a file, their places in it
};

template<class Peer>
class Pin {
public:
    explicit Pin(GraphFilter& filter) : m_filter(filter) {}
    Pin(const Pin&) = delete;

    GraphFilter& GetFilter() const { return m_filter; }
    Peer* ConnectedTo() const { return m_peer; } // may be null
    const CMediaType& ConnectionMediaType() const { return m_type; }

private:
    friend class FilterGraph;
    GraphFilter& m_filter;
    Peer* m_peer = nullptr;
    CMediaType m_type;
};

struct ContainerNeeds {
    bool headersApart = false; // what decoders must know first goes beside the packets, not into them
    bool noLeadIn = false;     // it cannot say that sound begins before the first picture
};

class OutputPin;

class InputPin : public Pin<OutputPin> {
public:
    using Pin::Pin;

    // What its filter says when it accepts something that it is going to compress.
    PictureFormat pictureFormat;
    CString codecName;    // to be shown; empty when it stays as it is
    ContainerNeeds needs; // from the start of a multiplexer on
};

class OutputPin : public Pin<InputPin> {
public:
    using Pin::Pin;

    // A failure has been raised already; the sender only has to give up.
    HRESULT Deliver(const CMediaSample& sample) const;
    HRESULT DeliverEnd() const;

    const AVCodecContext* codec = nullptr; // that makes its packets, while its filter runs
};

enum GraphEventCode { EC_COMPLETE = 1, EC_USERABORT = 2, EC_ERRORABORT = 3, EC_DEVICE_LOST = 0x1F };

class GraphFilter : public Kernel::CRefCount {
public:
    // Null when there is no such pin.
    InputPin* GetInput(std::size_t index = 0) { return index < m_inputs.size() ? &m_inputs[index] : nullptr; }
    OutputPin* GetOutput(std::size_t index = 0) { return index < m_outputs.size() ? &m_outputs[index] : nullptr; }

protected:
    GraphFilter(int inputs, int outputs);

    // --- While it is stopped ---
    virtual CMediaType Offer(const OutputPin&) { return {}; }
    virtual bool Accepts(InputPin&, const CMediaType&) { return false; }
    // The filters behind it have started before, and stop after it. It may run again.
    virtual HRESULT Start() { return S_OK; }
    virtual void Stop() {}

    // --- On the threads of sources ---
    virtual HRESULT Receive(InputPin&, const CMediaSample&) { return E_UNEXPECTED; }
    virtual HRESULT EndOfStream(InputPin&) { return E_UNEXPECTED; }

    void Raise(GraphEventCode code) const; // EC_COMPLETE: one without outputs has got all
    // Both give the graph a reason fit to show. The second also raises EC_ERRORABORT, and answers the result.
    bool Refuse(const CString& reason) const;
    HRESULT Fail(const CString& reason, HRESULT result = E_FAIL) const;

private:
    friend class FilterGraph;
    friend class OutputPin;

    FilterGraph* m_graph = nullptr;
    std::deque<InputPin> m_inputs;
    std::deque<OutputPin> m_outputs;
};

// What else a filter can do; null when it cannot.
template<class Interface>
Interface* Query(GraphFilter* filter) {
    return dynamic_cast<Interface*>(filter);
}
