#pragma once

// Pictures of telephones and cameras that are much brighter, and have more colours, than films for usual screens: those
// with the curves "PQ" and "HLG". Shown as they are, they look grey and dull.

struct AVFrame;

bool HasHighRange(const AVFrame& frame);

// Fills pixels of 4 bytes, as they look on a usual screen. The brightest parts are pressed together, the rest stays as
// bright as it was meant to be. A negative height begins with the lowest row. False for kinds that it cannot convert.
bool ConvertHighRange(const AVFrame& frame, unsigned char* out, int rowBytes, int height);
