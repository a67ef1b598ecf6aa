import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import type { TargetLinks } from '../binary/state.ts';
import { LittleReader, readHyperlink, withBitmapHead } from '../escher/index.ts';
import { columnLimit } from '../xlsx/cells/references.ts';
import type { NoteBox } from '../xlsx/legacyDrawing.ts';
import { addNotes } from '../xlsx/newNotes.ts';
import { newObjects, type PlacedObject } from '../xlsx/newObjects.ts';
import type { ControlParts } from '../xlsx/objects.ts';
import { writeEscapes } from '../xlsx/strings.ts';
import { writeElement, type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Book, headerPicturesAt, placeOfLink } from './Book.ts';
import { type BoxText, drawingBehind, readBoxText } from './boxTexts.ts';
import { ChartReader } from './ChartReader.ts';
import type { Cursor } from './Cursor.ts';
import { lastText } from './countedLetters.ts';
import { readEmbedded } from './embeddedPlace.ts';
import { Filters } from './filters.ts';
import { readControl, readMacro } from './formControls.ts';
import { errorName, formulaOfObject, formulaText } from './formulas.ts';
import { Kind } from './kinds.ts';
import { type ListTable, listRecords } from './lists.ts';
import { readCorners, readOlderShape } from './olderShapes.ts';
import { type PivotTable, pivotRecords } from './pivotTables.ts';
import { nameOf, nameOfArea, type Place, passwordKey, readArea, readAreas } from './places.ts';
import type { Handlers } from './RecordStream.ts';
import { textElement } from './richTexts.ts';
import { Rules } from './rules.ts';
import { belongingRecords, SheetBelongings } from './sheetBelongings.ts';
import { type OlderObject, readCorner, type SheetObject } from './sheetDrawings.ts';

interface Tokens {
  body: Cursor;
  length: number;
}
interface CellRecord extends Place {
  format: number;
  type?: 's' | 'b' | 'e' | 'str';
  value?: string | number;
  formula?: Tokens;
}
interface RowRecord {
  height: number;
  options: number;
}

const shared = 0x01;
const [metafile, bitmap] = [2, 9];
const metafileSize = 8;
const paneNames = ['bottomRight', 'topRight', 'bottomLeft', 'topLeft'];
const noColor = 0x7f;
const protectedThings = 2;
/** By their bits, from the third on. */
const allowable = [
  ...['formatCells', 'formatColumns', 'formatRows', 'insertColumns', 'insertRows', 'insertHyperlinks'],
  ...['deleteColumns', 'deleteRows', 'selectLockedCells', 'sort', 'autoFilter', 'pivotTables', 'selectUnlockedCells'],
];
const key = (row: number, column: number): string => `${row},${column}`;

/** Whole numbers and hundredths are packed into four bytes, and so are the upper halves of others. */
export function unpackRk(rk: number): number {
  const view = new DataView(new ArrayBuffer(8));
  view.setUint32(4, rk & ~3, true);
  const value = rk & 2 ? (rk | 0) >> 2 : view.getFloat64(0, true);
  return rk & 1 ? value / 100 : value;
}

