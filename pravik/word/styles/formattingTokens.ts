/*
 * Turns a line of comma-separated words, such as `bold,size 28`, into properties of a style's
 * formatting records. The reading starts at the bottom: each word is split at its spaces, its
 * first piece picks an entry from a table of small functions, and the remaining pieces go to that
 * function as strings. Those functions write into the text, paragraph, table or cell records of
 * the one object that the caller hands in. Colours of text, fills and borders all pass through one
 * helper, so each carries a plain RGB value as well as whatever theme fill there is. Words take
 * effect from left to right, so a later one overwrites an earlier one for the same property.
 */
import { EThemeColor } from '../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import {
  align_Center,
  align_Right,
  c_oKweShd,
  linerule_Auto,
  tab_Center,
  tab_Left,
  tab_Right,
  vertalign_SuperScript,
} from '../../common/base/codes/textFormatting.ts';
import { TwipsToMM } from '../../common/base/units.ts';
import { CreateUniColorRGB, type CUniColor } from '../../common/format/colors/CUniColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { CParaTab, CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import { CreateThemeUnifill } from './CreateThemeUnifill.ts';
import type { CTableStylePr } from './CTableStylePr.ts';

// The built-in styles are written down as short words: `bold,color accent1 shade 191,after 200`. Lengths are twips, font
// sizes half points, widths of borders eighths of a point.

/** The colours of the theme, each with what it is in the usual one. */
const themeColors: Readonly<Record<string, readonly [color: number, usual: string]>> = {
  text1: [EThemeColor.themecolorText1, '000000'],
  text2: [EThemeColor.themecolorText2, '1F497D'],
  background1: [EThemeColor.themecolorBackground1, 'FFFFFF'],
  background2: [EThemeColor.themecolorBackground2, 'EEECE1'],
  hyperlink: [EThemeColor.themecolorHyperlink, '0000FF'],
  followedHyperlink: [EThemeColor.themecolorFollowedHyperlink, '800080'],
  accent1: [EThemeColor.themecolorAccent1, '4F81BD'],
  accent2: [EThemeColor.themecolorAccent2, 'C0504D'],
  accent3: [EThemeColor.themecolorAccent3, '9BBB59'],
  accent4: [EThemeColor.themecolorAccent4, '8064A2'],
  accent5: [EThemeColor.themecolorAccent5, '4BACC6'],
  accent6: [EThemeColor.themecolorAccent6, 'F79646'],
};

/** A colour in both its forms: that of the theme and, for programs that read none, the colour in the usual theme. */
function colorOf([name, change, amount]: readonly string[]): { Color: CDocumentColor; Unifill: CUniFill | undefined } {
  // A name that the theme table lacks is taken as hex digits itself: `808080` gives no theme
  // colour and the RGB value 808080.
  const [themeColor, usual] = themeColors[name!] ?? [null, name!];
  const Color = new CDocumentColor();
  Color.SetFromHexColor(usual);
  const tint = change === 'tint' ? Number(amount) : null;
  const shade = change === 'shade' ? Number(amount) : null;
  const Unifill = CreateThemeUnifill(themeColor, tint, shade) ?? undefined;
  const mods = (Unifill?.fill as { color?: CUniColor } | undefined)?.color?.Mods;
  // The plain colour has to follow the theme fill's tint or shade, or the two forms would differ.
  // For `accent1 shade 191` the fill's modifiers are applied to 4F81BD, and the result replaces
  // it.
  if (mods) {
    const derived = CreateUniColorRGB(Color.r, Color.g, Color.b);
    derived.Mods = mods;
    derived.Calculate();
    const { R, G, B } = derived.getRGBAColor();
    Color.Set(R, G, B);
  }
  return { Color, Unifill };
}

function borderOf(size: string, space: string, color: readonly string[]): CDocumentBorder {
  const border = new CDocumentBorder();
  border.Value = size === 'none' ? border_None : border_Single;
  // Leaves before size, space and colour are read, so a border of `none` needs no further words.
  if (size === 'none') return border;
  border.setSizeIn8Point(Number(size));
  border.setSpaceInPoint(Number(space));
  return Object.assign(border, colorOf(color));
}

/**
 * Makes a property name from a word, changing the first letter alone: `insideH` becomes `InsideH`.
 * The text must not be empty.
 */
const capitalized = (text: string): string => text[0]!.toUpperCase() + text.slice(1);

const tabKinds: Readonly<Record<string, number>> = { left: tab_Left, center: tab_Center, right: tab_Right };

type Reader = (format: CTableStylePr, ...values: string[]) => void;

const themeFonts =
  (name: string): Reader =>
  ({ TextPr }) =>
    TextPr.RFonts.Set_FromObject({
      AsciiTheme: `${name}HAnsi`,
      HAnsiTheme: `${name}HAnsi`,
      EastAsiaTheme: `${name}EastAsia`,
      CSTheme: `${name}Bidi`,
    });

