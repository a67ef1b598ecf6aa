/*
 * Gives tests a person to act as: a workbook with its history and its coediting engine, driven by
 * commands instead of a screen. `makeBinary` and `withTextsOnce` write the bytes from which all
 * members start, and the constructor reads them. Commands then run through `edit` as one history
 * step each, which is taken back if pivot tables or another's lock refuse it. Outgoing messages
 * wait in `sent`, notices to the person gather in `told`, and `text`, `binary` and `fingerprint`
 * give the state to compare. Calculation, ids and the current history are shared by the whole
 * module, so they are set up before each workbook is made.
 */
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { resetIds, setHistory } from '#pravik/common/base/globals.ts';
import { finish } from '#pravik/common/base/steps.ts';
import type { CNvPr } from '#pravik/common/format/shape/nonVisual.ts';
import type { EditorMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import { workbookChanges } from '../workbookChanges.ts';
import { rareEditCount, rareEdits } from './sheetEdits.ts';
import '#pravik/common/index.ts';
import '#pravik/cell/index.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { BinaryFileReader } from '#pravik/cell/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { fingerprintOfWorkbook } from '#pravik/cell/binary/workbookFingerprint.ts';
import { startCalculation } from '#pravik/cell/calculation/Calculation.ts';
import { CSheetEditing } from '#pravik/cell/coediting/CSheetEditing.ts';
import { addComment, commentsOf } from '#pravik/cell/comments/CellComment.ts';
import { setDrawings } from '#pravik/cell/drawings/sheetDrawings.ts';
import { SpreadsheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import { editDefinesNames, getDefinedNamesWB, removeDefName } from '#pravik/cell/names/definedNames.ts';
import { kwe_CDefName } from '#pravik/cell/names/kwe_CDefName.ts';
import type { CT_pivotTableDefinition } from '#pravik/cell/pivots/CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '#pravik/cell/pivots/cache/CT_PivotCacheDefinition.ts';
import { applyAll } from '#pravik/cell/pivots/changePivots.ts';
import { followPivots } from '#pravik/cell/pivots/following/followPivots.ts';
import { arrange, changePivot } from '#pravik/cell/pivots/layout/arrangePivot.ts';
import { pivotsOf } from '#pravik/cell/pivots/pivotsOf.ts';
import { refreshPivots } from '#pravik/cell/pivots/refreshPivots.ts';
import { addRule } from '#pravik/cell/rules/editRules.ts';
import { ruleOfRequest } from '#pravik/cell/rules/ruleRequest.ts';
import { Hyperlink } from '#pravik/cell/sheet/links/Hyperlink.ts';
import { SelectionRange } from '#pravik/cell/sheet/ranges/SelectionRange.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { CellXfs } from '#pravik/cell/styles/CellXfs.ts';
import { RgbColor } from '#pravik/cell/styles/colors.ts';
import { Fill } from '#pravik/cell/styles/Fill.ts';
import { g_StyleCache } from '#pravik/cell/styles/StyleCache.ts';
import { AutoFilter } from '#pravik/cell/tables/AutoFilter.ts';
import { ColorFilter, Filters } from '#pravik/cell/tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from '#pravik/cell/tables/filterRows.ts';
import { growTable } from '#pravik/cell/tables/growTable.ts';
import { addTable, changeTable } from '#pravik/cell/tables/tableCommands.ts';
import { dumpSheet } from '#pravik/cell/testing/workbooks.ts';
import { CDataValidation, setValidation } from '#pravik/cell/validation/DataValidation.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { g_oIdCounter } from '#pravik/common/base/globals.ts';

// One of several people who have a workbook open. Each needs an engine of their own: import this anew for each.

/** The binary of a workbook with some cells, for all to begin with. */
export function makeBinary(
  cells: Readonly<Record<string, string>>,
  names: readonly string[],
  fill: (ws: Worksheet) => void = () => undefined,
): Uint8Array {
  // Calculation and ids begin anew before the workbook exists, so what an earlier workbook left
  // behind does not get into the bytes.
  startCalculation();
  resetIds();
  setHistory(new SpreadsheetHistory());
  const workbook = new Workbook();
  for (const name of names) workbook.createWorksheet(null, name);
  // All texts go to the first sheet, and further names give empty sheets. `fill` comes last and
  // can therefore build on the cells.
  for (const [place, text] of Object.entries(cells)) workbook.aWorksheets[0]!.getRange2(place)!.setValue(text);
  fill(workbook.aWorksheets[0]!);
  return new BinaryFileWriter(workbook).Write().slice();
}
/** The same workbook with each text once: files may have it several times, and cells that come anew name the last. */
export function withTextsOnce(binary: Uint8Array): Uint8Array {
  startCalculation();
  resetIds();
  setHistory(new SpreadsheetHistory());
  const workbook = new Workbook();
  // The empty text is added before the file is read, so it is already known when the file's own
  // texts come.
  workbook.sharedStrings.addText('');
  new BinaryFileReader().Read(binary, workbook);
  return new BinaryFileWriter(workbook).Write().slice();
}

/** Inserts or removes cells, where nothing is in the way of that. */
export function shiftCells(ws: Worksheet, bbox: Range, isHorizontal: boolean, isInsert: boolean): void {
  // `getRange3` takes the row before the column, while `Range` takes the column first. Swapping
  // them raises no error, as all are plain numbers.
  const cells = ws.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2);
  // An answer other than zero means that something is in the way. The call then does nothing, and
  // the edit around it leaves an empty step.
  if (ws.checkShift(bbox, isHorizontal, isInsert)) return;
  if (isInsert) isHorizontal ? cells.addCellsShiftRight() : cells.addCellsShiftBottom();
  else isHorizontal ? cells.deleteCellsShiftLeft() : cells.deleteCellsShiftUp();
}

/** Moves or copies cells to a place, where nothing is in the way of that. */
export function moveCells(ws: Worksheet, from: Range, target: Worksheet, row: number, col: number, isCopy: boolean) {
  // The target has the size of the source: A3:B4 is two by two, so row 3 and column 3 give D4:E5.
  const to = new Range(col, row, col + from.getWidth() - 1, row + from.getHeight() - 1);
  // The target is checked for moves and copies alike. The source matters for a move only, since a
  // copy leaves it as it is.
  const isRefused = target.checkBlock(ws, from, to, isCopy) || target.checkContents([to]);
  if (isRefused || (!isCopy && ws.checkContents([from]))) return;
  // The preparation can still say no with -2, and then nothing has been moved.
  if (ws._prepareMoveRange(from, to, target) !== -2) ws._moveRange(from, to, isCopy, target);
}

export class SheetMember {
  readonly workbook: Workbook;
  readonly history: SpreadsheetHistory;
  readonly shared: CSheetEditing;
  /**
   * Whoever passes messages on takes them out of here; nothing leaves by itself.
   */
  readonly sent: EditorMessage[] = [];
  /** Who has been faster, as the person hears it. */
  readonly told: string[] = [];
  /** Puts back what had to give way last. */
  useOwn: (() => void) | null = null;
  /** What leads to cells or drawings goes where others have put these. */
  follow: () => void = () => undefined;

  constructor(
    readonly name: string,
    binary: Uint8Array,
  ) {
    startCalculation();
    resetIds();
    this.workbook = new Workbook();
    // The history is set as the current one before the file is read, so that reading does not use
    // the history of an earlier workbook.
    this.history = new SpreadsheetHistory(this.workbook);
    setHistory(this.history);
    g_oIdCounter.within('', () => new BinaryFileReader().Read(binary, this.workbook));
    // What the engine asks of a screen is answered at once: changes can always be taken, they run
    // immediately, and no half-typed text is ever in the way. Notices go to `told`, each kind in
    // its own wording.
    const view = {
      canTakeChanges: () => true,
      takeChanges: (run: () => unknown) => void run(),
      // The field is read at the time of the call, so a test can put in its own function after the
      // member is made.
      followOthers: () => this.follow(),
      // An overruled step adds the bare name, such as 'a', whereas the other notices have words
      // before it. `useOwn` belongs to the latest notice and may become null again.
      tellOverruled: (member: string, useOwn: (() => void) | null) => {
        this.told.push(member);
        this.useOwn = useOwn;
      },
      tellRemoved: (member: string) => void this.told.push(`removed by ${member}`),
      tellNothingLeft: (member: string | null) => void this.told.push(`nothing left by ${member}`),
      tellLocked: (member: string | null) => void this.told.push(`locked ${member}`),
      tellForbidden: () => void this.told.push('forbidden'),
      showLocks: () => undefined,
      write: () => undefined,
      getTypedText: () => '',
      dropTypedText: () => {},
    };
    this.shared = new CSheetEditing(this.history, this.workbook, view, (message) => this.sent.push(message));
    // The three are listed even when a test has only two of them, and all begin with the right to
    // edit. Tests change rights later through a message with a new list.
    const participants = ['a', 'b', 'c'].map((member) => ({
      member,
      user: { id: member, name: member },
      rights: 'edit' as const,
    }));
    // Everyone starts at index 0, so the first saved step of a session gets index 1.
    this.shared.receive({ type: 'session', member: name, participants, index: 0, hasChat: false, hasVersions: false });
  }

  /** As people do it, with all that follows: a test itself has no history. */
  changeTable(at: number, wanted: Parameters<typeof changeTable>[2]): void {
    this.edit((ws) => changeTable(ws, ws.TableParts[at]!, wanted));
  }
  growTable(at: number, rows: number): void {
    this.edit((ws) => {
      const table = ws.TableParts[at]!;
      const { c1, r1, c2, r2 } = table.Ref!;
      // Only the last row moves: a table that ends in row 8 and grows by 2 ends in row 10, with
      // its header and columns where they were.
      growTable(ws, { table, range: new Range(c1, r1, c2, r2 + rows) });
    });
  }

  /**
   * Runs an action as one step and takes the step back if it may not stand. The sheet number wraps
   * around, so 1 means the first sheet once there is only one left.
   */
  edit(action: (ws: Worksheet) => unknown, sheet = 0): void {
    const { workbook, history } = this;
    const ws = workbook.aWorksheets[sheet % workbook.aWorksheets.length]!;
    history.Create_NewPoint();
    history.StartTransaction();
    // This is set up before the action and asked after it, with the items the step has recorded,
    // so it can see the pivot tables as they were before.
    const follow = followPivots(workbook);
    let isRefused = false;
    try {
      action(ws);
      // Headers of all sheets are followed, as an action may change other sheets than the one it
      // was given. It has to be inside the transaction to belong to the same step.
      for (const one of workbook.aWorksheets) one.followHeaders();
      isRefused = !history.Is_LastPointEmpty() && follow(history.LastItems) !== 0;
    } finally {
      // The transaction is closed even if the action throws. The error then goes on to the test,
      // and the checks below are not reached.
      history.EndTransaction();
    }
    // The step stays if pivot tables allow it and it is either empty or not refused by the
    // coediting engine. An empty step is asked of neither.
    if (!isRefused && !(!history.Is_LastPointEmpty() && this.shared.isStepRefused())) return;
    history.CancelStep();
    // Without this, a later redo could bring back the step that was just refused.
    history.ClearRedo();
  }

  /** One of many things that people do. Answers which. */
  doAny(random: (count: number) => number, sheet = random(2)): string {
    // One in three is a rare edit. The rest are the commands below or an undo or redo.
    if (random(3) === 0) {
      const [name, change] = Object.entries(rareEdits(random))[random(rareEditCount)]!;
      this.edit(change, sheet);
      return `${name} on ${sheet}`;
    }
    const [row, col] = [random(10), random(5)];
    // The size is drawn on each call, so calling it twice in one command can give two different
    // blocks. A command that needs the block again keeps its `bbox`.
    const block = (ws: Worksheet) => ws.getRange3(row, col, row + random(3), col + random(2));
    const commands: Record<string, (ws: Worksheet) => void> = {
      value: (ws) => ws.getCell3(row, col).setValue(String(random(50))),
      // The cut is at most three letters, which leaves 'word', 'ord', 'rd' or 'd' and never an
      // empty text.
      text: (ws) => ws.getCell3(row, col).setValue('word'.slice(random(4))),
      // Draws of 2 and 1 give =A3 plus the sum of A2:B4 on the last sheet. The cell may lie in its
      // own references, so circular formulas do occur.
      formula: (ws) =>
        ws
          .getCell3(row, col)
          .setValue(`=A${1 + random(9)}+SUM('${ws.workbook.aWorksheets.at(-1)!.getName()}'!A2:B${3 + random(6)})`),
      other: (ws) =>
        ws.getCell3(row, col).setValue(`='${ws.workbook.aWorksheets[0]!.getName()}'!B${1 + random(9)}&"."`),
      bold: (ws) => block(ws).setBold(random(2) === 0),
      italic: (ws) => block(ws).setItalic(random(2) === 0),
      color: (ws) => block(ws).setFontcolor(new RgbColor(random(2) ? 0xff0000 : 0x00ff00)),
      clear: (ws) => block(ws).cleanAll(),
      width: (ws) => ws.setColWidth(5 + random(20), col, col),
      height: (ws) => ws.setRowHeight(12 + random(20), row, row),
      hide: (ws) => ws.setRowHidden(random(2) === 0, row, row),
      boldCol: (ws) => ws.getRange3(0, col, 1_048_575, col).setBold(true),
      // Whole rows run to column index 16,383 and whole columns to row index 1,048,575, the last
      // ones of a sheet counted from 0.
      insertRows: (ws) => shiftCells(ws, new Range(0, row, 16_383, row + random(2)), false, true),
      removeRows: (ws) => shiftCells(ws, new Range(0, row, 16_383, row + random(2)), false, false),
      insertCols: (ws) => shiftCells(ws, new Range(col, 0, col, 1_048_575), true, true),
      removeCols: (ws) => shiftCells(ws, new Range(col, 0, col, 1_048_575), true, false),
      insertCells: (ws) => shiftCells(ws, block(ws).bbox, false, true),
      // Cells are removed towards the left but inserted downwards, so this does not simply reverse
      // the command before it.
      removeCells: (ws) => shiftCells(ws, block(ws).bbox, true, false),
      sort: (ws) =>
        void ws._doSort(
          ws.getRange3(0, 0, 7, 2),
          random(2) ? c_oKweSortOptions.Ascending : c_oKweSortOptions.Descending,
          random(3),
        ),
      merge: (ws) => void block(ws).merge(),
      date: (ws) => ws.getCell3(row, col).setValue('3/4/2024'),
      style: (ws) => block(ws).setCellStyle(['Good', 'Bad', 'Heading 1'][random(3)]!),
      link: (ws) => ws.getCell3(row, col).setValue('https://example.com/a'),
      place: (ws) =>
        ws.getCell3(row, col).setHyperlink(Object.assign(new Hyperlink(), { Location: `'${ws.getName()}'!B4` }), true),
      // The result fills three cells downwards. Six columns further right it begins in columns 6
      // to 10, beside the blocks, which end at column 5.
      spill: (ws) => ws.getCell3(row, col + 6).setValue('=A1:A3*2'),
      move: (ws) => {
        const { aWorksheets } = ws.workbook;
        const target = aWorksheets[random(aWorksheets.length)]!;
        const [from, isCopy] = [block(ws).bbox, random(2) === 0];
        // These hide the outer row and column: the block comes from the outer place, and this is
        // where it goes, up to row 13 and column 6.
        const [col, row] = [random(7), random(14)];
        moveCells(ws, from, target, row, col, isCopy);
      },
      paste: (ws) => {
        const { bbox } = block(ws);
        // Merged cells or contents that may not change end the command before a draft is begun.
        if (ws.mergeManager.getAny(bbox) || ws.checkContents([bbox])) return;
        const draft = ws.beginDraft(bbox);
        draft.getCell3(bbox.r1, bbox.c1).setValue('=A1&"pasted"');
        // In a block of one cell both corners are the same, and that cell gets the value and the
        // bold font.
        draft.getCell3(bbox.r2, bbox.c2).setBold(true);
        ws.takeDraft(draft, bbox, true);
      },
      comment: (ws) => addComment(ws, row, col, 'Ann', `Why ${random(9)}?`),
      list: (ws) =>
        setValidation(ws, [block(ws).bbox], Object.assign(new CDataValidation(), { type: 4, formula1: '$B$1:$B$4' })),
      rule: (ws) =>
        addRule(
          ws,
          [block(ws).bbox],
          ruleOfRequest(ws.workbook, { kind: 'formula', formula: '=B2>1', fill: random(3), font: null }, 'A2'),
        ),
      breaks: (ws) => ws.changeRowColBreaks(row + 1, null, null, random(2) === 0),
      table: (ws) => {
        // Rows 12 to 16 lie below the random blocks, which reach row 11 at most. A table is added
        // only while the sheet has neither a table nor a filter.
        const area = new Range(0, 12, 2, 16);
        if (!ws.TableParts.length && !ws.AutoFilter && !ws.mergeManager.getAny(area))
          addTable(ws, area, true, 'TableStyleMedium2');
      },
      filter: (ws) => {
        if (!ws.TableParts.length && !ws.AutoFilter)
          setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 8) }));
        // The filter may belong to a table added earlier or to the list set just above. If there
        // is none, nothing is filtered; with one, a third of the draws take the column's filter
        // off again.
        const [placed] = filtersOf(ws);
        const filter = new Filters();
        filter.Values.add(String(random(9)));
        if (placed) filterColumn(ws, placed, random(placed.header.getWidth()), random(3) ? filter : null);
      },
      // The rest pattern makes `ws` a plain object with the sheet's own fields but none of its
      // class's methods. That is why the name is read from `sName` and not through `getName()`.
      name: ({ workbook, ...ws }) => {
        const Ref = `'${ws.sName}'!$B$${row + 1}:$C$9`;
        const name = new kwe_CDefName(`Name${random(3)}`, Ref, null);
        const known = getDefinedNamesWB(workbook, 0).find((one) => one.Name === name.Name);
        // The draw is made only for a name that exists: one in three is removed and the others get
        // the new range. An unknown name is added.
        if (known && random(3) === 0) removeDefName(workbook, known);
        else editDefinesNames(workbook, known ?? null, name);
      },
      useName: (ws) => ws.getCell3(row, col).setValue(`=SUM(Name${random(3)})`),
      addSheet: ({ workbook }) => void (workbook.aWorksheets.length < 5 && workbook.createWorksheet(random(3))),
      copySheet: ({ workbook }) => void (workbook.aWorksheets.length < 5 && workbook.copyWorksheet(random(2), 1)),
      // A sheet goes only while there are at least three, so two always remain and the drawn index
      // 0 to 2 exists. The two commands that add sheets stop at five.
      removeSheet: ({ workbook }) => void (workbook.aWorksheets.length > 2 && workbook.removeWorksheet(random(3))),
      moveSheet: ({ workbook }) => workbook.replaceWorksheet(0, workbook.aWorksheets.length - 1),
      group: (ws) => ws.setGroupRow(random(2) === 0, row, row + 1),
      freeze: (ws) => ws.freezePanes(random(3), random(2)),
      rename: (ws) => {
        const wanted = `Name ${random(5)}`;
        // A name in use is left alone, even if this very sheet has it, and the step is then empty.
        if (!ws.workbook.getWorksheetByName(wanted)) ws.setName(wanted);
      },
    };
    const names = Object.keys(commands);
    // There are five more places than commands: the first three mean undo, the last two redo.
    // Adding a command changes what each draw picks, and so every run from a given start.
    const at = random(names.length + 5);
    const name = names[at];
    if (name === undefined) {
      // Undo and redo act on the history itself and must not go through `edit`, which would open a
      // new step first.
      if (at - names.length < 3) this.history.Undo();
      else this.history.Redo();
      return at - names.length < 3 ? 'undo' : 'redo';
    }
    this.edit(commands[name]!, sheet);
    return `${name} ${row} ${col}`;
  }

  /** Arranges a pivot table of the first sheet, or renews the data of all. That can be done once more. */
  changePivots(at: number | null = null): void {
    const rows = [0];
    const values = [{ field: 1, name: 'Sum', way: 'sum', shownAs: 'normal' }] as const;
    const again = (): boolean => {
      this.edit((ws) => {
        const change = (table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): void =>
          arrange(table, cache, { rows, values });
        const pivots = pivotsOf(ws);
        // Without a number the data of the found pivot tables is renewed; with one, that table
        // gets field 0 as rows and the sum of field 1 as values.
        const found = at === null ? refreshPivots(ws.workbook, pivots) : changePivot(ws, pivots[at]!, { change });
        applyAll(ws.workbook, found.changes, found.caches);
      });
      // The function hangs itself on the newest step, so it has to come after `edit`, which makes
      // that step. Repeating goes through here again, so the repeated step can be repeated too.
      this.history.Points[this.history.Index]!.again = again;
      return true;
    };
    again();
  }

  /** Shows the rows that have a text in a column. */
  filter(col: number, text: string): void {
    this.edit((ws) => {
      // The first filter of the sheet is used, and there has to be one.
      const [placed] = filtersOf(ws);
      filterColumn(ws, placed!, col, Object.assign(new Filters(), { Values: new Set([text]) }));
    });
  }

  /** Shows the rows of a list, or of a table, whose cells in a column have a color. */
  filterByColor(at: number, col: number, color: number): void {
    const dxf = new CellXfs();
    dxf.fill = new Fill();
    dxf.fill.fromColor(new RgbColor(color));
    // The format gets its place in the workbook before the step begins, as the filter refers to
    // the color by that number only.
    const DxfId = this.workbook.placeOfDxf(g_StyleCache.addXf(dxf));
    this.edit((ws) => filterColumn(ws, filtersOf(ws)[at]!, col, Object.assign(new ColorFilter(), { DxfId })));
  }

  comment(row: number, col: number, text: string): void {
    this.edit((ws) => addComment(ws, row, col, 'Ann', text));
  }
  link(place: string, address: string): void {
    this.edit((ws) => ws.getRange2(place)!.setHyperlink(Object.assign(new Hyperlink(), { Hyperlink: address })));
  }
  /**
   * Tests reach these functions through the member, so they run those of the member's own modules
   * and not ones imported separately.
   */
  readonly others = workbookChanges;
  readonly rareEdits = rareEdits;
  /** Gives the lowest drawings of the first sheet another description, in one step. */
  describeDrawings(count: number, text: string): void {
    this.changeDrawings(0, count, (names) => names.setDescr(text));
  }
  nameDrawing(place: number, name: string): void {
    this.changeDrawings(place, place + 1, (names) => names.setName(name));
  }
  private changeDrawings(start: number, end: number, change: (names: CNvPr) => void): void {
    this.edit((ws) => {
      // If there are fewer drawings than asked for, those that exist are changed. `end` itself is
      // not included.
      const changed = ws.Drawings.slice(start, end);
      for (const { graphicObject } of changed) change(graphicObject!.getCNvProps()!);
      // The list stays the same, and the map tells which of its drawings have changed. The names
      // are altered directly above, so this call is what makes the change known to the sheet.
      setDrawings(ws, ws.Drawings, new Map(changed.map((drawing) => [drawing, true])));
    });
  }

  /**
   * Row and column count from 0 and only the first sheet is read: '2 1 Why?' is a comment in B3.
   */
  get comments(): string[] {
    return commentsOf(this.workbook.aWorksheets[0]!).map(({ row, col, thread }) => `${row} ${col} ${thread?.text}`);
  }

  /** Works out all formulas anew: those that go round in circles have what they had. */
  private calculate(): void {
    const { history, workbook } = this;
    const { dependencyFormulas: graph } = workbook;
    graph.lockRecal();
    // History is off while old results are cleared, so this leaves no trace in the person's steps.
    // It is on again before the lock is released.
    history.TurnOff();
    graph.foldSpills(null);
    // Circular formulas depend on the value they had before. Starting all from null gives two
    // members the same results, even if they got to the same sheets by different ways.
    for (const ws of workbook.aWorksheets) ws.forEachFormula((_formula, cell) => cell.setValueNumberInternal(null));
    history.TurnOn();
    graph.unlockRecal(true);
  }

  get text(): string {
    this.calculate();
    const { aWorksheets, dependencyFormulas } = this.workbook;
    const names = dependencyFormulas.defNames.map(({ Name, Ref }) => `${Name} ${Ref}`);
    // The lines of each sheet are sorted, so the order in which cells came about makes no
    // difference. Defined names keep their order.
    return [...names, ...aWorksheets.flatMap((ws) => [`# ${ws.getName()}`, ...dumpSheet(ws).sort()])].join('\n');
  }
  /** What a file would have, but for where somebody is. */
  get binary(): string {
    const { workbook } = this;
    this.calculate();
    // Reading this property changes the member: the first sheet becomes active and the selections
    // are replaced by new ones. Without that, two equal workbooks would differ by where each
    // person is.
    workbook.setActive(0);
    for (const ws of workbook.aWorksheets) {
      ws.selectionRange = new SelectionRange(ws);
      ws.getSheetView().tabSelected = null;
    }
    return new BinaryFileWriter(workbook).Write().toString();
  }
  get fingerprint(): string {
    // Formulas are not worked out anew here, unlike for `text` and `binary`, so the workbook is
    // taken as it stands.
    return finish(fingerprintOfWorkbook(this.workbook));
  }
}
