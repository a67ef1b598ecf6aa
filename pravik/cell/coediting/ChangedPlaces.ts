import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { isSameKept, type KeptItems } from '../../common/base/records/keptItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { cellsNeededBy } from '../belongings/anchors.ts';
import type { Belongings, KeptState } from '../belongings/followers.ts';
import { recordIn } from '../binary/drawingItems.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  type UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_SheetAdd,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoCell } from '../history/undoRedoClasses.ts';
import { partsOf } from '../pivots/formats/keepFormats.ts';
import { cachesIn, pivotsIn } from '../pivots/pivotsOf.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import type { FilterChange } from '../tables/filterRows.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { commentedCells, sparklineCells } from './cellRules.ts';
import {
  type BlockForm,
  type Change,
  type ChangedPart,
  changesOf,
  hasText,
  isBelongings,
  type MoveForm,
  movedBack,
  partOfCell,
  RestoredCells,
  targetOf,
  valuesIn,
  withData,
} from './changes.ts';
import { columnsChanged } from './filterChanges.ts';
import { joinedCells } from './joinedCells.ts';
import { tablesChosen } from './mergeTables.ts';
import {
  isAsLarge,
  isBlockMove,
  isMover,
  isMoverItem,
  isOfWholeLines,
  MadeBefore,
  type Place,
  partsAfter,
  placeBehind,
} from './placeAfter.ts';
import { slicersChanged } from './slicerChanges.ts';

const subjectOf = ({ nActionType, nSheetId, oData }: Change): string =>
  oData instanceof UndoRedoData_SheetAdd
    ? `place of ${oData.sheetid}`
    : `${nSheetId} ${nActionType} ${oData instanceof UndoRedoData_IndexSimpleProp ? oData.index : ''}`;

const isMerged = (change: Change): boolean =>
  isBelongings(change) ||
  change.nActionType === items.historyitem_Worksheet_ChangeMerge ||
  change.nActionType === items.historyitem_Worksheet_ChangeHyperlink ||
  change.nActionType === items.historyitem_Worksheet_ChangeFilter ||
  change.nActionType === items.historyitem_Worksheet_GrowRows ||
  change.nActionType === items.historyitem_Workbook_DefinedNamesChange ||
  change.nActionType === items.historyitem_Workbook_ChangeKept;

/** Each has one value, which a person chooses. */
const settings: ReadonlySet<number> = new Set([
  items.historyitem_Worksheet_Rename,
  items.historyitem_Worksheet_SetTabColor,
  items.historyitem_Worksheet_Hide,
  items.historyitem_Worksheet_SetDisplayGridlines,
  items.historyitem_Worksheet_SetDisplayHeadings,
  items.historyitem_Worksheet_SetShowZeros,
  items.historyitem_Worksheet_SetRightToLeft,
  items.historyitem_Worksheet_SetFitToPage,
  items.historyitem_Worksheet_ChangeProtection,
  items.historyitem_Workbook_Date1904,
  items.historyitem_Workbook_ChangeProtection,
  items.historyitem_Workbook_ChangeColorScheme,
  items.historyitem_Workbook_ChangeFontScheme,
]);

/** What a sheet keeps as one piece, which two people can't change at the same moment. */
const pieces: readonly number[] = [
  T.PrintOptions,
  T.PageMargins,
  T.PageSetup,
  T.HeaderFooter,
  T.LegacyDrawingHF,
  T.Picture,
];
function changedPieces(from: KeptItems, to: KeptItems, sheetId: string | null): string[] {
  if (from === to) return [];
  return pieces.flatMap((item) => {
    const [before, after] = [from, to].map((kept) => kept.filter((one) => one.item === item));
    return isSameKept(before!, after!) ? [] : [`${item} ${sheetId}`];
  });
}

/** What stands on a sheet beside its cells. */
const things: ReadonlySet<number> = new Set([T.Drawings, T.Controls, T.SparklineGroups]);
function hasNewThings(change: Change): boolean {
  if (!isBelongings(change) || !(change.oData instanceof UndoRedoData_FromTo)) return false;
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  const known = new Set(from.kept?.map(({ bytes }) => bytes));
  return from.kept !== to.kept && to.kept?.some(({ item, bytes }) => things.has(item) && !known.has(bytes)) === true;
}

