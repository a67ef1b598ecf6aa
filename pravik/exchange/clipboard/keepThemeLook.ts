import { WordValue } from '../../common/base/records/wordRecord.ts';
import type { ClrMap } from '../../common/format/colors/ClrMap.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { fontSlots } from '../../common/formatting/text/CRFonts.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { fontNamed } from '../../common/formatting/text/FontReference.ts';
import { computeFillColor } from '../../common/formatting/themeColors.ts';
import { SaveSourceFormattingTextPr } from '../../common/shapes/transfer/sourceFormatting.ts';
import { drawingsOf, paragraphsOf, runsOf, tablesOf } from '../../word/content/walk.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { CNumbering } from '../../word/numbering/CNumbering.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import type { CStyle } from '../../word/styles/CStyle.ts';
import { keepDrawingLook } from './keepDrawingLook.ts';

// Formatting names fonts and colours of its theme. In a document with another theme it has to say what they were.

/** The theme that a text has left, and the one that it comes to. */
export interface ThemeChange {
  readonly from: CTheme;
  readonly to: CTheme;
  readonly colorMap: ClrMap | null;
}

/** Text, borders and shadings have their colours in two forms, of which that of the theme decides. */
interface Colored extends WordValue {
  Unifill?: CUniFill | null | undefined;
  Color?: CDocumentColor | undefined;
  ThemeFill?: CUniFill | null | undefined;
  Fill?: CDocumentColor | undefined;
}
const colorForms = [
  ['Unifill', 'Color'],
  ['ThemeFill', 'Fill'],
] as const;

/** The colour that a fill had, if it is another one now. */
function lostColor(fill: CUniFill, { from, to, colorMap }: ThemeChange): CDocumentColor | null {
  const color = computeFillColor(fill, from, colorMap);
  return color.Is_Equal(computeFillColor(fill, to, colorMap)) ? null : color;
}

function keepFonts({ RFonts }: CTextPr, { from, to }: ThemeChange): void {
  for (const [slot, theme] of fontSlots) {
    const key = RFonts?.[theme];
    const [name, other] = [from, to].map(({ themeElements }) => key && themeElements.fontScheme.checkFont(key));
    if (!name || name === other) continue;
    RFonts[slot] = fontNamed(name);
    RFonts[theme] = undefined;
  }
}

function keepLook(formatting: Colored, change: ThemeChange): void {
  for (const [themed, plain] of colorForms) {
    const fill = formatting[themed];
    const color = fill && lostColor(fill, change);
    if (!color) continue;
    formatting[plain] = color;
    formatting[themed] = undefined;
  }
  if (formatting instanceof CTextPr) keepFonts(formatting, change);
  for (const value of Object.values(formatting)) if (value instanceof WordValue) keepLook(value, change);
}

/** The formatting that text brings along, and what stands below all of it. */
interface Formatted {
  readonly blocks: readonly BlockElement[];
  readonly styles: Iterable<CStyle>;
  readonly numbering: CNumbering;
  readonly base: readonly (WordValue | null | undefined)[];
}

const themeParts = ['clrScheme', 'fontScheme', 'fmtScheme'] as const;
/** Diagrams have texts as slides have them. */
const isDrawn = ({ Paragraph }: ParaRun): boolean => Paragraph?.bFromDocument === false;

/** Puts fonts and colours in the place of references to a theme that would lead to others. The text has no history yet. */
export function keepThemeLook({ blocks, styles, numbering, base }: Formatted, change: ThemeChange): void {
  const { from, to, colorMap } = change;
  if (themeParts.every((part) => from.themeElements[part].IsIdentical(to.themeElements[part] as never))) return;
  const runs = runsOf(blocks);
  const ofStyles = Array.from(styles, (style) => [
    ...[style.TextPr, style.ParaPr, style.TablePr, style.TableRowPr, style.TableCellPr],
    ...style.GetUsedParts().map(([, part]) => part),
  ]);
  const levels = [
    ...Object.values(numbering.AbstractNum).flatMap(({ Lvl }) => Lvl),
    ...Object.values(numbering.Num).flatMap(({ LvlOverride }) => LvlOverride.flatMap((one) => one?.NumberingLvl ?? [])),
  ];
  const all = [
    ...base,
    ...ofStyles.flat(),
    ...levels.map(({ TextPr }) => TextPr),
    ...paragraphsOf(blocks).flatMap(({ Pr, TextPr }) => [Pr, TextPr.Value]),
    ...runs.filter((run) => !isDrawn(run)).map(({ Pr }) => Pr),
    ...tablesOf(blocks).flatMap(({ Pr, Content }) => [
      Pr,
      ...Content.flatMap((row) => [row.Pr, ...row.Content.map((cell) => cell.Pr)]),
    ]),
  ];
  for (const formatting of all) if (formatting) keepLook(formatting, change);
  for (const { Pr } of runs.filter(isDrawn)) SaveSourceFormattingTextPr(Pr, from, colorMap);
  keepDrawingLook(drawingsOf(blocks), change);
}
