/*
 * Draws random steps as plain data and carries them out on one spreadsheet editor. A step is
 * chosen without looking at the workbook; its numbers are fitted to what is there when take runs
 * it, mostly by remainders. take selects the cells, then looks the command up in a table and hands
 * it the editor, the shown sheet and the clipboard. That clipboard is a map which the caller keeps
 * between steps, so a paste can use what an earlier step copied. openWorkbook has to be awaited
 * before take, and it reuses the same editor for the next workbook.
 */
import { kwe_spreadsheet_api } from '#pravik/cell/api/kwe_spreadsheet_api.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '#pravik/cell/base/limits.ts';
import { Range } from '#pravik/cell/base/Range.ts';
import { kwe_CDefName } from '#pravik/cell/names/kwe_CDefName.ts';
import { allPivots } from '#pravik/cell/pivots/refreshPivots.ts';
import { type Permission, permissions } from '#pravik/cell/protection/CSheetProtection.ts';
import { protectSheet } from '#pravik/cell/protection/changeProtection.ts';
import type { RuleRequest } from '#pravik/cell/rules/ruleRequest.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { slicersOf } from '#pravik/cell/slicers/slicersOf.ts';
import type { FilterRequest } from '#pravik/cell/tables/filterRequest.ts';
import type { WorkbookView } from '#pravik/cell/view/WorkbookView.ts';
import { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import {
  c_oKweCustomAutoFilter,
  DynamicFilterType as Period,
} from '#pravik/common/base/codes/binary/spreadsheetFilters.ts';
import { EDataValidationType } from '#pravik/common/base/codes/binary/spreadsheetRules.ts';
import {
  c_oSpecialPasteProps,
  c_oKweClipboardDataFormat as formats,
  type SpecialPasteOption,
} from '#pravik/common/base/codes/clipboard.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { setImageLoader } from '#pravik/common/base/globals.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { CGlobalImageLoader } from '#pravik/common/images/CGlobalImageLoader.ts';
import { c_oKweChangeTextCaseType } from '#pravik/common/text/textCase.ts';
import { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import type { CopiedValue } from '#pravik/exchange/clipboard/types.ts';
import '#pravik/common/index.ts';
import '#pravik/cell/index.ts';
import '#pravik/cell/api/index.ts';
import { useFontPack } from '../fontPack.ts';
import { startPage } from './page.ts';

// What one person does in a workbook, by the commands of the keys, the buttons and the menus.

export type Random = (count: number) => number;

/**
 * The height and width in the selection count the cells beyond the first, because take adds them
 * to the row and column. So [2, 1, 3, 0] selects rows 2 to 5 of column 1, counted from 0.
 */
export interface Step {
  /**
   * Taken from the keys of the command table, so a new command there is a valid step at once.
   */
  readonly do: keyof typeof actions;
  /** The selected cells. */
  readonly at: readonly [row: number, col: number, height: number, width: number];
  /** Chooses among the ways of a command. */
  readonly way: number;
  /**
   * Used by the commands that type, paste text, replace or write comments; the others ignore it.
   */
  readonly text: string;
}

/** A person at a step. */
interface Person {
  readonly api: kwe_spreadsheet_api;
  /**
   * The sheet shown when the command starts. A command that goes to a pivot table may show another
   * sheet, and this still names the earlier one.
   */
  readonly sheet: Worksheet;
  readonly way: number;
  readonly text: string;
  /**
   * Values by the code of their clipboard format. It belongs to the caller and has to be the same
   * map for the steps of one run.
   */
  readonly clipboard: Map<number, CopiedValue>;
}

/**
 * Wraps the choice around the list, so a choice of 7 among three entries takes the one at 1. The
 * list must not be empty: a remainder by 0 is NaN, and the result would be undefined in spite of
 * its type.
 */
const oneOf = <T>(list: readonly T[], choice: number): T => list[choice % list.length]!;
/**
 * Even numbers mean yes. Commands with several choices shift the number first to use other bits: 6
 * gives yes, but 6 >> 1 is 3 and gives no.
 */
const isOn = (way: number): boolean => way % 2 === 0;

const letters = 'ABCDEFGH';

function anyFormula(random: Random): string {
  const any = <T>(...list: T[]): T => oneOf(list, random(1000));
  // Four of the six entries name no sheet, so about two thirds of these references stay on the
  // formula's own sheet.
  const sheet = (): string => any('', '', '', '', 'Sheet1!', 'Sheet2!');
  const letter = (): string => letters[random(6)]!;
  const cell = (): string => `${sheet()}${letter()}${1 + random(10)}`;
  const fixed = (): string => `${any('', '$')}${letter()}${any('', '$')}${1 + random(10)}`;
  // Up to two columns and four rows, starting no further than E9, so the furthest range is E9:F12
  // and the letters suffice.
  const range = (): string => {
    const [col, row] = [random(5), 1 + random(9)];
    return `${sheet()}${letters[col]}${row}:${letters[col + random(2)]}${row + random(4)}`;
  };
  // Four rows high whatever is drawn, so that functions which pair two of these, such as
  // SUMPRODUCT or FILTER, get ranges of equal size.
  const column = (): string => {
    const [name, row] = [letter(), 1 + random(6)];
    return `${name}${row}:${name}${row + 3}`;
  };
  // Functions rather than finished texts, so that random numbers are drawn just for the formula
  // that is chosen. VLOOKUP widens its column, from B3:B6 to B3:H6, because it asks for the second
  // column of the table.
  const formulas: (() => string)[] = [
    () => `${cell()}+${cell()}`,
    () => `${fixed()}*2`,
    () => `SUM(${range()})`,
    () => `SUM(${range()},${fixed()})`,
    () => `AVERAGE(${range()})`,
    () => `COUNTA(${range()})`,
    () => `IF(${cell()}>3,${fixed()},"no")`,
    () => `VLOOKUP(${cell()},${column().replace(/:\w/, ':H')},2,FALSE)`,
    () => `SUMIF(${column()},">2",${column()})`,
    () => `SUMPRODUCT(${column()},${column()})`,
    () => `${cell()}&"-"&${cell()}`,
    () => `IFERROR(${cell()}/${cell()},0)`,
    () => `SUBTOTAL(9,${column()})`,
    () => `SUBTOTAL(109,${column()})`,
    () => `AGGREGATE(9,${random(8)},${column()})`,
    () => `INDEX(${range()},1,1)`,
    () => `MATCH(${cell()},${column()},0)`,
    () => `SUM(${letter()}:${letter()})`,
    () => `SORT(${column()})`,
    () => `UNIQUE(${column()})`,
    () => `FILTER(${column()},${column()}>2,"-")`,
    () => `${column()}*2`,
    () => `SUM(${letter()}${1 + random(9)}#)`,
    () => `ROW()+COLUMN(${cell()})`,
    () => `OFFSET(${cell()},1,1)`,
    () => `INDIRECT("${letter()}"&${1 + random(9)})`,
    () => `MAX(${range()})-MIN(${range()})`,
    () => `SUM(Name${random(2)})`,
    () => `SUM(Table1[b])`,
    () => `Table1[[#This Row],[a]]+1`,
    () => `COUNTIF(${range()},${cell()})`,
  ];
  return `=${any(...formulas)()}`;
}

/**
 * Fruit names come back in the rules, the validation list and the replacing command, so those find
 * cells to work on. Other entries look like dates, percentages, money or times, or differ in case
 * alone.
 */
const texts = [
  ...['1', '2', '3', '5', '8', '-4', '2.5', 'pear', 'fig', 'Fig', 'one two', '', ''],
  ...['12/3/2024', '10%', '$5', 'TRUE', 'Monday', '12:30', '007', "'5", '1e3', '1/2', 'two\nlines'],
];
const anyText = (random: Random): string => (random(3) === 0 ? anyFormula(random) : oneOf(texts, random(1000)));

/** Types into the active cell, as the keys do. */
function type({ view }: kwe_spreadsheet_api, text: string): void {
  view.editor.open(text);
  enterTyped(view);
}
/** What can't be entered is given up. */
function enterTyped({ editor }: WorkbookView): void {
  // Without the second call a refused text would leave the editor open, and the next step would
  // begin in the middle of typing.
  if (!editor.close(true)) editor.close(false);
}

function copy({ api, clipboard }: Person): void {
  const pushData = (kind: number, value: CopiedValue): void => void clipboard.set(kind, value);
  // Asks for two formats at once by joining their codes as bits. What is handed over for either is
  // stored under its own code and replaces the value of an earlier copy.
  api.kwe_CheckCopy({ pushData }, formats.Text | formats.Internal);
}
function paste({ api, clipboard }: Person): void {
  const cells = clipboard.get(formats.Internal);
  // Before anything was copied the map has no cells, and pasting does nothing.
  if (cells) api.kwe_PasteData(formats.Internal, String(cells), null, String(clipboard.get(formats.Text)));
}
const { cellValues, cellFormulas, cellFormats, transposed, columnWidths } = c_oSpecialPasteProps;
/**
 * Needs no more than the number of the step, so a caller can tell which option a special paste
 * takes without running it: 7 gives the formats, as 7 % 5 is 2.
 */
export const pastedAs = ({ way }: Pick<Step, 'way'>): SpecialPasteOption =>
  oneOf([cellValues, cellFormulas, cellFormats, transposed, columnWidths], way);
const { Ascending, Descending } = c_oKweSortOptions;
const kinds = ['rows', 'columns', 'vertical', 'horizontal'] as const;
const color = (way: number): kwe_CColor => new kwe_CColor(way % 256, 99, 200);
const rules: readonly RuleRequest[] = [
  { kind: 'compare', operator: 'greaterThan', values: ['3'], fill: 0xff0000, font: null },
  { kind: 'formula', formula: '=A1>$B$2', fill: 0xff00, font: null },
  { kind: 'duplicates', isUnique: false, fill: 0xff, font: null },
  { kind: 'scale', colors: [0xff0000, 0xff00], fill: null, font: null },
  { kind: 'text', match: 'contains', text: 'fig', fill: 1, font: 2 },
];

const conditions: readonly FilterRequest[] = [
  { kind: 'compare', comparisons: [{ operator: c_oKweCustomAutoFilter.isGreaterThan, text: '3' }], isAnd: true },
  { kind: 'top', isHighest: true, isPercent: false, count: 3 },
  { kind: 'average', type: Period.aboveAverage },
];

/** Goes to a table or a filter of the sheet, for what is only done there. */
function enter({ api, sheet, way }: Person, isFilter = false): void {
  // Filters that belong to the sheet itself join the tables only when a filter is wanted. A sheet
  // without one gives null or undefined, which is dropped here.
  const areas = [...sheet.TableParts.map(({ Ref }) => Ref), isFilter ? sheet.AutoFilter?.Ref : null].filter(
    (one) => !!one,
  );
  // With no areas the remainder is NaN and the lookup gives undefined, so the active cell stands
  // in as an area of its own and the selection stays about where it was.
  const { c1, r1, c2, r2 } = areas[way % areas.length] ?? api.view.activeCell;
  const { row, col } = sheet.selectionRange.activeCell;
  // A filter is reached by its header row. Otherwise the active cell is wrapped into the area: in
  // a table with rows 2 to 5, row 7 becomes 2 + 7 % 4 = 5.
  const [r, c] = [isFilter ? r1 : r1 + (row % (r2 - r1 + 1)), c1 + (col % (c2 - c1 + 1))];
  api.view.select(api.view.metrics!.wholeCell(r, c));
}

/** Selects a drawing of the sheet. */
function enterDrawing({ api, sheet, way }: Person): boolean {
  const { objectRender } = api.view;
  const drawing = sheet.Drawings[way % sheet.Drawings.length]?.graphicObject;
  if (drawing) objectRender.controller.selectAlone(drawing, 0);
  // Tells whether there was a drawing to select. The removing command depends on this, while
  // others go on with whatever is selected.
  return !!drawing;
}

/** Goes to a pivot table. */
function enterPivot({ api, way }: Person): void {
  const pivots = allPivots(api.workbook!);
  const placed = pivots[way % pivots.length];
  // Without pivot tables, or with one that has no range yet, the selection stays and the calling
  // command works on that.
  if (!placed?.pivot.table.range) return;
  const { r1, c1, r2, c2 } = placed.pivot.table.range;
  // The table may be on another sheet, which has to be shown first, since both the selecting and
  // the metrics below belong to the view of the shown sheet.
  api.view.showSheet(placed.ws.getIndex());
  // Stays within the first five rows and two columns, cut off at the end of the table: with rows 2
  // to 4, a way of 9 asks for row 6 and gets row 4.
  api.view.select(api.view.metrics!.wholeCell(Math.min(r2, r1 + (way % 5)), Math.min(c2, c1 + (way % 2))));
}

/** Fills cells by the corner of the selected ones. */
function drag({ api, way }: Person): void {
  const isVertical = isOn(way);
  const { selectedRange } = api.view;
  const size = isVertical ? selectedRange.getHeight() : selectedRange.getWidth();
  // The index counts from the start of the selected cells, so it lies 0 to 3 cells past their
  // size. Three selected rows and a way of 6 go down to 3 + 2 = 5. Even ways are vertical, so
  // those add 0 or 2 and the horizontal ones 1 or 3.
  api.fillCells(selectedRange.clone(), { isVertical, index: size + (way % 4) }, way % 5 === 0);
}

/** What is done to cells: all but the first ones are done now and then. */
export const actions = {
  type: ({ api, text }) => type(api, text),
  clear: ({ api }) => api.view.editor.clear(),
  undo: ({ api }) => api.Undo(),
  redo: ({ api }) => api.Redo(),
  copy,
  // Copies first, while the cells still have their content; removing them comes after.
  cut: (person) => {
    copy(person);
    person.api.kwe_SelectionCut();
  },
  paste,
  // An ordinary paste comes first, and the option is applied to its result, provided the editor
  // offers the button for it.
  pasteSpecial: (person) => {
    paste(person);
    if (person.api.kwe_specialPasteShowButton()) person.api.kwe_SpecialPaste(pastedAs(person));
  },
  pasteText: ({ api, text }) => api.kwe_PasteData(formats.Text, `${text}\t1\n2\tpear`),
  insert: ({ api, way }) => api.kwe_insertCells(oneOf(kinds, way)),
  delete: ({ api, way }) => api.kwe_deleteCells(oneOf(kinds, way)),
  // Moves by 0 to 4 columns and 0 to 6 rows: 17 gives 2 to the right and 3 down. Ways divisible by
  // 3 pass true at the end; the steps of sheetReferences.ts avoid these, as copies would repeat
  // the names of cells.
  move: ({ api, way }) => {
    const { c1, r1, c2, r2 } = api.view.selectedRange;
    const [right, down] = [way % 5, way % 7];
    api.view.moveSelection(new Range(c1 + right, r1 + down, c2 + right, r2 + down), way % 3 === 0);
  },
  fill: ({ api, way }) => api.kwe_fill(oneOf(['down', 'right', 'up', 'left'], way)),
  drag,
  dragOtherwise: (person) => {
    drag(person);
    // Which ways of filling are offered depends on the drag just done, so they are asked for
    // afterwards and may be none. The shift keeps this choice apart from the direction, which is
    // the lowest bit.
    const types = person.api.kwe_getFillTypes();
    if (types.length) person.api.kwe_fillOtherwise(oneOf(types, person.way >> 2));
  },
  series: ({ api }) => api.kwe_fillSeries(api.kwe_getSeriesSettings()),
  typeAll: ({ api, text }) => void api.view.typeIntoAll(api.view.activeCell, text),
  // The sum is left in the cell editor, so it is entered here just like typed text.
  autoSum: ({ api }) => {
    api.kwe_autoSum();
    enterTyped(api.view);
  },
  // These functions can treat hidden rows differently, which makes them worth having beside
  // filters and hidden tracks. A way of 13 gives =SUBTOTAL(109,B2:B9), and 21 gives
  // =AGGREGATE(9,5,B2:B9).
  sumShown: ({ api, way }) =>
    type(
      api,
      `=${oneOf(['SUBTOTAL(9,', 'SUBTOTAL(109,', `AGGREGATE(9,${way % 8},`], way >> 3)}${letters[way % 4]}2:${letters[way % 4]}9)`,
    ),
  array: ({ api }) => api.kwe_enterArray('=A2:A4*B2:B4'),

  sort: ({ api, way }) => void api.kwe_sort(isOn(way)),
  sortBy: ({ api, way }) => {
    // Sorts by the first two columns, with one bit of the way for the direction of each: 1 means
    // descending by the first and ascending by the second.
    const levels = [0, 1].map((index) => ({ index, type: oneOf([Ascending, Descending], way >> index) }));
    api.kwe_withSortArea((area) =>
      api.kwe_sortBy(area, { hasHeader: area.hasHeader, isByRow: false, isCaseSensitive: false, levels }),
    );
  },
  duplicates: ({ api }) => {
    api.kwe_withSortArea((area) => void api.kwe_removeDuplicates(area, area.hasHeader, [0]));
  },
  filter: ({ api }) => api.kwe_toggleFilter(),
  filterColumn: (person) => {
    const { api, way } = person;
    enter(person, true);
    const { r1, c1 } = api.view.activeCell;
    const { values } = api.kwe_getFilterOptions(r1, c1);
    // A set bit leaves out the value at its place, so a way of 5 hides the first and the third. If
    // none would remain, no filter is set.
    const shown = values.filter((_, place) => (way >> place) % 2 === 0);
    if (shown.length) api.kwe_filterByValues(r1, c1, values, shown);
  },
  reapply: ({ api }) => api.kwe_reapplyFilters(),
  showAll: ({ api }) => api.kwe_clearFilters(),
  filterCondition: (person) => {
    const { api, way } = person;
    enter(person, true);
    const { r1, c1 } = api.view.activeCell;
    api.kwe_filterByCondition(r1, c1, oneOf(conditions, way), api.kwe_getFilterOptions(r1, c1).kind);
  },
  filterColor: (person) => {
    enter(person, true);
    const { r1, c1 } = person.api.view.activeCell;
    const { fills } = person.api.kwe_getFilterOptions(r1, c1);
    if (fills.length) person.api.kwe_filterByColor(r1, c1, fills[person.way % fills.length]!, true);
  },
  sortFiltered: (person) => {
    enter(person, true);
    const { r1, c1 } = person.api.view.activeCell;
    person.api.kwe_sortFiltered(r1, c1, isOn(person.way) ? Ascending : Descending);
  },
  columns: ({ api, way }) => {
    const place = api.kwe_takeTextColumn();
    const options = new kwe_CTextOptions({ delimiters: oneOf([' ', '-', '/'], way), isMerging: isOn(way >> 2) });
    if (place) api.kwe_TextToColumns(api.kwe_getColumns(null, options), place);
  },

  hide: ({ api, way }) => api.kwe_hideTracks(isOn(way)),
  show: ({ api, way }) => api.kwe_showTracks(isOn(way)),
  size: ({ api, way }) => api.kwe_setTrackSize(isOn(way), 5 + (way % 30)),
  group: ({ api, way }) => api.kwe_groupTracks(isOn(way), way % 3 === 0),
  fold: ({ api, way }) => api.kwe_foldGroups(isOn(way)),
  merge: ({ api, way }) => api.kwe_mergeCells({ isAcross: way % 3 === 0 }),
  unmerge: ({ api }) => api.kwe_unmergeCells(),
  freeze: ({ api }) => api.kwe_freezeAtCell(),

  bold: ({ api, way }) => api.kwe_setBold(isOn(way)),
  fillColor: ({ api, way }) => api.kwe_setFillColor(isOn(way) ? color(way) : null),
  borders: ({ api, way }) => api.kwe_setBorders(oneOf(['lrtb', 'b', 'hv'], way), 1 + (way % 5), color(way)),
  format: ({ api, way }) => api.kwe_setNumFormat(oneOf(['0.00', 'General', '@', 'm/d/yyyy', '#,##0', '0%'], way)),
  decimals: ({ api, way }) => api.kwe_shiftDecimals(isOn(way) ? 1 : -1),
  letterCase: ({ api, way }) => api.kwe_changeTextCase(oneOf(Object.values(c_oKweChangeTextCaseType), way)),
  // The remainder by 4 picks the command and the shifted number its direction, so the two vary
  // apart: 5 steps the indent with false, and 6 sets an angle of 6.
  align: ({ api, way }) => {
    const ways = [
      () => api.kwe_setWrap(isOn(way >> 2)),
      () => api.kwe_stepIndent(isOn(way >> 2)),
      () => api.kwe_setTextAngle(way % 90),
      () => api.kwe_changeFontSize(isOn(way >> 2)),
    ];
    oneOf(ways, way)();
  },
  style: ({ api, way }) => api.kwe_setCellStyle(oneOf(['Good', 'Normal', 'Heading 1'], way)),
  clearCells: ({ api, way }) => api.kwe_clearCells(oneOf(['all', 'text', 'format'], way)),

  table: ({ api, way }) => {
    const area = api.kwe_getSortArea();
    if (area) api.kwe_addTable(area, isOn(way));
  },
  // Separate bits choose the property and its value: for 9, the shift by 3 picks the header and 9
  // >> 1 = 4 turns it on.
  changeTable: ({ api, way }) =>
    api.kwe_changeTable(
      oneOf([{ hasTotals: isOn(way) }, { hasHeader: isOn(way >> 1) }, { hasFilter: true }], way >> 3),
    ),
  nameTable: ({ api, way }) => {
    const name = oneOf(['Table1', 'Table2', 'Sales'], way);
    if (api.kwe_canNameTable(name)) api.kwe_changeTable({ name });
  },
  tableTracks: ({ api, way }) => api.kwe_insertTableTracks(isOn(way), isOn(way >> 1)),
  noTableTracks: ({ api, way }) => api.kwe_deleteTableTracks(oneOf(['rows', 'columns'], way)),
  total: ({ api, way }) => api.kwe_setTableTotal(oneOf(['totalrowfunctionSum', 'totalrowfunctionCount'], way)),
  noTable: ({ api }) => api.kwe_removeTable(),
  resizeTable: (person) => {
    const { api } = person;
    // Has to be read before going to the table, because that replaces the selection which is to
    // become the new area.
    const name = api.kwe_getSelectedName();
    enter(person);
    api.kwe_resizeTable(name);
  },

  protect: ({ api, sheet, way }) => {
    const record = { algorithmName: null, hashValue: null, saltValue: null, spinCount: null, password: null };
    const names = Object.keys(permissions) as Permission[];
    // A protected sheet gets null, which lifts the protection; another gets a record without a
    // password. So the same command turns it on and off.
    const isProtected = sheet.getSheetProtection();
    api.view.edit(() =>
      protectSheet(sheet, isProtected ? null : record, new Set(names.filter((_, place) => (way >> place) % 2))),
    );
  },
  unlock: ({ api, way }) => api.kwe_setCellLocked(isOn(way)),
  hideFormula: ({ api, way }) => api.kwe_setFormulaHidden(isOn(way)),

  rule: ({ api, way }) => api.kwe_addRule(oneOf(rules, way)),
  noRules: ({ api, way }) => api.kwe_clearRules(isOn(way)),
  otherRule: ({ api, way }) => {
    const listed = api.kwe_getRules();
    // Without rules this is undefined, and the command ends before it would need a priority.
    const rule = listed[way % listed.length];
    if (!rule) return;
    const { priority } = rule;
    // Rules are addressed by priority. The operation, the replacing rule and the partner for
    // swapping come from different shifts, and a rule may be swapped with itself.
    const ways = [
      () => api.kwe_changeRule(rule, oneOf(rules, way >> 3)),
      () => api.kwe_swapRules(priority, oneOf(listed, way >> 4).priority),
      () => api.kwe_setRuleCells(priority, api.kwe_getSelectedName()),
      () => api.kwe_removeRule(priority),
    ];
    oneOf(ways, way >> 1)();
  },
  list: ({ api }) =>
    api.kwe_setValidation(
      { ...api.kwe_getValidation(), type: EDataValidationType.List, first: 'fig,pear', errorStyle: 1 },
      false,
    ),
  name: ({ api, way }) => {
    // The same two names that the random formulas use, so defining, changing or removing one
    // affects formulas that are there already.
    const name = `Name${way % 2}`;
    const known = api.kwe_getDefinedNames(0).find(({ Name }) => Name === name) ?? null;
    if (known && way % 5 === 0) api.kwe_removeDefinedName(known);
    else api.kwe_editDefinedName(known, new kwe_CDefName(name, api.kwe_getSelectedReference(), null));
  },
  comment: ({ api, text }) => {
    const comment = new kwe_CCommentData();
    comment.kwe_putUserName('Ann');
    comment.kwe_putText(text || 'Why?');
    api.kwe_addComment(comment);
  },
  answer: ({ api, way, text }) => {
    const comments = api.placedComments();
    const id = comments[way % comments.length]?.id;
    // Selecting comes before asking for the comment of the cell, so that it is the chosen one that
    // gets changed.
    if (id) api.kwe_selectComment(id);
    const comment = api.commentOfCell();
    if (!id || !comment) return;
    const answer = new kwe_CCommentData();
    answer.kwe_putUserName('Bob');
    answer.kwe_putText(text || 'So.');
    // By remainder, 6 sets whether it is solved, 4 replaces its text and 5 adds a reply. The
    // change reaches the workbook through the call after this.
    if (way % 3 === 0) comment.kwe_putSolved(isOn(way));
    else if (way % 3 === 1) comment.kwe_putText(text);
    else comment.kwe_addReply(answer);
    api.kwe_changeComment(id, comment);
  },
  noComment: ({ api, way }) => {
    const comments = api.placedComments();
    if (comments.length) api.kwe_removeComment(comments[way % comments.length]!.id);
  },
  link: ({ api }) => api.kwe_setHyperlink({ address: '', place: 'Sheet1!A1', text: 'there', tip: '' }),

  noLink: ({ api }) => api.kwe_removeHyperlink(),
  noComments: ({ api, way }) => api.kwe_RemoveAllComments(isOn(way), isOn(way >> 1)),

  pivot: ({ api, way }) => api.kwe_addPivotTable(api.kwe_getPivotSource(), isOn(way) ? null : 'K3'),
  arrangePivot: (person) => {
    enterPivot(person);
    const { api, way } = person;
    const { fields } = api.kwe_getPivotTable() ?? { fields: [] };
    if (fields.length === 0) return;
    const [first, second] = [way % fields.length, (way >> 2) % fields.length];
    const values = [
      { field: second, name: `Of ${second}`, way: oneOf(['sum', 'count'] as const, way), shownAs: 'normal' },
    ] as const;
    const changes = [
      { rows: [first], values },
      { columns: [first] },
      { hasRowTotals: isOn(way) },
      { filters: [first] },
    ];
    // The second part is spread last and wins where both give rows or values. A way of 32 changes
    // the row totals, and as 32 >> 3 is even, it sets a row field and a value field too.
    api.kwe_changePivotTable({ ...oneOf(changes, way >> 4), ...(isOn(way >> 3) && { rows: [first], values }) });
  },
  refreshPivots: ({ api }) => api.kwe_refreshPivotTables(true),
  filterPivot: (person) => {
    enterPivot(person);
    const { api, way } = person;
    const field = way % 3;
    // Here a set bit keeps the item, unlike in the filter of a column: 5 shows the items at 0 and
    // 2.
    const shown = api.kwe_getPivotItems(field).flatMap((_, place) => ((way >> place) % 2 ? place : []));
    if (shown.length) api.kwe_filterPivotField(field, shown);
  },
  sortPivot: (person) => {
    enterPivot(person);
    const { fields = [] } = person.api.kwe_getPivotTable() ?? {};
    if (fields.length)
      person.api.kwe_sortPivotField(person.way % fields.length, isOn(person.way) ? 'ascending' : 'descending');
  },
  groupPivot: (person) => {
    enterPivot(person);
    person.api.kwe_groupPivotItems(isOn(person.way));
  },
  pivotSource: (person) => {
    // Read before entering the pivot table, which moves the selection away from the cells that are
    // to be the source.
    const source = person.api.kwe_getPivotSource();
    enterPivot(person);
    person.api.kwe_setSourceOfPivot(source);
  },
  foldPivot: (person) => {
    enterPivot(person);
    person.api.kwe_foldPivotItem();
  },
  limitPivot: (person) => {
    enterPivot(person);
    const { api, way } = person;
    const { fields = [] } = api.kwe_getPivotTable() ?? {};
    const rules = [
      { count: 1 + (way % 3), value: 0, isTop: isOn(way) },
      { type: 'captionContains', value: 0, first: 'i', second: '' },
      null,
    ];
    if (fields.length) api.kwe_limitPivotField(way % fields.length, oneOf(rules, way >> 2));
  },
  movePivotItem: (person) => {
    enterPivot(person);
    person.api.kwe_movePivotItem(isOn(person.way) ? 1 : -1);
  },
  spanPivot: (person) => {
    enterPivot(person);
    const field = person.way % (person.api.kwe_getPivotTable()?.fields.length ?? 1);
    const [by] = person.api.kwe_getPivotGroups(field);
    if (by) person.api.kwe_groupPivotField(field, { by: isOn(person.way >> 2) ? [by] : [], interval: 3 });
  },
  noPivot: (person) => {
    enterPivot(person);
    person.api.kwe_removePivotTable();
  },
  slicer: (person) => {
    if (isOn(person.way)) enter(person);
    else enterPivot(person);
    const { columns = [] } = person.api.kwe_getSlicerSource() ?? {};
    if (columns.length) person.api.kwe_addSlicers([person.way % columns.length]);
  },
  choose: ({ api, way }) => {
    const slicers = api.workbook!.aWorksheets.flatMap((ws) => slicersOf(ws));
    const name = slicers[way % slicers.length]?.name;
    if (name) api.kwe_chooseInSlicer(name, [way % 4, (way >> 2) % 5]);
  },
  chartRange: (person) => {
    const { api } = person;
    // The selected cells are named first, as the chart has to be selected before its range can be
    // set.
    const name = api.kwe_getSelectedName();
    enterDrawing(person);
    api.kwe_setChartRange(name);
  },
  switchChart: (person) => {
    enterDrawing(person);
    person.api.kwe_switchChartData();
  },
  copyDrawing: (person) => {
    enterDrawing(person);
    copy(person);
    if (person.way % 3 === 0) person.api.kwe_SelectionCut();
  },
  noDrawing: (person) => {
    if (enterDrawing(person)) person.api.view.objectRender.controller.remove();
  },
  // Stops at four drawings on a sheet, so that long runs don't pile up charts.
  chart: ({ api, sheet, way }) => sheet.Drawings.length < 4 && api.kwe_insertChart(oneOf([0, 7, 14, 27, 42], way)),
  sparklines: ({ api, way }) => {
    const { data, location } = api.kwe_suggestSparklines();
    api.kwe_addSparklines(way % 3, data, location || 'I2');
  },
  noSparklines: ({ api, way }) => api.kwe_removeSparklines(isOn(way)),
  printArea: ({ api, way }) => api.kwe_setPrintArea(oneOf(['set', 'add', 'clear'], way)),
  titles: ({ api }) => api.kwe_setPrintTitles('$1:$1', ''),
  break: ({ api, way }) => api.kwe_changeBreak(oneOf(['insert', 'remove', 'reset'], way)),
  replace: ({ api, text }) => api.kwe_replaceText({ Text: 'pear' }, text, true),

  go: ({ api, way }) => api.view.showSheet(way % api.workbook!.getWorksheetCount()),
  // At five sheets nothing more is added; copying a sheet keeps to the same limit.
  addSheet: ({ api }) => api.workbook!.getWorksheetCount() < 5 && api.kwe_addWorksheet(),
  copySheet: ({ api, sheet }) => api.workbook!.getWorksheetCount() < 5 && api.kwe_copyWorksheet(sheet.getIndex()),
  noSheet: ({ api, sheet }) => api.kwe_deleteWorksheet(sheet.getIndex()),
  // Even ways hide the shown sheet. Odd ones pass false for one of the first three, such as the
  // sheet at 2 for a way of 5.
  hideSheet: ({ api, sheet, way }) => api.kwe_setWorksheetHidden(isOn(way) ? sheet.getIndex() : way % 3, isOn(way)),
  ownView: ({ api, way }) => {
    const views = api.kwe_getNamedSheetViews();
    // Two views are made before there is any switching. Then even ways leave the named views and
    // odd ones activate one.
    if (views.length < 2) api.kwe_addNamedSheetView();
    else api.kwe_setActiveNamedSheetView(isOn(way) ? null : oneOf(views, way >> 1).name);
  },
  noView: ({ api, way }) => {
    const views = api.kwe_getNamedSheetViews();
    if (views.length) api.kwe_deleteNamedSheetView(oneOf(views, way).name);
  },
  since1904: ({ api }) => api.kwe_setDate1904(!api.kwe_isDate1904()),
  moveSheet: ({ api, sheet, way }) => api.kwe_moveWorksheet(sheet.getIndex(), way % api.workbook!.getWorksheetCount()),
  // The space and the apostrophe force formulas to quote the name and double the apostrophe, as in
  // 'It''s 1'!A1. With just three names, steps also try names that are taken.
  rename: ({ api, sheet, way }) => api.kwe_renameWorksheet(sheet.getIndex(), `It's ${way % 3}`),
} satisfies Readonly<Record<string, (person: Person) => unknown>>;

const names = Object.keys(actions) as Step['do'][];

/** What is done everywhere, and moves what is there. */
const usual: readonly Step['do'][] = [
  ...(['undo', 'redo', 'insert', 'delete', 'move', 'copy', 'cut', 'paste', 'paste', 'clear', 'sort', 'drag'] as const),
  ...(['go', 'copySheet', 'hide'] as const),
];
/** Who makes a thing goes on with it. */
const occupations: readonly (readonly Step['do'][])[] = [
  names,
  ['pivot', ...names.filter((name) => /pivot/i.test(name)), 'slicer', 'choose'],
  ['chart', 'chart', 'chartRange', 'switchChart', 'copyDrawing', 'noDrawing', 'size', 'rename', 'noSheet', 'undo'],
  [
    ...(['table', 'changeTable', 'nameTable', 'nameTable', 'tableTracks', 'noTableTracks', 'total'] as const),
    ...(['resizeTable', 'slicer', 'choose', 'filterColumn'] as const),
  ],
  ['filter', 'filterColumn', 'filterCondition', 'filterColor', 'sortFiltered', 'reapply', 'showAll', 'fillColor'],
  [
    'filter',
    'filterColumn',
    'filterCondition',
    'sumShown',
    'sumShown',
    'hide',
    'show',
    'group',
    'fold',
    'sort',
    'type',
  ],
  ['unlock', 'protect', ...names, ...names],
  [
    'comment',
    'answer',
    'noComment',
    'link',
    'noLink',
    'list',
    'rule',
    'otherRule',
    'name',
    'merge',
    'unmerge',
    'sortBy',
  ],
  [
    'copy',
    'paste',
    'pasteSpecial',
    'cut',
    'pasteText',
    'fill',
    'drag',
    'dragOtherwise',
    'series',
    'columns',
    'duplicates',
    'array',
    'autoSum',
  ],
  ['group', 'fold', 'show', 'size', 'freeze', 'sparklines', 'noSparklines', 'printArea', 'titles', 'break', 'protect'],
];
/**
 * Keyed by the random function itself, so steps drawn from one function share an occupation, and
 * it is forgotten together with that function. Repeating a run takes a fresh function, not merely
 * the same numbers.
 */
const occupationOf = new WeakMap<Random, readonly Step['do'][]>();

export function anyStep(random: Random): Step {
  const occupation = occupationOf.get(random) ?? oneOf(occupations, random(1000));
  occupationOf.set(random, occupation);
  // Half of the draws are 0 outright and a quarter of the rest as well, so five in eight add
  // nothing to the first row or column.
  const size = (): number => (random(2) ? 0 : random(4));
  // Typing and the usual commands get a quarter of the steps each, the occupation the other half.
  // The fields are drawn in the order written here, so reordering them changes the steps that the
  // same random numbers give.
  return {
    do: oneOf(oneOf([['type'] as const, occupation, occupation, usual], random(1000)), random(1000)),
    at: [random(10), random(6), size(), size()],
    way: random(1000),
    text: anyText(random),
  };
}

/** Not done with whole rows and columns: a million cells may take longer, and can't be moved down. */
const filling: readonly Step['do'][] = [
  'paste',
  'pasteSpecial',
  'pasteText',
  'typeAll',
  'drag',
  'dragOtherwise',
  'array',
  'series',
  'resizeTable',
  'move',
];

/** Selects cells and does something with them. */
export function take(
  api: kwe_spreadsheet_api,
  { at, way, text, ...step }: Step,
  clipboard: Person['clipboard'],
  onSelected: () => void = () => {},
): void {
  const [row, col, height, width] = at;
  const { view } = api;
  const range = new Range(col, row, col + width, row + height);
  // Ways from 128 to 159 take whole rows, 160 to 191 whole columns and 192 to 223 a second
  // selection, and this repeats every 256. Callers that want one plain block keep the way below
  // 128.
  const others = oneOf(['none', 'none', 'none', 'none', 'rows', 'columns', 'second', 'none'], way >> 5);
  const isFilling = filling.includes(step.do);
  if (others === 'rows' && !isFilling) range.assign(0, row, gc_nMaxCol0, row + height);
  if (others === 'columns' && !isFilling) range.assign(col, 0, col + width, gc_nMaxRow0);
  const selected = view.metrics!.wholeCells(range);
  // Whole rows may have become one cell.
  if (isFilling && selected.getWidth() === gc_nMaxCol0 + 1) return;
  view.select(selected);
  // Filling commands get this second cell too. At row 2 and column 3, a way of 200 adds row 202 %
  // 11 = 4 and column 203 % 7 = 0.
  if (others === 'second') view.addSelection(view.metrics!.wholeCell((row + way) % 11, (col + way) % 7));
  // Lets a caller look at the workbook between selecting and the command. It isn't called for a
  // step that was given up above.
  onSelected();
  actions[step.do]({ api, sheet: view.sheet!, way, text, clipboard });
}

/**
 * Holds the promise instead of the editor, so calls that come during the start wait for the same
 * one. A failed start is kept as well, and later calls fail with it.
 */
let editor: Promise<kwe_spreadsheet_api> | undefined;
async function startEditor(): Promise<kwe_spreadsheet_api> {
  startPage();
  await useFontPack();
  setImageLoader(new CGlobalImageLoader());
  const api = new kwe_spreadsheet_api({ 'id-view': 'editor' });
  // Nobody is there to answer questions, so each is confirmed at once and the command that asked
  // can go on.
  api.kwe_registerCallback('kwe_onConfirmAction', (_kind: number, answer: (isWanted: boolean) => void) => answer(true));
  return api;
}

/** Opens a workbook in the editor, which there is one of. */
export async function openWorkbook(make: () => Uint8Array): Promise<kwe_spreadsheet_api> {
  editor ??= startEditor();
  const api = await editor;
  // As when one file takes the place of another: nothing of that is still about to be moved.
  if (api.workbook) api.sendEvent('kwe_onCloseFile');
  // The binary is made only now, with the editor started and the former workbook closed. The
  // returned editor is the same object each time, so whatever is wanted from one workbook must be
  // read before the next is opened.
  await api['openBinary'](make());
  return api;
}
