import { EUnderline } from '../../common/base/codes/cellFormatting.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { vertalign_Baseline } from '../../common/base/codes/textFormatting.ts';
import type { StyleManager } from '../styles/StyleManager.ts';

/** A property of the fonts of a text's pieces. */
export type RunProperty = 'fn' | 'fs' | 'c' | 'b' | 'i' | 'u' | 's' | 'va';

interface SetterInfo {
  /** The number of the change for a cell, and for a row or column where these have the property. */
  readonly cell: number;
  readonly rowCol?: number;
  /** Pieces of text with a font of their own follow the cell's. */
  readonly run?: RunProperty;
  /** What looks the same as a property that isn't set. */
  readonly off?: unknown;
  /** The history keeps copies: borders are changed side by side. */
  readonly isCopied?: boolean;
}

/** The setters of formatting that cells, rows and columns share. Each is an operation of the style manager. */
export const formatSetters = {
  setFontname: { cell: items.historyitem_Cell_Fontname, rowCol: items.historyitem_RowCol_Fontname, run: 'fn' },
  setFontsize: { cell: items.historyitem_Cell_Fontsize, rowCol: items.historyitem_RowCol_Fontsize, run: 'fs' },
  setFontcolor: { cell: items.historyitem_Cell_Fontcolor, rowCol: items.historyitem_RowCol_Fontcolor, run: 'c' },
  setBold: { cell: items.historyitem_Cell_Bold, rowCol: items.historyitem_RowCol_Bold, run: 'b', off: false },
  setItalic: { cell: items.historyitem_Cell_Italic, rowCol: items.historyitem_RowCol_Italic, run: 'i', off: false },
  setUnderline: {
    cell: items.historyitem_Cell_Underline,
    rowCol: items.historyitem_RowCol_Underline,
    run: 'u',
    off: EUnderline.underlineNone,
  },
  setStrikeout: {
    cell: items.historyitem_Cell_Strikeout,
    rowCol: items.historyitem_RowCol_Strikeout,
    run: 's',
    off: false,
  },
  setFontAlign: {
    cell: items.historyitem_Cell_FontAlign,
    rowCol: items.historyitem_RowCol_FontAlign,
    run: 'va',
    off: vertalign_Baseline,
  },
  setAlignVertical: { cell: items.historyitem_Cell_AlignVertical, rowCol: items.historyitem_RowCol_AlignVertical },
  setAlignHorizontal: {
    cell: items.historyitem_Cell_AlignHorizontal,
    rowCol: items.historyitem_RowCol_AlignHorizontal,
  },
  setReadingOrder: { cell: items.historyitem_Cell_ReadingOrder, rowCol: items.historyitem_RowCol_ReadingOrder },
  setShrinkToFit: {
    cell: items.historyitem_Cell_ShrinkToFit,
    rowCol: items.historyitem_RowCol_ShrinkToFit,
    off: false,
  },
  setWrap: { cell: items.historyitem_Cell_Wrap, rowCol: items.historyitem_RowCol_Wrap, off: false },
  setAngle: { cell: items.historyitem_Cell_Angle, rowCol: items.historyitem_RowCol_Angle, off: 0 },
  setIndent: { cell: items.historyitem_Cell_Indent, rowCol: items.historyitem_RowCol_Indent, off: 0 },
  setFill: { cell: items.historyitem_Cell_Fill, rowCol: items.historyitem_RowCol_Fill },
  setBorder: { cell: items.historyitem_Cell_Border, rowCol: items.historyitem_RowCol_Border, isCopied: true },
  setNum: { cell: items.historyitem_Cell_Num, rowCol: items.historyitem_RowCol_Num },
  setQuotePrefix: { cell: items.historyitem_Cell_SetQuotePrefix },
  setPivotButton: { cell: items.historyitem_Cell_SetPivotButton },
  setApplyProtection: {
    cell: items.historyitem_Cell_SetApplyProtection,
    rowCol: items.historyitem_RowCol_ApplyProtection,
  },
  setLocked: { cell: items.historyitem_Cell_SetLocked, rowCol: items.historyitem_RowCol_Locked },
  setHiddenFormulas: { cell: items.historyitem_Cell_SetHidden, rowCol: items.historyitem_RowCol_HiddenFormulas },
} as const satisfies Partial<Record<keyof StyleManager, SetterInfo>>;

export type FormatSetter = keyof typeof formatSetters;
export type RowColFormatSetter = {
  [Name in FormatSetter]: (typeof formatSetters)[Name] extends { rowCol: number } ? Name : never;
}[FormatSetter];

/** What the setters take. */
export type FormatValue<Name extends FormatSetter> = Parameters<StyleManager[Name]>[1];
export type FormatSetterMethods<Name extends FormatSetter> = {
  [Setter in Name]: (value: FormatValue<Setter>) => void;
};

/** Whether a change says nothing new. Under what isn't set, the style of a table may show. */
export const isSameLook = ({ off }: SetterInfo, before: unknown, after: unknown, isAlone: () => boolean): boolean =>
  before === after || (off !== undefined && (before ?? off) === (after ?? off) && isAlone());

export const formatSetterList = Object.entries(formatSetters) as [FormatSetter, SetterInfo][];
