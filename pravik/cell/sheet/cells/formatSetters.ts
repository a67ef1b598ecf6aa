import { c_oKweVAlign, EUnderline } from '../../../common/base/codes/cellFormatting.ts';
import * as items from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import { vertalign_Baseline } from '../../../common/base/codes/textFormatting.ts';
import { sheetHistory } from '../../history/SpreadsheetHistory.ts';
import type { Border } from '../../styles/Border.ts';
import type { CCellStyle, Styled } from '../../styles/CCellStyles.ts';
import type { CellXfs } from '../../styles/CellXfs.ts';
import type { Color } from '../../styles/colors.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import type { Fill } from '../../styles/Fill.ts';
import type { Font } from '../../styles/Font.ts';
import type { Num } from '../../styles/Num.ts';
import type { Formatted, StyleManager } from '../../styles/StyleManager.ts';
import type { Worksheet } from '../Worksheet.ts';

/** A property of the fonts of a text's pieces. */
export type RunProperty = 'fn' | 'fs' | 'c' | 'b' | 'i' | 'u' | 's' | 'va';

interface SetterInfo {
  /** The number of the change for a cell, and for a row or column where these have the property. */
  readonly cell: number;
  readonly rowCol?: number;
  /** Pieces of text with a font of their own follow the cell's. */
  readonly run?: RunProperty;
  /** What people see of a value, null being one that isn't set. Without it, equal values alone look the same. */
  readonly seen?: (value: never) => unknown;
  /** The history keeps copies: borders are changed side by side. */
  readonly isCopied?: boolean;
}

/** A property that looks like this where it isn't set. */
const unless =
  (off: unknown) =>
  (value: unknown): unknown =>
    value ?? off;

/** A property of the font: one that isn't set is that of the workbook's usual font. */
const ofFont =
  (name: RunProperty, off?: unknown) =>
  (value: unknown): unknown =>
    value ?? g_oDefaultFormat.Font[name] ?? off;

/** Nothing is drawn behind most cells, whether they say so or not. Of a solid fill, one colour is seen. */
function seenFill(value: Fill | null): string | null {
  const fill = value ?? g_oDefaultFormat.Fill;
  if (!fill.notEmpty()) return null;
  const { patternFill } = fill;
  return patternFill?.isSolid() && patternFill.fgColor ? patternFill.fgColor.getHash() : fill.getHash();
}

function seenBorder(value: Border | null): string | null {
  const border = value ?? g_oDefaultFormat.Border;
  return border.notEmpty() ? border.getHash() : null;
}

/** Formats that follow the culture of whoever looks at them differ from those that only look the same here. */
function seenNum(value: Num | null): string {
  const num = value ?? g_oDefaultFormat.Num;
  return `${num.id ?? ''} ${num.getFormat()}`;
}