/** Pivot tables that share their data are made of what it was; on a sheet, no two have the same name. */
function changedPivots(from: KeptItems, to: KeptItems, sheetId: string | null): string[] {
  const [before, after] = [pivotsIn(from), pivotsIn(to)];
  if (before === after) return [];
  const keyOf = ({ cacheId, source }: PivotRecord): string => `${cacheId} ${source.join()}`;
  const without = (some: readonly PivotRecord[], others: readonly PivotRecord[]): PivotRecord[] => {
    const keys = new Set(others.map(keyOf));
    return some.filter((one) => !keys.has(keyOf(one)));
  };
  const changed = [...without(before, after), ...without(after, before)];
  return changed.flatMap(({ cacheId, table }) => [usesOf(cacheId), `pivot table ${table.name} ${sheetId}`]);
}
const dataOf = (cacheId: number): string => `pivot data ${cacheId}`;
const usesOf = (cacheId: number): string => `uses ${dataOf(cacheId)}`;
/** The data of pivot tables that is there no longer as it was. */
function changedPivotData(from: KeptItems, to: KeptItems): string[] {
  const [before, after] = [cachesIn(from), cachesIn(to)];
  return before === after
    ? []
    : before.flatMap((cache) => (after.some((one) => one.isSame(cache)) ? [] : [dataOf(cache.id)]));
}
/** Many can use the same at once, while nobody changes it. */
const rivalsOf = (choice: string): string[] =>
  choice.startsWith('uses ')
    ? [choice.slice('uses '.length)]
    : /^(?:pivot data|filter|table|rows of) /.test(choice)
      ? [choice, `uses ${choice}`]
      : [choice];

/** What somebody chooses apart from cells, and what two people can't choose at the same moment: by names that all know. */
export function choicesOf(change: Change): string[] {
  const { nActionType, nSheetId, oData } = change;
  if (settings.has(nActionType)) return [`setting ${nSheetId ?? ''} ${nActionType}`];
  if (!(oData instanceof UndoRedoData_FromTo)) return [];
  if (isBelongings(change)) {
    const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
    return [
      ...tablesChosen(from.tables, to.tables),
      ...changedPieces(from.kept ?? [], to.kept ?? [], nSheetId),
      ...changedPivots(from.kept ?? [], to.kept ?? [], nSheetId),
      ...slicersChanged(from.kept ?? [], to.kept ?? []),
    ];
  }
  if (nActionType === items.historyitem_Worksheet_ChangeFilter) {
    const { from, to } = oData as UndoRedoData_FromTo<FilterChange>;
    const owner = to.table === null ? `filter ${nSheetId}` : `table ${to.table}`;
    const columns = columnsChanged(from?.filter ?? null, to.filter);
    return columns ? [`uses ${owner}`, ...columns.map((column) => `column ${column} of ${owner}`)] : [owner];
  }
  if (nActionType === items.historyitem_Workbook_ChangeKept) {
    const { from, to } = oData as UndoRedoData_FromTo<KeptState>;
    return changedPivotData(from.items, to.items);
  }
  if (nActionType !== items.historyitem_Workbook_DefinedNamesChange) return [];
  const [from, to] = [oData.from, oData.to].map((one) => (one as { names: readonly DefinedName[] }).names);
  const after = new Map(to!.map((one) => [`${one.LocalSheetId} ${one.Name.toLowerCase()}`, one.Ref]));
  return from!.flatMap(({ Name, LocalSheetId, Ref }) => {
    const key = `${LocalSheetId} ${Name.toLowerCase()}`;
    return after.get(key) === Ref ? [] : [`name ${key}`];
  });
}

/** What a cell has once, besides a value and a format. */
type Chosen = 'link' | 'sparkline';
/** Cells are `joined` where they became one, or are single again. */
interface ChangedPlace<K = ChangedPart | 'said' | 'drawn' | 'joined' | Chosen> extends Place {
  readonly kind: K;
  /** What of the format. */
  readonly parts?: readonly string[];
}
const formatParts = ({ nActionType }: Change): readonly string[] => partsOf[nActionType] ?? [String(nActionType)];
const joinedBy = ({ oData }: Change): Range[] => {
  const { from, to } = oData as UndoRedoData_FromTo<Range | null>;
  return [from, to].filter((range) => range !== null);
};

