import { type KeptItem, keptOf } from '../../common/base/records/keptItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { MovedCells, type PlaceChange } from '../belongings/cellChange.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { joinCopiedRules, joinKept } from '../belongings/joinKept.ts';
import { isRule, joinRules, takeKept, withoutLostRules } from '../belongings/keptPlaces.ts';
import { carryRuleFormats } from '../belongings/ruleFormats.ts';
import { namesUnknown } from '../calculation/namesUnknown.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { haveSameValues, metadataIn } from '../metadata/copiedValue.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { formulaEngine } from '../sheet/cells/formulaServices.ts';
import type { DraftSheet } from '../sheet/DraftSheet.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { partsShown, placesShown } from '../tables/filterRows.ts';
import { type CopiedBlock, formulasStaying } from './CopiedBlock.ts';
import { isFormatRule, repeatedIn } from './pasteBelongings.ts';
import { isLook, isLookOfLines, type PastedParts, pasteBlock, pastedParts, placeOfPaste } from './pasteBlock.ts';

// Rows that a filter hides stay as they are: nobody means what isn't seen.

/** A block, or some of its rows, and where that comes to. */
interface PlacedBlock {
  readonly block: CopiedBlock;
  readonly place: Range;
}

/** What a paste puts where. */
export interface PlacedPaste {
  readonly block: CopiedBlock;
  /** The place of all, if no rows were hidden. */
  readonly whole: Range;
  readonly placed: readonly PlacedBlock[];
}

export function placeBlocks(block: CopiedBlock, target: Worksheet, selected: Range, parts: PastedParts): PlacedPaste {
  const { c1, r1 } = selected;
  // Cells that are joined are one: several begin there.
  const isJoined = target.mergeManager.getByCell(r1, c1)?.bbox.isEqual(selected) && !block.range.isOneCell();
  const c2 = isJoined ? c1 : selected.c2;
  const seen = isJoined ? 1 : partsShown(target, selected).reduce((sum, part) => sum + part.getHeight(), 0);
  const room = new Range(c1, r1, c2, r1 + Math.max(1, seen) - 1);
  const whole = isLookOfLines(block, selected, parts) ? room : placeOfPaste(block, room, parts);
  const places = placesShown(target, whole);
  if (places[0]?.isEqual(whole)) return { block, whole, placed: [{ block, place: whole }] };
  const { isTransposed } = parts;
  const size = isTransposed ? block.range.getWidth() : block.range.getHeight();
  let first = 0;
  const placed = places.flatMap((place) => {
    const found: PlacedBlock[] = [];
    for (let row = place.r1; row <= place.r2; ) {
      const room = place.r2 - row + 1;
      // The block as often as it has room, or what of it has.
      const count = first === 0 && room >= size ? room - (room % size) : Math.min(room, size - first);
      const part = count < size ? block.part(first, count, isTransposed) : block;
      found.push({ block: part, place: new Range(place.c1, row, place.c2, row + count - 1) });
      row += count;
      first = (first + count) % size;
    }
    return found;
  });
  return { block, whole, placed };
}

/** What is left of ranges beside places that follow each other downwards. */
function outside(places: readonly Range[]): PlaceChange {
  const partsLeft = (range: Range): Range[] => {
    const left: Range[] = [];
    let rest: Range | undefined = range;
    for (const place of places) {
      if (!rest || place.r1 > rest.r2) break;
      if (!place.isIntersect(rest)) continue;
      const pieces = place.difference(rest);
      rest = pieces.find(({ r1 }) => r1 > place.r2);
      left.push(...pieces.filter((piece) => piece !== rest));
    }
    return rest ? [...left, rest] : left;
  };
  return { move: () => true, placesOf: partsLeft, partsLeft };
}

/** Where the rows of a place are, which has hidden ones between them. */
function among(places: readonly Range[], { r1: top }: Range, repeated: PlaceChange): PlaceChange {
  const placesOf = (range: Range): Range[] =>
    repeated.placesOf(range).flatMap(({ c1, r1, c2, r2 }) => {
      let row = top;
      return places.flatMap((place) => {
        const [first, last] = [Math.max(r1, row), Math.min(r2, row + place.getHeight() - 1)];
        const step = place.r1 - row;
        row += place.getHeight();
        return first <= last ? [new Range(c1, first + step, c2, last + step)] : [];
      });
    });
  return { move: () => true, placesOf, partsLeft: placesOf };
}

