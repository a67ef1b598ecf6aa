/** How many rows and columns a sheet has; with a 0, the place of the last one, counted from 0 on. */
export const gc_nMaxRow = 1_048_576;
export const gc_nMaxCol = 16_384;
export const gc_nMaxRow0 = gc_nMaxRow - 1;
export const gc_nMaxCol0 = gc_nMaxCol - 1;

/** The index of the record that stands for all columns without one of their own. */
export const g_nAllColIndex = -1;

/** Rows and columns are grouped this deep at most. */
export const c_maxOutlineLevel = 7;

export const g_nSheetNameMaxLength = 31;

/** Between these, a plain number may be a year. */
export const [firstYear, lastYear] = [1900, 2100];

/** More cells than these are made in turns, beside their sheet, and change as one. */
export let cellsAtOnce = 50_000;
/** For trials, which take less time with small sheets. */
export function setCellsAtOnce(count: number): void {
  cellsAtOnce = count;
}
