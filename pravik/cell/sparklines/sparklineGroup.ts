import { c_oKweSparklineAxisMinMax, c_oKweSparklineType } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import type { Keeping, KeptItems } from '../../common/base/records/keptItems.ts';
import { DISP_BLANKS_AS_ZERO } from '../../common/charts/model/constants.ts';
import { aSparklinesStyles } from '../../common/format/presets/sparklineStyles.ts';
import type { CellBase } from '../base/CellBase.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { type Color, g_oColorManager, RgbColor } from '../styles/colors.ts';

/** The cell that a small chart stands in, and the formula that names its values. */
export class sparkline implements Keeping {
  sqRef: Range | null = null;
  f: string | null = null;
  kept?: KeptItems | undefined;
}

/** Names of data stay. */
function movedData(formula: string, offset: CellBase): string {
  const place = formula.lastIndexOf('!') + 1;
  const range = g_oRangeCache.getKweRange(formula.slice(place));
  range?.setOffset(offset);
  return range ? formula.slice(0, place) + range.getName() : formula;
}

/** The colours that a look consists of, in the order of the presets. */
const styleColors = [
  'colorSeries',
  'colorNegative',
  'colorMarkers',
  'colorFirst',
  'colorLast',
  'colorHigh',
  'colorLow',
] as const;

const ordinary = 0x376092;
const striking = 0xd00000;

const isSameColor = (one: Color | null, other: Color | null): boolean => one?.getHash() === other?.getHash();

/** Small charts in cells that look the same. What a file doesn't say is null, and stays unsaid. */
export class sparklineGroup implements Keeping {
  type: number | null = null;
  /** In points. */
  lineWeight: number | null = null;
  displayEmptyCellsAs: number | null = null;
  markers: boolean | null = null;
  high: boolean | null = null;
  low: boolean | null = null;
  first: boolean | null = null;
  last: boolean | null = null;
  negative: boolean | null = null;
  displayXAxis: boolean | null = null;
  displayHidden: boolean | null = null;
  minAxisType: number | null = null;
  maxAxisType: number | null = null;
  rightToLeft: boolean | null = null;
  manualMax: number | null = null;
  manualMin: number | null = null;
  dateAxis: boolean | null = null;
  colorSeries: Color | null = null;
  colorNegative: Color | null = null;
  colorAxis: Color | null = null;
  colorMarkers: Color | null = null;
  colorFirst: Color | null = null;
  colorLast: Color | null = null;
  colorHigh: Color | null = null;
  colorLow: Color | null = null;
  /** The dates of the axis. */
  f: string | null = null;
  arrSparklines: sparkline[] = [];
  kept?: KeptItems | undefined;

  default(): this {
    const { Individual } = c_oKweSparklineAxisMinMax;
    Object.assign(this, {
      type: c_oKweSparklineType.Line,
      lineWeight: 0.75,
      displayEmptyCellsAs: DISP_BLANKS_AS_ZERO,
      minAxisType: Individual,
      maxAxisType: Individual,
      colorSeries: new RgbColor(ordinary),
      colorAxis: new RgbColor(striking),
    });
    for (const name of styleColors.slice(1)) this[name] = new RgbColor(striking);
    return this;
  }

  /** A copy that shares its sparklines: these are replaced, never changed. */
  clone(onlyProps = false): sparklineGroup {
    return Object.assign(new sparklineGroup(), this, { arrSparklines: onlyProps ? [] : [...this.arrSparklines] });
  }

  /** Makes a sparkline for each cell of a row or a column, from the rows of the data or from its columns. */
  setSparklinesFromRange({ ws, range: data }: Reading, location: Range): void {
    const isVertical = location.c1 === location.c2;
    const count = isVertical ? location.r2 - location.r1 + 1 : location.c2 - location.c1 + 1;
    const isByRows = data.r2 - data.r1 + 1 === count;
    this.arrSparklines = Array.from({ length: count }, (_, index) => {
      const own = isByRows
        ? new Range(data.c1, data.r1 + index, data.c2, data.r1 + index)
        : new Range(data.c1 + index, data.r1, data.c1 + index, data.r2);
      const [col, row] = isVertical ? [location.c1, location.r1 + index] : [location.c1 + index, location.r1];
      return Object.assign(new sparkline(), {
        sqRef: new Range(col, row, col, row),
        f: `${quoted(ws.getName())}!${own.getName()}`,
      });
    });
  }

  /** The list after the cells of one range were copied by an offset into another; null where none of these goes with them. */
  getModifySparklinesForPromote(from: Range, to: Range, offset: CellBase): sparkline[] | null {
    const list = this.arrSparklines.flatMap((one) => {
      const moved = one.sqRef?.clone();
      if (!one.sqRef || !moved || !from.containsRange(one.sqRef)) return [one];
      moved.setOffset(offset);
      if (!to.containsRange(moved)) return [one];
      return [one, Object.assign(new sparkline(), one, { sqRef: moved, f: one.f && movedData(one.f, offset) })];
    });
    return list.length > this.arrSparklines.length ? list : null;
  }

  kwe_setStyle(nStyleIndex: number): void {
    const style = aSparklinesStyles[nStyleIndex];
    if (!style) return;
    for (const [place, name] of styleColors.entries()) {
      const { theme, tint } = style[place]!;
      this[name] = g_oColorManager.getThemeColor(theme, tint || null);
    }
    this.colorAxis = new RgbColor(0);
  }

  _isEqualStyle(other: sparklineGroup): boolean {
    return styleColors.every((name) => isSameColor(this[name], other[name]));
  }
}

const { DataRangeError, SingleColumnOrRowError, LocationOrDataRangeError } = c_oKweError.ID;

/** What is wrong with cells as the data and the place of sparklines; null where nothing is. */
export function isValidDataRef(data: Range | null, location: Range | null): number | null {
  if (!data || !location) return DataRangeError;
  const [rows, columns] = [location.r2 - location.r1 + 1, location.c2 - location.c1 + 1];
  if (rows !== 1 && columns !== 1) return SingleColumnOrRowError;
  const count = rows === 1 ? columns : rows;
  return count === data.r2 - data.r1 + 1 || count === data.c2 - data.c1 + 1 ? null : LocationOrDataRangeError;
}
