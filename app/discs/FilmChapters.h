#pragma once

// The chapters of the open film, which are markers there, as the disc library has them.

#include "app/document/KestravaDoc.h"
#include "discdesigner/design/ChapterPoint.h"

std::vector<ChapterPoint> GetChapterPoints(CKestravaDoc& document);
// The markers take over what these say, one after the other. The first chapter of a film can come into being here.
void SetChapterPoints(CCmdSession& session, CKestravaDoc& document, const std::vector<ChapterPoint>& points);
