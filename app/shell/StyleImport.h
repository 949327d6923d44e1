#pragma once

// Looks for titles out of an XML document, for those who make the program's own:
//
//   <Document><StylesV>
//     <_item Label="1"><Atts>                               the place in the list, from 1
//       <_item _class="ObStyleAtt_BrushFill"><fill _class="CFillLinear" Colours="#FFE29A #E0457B"/></_item>
//       <_item _class="ObStyleAtt_LineFill"><fill _class="CFillSolid" Colours="#000000"/></_item>
//       <_item _class="ObStyleAtt_LineStyle"><LineStyle _class="CLineStyleSolid" Width="2"/></_item>
//       <_item _class="ObStyleAtt_FilterEffect"><LayerEffects _class="CLayerEffects">
//         <XmlOuterShadowEffect On="True" Distance="4"/>    as in the designs of menus
//       </LayerEffects></_item>
//       <_item _class="ObStyleAtt_Text_GlyphAtts"><GlyphAtts><strings FontFace="Liberation Serif"/></GlyphAtts></_item>
//     </Atts></_item>
//   </StylesV></Document>

#include "ui/fills/ObjectStyles.h"

// Null when the file cannot be read, or has no list of styles. Others than those with a place of their own in the list
// are left out.
std::optional<std::vector<CObjectStyle>> ReadStyles(const CString& path);
