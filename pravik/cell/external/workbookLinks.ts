import { WorkbookLinksUpdate } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import {
  historyitem_Workbook_ChangeExternalReference,
  historyitem_Workbook_UpdateLinks,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { addressOf, type kwe_CExternalReference } from '../../common/base/ExternalReferenceBase.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { readableAddress } from '../../common/base/readableAddress.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { PortalData } from '../../common/charts/model/spaceRecords.ts';
import type { Range } from '../base/Range.ts';
import { followCells } from '../belongings/followers.ts';
import { followKept } from '../belongings/keptPlaces.ts';
import { namesUnknown } from '../calculation/namesUnknown.ts';
import { parseFormula } from '../calculation/parse.ts';
import { withSheetOfNames } from '../calculation/rewriteFormula.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { readingsOf } from '../dependencies/readingsOf.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellValueData, UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { ExternalReference, type OtherLink } from './ExternalReference.ts';
import {
  keepLinks,
  type LinkPath,
  type LinkText,
  linkedNamesIn,
  linkedSheetsIn,
  linksIn,
  mayHaveLinks,
  renumberLinks,
  splitAddress,
} from './linkTexts.ts';

export type WorkbookLink = ExternalReference | OtherLink;

interface LinksState {
  readonly links: readonly WorkbookLink[];
}

function putLinks(workbook: Workbook, links: readonly WorkbookLink[]): void {
  workbook.externalReferences = [...links];
  workbook.dependencyFormulas.onNamesChanged();
  workbook.handlers?.trigger('kwe_onUpdateExternalReferenceList');
}

/** Changes the list of links as one step of the history. */
function changeLinks(workbook: Workbook, links: readonly WorkbookLink[]): void {
  const data = new UndoRedoData_FromTo<LinksState>({ links: workbook.externalReferences }, { links });
  putLinks(workbook, links);
  sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_ChangeExternalReference, null, null, data);
}

g_oUndoRedoWorkbook.register(
  historyitem_Workbook_ChangeExternalReference,
  (workbook, { from, to }: UndoRedoData_FromTo<LinksState>, isUndo) => putLinks(workbook, (isUndo ? from : to).links),
);
g_oUndoRedoWorkbook.register(
  historyitem_Workbook_UpdateLinks,
  (workbook, { from, to }: UndoRedoData_FromTo<number | null>, isUndo) => {
    workbook.workbookPr.UpdateLinks = isUndo ? from : to;
    workbook.handlers?.trigger('changeUpdateLinks');
  },
);

const words =
  /"(?:[^"]|"")*"|'(?:[^']|'')*'|\[[^\]]*\]|([\p{L}_\\][\p{L}\p{M}\p{N}_.?\\]*)(?![\p{L}\p{M}\p{N}_.(![])/gu;

/** Tells the formulas that read one of some links, themselves or by names. */
function readersOf(workbook: Workbook, numbers: ReadonlySet<number>): (text: string, ws: Worksheet | null) => boolean {
  const { defNames } = workbook.dependencyFormulas;
  const known = new Map<(typeof defNames)[number], boolean>();
  const isReader = (text: string, sheet: string | null): boolean => {
    if (linksIn(text).some((number) => numbers.has(number))) return true;
    if (defNames.length === 0) return false;
    return Array.from(text.matchAll(words)).some(([, word]) => {
      const wanted = word?.toLowerCase();
      const found = wanted ? defNames.filter(({ Name }) => Name.toLowerCase() === wanted) : [];
      const name =
        found.find(({ LocalSheetId }) => LocalSheetId === sheet) ?? found.find((one) => one.LocalSheetId === null);
      if (!name) return false;
      if (!known.has(name)) {
        // A name may lead to itself.
        known.set(name, false);
        known.set(name, isReader(name.Ref, name.LocalSheetId));
      }
      return known.get(name)!;
    });
  };
  return (text, ws) => isReader(text, ws?.getId() ?? null);
}

