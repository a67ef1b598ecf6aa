import { c_oKweSortOptions } from '../../../common/base/codes/sorting.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { compareTexts, compareTextsExactly } from '../../../common/numbers/textOrder.ts';
import type { Range } from '../../base/Range.ts';
import { getStringFromMultiText } from '../../strings/CMultiTextElem.ts';
import { readAloud } from '../../strings/readAloud.ts';
import type { Color } from '../../styles/colors.ts';
import type { Cell } from '../cells/Cell.ts';
import type { Worksheet } from '../Worksheet.ts';

/** What lines are ordered by: the value of one cell of each, or whether that has a colour. */
export interface SortLevel {
  /** The column, or the row where columns are sorted, on the sheet. */
  index: number;
  type: c_oKweSortOptions;
  color?: Color | null;
}

/** A cell as a key: numbers stand before texts, these before logical values, errors and nothing. All errors are equal. */
interface SortKey {
  rank: number;
  number: number;
  text: string;
}

const ranks: Readonly<Record<CellValueType, number>> = {
  [CellValueType.Number]: 0,
  [CellValueType.String]: 1,
  [CellValueType.Bool]: 2,
  [CellValueType.Error]: 3,
};
const emptyRank = 4;
const emptyKey: SortKey = { rank: emptyRank, number: 0, text: '' };

const isSortedByReading = (): boolean => g_oDefaultCultureInfo.Name.startsWith('ja');

function keyOf(cell: Cell): SortKey {
  if (cell.isNullTextString()) return emptyKey;
  const type = cell.getType();
  const text = type === CellValueType.Error ? '' : (cell.text ?? getStringFromMultiText(cell.multiText));
  // Nobody in Japan looks for a name by its signs.
  const reading = isSortedByReading() ? cell.ws.workbook.sharedStrings.readings.get(text) : undefined;
  return { rank: ranks[type], number: cell.getNumberValue() ?? 0, text: reading ? readAloud(text, reading) : text };
}

/** Whether a cell has the colour that is sorted by: a fill, or the font of any piece of its text. */
export function colorFillCmp(
  own: Color | null | readonly (Color | null)[],
  wanted: Color | null,
  isFill: boolean,
): boolean {
  if (isFill) {
    const fill = own as Color | null;
    return fill === wanted || (fill !== null && wanted !== null && fill.rgb === wanted.rgb);
  }
  return wanted !== null && (own as readonly (Color | null)[]).some((color) => color?.rgb === wanted.rgb);
}

/** By the colors that people see, and choose from: rules that hold have a say. */
function colorKey(cell: Cell, { type, color = null }: SortLevel): SortKey {
  const isFill = type === c_oKweSortOptions.ByColorFill;
  const seen = cell.ws.getCompiledStyleCustom(cell.nRow, cell.nCol, false, true, true, cell);
  const font = seen?.font?.getColor() ?? null;
  const own = isFill ? (seen?.fill?.bg() ?? null) : (cell.multiText?.map(({ format }) => format?.c ?? font) ?? [font]);
  return colorFillCmp(own, color, isFill) ? { rank: 0, number: 0, text: '' } : emptyKey;
}

/** Cells without anything come last, whichever way the others go. */
function compareKeys(first: SortKey, second: SortKey, isDescending: boolean, isExact: boolean): number {
  if (first.rank === emptyRank || second.rank === emptyRank) return first.rank - second.rank;
  const order =
    first.rank - second.rank ||
    first.number - second.number ||
    (isExact ? compareTextsExactly : compareTexts)(first.text, second.text);
  return isDescending ? -order : order;
}

/** The order of lines by the levels, the first of which counts most. Equal lines keep theirs. */
export function orderLines(
  ws: Worksheet,
  lines: readonly number[],
  levels: readonly SortLevel[],
  isByRow: boolean,
  isExact = false,
): number[] {
  const keys = levels.map((level) => {
    const isColor = level.type === c_oKweSortOptions.ByColorFill || level.type === c_oKweSortOptions.ByColorFont;
    const ofLines = lines.map((line) => {
      let key = emptyKey;
      ws._getCellNoEmpty(isByRow ? level.index : line, isByRow ? line : level.index, (cell) => {
        if (cell) key = isColor ? colorKey(cell, level) : keyOf(cell);
      });
      return key;
    });
    return { ofLines, isDescending: level.type === c_oKweSortOptions.Descending };
  });
  const places = Array.from(lines.keys()).sort((first, second) => {
    for (const { ofLines, isDescending } of keys) {
      const order = compareKeys(ofLines[first]!, ofLines[second]!, isDescending, isExact);
      if (order !== 0) return order;
    }
    return 0;
  });
  return places.map((place) => lines[place]!);
}

/** Whether the first row of a range looks like a header: below a cell of it stands a value of another kind. */
export function ignoreFirstRowSort(ws: Worksheet, { c1, r1, c2, r2 }: Range): boolean {
  if (r1 >= r2) return false;
  ws.workbook.dependencyFormulas.finishCalculation();
  const { bExcludeHiddenRows } = ws;
  ws.bExcludeHiddenRows = false;
  const typesOf = (row: number): Map<number, CellValueType> => {
    const types = new Map<number, CellValueType>();
    ws.getRange3(row, c1, row, c2)._foreachNoEmpty((cell, _row, col) => {
      if (!cell.isNullTextString()) types.set(col, cell.getType());
    });
    return types;
  };
  const [first, second] = [typesOf(r1), typesOf(r1 + 1)];
  ws.bExcludeHiddenRows = bExcludeHiddenRows;
  for (const [col, type] of first) {
    const below = second.get(col);
    if (below !== undefined && below !== type) return true;
  }
  return false;
}