/** The setters of formatting that cells, rows and columns share. Each is an operation of the style manager. */
export const formatSetters = {
  setFontname: {
    cell: items.historyitem_Cell_Fontname,
    rowCol: items.historyitem_RowCol_Fontname,
    run: 'fn',
    seen: ofFont('fn'),
  },
  setFontsize: {
    cell: items.historyitem_Cell_Fontsize,
    rowCol: items.historyitem_RowCol_Fontsize,
    run: 'fs',
    seen: ofFont('fs'),
  },
  setFontcolor: {
    cell: items.historyitem_Cell_Fontcolor,
    rowCol: items.historyitem_RowCol_Fontcolor,
    run: 'c',
    seen: (value: Color | null) => (value ?? g_oDefaultFormat.Font.c)?.getHash(),
  },
  setBold: {
    cell: items.historyitem_Cell_Bold,
    rowCol: items.historyitem_RowCol_Bold,
    run: 'b',
    seen: ofFont('b', false),
  },
  setItalic: {
    cell: items.historyitem_Cell_Italic,
    rowCol: items.historyitem_RowCol_Italic,
    run: 'i',
    seen: ofFont('i', false),
  },
  setUnderline: {
    cell: items.historyitem_Cell_Underline,
    rowCol: items.historyitem_RowCol_Underline,
    run: 'u',
    seen: ofFont('u', EUnderline.underlineNone),
  },
  setStrikeout: {
    cell: items.historyitem_Cell_Strikeout,
    rowCol: items.historyitem_RowCol_Strikeout,
    run: 's',
    seen: ofFont('s', false),
  },
  setFontAlign: {
    cell: items.historyitem_Cell_FontAlign,
    rowCol: items.historyitem_RowCol_FontAlign,
    run: 'va',
    seen: ofFont('va', vertalign_Baseline),
  },
  setAlignVertical: {
    cell: items.historyitem_Cell_AlignVertical,
    rowCol: items.historyitem_RowCol_AlignVertical,
    seen: unless(c_oKweVAlign.Bottom),
  },
  setAlignHorizontal: {
    cell: items.historyitem_Cell_AlignHorizontal,
    rowCol: items.historyitem_RowCol_AlignHorizontal,
  },
  setReadingOrder: { cell: items.historyitem_Cell_ReadingOrder, rowCol: items.historyitem_RowCol_ReadingOrder },
  setShrinkToFit: {
    cell: items.historyitem_Cell_ShrinkToFit,
    rowCol: items.historyitem_RowCol_ShrinkToFit,
    seen: unless(false),
  },
  setWrap: { cell: items.historyitem_Cell_Wrap, rowCol: items.historyitem_RowCol_Wrap, seen: unless(false) },
  setAngle: { cell: items.historyitem_Cell_Angle, rowCol: items.historyitem_RowCol_Angle, seen: unless(0) },
  setIndent: { cell: items.historyitem_Cell_Indent, rowCol: items.historyitem_RowCol_Indent, seen: unless(0) },
  setFill: { cell: items.historyitem_Cell_Fill, rowCol: items.historyitem_RowCol_Fill, seen: seenFill },
  setBorder: {
    cell: items.historyitem_Cell_Border,
    rowCol: items.historyitem_RowCol_Border,
    seen: seenBorder,
    isCopied: true,
  },
  setNum: { cell: items.historyitem_Cell_Num, rowCol: items.historyitem_RowCol_Num, seen: seenNum },
  setQuotePrefix: { cell: items.historyitem_Cell_SetQuotePrefix, seen: unless(false) },
  setPivotButton: { cell: items.historyitem_Cell_SetPivotButton, seen: unless(false) },
  setApplyProtection: {
    cell: items.historyitem_Cell_SetApplyProtection,
    rowCol: items.historyitem_RowCol_ApplyProtection,
  },
  setLocked: { cell: items.historyitem_Cell_SetLocked, rowCol: items.historyitem_RowCol_Locked, seen: unless(true) },
  setHiddenFormulas: {
    cell: items.historyitem_Cell_SetHidden,
    rowCol: items.historyitem_RowCol_HiddenFormulas,
    seen: unless(false),
  },
} as const satisfies Partial<Record<keyof StyleManager, SetterInfo>>;

export type FormatSetter = keyof typeof formatSetters;
export type RowColFormatSetter = {
  [Name in FormatSetter]: (typeof formatSetters)[Name] extends { rowCol: number } ? Name : never;
}[FormatSetter];

export type FormatValue<Name extends FormatSetter> = Parameters<StyleManager[Name]>[1];
export type FormatSetterMethods<Name extends FormatSetter> = {
  [Setter in Name]: (value: FormatValue<Setter>) => void;
};

/** Whether a change says nothing new. Under what isn't set, the style of a table may show. */
export function isSameLook({ seen }: SetterInfo, before: unknown, after: unknown, isAlone: () => boolean): boolean {
  const look = seen as ((value: unknown) => unknown) | undefined;
  return before === after || (look !== undefined && look(before) === look(after) && isAlone());
}

/** Whether two fonts are the same, one that isn't set being the workbook's usual font. */
export function isSameFont(before: Font | null, after: Font | null, isAlone: () => boolean): boolean {
  const { Font: usual } = g_oDefaultFormat;
  return before === after || ((before ?? usual).isEqual(after ?? usual) && isAlone());
}

/** Whether two places name the same style: without one, a cell has the usual style. */
const isSameStyle = (before: number | null, after: number | null): boolean =>
  (before ?? g_oDefaultFormat.XfId) === (after ?? g_oDefaultFormat.XfId);

/** Gives cells a named style, in the place of their formats. `note` hears of the name before, where that was another one. */
export function putCellStyle(
  item: Formatted & Styled & { readonly ws: Worksheet },
  xfs: CellXfs | null,
  name: string | null,
  note: (before: string | null) => void,
): CCellStyle | null {
  const { CellStyles, oStyleManager } = item.ws.workbook;
  const wanted = name === null ? null : CellStyles._prepareCellStyle(name);
  const { oldVal, newVal } = oStyleManager.setCellStyle(item, wanted);
  const isSame = isSameStyle(oldVal, newVal);
  if (isSame) item.setStyleInternal(xfs);
  if (!sheetHistory().Is_On()) return null;
  if (!isSame) note(CellStyles.getStyleNameByXfId(oldVal));
  const style = CellStyles.getStyleByXfId(newVal);
  style?.applyTo(item);
  return style;
}

export const formatSetterList = Object.entries(formatSetters) as [FormatSetter, SetterInfo][];
