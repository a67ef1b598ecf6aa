import { c_oSerProp_rPrType as T, UnderlineKind } from '../../common/base/codes/documentProperties.ts';
import { highlight_None } from '../../common/base/codes/textFormatting.ts';
import { properties } from '../../common/base/memory/itemFraming.ts';
import { g_oLcidIdToNameMap, g_oLcidNameToIdMap } from '../../common/numbers/cultureTable.ts';
import { CDocumentBorder } from '../properties/CDocumentBorder.ts';
import { CDocumentShd } from '../properties/CDocumentShd.ts';
import type { CLang } from '../properties/CLang.ts';
import type { CRFonts } from '../properties/CRFonts.ts';
import type { CTextPr } from '../properties/CTextPr.ts';
import { type FontReference, fontNamed } from '../properties/FontReference.ts';
import { borderItems, color, colorOf, shadingItems } from './colorItems.ts';
import {
  byte,
  converted,
  fewer,
  flag,
  halfPoints,
  halfPointsAsMm,
  ItemList,
  inner,
  inside,
  text,
  twips,
} from './ItemList.ts';

const font = converted<FontReference>({
  wire: 'text',
  read: (name: string) => fontNamed(name),
  write: ({ Name }) => Name,
});

/** Files name languages by their tags. */
const language = converted<number>({
  wire: 'text',
  read: (name: string) => g_oLcidNameToIdMap[name],
  write: (id) => g_oLcidIdToNameMap[id],
});

const styleName = converted<string>({
  wire: 'text',
  read: (id: string, { result }) => result.styleId(id),
  write: (id, { params }) => params.fileStyleId(id),
});

export { styleName };

const underline = fewer<boolean>(
  (kind) => kind !== UnderlineKind.none,
  (isUnderlined) => (isUnderlined ? UnderlineKind.single : UnderlineKind.none),
);

/** The formatting of text. */
export const textItems = new ItemList<CTextPr>(properties, [
  styleName<CTextPr>(T.RStyle, 'RStyle'),
  ...inside<CTextPr, CRFonts>(
    ({ RFonts }) => RFonts,
    [
      font<CRFonts>(T.FontAscii, 'Ascii'),
      font<CRFonts>(T.FontHAnsi, 'HAnsi'),
      font<CRFonts>(T.FontAE, 'EastAsia'),
      font<CRFonts>(T.FontCS, 'CS'),
      byte<CRFonts>(T.FontHint, 'Hint'),
      text<CRFonts>(T.FontAsciiTheme, 'AsciiTheme'),
      text<CRFonts>(T.FontHAnsiTheme, 'HAnsiTheme'),
      text<CRFonts>(T.FontAETheme, 'EastAsiaTheme'),
      text<CRFonts>(T.FontCSTheme, 'CSTheme'),
    ],
  ),
  flag<CTextPr>(T.Bold, 'Bold'),
  flag<CTextPr>(T.BoldCs, 'BoldCS'),
  flag<CTextPr>(T.Italic, 'Italic'),
  flag<CTextPr>(T.ItalicCs, 'ItalicCS'),
  flag<CTextPr>(T.Caps, 'Caps'),
  flag<CTextPr>(T.SmallCaps, 'SmallCaps'),
  flag<CTextPr>(T.Strikeout, 'Strikeout'),
  flag<CTextPr>(T.DoubleStrikeout, 'DStrikeout'),
  flag<CTextPr>(T.Vanish, 'Vanish'),
  color(
    T.Color,
    T.ColorTheme,
    ({ Color, Unifill }) => ({ color: Color, fill: Unifill }),
    (into, plain, fill) => {
      if (plain) into.Color = plain;
      if (fill) into.Unifill = fill;
    },
  ),
  twips<CTextPr>(T.SpacingTwips, 'Spacing'),
  halfPointsAsMm<CTextPr>(T.PositionHps, 'Position'),
  halfPoints<CTextPr>(T.FontSize, 'FontSize'),
  halfPoints<CTextPr>(T.FontSizeCs, 'FontSizeCS'),
  {
    items: [T.HighLight, T.HighLightNone],
    read({ stream }, into, item) {
      into.HighLight = item === T.HighLight ? colorOf(stream.GetLong()) : highlight_None;
    },
    write({ memory }, framing, { HighLight }) {
      if (HighLight === highlight_None) framing.byte(memory, T.HighLightNone, 1);
      else if (HighLight) framing.long(memory, T.HighLight, (HighLight.r << 16) | (HighLight.g << 8) | HighLight.b);
    },
  },
  underline<CTextPr>('byte', T.Underline, 'Underline'),
  inner<CTextPr, CDocumentShd>(T.Shd, 'Shd', shadingItems, () => new CDocumentShd()),
  inner<CTextPr, CDocumentBorder>(T.Border, 'Bdr', borderItems, () => new CDocumentBorder()),
  byte<CTextPr>(T.VertAlign, 'VertAlign'),
  flag<CTextPr>(T.RTL, 'RTL'),
  flag<CTextPr>(T.CS, 'CS'),
  ...inside<CTextPr, CLang>(
    ({ Lang }) => Lang,
    [language<CLang>(T.Lang, 'Val'), language<CLang>(T.LangEA, 'EastAsia'), language<CLang>(T.LangBidi, 'Bidi')],
  ),
  byte<CTextPr>(T.Ligatures, 'Ligatures'),
]);