/** Gathers the records of one sheet, and makes its part of them. */
export class SheetReader {
  readonly cells: CellRecord[] = [];
  readonly rows = new Map<number, RowRecord>();
  readonly columns: XmlElement[] = [];
  readonly merged: string[] = [];
  readonly links: { ref: string; address: string; location: string; tooltip?: string }[] = [];
  readonly sharedFormulas = new Map<string, Tokens>();
  readonly arrayFormulas = new Map<string, Tokens & { ref: string }>();
  readonly breaks: XmlElement[] = [];
  readonly margins = { left: 0.75, right: 0.75, top: 1, bottom: 1, header: 0.5, footer: 0.5 };
  page: XmlElement | undefined;
  header = '';
  footer = '';
  /** Those of even pages and of the first one. */
  readonly furtherHeaders: XmlElement[] = [];
  headersOf: { differentOddEven?: 1 | undefined; differentFirst?: 1 | undefined } = {};
  standardWidth = 0;
  /** The selection of each pane. */
  readonly selections = new Map<number, { readonly active: string; readonly all: string }>();
  isFitted = false;
  defaultHeight = 0;
  /** Those of which nothing is said. */
  areRowsHidden = false;
  /** What an outline sums up stands above or on the left. */
  outline: Record<string, 0> = {};
  /** How many levels of rows and columns an outline has. */
  levels = { outlineLevelRow: 0, outlineLevelCol: 0 };
  defaultWidth = 0;
  /** How many windows have said how they show the sheet: the first counts. */
  windows = 0;
  view = 0x16;
  gridColor = 0;
  corner: Place = { row: 0, column: 0 };
  pane: { x: number; y: number; row: number; column: number; active: number } | undefined;
  zoom = 100;
  readonly rules: Rules;
  readonly filters = new Filters();
  hasFilter = false;
  readonly pivots: PivotTable[] = [];
  readonly lists: ListTable[] = [];
  readonly belongings = new SheetBelongings();
  readonly notes: (Place & { author: string; object: number; isShown?: boolean })[] = [];
  /** Where the boxes of notes stand, and their colours, by their numbers. */
  readonly noteBoxes = new Map<number, NoteBox>();
  /** What stands in the boxes over the cells, by the numbers of these. */
  readonly texts = new Map<number, BoxText>();
  readonly objects: SheetObject[] = [];
  /** Those of older files, which have no drawing. */
  readonly olderObjects: OlderObject[] = [];
  /** By the numbers of the boxes in which they are. */
  readonly charts = new Map<number, ChartReader>();
  readonly protection: Record<string, string | number | undefined> = {};
  readonly printOptions: Record<string, 1> = {};
  readonly columnBreaks: XmlElement[] = [];
  tabColor: XmlElement | undefined;
  codeName: string | undefined;
  /** The pieces of the drawing over the cells. */
  readonly drawing: Uint8Array[] = [];
  /** And of that in its headers and footers. */
  readonly headerDrawing: Uint8Array[] = [];

  constructor(readonly book: Book) {
    this.rules = new Rules(book);
  }

  /** A chart lies within the sheet, behind its box. */
  readInner(kind: number, body: Cursor): void {
    const box = (body.form.isOld ? this.olderObjects : this.objects).at(-1);
    if (!box) return;
    if (kind === Kind.Begin) this.charts.set(box.id, new ChartReader(this.book));
    else this.charts.get(box.id)?.read(kind, body);
  }

  /** What stands in the rows where tables have their heads, by the names of the cells. */
  headTexts(): ReadonlyMap<string, string> {
    const rows = new Set(this.lists.map(({ area }) => area.first.row));
    const texts = new Map<string, string>();
    if (rows.size === 0) return texts;
    for (const cell of this.cells) {
      const { row, type, value = '' } = cell;
      if (!rows.has(row)) continue;
      texts.set(nameOf(cell), type === 's' ? (this.book.strings[Number(value)]?.text ?? '') : String(value));
    }
    return texts;
  }

  /** @param isOldest whether the look of the cell stands in it, as the first programs wrote it */
  addCell(body: Cursor, isOldest = body.form.isOldest): CellRecord {
    const cell: CellRecord = { row: body.short(), column: body.short(), format: 0 };
    if (isOldest) body.skip(3);
    else cell.format = body.short();
    this.cells.push(cell);
    return cell;
  }

  get last(): CellRecord | undefined {
    return this.cells.at(-1);
  }

  private cell(record: CellRecord): XmlElement {
    const { row, column, format, formula } = record;
    const isNoNumber = typeof record.value === 'number' && !Number.isFinite(record.value);
    const { type, value } = isNoNumber ? { type: 'e', value: '#NUM!' } : record;
    const children: XmlElement[] = [];
    const inputTable = this.belongings.inputTables.get(nameOf(record));
    let isOfArray = false;
    if (inputTable) children.push(inputTable);
    else if (formula) {
      const start = formula.body.at(formula.body.pos);
      const array = this.arrayFormulas.get(key(row, column));
      const isShared = formula.length === 5 && start.left >= 5 && start.byte() === shared;
      const group = isShared ? this.sharedFormulas.get(key(start.short(), start.short())) : undefined;
      const used = array ?? group ?? (isShared ? undefined : formula);
      isOfArray = !used;
      const text = used && formulaText(used.body.at(used.body.pos), used.length, this.book, { base: { row, column } });
      if (text !== undefined) children.push(xml('f', array ? { t: 'array', ref: array.ref } : {}, text));
    }
    // Programs that work nothing out write zero, or an empty text.
    const isMissing = (children.length > 0 || isOfArray) && !this.book.isCalculated && !value;
    if (value !== undefined && !isMissing) children.push(xml('v', {}, writeEscapes(String(value))));
    return xml('c', { r: nameOf(record), s: this.book.styles.formatOf(format), t: type }, children);
  }

