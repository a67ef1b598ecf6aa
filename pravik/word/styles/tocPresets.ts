/*
 * Makes the style values for tables of figures and for the levels of tables of contents. Figures
 * take their text formatting and alignment from a record. Contents are written as lists of
 * phrases, one for each level, which `readFormatting` puts into a fresh `CTableStylePr`. A kind
 * without an entry is no error but gets the plain look.
 */
import { EThemeColor } from '../../common/base/codes/binary/documentProperties.ts';
import {
  align_Center,
  c_oKweTOCStylesType as contents,
  c_oKweTOFStylesType as figures,
} from '../../common/base/codes/textFormatting.ts';
import { CreateThemeUnifill } from './CreateThemeUnifill.ts';
import { CTableStylePr } from './CTableStylePr.ts';
import { readFormatting } from './formattingTokens.ts';
import type { StyleValues } from './StyleDefinition.ts';

/**
 * A function, so that each style gets a fill object of its own.
 */
const hyperlink = () => ({ Underline: true, TextFill: CreateThemeUnifill(EThemeColor.themecolorHyperlink) });

/** The looks of a table of figures: text formatting, and an alignment. */
const figureLooks: Readonly<Record<number, readonly [textPr: () => object, jc?: number]>> = {
  [figures.Classic]: [() => ({ Caps: true })],
  [figures.Distinctive]: [() => ({ Italic: true })],
  [figures.Centered]: [() => ({ Bold: true, Italic: true }), align_Center],
  [figures.Simple]: [() => ({ Bold: true })],
  [figures.Web]: [hyperlink],
};

export function tableOfFigures(kind: number): StyleValues {
  // `Formal` has no entry and so ends here with no text formatting and no alignment.
  const [textPr, Jc] = figureLooks[kind] ?? [() => ({})];
  return {
    UiPriority: 99,
    UnhideWhenUsed: true,
    ParaPr: { Spacing: { After: 0, AfterAutoSpacing: false }, ...(Jc !== undefined && { Jc }) },
    TextPr: textPr(),
  };
}

const indent = 220;
/**
 * Level 2 gives `after 100,left 440`.
 */
const usual = (level: number): string => `after 100,left ${indent * level}`;

/** The looks of a table of contents; the last words of a list hold for all further levels too. */
const contentLooks: Readonly<Record<number, readonly string[]>> = {
  [contents.Simple]: ['after 0', 'after 0'],
  [contents.Modern]: ['major,bold,before 240,after 60,size 24', 'bold,before 60,after 0', 'after 0'],
  [contents.Classic]: [
    'bold,caps,before 120,after 120,size 20',
    'smallCaps,after 0,size 20',
    'italic,after 0,size 20',
    'after 0,size 18',
  ],
};

/** A level of a table of contents, from 0 on. */
export function tableOfContents(level: number, kind: number): StyleValues {
  // `Standard` and `Web` have no list and take the usual look. For `Modern` at level 5 the index
  // stops at 2, which gives `after 0,left 1100`.
  const looks = contentLooks[kind];
  const format = new CTableStylePr();
  if (!looks) readFormatting(format, usual(level));
  else readFormatting(format, `${looks[Math.min(level, looks.length - 1)]},left ${indent * level}`);
  // The phrases have set an indent of 0 here; the first level is to leave it unset instead.
  if (level === 0) format.ParaPr.Ind.Left = undefined;
  // Nothing is lost for `Web`, as its usual look names only spacing and indent.
  const TextPr = kind === contents.Web ? hyperlink() : format.TextPr;
  return { UiPriority: 39, UnhideWhenUsed: true, ParaPr: format.ParaPr, TextPr };
}
