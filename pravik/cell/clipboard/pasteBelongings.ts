import { c_oSerWorksheetsTypes } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { type KeptItem, keptOf } from '../../common/base/records/keptItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { MovedCells, type PlaceChange } from '../belongings/cellChange.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { joinKept } from '../belongings/joinKept.ts';
import { isRule, joinRules, leaveKept, takeKept, turnKept, withoutLostRules } from '../belongings/keptPlaces.ts';
import { carryRuleFormats } from '../belongings/ruleFormats.ts';
import { namesUnknown } from '../calculation/namesUnknown.ts';
import { takePeople } from '../comments/CellComment.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { DraftSheet } from '../sheet/DraftSheet.ts';
import type { RangeDataManager } from '../sheet/ranges/RangeDataManager.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CopiedBlock } from './CopiedBlock.ts';

// What belongs to copied cells comes along with them: links, joins, comments, rules.

/** The places that a block takes in a larger one, row by row. */
export function* partsOf(place: Range, height: number, width: number): Generator<Range> {
  for (let row = place.r1; row <= place.r2; row += height)
    for (let col = place.c1; col <= place.c2; col += width)
      yield new Range(col, row, col + width - 1, row + height - 1);
}

/** The first part of a place is there as often as this has room for it. */
export function repeatedIn(place: Range, first: Range): PlaceChange {
  const [height, width] = [first.getHeight(), first.getWidth()];
  const placesOf = (cells: Range): Range[] => {
    const part = cells.intersectionSimple(first);
    if (!part) return [cells];
    // What goes from edge to edge goes on without a gap.
    const isTall = part.getHeight() === height;
    const isWide = part.getWidth() === width;
    const found: Range[] = [];
    for (let row = part.r1; row <= place.r2; row += isTall ? place.getHeight() : height)
      for (let col = part.c1; col <= place.c2; col += isWide ? place.getWidth() : width) {
        const [r2, c2] = [
          isTall ? place.r2 : row + part.getHeight() - 1,
          isWide ? place.c2 : col + part.getWidth() - 1,
        ];
        found.push(new Range(col, row, c2, r2));
      }
    return found;
  };
  return { placesOf, move: () => true, partsLeft: (cells) => [cells] };
}

export const isFormatRule = ({ item }: KeptItem): boolean => item === c_oSerWorksheetsTypes.ConditionalFormatting;

/** Lets a place have rules of some cells, in place of those that there were. */
export function pasteRules(
  { sheet }: CopiedBlock,
  target: Worksheet,
  from: Range,
  place: Range,
  isMeant: (one: KeptItem) => boolean,
): void {
  const [rules, own] = [keptOf(sheet).filter(isMeant), keptOf(target)];
  if (rules.length === 0 && !own.some(isMeant)) return;
  const offset = new CellBase(place.r1 - from.r1, place.c1 - from.c1);
  const { r1, c1 } = from;
  const all = new Range(c1, r1, c1 + place.getWidth() - 1, r1 + place.getHeight() - 1);
  const change = new MovedCells(sheet, from, offset, target, true);
  const taken = carryRuleFormats(takeKept(rules, change), sheet.workbook, target.workbook);
  const known = withoutLostRules(taken, (formula) => namesUnknown(formula, target.workbook));
  changeBelongings(target, () => {
    const left = leaveKept(own.filter(isMeant), target, new MovedCells(sheet, all, offset, target, true));
    const others = own.filter((one) => !isMeant(one));
    target.kept = joinKept([...others, ...left], joinRules([], known, repeatedIn(place, change.to)));
  });
}

/** Copies what belongs to some cells over a larger range that begins with these, each time as much as there is already. */
function repeatBelongings(sheet: Worksheet, first: Range, all: Range): void {
  const done = first.clone();
  const copy = (rows: number, cols: number): void => {
    const from = new Range(done.c1, done.r1, Math.min(done.c2, all.c2 - cols), Math.min(done.r2, all.r2 - rows));
    sheet.copyBelongings(new MovedCells(sheet, from, new CellBase(rows, cols), sheet, true));
  };
  for (; done.c2 < all.c2; done.c2 = Math.min(all.c2, done.c2 + done.getWidth())) copy(0, done.getWidth());
  for (; done.r2 < all.r2; done.r2 = Math.min(all.r2, done.r2 + done.getHeight())) copy(done.getHeight(), 0);
}

function keepWithin<Data>(range: Range, manager: RangeDataManager<Data>): void {
  for (const element of manager.getAll()) if (!range.containsRange(element.bbox)) manager.removeElement(element);
}

