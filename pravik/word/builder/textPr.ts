/*
 * Turns what scripts say about characters into fields of a CTextPr, and such fields back into
 * answers. A table pairs the arguments of each setter with a function that gives just the fields
 * it changes. settersOfText makes methods of that table and leaves it to its caller how the fields
 * are applied. For ApiTextPr they go into the record in place, and the record is then handed to
 * its Parent if there is one. Getters read the same record and turn stored millimetres back into
 * the units of scripts.
 */
import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../../common/base/codes/fontSlots.ts';
import { MMToTwips } from '../../common/base/units.ts';
import { argument, flag, length, oneOf, text } from '../../common/builder/arguments.ts';
import { colorArguments, colorOfFill, colorOfPlain, givenColor, givenOrAutomatic } from '../../common/builder/color.ts';
import { private_getHighlightNameByColor } from '../../common/builder/highlights.ts';
import { LoadFont } from '../../common/builder/run.ts';
import {
  type Argument,
  addWrapperMethods,
  itself,
  type Method,
  methodFor,
  Wrapper,
} from '../../common/builder/wrapper.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { fontNamed } from '../../common/formatting/text/FontReference.ts';
import { ApiStyle, private_GetLogicDocument } from './frame.ts';
import { textPrToJson } from './jsonRecords.ts';
import {
  colorOfShading,
  halfPoints,
  highlight,
  highlightOf,
  type Owner,
  private_GetShd,
  shadingArguments,
  styleNamed,
  textColorOf,
  toHalfPoints,
  twips,
  vertAligns,
  wordOf,
} from './values.ts';

/** The formatting of characters. */
export class ApiTextPr extends Wrapper {
  /**
   * The record is kept as given, not copied: setters change this very object. Without a Parent a
   * change goes no further than the record.
   */
  constructor(
    readonly TextPr: CTextPr,
    readonly Parent: Owner<CTextPr> | null = null,
  ) {
    super();
  }
}

/**
 * The fonts are built in a new CTextPr on each call, so they belong to no formatting that is
 * already in use.
 */
export const allFonts = (name: string): CTextPr['RFonts'] => {
  const textPr = new CTextPr();
  textPr.RFonts.SetAll(name);
  return textPr.RFonts;
};

/** What fields of text formatting scripts set, and how: ranges, runs and records take the same. */
export const textSetters = {
  SetBold: [[flag()], (Bold: boolean) => ({ Bold, BoldCS: Bold })],
  SetItalic: [[flag()], (Italic: boolean) => ({ Italic, ItalicCS: Italic })],
  SetUnderline: [[flag()], (Underline: boolean) => ({ Underline })],
  SetStrikeout: [[flag()], (Strikeout: boolean) => ({ Strikeout, DStrikeout: false })],
  SetDoubleStrikeout: [[flag()], (DStrikeout: boolean) => ({ DStrikeout })],
  SetCaps: [[flag()], (Caps: boolean) => ({ Caps })],
  SetSmallCaps: [[flag()], (SmallCaps: boolean) => ({ SmallCaps, Caps: false })],
  SetSpacing: [[twips], (Spacing: number) => ({ Spacing })],
  SetPosition: [[halfPoints], (Position: number) => ({ Position })],
  SetVertAlign: [[oneOf<number>(vertAligns)], (VertAlign: number) => ({ VertAlign })],
  SetFontSize: [[length('Points', (value) => value)], (FontSize: number) => ({ FontSize, FontSizeCS: FontSize })],
  SetFontFamily: [
    [text()],
    (name: string) => {
      LoadFont(name);
      // The font is told twice, by slots and as a single reference. Both come from the same name,
      // so they can't disagree.
      return { RFonts: allFonts(name), FontFamily: fontNamed(name) };
    },
  ],
  SetHighlight: [[highlight], highlightOf],
  SetColor: [
    colorArguments,
    (...given: Parameters<typeof givenOrAutomatic>) => textColorOf(givenOrAutomatic(...given)),
  ],
} as const;

/**
 * Receives only the fields that a setter changes. A field that is there with undefined counts too:
 * a theme colour comes as Unifill with Color undefined, and skipping that would leave the old
 * colour standing.
 */
type Apply<Self> = (self: Self, values: Partial<CTextPr>) => Self | null;

/** A method for each of them. Some answer with their object even where they can't do anything. */
export function settersOfText<Self>(
  apply: Apply<Self>,
  isLenient: (name: string) => boolean = () => false,
): Record<keyof typeof textSetters, Method<Self, Self | null>> {
  const method = methodFor<Self>();
  // Object.entries loses which arguments belong to which function, hence the casts. The pairs in
  // the table have to fit each other.
  const entries = Object.entries(textSetters).map(([name, [args, valuesOf]]) => [
    name,
    method(
      args as readonly Argument<unknown>[],
      (self, ...given) => apply(self, (valuesOf as (...all: unknown[]) => object)(...given)),
      { refused: isLenient(name) ? itself : null },
    ),
  ]);
  return Object.fromEntries(entries) as Record<keyof typeof textSetters, Method<Self, Self | null>>;
}

