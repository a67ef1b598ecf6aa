/*
 * Maps the formatting of text to JSON and back, once for documents and once for drawings. Codecs
 * for fonts, languages, highlight and underline feed one list of rows, which rowsWith builds for a
 * given unit of letter spacing. Most rows tie one key to one field, but underline joins two fields
 * under a single key. The helper unlessEmpty also serves the table properties.
 */
import { UnderlineKind } from '../../../common/base/codes/binary/documentProperties.ts';
import {
  fonthint_CS,
  fonthint_Default,
  fonthint_EastAsia,
  highlight_None,
  vertalign_Baseline,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { CLang } from '../../../common/formatting/text/CLang.ts';
import { CRFonts } from '../../../common/formatting/text/CRFonts.ts';
import { CTextPr, type HighLight } from '../../../common/formatting/text/CTextPr.ts';
import { type FontReference, fontNamed } from '../../../common/formatting/text/FontReference.ts';
import { g_oLcidIdToNameMap, g_oLcidNameToIdMap } from '../../../common/numbers/cultureTable.ts';
import {
  type Codec,
  exactTwips,
  flag,
  halfPoints,
  later,
  node,
  number,
  type Row,
  rowsOf,
  scaled,
  text,
  twips,
  words,
} from '../base/node.ts';
import { colorNode } from '../drawings/colors.ts';
import { fillNode } from '../drawings/fills.ts';
import { fontRef, lineNode } from '../drawings/shapeProperties.ts';
import { borderNode, documentColor, shadingNode } from './looks.ts';
import { reviewInfo } from './reviews.ts';
import { textStyleId } from './styleIds.ts';

/** Millimetres as half points. */
const raised = scaled(144 / 25.4);

const fontName: Codec<FontReference> = {
  write: ({ Name }) => Name,
  read: (json) => (typeof json === 'string' ? fontNamed(json) : undefined),
};
const font = rowsOf<CRFonts>();
/**
 * The theme keys are plain text beside the named fonts, so reading them looks up no font.
 */
const fonts = node(
  () => new CRFonts(),
  [
    font('ascii', 'Ascii', fontName),
    font('hAnsi', 'HAnsi', fontName),
    font('eastAsia', 'EastAsia', fontName),
    font('cs', 'CS', fontName),
    font('asciiTheme', 'AsciiTheme', text),
    font('hAnsiTheme', 'HAnsiTheme', text),
    font('eastAsiaTheme', 'EastAsiaTheme', text),
    font('cstheme', 'CSTheme', text),
    font('hint', 'Hint', words({ default: fonthint_Default, cs: fonthint_CS, eastAsia: fonthint_EastAsia })),
  ],
);

/**
 * Kept as a number in the model and as a name in JSON. An id or a name that the tables lack gives
 * undefined, so that language is left out.
 */
const language: Codec<number> = {
  write: (id) => g_oLcidIdToNameMap[id],
  read: (json) => (typeof json === 'string' ? g_oLcidNameToIdMap[json] : undefined),
};
const lang = rowsOf<CLang>();
const languages = node(
  () => new CLang(),
  [lang('val', 'Val', language), lang('eastAsia', 'EastAsia', language), lang('bidi', 'Bidi', language)],
);

/**
 * The code for no highlight is no colour, so it is caught before documentColor on both ways. This
 * keeps "none" distinct from a highlight that is not set.
 */
const highlight: Codec<HighLight> = {
  write: (value, writer) => (value === highlight_None ? 'none' : documentColor.write(value, writer)),
  read: (json, reader) => (json === 'none' ? highlight_None : documentColor.read(json, reader)),
};

/** Words for lines under a text: "single" and its like, or none. */
const underlines = words(UnderlineKind as Readonly<Record<string, number>>);
const underline: Row<CTextPr> = {
  key: 'u',
  // Unset stays unset, while false is written as the word for none, so that a text can switch off
  // the line of its style. True without a kind counts as single.
  write: ({ Underline, UnderlineKind: kind }, writer) =>
    Underline === undefined || Underline === null
      ? undefined
      : underlines.write(Underline ? (kind ?? UnderlineKind.single) : UnderlineKind.none, writer),
  read(json, into, reader) {
    const kind = underlines.read(json, reader);
    // An unknown word leaves both fields as they were.
    if (kind === undefined) return;
    into.Underline = kind !== UnderlineKind.none;
    // The kind is kept only if its code is above that of single. A single line is thus read as
    // Underline true with no kind, which writing turns back into single; this relies on the
    // special kinds having the higher codes.
    into.UnderlineKind = kind > UnderlineKind.single ? kind : undefined;
  },
};

/** What an empty group says is nothing. */
export const unlessEmpty = <T>(row: Row<T>): Row<T> => ({
  ...row,
  // Only writing changes: a group that comes out as {} becomes undefined, and so does null. A row
  // that has to write null must not be wrapped in this.
  write(from, writer) {
    const json = row.write(from, writer);
    return json && Object.keys(json).length > 0 ? json : undefined;
  },
});

const own = rowsOf<CTextPr>();
/**
 * Only the letter spacing depends on the parameter. The former formatting under rPrChange goes
 * through textProperties for drawings as well, and is fetched late because that constant is made
 * from this very list. Fonts and languages are wrapped so that text which sets none of them writes
 * no empty group.
 */
const rowsWith = (spacing: Codec<number>): readonly Row<CTextPr>[] => [
  own('b', 'Bold', flag),
  own('bCs', 'BoldCS', flag),
  own('i', 'Italic', flag),
  own('iCs', 'ItalicCS', flag),
  underline,
  own('strike', 'Strikeout', flag),
  own('dstrike', 'DStrikeout', flag),
  own('caps', 'Caps', flag),
  own('smallCaps', 'SmallCaps', flag),
  own('vanish', 'Vanish', flag),
  own('cs', 'CS', flag),
  own('rtl', 'RTL', flag),
  own('color', 'Color', documentColor),
  own('uniFill', 'Unifill', fillNode),
  own('highlight', 'HighLight', highlight),
  own('highlightColor', 'HighlightColor', colorNode, { writesNull: true }),
  own('sz', 'FontSize', halfPoints),
  own('szCs', 'FontSizeCS', halfPoints),
  unlessEmpty(own('rFonts', 'RFonts', fonts)),
  unlessEmpty(own('lang', 'Lang', languages)),
  own('rStyle', 'RStyle', textStyleId),
  own(
    'vertAlign',
    'VertAlign',
    words({ baseline: vertalign_Baseline, superscript: vertalign_SuperScript, subscript: vertalign_SubScript }),
  ),
  own('spacing', 'Spacing', spacing),
  own('position', 'Position', raised),
  own('shd', 'Shd', shadingNode),
  own('bdr', 'Bdr', borderNode),
  own('fontRef', 'FontRef', fontRef),
  own('textOutline', 'TextOutline', lineNode),
  own('textFill', 'TextFill', fillNode),
  own('ligatures', 'Ligatures', number as Codec<NonNullable<CTextPr['Ligatures']>>),
  own('rPrChange', 'PrChange', later(() => textProperties) as Codec<CTextPr>),
  own('reviewInfo', 'ReviewInfo', reviewInfo),
];

/** The formatting of text of a document. */
export const textProperties = node(() => new CTextPr(), rowsWith(twips), { bFromDocument: true });
/** The same for text of drawings. */
export const drawingTextProperties = node(() => new CTextPr(), rowsWith(exactTwips));
