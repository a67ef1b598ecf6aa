import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { type KeptItem, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CellBase } from '../base/CellBase.ts';
import type { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { readSparklines, writeSparklines } from '../binary/sparklineItems.ts';
import { cellsOf, rangesOf } from '../charts/chartCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { isFilteredOut } from '../tables/filterRows.ts';
import { inMillimetres, type SheetMetrics } from '../view/SheetMetrics.ts';
import { drawSparkline, type Limits, limitsOf, type SparklinePoint, valueOfEmpty } from './drawSparkline.ts';
import type { sparkline, sparklineGroup } from './sparklineGroup.ts';

// A sheet keeps its sparklines in bytes, which follow its cells. What is shown is read from these.

const known = new WeakMap<Worksheet, { kept: KeptItems; groups: readonly sparklineGroup[] }>();
const isSparklines = ({ item }: KeptItem): boolean => item === SheetItem.SparklineGroups;

export function sparklineGroupsOf(ws: Worksheet): readonly sparklineGroup[] {
  const kept = keptOf(ws);
  const before = known.get(ws);
  if (before?.kept === kept) return before.groups;
  const groups = kept.filter(isSparklines).flatMap(({ bytes }) => readSparklines(bytes).groups);
  known.set(ws, { kept, groups });
  return groups;
}

/** Puts groups on a sheet in place of those that it has, as a part of the step that is under way. */
export function setSparklineGroups(ws: Worksheet, groups: readonly sparklineGroup[]): void {
  const own = keptOf(ws).find(isSparklines);
  const filled = groups.filter(({ arrSparklines }) => arrSparklines.length > 0);
  const list = { ...(own && readSparklines(own.bytes)), groups: filled };
  const others = keptOf(ws).filter((one) => !isSparklines(one));
  changeBelongings(ws, () => {
    ws.kept = filled.length ? [...others, { item: SheetItem.SparklineGroups, bytes: writeSparklines(list) }] : others;
  });
}

/** Removes the sparklines that stand in some cells. */
export function clearSparklines(ws: Worksheet, ranges: readonly Range[]): void {
  const groups = sparklineGroupsOf(ws);
  const isCleared = ({ sqRef }: sparkline): boolean =>
    sqRef !== null && ranges.some((range) => range.contains(sqRef.c1, sqRef.r1));
  if (!groups.some(({ arrSparklines }) => arrSparklines.some(isCleared))) return;
  setSparklineGroups(
    ws,
    groups.map((group) =>
      Object.assign(group.clone(true), { arrSparklines: group.arrSparklines.filter((one) => !isCleared(one)) }),
    ),
  );
}

/**
 * Cells go on in those beside them, and their sparklines with them: each copy shows the data as far away from its own. Rows that a
 * filter hides keep theirs.
 */
export function fillSparklines(ws: Worksheet, from: Range, to: Range): void {
  const isIn = ({ sqRef }: sparkline): boolean => sqRef !== null && from.containsRange(sqRef);
  if (from.isIntersect(to) || !sparklineGroupsOf(ws).some(({ arrSparklines }) => arrSparklines.some(isIn))) return;
  const isFilled = ({ sqRef }: sparkline): boolean =>
    sqRef !== null && to.containsRange(sqRef) && !isFilteredOut(ws, sqRef.r1);
  const [down, across] = [Math.sign(to.r1 - from.r1), Math.sign(to.c1 - from.c1)];
  const [height, width] = [from.getHeight() * down, from.getWidth() * across];
  const count = Math.ceil(down ? to.getHeight() / from.getHeight() : to.getWidth() / from.getWidth());
  const offsets = Array.from({ length: count }, (_, step) => new CellBase(height * (step + 1), width * (step + 1)));
  const groups = sparklineGroupsOf(ws).map((group) => {
    const own = Object.assign(group.clone(true), { arrSparklines: group.arrSparklines.filter(isIn) });
    const filled = offsets.flatMap((offset) => own.getModifySparklinesForPromote(from, to, offset) ?? []);
    const others = group.arrSparklines.filter((one) => !isFilled(one));
    return Object.assign(group.clone(true), { arrSparklines: [...others, ...filled.filter(isFilled)] });
  });
  setSparklineGroups(ws, groups);
}

// On screen and on paper

/** A sparkline in its cell, or in the merged ones that this begins. */
interface Shown {
  readonly group: sparklineGroup;
  readonly one: sparkline;
  readonly range: Range;
  points?: readonly SparklinePoint[];
}

function readPoints({ f }: sparkline, group: sparklineGroup, ws: Worksheet): SparklinePoint[] {
  const read = (formula: string | null): (number | null)[] =>
    formula
      ? cellsOf(rangesOf(formula, ws), true, group.displayHidden === true).map((cell) => cell && Number(cell.val))
      : [];
  const cells = read(f);
  if (cells.every((value) => value === null)) return [];
  const values = cells.map((value) => value ?? valueOfEmpty(group));
  const dates = group.dateAxis ? read(group.f) : [];
  const { min: first, max: last } = limitsOf(dates.map((value) => ({ value, place: 0 })));
  const points = values.map((value, index) => ({
    value,
    place: dates.length
      ? ((dates[index] ?? first) - first) / (last - first || 1)
      : values.length > 1
        ? index / (values.length - 1)
        : 0.5,
  }));
  return dates.length ? points.sort((one, other) => one.place - other.place) : points;
}

/** What is worked out of cells holds until one of them changes. */
class ShownSparklines {
  private readonly limits = new Map<sparklineGroup, Limits>();
  readonly all: readonly Shown[];

  constructor(
    private readonly metrics: SheetMetrics,
    readonly groups: readonly sparklineGroup[],
    readonly version: number,
  ) {
    this.all = groups.flatMap((group) =>
      group.arrSparklines.flatMap((one) =>
        one.sqRef ? { group, one, range: metrics.wholeCell(one.sqRef.r1, one.sqRef.c1) } : [],
      ),
    );
  }

  pointsOf(shown: Shown): readonly SparklinePoint[] {
    shown.points ??= readPoints(shown.one, shown.group, this.metrics.sheet);
    return shown.points;
  }
  limitsOf(group: sparklineGroup): Limits {
    let limits = this.limits.get(group);
    if (!limits) {
      limits = limitsOf(this.all.filter((shown) => shown.group === group).flatMap((shown) => this.pointsOf(shown)));
      this.limits.set(group, limits);
    }
    return limits;
  }
}

const shownBy = new WeakMap<SheetMetrics, ShownSparklines>();

function shownOf(metrics: SheetMetrics): ShownSparklines {
  const { sheet } = metrics;
  const groups = sparklineGroupsOf(sheet);
  const version = sheet.workbook.aWorksheets.reduce((sum, { sheetMergedStyles }) => sum + sheetMergedStyles.version, 0);
  const before = shownBy.get(metrics);
  if (before?.groups === groups && before.version === version) return before;
  const shown = new ShownSparklines(metrics, groups, version);
  shownBy.set(metrics, shown);
  return shown;
}

/** Draws the sparklines of a part of a sheet. */
export function drawSparklines(graphics: CGraphicsBase, metrics: SheetMetrics, part: Range): void {
  if (!sparklineGroupsOf(metrics.sheet).length) return;
  const sparklines = shownOf(metrics);
  for (const shown of sparklines.all) {
    const { group, range } = shown;
    if (!range.isIntersect(part)) continue;
    drawSparkline(graphics, inMillimetres(metrics.boxOf(range)), group, sparklines.pointsOf(shown), () =>
      sparklines.limitsOf(group),
    );
  }
}
