import { methodsOf } from '../../common/base/methods.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { RenamedSheet } from '../belongings/cellChange.ts';
import { withOwnSignatures } from '../belongings/copiedIds.ts';
import { followTables } from '../belongings/followers.ts';
import { copyKept } from '../belongings/keptPlaces.ts';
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
 * The names that a copy has for itself: those of the sheet, and those of the workbook that stand for cells of the sheet. Else
 * the formulas of February would go on with the cells of January. The hidden ones belong to what made them.
 */
function copiedNames(names: readonly DefinedName[], from: Worksheet, sheet: RenamedSheet): DefinedName[] {
  const own = names.filter(({ LocalSheetId }) => LocalSheetId === from.getId());
  const known = new Set(own.map(({ Name }) => Name.toLowerCase()));
  const common = names.filter(
    ({ Name, Ref, LocalSheetId, Hidden }) =>
      LocalSheetId === null && !Hidden && !known.has(Name.toLowerCase()) && sheet.formula(Ref) !== Ref,
  );
  return [...own, ...common];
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
    const sheet = new RenamedSheet(from.getName(), to.getName(), true);
    // Formulas fill their neighbours anew.
    this.dependencyFormulas.foldSpills(from);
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
    const graph = this.dependencyFormulas;
    for (const name of copiedNames(graph.defNames, from, sheet))
      graph.addDefNameOpen(name.Name, sheet.formula(name.Ref), to.getIndex(), name.Hidden, 0, name.Comment);
  },
});
