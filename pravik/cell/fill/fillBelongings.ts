import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { areaOf, Range } from '../base/Range.ts';
import type { PlaceChange } from '../belongings/cellChange.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { joinRules } from '../belongings/keptPlaces.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

/** Which lines a fill has put where: rows, or columns. They count from the first one of their range. */
export interface FilledLines {
  readonly from: Range;
  /** The cells that were filled. */
  readonly parts: readonly Range[];
  readonly isVertical: boolean;
  /** In the order of the sheet: a line of that, and the one of the source which it repeats. */
  readonly lines: readonly { readonly target: number; readonly source: number }[];
}

const isNext = (one: Range, other: Range, isVertical: boolean): boolean =>
  isVertical
    ? one.c1 === other.c1 && one.c2 === other.c2 && one.r2 + 1 === other.r1
    : one.r1 === other.r1 && one.r2 === other.r2 && one.c2 + 1 === other.c1;

/** Where cells of the source are again. */
function runsOf({ from, isVertical, lines }: FilledLines, { c1, r1, c2, r2 }: Range): Range[] {
  const [first, last] = isVertical ? [r1 - from.r1, r2 - from.r1] : [c1 - from.c1, c2 - from.c1];
  const runs: Range[] = [];
  for (const { target, source: line } of lines) {
    if (line < first || line > last) continue;
    const next = isVertical ? new Range(c1, target, c2, target) : new Range(target, r1, target, r2);
    const run = runs.at(-1);
    if (run && isNext(run, next, isVertical)) run.union2(next);
    else runs.push(next);
  }
  return runs;
}

/** The same for any cells, with what is left of them beside the filled ones. */
function placesOf(filled: FilledLines, range: Range): Range[] {
  const { from, parts, isVertical } = filled;
  const source = range.intersectionSimple(from);
  const left = parts.reduce((pieces, part) => pieces.flatMap((piece) => part.difference(piece)), [range]);
  if (!source) return left;
  const runs = runsOf(filled, source);
  const places = [...left, ...runs];
  if (areaOf(places) === areaOf([range]) && runs.every((run) => range.containsRange(run))) return [range];
  // What goes on without a gap is one.
  const [start, end] = [runs[0], runs.at(-1)];
  const before = left.find((piece) => start && isNext(piece, start, isVertical));
  const behind = left.find((piece) => end && isNext(end, piece, isVertical));
  if (before) start!.union2(before);
  if (behind) end!.union2(behind);
  return places.filter((place) => place !== before && place !== behind);
}

/** A filter that shows more parts than these is left with the rules that it has. */
const mostParts = 1000;

/** Filled cells allow what those do that go on there, look as the rules of these say, and have the same links. */
export function fillBelongings(ws: Worksheet, filled: FilledLines, isFormat: boolean, isContent: boolean): void {
  if (filled.parts.length > mostParts) return;
  const items: number[] = [...(isFormat ? [T.ConditionalFormatting] : []), ...(isContent ? [T.DataValidations] : [])];
  const place: PlaceChange = {
    move: () => true,
    placesOf: (range) => placesOf(filled, range),
    partsLeft: (range) => [range],
  };
  const kept = keptOf(ws);
  const next = kept.flatMap((one) => (items.includes(one.item) ? joinRules([], [one], place) : one));
  const isSame = next.length === kept.length && next.every(({ bytes }, at) => isSameBytes(bytes, kept[at]!.bytes));
  if (!isSame)
    changeBelongings(ws, () => {
      ws.kept = next;
    });
  if (!isContent) return;
  const { hyperlinkManager } = ws;
  const links = hyperlinkManager.within(filled.from);
  for (const part of filled.parts)
    for (const element of hyperlinkManager.cut(part)) hyperlinkManager.removeElement(element);
  for (const { bbox, data } of links) for (const run of runsOf(filled, bbox)) hyperlinkManager.add(run, data.clone());
}