/** The cells that get another one of these. */
export function cellsChosen(change: Change): ChangedPlace<Chosen>[] {
  const { nActionType, oData } = change;
  const sheetId = change.nSheetId ?? '';
  if (nActionType === items.historyitem_Worksheet_ChangeHyperlink) {
    const { from, to } = oData as UndoRedoData_FromTo<{ readonly bbox: Range } | null>;
    return [from, to].flatMap((link) => (link ? { sheetId, range: link.bbox, kind: 'link' } : []));
  }
  if (!isBelongings(change) || !(oData instanceof UndoRedoData_FromTo)) return [];
  const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
  return sparklineCells(from.kept ?? [], to.kept ?? []).map((range) => ({ sheetId, range, kind: 'sparkline' }));
}
/** The cells of which somebody says something new: who removes them takes that away, but it is in the way of no value. */
function cellsSaid(change: Change): ChangedPlace[] {
  const { nActionType, oData } = change;
  const said = (range: Range): ChangedPlace => ({ sheetId: change.nSheetId ?? '', range, kind: 'said' });
  if (nActionType === items.historyitem_Worksheet_ChangeHyperlink) {
    const link = (oData as UndoRedoData_FromTo<{ readonly bbox: Range } | null>).to;
    return link ? [said(link.bbox)] : [];
  }
  if (!isBelongings(change) || !(oData instanceof UndoRedoData_FromTo)) return [];
  const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
  return commentedCells(from.kept ?? [], to.kept ?? []).map(said);
}
/** The cells with which a drawing goes that is new there, or another than before. */
function cellsDrawnOn(change: Change): ChangedPlace[] {
  if (!isBelongings(change) || !(change.oData instanceof UndoRedoData_FromTo)) return [];
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  if (from.kept === to.kept) return [];
  const known = new Set(from.kept?.map(({ bytes }) => bytes));
  return (to.kept ?? []).flatMap(({ item, bytes }) => {
    const range = item === T.Drawings && !known.has(bytes) ? cellsNeededBy(recordIn(bytes)) : null;
    return range ? { sheetId: change.nSheetId ?? '', range, kind: 'drawn' } : [];
  });
}
export const countTexts = (changes: readonly Change[]): number =>
  changes
    .flatMap(valuesIn)
    .filter(({ oData }) => hasText((oData as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>).oNewVal)).length;
/**
 * Whether somebody has said something of a cell that isn't there any more where the change is made now, or has put several texts
 * somewhere of which some have no cell left.
 */
export const isCellGone = (change: Change, moved: readonly Change[]): boolean =>
  (cellsSaid(change).length > 0 && !moved.some((one) => cellsSaid(one).length > 0)) ||
  countTexts(moved) < countTexts([change]);

const keyOf = (sheetId: string | null, row: number, col: number): string => `${sheetId} ${row} ${col}`;

/** The part of a place to which a block comes that hides what was there. */
function coveredPart({ sheetId, range }: Place, change: Change): Range | null {
  if (!isBlockMove(change)) return null;
  const form = change.oData as MoveForm;
  const isMoved = change.nSheetId === sheetId && form.from.containsRange(range);
  return !form.isCopy && form.target === sheetId && !isMoved ? targetOf(form).intersectionSimple(range) : null;
}
const takesCells = (change: Change): boolean =>
  isBlockMove(change) || (change.oData instanceof UndoRedoData_ShiftCells && !change.oData.isInsert);
const between = (from: Range, to: Range): CellBase => new CellBase(to.r1 - from.r1, to.c1 - from.c1);
const distanceOf = ({ row, col }: CellBase): number => Math.abs(row) + Math.abs(col);
/**
 * How far cells that a change has taken away are from where another one brings them back, after some rows or columns have come or
 * gone across them; null where that doesn't.
 */