/** Puts copied cells where `placeBlocks` has found room; those that a draft has, if somebody has made one. */
export function pasteBlocks(
  paste: PlacedPaste,
  target: Worksheet,
  parts: PastedParts,
  draft: DraftSheet | null = null,
): void {
  const isOneCell = paste.block.range.isOneCell();
  const isKeeping = parts.hasValues && (isOneCell || !parts.hasFormats);
  const joined = isKeeping ? paste.placed.flatMap(({ place }) => target.mergeManager.get(place).all) : [];
  const before = keptOf(target);
  pasteCells(paste, target, parts, draft);
  const kept = joinCopiedRules(keptOf(target), before);
  if (kept !== keptOf(target))
    changeBelongings(target, () => {
      target.kept = kept;
    });
  // One cell goes into joined ones as into one.
  if (isOneCell) for (const { bbox } of joined) target.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2).merge();
  else showJoined(target, joined);
}

/** Parts joined cells that have got several values: all are seen. */
export function showJoined(sheet: Worksheet, joined: readonly { readonly bbox: Range }[]): void {
  for (const { r1, c1, r2, c2 } of joined.map(({ bbox }) => bbox)) {
    const area = sheet.getRange3(r1, c1, r2, c2);
    if (area._foreachNoEmpty((cell, row, col) => ((row > r1 || col > c1) && cell.hasContent()) || undefined))
      area.unmerge();
  }
}

/** Formulas of some rows that count with others, from which hidden rows part them now, come as their values. */
function leaveFormulas(part: CopiedBlock, target: Worksheet, { r1, c1 }: Range, isTransposed: boolean): void {
  const { sheet, range } = part;
  for (const { row, col } of formulasStaying(sheet, range, !isTransposed, isTransposed)) {
    const [down, across] = [row - range.r1, col - range.c1];
    const [toRow, toCol] = isTransposed ? [r1 + across, c1 + down] : [r1 + down, c1 + across];
    const cell = part.part(down, 1, false).part(across, 1, true);
    pasteBlock(cell, target, new Range(toCol, toRow, toCol, toRow), pastedParts.values);
  }
}

const rulesPasted = (parts: PastedParts): ((one: KeptItem) => boolean) =>
  parts.hasBelongings ? isRule : isLook(parts) ? isFormatRule : () => false;

function pasteCells(
  { block, whole, placed }: PlacedPaste,
  target: Worksheet,
  parts: PastedParts,
  draft: DraftSheet | null,
): void {
  const put = (): void => {
    for (const { block: part, place } of placed) {
      pasteBlock(part, target, place, parts, draft);
      if (part !== block && parts.hasFormulas) leaveFormulas(part, target, place, parts.isTransposed);
    }
  };
  const { sheet, range } = block;
  const isPasted = rulesPasted(parts);
  const [coming, own] = [keptOf(sheet).filter(isPasted), keptOf(target).filter(isPasted)];
  if (placed.length === 1 || coming.length + own.length === 0) {
    put();
    return;
  }
  // Each rule stays one for all places.
  const { kept } = sheet;
  changeBelongings(target, () => {
    target.kept = keptOf(target).filter((one) => !isPasted(one));
  });
  sheet.kept = keptOf(sheet).filter((one) => !isPasted(one));
  put();
  sheet.kept = kept;
  const offset = new CellBase(whole.r1 - range.r1, whole.c1 - range.c1);
  const change = new MovedCells(sheet, range, offset, target, true);
  const taken = carryRuleFormats(takeKept(coming, change), sheet.workbook, target.workbook);
  const known = withoutLostRules(taken, (formula) => namesUnknown(formula, target.workbook));
  const places = placed.map(({ place }) => place);
  const rules = joinRules([], known, among(places, whole, repeatedIn(whole, change.to)));
  changeBelongings(target, () => {
    target.kept = joinKept(keptOf(target), [...joinRules([], own, outside(places)), ...rules]);
  });
}