// The records

const slots = {
  ascii: fontslot_ASCII,
  eastAsia: fontslot_EastAsia,
  hAnsi: fontslot_HAnsi,
  cs: fontslot_CS,
} as const;
/**
 * The second half of the way from a script's word to a font: "eastAsia" gives fontslot_EastAsia by
 * the table above, and that gives the field EastAsia here. A slot has to stand in both tables, or
 * GetFontFamily finds no field and answers null.
 */
const slotNames = {
  [fontslot_ASCII]: 'Ascii',
  [fontslot_EastAsia]: 'EastAsia',
  [fontslot_HAnsi]: 'HAnsi',
  [fontslot_CS]: 'CS',
} as const;

function private_OnChange(own: ApiTextPr): ApiTextPr {
  own.Parent?.set(own.TextPr);
  return own;
}

const ofText = methodFor<ApiTextPr>();
/**
 * Only a field that is not set becomes null. A false stays false, so scripts can tell "not bold"
 * from "nothing said about bold".
 */
const flagOf = (name: 'Bold' | 'Italic' | 'Underline' | 'Strikeout' | 'DStrikeout' | 'Caps' | 'SmallCaps') =>
  ofText([], ({ TextPr }) => TextPr[name] ?? null);
addWrapperMethods('ApiTextPr', ApiTextPr, 'textPr', {
  ToJSON: ofText([flag(false)], ({ TextPr }, hasStyles) => textPrToJson(TextPr, hasStyles)),
  ...settersOfText<ApiTextPr>(
    (own, { RFonts, ...values }) => {
      // RFonts is taken out beforehand, because assigning it would replace the whole font record
      // instead of merging into it. Fields that are undefined are assigned as well and so clear
      // older values.
      Object.assign(own.TextPr, values);
      if (RFonts) own.TextPr.RFonts.Merge(RFonts);
      return private_OnChange(own);
    },
    () => true,
  ),
  GetBold: flagOf('Bold'),
  GetItalic: flagOf('Italic'),
  GetUnderline: flagOf('Underline'),
  GetStrikeout: flagOf('Strikeout'),
  GetDoubleStrikeout: flagOf('DStrikeout'),
  GetCaps: flagOf('Caps'),
  GetSmallCaps: flagOf('SmallCaps'),
  GetSpacing: ofText([], ({ TextPr: { Spacing } }) => (Spacing === undefined ? null : MMToTwips(Spacing))),
  GetPosition: ofText([], ({ TextPr: { Position } }) => (Position === undefined ? null : toHalfPoints(Position))),
  GetVertAlign: ofText([], ({ TextPr }) => wordOf<number | undefined>(vertAligns, TextPr.VertAlign)),
  GetFontSize: ofText([], ({ TextPr }) => TextPr.FontSize ?? null),
  /** References to the fonts of the theme are answered by their names. */
  GetFontFamily: ofText([oneOf<number>(slots, fontslot_ASCII)], ({ TextPr }, slot) => {
    // Theme fonts are replaced in a copy, so that asking for a name leaves the references in the
    // record as they are.
    const shown = TextPr.Copy();
    shown.ReplaceThemeFonts(private_GetLogicDocument().Get_Theme()?.themeElements.fontScheme);
    return shown.RFonts[slotNames[slot as keyof typeof slotNames]]?.Name ?? null;
  }),
  GetColor: ofText([], ({ TextPr: { Unifill, Color } }) => colorOfFill(Unifill) ?? colorOfPlain(Color)),
  GetHighlight: ofText([], ({ TextPr: { HighLight, HighlightColor } }) => {
    // Parts that are missing count as 0, so a HighlightColor without RGBA is looked up as black.
    const { R: r = 0, G: g = 0, B: b = 0 } = HighlightColor?.color?.RGBA ?? {};
    const color = HighlightColor ? { r, g, b } : (HighLight as CDocumentColor | -1 | undefined);
    // Null stands for two cases: no highlight is set, or its colour has no name.
    return color === undefined ? null : (private_getHighlightNameByColor(color) ?? null);
  }),
  SetShd: ofText(shadingArguments, (own, kind, ...given) => {
    // The shading is replaced as a whole; nothing of an earlier one is kept.
    own.TextPr.Shd = private_GetShd(kind, givenColor(...given));
    return private_OnChange(own);
  }),
  GetShd: ofText([], ({ TextPr: { Shd } }) => (Shd ? colorOfShading(Shd) : null)),
  SetStyle: ofText([argument('ApiStyle', (one) => (one instanceof ApiStyle ? one : undefined))], (own, { Style }) => {
    // Only the id is stored. GetStyle looks the style up again in the document and answers null if
    // none is found.
    own.TextPr.RStyle = Style.Id;
    return private_OnChange(own);
  }),
  GetStyle: ofText([], ({ TextPr: { RStyle } }) => styleNamed(RStyle)),
});