function offsetOfReturn(gone: Change, crossings: readonly Change[], back: Change): CellBase | null {
  const [one, other] = [gone.oData, back.oData];
  if (one instanceof UndoRedoData_ShiftCells) {
    const isReturn = other instanceof RestoredCells && gone.nSheetId === back.nSheetId;
    if (!isReturn || one.isHorizontal !== other.isHorizontal) return null;
    const now = placeBehind({ sheetId: gone.nSheetId!, range: one.bbox }, crossings);
    return now && isAsLarge(now.range, other.bbox) ? between(now.range, other.bbox) : null;
  }
  if (!isBlockMove(gone) || !isBlockMove(back)) return null;
  const { oData, nSheetId } = movedBack(gone, one as MoveForm);
  const { from, offset, target } = oData as MoveForm;
  const form = other as MoveForm;
  const isSame = isAsLarge(from, form.from) && offset.row === form.offset.row && offset.col === form.offset.col;
  return isSame && nSheetId === back.nSheetId && target === form.target ? between(from, form.from) : null;
}

/** Whether rows or columns have come or gone that lie across the removed ones. */
const isAcross = ({ oData, nSheetId }: Change, { oData: gone, nSheetId: sheetId }: Change): boolean =>
  oData instanceof UndoRedoData_ShiftCells &&
  gone instanceof UndoRedoData_ShiftCells &&
  nSheetId === sheetId &&
  oData.isHorizontal !== gone.isHorizontal &&
  isOfWholeLines(oData);

/** What a removal has kept of its cells, for itself and for what brings them back. */
const keptBy = ({ Data }: SpreadsheetHistoryItem): object | null =>
  Data instanceof UndoRedoData_ShiftCells ? Data.kept : null;
/** What brings back cells that a step had removed. */
export const asReturn = (change: Change): Change => {
  const { oData } = change;
  return oData instanceof UndoRedoData_ShiftCells && oData.isInsert
    ? withData(change, new RestoredCells(oData.bbox, oData.isHorizontal, null))
    : change;
};

const wholeCell: ReadonlySet<string> = new Set(['all']);
const nothing: ReadonlySet<string> = new Set();

/** What some people have changed, at the places where it is after what has come since. */
export class ChangedPlaces {
  private places: ChangedPlace[] = [];
  /** Those in cells that were removed or covered. */
  private removed: {
    readonly by: Change;
    readonly kept: object | null;
    readonly places: readonly ChangedPlace[];
    /** The rows or columns that have come or gone across these cells since. */
    readonly crossings: readonly Change[];
  }[] = [];
  private readonly others = new Set<string>();
  private readonly choices = new Set<string>();
  /** The sheets that have got something beside their cells. */
  private readonly furnished = new Set<string>();
  /** What has changed of single cells, found when somebody asks; the rest of the places are blocks. */
  private cells: Map<string, Set<string>> | null = null;
  private blocks: readonly ChangedPlace[] = [];

  constructor(private readonly workbook: Workbook) {}

  copy(): ChangedPlaces {
    return Object.assign(new ChangedPlaces(this.workbook), this, { removed: [...this.removed] });
  }

  /** The next item that was made. Not all are looked for. */
  pass(item: SpreadsheetHistoryItem, isCounted: boolean): void {
    const kept = keptBy(item);
    if (isMoverItem(item)) this.follow(kept ? changesOf(item).map(asReturn) : changesOf(item), kept);
    if (isCounted && isTold(item) && !item.IsAsBefore) for (const change of changesOf(item)) this.add(change);
  }

