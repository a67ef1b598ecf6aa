import { c_oKweGetDefinedNamesList, c_oKweDefinedNameReason as Reason } from '../../common/base/codes/definedNames.ts';
import { historyitem_Workbook_DefinedNamesChange } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { followCells } from '../belongings/followers.ts';
import { renameNames, sheetsIn } from '../calculation/rewriteFormula.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import { renamePivotSource } from '../pivots/cache/sourceNames.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { filterCachesOf } from '../slicers/slicersOf.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { kwe_CDefName } from './kwe_CDefName.ts';

export const g_nDefNameMaxLength = 255;
/** In small letters. */
const rx_defName = /^[\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*$/u;
/** Cells by the numbers of their rows and columns, and the letters that stand for them. */
const numbered = /^(?:r\d*)?(?:c\d*)?$/;

export class kwe_CCheckDefName {
  constructor(
    readonly status: boolean,
    readonly reason: number,
  ) {}
  kwe_getStatus(): boolean {
    return this.status;
  }
  kwe_getReason(): number {
    return this.reason;
  }
}

/** The names of a workbook before or after a change of them. */
export interface NamesState {
  readonly names: readonly DefinedName[];
}

/** Changes the names of a workbook as one step of the history. What names mean is found out anew. */
export function changeNames(workbook: Workbook, names: readonly DefinedName[]): void {
  // What the names of the list stand for changes when cells move.
  const [before, after] = [workbook.dependencyFormulas.defNames, names].map((list) => list.map((one) => ({ ...one })));
  if (JSON.stringify(before) === JSON.stringify(after)) return;
  putNames(workbook, names);
  const data = new UndoRedoData_FromTo<NamesState>({ names: before! }, { names: after! });
  sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_DefinedNamesChange, null, null, data);
}

function putNames(workbook: Workbook, names: readonly DefinedName[]): void {
  workbook.dependencyFormulas.setNames(names);
  workbook.dependencyFormulas.onNamesChanged();
}

g_oUndoRedoWorkbook.register(
  historyitem_Workbook_DefinedNamesChange,
  (workbook, { from, to }: UndoRedoData_FromTo<NamesState>, isUndo) =>
    putNames(
      workbook,
      (isUndo ? from : to).names.map((one) => ({ ...one })),
    ),
);

/** The names of sheets that aren't in the workbook now. */
const namesAside = new WeakMap<Worksheet, ReadonlyMap<DefinedName, number>>();

/** Takes the names of a sheet away with it, outside of the history. */
export function setNamesAside(ws: Worksheet): void {
  const { workbook } = ws;
  const all = workbook.dependencyFormulas.defNames;
  const own = all.filter(({ LocalSheetId }) => LocalSheetId === ws.getId());
  namesAside.set(ws, new Map(own.map((name) => [name, all.indexOf(name)])));
  if (own.length > 0)
    putNames(
      workbook,
      all.filter((name) => !own.includes(name)),
    );
}
/** The other way round. */
export function putNamesBack(ws: Worksheet): void {
  const own = namesAside.get(ws) ?? new Map<DefinedName, number>();
  namesAside.delete(ws);
  const all = [...ws.workbook.dependencyFormulas.defNames];
  if (own.size === 0 || all.some(({ LocalSheetId }) => LocalSheetId === ws.getId())) return;
  for (const [name, place] of own) all.splice(place, 0, name);
  putNames(ws.workbook, all);
}

const isSame = (first: string | null, second: string): boolean => first?.toLowerCase() === second.toLowerCase();

/** The name that another one is in the way of: of the same sheet, or of the workbook. */
const find = (workbook: Workbook, name: string, scope: string | null): DefinedName | undefined =>
  workbook.dependencyFormulas.defNames.find(({ Name, LocalSheetId }) => LocalSheetId === scope && isSame(Name, name));

const scopeOf = (workbook: Workbook, index: number | null): string | null =>
  index === null ? null : (workbook.getWorksheet(index)?.getId() ?? null);

/** The names that people give, sorted: those of the active sheet, of the workbook too, or of all sheets. */
export function getDefinedNamesWB(workbook: Workbook, type: number, excludeErrorRefNames = false): kwe_CDefName[] {
  const active = workbook.getActiveWs()?.getId();
  const { Worksheet, WorksheetWorkbook } = c_oKweGetDefinedNamesList;
  // Files have a name for each cache of slicers, which leads nowhere.
  const ofSlicers = new Set(filterCachesOf(workbook).map(({ name }) => name));
  return workbook.dependencyFormulas.defNames
    .flatMap(({ Name, Ref, LocalSheetId, Hidden }) => {
      const isOwn = LocalSheetId === active;
      if (!Ref || Hidden || Name.includes('_xlnm') || ofSlicers.has(Name)) return [];
      if (type === Worksheet ? !isOwn : type === WorksheetWorkbook && !isOwn && LocalSheetId !== null) return [];
      if (excludeErrorRefNames && Ref.includes('#REF!')) return [];
      const scope = LocalSheetId === null ? null : (workbook.getWorksheetById(LocalSheetId)?.getIndex() ?? null);
      return new kwe_CDefName(Name, Ref, scope);
    })
    .sort((first, second) => first.Name.localeCompare(second.Name));
}

