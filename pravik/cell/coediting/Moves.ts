import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { Range } from '../base/Range.ts';
import {
  UndoRedoData_FromTo,
  UndoRedoData_GrownRows,
  UndoRedoData_SheetAdd,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { tablesRenamedBy } from './belongingsChanges.ts';
import {
  type BlockForm,
  type Change,
  formulaOf,
  isBlock,
  isBroken,
  type MoveForm,
  RestoredCells,
  targetOf,
  valuesIn,
  withData,
} from './changes.ts';
import { coversOthers, isParting, type Written, writtenBy } from './coversOthers.ts';
import {
  isRestoredBefore,
  linksToGone,
  moveChange,
  moveFormula,
  moveText,
  type Passed,
  partsGone,
} from './moveChange.ts';
import {
  backOf,
  isBlockMove,
  isMover,
  isOfWholeLines,
  MadeBefore,
  madeBefore,
  movedLike,
  type Place,
  partsAfter,
  placeAfter,
  placeBehind,
} from './placeAfter.ts';
import type { LostChange, LostMeaning } from './stepHeads.ts';

// Two rows of changes start from the same workbook. One has been made; the other is to be made on top of it, and has to find
// its cells again. Changes that move cells, or rename or remove sheets, are noted here. Each change of the other row passes all
// of them, one after the other. Where it moves something itself, these pass it, too: from then on they stand where they are
// behind it.

/** Whether new cells would come before others that were put at the same place, and these before them. */
function isTie(one: Change, other: Change): boolean {
  const [first, second] = [one.oData, other.oData];
  if (!(first instanceof UndoRedoData_ShiftCells && second instanceof UndoRedoData_ShiftCells)) return false;
  if (!first.isInsert || !second.isInsert || first.isHorizontal !== second.isHorizontal) return false;
  const [a, b] = [first.bbox, second.bbox];
  const isAlong = first.isHorizontal ? a.r1 <= b.r1 && b.r2 <= a.r2 : a.c1 <= b.c1 && b.c2 <= a.c2;
  return isAlong && one.nSheetId === other.nSheetId && (first.isHorizontal ? a.c1 === b.c1 : a.r1 === b.r1);
}

function isSameMove(one: Change, other: Change): boolean {
  const [first, second] = [one.oData as MoveForm, other.oData as MoveForm];
  return (
    one.nSheetId === other.nSheetId &&
    first.target === second.target &&
    first.isCopy === second.isCopy &&
    first.from.isEqual(second.from) &&
    targetOf(first).isEqual(targetOf(second))
  );
}

/** Whether a change puts cells back that the one before has moved, removed or added. */
function isTakenBack(before: Change | undefined, change: Change): boolean {
  const { oData: back, nSheetId } = change;
  if (before && isBlockMove(before) && isBlockMove(change)) return isSameMove(backOf(before), change);
  const made = before?.oData;
  if (before?.nSheetId !== nSheetId) return false;
  if (back instanceof UndoRedoData_GrownRows)
    return back.isBack && made instanceof UndoRedoData_GrownRows && back.after.isEqual(made.after);
  if (back instanceof UndoRedoData_SortCells && made instanceof UndoRedoData_SortCells)
    return String([back.from, back.to]) === String([made.to, made.from]) && back.bbox.isEqual(made.bbox);
  if (!(back instanceof UndoRedoData_ShiftCells && made instanceof UndoRedoData_ShiftCells)) return false;
  const isBack = made.isInsert ? !back.isInsert : back instanceof RestoredCells;
  return isBack && made.isHorizontal === back.isHorizontal && made.bbox.isEqual(back.bbox);
}

/** The name that a change gives a sheet. */
export const nameGivenBy = ({ nActionType, oData }: Change): string | undefined => {
  if (nActionType === items.historyitem_Worksheet_Rename) return (oData as UndoRedoData_FromTo<string>).to;
  return oData instanceof UndoRedoData_SheetAdd && oData.name ? oData.name : undefined;
};

const renamingOf = ({ nSheetId }: Change, from: string, to: string): Change =>
  new UndoRedoItemSerializable(
    g_oUndoRedoWorksheet,
    items.historyitem_Worksheet_RenameTableColumns,
    nSheetId,
    new UndoRedoData_FromTo([from, []], [to, []]),
  );

const isOfTable = ({ change }: Passed): boolean =>
  change.nActionType === items.historyitem_Worksheet_RenameTableColumns;

/** Whether a table has its former name again right away: others may use the one between for another table. */
function isNamedBack(before: Change | undefined, renaming: Change): boolean {
  if (before?.nActionType !== renaming.nActionType) return false;
  const [made, back] = [before, renaming].map(({ oData }) => oData as UndoRedoData_FromTo<[table: string]>);
  return made!.from?.[0] === back!.to[0] && made!.to[0] === back!.from[0];
}

/** What has been made, before and behind a step of the other row. */
interface TakenStep {
  readonly before: Passed[];
  readonly written: Written[];
  readonly behind: Passed[];
  readonly movers: readonly Change[];
  readonly formerNames: readonly Passed[];
}

/** Whether a list has got more rows. Formulas that go on with it were meant for all of these. */
const isGrowth = ({ oData }: Change): boolean => oData instanceof UndoRedoData_GrownRows && !oData.isBack;

/** Sheets and columns of tables get other names, which formulas use, and lists more rows. */
const ofFormulas: ReadonlySet<number> = new Set([
  items.historyitem_Worksheet_GrowRows,
  items.historyitem_Worksheet_Rename,
  items.historyitem_Worksheet_RenameTableColumns,
]);
/** Whether a change that moves something moves cells. */
export const isOfCells = ({ nActionType, oData }: Change): boolean =>
  !(oData instanceof UndoRedoData_SheetRemove) && !ofFormulas.has(nActionType);
/**
 * Whether formulas may name other cells than before once a change is taken back: it has put some where others were, or some of
 * those that they named have gone, or have come to these.
 */
const isExchanging = (change: Change): boolean => {
  const { oData } = change;
  if (oData instanceof MadeBefore) return oData.changes.some(isExchanging);
  const isRemoval = oData instanceof UndoRedoData_ShiftCells && !oData.isInsert;
  return isRemoval || oData instanceof UndoRedoData_SortCells || isBlockMove(change) || isGrowth(change);
};
const isOfLines = ({ oData }: Change): boolean => oData instanceof UndoRedoData_ShiftCells && isOfWholeLines(oData);

const changesIn = (passed: readonly Passed[]): Change[] => passed.map(({ change }) => change);

const cellCount = (blocks: readonly Change[]): number =>
  blocks.reduce((count, { oData }) => count + (oData as BlockForm).cells.length, 0);

export class Moves {
  private passed: Passed[] = [];
  /** The same before the last change was taken. */
  private last: Passed[] = [];

  private readonly steps = new Map<object, TakenStep>();

  constructor(private readonly workbook: Workbook) {}

  /** What the step that is taken has moved. */
  private movers: Change[] = [];
  /** The step of which changes are noted. */
  step: string | null = null;
  /** The formulas and links of the change that was taken last which name cells that somebody has removed. */
  lost: readonly LostMeaning[] = [];
  /** The change that was taken last, as it was for others right before a step that has removed its place. */
  gone: readonly LostChange[] = [];
  /** What changes of the other row have moved, and what had been made before the first of these. */
  private readonly own: Change[] = [];
  private first: readonly Passed[] | null = null;

  copy(): Moves {
    const copy = new Moves(this.workbook);
    copy.passed = [...this.passed];
    return copy;
  }

  /** A change is about to be made: what its sheets are called counts, and where they have texts that it moves. */
  note(change: Change): void {
    // Who removes cells and brings them back at once has moved nothing, and no formula has lost them.
    if (isTakenBack(this.passed.at(-1)?.change, change)) this.passed.pop();
    else if (isMover(change) || isGrowth(change)) this.passed.push(this.named(change));
    for (const renaming of this.renamingsBy(change))
      if (isNamedBack(this.passed.at(-1)?.change, renaming)) this.passed.pop();
      else this.passed.push(this.named(renaming));
  }

  /** Formulas name tables, which a change may call otherwise. */
  private renamingsBy(change: Change): Change[] {
    return Array.from(tablesRenamedBy(this.workbook, change), ([from, to]) => renamingOf(change, from, to));
  }

  /** What the step that is taken calls otherwise has its former name again. */
  private formerNames: Passed[] = [];
  /**
   * A change of the other row has been made, maybe without the names that it gives tables. Formulas behind it in its row mean
   * these all the same: both rows may have given one name to several tables, so these find theirs by its former name. Answers
   * whether a table is still called as before.
   */
  noteTableNames(change: Change): boolean {
    let isLeft = false;
    for (const [from, to] of tablesRenamedBy(this.workbook, change)) {
      const name = this.tableNameOf(from);
      const isSame = name.toLowerCase() === to.toLowerCase();
      const isStill = !isSame && this.workbook.getTableByName(name) !== null;
      const back = this.named(renamingOf(change, to, from));
      this.formerNames = [back, ...this.formerNames];
      isLeft ||= isStill;
      if (!isStill && !this.passed.some(isOfTable)) continue;
      const again = isStill || isSame ? [] : [this.named(renamingOf(change, name, to))];
      this.passed = [back, ...this.passed, ...again];
    }
    return isLeft;
  }
  /** What a table of the other row is called by now. */
  private tableNameOf(known: string): string {
    return this.passed.filter(isOfTable).reduce((name, { change: { oData } }) => {
      const { from, to } = oData as UndoRedoData_FromTo<[table: string, columns: string[]]>;
      return from[0].toLowerCase() === name.toLowerCase() ? to[0] : name;
    }, known);
  }

  /** Changes that have been made already: some of their sheets are called otherwise by now. */
  noteMade(changes: readonly Change[]): void {
    const names = new Map<string, string>();
    const passed: Passed[] = [];
    for (const change of changes.toReversed()) {
      passed.unshift(...this.renamingsBy(change).map((one) => this.named(one, names)));
      if (!isMover(change) && !isGrowth(change)) continue;
      const { nActionType, nSheetId, oData } = change;
      if (nActionType === items.historyitem_Worksheet_Rename)
        names.set(nSheetId!, (oData as UndoRedoData_FromTo<string>).from);
      passed.unshift(this.named(change, names));
    }
    this.passed.push(...passed);
  }

  private named(change: Change, former: ReadonlyMap<string, string> = new Map()): Passed {
    const { nSheetId, oData } = change;
    const { aWorksheets } = this.workbook;
    const { target, sheetId } = oData as Partial<MoveForm & UndoRedoData_SheetRemove>;
    const ids = oData instanceof MadeBefore ? aWorksheets.map((ws) => ws.getId()) : [nSheetId, target, sheetId];
    const names = ids.flatMap((id) => {
      const name = id && (former.get(id) ?? this.workbook.getWorksheetById(id)?.getName());
      return name ? [[id, name] as const] : [];
    });
    return { change, names: new Map(names), step: this.step };
  }

  /** What follows is made anew behind some changes, which it didn't know. */
  takeOut(changes: readonly Change[]): void {
    this.passed.push(this.named(madeBefore(changes, true)));
  }
  /** A change of a step that was taken back later: neither is made again. */
  leaveOutWith(change: Change, step: object): void {
    this.passed = this.passed.map((one) => {
      const { oData } = one.change;
      return oData instanceof MadeBefore
        ? { ...one, change: withData(one.change, oData.with({ was: [change], is: [], of: step }, oData.parts)) }
        : one;
    });
  }
  /** Where that has put cells. */
  get takenOut(): Change[] {
    return this.passed.flatMap(({ change }) => (change.oData instanceof MadeBefore ? change : []));
  }

  /** A sheet couldn't have the name that a change of the other row gives it. Those behind it mean the sheet all the same. */
  noteName(change: Change, wanted: string | undefined): void {
    const { oData, nSheetId } = change;
    const id = oData instanceof UndoRedoData_SheetAdd ? oData.sheetid : nSheetId;
    const name = id === null ? undefined : this.workbook.getWorksheetById(id)?.getName();
    if (wanted === undefined || name === undefined || name === wanted) return;
    const renamed = new UndoRedoItemSerializable(
      g_oUndoRedoWorksheet,
      items.historyitem_Worksheet_Rename,
      id,
      new UndoRedoData_FromTo(wanted, name),
    );
    this.passed = [...this.passed, { change: renamed, names: new Map([[id!, wanted]]) }];
  }

  /** The change that was taken last is not made. Those behind it in its row find cells as if it were taken back first. */
  leaveOut(taken: Change): void {
    const back = backOf(taken);
    if (back === taken) return;
    this.passed = this.last;
    this.leave(taken);
  }

  private leave(mover: Change): void {
    const behind = [this.named(backOf(mover)), ...this.passed];
    const isFollowed = isOfCells(mover) && this.passed.some(({ change }) => change.oData instanceof MadeBefore);
    this.passed = isFollowed ? this.joined([mover], [], behind) : behind;
    this.noteWritten(mover, []);
  }

  /** The changes of a step of the other row are taken meanwhile. */
  takeStep(step: object, take: () => void): void {
    const { passed: before, written } = this;
    this.movers = [];
    this.formerNames = [];
    take();
    const { passed: behind, movers, formerNames } = this;
    this.steps.set(step, { before, written, behind, movers, formerNames });
  }
  /** The step that was taken last is taken back at once. Those behind it were made on top of it all the same. */
  giveWay(step: object): void {
    const { before, written, movers, formerNames } = this.steps.get(step)!;
    this.passed = [...formerNames, ...before];
    this.written = written;
    for (const mover of movers) this.leave(mover);
  }
  /** A step of the other row takes another one back. Right behind that, everything is where it was before it. */
  takeReversal(of: object, former: readonly Change[], changes: readonly Change[], made: readonly Change[]): void {
    const step = this.steps.get(of);
    const moved = changes.filter(isMover);
    this.last = this.passed;
    const isBack = made.length ? moved.length > 0 : !former.length;
    if (step?.behind === this.passed && isBack) {
      this.passed = step.before;
      this.written = step.written;
      this.noteOwn(moved);
    } else if (made.some(({ oData }) => oData instanceof MadeBefore) && moved.length) {
      this.passed = this.joined(moved, made);
      this.noteOwn(moved);
    } else {
      for (const change of moved) {
        this.take(change);
        if (!made.length) this.leaveOut(change);
      }
      // Others had stood in its way before.
      if (moved.length) return;
      this.passed = [...this.passed, ...made.map((change) => this.named(change))];
    }
  }

  /** The other row has moved cells otherwise than these changes say. */
  replace(was: readonly Change[], is: readonly Change[]): void {
    if (!was.length && !is.length) return;
    this.last = this.passed;
    this.passed = this.joined(was, is);
    this.noteOwn(was);
  }

  /**
   * What has been made, as it stands behind changes of the other row which have put cells elsewhere than that expected: each
   * cell is followed from where it was before all of these. `behind` is the same as single changes, as far as they can say it.
   */
  private joined(was: readonly Change[], is: readonly Change[], behind = this.passed): Passed[] {
    const cellsIn = (passed: readonly Passed[]): Change[] =>
      passed.flatMap(({ change }) => (isOfCells(change) ? change : []));
    const changes = cellsIn(this.passed);
    const parts = cellsIn(behind).flatMap((one) => (one.oData instanceof MadeBefore ? one.oData.parts : one));
    const since = { was, is, of: null };
    const [first] = changes;
    const only = changes.length === 1 && first!.oData instanceof MadeBefore ? first!.oData : null;
    const joined = this.named(
      only ? withData(first!, only.with(since, parts)) : madeBefore(changes, false, [since], parts),
    );
    const isRemoval = ({ oData }: Change): boolean => oData instanceof UndoRedoData_SheetRemove;
    const removed = behind.filter(({ change }) => isRemoval(change));
    // Lists that have grown are where the cells are then.
    const grown = behind.flatMap((one, at) =>
      isGrowth(one.change) ? this.pass([one.change], behind.slice(at + 1)).map((change) => ({ ...one, change })) : [],
    );
    const renamed = behind.filter(({ change }) => !isOfCells(change) && !isGrowth(change) && !isRemoval(change));
    const names = new Map([...removed, joined].flatMap((one) => [...one.names]));
    return [...renamed, { ...joined, names }, ...removed, ...grown];
  }
  /** Whether the change that is taken has put some of the cells elsewhere that those before it had moved. */
  private isParted = false;

  get isEmpty(): boolean {
    return this.passed.length === 0;
  }
  /**
   * Whether cells that the last change was to remove or to move are still there: others have moved or parted them. With
   * `areNew`, also those before which it was to put new ones.
   */
  areLeft({ nSheetId, oData }: Change, areNew = false): boolean {
    let range: Range;
    if (oData instanceof UndoRedoData_ShiftCells) {
      if (oData.isInsert && !areNew) return false;
      const { r1, c1 } = oData.bbox;
      range = new Range(c1, r1, c1, r1);
    } else if (oData && 'offset' in oData) range = (oData as MoveForm).from;
    else return false;
    return placeBehind({ sheetId: nSheetId!, range }, changesIn(this.last)) !== null;
  }

  /** Whether the change that was taken last would cover or remove texts, as it is made now, which it wasn't meant for. */
  isCovering(change: Change, now: readonly Change[]): boolean {
    return coversOthers(this.workbook, change, now, changesIn(this.last), this.written);
  }
  /** Whether it takes away, as it is made now, what comes back to its cells only then. */
  isTakingReturned(change: Change, now: readonly Change[]): boolean {
    return isMover(change) && coversOthers(this.workbook, change, now, changesIn(this.last), this.written, true);
  }
  /** What the other row has written: of two of its cells, others may have put one where the other is. */
  private written: Written[] = [];
  /** A change of the other row has been made as it is now. */
  noteWritten(change: Change, now: readonly Change[]): void {
    if (isMover(change))
      this.written = this.written.flatMap((one) =>
        partsAfter(one.was, change).flatMap(({ was: part, is: was }) => {
          const range = movedLike(part, one.was.range, one.is.range);
          const is = placeBehind({ ...one.is, range }, now);
          return was && is ? { ...one, was, is } : [];
        }),
      );
    else if (changesIn(this.last).some(isParting))
      this.written = [...this.written, ...writtenBy(change, changesIn(this.last))];
  }

  /** Where a range is by now; null where it is gone. */
  placeOf(sheetId: string, range: Range): Place | null {
    return placeBehind({ sheetId, range }, changesIn(this.passed));
  }

  /** What a formula of a sheet means by now, or without one that of a name. */
  textOf(text: string, sheetId: string | null): string {
    return this.passed.reduce((formula, by) => moveText(formula, sheetId, by), text);
  }

  /** How the formula of a cell is written where that is by now. */
  cellFormula(text: string, sheetId: string, { r1, c1 }: Range): string {
    let place: Place = { sheetId, range: new Range(c1, r1, c1, r1) };
    let formula = text;
    for (const by of this.passed) {
      const next = placeAfter(place, by.change);
      if (!next) break;
      const [from, to] = [place, next].map(({ range }) => new CellBase(range.r1, range.c1));
      formula = moveFormula(formula, place.sheetId, by, from!, to!, next.sheetId);
      place = next;
    }
    return formula;
  }

  /** A change of the other row as it is made now. Those behind it in its row come after it. */
  take(change: Change): Change[] {
    let now = [change];
    const next: Passed[] = [];
    const isMoving = isMover(change);
    this.last = this.passed;
    this.isParted = false;
    for (const by of this.passed) {
      if (isMoving) next.push(...now.reduce((all, own) => all.flatMap((one) => this.behind(one, own)), [by]));
      now = now.flatMap((one) => moveChange(one, by, this.workbook));
    }
    if (now.some(isBroken))
      this.lost = this.lostIn(valuesIn(change), (one, moved, by) =>
        moved.some(isBroken) || this.isOtherBehind(one, moved, by) ? [one] : [],
      );
    // A link leads to what has come there, and what becomes of that is no loss.
    else if (now.length > 0 && linksToGone(change, this.last))
      this.lost = this.lostIn([change], (one, _moved, by) => (linksToGone(one, by) ? [one] : [])).slice(0, 1);
    else if (now.length > 0 && changesIn(this.last).some(isExchanging))
      this.lost = this.lostIn(valuesIn(change).filter(formulaOf), (one, moved, by) =>
        this.isOtherBehind(one, moved, by) ? [one] : [],
      );
    else this.lost = [];
    const isLeft = now.length > 0 && !(isBlock(change) && cellCount(now) < cellCount([change]));
    const isInserting = change.oData instanceof UndoRedoData_ShiftCells && change.oData.isInsert;
    this.gone =
      !isInserting && (isLeft || isMoving)
        ? []
        : // New cells that have a place lose no more than some of their lines.
          this.lostIn([change], (one, moved, by) => partsGone(one, isLeft ? now : moved, changesIn(by)));
    if (isMoving) {
      this.noteOwn([change]);
      this.passed = this.isParted ? this.joined([change], now, next) : next;
    }
    if (now.length && change.oData instanceof UndoRedoData_SheetAdd)
      this.passed = [...this.passed, ...this.copied(change.oData)];
    return now;
  }

  /** Whether a formula would name other cells than before once all is taken back that it has passed. */
  private isOtherBehind(change: Change, moved: readonly Change[], by: readonly Passed[]): boolean {
    if (!changesIn(by).some(isExchanging)) return false;
    const back = by.toReversed().map((one) => ({ ...one, change: backOf(one.change) }));
    return this.pass(moved, back).some((one) => formulaOf(one) !== formulaOf(change));
  }

  private pass(changes: readonly Change[], passed: readonly Passed[]): Change[] {
    return passed.reduce((all, by) => all.flatMap((one) => moveChange(one, by, this.workbook)), [...changes]);
  }

  private noteOwn(movers: readonly Change[]): void {
    this.first ??= this.last;
    this.own.push(...movers);
    this.movers.push(...movers);
  }
  /** What of some changes is lost to steps of others, each as it was for them right before that. */
  private lostIn(
    changes: readonly Change[],
    lostOf: (change: Change, moved: readonly Change[], by: readonly Passed[]) => Change[],
  ): LostChange[] {
    const back = this.own.toReversed().map((own) => this.named(backOf(own)));
    let now = this.pass(changes, back);
    const passed = this.first ?? this.passed;
    return Array.from(new Set(passed.map(({ step }) => step))).flatMap((step) => {
      const made = passed.filter((one) => one.step === step);
      const lost = now.flatMap((one) => (isBroken(one) ? [] : lostOf(one, this.pass([one], made), made)));
      now = this.pass(now, made);
      return step ? lost.map((one) => ({ of: step, change: one })) : [];
    });
  }

  /** A copy of a sheet has its cells where they are by now. */
  private copied({ sheetidfrom, sheetid, name, movedSheetId }: UndoRedoData_SheetAdd): Passed[] {
    if (sheetidfrom === null || movedSheetId !== null) return [];
    const parts = this.passed.flatMap(({ change }) =>
      change.oData instanceof MadeBefore ? change.oData.parts : change,
    );
    return parts.flatMap((change) => {
      const { nSheetId, nActionType, oData } = change;
      if (nSheetId !== sheetidfrom || !isOfCells(change)) return [];
      const isWithin = (oData as Partial<MoveForm>).target === sheetidfrom;
      if (nActionType === items.historyitem_Worksheet_MoveCells && !isWithin) return [];
      const data = isWithin ? { ...oData, target: sheetid } : oData!;
      return [{ change: withData(change, data, sheetid), names: new Map([[sheetid, name]]) }];
    });
  }

  /** What has been made, as it stands behind a change of the other row. */
  private behind(one: Passed, own: Change): Passed[] {
    const { change, names } = one;
    const { oData: data, nSheetId } = change;
    if (own.nActionType === items.historyitem_Worksheet_Rename) {
      const id = own.nSheetId!;
      // The sheet has its own name again.
      if (nSheetId === id && change.nActionType === own.nActionType) return [];
      const { to } = own.oData as UndoRedoData_FromTo<string>;
      return [names.has(id) ? { ...one, names: new Map([...names, [id, to]]) } : one];
    }
    // The own cells have come behind them.
    if (isTie(change, own) && !isRestoredBefore(own, change)) return [one];
    const by = this.named(own);
    const moved = (part: Change): Change[] => moveChange(part, by, this.workbook);
    const next = moved(change);
    const sheetsOf = ({ nSheetId: id, oData }: Change): unknown[] => [id, (oData as Partial<MoveForm>).target ?? id];
    const areBeside = !(data instanceof MadeBefore) && !sheetsOf(change).some((id) => sheetsOf(own).includes(id));
    // Only where rows and columns come and go in different places, a single change says the same.
    const isSame = areBeside || (next.length > 0 && isOfLines(change) && isOfLines(own));
    this.isParted ||= isOfCells(change) && isOfCells(own) && !isSame;
    if (data instanceof MadeBefore)
      return [{ ...one, change: withData(change, data.with(null, data.parts.flatMap(moved))) }];
    return next.map((now) => ({ ...one, change: now }));
  }
}
