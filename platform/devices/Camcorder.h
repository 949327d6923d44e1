#pragma once

// A camcorder with a tape, on the FireWire port: it is wound and played from here, and what is on the tape comes and
// goes byte for byte. Owner's thread, if nothing else is said.

#include "platform/base/String.h"
#include "platform/base/Types.h"

#include <functional>
#include <memory>
#include <span>

enum class TapeKind { Dv, Hdv };
enum class TapeState { Unknown, Stopped, Playing, Paused, Rewinding, Winding, Recording };

// On the port's thread. DV comes as whole frames with their sound, HDV as packets of a transport stream, of 188 bytes.
// `lostPictures` were lost just before, or are damaged: missing blocks then still show the frame before.
using TapeReceiver = std::function<void(std::span<const BYTE> data, int lostPictures)>;
// The same the other way: fills 480 bytes of DV, or a packet. False: there is no more. It never waits, for the bus does
// not.
using TapeFeed = std::function<bool(std::span<BYTE> data)>;

class Camcorder {
public:
    static std::unique_ptr<Camcorder> Find(TapeKind kind); // that is connected, and plays tapes; null: none
    virtual ~Camcorder() = default;

    enum class Command { Play, Stop, Pause, Rewind, Wind, Record };
    virtual void Do(Command command) = 0;
    virtual TapeState GetState() = 0;  // Unknown: it has been switched off
    virtual CString GetTimeCode() = 0; // of the tape, "00:12:03:24"; empty: none

    // Until Close. False: the port refuses.
    virtual bool Receive(TapeReceiver receiver) = 0;
    virtual bool Send(bool isPal, TapeFeed feed) = 0;
    virtual void Close() = 0; // what is under way has ended when it returns
};

// For tests: what Find answers from now on; null brings the real ones back.
using CamcorderFinder = std::unique_ptr<Camcorder> (*)(TapeKind kind);
void SetCamcorderFinder(CamcorderFinder finder);