/** Leaves the values of some formulas, and takes the formulas away. */
function keepValues(ws: Worksheet, isWanted: (text: string) => boolean): void {
  const ranges: Range[] = [];
  ws.forEachFormula((formula, cell) => {
    if (isWanted(cell.getFormula())) ranges.push(formula.getArrayFormulaRef() ?? cell.getRange());
  });
  for (const { r1, c1, r2, c2 } of ranges) {
    const cells = ws.getRange3(r1, c1, r2, c2);
    const values: CCellValue[] = [];
    cells._foreach((cell) => void values.push(new CCellValue(cell)));
    // What a formula has put beside its cell goes with it.
    ws.workbook.dependencyFormulas.foldSpills(ws, cells.bbox);
    let place = 0;
    cells._foreach((cell) => cell.setValueData(new UndoRedoData_CellValueData(null, values[place++]!)));
  }
}

/** What a workbook knows of the others that its formulas read. They name these by their places, counted from 1 on. */
export const workbookLinks = methodsOf<Workbook>()({
  getExternalLink(link: number | string): ExternalReference | null {
    const reference = this.externalReferences[Number(link) - 1];
    return reference instanceof ExternalReference ? reference : null;
  },

  /** The link at a place, counted from 0 on; or the path and the name of its workbook. */
  getExternalLinkByIndex(index: number, isSplit = false): WorkbookLink | LinkPath | null {
    const link = this.externalReferences[index] ?? null;
    return isSplit ? splitAddress(link?.Id) : link;
  },

  getExternalLinkIndexByName(id: string): number | null {
    const index = this.externalReferences.findIndex(({ Id }) => Id === id);
    return index < 0 ? null : index;
  },

  getExternalReferenceById(id: string): ExternalReference | null {
    return this.externalReferences.find(
      (one) => one instanceof ExternalReference && one.Id === id,
    ) as ExternalReference | null;
  },

  /** The number of the link with some source. */
  getExternalReferenceByReferenceData(data: PortalData | null): number | null {
    const index = this.externalReferences.findIndex((link) => link.isSameData(data));
    return index < 0 ? null : index + 1;
  },

  /** A sheet of another workbook with the cells that are known of it. Without a name it is the first one. */
  getExternalWorksheet(link: number | string, sheet: string): Worksheet | null {
    const reference = this.getExternalLink(link);
    return reference?.initWorksheet(sheet || (reference.SheetNames[0] ?? ''), this) ?? null;
  },

  /** The number of the link that a known sheet belongs to. */
  getExternalIndexByWorksheet(ws: Worksheet): number | null {
    const owner = ws.workbook.linkOwner;
    const index = owner ? this.externalReferences.indexOf(owner.reference) : -1;
    return index < 0 ? null : index + 1;
  },

  /** Adds links behind the others. */
  addExternalReferences(references: readonly WorkbookLink[]): void {
    if (references.length > 0) changeLinks(this, [...this.externalReferences, ...references]);
  },

  /** Puts another source in the place of one. */
  changeExternalReference(number: number, reference: ExternalReference): void {
    const old = this.externalReferences[number - 1];
    if (!old) return;
    this.changeImportRangeLinks(number, old, reference);
    changeLinks(this, this.externalReferences.with(number - 1, reference));
  },

  /** Formulas that read a link may also have its address as a text. That follows, where it is the whole of one. */
  changeImportRangeLinks(number: number, old: WorkbookLink, reference: WorkbookLink): void {
    const [from, to] = [old.Id, reference.Id].map((id) => `"${id?.replaceAll('"', '""')}"`) as [string, string];
    if (!old.Id || !reference.Id || from === to) return;
    const isMeant = (text: string): boolean => text.includes(from) && linksIn(text).includes(number);
    const { dependencyFormulas: graph, aWorksheets } = this;
    const changed: { ws: Worksheet; nRow: number; nCol: number }[] = [];
    for (const ws of aWorksheets)
      ws.forEachFormula((_formula, cell) => {
        if (isMeant(cell.getFormula())) changed.push({ ws, nRow: cell.nRow, nCol: cell.nCol });
      });
    if (changed.length === 0) return;
    graph.rewriteFormulas((text) => (isMeant(text) ? text.replaceAll(from, () => to) : text));
    // Their texts are other ones now, and so may be what they come to.
    for (const { ws, nRow, nCol } of changed) ws._getCell(nRow, nCol, (cell) => graph.addToBuildDependencyCell(cell));
    graph.calcTree();
  },

  /** Puts links that have learned new values in the place of the same ones before. */
  updateExternalReferences(updates: ReadonlyMap<WorkbookLink, ExternalReference>): void {
    changeLinks(
      this,
      this.externalReferences.map((link) => updates.get(link) ?? link),
    );
  },

  /**
   * Takes links out of the workbook. Cells that read them keep their values, all else that names them finds an error, and
   * the links behind them get other numbers.
   */
  removeExternalReferences(removed: readonly kwe_CExternalReference[]): void {
    const gone = new Set(removed.map(({ externalReference }) => externalReference as WorkbookLink));
    const left = this.externalReferences.filter((link) => !gone.has(link));
    if (left.length === this.externalReferences.length) return;
    const numberOf = (number: number): number | null => {
      const link = this.externalReferences[number - 1];
      // A number without a link stays one.
      return !link ? number : gone.has(link) ? null : left.indexOf(link) + 1;
    };
    const history = sheetHistory();
    const { dependencyFormulas } = this;
    history.Create_NewPoint();
    history.StartTransaction();
    dependencyFormulas.lockRecal();
    try {
      const numbers = new Set(this.externalReferences.flatMap((link, index) => (gone.has(link) ? index + 1 : [])));
      const isReader = readersOf(this, numbers);
      for (const ws of this.aWorksheets) keepValues(ws, (text) => isReader(text, ws));
      const formula = (text: string): string => renumberLinks(text, numberOf);
      dependencyFormulas.rewriteFormulas(formula);
      followCells(this, { formula });
      changeLinks(this, left);
    } finally {
      dependencyFormulas.unlockRecal();
      history.EndTransaction();
    }
    this.sortDependency();
  },

  /**
   * The number of the link that somebody means who types an address and a name, or a name alone. That of the workbook itself
   * is 0.
   */
  findLink({ path, name }: LinkText): number | null {
    const wanted = (path + name).toLowerCase();
    if (wanted === this.title?.toLowerCase()) return 0;
    const index = this.externalReferences.findIndex(({ Id }) => {
      const address = readableAddress(Id ?? '').toLowerCase();
      return path ? address === wanted : /[^/\\]*$/.exec(address)?.[0] === wanted;
    });
    return index < 0 ? null : index + 1;
  },

  /** A typed formula as it is stored: a workbook that it names first is added to the links. */
  takeLinks(text: string): string {
    const kept = keepLinks(text, (link) => {
      // A sheet can have such a name, too.
      if (!link.path && !link.sheet && this.getWorksheetByName(link.name)) return null;
      const known = this.findLink(link);
      if (known !== null) return known;
      const reference = new ExternalReference();
      const address = link.path + link.name;
      const path = link.path ? reference._checkAndCorrectPath(address) : address;
      reference.setId(addressOf(path));
      this.addExternalReferences([reference]);
      return this.externalReferences.length;
    });
    for (const { number, sheet } of linkedSheetsIn(kept)) {
      const reference = this.getExternalLink(number);
      if (sheet && !sheet.includes(':') && reference?.getSheetByName(sheet) === null)
        reference.addSheetName(sheet, true);
    }
    return kept;
  },

  /**
   * A copied formula as a sheet has it. Null where it names what neither is here nor comes along: its value is left. A name of
   * its own sheet stays that one, unless the other sheet has one for itself, too.
   */
  takeFormulaOf(copied: Worksheet, target: Worksheet, text: string, coming?: readonly TablePart[]): string | null {
    const source = copied.workbook;
    const taken = this.takeLinksOf(source, text);
    const isOfOther = source.isFromElsewhere && source.information.Core.title !== this.title;
    if (taken === null || namesUnknown(taken, this, coming, isOfOther)) return null;
    const sheet = isOfOther ? null : this.getWorksheetByName(copied.getName());
    if (!sheet || sheet === target) return taken;
    const own = this.dependencyFormulas.namesOf(sheet);
    for (const name of this.dependencyFormulas.namesOf(target)) own.delete(name);
    return own.size > 0 ? withSheetOfNames(taken, own, sheet.getName()) : taken;
  },

  /** The same for a formula of another workbook. Null where it names what is no workbook. */
  takeLinksOf(source: Workbook, text: string): string | null {
    const numbers = linksIn(text).filter((number) => number > 0);
    const own = new Map<number, number>();
    for (const number of numbers) {
      const link = source.getExternalLink(number);
      if (!link) return null;
      let index = this.externalReferences.findIndex(
        (one) => one instanceof ExternalReference && (one === link || (one.Id === link.Id && one.Id !== null)),
      );
      if (index < 0) {
        this.addExternalReferences([link.clone(true)]);
        index = this.externalReferences.length - 1;
      }
      own.set(number, index + 1);
    }
    return renumberLinks(text, (number) => own.get(number) ?? number);
  },

  /**
   * The cells of other workbooks that formulas read, by link and name of the sheet; with `isAll` also those that charts,
   * rules and the like read.
   */
  linkedRanges(isAll = false): Map<ExternalReference, Map<string, Range[]>> {
    const found = new Map<ExternalReference, Map<string, Range[]>>();
    if (!this.externalReferences.some((link) => link instanceof ExternalReference)) return found;
    const nameOf = (name: string): string | undefined =>
      this.dependencyFormulas.defNames.find(({ Name }) => Name.toLowerCase() === name.toLowerCase())?.Ref;
    const take = ({ ws, range }: Reading): void => {
      const reference = ws.workbook.linkOwner?.reference;
      if (!reference) return;
      let sheets = found.get(reference);
      if (!sheets) found.set(reference, (sheets = new Map()));
      const ranges = sheets.get(ws.getName());
      if (ranges) ranges.push(range);
      else sheets.set(ws.getName(), [range]);
    };
    const read = (text: string, ws: Worksheet, row: number, col: number): void => {
      if (linksIn(text).length === 0) return;
      const node = parseFormula(text);
      if (node) readingsOf(node, ws, row, col, nameOf).readings.forEach(take);
    };
    for (const ws of this.aWorksheets)
      ws.forEachFormula((formula, cell) => {
        if (mayHaveLinks(formula.getFormula())) read(cell.getFormula(), ws, cell.nRow, cell.nCol);
      });
    if (isAll)
      for (const ws of this.aWorksheets) {
        const formula = (text: string): string => {
          read(text, ws, 0, 0);
          return text;
        };
        followKept(keptOf(ws), ws, { formula });
      }
    const [first] = this.aWorksheets;
    for (const { Ref } of this.dependencyFormulas.defNames) if (first) read(Ref, first, 0, 0);
    return found;
  },

  /** Names of other workbooks that formulas use: their links learn what these stand for with the next update. */
  noteLinkedNames(): void {
    const note = (text: string): void => {
      for (const { number, sheet, name } of linkedNamesIn(text)) this.getExternalLink(number)?.addName(name, sheet);
    };
    for (const ws of this.aWorksheets) ws.forEachFormula((_formula, cell) => note(cell.getFormula()));
    for (const { Ref } of this.dependencyFormulas.defNames) note(Ref);
  },

  /** What the formulas of a file read of other workbooks is known, even where the file says nothing of it. */
  noteLinkedCells(): void {
    for (const [reference, sheets] of this.linkedRanges())
      for (const [name, ranges] of sheets) for (const range of ranges) reference.noteAsked(name, range);
  },

  /** Whether links are to be brought up to date when somebody opens the workbook. */
  getUpdateLinks(): boolean {
    return this.workbookPr.UpdateLinks === WorkbookLinksUpdate.always;
  },

  setUpdateLinks(isAlways: boolean, addToHistory = false): void {
    if (isAlways === this.getUpdateLinks()) return;
    const old = this.workbookPr.UpdateLinks;
    const value = isAlways ? WorkbookLinksUpdate.always : WorkbookLinksUpdate.userSet;
    this.workbookPr.UpdateLinks = value;
    if (addToHistory) {
      sheetHistory().Create_NewPoint();
      const data = new UndoRedoData_FromTo(old, value);
      sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_UpdateLinks, null, null, data);
    }
    this.handlers?.trigger('changeUpdateLinks');
  },
});