/** Lets copied cells have their belongings again and again, as far as a range goes, while something is done. Rules are left out. */
function withRepeated({ sheet, range }: CopiedBlock, all: Range, run: () => void): void {
  const { kept, cellMetadata, mergeManager, hyperlinkManager } = sheet;
  const history = sheetHistory();
  const unrecorded = (change: () => void): void => {
    history.TurnOff();
    try {
      change();
    } finally {
      history.TurnOn();
    }
  };
  try {
    unrecorded(() => {
      sheet.kept = kept?.filter((one) => !isRule(one));
      repeatBelongings(sheet, range, all);
    });
    run();
  } finally {
    Object.assign(sheet, { kept, cellMetadata });
    unrecorded(() => {
      keepWithin(range, mergeManager);
      keepWithin(range, hyperlinkManager);
    });
  }
}

/** Puts copied cells with all that belongs to them into a place. */
export function pasteAll(block: CopiedBlock, target: Worksheet, place: Range, draft: DraftSheet): void {
  const { sheet, range } = block;
  takePeople(sheet.workbook, target.workbook);
  const [height, width] = [range.getHeight(), range.getWidth()];
  if (!block.hasTables && (place.getHeight() > height || place.getWidth() > width)) {
    // Repeated where it was copied, the block must end on the sheet: there are no names for cells beyond.
    const rows = height * Math.floor((gc_nMaxRow0 + 1 - range.r1) / height);
    const cols = width * Math.floor((gc_nMaxCol0 + 1 - range.c1) / width);
    for (const part of partsOf(place, rows, cols)) {
      const to = part.intersectionSimple(place)!;
      const all = new Range(range.c1, range.r1, range.c1 + to.getWidth() - 1, range.r1 + to.getHeight() - 1);
      withRepeated(block, all, () => void sheet._moveRange(all, to, true, target, draft));
    }
    // Each rule stays one for all places.
    pasteRules(block, target, range, place, isRule);
    return;
  }
  for (const part of partsOf(place, height, width)) {
    sheet._moveRange(range, part, true, target, draft);
    block.pastePivots?.(target, part.r1 - range.r1, part.c1 - range.c1);
  }
}

/** Lets cells whose rows have become columns keep their comments, links, joins and rules. */
export function turnBelongings({ sheet, range }: CopiedBlock, target: Worksheet, place: Range): void {
  const { workbook } = target;
  takePeople(sheet.workbook, workbook);
  const parts = Array.from(partsOf(place, range.getWidth(), range.getHeight()));
  const turned = ({ r1, c1 }: Range, cells: Range): Range[] => {
    const part = cells.intersectionSimple(range);
    if (!part) return [];
    const [row, col] = [r1 + part.c1 - range.c1, c1 + part.r1 - range.r1];
    return [new Range(col, row, col + part.getHeight() - 1, row + part.getWidth() - 1)];
  };
  const changeTo = (places: readonly Range[]): PlaceChange => {
    const placesOf = (cells: Range): Range[] => places.flatMap((one) => turned(one, cells));
    const move = (cells: Range): boolean => {
      const [next] = placesOf(cells);
      if (next) cells.assign2(next);
      return next !== undefined;
    };
    return { move, placesOf, partsLeft: (cells) => [cells] };
  };
  const others = keptOf(sheet).filter((one) => !isRule(one));
  const [joined, links] = [sheet.mergeManager.get(range).inner, sheet.hyperlinkManager.within(range)];
  // Each rule stays one for all places.
  const added = turnKept(keptOf(sheet).filter(isRule), changeTo(parts));
  for (const part of parts) {
    added.push(...turnKept(others, changeTo([part])));
    for (const { bbox } of joined) target.mergeManager.add(turned(part, bbox)[0]!);
    for (const { bbox, data } of links) target.hyperlinkManager.add(turned(part, bbox)[0]!, data.clone());
  }
  const known = withoutLostRules(carryRuleFormats(added, sheet.workbook, workbook), (formula) =>
    namesUnknown(formula, workbook),
  );
  const own = keptOf(target);
  const cells = new Range(range.c1, range.r1, range.c1 + place.getWidth() - 1, range.r1 + place.getHeight() - 1);
  const offset = new CellBase(place.r1 - range.r1, place.c1 - range.c1);
  changeBelongings(target, () => {
    target.kept = joinKept(leaveKept(own, target, new MovedCells(sheet, cells, offset, target, true)), known);
  });
}