  follow(changes: readonly Change[], kept: object | null = null): void {
    // A sheet that is removed may come back as it was: until then nobody changes it.
    for (const change of changes)
      if (isMover(change) && !(change.oData instanceof UndoRedoData_SheetRemove)) this.followMover(change, kept);
  }
  private followMover(change: Change, kept: object | null = null): void {
    const { oData } = change;
    if (oData instanceof MadeBefore) {
      // What it takes away on its way, it brings back there.
      for (const one of [...oData.way.back, ...oData.way.now]) this.followMover(asReturn(one));
      return;
    }
    this.cells = null;
    const restored = this.restoredBy(change, kept);
    const gone: ChangedPlace[] = [];
    const left = this.places.flatMap((place) =>
      partsAfter(place, change).flatMap(({ was, is }) => {
        const covered = is && coveredPart({ ...place, range: was }, change);
        if (is && !covered) return { ...place, ...is };
        gone.push({ ...place, range: covered ?? was });
        return covered?.difference(was).map((range) => ({ ...place, range })) ?? [];
      }),
    );
    this.places = [...left, ...restored];
    this.removed = this.removed.map((one) =>
      isAcross(change, one.by) ? { ...one, crossings: [...one.crossings, change] } : one,
    );
    // One that took nothing with it is what comes back first all the same.
    if (takesCells(change)) this.removed.push({ by: change, kept, places: gone, crossings: [] });
  }
  /** The places that somebody had removed or covered, and brings back. */
  private restoredBy(change: Change, kept: object | null): ChangedPlace[] {
    const offsets = this.removed.map(({ by, crossings }) => offsetOfReturn(by, crossings, change));
    let at = this.removed.findLastIndex((one, index) => kept !== null && one.kept === kept && offsets[index]);
    // What was kept may be another since, where others have changed lines across it: then the nearest ones come back.
    if (at < 0)
      for (const [index, offset] of offsets.entries())
        if (offset && (at < 0 || distanceOf(offset) <= distanceOf(offsets[at]!))) at = index;
    const [removal] = at < 0 ? [] : this.removed.splice(at, 1);
    if (!removal) return [];
    const inside = new ChangedPlaces(this.workbook);
    inside.places = [...removal.places];
    for (const crossing of removal.crossings) inside.followMover(crossing);
    return inside.places.map((place) => {
      const range = place.range.clone();
      range.setOffset(offsets[at]!);
      return { ...place, range };
    });
  }

  private add(change: Change): void {
    const { oData, nSheetId, nActionType } = change;
    const sheetId = nSheetId ?? '';
    // A new cell comes with what is put into it.
    if (nActionType === items.historyitem_Worksheet_MakeCell) return;
    this.cells = null;
    for (const choice of choicesOf(change)) this.choices.add(choice);
    if (hasNewThings(change)) this.furnished.add(sheetId);
    this.places.push(...cellsChosen(change), ...cellsSaid(change), ...cellsDrawnOn(change));
    if (oData instanceof UndoRedoData_CellSimpleData) {
      const { nRow, nCol } = oData;
      const kind = partOfCell(change);
      const parts = kind === 'format' ? formatParts(change) : [];
      this.places.push({ sheetId, range: new Range(nCol, nRow, nCol, nRow), kind, parts });
    } else if (nActionType === items.historyitem_Worksheet_MoveCells && 'bbox' in oData!)
      this.places.push({ sheetId, range: (oData as BlockForm).bbox, kind: 'all' });
    else if (nActionType === items.historyitem_Worksheet_ChangeMerge)
      for (const range of joinedBy(change)) this.places.push({ sheetId, range, kind: 'joined' });
    else if (!isMerged(change)) this.others.add(subjectOf(change));
  }

  private kindsAt(sheetId: string | null, row: number, col: number): ReadonlySet<string> {
    if (!this.cells) {
      this.cells = new Map();
      this.blocks = this.places.filter(({ range, kind }) => kind === 'all' && !range.isOneCell());
      for (const { sheetId: sheet, range, kind, parts = [] } of this.places) {
        const key = keyOf(sheet, range.r1, range.c1);
        const known = this.cells.get(key) ?? new Set();
        this.cells.set(key, known);
        for (const one of [kind, ...parts]) known.add(one);
      }
    }
    const isInBlock = this.blocks.some((one) => one.sheetId === sheetId && one.range.contains(col, row));
    return isInBlock ? wholeCell : (this.cells.get(keyOf(sheetId, row, col)) ?? nothing);
  }

