#pragma once

// Messages: numbered notes with two parameters, to windows and threads. Every thread has a queue of its own, made when
// it first needs one; a window belongs to the thread that made it, and all its messages are handled there.
//
// Order of delivery: messages sent by other threads; posted messages and input, as they came; painting; timers.
// Standard numbers are in WindowMessages.h.

#include "platform/base/Types.h"

#include <memory>
#include <string>

// --- Any thread ----------------------------------------------------------------------------------------------------
// Returns at once. False when the window is gone, or null: nothing happens then.
bool PostMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);
void PostQuitMessage(int result); // to the calling thread: its GetMessage answers false

// Returns what the handler answered, or gave to ReplyMessage; 0 when the window is gone. While it waits for another
// thread, the calling thread handles what is sent to its own windows.
LRESULT SendMessage(HWND window, UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

// In the handler of a message sent by another thread: lets the sender go on. False when nobody waits.
bool ReplyMessage(LRESULT result);

bool IsWindow(HWND window); // handles are never used again

// --- The calling thread's queue --------------------------------------------------------------------------------------
inline constexpr UINT PM_NOREMOVE = 0;
inline constexpr UINT PM_REMOVE = 1;

// The first message for the window (null: for any, and for the thread) with a number from first to last (0, 0: all).
bool PeekMessage(MSG* message, HWND window, UINT first, UINT last, UINT remove);
bool GetMessage(MSG* message, HWND window, UINT first, UINT last); // waits for it; false for WM_QUIT
void WaitMessage();                                                // until there is one
bool TranslateMessage(const MSG* message);                         // a key with text: its WM_CHAR comes next
LRESULT DispatchMessage(const MSG* message);

DWORD GetMessagePos();  // of the message taken last: the pointer's place on the screen, x in the low half
DWORD GetMessageTime(); // its time, as GetTickCount

// Sees every message that the calling thread takes from its queue. Null: none. Answers the one before.
using MessageHook = void (*)(const MSG&);
MessageHook SetMessageHook(MessageHook hook);

// --- Timers --------------------------------------------------------------------------------------------------------
// Periodic; WM_TIMER carries the id. Setting one again starts it anew. A thread timer (no window) gets a new id, which
// is returned; its procedure runs when the thread dispatches its messages.
using TimerProcedure = void (*)(HWND window, UINT message, UINT_PTR id, DWORD time);
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TimerProcedure procedure = nullptr);
bool KillTimer(HWND window, UINT_PTR id);

// --- For those who make windows --------------------------------------------------------------------------------------
class WindowProcedure {
public:
    virtual LRESULT WindowMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam) = 0;

protected:
    ~WindowProcedure() = default;
};

// A new handle, whose messages go to the procedure, on the calling thread.
HWND AddWindow(WindowProcedure& procedure);
WindowProcedure* GetWindowProcedure(HWND window); // null when the window is gone
bool IsOwnThread(HWND window);                    // does it belong to the calling thread?
void RemoveWindow(HWND window); // with its timers and the messages still queued for it; waiting senders get 0

// What came with an input message besides its numbers: whoever collects input derives from it to keep the original.
struct InputEvent {
    virtual ~InputEvent() = default;
    std::u16string text; // of a key that was pressed
};
// To the calling thread. A mouse move replaces one just before it, if window and buttons are the same.
void PostInput(HWND window, UINT message, WPARAM wParam, LPARAM lParam, POINT screen, std::shared_ptr<InputEvent>);
std::shared_ptr<InputEvent> CurrentInput(); // null unless the message being handled came from the queue with it
std::shared_ptr<InputEvent> LastInput();    // the same of the message that was taken last, also before it is dispatched

// Where a thread's input and painting come from. The thread of the user interface installs one.
class MessageSource {
public:
    virtual void Collect() = 0;       // takes the input that has arrived, with PostInput
    virtual void Wait(DWORD ms) = 0;  // until Wake or new input, at most so long (or INFINITE); collects it too
    virtual void Wake() = 0;          // any thread: ends Wait, or the next one
    virtual bool NextPaint(MSG&) = 0; // the next WM_PAINT that is due; false: none
    virtual void ShowWaitCursor(bool) = 0;

protected:
    ~MessageSource() = default;
};
void SetMessageSource(MessageSource* source); // for the calling thread; null before the source dies
MessageSource* GetMessageSource();

// For loops that are not ours (a system dialog's): what is due now, without waiting.
void DispatchWaitingMessages();
DWORD TimeToNextTimer(); // in ms; INFINITE: there is none
