#pragma once

// Edits that begin with a chooser, as menus and property dialogs offer them. Each is one undo step; when the user
// cancels, nothing changes. What is replaced leaves the selection, and the dialog that showed it may get something else
// to show: so they take copies of selections.

#include "app/document/Selections.h"

// These select what they have made.
void ChooseTransition(TransitionSelection transitions);
void ChooseAnimationInstead(Timeline::CAnimation& animation);
void ChooseEnvelopeInstead(Timeline::CEnvelope& envelope);

bool ChooseAnimation(DrawObjectSelection objects, bool out);                                     // false: cancelled
void SetAnimation(DrawObjectSelection objects, bool out, const Timeline::CAnimation* animation); // null: none

void ChooseEffect(Timeline::CEffectGroup& group);                  // it comes last
Timeline::CEffect* ChooseEffectInstead(Timeline::CEffect& effect); // answers the new one, or null

bool HasGalleryCategory(const Timeline::CEnvelope& envelope); // it can be kept as a preset