  /** The rows as text, one after the other. */
  rowsAsText(): CMemory {
    const memory = new CMemory(true);
    memory.Init(this.cells.length * 32 + 1024);
    const byRow = new Map<number, CellRecord[]>();
    for (const index of this.rows.keys()) byRow.set(index, []);
    for (const cell of this.cells) {
      const row = byRow.get(cell.row);
      if (row) row.push(cell);
      else byRow.set(cell.row, [cell]);
    }
    for (const [index, cells] of [...byRow].sort(([first], [second]) => first - second)) {
      signOfLife();
      const { height, options } = this.rows.get(index) ?? { height: 0, options: 0 };
      const isOwnHeight = (options & 0x40) !== 0;
      // Programs that never draw a sheet give all rows the usual height: such rows are fitted to what they hold.
      const isUsual = (height & 0x8000) !== 0 || (!isOwnHeight && height === (this.defaultHeight || 255));
      const attributes = {
        r: index + 1,
        s: options & 0x80 ? (options >>> 16) & 0xfff : undefined,
        customFormat: options & 0x80 ? 1 : undefined,
        ht: height && !isUsual ? height / 20 : undefined,
        hidden: options & 0x20 ? 1 : undefined,
        customHeight: isOwnHeight ? 1 : undefined,
        outlineLevel: options & 7 || undefined,
        collapsed: options & 0x10 ? 1 : undefined,
      };
      cells.sort((first, second) => first.column - second.column);
      const children = cells.map((cell) => this.cell(cell));
      writeElement(memory, xml('row', attributes, children));
    }
    return memory;
  }

  private views(isActive: boolean): XmlElement {
    const { view, pane, corner } = this;
    const isFrozen = (view & 8) !== 0;
    const hasGridColor = (view & 0x20) === 0 && this.gridColor > 0;
    const attributes = {
      showFormulas: view & 1 ? 1 : undefined,
      showGridLines: view & 2 ? undefined : 0,
      showRowColHeaders: view & 4 ? undefined : 0,
      showZeros: view & 0x10 ? undefined : 0,
      defaultGridColor: hasGridColor ? 0 : undefined,
      colorId: hasGridColor ? this.gridColor : undefined,
      rightToLeft: view & 0x40 ? 1 : undefined,
      view: view & 0x800 ? 'pageBreakPreview' : undefined,
      tabSelected: isActive ? 1 : undefined,
      topLeftCell: corner.row || corner.column ? nameOf(corner) : undefined,
      zoomScale: this.zoom === 100 ? undefined : this.zoom,
      workbookViewId: 0,
    };
    const activePane = pane && (paneNames[pane.active] ?? 'bottomRight');
    const split = pane && {
      xSplit: pane.x || undefined,
      ySplit: pane.y || undefined,
      topLeftCell: nameOf(pane),
      activePane,
      state: isFrozen ? 'frozen' : 'split',
    };
    const selections = Array.from(this.selections, ([number, { active, all }]) =>
      xml('selection', { pane: pane && paneNames[number], activeCell: active, sqref: all }),
    );
    const inside = [split && xml('pane', split), ...(pane ? selections : selections.slice(-1))];
    return xml('sheetViews', {}, xml('sheetView', attributes, inside));
  }

  /** In pixels. */
  columnWidth(column: number): number {
    const own = this.columns.find((one) => Number(one.get('min')) <= column + 1 && Number(one.get('max')) > column);
    return Number(own?.get('width') ?? (this.standardWidth / 256 || (this.defaultWidth || 8) + 0.7)) * 7 + 5;
  }
  rowHeight(row: number): number {
    return ((this.rows.get(row)?.height ?? this.defaultHeight) & 0x7fff || 255) / 15;
  }

