import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { RenamedSheet } from '../belongings/cellChange.ts';
import { withOwnSignatures } from '../belongings/copiedIds.ts';
import { followTables } from '../belongings/followers.ts';
import { copyKept } from '../belongings/keptPlaces.ts';
import { isSameSheet, namesIn, sheetsIn, withSheetOfNames } from '../calculation/rewriteFormula.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { CCellWithFormula } from '../sheet/cells/CCellWithFormula.ts';
import { type CellFormula, type DefinedName, formulaEngine } from '../sheet/cells/formulaServices.ts';
import { Row } from '../sheet/lines/Row.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { renameTables } from '../tables/columnReferences.ts';
import { copyTable } from '../tables/copyTable.ts';
import type { Workbook } from './Workbook.ts';

/** What a copy of a sheet calls otherwise than the sheet itself: that, and its tables. */
interface CopyNames {
  readonly sheet: RenamedSheet;
  readonly tables: ReadonlyMap<string, string>;
}

function copyCells(from: Worksheet, to: Worksheet): void {
  for (const [index, store] of from.cellsByCol.entries()) to.cellsByCol[index] = store?.clone();
  to.rowsData.copyRange(from.rowsData, 0, 0, from.rowsData.getMaxIndex() + 1);
  for (const [index, col] of from.aCols.entries()) to.aCols[index] = col?.clone(to);
  to.oAllCol = from.oAllCol?.clone(to) ?? null;
  const usualRow = from.oSheetFormatPr.oAllRow;
  Object.assign(to.oSheetFormatPr, from.oSheetFormatPr, {
    oAllRow: usualRow && Object.assign(new Row(to), usualRow, { ws: to }),
  });
  to.cellsByColRowsCount = from.cellsByColRowsCount;
  to.setRowsCount(from.nRowsCount);
  to.setColsCount(from.nColsCount);
}

/** The cells of a copy name the formulas of the sheet that it was made from: each gets one of its own. */
function copyFormulas(from: Worksheet, to: Worksheet, { sheet, tables }: CopyNames): void {
  const graph = to.workbook.dependencyFormulas;
  const arrays = new Map<CellFormula, CellFormula>();
  const copies: { row: number; col: number; formula: CellFormula }[] = [];
  from._forEachCell((cell) => {
    const formula = cell.formulaParsed;
    if (!formula) return;
    const { nRow: row, nCol: col } = cell;
    let copy = arrays.get(formula);
    if (!copy) {
      const text = renameTables(sheet.formula(cell.getFormula()), tables);
      copy = formulaEngine.createFormula(text, new CCellWithFormula(to, row, col), to);
      const ref = formula.getArrayFormulaRef()?.clone() ?? null;
      Object.assign(copy, { ca: formula.ca, aca: formula.aca, bx: formula.bx, dataTable: formula.dataTable });
      copy.setCm(formula.getCm());
      copy.setVm(formula.getVm());
      copy.setArrayFormulaRef(ref);
      if (ref) arrays.set(formula, copy);
    }
    copies.push({ row, col, formula: copy });
  });
  for (const { row, col, formula } of copies)
    to._getCell(row, col, (cell) => {
      cell.setFormulaInternal(formula, true);
      graph.addToBuildDependencyCell(cell);
    });
}

/**
 * The names of the workbook that a copy has for itself: those that stand for cells of the sheet, or are made of others that do.
 * Else the formulas of February would go on with the cells of January. The hidden ones belong to what made them.
 */
function namesOfCells(names: readonly DefinedName[], from: Worksheet): ReadonlyMap<string, DefinedName> {
  const own = from.workbook.dependencyFormulas.namesOf(from);
  const isOfSheet = (text: string): boolean => sheetsIn(text).some((name) => isSameSheet(name, from.getName()));
  const found = new Map<string, DefinedName>();
  for (let count = -1; count !== found.size; ) {
    count = found.size;
    for (const one of names) {
      const name = one.Name.toLowerCase();
      if (one.LocalSheetId !== null || one.Hidden || own.has(name)) continue;
      if (isOfSheet(one.Ref) || namesIn(one.Ref).some((other) => found.has(other))) found.set(name, one);
    }
  }
  return found;
}

export const workbookCopy = methodsOf<Workbook>()({
  /** Makes a copy of a sheet with all that is on it, before another one or at the end. */
  copyWorksheet(index: number, insertBefore: number | null = null): Worksheet | null {
    const from = this.getWorksheet(index);
    if (!from) return null;
    const graph = this.dependencyFormulas;
    const history = sheetHistory();
    graph.lockRecal();
    const name = this.getUniqueSheetNameFrom(from.getName(), true);
    const to = this.createWorksheet(insertBefore, name, undefined, from.getId());
    history.TurnOff();
    try {
      this.fillCopy(from, to);
    } finally {
      history.TurnOn();
      graph.unlockRecal(true);
    }
    return to;
  },

  fillCopy(from: Worksheet, to: Worksheet): void {
    const graph = this.dependencyFormulas;
    const common = namesOfCells(graph.defNames, from);
    const sheet = new RenamedSheet(from.getName(), to.getName(), true, new Set(common.keys()));
    // Formulas fill their neighbours anew.
    graph.foldSpills(from);
    Object.assign(to, { isChart: from.isChart, olderKind: from.olderKind });
    copyCells(from, to);
    for (const table of from.TableParts) to.TableParts.push(copyTable(table, this));
    const tables = new Map(
      from.TableParts.map(({ DisplayName }, place) => [
        (DisplayName ?? '').toLowerCase(),
        to.TableParts[place]!.DisplayName!,
      ]),
    );
    copyFormulas(from, to, { sheet, tables });
    followTables(to, { formula: (text) => renameTables(sheet.formula(text), tables) });
    for (const { bbox } of from.mergeManager.getAll()) to.mergeManager.add(bbox.clone());
    for (const { bbox, data } of from.hyperlinkManager.getAll()) {
      const link = data.withPlace((place) => sheet.formula(place));
      to.hyperlinkManager.add(bbox.clone(), link === data ? data.clone() : link);
    }
    to.AutoFilter = from.AutoFilter && Object.assign(from.AutoFilter.clone(), { uid: null });
    to.sheetViews = from.sheetViews.map((view) => Object.assign(view.clone(), { tabSelected: null }));
    to.selectionRange = from.selectionRange.clone(to);
    // The name in programs of the workbook is that of one sheet.
    to.sheetPr = from.sheetPr && Object.assign(from.sheetPr.clone(), { CodeName: null });
    to.sheetProtection = from.sheetProtection;
    to.cellMetadata = from.cellMetadata && new Map(from.cellMetadata);
    const kept = keptOf(from);
    const id = to.getId();
    if (kept.length) to.kept = withOwnSignatures(copyKept(kept, from, sheet, id), this.aWorksheets.map(keptOf), id);
    to.hiddenManager.initPostOpen();
    const own = graph.defNames.filter(({ LocalSheetId }) => LocalSheetId === from.getId());
    const names = new Set([...graph.namesOf(from), ...common.keys()]);
    for (const { Name, Ref, Hidden, Comment } of [...own, ...common.values()]) {
      // Other programs want to know whose names these are made of.
      const text = withSheetOfNames(sheet.formula(Ref), names, to.getName());
      graph.addDefNameOpen(Name, text, to.getIndex(), Hidden, 0, Comment);
    }
  },
});