/** The pasted cells that had a picture or linked data in another workbook, which stay there. */
export function valuesLeft({ placed }: PlacedPaste, target: Worksheet, parts: PastedParts): Reading[] {
  if (!parts.hasValues) return [];
  return placed.flatMap(({ block: { sheet, range }, place }) =>
    haveSameValues(sheet.workbook, target.workbook)
      ? []
      : Array.from(metadataIn(sheet, range)).flatMap(([cell, { vm }]) => {
          const [down, right] = [Math.floor(cell / gc_nMaxCol) - range.r1, (cell % gc_nMaxCol) - range.c1];
          const [row, col] = parts.isTransposed
            ? [place.r1 + right, place.c1 + down]
            : [place.r1 + down, place.c1 + right];
          const isLost = vm > 0 && target.getCell3(row, col).ofFirstCell((one) => one.text) === '#VALUE!';
          return isLost ? [{ ws: target, range: new Range(col, row, col, row) }] : [];
        }),
  );
}

/** Whether rules of another workbook, such as lists to choose from, stay there: they name what isn't here. */
export function areRulesLeft({ block, whole }: PlacedPaste, target: Worksheet, parts: PastedParts): boolean {
  const { sheet, range } = block;
  const { workbook } = target;
  if (sheet.workbook === workbook) return false;
  const offset = new CellBase(whole.r1 - range.r1, whole.c1 - range.c1);
  const coming = takeKept(keptOf(sheet).filter(rulesPasted(parts)), new MovedCells(sheet, range, offset, target, true));
  let areLeft = false;
  withoutLostRules(coming, (formula) => {
    areLeft ||= namesUnknown(formula, workbook);
    return false;
  });
  return areLeft;
}

/** Goes through the formulas of another workbook, with the places to which they come. */
function forFormulasFromElsewhere(
  { placed }: PlacedPaste,
  parts: PastedParts,
  action: (copied: Cell, row: number, col: number) => void,
): void {
  if (!parts.hasFormulas || parts.isTransposed) return;
  for (const { block, place } of placed) {
    const { sheet, range } = block;
    if (!sheet.workbook.isFromElsewhere) continue;
    sheet.forFormulasIn(range, (_formula, cell) =>
      action(cell, place.r1 + cell.nRow - range.r1, place.c1 + cell.nCol - range.c1),
    );
  }
}

/** Programs may count the last digits differently. */
function haveSameResult(one: Cell, other: Cell): boolean {
  if (one.number === null || other.number === null) return one.number === other.number && one.text === other.text;
  return Math.abs(one.number - other.number) <= 1e-9 * Math.abs(one.number);
}

/** The pasted formulas of another workbook that have other results here, as they read cells that did not come along. */
export function otherResults(paste: PlacedPaste, target: Worksheet, parts: PastedParts): Reading[] {
  const others: Reading[] = [];
  const pasted = paste.placed.map(({ place }) => place).reduce((all, place) => all.union(place));
  forFormulasFromElsewhere(paste, parts, (copied, row, col) => {
    const text = target
      .getCell3(row, col)
      .ofFirstCell((cell) => (cell.isFormula() && !haveSameResult(copied, cell) ? cell.getFormula() : ''));
    const read = text ? (formulaEngine.readingsOf?.(text, target, row, col) ?? []) : [];
    if (read.some(({ ws, range }) => ws !== target || !pasted.containsRange(range)))
      others.push({ ws: target, range: new Range(col, row, col, row) });
  });
  return others;
}

/** The pasted cells that had formulas in another workbook, and have values here: what these read did not come along. */
export function formulasLeft(paste: PlacedPaste, target: Worksheet, parts: PastedParts): Reading[] {
  const left: Reading[] = [];
  forFormulasFromElsewhere(paste, parts, (_copied, row, col) => {
    const isLeft = !target.getCell3(row, col).ofFirstCell((cell) => cell.isFormula());
    if (isLeft) left.push({ ws: target, range: new Range(col, row, col, row) });
  });
  return left;
}