const readers: Readonly<Record<string, Reader>> = {
  bold({ TextPr }) {
    TextPr.Bold = true;
    TextPr.BoldCS = true;
  },
  italic({ TextPr }) {
    TextPr.Italic = true;
    TextPr.ItalicCS = true;
  },
  underline({ TextPr }) {
    TextPr.Underline = true;
  },
  caps({ TextPr }) {
    TextPr.Caps = true;
  },
  smallCaps({ TextPr }) {
    TextPr.SmallCaps = true;
  },
  superscript({ TextPr }) {
    TextPr.VertAlign = vertalign_SuperScript;
  },
  size({ TextPr }, halfPoints) {
    // Half points become points, so `size 21` gives 10.5.
    TextPr.FontSize = Number(halfPoints) / 2;
    TextPr.FontSizeCS = TextPr.FontSize;
  },
  spacing({ TextPr }, twips) {
    TextPr.Spacing = TwipsToMM(Number(twips));
  },
  color({ TextPr }, ...color) {
    // Sets both forms at once; where there is no theme fill, undefined replaces one set by an
    // earlier word.
    Object.assign(TextPr, colorOf(color));
  },
  font({ TextPr }, ...words) {
    // The split at spaces took the name apart, so `font Times New Roman` is joined again here.
    const font = { Name: words.join(' '), Index: -1 };
    TextPr.RFonts.Set_FromObject({ Ascii: font, HAnsi: font, CS: font });
  },
  major: themeFonts('major'),
  minor: themeFonts('minor'),

  keepNext({ ParaPr }) {
    ParaPr.KeepNext = true;
  },
  keepLines({ ParaPr }) {
    ParaPr.KeepLines = true;
  },
  contextual({ ParaPr }) {
    ParaPr.ContextualSpacing = true;
  },
  outline({ ParaPr }, level) {
    // Counts from 0, as `headingLevelOf` does. When styles are compiled, this value is merged
    // after the level found by name and so wins over it.
    ParaPr.OutlineLvl = Number(level);
  },
  before({ ParaPr }, twips) {
    ParaPr.Spacing.Before = TwipsToMM(Number(twips));
  },
  after({ ParaPr }, twips) {
    ParaPr.Spacing.After = TwipsToMM(Number(twips));
  },
  line({ ParaPr }, lines) {
    ParaPr.Spacing.Line = Number(lines) / 240;
    ParaPr.Spacing.LineRule = linerule_Auto;
  },
  left({ ParaPr }, twips) {
    ParaPr.Ind.Left = TwipsToMM(Number(twips));
  },
  right({ ParaPr }, twips) {
    ParaPr.Ind.Right = TwipsToMM(Number(twips));
  },
  first({ ParaPr }, twips) {
    // May be negative for a hanging indent: `left 220,first -220` starts the first line at 0 and
    // the others at 220 twips.
    ParaPr.Ind.FirstLine = TwipsToMM(Number(twips));
  },
  align({ ParaPr }, side) {
    ParaPr.Jc = side === 'right' ? align_Right : align_Center;
  },
  tab({ ParaPr }, kind, twips) {
    // The first `tab` word creates the list and later ones add to it, so several stops can stand
    // in one line.
    ParaPr.Tabs ??= new CParaTabs();
    ParaPr.Tabs.Add(new CParaTab(tabKinds[kind!], TwipsToMM(Number(twips))));
  },
  border({ ParaPr }, side, size, space, ...color) {
    Object.assign(ParaPr.Brd, { [capitalized(side!)]: borderOf(size!, space!, color) });
  },
  shading({ ParaPr }, pattern) {
    ParaPr.Shd = new CDocumentShd();
    ParaPr.Shd.Set_FromObject({
      Value: c_oKweShd[capitalized(pattern!) as keyof typeof c_oKweShd],
      Color: { r: 0, g: 0, b: 0, Auto: true },
      Fill: { r: 255, g: 255, b: 255, Auto: true },
    });
  },

  /** The lines of a cell; those between cells belong to the table. */
  edge({ TableCellPr, TablePr }, side, size, ...color) {
    // `edge left` lands in the cell's borders, `edge insideH` in the table's. No word gives the
    // space, so it is 0 and the colour follows right after the size.
    const owner = side!.startsWith('inside') ? TablePr.TableBorders : TableCellPr.TableCellBorders;
    Object.assign(owner, { [capitalized(side!)]: borderOf(size!, '0', color) });
  },
  /** The lines of a table. */
  lines({ TablePr }, sides, size, ...color) {
    // Sides are joined by slashes, as in `top/bottom`, and each gets a border object of its own.
    for (const side of sides!.split('/'))
      Object.assign(TablePr.TableBorders, { [capitalized(side)]: borderOf(size!, '0', color) });
  },
  fill({ TableCellPr }, ...color) {
    const { Color, Unifill } = colorOf(color);
    TableCellPr.Shd = new CDocumentShd();
    TableCellPr.Shd.Set_FromObject({
      Value: c_oKweShd.Clear,
      Color: { r: 0, g: 0, b: 0, Auto: true },
      Fill: Color,
      ThemeFill: Unifill,
    });
  },
};

/** Puts what the words say into the records. */
export function readFormatting(format: CTableStylePr, words: string): void {
  for (const word of words.split(',')) {
    // An empty string yields one empty name, which is skipped, so it changes nothing. An unknown
    // name throws, because the table has no function for it.
    const [name, ...values] = word.trim().split(' ');
    if (name) readers[name]!(format, ...values);
  }
}