  toXml(
    links: TargetLinks,
    isActive: boolean,
    drawing?: string,
    placed: readonly PlacedObject[] = [],
    filteredCells?: string,
    controls?: ControlParts,
    headerPictures?: XmlElement,
    further: { readonly picture?: XmlElement | undefined; readonly tables?: XmlElement | undefined } = {},
  ): XmlElement {
    const { list: embedded, shapes, controls: listed } = newObjects(links, placed, controls);
    const list = (root: string, children: readonly XmlElement[], attributes = {}): XmlElement | undefined =>
      children.length ? xml(root, attributes, children) : undefined;
    const { margins, header, footer, rules, protection, printOptions, belongings } = this;
    const outline = Object.keys(this.outline).length > 0 ? xml('outlinePr', this.outline) : undefined;
    const properties = [this.tabColor, outline, this.isFitted ? xml('pageSetUpPr', { fitToPage: 1 }) : undefined];
    const notes = this.notes.map(({ object, ...note }) => {
      const words = this.texts.get(object);
      const formatted = words?.runs.length ? textElement('text', words, this.book) : undefined;
      return { ...note, ...this.noteBoxes.get(object), text: words?.text ?? '', formatted };
    });
    const format = {
      baseColWidth: this.defaultWidth || undefined,
      defaultColWidth: this.standardWidth / 256 || undefined,
      defaultRowHeight: (this.defaultHeight || 255) / 20,
      zeroHeight: this.areRowsHidden ? 1 : undefined,
      outlineLevelRow: this.levels.outlineLevelRow || undefined,
      outlineLevelCol: this.levels.outlineLevelCol || undefined,
    };
    return xml(
      'worksheet',
      {},
      this.codeName || properties.some((one) => one)
        ? xml('sheetPr', { codeName: this.codeName }, properties)
        : undefined,
      this.views(isActive),
      xml('sheetFormatPr', format),
      list('cols', this.columns),
      protection['sheet'] ? xml('sheetProtection', protection) : undefined,
      list('protectedRanges', belongings.protectedRanges),
      list('scenarios', belongings.scenarios, { current: belongings.scenarioInUse }),
      this.hasFilter && filteredCells ? xml('autoFilter', { ref: filteredCells }, this.filters.elements) : undefined,
      list(
        'mergeCells',
        this.merged.map((ref) => xml('mergeCell', { ref })),
      ),
      rules.conditions.filter(({ children }) => children.length > 0),
      list('dataValidations', rules.validations),
      list(
        'hyperlinks',
        this.links.map(({ ref, address, location, tooltip }) =>
          xml('hyperlink', {
            ref,
            'r:id': address ? links.link(address) : undefined,
            location: location || undefined,
            tooltip,
          }),
        ),
      ),
      Object.keys(printOptions).length ? xml('printOptions', printOptions) : undefined,
      xml('pageMargins', margins),
      this.page,
      list(
        'headerFooter',
        [header && xml('oddHeader', {}, header), footer && xml('oddFooter', {}, footer), ...this.furtherHeaders].filter(
          (one) => one !== '',
        ),
        this.headersOf,
      ),
      list('rowBreaks', this.breaks),
      list('colBreaks', this.columnBreaks),
      list('ignoredErrors', belongings.ignoredErrors),
      drawing ? xml('drawing', { 'r:id': drawing }) : undefined,
      addNotes(links, notes, shapes),
      headerPictures,
      further.picture,
      embedded,
      listed,
      further.tables,
    );
  }
}

const utf16 = new TextDecoder('utf-16le');

function readLink(sheet: SheetReader, body: Cursor): void {
  const ref = nameOfArea(readArea(body));
  const { address, location } = readHyperlink(body.bytes, new LittleReader(body.bytes, body.pos));
  const place = address ? location : placeOfLink(location);
  if (address || place) sheet.links.push({ ref, address, location: place });
}

const margin =
  (side: keyof SheetReader['margins']) =>
  (sheet: SheetReader, body: Cursor): void => {
    sheet.margins[side] = body.double();
  };
/** One of the things that a sheet is protected from. */
const protects =
  (name: string) =>
  (sheet: SheetReader, body: Cursor): void => {
    if (body.short()) sheet.protection[name] = 1;
  };
const prints =
  (name: string) =>
  (sheet: SheetReader, body: Cursor): void => {
    if (body.short()) sheet.printOptions[name] = 1;
  };
const text = (body: Cursor): string => (body.left > 0 ? body.text(body.form.isOld ? 1 : 2) : '');

function readTruth(sheet: SheetReader, body: Cursor, isOldest = false): void {
  const cell = sheet.addCell(body, isOldest);
  const value = body.byte();
  Object.assign(cell, body.byte() ? { type: 'e', value: errorName(value) } : { type: 'b', value });
}

/** A cell with the last result of its formula; texts follow in a record of their own. */
function readResult(sheet: SheetReader, body: Cursor): CellRecord {
  const cell = sheet.addCell(body);
  const [kind, , value = 0] = body.bytes.subarray(body.pos);
  const isNumber = body.bytes[body.pos + 6] !== 0xff || body.bytes[body.pos + 7] !== 0xff;
  const number = body.double();
  if (isNumber) cell.value = number;
  else if (kind === 1) Object.assign(cell, { type: 'b', value });
  else if (kind === 2) Object.assign(cell, { type: 'e', value: errorName(value) });
  else Object.assign(cell, { type: 'str', value: '' });
  return cell;
}