/** Whether formulas use a name, though nothing has it: what they mean would change. */
const isUsed = (workbook: Workbook, name: string): boolean => {
  let isFound = false;
  const word = new RegExp(
    `(?<![\\p{L}\\p{M}\\p{N}_.!])${name.replace(/[\\.?]/g, '\\$&')}(?![\\p{L}\\p{M}\\p{N}_.!(\\[])`,
    'iu',
  );
  for (const ws of workbook.aWorksheets)
    ws.forEachFormula((_formula, cell) => {
      isFound ||= word.test(cell.getFormula().replace(/"(?:[^"]|"")*"/g, ''));
    });
  return isFound;
};

const isWrong = (name: string): boolean =>
  name.length > g_nDefNameMaxLength ||
  !rx_defName.test(name.toLowerCase()) ||
  numbered.test(name.toLowerCase()) ||
  /^(?:true|false)$/i.test(name) ||
  g_oRangeCache.getKweRange(name) !== null;

/** Whether a new name can be given for a sheet, or for the workbook. */
export function checkDefName(workbook: Workbook, name: string, sheetIndex: number | null): kwe_CCheckDefName {
  const refused = (reason: number): kwe_CCheckDefName => new kwe_CCheckDefName(false, reason);
  if (isWrong(name)) return refused(Reason.WrongName);
  if (find(workbook, name, scopeOf(workbook, sheetIndex)) || workbook.getTableByName(name))
    return refused(Reason.Existed);
  if (isUsed(workbook, name)) return refused(Reason.NameReserved);
  return new kwe_CCheckDefName(true, Reason.OK);
}

/** Renames a name in formulas of a sheet, or of none. A sheet uses its own name before one of the workbook. */
function renamingOf(
  workbook: Workbook,
  { Name, LocalSheetId }: DefinedName,
  next: string,
): (text: string, own: string | null) => string {
  const { defNames } = workbook.dependencyFormulas;
  const scopesOf = (name: string): ReadonlySet<string | null> =>
    new Set(defNames.flatMap((one) => (isSame(one.Name, name) ? one.LocalSheetId : [])));
  const [known, taken] = [scopesOf(Name), scopesOf(next)];
  return (text, own) => {
    const userOf = (sheet: string | null): string | null =>
      sheet === null ? own : (workbook.getWorksheetByName(sheet)?.getId() ?? null);
    const isMeant = (sheet: string | null): boolean => {
      const user = userOf(sheet);
      return (known.has(user) ? user : null) === LocalSheetId;
    };
    const isTaken = (sheet: string | null): boolean => {
      const user = userOf(sheet);
      return LocalSheetId === null && taken.has(user) && !known.has(user);
    };
    return renameNames(text, Name, next, isMeant, isTaken);
  };
}

/**
 * Makes a name, or changes one: formulas that use it follow when it is renamed. Answers the name; null where it can't be
 * given, and nothing has changed.
 */
export function editDefinesNames(workbook: Workbook, old: kwe_CDefName | null, next: kwe_CDefName): DefinedName | null {
  const name = next.Name.trim();
  const Ref = next.Ref.replace(/^=/, '').trim();
  if (isWrong(name) || !Ref) return null;
  const before = old && find(workbook, old.Name, scopeOf(workbook, old.LocalSheetId));
  const scope = scopeOf(workbook, next.LocalSheetId);
  const inTheWay = find(workbook, name, scope);
  if ((old && !before) || (inTheWay && inTheWay !== before)) return null;
  const changed: DefinedName = { Hidden: null, ...before, Name: name, Ref, LocalSheetId: scope };
  const { defNames } = workbook.dependencyFormulas;
  const rename = before && before.Name !== name ? renamingOf(workbook, before, name) : null;
  const followed = (one: DefinedName): DefinedName =>
    rename ? { ...one, Ref: rename(one.Ref, one.LocalSheetId) } : one;
  changeNames(
    workbook,
    before ? defNames.map((one) => (one === before ? changed : followed(one))) : [...defNames, changed],
  );
  if (before && rename) {
    const renameOn = (text: string, sheet: string | null): string =>
      rename(text, sheet === null ? null : (workbook.getWorksheetByName(sheet)?.getId() ?? null));
    renamePivotSource(workbook, before.Name, { name }, (sheet) => renameOn(before.Name, sheet) === name);
    // The names themselves have followed.
    const formula = (text: string, sheet: string): string => (sheet === '' ? text : renameOn(text, sheet));
    workbook.dependencyFormulas.rewriteFormulas(formula);
    // Rules, lists of values and charts name them, too.
    followCells(workbook, { formula });
  }
  workbook.sortDependency();
  return changed;
}

/** Formulas that use the name come to nothing without it. */
export function removeDefName(workbook: Workbook, name: kwe_CDefName): boolean {
  const found = find(workbook, name.Name, scopeOf(workbook, name.LocalSheetId));
  if (!found) return false;
  changeNames(
    workbook,
    workbook.dependencyFormulas.defNames.filter((one) => one !== found),
  );
  workbook.sortDependency();
  return true;
}

/** The name that stands for just these cells. */
export function nameOfCells(ws: Worksheet, range: Range): string | null {
  const found = ws.workbook.dependencyFormulas.defNames.filter(({ Name, Ref, LocalSheetId, Hidden }) => {
    if (Hidden || Name.includes('_xlnm') || (LocalSheetId !== null && LocalSheetId !== ws.getId())) return false;
    const end = Ref.lastIndexOf('!');
    const cells = end < 0 ? null : g_oRangeCache.getKweRange(Ref.slice(end + 1));
    const [sheet, more] = sheetsIn(Ref);
    return cells?.isEqual(range) === true && more === undefined && sheet === ws.getName();
  });
  return (found.find(({ LocalSheetId }) => LocalSheetId !== null) ?? found[0])?.Name ?? null;
}
