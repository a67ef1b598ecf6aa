import type { kwe_CCommentData } from '../../common/api/kwe_CCommentData.ts';
import { interfaceRecord } from '../../common/base/records/interfaceRecord.ts';
import type { PivotSettings } from '../pivots/layout/arrangePivot.ts';
import type { Border } from '../styles/Border.ts';
import type { ValidationSettings } from './validationApi.ts';

/** How cells, or the text of drawings, look. */
export interface CellLook {
  /** Pictures have no letters; those of charts stand in no paragraphs. */
  readonly hasLetters: boolean;
  readonly hasParagraphs: boolean;
  readonly fontName: string;
  readonly fontSize: number;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
  readonly isStruck: boolean;
  /** One of the `vertalign_`. */
  readonly baseline: number;
  /** An `align_…`; null where the kind of the value decides. */
  readonly align: number | null;
  /** A `c_oKweVAlign`; null where drawings differ. */
  readonly verticalAlign: number | null;
  readonly isWrapped: boolean;
  readonly isShrunk: boolean;
  /** Whether somebody has chosen that the text is read from right to left. */
  readonly isFromRight: boolean;
  /** In degrees against the clock, or `stackedLetters`; null where drawings differ. */
  readonly angle: number | null;
  /** The code of the number format. */
  readonly format: string;
}

export const c_oKweMergeOptions = { None: 0, Merge: 1, MergeCenter: 2, MergeAcross: 3 } as const;
export type c_oKweMergeOptions = (typeof c_oKweMergeOptions)[keyof typeof c_oKweMergeOptions];

/** The table with the active cell, and what can be done with it there. */
export class kwe_CFormatTableInfo extends interfaceRecord({
  tableStyleName: null as string | null,
  tableName: null as string | null,
  tableRange: null as string | null,
  firstRow: null as boolean | null,
  lastRow: null as boolean | null,
  firstCol: null as boolean | null,
  lastCol: null as boolean | null,
  bandHor: null as boolean | null,
  bandVer: null as boolean | null,
  filterButton: null as boolean | null,
  isInsertRowAbove: null as boolean | null,
  isInsertRowBelow: null as boolean | null,
  isInsertColumnLeft: null as boolean | null,
  isInsertColumnRight: null as boolean | null,
  isDeleteRow: null as boolean | null,
  isDeleteColumn: null as boolean | null,
  isDeleteTable: null as boolean | null,
  altText: null as string | null,
  altTextSummary: null as string | null,
}) {}

/** What is selected of a sheet. What others have locked stays false for as long as one person works on the workbook. */
export class kwe_CCellInfo extends interfaceRecord({
  xfs: null as CellLook | null,
  /** As the cell shows it. */
  text: '',
  merge: c_oKweMergeOptions.None as c_oKweMergeOptions,
  /** One of `c_oKweSelectionType`. */
  selectionType: null as number | null,
  multiselect: false,
  /** Protection keeps the text as it is. */
  lockText: false,
  /** As people type it. */
  innertext: null as string | null,
  hyperlink: null as { readonly address: string; readonly place: string; readonly tip: string } | null,
  comment: null as kwe_CCommentData | null,
  isLocked: false,
  isLockedTable: false,
  isLockedSparkline: false,
  isLockedPivotTable: false,
  styleName: null as string | null,
  autoFilterInfo: null as { readonly isOn: boolean; readonly isFiltering: boolean } | null,
  formatTableInfo: null as kwe_CFormatTableInfo | null,
  sparklineInfo: null as object | null,
  pivotTableInfo: null as PivotSettings | null,
  dataValidation: null as ValidationSettings | null,
  selectedColsCount: null as number | null,
  isLockedHeaderFooter: false,
  isUserProtected: null as boolean | null,
  border: null as Border | null,
}) {}
