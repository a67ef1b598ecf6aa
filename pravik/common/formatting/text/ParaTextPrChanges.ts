/*
 * Defines the changes that edits of a paragraph mark's formatting are recorded as. Three small
 * factories bind a type code, the kind that handles the value and the field to be set, and
 * propertyChange makes a class of them. Changes of a single field write into the record that the
 * mark holds at that moment, while changes of a whole record put a copy in its place. The whole
 * changes of fonts and languages can also take in later changes of single fields. Fills and
 * highlights have classes of their own, for announcing pictures and for a special byte layout.
 */
import {
  historyitem_TextPr_Bold,
  historyitem_TextPr_BoldCS,
  historyitem_TextPr_Caps,
  historyitem_TextPr_Color,
  historyitem_TextPr_DStrikeout,
  historyitem_TextPr_FontSize,
  historyitem_TextPr_FontSizeCS,
  historyitem_TextPr_HighLight,
  historyitem_TextPr_HighlightColor,
  historyitem_TextPr_Italic,
  historyitem_TextPr_ItalicCS,
  historyitem_TextPr_Lang,
  historyitem_TextPr_Lang_Bidi,
  historyitem_TextPr_Lang_EastAsia,
  historyitem_TextPr_Lang_Val,
  historyitem_TextPr_Position,
  historyitem_TextPr_RFonts,
  historyitem_TextPr_RFonts_Ascii,
  historyitem_TextPr_RFonts_AsciiTheme,
  historyitem_TextPr_RFonts_CS,
  historyitem_TextPr_RFonts_CSTheme,
  historyitem_TextPr_RFonts_EastAsia,
  historyitem_TextPr_RFonts_EastAsiaTheme,
  historyitem_TextPr_RFonts_HAnsi,
  historyitem_TextPr_RFonts_HAnsiTheme,
  historyitem_TextPr_RFonts_Hint,
  historyitem_TextPr_RStyle,
  historyitem_TextPr_SmallCaps,
  historyitem_TextPr_Spacing,
  historyitem_TextPr_Strikeout,
  historyitem_TextPr_TextFill,
  historyitem_TextPr_TextOutline,
  historyitem_TextPr_Underline,
  historyitem_TextPr_Unifill,
  historyitem_TextPr_Value,
  historyitem_TextPr_VertAlign,
} from '../../base/codes/historyItems.ts';
import { highlight_None } from '../../base/codes/textFormatting.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { bool, byte, double, long, text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { uniColor } from '../../format/colors/CUniColor.ts';
import { uniFill } from '../../format/fills/CUniFill.ts';
import { ln } from '../../format/lines/CLn.ts';
import { type CChangesBase, type ChangeColor, registerChange } from '../../history/changes/CChangesBase.ts';
import { type Maybe, type PropertyChangeClass, propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { announcePicture } from '../announcePicture.ts';
import { documentColor } from '../CDocumentColor.ts';
import { foldFieldChange } from '../foldFieldChange.ts';
import { CLang, lang } from './CLang.ts';
import { CRFonts, rFonts } from './CRFonts.ts';
import { CTextPr, type HighLight, highlight, textPr } from './CTextPr.ts';
import { fontReference } from './FontReference.ts';
import type { ParaTextPr } from './ParaTextPr.ts';

/** The change of one field of a paragraph mark's formatting. */
const valueChange = <Value>(
  type: number,
  kind: FieldKind<Value>,
  name: keyof CTextPr,
): PropertyChangeClass<ParaTextPr, Value> =>
  propertyChange(type, kind, (item: ParaTextPr, value) => Object.assign(item.Value, { [name]: value }));

/**
 * The record is looked up when the change is applied, not when it is made, so undo and redo reach
 * whichever CRFonts the mark has by then. It must be an object, which the whole changes below
 * ensure by never leaving undefined there.
 */
const fontsChange = <Value>(
  type: number,
  kind: FieldKind<Value>,
  name: keyof CRFonts,
): PropertyChangeClass<ParaTextPr, Value> =>
  propertyChange(type, kind, (item: ParaTextPr, value) => Object.assign(item.Value.RFonts, { [name]: value }));

/**
 * Language ids are numbers, such as 1031, so one kind serves all three fields.
 */
const langChange = (type: number, name: keyof CLang): PropertyChangeClass<ParaTextPr, number> =>
  propertyChange(type, long, (item: ParaTextPr, value) => Object.assign(item.Value.Lang, { [name]: value }));

/**
 * For this and the other booleans, undefined is a third state beside true and false: the field is
 * unset and the value is inherited.
 */
export const CChangesParaTextPrBold = valueChange(historyitem_TextPr_Bold, bool, 'Bold');
export const CChangesParaTextPrBoldCS = valueChange(historyitem_TextPr_BoldCS, bool, 'BoldCS');
export const CChangesParaTextPrItalic = valueChange(historyitem_TextPr_Italic, bool, 'Italic');
export const CChangesParaTextPrItalicCS = valueChange(historyitem_TextPr_ItalicCS, bool, 'ItalicCS');
export const CChangesParaTextPrStrikeout = valueChange(historyitem_TextPr_Strikeout, bool, 'Strikeout');
export const CChangesParaTextPrDStrikeout = valueChange(historyitem_TextPr_DStrikeout, bool, 'DStrikeout');
export const CChangesParaTextPrUnderline = valueChange(historyitem_TextPr_Underline, bool, 'Underline');
export const CChangesParaTextPrCaps = valueChange(historyitem_TextPr_Caps, bool, 'Caps');
export const CChangesParaTextPrSmallCaps = valueChange(historyitem_TextPr_SmallCaps, bool, 'SmallCaps');
/**
 * Sizes may be fractions, such as 12.5, so they are written as doubles.
 */
export const CChangesParaTextPrFontSize = valueChange(historyitem_TextPr_FontSize, double, 'FontSize');
export const CChangesParaTextPrFontSizeCS = valueChange(historyitem_TextPr_FontSizeCS, double, 'FontSizeCS');
/**
 * May be negative, as -1 is for a tighter setting.
 */
export const CChangesParaTextPrSpacing = valueChange(historyitem_TextPr_Spacing, double, 'Spacing');
export const CChangesParaTextPrPosition = valueChange(historyitem_TextPr_Position, double, 'Position');
export const CChangesParaTextPrVertAlign = valueChange(historyitem_TextPr_VertAlign, byte, 'VertAlign');
export const CChangesParaTextPrRStyle = valueChange(historyitem_TextPr_RStyle, text, 'RStyle');
export const CChangesParaTextPrColor = valueChange(historyitem_TextPr_Color, documentColor, 'Color');
export const CChangesParaTextPrTextFill = valueChange(historyitem_TextPr_TextFill, uniFill, 'TextFill');
export const CChangesParaTextPrTextOutline = valueChange(historyitem_TextPr_TextOutline, ln, 'TextOutline');
/** Null takes away the highlight; it is a value of its own. */
export const CChangesParaTextPrHighlightColor = valueChange(
  historyitem_TextPr_HighlightColor,
  uniColor,
  'HighlightColor',
);

/**
 * Only the name of the font is written. A co-author's copy therefore arrives with index -1,
 * whatever index the sender had.
 */
export const CChangesParaTextPrRFontsAscii = fontsChange(historyitem_TextPr_RFonts_Ascii, fontReference, 'Ascii');
export const CChangesParaTextPrRFontsHAnsi = fontsChange(historyitem_TextPr_RFonts_HAnsi, fontReference, 'HAnsi');
export const CChangesParaTextPrRFontsCS = fontsChange(historyitem_TextPr_RFonts_CS, fontReference, 'CS');
export const CChangesParaTextPrRFontsEastAsia = fontsChange(
  historyitem_TextPr_RFonts_EastAsia,
  fontReference,
  'EastAsia',
);
/**
 * The hint is a number and not a font, so it doesn't use fontReference.
 */
export const CChangesParaTextPrRFontsHint = fontsChange(historyitem_TextPr_RFonts_Hint, long, 'Hint');
/**
 * The theme changes carry a plain name as text, such as minorBidi, in fields apart from those of
 * the fonts.
 */
export const CChangesParaTextPrRFontsAsciiTheme = fontsChange(historyitem_TextPr_RFonts_AsciiTheme, text, 'AsciiTheme');
export const CChangesParaTextPrRFontsHAnsiTheme = fontsChange(historyitem_TextPr_RFonts_HAnsiTheme, text, 'HAnsiTheme');
export const CChangesParaTextPrRFontsCSTheme = fontsChange(historyitem_TextPr_RFonts_CSTheme, text, 'CSTheme');
export const CChangesParaTextPrRFontsEastAsiaTheme = fontsChange(
  historyitem_TextPr_RFonts_EastAsiaTheme,
  text,
  'EastAsiaTheme',
);

export const CChangesParaTextPrLangVal = langChange(historyitem_TextPr_Lang_Val, 'Val');
export const CChangesParaTextPrLangEastAsia = langChange(historyitem_TextPr_Lang_EastAsia, 'EastAsia');
export const CChangesParaTextPrLangBidi = langChange(historyitem_TextPr_Lang_Bidi, 'Bidi');

// Records that are changed field by field later are copied, so that the change keeps what it was made with.

export const CChangesParaTextPrValue = propertyChange(historyitem_TextPr_Value, textPr, (item: ParaTextPr, value) => {
  // Field changes alter item.Value in place. Without the copy they would alter the New of this
  // change as well, and a redo would bring back more than was set. No value gives an empty record,
  // so that Value.RFonts and Value.Lang can always be read.
  item.Value = value ? value.Copy(true) : new CTextPr();
});

const RFontsChange = propertyChange(historyitem_TextPr_RFonts, rFonts, (item: ParaTextPr, value) => {
  // Copied for the same reason: a later change of Ascii writes into this record.
  item.Value.RFonts = value ? value.Copy() : new CRFonts();
});

/**
 * Takes a later change of one font into this one. With New undefined, a change of Ascii to Arial
 * on the same mark makes an empty CRFonts and sets its Ascii. A change of the whole formatting,
 * historyitem_TextPr_Value, is refused with false, as it replaces the fonts altogether.
 */
export class CChangesParaTextPrRFonts extends RFontsChange {
  override Merge(later: CChangesBase): boolean {
    return foldFieldChange<CRFonts>(this, later, historyitem_TextPr_Value, foldedFonts, () => new CRFonts());
  }
}
// Registers the subclass, so that a change created from its type code has this Merge and not that
// of the base class.
registerChange(historyitem_TextPr_RFonts, CChangesParaTextPrRFonts);

/**
 * Maps the type of a field change to the field of CRFonts that it sets. It is declared after the
 * class that uses it, which works because Merge reads it only when called, once the module has
 * been loaded.
 */
const foldedFonts = {
  [historyitem_TextPr_RFonts_Ascii]: 'Ascii',
  [historyitem_TextPr_RFonts_HAnsi]: 'HAnsi',
  [historyitem_TextPr_RFonts_CS]: 'CS',
  [historyitem_TextPr_RFonts_EastAsia]: 'EastAsia',
  [historyitem_TextPr_RFonts_Hint]: 'Hint',
} as const;

const LangChange = propertyChange(historyitem_TextPr_Lang, lang, (item: ParaTextPr, value) => {
  // Without the copy, a later Set_Lang_Val would write into the record that this change keeps for
  // redo.
  item.Value.Lang = value ? value.Copy() : new CLang();
});

/**
 * Works as the change of all fonts does: on the same mark, a later change of Val to 1031 ends up
 * in New.Val, and a change of the whole formatting is refused.
 */
export class CChangesParaTextPrLang extends LangChange {
  override Merge(later: CChangesBase): boolean {
    return foldFieldChange<CLang>(this, later, historyitem_TextPr_Value, foldedLanguages, () => new CLang());
  }
}
registerChange(historyitem_TextPr_Lang, CChangesParaTextPrLang);

/**
 * The keys are change types and the values are fields of CLang; a wrong pairing would fold a
 * language into another field.
 */
const foldedLanguages = {
  [historyitem_TextPr_Lang_Bidi]: 'Bidi',
  [historyitem_TextPr_Lang_EastAsia]: 'EastAsia',
  [historyitem_TextPr_Lang_Val]: 'Val',
} as const;

export class CChangesParaTextPrUnifill extends valueChange(historyitem_TextPr_Unifill, uniFill, 'Unifill') {
  /**
   * A fill that comes from a co-author may hold a picture that is not loaded here yet. The fill is
   * set first and then handed on; a solid fill announces nothing.
   */
  override Load(color?: ChangeColor): void {
    super.Load(color);
    announcePicture(this.New);
  }
}
registerChange(historyitem_TextPr_Unifill, CChangesParaTextPrUnifill);

/**
 * Each flag is a bit of its own, so that they can be joined in one word. They are part of the
 * written form: another value here would misread changes written with these.
 */
const isColored = 1;
const newUnset = 2;
const newNone = 4;
const oldUnset = 8;
const oldNone = 16;

/** Unset, no highlight, or a colour. */
export class CChangesParaTextPrHighLight extends valueChange(historyitem_TextPr_HighLight, highlight, 'HighLight') {
  /**
   * Old and New left out mean unset, and Color is true unless told otherwise.
   */
  constructor(item: ParaTextPr, Old?: Maybe<HighLight>, New?: Maybe<HighLight>, Color = true) {
    super(item, Old, New, Color);
  }

  override WriteToBinary(writer: CMemory): void {
    // Null is written as unset and so comes back as undefined. A result of 0 means a colour, which
    // has to follow the flags.
    const flagsOf = (value: Maybe<HighLight>, unset: number, none: number): number =>
      value === undefined || value === null ? unset : value === highlight_None ? none : 0;
    const { New, Old } = this;
    // Setting a colour where there was none gives 1 + 8 = 9, followed by one colour. Going from
    // one colour to another gives 1, followed by two.
    writer.WriteLong((this.Color ? isColored : 0) | flagsOf(New, newUnset, newNone) | flagsOf(Old, oldUnset, oldNone));
    // New goes before Old, the order in which ReadFromBinary takes them. The check for
    // highlight_None is needed because it is a set value but has no Write_ToBinary to call.
    for (const value of [New, Old]) if (value && value !== highlight_None) value.Write_ToBinary(writer);
  }

  override ReadFromBinary(reader: FT_Stream2): void {
    const flags = reader.GetLong();
    // Moves the reader on only when neither flag is set, so a missing colour takes no bytes. With
    // flags of 9, New is read from the stream and Old is undefined.
    const read = (unset: number, none: number): HighLight | undefined =>
      flags & unset ? undefined : flags & none ? highlight_None : documentColor.read(reader, this);
    this.Color = (flags & isColored) !== 0;
    // Must stay before Old: when both are colours, nothing but their order tells them apart.
    this.New = read(newUnset, newNone);
    this.Old = read(oldUnset, oldNone);
  }
}
// Changes read by their type need this class, as the base class doesn't know the layout written
// above.
registerChange(historyitem_TextPr_HighLight, CChangesParaTextPrHighLight);
