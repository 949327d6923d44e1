#pragma once

struct AVPacket;

// Inside this folder: of a layered picture (PSD), whose packet this is, only the joined picture and its transparency
// stay, unpacked. The media library refuses files that hold more channels, as for stored selections. Others stay as
// they are.
void KeepJoinedPicture(AVPacket& packet);