  /** What of a change puts nothing else in the place of what was changed: of a whole cell, that may be its value or its format. */
  leaveOf(change: Change): Change | null {
    const { oData, nSheetId } = change;
    if (joinedCells(change).some((range) => this.hasIn(['all', 'value'], nSheetId, range))) return null;
    if (change.nActionType === items.historyitem_Worksheet_ChangeHyperlink)
      return this.hasChoiceOf(change) ? null : change;
    if (oData instanceof UndoRedoData_ShiftCells || oData instanceof UndoRedoData_SheetRemove || isBlockMove(change))
      return this.hasValueOf(change) ? null : change;
    if (!(oData instanceof UndoRedoData_CellSimpleData))
      return !isMerged(change) && this.others.has(subjectOf(change)) ? null : change;
    const { nRow, nCol } = oData;
    const changed = this.kindsAt(nSheetId, nRow, nCol);
    if (!['all', 'value', 'format'].some((kind) => changed.has(kind))) return change;
    if (changed.has('all')) return null;
    const kind = partOfCell(change);
    if (kind === 'value') return changed.has('value') ? null : change;
    if (kind === 'format') return formatParts(change).some((part) => changed.has(part)) ? null : change;
    if (change.nActionType !== items.historyitem_Worksheet_RemoveCell) return null;
    if (changed.has('value') && changed.has('format')) return null;
    const cell = oData.oNewVal as UndoRedoData_CellData | null;
    const part = (type: number, value: unknown): Change =>
      new UndoRedoItemSerializable(
        g_oUndoRedoCell,
        type,
        nSheetId,
        new UndoRedoData_CellSimpleData(nRow, nCol, null, value),
      );
    return changed.has('value')
      ? part(items.historyitem_Cell_SetStyle, cell?.style ?? null)
      : part(items.historyitem_Cell_ChangeValue, cell?.value ?? new UndoRedoData_CellValueData(null, null));
  }

  private hasIn(kinds: readonly ChangedPlace['kind'][], sheetId: string | null, range: Range): boolean {
    return this.places.some(
      (one) => kinds.includes(one.kind) && one.sheetId === sheetId && one.range.isIntersect(range),
    );
  }
  private hasValueIn(sheetId: string | null, range: Range): boolean {
    return this.hasIn(['all', 'value', 'said'], sheetId, range);
  }
  private hasDrawingWithin(sheetId: string | null, range: Range): boolean {
    return this.places.some((one) => one.kind === 'drawn' && one.sheetId === sheetId && range.containsRange(one.range));
  }
  private isWorkedOn(sheetId: string): boolean {
    return this.furnished.has(sheetId) || this.hasValueIn(sheetId, new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0));
  }

  /** Whether a change takes away a value that others have given, or joins cells otherwise than they. Formats of the same cells join. */
  hasValueOf(change: Change): boolean {
    const { oData, nSheetId, nActionType } = change;
    // Of cells that are joined, one is seen.
    if (nActionType === items.historyitem_Worksheet_ChangeMerge)
      return joinedBy(change).some((own) => this.hasIn(['all', 'value', 'said', 'joined'], nSheetId, own));
    if (oData instanceof UndoRedoData_SheetRemove) return this.isWorkedOn(oData.sheetId);
    if (nActionType === items.historyitem_Worksheet_MakeCell || !this.places.length) return false;
    if (oData instanceof UndoRedoData_CellSimpleData) {
      if (partOfCell(change) === 'format') return false;
      const changed = this.kindsAt(nSheetId, oData.nRow, oData.nCol);
      return changed.has('value') || changed.has('all');
    }
    if (oData instanceof UndoRedoData_ShiftCells) {
      const { isInsert, bbox } = oData;
      return !isInsert && (this.hasValueIn(nSheetId, bbox) || this.hasDrawingWithin(nSheetId, bbox));
    }
    if (nActionType !== items.historyitem_Worksheet_MoveCells) return false;
    if ('bbox' in oData!) return this.hasValueIn(nSheetId, (oData as BlockForm).bbox);
    const form = oData as MoveForm;
    const to = targetOf(form);
    // Cells of the block itself go on.
    const own = form.target === nSheetId && !form.isCopy ? form.from.intersectionSimple(to) : null;
    return (own?.difference(to) ?? [to]).some((range) => this.hasValueIn(form.target, range));
  }
  /** Whether somebody has chosen something else for the same. */
  hasChoiceOf(change: Change): boolean {
    if (this.places.length && cellsChosen(change).some((own) => this.hasIn([own.kind], own.sheetId, own.range)))
      return true;
    return (
      this.choices.size > 0 &&
      choicesOf(change)
        .flatMap(rivalsOf)
        .some((choice) => this.choices.has(choice))
    );
  }
}