function readFormula(sheet: SheetReader, body: Cursor): void {
  const cell = readResult(sheet, body);
  // The first programs wrote formulas in another way: what came of them is there.
  if (body.form.isEarly) return;
  body.skip(6);
  const length = body.short();
  cell.formula = { body, length };
}

function readResultText({ last }: SheetReader, body: Cursor, lengthBytes: 1 | 2 = 2): void {
  if (last?.type === 'str') last.value = lastText(body, lengthBytes === 1 ? body.byte() : body.short()).text;
}

type SheetRecord = (sheet: SheetReader, body: Cursor) => void;
const ofFirstWindow =
  (read: SheetRecord): SheetRecord =>
  (sheet, body) => {
    if (sheet.windows < 2) read(sheet, body);
  };

const readView = ofFirstWindow((sheet, body) => {
  sheet.view = body.short();
  sheet.corner = { row: body.short(), column: body.short() };
  if (!body.form.isOld && body.left >= 2) sheet.gridColor = body.short();
});

export const sheetRecords: Handlers<SheetReader> = {
  ...pivotRecords,
  ...listRecords,
  ...belongingRecords,
  [Kind.Row]: (sheet, body) => {
    const index = body.short();
    body.skip(4);
    const height = body.short();
    body.skip(4);
    sheet.rows.set(index, { height, options: body.long() });
  },
  [Kind.Number]: (sheet, body) => {
    sheet.addCell(body).value = body.double();
  },
  [Kind.Rk]: (sheet, body) => {
    sheet.addCell(body).value = unpackRk(body.long());
  },
  [Kind.ManyRk]: (sheet, body) => {
    const row = body.short();
    for (let column = body.short(); body.left > 2; column++)
      sheet.cells.push({ row, column, format: body.short(), value: unpackRk(body.long()) });
  },
  [Kind.Blank]: (sheet, body) => void sheet.addCell(body),
  [Kind.ManyBlanks]: (sheet, body) => {
    const row = body.short();
    for (let column = body.short(); body.left > 2; column++) sheet.cells.push({ row, column, format: body.short() });
  },
  [Kind.SharedLabel]: (sheet, body) => {
    Object.assign(sheet.addCell(body), { type: 's', value: body.long() });
  },
  [Kind.Label]: (sheet, body) => {
    Object.assign(sheet.addCell(body), { type: 's', value: sheet.book.addString(lastText(body, body.short())) });
  },
  [Kind.RichLabel]: (sheet, body) => {
    const cell = sheet.addCell(body);
    const { text } = lastText(body, body.short(), true);
    // Its fonts stand behind it.
    const next = (): number => (body.form.isOld ? body.byte() : body.short());
    const runs = body.left > 0 ? Array.from({ length: next() }, () => ({ start: next(), font: next() })) : [];
    Object.assign(cell, { type: 's', value: sheet.book.addString({ text, runs }) });
  },
  // Some programs write these into newer files, too.
  [Kind.OldestInteger]: (sheet, body) => {
    sheet.addCell(body, true).value = body.short();
  },
  [Kind.OldestNumber]: (sheet, body) => {
    sheet.addCell(body, true).value = body.double();
  },
  [Kind.OldestLabel]: (sheet, body) => {
    Object.assign(sheet.addCell(body, true), { type: 's', value: sheet.book.addString(body.letters(body.byte())) });
  },
  [Kind.OldestTruth]: (sheet, body) => readTruth(sheet, body, true),
  [Kind.Truth]: (sheet, body) => readTruth(sheet, body),
  // Some programs write today's formulas under the older numbers.
  [Kind.OlderFormula]: readFormula,
  [Kind.OldFormula]: readFormula,
  [Kind.Formula]: readFormula,
  [Kind.FormulaText]: readResultText,
  [Kind.OldestFormulaText]: (sheet, body) => readResultText(sheet, body, 1),
  [Kind.SharedFormula]: (sheet, body) => {
    const [row] = [body.short(), body.short()];
    const column = body.byte();
    body.skip(3);
    const length = body.short();
    // Cells name the first one of those that share it, or the first one that has it.
    const { last } = sheet;
    for (const name of [key(row, column), last && key(last.row, last.column)])
      if (name !== undefined) sheet.sharedFormulas.set(name, { body, length });
  },
  [Kind.ArrayFormula]: (sheet, body) => {
    const [r1, r2, c1, c2] = [body.short(), body.short(), body.byte(), body.byte()];
    body.skip(6);
    const length = body.short();
    const ref = nameOfArea({ first: { row: r1, column: c1 }, last: { row: r2, column: c2 } });
    sheet.arrayFormulas.set(key(r1, c1), { body, length, ref });
  },
  [Kind.MergedCells]: (sheet, body) => {
    sheet.merged.push(...readAreas(body).map(nameOfArea));
  },
  [Kind.Column]: (sheet, body) => {
    const [first, last, width, style, options] = [body.short(), body.short(), body.short(), body.short(), body.short()];
    sheet.columns.push(
      xml('col', {
        min: first + 1,
        // Sheets are wider now: what goes to the end does so there, too.
        max: last >= 255 ? columnLimit : last + 1,
        width: width / 256,
        style: style || undefined,
        hidden: options & 1 ? 1 : undefined,
        customWidth: 1,
        outlineLevel: (options >> 8) & 7 || undefined,
        collapsed: options & 0x1000 ? 1 : undefined,
      }),
    );
  },
  [Kind.DefaultWidth]: (sheet, body) => {
    sheet.defaultWidth = body.short();
  },
  [Kind.DefaultHeight]: (sheet, body) => {
    sheet.areRowsHidden = (body.short() & 2) !== 0;
    sheet.defaultHeight = body.short();
  },
  [Kind.View]: (sheet, body) => {
    sheet.windows++;
    readView(sheet, body);
  },
  [Kind.Pane]: ofFirstWindow((sheet, body) => {
    const [x, y, row, column] = [body.short(), body.short(), body.short(), body.short()];
    sheet.pane = { x, y, row, column, active: body.left > 0 ? body.byte() : 0 };
  }),
  [Kind.Zoom]: ofFirstWindow((sheet, body) => {
    const [part, whole] = [body.short(), body.short()];
    if (whole > 0) sheet.zoom = Math.min(400, Math.max(10, Math.round((100 * part) / whole)));
  }),
  [Kind.SheetSettings]: (sheet, body) => {
    const flags = body.short();
    sheet.isFitted = (flags & 0x100) !== 0;
    if (!(flags & 0x40)) sheet.outline['summaryBelow'] = 0;
    if (!(flags & 0x80)) sheet.outline['summaryRight'] = 0;
  },
  [Kind.LeftMargin]: margin('left'),
  [Kind.RightMargin]: margin('right'),
  [Kind.TopMargin]: margin('top'),
  [Kind.BottomMargin]: margin('bottom'),
  [Kind.Header]: (sheet, body) => {
    sheet.header = text(body);
  },
  [Kind.Footer]: (sheet, body) => {
    sheet.footer = text(body);
  },
  [Kind.PageSetup]: (sheet, body) => {
    const [paper, scale, firstPageNumber, fitToWidth, fitToHeight, options] = [
      ...[body.short(), body.short(), body.short(), body.short(), body.short(), body.short()],
    ] as [number, number, number, number, number, number];
    let copies = 1;
    if (body.left >= 22) {
      body.skip(4);
      Object.assign(sheet.margins, { header: body.double(), footer: body.double() });
      copies = body.short();
    }
    // A sheet that was never set up for a printer says nothing of its paper.
    const isSetUp = (options & 4) === 0;
    sheet.page = xml('pageSetup', {
      paperSize: isSetUp && paper ? paper : sheet.book.usualPaper,
      scale: isSetUp && scale >= 10 && scale <= 400 && scale !== 100 ? scale : undefined,
      firstPageNumber: options & 0x80 ? firstPageNumber : undefined,
      fitToWidth: fitToWidth === 1 ? undefined : fitToWidth,
      fitToHeight: fitToHeight === 1 ? undefined : fitToHeight,
      pageOrder: options & 1 ? 'overThenDown' : undefined,
      orientation: isSetUp ? (options & 2 ? 'portrait' : 'landscape') : undefined,
      useFirstPageNumber: options & 0x80 ? 1 : undefined,
      blackAndWhite: options & 8 ? 1 : undefined,
      draft: options & 0x10 ? 1 : undefined,
      cellComments: options & 0x20 ? (options & 0x200 ? 'atEnd' : 'asDisplayed') : undefined,
      errors: [undefined, 'blank', 'dash', 'NA'][(options >> 10) & 3],
      copies: isSetUp && copies > 1 ? copies : undefined,
    });
  },
  [Kind.RowBreaks]: (sheet, body) => {
    for (let count = body.short(); count > 0; count--) {
      sheet.breaks.push(xml('brk', { id: body.short(), max: 16_383, man: 1 }));
      if (!body.form.isOld) body.skip(4);
    }
  },
  [Kind.ColumnBreaks]: (sheet, body) => {
    for (let count = body.short(); count > 0; count--) {
      sheet.columnBreaks.push(xml('brk', { id: body.short(), max: 1_048_575, man: 1 }));
      if (!body.form.isOld) body.skip(4);
    }
  },
  [Kind.CalculationMode]: ({ book }, body) => {
    const mode = body.signedShort();
    book.calculation['calcMode'] = mode === 0 ? 'manual' : mode < 0 ? 'autoNoTable' : undefined;
  },
  [Kind.ReferenceMode]: ({ book }, body) => {
    if (!body.short()) book.calculation['refMode'] = 'R1C1';
  },
  [Kind.Repetition]: ({ book }, body) => {
    if (body.short()) book.calculation['iterate'] = 1;
  },
  [Kind.CalculationCount]: ({ book }, body) => {
    const count = body.short();
    if (count !== 100) book.calculation['iterateCount'] = count;
  },
  [Kind.CalculationChange]: ({ book }, body) => {
    const change = body.double();
    if (change !== 0.001) book.calculation['iterateDelta'] = change;
  },
  [Kind.PrintHeadings]: prints('headings'),
  [Kind.PrintGrid]: prints('gridLines'),
  [Kind.CenterAcross]: prints('horizontalCentered'),
  [Kind.CenterDown]: prints('verticalCentered'),
  [Kind.SheetColor]: (sheet, body) => {
    body.skip(16);
    const color = body.long() & 0x7f;
    if (color !== noColor) sheet.tabColor = sheet.book.styles.indexedColor('tabColor', color);
  },
  [Kind.FurtherHeaders]: (sheet, body) => {
    body.skip(28);
    const flags = body.short();
    const lengths = [body.short(), body.short(), body.short(), body.short()];
    sheet.headersOf = { differentOddEven: flags & 1 ? 1 : undefined, differentFirst: flags & 2 ? 1 : undefined };
    for (const [index, part] of ['evenHeader', 'evenFooter', 'firstHeader', 'firstFooter'].entries())
      if (lengths[index]) sheet.furtherHeaders.push(xml(part, {}, body.text()));
  },
  [Kind.CodeName]: (sheet, body) => {
    sheet.codeName = body.text();
  },
  [Kind.Levels]: (sheet, body) => {
    body.skip(4);
    // Their numbers are one higher.
    const [rows, columns] = [body.short(), body.short()];
    sheet.levels = { outlineLevelRow: Math.max(rows - 1, 0), outlineLevelCol: Math.max(columns - 1, 0) };
  },
  [Kind.StandardWidth]: (sheet, body) => {
    sheet.standardWidth = body.short();
  },
  [Kind.Selection]: ofFirstWindow((sheet, body) => {
    const pane = body.byte();
    const active = nameOf({ row: body.short(), column: body.short() });
    body.skip(2);
    const areas = Array.from({ length: body.left >= 2 ? body.short() : 0 }, () => {
      const [top, bottom, left, right] = [body.short(), body.short(), body.byte(), body.byte()];
      return nameOfArea({ first: { row: top, column: left }, last: { row: bottom, column: right } });
    });
    sheet.selections.set(pane, { active, all: areas.join(' ') || active });
  }),
  [Kind.LinkTip]: (sheet, body) => {
    body.skip(10);
    const link = sheet.links.at(-1);
    if (link) link.tooltip = utf16.decode(body.take(body.left)).replace(/\0.*$/s, '');
  },
  /** What people may do although the sheet is protected. */
  [Kind.Allowed]: (sheet, body) => {
    body.skip(12);
    if (body.short() !== protectedThings) return;
    body.skip(1);
    // Some programs say nothing more.
    if (!body.long()) return;
    const flags = body.long();
    for (const [bit, name] of allowable.entries()) {
      const isAllowed = ((flags >>> (bit + 2)) & 1) !== 0;
      if (name.startsWith('select')) sheet.protection[name] = isAllowed ? undefined : 1;
      else if (isAllowed) sheet.protection[name] = 0;
    }
  },
  [Kind.Protect]: protects('sheet'),
  [Kind.ObjectProtection]: protects('objects'),
  [Kind.ScenarioProtection]: protects('scenarios'),
  [Kind.Password]: (sheet, body) => {
    sheet.protection['password'] = passwordKey(body.short());
  },
  [Kind.FilterCount]: (sheet) => {
    sheet.hasFilter = true;
  },
  [Kind.Filter]: ({ filters }, body) => filters.read(body, unpackRk),
  [Kind.LaterFilter]: ({ filters }, body) => filters.beginList(body),
  [Kind.FurtherData]: ({ filters }, body) => filters.addToList(body, unpackRk),
  [Kind.ConditionalFormat]: (sheet, body) => sheet.rules.readCells(body),
  [Kind.Condition]: (sheet, body) => sheet.rules.readCondition(body),
  [Kind.NewerConditionalFormat]: (sheet, body) => sheet.rules.readNewerCells(body),
  [Kind.NewerCondition]: (sheet, body) => sheet.rules.readNewerCondition(body),
  [Kind.ConditionAddition]: (sheet, body) => sheet.rules.readAddition(body),
  [Kind.Validation]: (sheet, body) => sheet.rules.readValidation(body),
  // A box over the cells, its text, and the cell whose note that is
  [Kind.Object]: (sheet, body) => {
    body.skip(4);
    const [kind, id] = [body.short(), body.short()];
    if (body.form.isOld) {
      body.skip(2);
      const next = (): number => body.short();
      const [from, to] = [readCorner(next), readCorner(next)];
      sheet.olderObjects.push({ id, from, to, shape: readOlderShape(kind, body) });
      return;
    }
    const flags = body.short();
    const object: SheetObject = { kind, id, isOpen: !(flags & 1), isUnprinted: !(flags & 0x10) };
    // Shapes find their objects by the order of these, damaged ones included.
    sheet.objects.push(object);
    sheet.drawing.push(...drawingBehind(body));
    object.embedded = readEmbedded(body, (part) => formulaOfObject(part, sheet.book));
    object.control = readControl(body, sheet.book);
    object.macro = readMacro(body, sheet.book);
  },
  [Kind.OlderPicture]: (sheet, body) => {
    const object = sheet.olderObjects.at(-1);
    const kind = body.short();
    body.skip(6);
    if (!object) return;
    if (kind === bitmap) object.picture = withBitmapHead(body.take(body.left));
    else if (kind === metafile) {
      // Its size stands before it, in the form in which pictures were handed from program to program.
      body.skip(metafileSize);
      object.picture = body.take(body.left);
    }
  },
  [Kind.Corners]: (sheet, body) => {
    const shape = sheet.olderObjects.at(-1)?.shape;
    if (shape) readCorners(shape, body);
  },
  [Kind.TextObject]: (sheet, body) => {
    const object = sheet.objects.at(-1);
    if (!object || body.form.isOld) return;
    sheet.drawing.push(...drawingBehind(body, true));
    const words = readBoxText(body, sheet.book);
    if (words) sheet.texts.set(object.id, words);
  },
  // The end of a chart, which is an object, too.
  [Kind.End]: (sheet, body) => void sheet.drawing.push(...drawingBehind(body)),
  [Kind.Note]: (sheet, body) => {
    const place = { row: body.short(), column: body.short() };
    if (body.form.isOld) {
      const object = -sheet.notes.length - 1;
      const length = body.short();
      sheet.texts.set(object, {
        ...body.letters(Math.min(length, body.left)),
        ...{ align: undefined, anchor: undefined },
      });
      sheet.notes.push({ ...place, author: '', object });
      return;
    }
    const isShown = (body.short() & 2) !== 0;
    sheet.notes.push({ ...place, isShown, object: body.short(), author: body.text() });
  },
  [Kind.Link]: readLink,
  // Older files tell in each sheet which others it reads from.
  [Kind.SheetReferences]: ({ book }, body) => {
    if (body.form.isOld) book.olderLinks.read(body);
  },
  [Kind.ForeignCells]: ({ book }, body) => book.olderLinks.readCells(body),
  [Kind.HeaderPictures]: (sheet, body) => void sheet.headerDrawing.push(body.bytes.subarray(headerPicturesAt)),
  [Kind.Drawing]: (sheet, body) => void sheet.drawing.push(body.bytes),
};
