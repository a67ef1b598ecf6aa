/*
 * Turns one table of an OpenDocument spreadsheet into the worksheet element of an xlsx package.
 * `root` drives the work: columns come first, because rows compare their cells with the column
 * styles; rows follow and are serialized at once into a buffer, while merges, links, notes,
 * drawings and ranges of rules gather in fields; the parts made from these fields come last.
 * Nothing is reset, so a writer serves a single table and a single call of `root`. The counter of
 * copies is passed in and can be shared between writers.
 */
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { named } from '#pravik/common/base/named.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../../binary/state.ts';
import type { EmbeddedObject } from '../../package/embeddedPart.ts';
import { spreadRules } from '../../xlsx/conditionalFormats.ts';
import { sinkExtensions } from '../../xlsx/extensions.ts';
import { addNotes, type Note } from '../../xlsx/newNotes.ts';
import { newObjects, type PlacedObject } from '../../xlsx/newObjects.ts';
import { type ControlParts, spreadControls } from '../../xlsx/objects.ts';
import { writeElement, XmlElement, xml } from '../../xml/XmlElement.ts';
import { plainComment } from '../base/annotations.ts';
import { Blanks } from '../base/Blanks.ts';
import { controlsOf } from '../base/formControls.ts';
import { hexColor, inEmu, points } from '../base/measures.ts';
import { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import { Properties } from '../base/StyleSheet.ts';
import { scriptOf } from '../base/scripts.ts';
import { boxOf } from '../drawing/placement.ts';
import { ShapeNumbers, ShapeWriter } from '../drawing/ShapeWriter.ts';
import { pictureBehind } from '../drawing/surfaces.ts';
import { type CellStyles, fontElement } from './CellStyles.ts';
import { withPlainLines } from './cellLines.ts';
import { type CellPlace, periodElement, placeOf, ruleElement, scaleElement } from './conditions.ts';
import { controlRecord } from './controls.ts';
import { durationOf, earlyDate, isFrom1904, serialOf } from './dates.ts';
import { columnName, formulaToA1, isQuestion, placeOfLink, referenceToA1 } from './formulas.ts';
import { InputTables, isInputTable } from './inputTables.ts';
import { groupingOf, type Line, linesOf } from './lines.ts';
import type { OtherBooks } from './OtherBooks.ts';
import { sheetPages } from './pages.ts';
import { sheetProtection } from './protection.ts';
import { addRange, type CellRange, cornerOf, rangesName } from './ranges.ts';
import { sparklineExtension } from './sparklines.ts';
import { validationElement } from './validations.ts';

/**
 * The size of an xlsx sheet, whose last cell is XFD1048576. Repeat counts are clipped to it.
 */
const lastColumn = 16_384;
const lastRow = 1_048_576;
/** Cells that stand in one place alone: copies of their row are made one by one. */
const isBound = (cell: OdfElement): boolean =>
  cell.attributes.some((name) => /^table:number-(matrix-)?(rows|columns)-spanned$/.test(name)) ||
  cell.children.some(({ name }) => name.startsWith('draw:')) ||
  !cell.descendants('text:a').next().done;

/** The attributes that hold the values of cells, by their kinds. */
const valueNames: Readonly<Record<string, string | undefined>> = named({
  float: 'office:value',
  percentage: 'office:value',
  currency: 'office:value',
  date: 'office:date-value',
  time: 'office:time-value',
  boolean: 'office:boolean-value',
});

/** Rows without values that are repeated more often only fill the sheet. */
const mostEmptyRows = 500;
/**
 * A style alone is no value, but any child is, such as a note or a drawing.
 */
const hasValues = (row: OdfElement): boolean =>
  row.children.some(
    (cell) =>
      cell.get('office:value-type') !== undefined ||
      cell.get('table:formula') !== undefined ||
      cell.children.length > 0,
  );
/** Whether a row or column is hidden. */
const isHiddenLine = (line: OdfElement): boolean => (line.get('table:visibility') ?? 'visible') !== 'visible';
/** Sheets had fewer columns in older programs. */
const formerLastColumns = [256, 1024];
/** More cells than these fit into no memory. */
const mostCells = 3_000_000;
/** What a workbook may ask for in a few bytes: of cells that only repeat others, more are in no real one. */
const mostCopies = 1_000_000;
/** The same for what they hold, in bytes. */
const mostCopied = 48_000_000;

/** Counts the cells of a workbook that repeat others. */
export class CellCopies {
  private count = 0;
  private size = 0;

  /**
   * One of the two limits is enough, and reaching it exactly is still allowed.
   */
  get areTooMany(): boolean {
    return this.count > mostCopies || this.size > mostCopied;
  }

  add(count: number, size: number): void {
    this.count += count;
    this.size += size;
  }
}

/**
 * Breaks before columns are dropped beyond this number.
 */
const mostBreaks = 1000;
/** More cells in a row than these fill the sheet to its end, and have no picture. */
const mostFilled = 1000;

/** How wide the digits of a font are, for its size. Most have those of Arial. */
const digitShares: Readonly<Record<string, number>> = named({
  ...{ Calibri: 0.507, Carlito: 0.507, 'Times New Roman': 0.5, 'Liberation Serif': 0.5 },
  ...{ Verdana: 0.636, 'DejaVu Sans': 0.636, 'Courier New': 0.6, 'Liberation Mono': 0.6 },
});
/** Columns that say nothing are as wide as a date needs. */
const usualWidth = 64;
/**
 * Texts that may stand in a cell of type `e`. Anything else that begins with `#` must not be
 * written with that type.
 */
const errors = /^#(N\/A|VALUE!|REF!|DIV\/0!|NUM!|NAME\?|NULL!)$/;
/** The name of one in any language. */
const shownError = /^#[¡¿]?\p{Lu}+(\/(\p{Lu}+|0))?[!?]?$/u;
/**
 * Codes that are not listed here stay as they are, fail the test of `errors` and so leave the cell
 * without a value.
 */
const internalErrors: Readonly<Record<string, string>> = named({
  'Err:502': '#VALUE!',
  'Err:503': '#NUM!',
  'Err:508': '#NAME?',
  'Err:511': '#VALUE!',
});

/**
 * In points, for lines whose style gives no size and for those after the last line of the table.
 */
const usualSize = { row: 12.8, column: 64 } as const;

/** The place of a corner in a cell, in points. */
const cornerElement = (name: string, { row, column }: CellPlace, x: number, y: number): XmlElement =>
  xml(
    name,
    {},
    xml('xdr:col', {}, String(column - 1)),
    xml('xdr:colOff', {}, String(Math.max(inEmu(x), 0))),
    xml('xdr:row', {}, String(row - 1)),
    xml('xdr:rowOff', {}, String(Math.max(inEmu(y), 0))),
  );

/** What is drawn on a sheet. */
interface Drawn {
  readonly node: OdfElement;
  /**
   * Missing for the shapes of the table itself, which are placed by their distance from the corner
   * of the sheet.
   */
  readonly cell?: CellPlace;
  /** It fills the cells from the first to the one before this. */
  readonly end?: CellPlace;
  /** There are letters below it. */
  readonly isClear?: boolean;
}

/** Where a drawing ends that changes its size with the cells; nothing for one that keeps it. */
function endOf({ node, end }: Drawn): XmlElement | undefined {
  // A given end lies on the border of its cell, without an offset. Otherwise the address in the
  // document decides, and without one the caller falls back to the size of the drawing.
  if (end) return cornerElement('xdr:to', end, 0, 0);
  const place = placeOf(node.get('table:end-cell-address'));
  const side = (name: string): number => points(node.get(`table:end-${name}`)) ?? 0;
  return place && cornerElement('xdr:to', place, side('x'), side('y'));
}

/** Writes one table of a spreadsheet. */
export class SheetWriter {
  private readonly table: OdfElement;
  private readonly pack: OdfPackage;
  private readonly formats: CellStyles;
  /**
   * `row` fills this and the lists of links, drawings and notes, so they are complete only once
   * the rows are written.
   */
  private readonly merges: XmlElement[] = [];
  private readonly hyperlinks: XmlElement[] = [];
  /**
   * Filled while `drawing` writes its shapes, and read after that.
   */
  private readonly objects: PlacedObject[] = [];
  /** What people press, tick and choose from. */
  private controls: ControlParts | undefined;
  private readonly drawings: Drawn[] = [];
  /** The pictures that cells have behind them, by their styles. */
  private readonly grounds = new Map<string, OdfElement | undefined>();
  /** The first rows below such pictures, by their styles and columns. */
  private readonly filled = new Map<string, number>();
  /**
   * The ranges of cells by the name of their style, for styles that have conditions.
   */
  private readonly conditional = new Map<string, CellRange[]>();
  /**
   * The ranges of cells by the name of their rule for entries.
   */
  private readonly validated = new Map<string, CellRange[]>();
  /** The formulas of blocks that work something out for several values, by the cells that have them there. */
  private inputTables: ReadonlyMap<string, XmlElement | undefined> | undefined;
  private readonly notes: Note[] = [];
  private readonly links: TargetLinks;
  private readonly otherBooks: OtherBooks;
  /** The styles of cells that name none. */
  private readonly columnStyles: string[] = [];
  /** Those of whole columns, as far as the sheet goes. */
  private readonly wholeColumns: string[] = [];
  private readonly lines: readonly Line[];
  /** Rows and columns before which a page ends. */
  private readonly breaks = { row: [] as number[], col: [] as number[] };
  private readonly isFrom1904: boolean;
  /**
   * Counts the cells that `row` makes. Rows that are written again from the same element count in
   * `copies` instead.
   */
  private cells = 0;
  /** Points: widths of columns count in digits of the usual font. */
  private readonly digitWidth: number;

  constructor(
    table: OdfElement,
    pack: OdfPackage,
    formats: CellStyles,
    links: TargetLinks,
    otherBooks: OtherBooks,
    private readonly copies: CellCopies,
  ) {
    this.table = table;
    this.pack = pack;
    this.formats = formats;
    this.links = links;
    this.otherBooks = otherBooks;
    this.lines = linesOf(table, 'row');
    this.isFrom1904 = isFrom1904(pack);
    const usual = pack.contentStyles.properties('table-cell', 'Default', 'text');
    // With 10 points and a font that is not listed, a digit is 5.56 points wide. A column of 64
    // points then gets 2947/256, about 11.51 digits.
    this.digitWidth = (usual.fontSize() ?? 10) * (digitShares[pack.contentStyles.font(usual) ?? ''] ?? 0.556);
  }

  /**
   * What fills the sheet below its last values tells how whole columns look, in each column by its style or else by that of
   * the column. Where a table ends before, its columns speak for their own rows alone.
   */
  private fillingStyles(): readonly (string | undefined)[] | undefined {
    // More than 500 repeats without values, as in the test by which `root` leaves rows out: the
    // looks of those rows survive through the columns.
    const isFilling = ({ node }: Line): boolean =>
      node.count('table:number-rows-repeated', 1, lastRow) > mostEmptyRows && !hasValues(node);
    const row = this.lines.findLast(isFilling)?.node;
    if (!row) return undefined;
    // Columns count from 1, so index 0 is taken by nothing.
    const styles: (string | undefined)[] = [undefined];
    for (const cell of row.children) {
      const count = cell.count('table:number-columns-repeated', 1, lastColumn);
      const style = cell.get('table:style-name') ?? row.get('table:default-cell-style-name');
      // Stops at index 16384, however often the cells claim to be repeated.
      for (let i = 0; i < count && styles.length <= lastColumn; i++) styles.push(style);
    }
    return styles;
  }

  /**
   * Besides its elements this sets `columnStyles`, `wholeColumns` and the breaks of columns. `row`
   * reads the first two, so it must not run before this.
   */
  private columns(): XmlElement[] {
    const styles = this.pack.contentStyles;
    const filling = this.fillingStyles();
    let at = 1;
    const elements = linesOf(this.table, 'column').flatMap((line) => {
      const column = line.node;
      // Clipped to what is left of the sheet: from column 16000 on, a count of 1024 becomes 385.
      const count = Math.min(column.count('table:number-columns-repeated', 1, lastColumn), lastColumn + 1 - at);
      if (count < 1) return [];
      const properties = styles.properties('table-column', column.get('table:style-name'), 'table-column');
      const width = points(properties.get('style:column-width'));
      const style = column.get('table:default-cell-style-name') ?? 'Default';
      const endsPage = properties.get('fo:break-before') === 'page';
      const equal: XmlElement[] = [];
      // The loop moves the outer `at`, which therefore stands at the first column of the next line
      // when it ends.
      for (const end = at + count; at < end; at++) {
        // Cells that go on to the last column are not written one by one.
        const whole = filling ? (filling[at] ?? style) : count > mostFilled ? style : 'Default';
        // This style is for cells that name none, while `wholeColumns` is what the `col` element
        // shows. Where the two differ, `row` has to write even empty cells.
        this.columnStyles[at] = style;
        this.wholeColumns[at] = whole;
        // No page can end before the first column.
        if (endsPage && at > 1 && this.breaks.col.length < mostBreaks) this.breaks.col.push(at);
        // Neighbours with the same look share one element. The list begins empty for each line, so
        // columns of different widths or groups are not joined.
        if (equal.length && whole === this.wholeColumns[at - 1]) equal.at(-1)!.set('max', at);
        else
          equal.push(
            xml('col', {
              min: at,
              max: at,
              width: Math.round(((width ?? usualWidth) / this.digitWidth) * 256) / 256,
              style: this.formats.format(whole) || undefined,
              hidden: isHiddenLine(column) ? 1 : undefined,
              customWidth: 1,
              ...groupingOf(line),
            }),
          );
      }
      return equal;
    });
    // What went to the end of a sheet does so in a wider one.
    if (formerLastColumns.includes(at - 1)) elements.at(-1)!.set('max', lastColumn);
    return elements;
  }

  /**
   * Gathers the runs of all paragraphs, with a line feed between paragraphs. If no run has a look
   * of its own, a single `t` is returned, otherwise one `r` for each run. Links found on the way
   * are recorded for the cell.
   */
  private text(cell: OdfElement, reference: string): XmlElement[] {
    const styles = this.pack.contentStyles;
    const runs: { text: string; properties: Properties }[] = [];
    const base = styles.properties('table-cell', cell.get('table:style-name'), 'text');
    cell.all('text:p').forEach((paragraph, index) => {
      const blanks = new Blanks(true);
      const add = (text: string, properties: Properties): void => {
        const last = runs[runs.length - 1];
        // Compares the objects and not what they hold: pieces are joined when they were handed the
        // very same properties. Empty text starts no run.
        if (last && last.properties === properties) last.text += text;
        else if (text) runs.push({ text, properties });
      };
      // Goes down into nested spans and hands on the look so far. Of ruby text only the base is
      // kept, since a cell has one line of letters for it.
      const walk = (content: readonly (OdfElement | string)[], properties: Properties): void => {
        for (const part of content) {
          if (!(part instanceof OdfElement)) add(blanks.take(part), properties);
          else if (part.name === 'text:s') {
            blanks.interrupt();
            // One element can ask for many spaces, so the count is limited to 1000.
            add(' '.repeat(part.count('text:c', 1, 1000)), properties);
          } else if (part.name === 'text:line-break') add('\n', properties);
          else if (part.name === 'text:tab') add('\t', properties);
          else if (part.name === 'text:ruby') walk(part.child('text:ruby-base')?.content ?? [], properties);
          else {
            // Recorded before the text of the link is walked, so the first link of a cell is the
            // one that stays.
            if (part.name === 'text:a') this.link(reference, part);
            // A span that sets nothing passes on the same object, which lets `add` join its text
            // with the run before.
            const own = styles.properties('text', part.get('text:style-name'), 'text');
            walk(part.content, own.isEmpty ? properties : own.over(properties));
          }
        }
      };
      if (index > 0) add('\n', Properties.none);
      walk(paragraph.content, Properties.none);
    });
    const text = (value: string): XmlElement => xml('t', { 'xml:space': 'preserve' }, value);
    // This also holds without any runs, and then gives one empty `t`.
    if (runs.every(({ properties }) => properties.isEmpty)) return [text(runs.map((run) => run.text).join(''))];
    // What a run leaves open comes from the look of the cell.
    return runs.map((run) => xml('r', {}, fontElement(run.properties.over(base), styles, 'rPr'), text(run.text)));
  }

  /** A cell has one link there. */
  private link(ref: string, link: OdfElement | undefined): void {
    // Looking at the last entry is enough, because the links of one cell are recorded one after
    // another. A second link for the same cell is dropped.
    const address = this.hyperlinks.at(-1)?.get('ref') === ref ? undefined : link?.get('xlink:href');
    if (!address) return;
    // An address with `#` leads to a place in this workbook; any other needs a relationship of the
    // sheet.
    const target = address.startsWith('#')
      ? { location: placeOfLink(address, this.pack) }
      : { 'r:id': this.links.link(address) };
    this.hyperlinks.push(xml('hyperlink', { ref, ...target }));
  }

  /**
   * Decides the type and the stored value of a cell from its value type, its shown text and its
   * formula. Known errors go first, then the value type is followed. A formula is kept even where
   * no result can be given with it.
   */
  private cell(cell: OdfElement, reference: string, s: number): XmlElement {
    const written = cell.get('table:formula');
    const isShown = Boolean(cell.child('text:p'));
    // A cell without a type counts as text if it has a paragraph, even an empty one. With neither
    // it matches no case below and keeps just its style and formula.
    const said = cell.get('office:value-type') ?? (isShown ? 'string' : '');
    // What is seen is there where the value is lost.
    const isLost = isShown && !written && said !== 'string' && cell.get(valueNames[said] ?? '') === undefined;
    if (isLost) this.pack.log(`the sheet "${this.table.get('table:name') ?? ''}" is damaged`);
    // A `float` that shows `5` but lacks `office:value` is thus written as the text `5`.
    const type = isLost ? 'string' : said;
    // Above zero for a cell that begins a matrix formula, which is written as an array.
    const rows = cell.count('table:number-matrix-rows-spanned', 0, lastRow);
    // From B2, two rows and three columns reach to column 2 + 3 - 1 and row 2 + 2 - 1, which gives
    // `B2:D3`. A single cell is named without a colon.
    const arrayRange = (): string => {
      const place = placeOf(reference)!;
      const end = `${columnName(place.column + cell.count('table:number-matrix-columns-spanned', 1, lastColumn) - 1)}${place.row + rows - 1}`;
      return end === reference ? reference : `${reference}:${end}`;
    };
    // Converting has a side effect: workbooks that the formula reads get their numbers through
    // `numberOf`. That is an arrow property, so it can be passed without its object.
    const formulaOf = (text: string): XmlElement =>
      xml(
        'f',
        rows > 0 ? { t: 'array', ref: arrayRange() } : {},
        formulaToA1(text, undefined, this.otherBooks.numberOf),
      );
    // The search walks through the whole table, so it waits for the first formula that needs it.
    const blocks = written && isInputTable(written) ? this.findInputTables() : undefined;
    // `has` must come before `get`, because a cell can be listed with no formula; it then gets
    // none. Cells that are not listed have theirs converted in the usual way.
    const formula = blocks?.has(reference) ? blocks.get(reference) : written ? formulaOf(written) : undefined;
    // Adds the formula found above to whatever value it is given. Style 0 is left out.
    const element = (t: string | undefined, value: string | number | undefined): XmlElement =>
      xml(
        'c',
        { r: reference, s: s || undefined, t },
        formula,
        value === undefined ? undefined : xml('v', {}, String(value)),
      );
    const shown = cell.child('text:p')?.text ?? '';
    if (cell.get('calcext:value-type') === 'error') {
      // Looks first at what is shown, so `Err:502` gives `#VALUE!`, and then at the formula, which
      // may be nothing but an error itself.
      const named = [internalErrors[shown] ?? shown, formula?.text ?? ''].find((error) => errors.test(error));
      return named ? element('e', named) : element(undefined, undefined);
    }
    switch (type) {
      case 'float':
      case 'percentage':
      case 'currency': {
        const value = cell.get('office:value');
        // Some programs write an error as zero and as text in their own language: then the formula tells which it is.
        if (!formula && value === '0' && shownError.test(shown))
          return element('e', errors.test(shown) ? shown : '#VALUE!');
        // With a formula, text that begins with `#` tells that the number is no real result;
        // without one, the number is taken as it is.
        if (!formula || !shown.startsWith('#')) {
          // What is true is a number there.
          if (formula && /^[01]$/.test(value ?? '') && isQuestion(formula.text)) return element('b', value);
          // A missing value becomes NaN here, so the formula is written without a result.
          return element(undefined, formula && !Number.isFinite(Number(value)) ? undefined : value);
        }
        // Other text with `#` is no known error, and neither it nor the number is stored.
        return errors.test(shown) ? element('e', shown) : element(undefined, undefined);
      }
      case 'date': {
        const date = cell.get('office:date-value') ?? '';
        const early = earlyDate(date, shown, this.isFrom1904);
        // Where `earlyDate` gives a text, this is stored in place of a serial number.
        return early ? element('str', early) : element(undefined, serialOf(date, this.isFrom1904));
      }
      case 'time':
        return element(undefined, durationOf(cell.get('office:time-value') ?? ''));
      case 'boolean':
        return element('b', named({ true: 1, false: 0 })[cell.get('office:boolean-value') ?? '']);
      case 'string': {
        // Needed for formulas too: their shown text is compared below, and the call records the
        // links in the cell.
        const content = this.text(cell, reference);
        // The parts are either one plain `t` or runs with a `t` inside.
        const shownText = content
          .map((part) => (part.name === 't' ? part.text : (part.child('t')?.text ?? '')))
          .join('');
        const text = cell.get('office:string-value') ?? shownText;
        const error = internalErrors[text] ?? text;
        // Programs that work nothing out leave the text away.
        if (formula && !text && cell.get('office:string-value') === undefined) return element(undefined, undefined);
        // The result of a formula is plain text of type `str`, so the looks of single runs are not
        // kept for it.
        if (formula) return errors.test(error) ? element('e', error) : element('str', text);
        // What is seen can be left out where it is the value, and a format may have added to it.
        const words = text === shownText ? content : xml('t', { 'xml:space': 'preserve' }, text);
        // The text stands in the cell itself and needs no table of shared strings.
        return xml('c', { r: reference, s: s || undefined, t: 'inlineStr' }, xml('is', {}, words));
      }
    }
    return element(undefined, undefined);
  }

  /**
   * Records cells for a conditional format, and only those whose style has a `style:map`. `rules`
   * later reads the conditions from the style by this name.
   */
  private note(style: string, from: CellPlace, to: CellPlace): void {
    const { contentStyles } = this.pack;
    const has = contentStyles.style('table-cell', style)?.node.child('style:map');
    if (!has) return;
    this.spread(this.conditional, style, from, to);
  }

  /** Adds cells to those of a rule. */
  private spread(rules: Map<string, CellRange[]>, rule: string, from: CellPlace, to: CellPlace): void {
    let ranges = rules.get(rule);
    if (!ranges) rules.set(rule, (ranges = []));
    // The list in the map is changed in place.
    addRange(ranges, from, to);
  }

  /** All cells with their places, also beyond the rows that are written. */
  private *places(): Generator<{ cell: OdfElement; from: CellPlace; to: CellPlace }> {
    let row = 1;
    for (const { node: line } of this.lines) {
      // A row repeated five times from row 3 ends at 7, and the next begins at 8.
      const end = row + line.count('table:number-rows-repeated', 1, lastRow) - 1;
      let column = 1;
      // Lines past the end of the sheet yield nothing.
      for (const cell of row > lastRow ? [] : line.children) {
        const last = column + cell.count('table:number-columns-repeated', 1, lastColumn) - 1;
        // Both ends are clipped to the sheet, but the next column is counted from the unclipped
        // `last`.
        const to = { row: Math.min(end, lastRow), column: Math.min(last, lastColumn) };
        if (column <= lastColumn) yield { cell, from: { row, column }, to };
        column = last + 1;
      }
      row = end + 1;
    }
  }

  /** The cells of each rule for entries. */
  private findValidated(): void {
    // Uses `places` and not the written rows, since a rule for entries can reach over empty rows
    // that are left out.
    for (const { cell, from, to } of this.places()) {
      const rule = cell.get('table:content-validation-name');
      if (rule) this.spread(this.validated, rule, from, to);
    }
  }

  /**
   * Walks the table once and keeps the result for later formulas. Repeated cells are added with
   * their first place alone.
   */
  private findInputTables(): ReadonlyMap<string, XmlElement | undefined> {
    if (!this.inputTables) {
      const tables = new InputTables();
      for (const { cell, from } of this.places()) tables.add(cell, from);
      this.inputTables = tables.formulas();
    }
    return this.inputTables;
  }

  /** The line in which something ends that begins in another one, and how far it reaches into that. */
  private reach(kind: 'row' | 'column', start: number, length: number): readonly [line: number, rest: number] {
    // `next` is the first line after the current group. With rows of 12.8 points, 30 points from
    // row 2 make two steps and leave 4.4, which is row 4 with an offset of 4.4.
    let [line, rest, next] = [start, length, 1];
    for (const { node } of kind === 'row' ? this.lines : linesOf(this.table, kind)) {
      next += node.count(`table:number-${kind}s-repeated`, 1, lastRow);
      // This group ends before the start.
      if (next <= line) continue;
      const look = this.pack.contentStyles.properties(`table-${kind}`, node.get('table:style-name'), `table-${kind}`);
      const isHidden = (node.get('table:visibility') ?? 'visible') !== 'visible';
      const size = isHidden
        ? 0
        : (points(look.get(kind === 'row' ? 'style:row-height' : 'style:column-width')) ?? usualSize[kind]);
      // Hidden lines have no size: they are stepped over at no cost, and nothing is divided by
      // zero.
      const steps = size > 0 ? Math.min(Math.floor(rest / size), next - line) : next - line;
      line += steps;
      rest -= steps * size;
      // The end lies inside this group. Otherwise `line` equals `next` and the following group
      // goes on from there.
      if (line < next) return [line, rest];
    }
    // The lines of the table are used up, so the rest is measured in lines of the usual size.
    return [line + Math.floor(rest / usualSize[kind]), rest % usualSize[kind]];
  }

  /**
   * Takes a distance from one cell and names the cell in which it ends, with what remains there.
   * Distances to the left or above count as zero.
   */
  private corner(name: string, cell: CellPlace, x: number, y: number): XmlElement {
    const [column, right] = this.reach('column', cell.column, Math.max(x, 0));
    const [row, down] = this.reach('row', cell.row, Math.max(y, 0));
    return cornerElement(name, { row, column }, right, down);
  }

  /**
   * Writes the drawing part and returns the reference to it. On the way it sets `controls` and
   * fills `objects`, so `newObjects` has to be called after it.
   */
  private drawing(): XmlElement | undefined {
    if (this.drawings.length === 0) return undefined;
    const id = this.links.add(Types.drawings, (links) => {
      const anchors: XmlElement[] = [];
      // One writer serves all drawings, but an object needs the place of the drawing it is in. The
      // function is therefore set anew for each drawing and called through the arrow function
      // below.
      let placeObject: (object: EmbeddedObject, picture: string) => void;
      const numbers = new ShapeNumbers();
      const place = { pack: this.pack, styles: this.pack.contentStyles, links };
      const writer = new ShapeWriter('xdr', place, (object, picture) => placeObject(object, picture), numbers);
      const records = this.drawings.flatMap(({ node, cell = { row: 1, column: 1 } }) => {
        const control =
          node.name === 'draw:control' ? controlsOf(this.pack).get(node.get('draw:control') ?? '') : undefined;
        const { x, y, width, height } = boxOf(node);
        const ends = control && [
          this.corner('xdr:from', cell, x, y),
          this.corner('xdr:to', cell, x + width, y + height),
        ];
        // Drawings that are no control, or of which no record can be made, drop out here.
        return (ends && controlRecord(control, ends)) ?? [];
      });
      this.controls = spreadControls(this.links, records);
      for (const drawn of this.drawings) {
        const { node, cell } = drawn;
        const box = boxOf(node);
        placeObject = (object, picture) => {
          const start = cell ?? { row: 1, column: 1 };
          const from = this.corner('xdr:from', start, box.x, box.y);
          const to = this.corner('xdr:to', start, box.x + box.width, box.y + box.height);
          this.objects.push({ object, picture, place: xml('xdr:twoCellAnchor', { editAs: 'oneCell' }, from, to) });
        };
        const ext = xml('xdr:ext', { cx: inEmu(box.width), cy: inEmu(box.height) });
        for (const shape of writer.shapes([node])) {
          const start = cell
            ? cornerElement('xdr:from', cell, box.x, box.y)
            : xml('xdr:pos', { x: inEmu(box.x), y: inEmu(box.y) });
          // With a cell and an end, the shape hangs on both corners. With a cell alone it has a
          // start and a size, and without a cell a position on the sheet and a size.
          const end = cell && endOf(drawn);
          const kind = end ? 'xdr:twoCellAnchor' : cell ? 'xdr:oneCellAnchor' : 'xdr:absoluteAnchor';
          // Pictures lie above the letters here: these are seen through them.
          if (drawn.isClear) shape.find('xdr:blipFill', 'a:blip')?.add(xml('a:alphaModFix', { amt: 40_000 }));
          anchors.push(xml(kind, {}, start, end ?? ext, shape, xml('xdr:clientData')));
        }
      }
      // Comes after the loop because the numbers belong to the shapes of all drawings together.
      numbers.connect();
      return xml('xdr:wsDr', {}, anchors, this.controls.standIns);
    });
    return xml('drawing', { 'r:id': id });
  }

  /** A frame with the picture that a style has behind its cells. */
  private groundOf(style: string): OdfElement | undefined {
    // Asks with `has`, because styles without a picture are stored as well, with undefined.
    if (this.grounds.has(style)) return this.grounds.get(style);
    const look = this.pack.contentStyles.properties('table-cell', style, 'table-cell');
    const image = look.child('style:background-image');
    let frame: OdfElement | undefined;
    // The picture is either linked or held in the style itself.
    if (image?.get('xlink:href') || image?.child('office:binary-data')) {
      frame = new OdfElement('draw:frame');
      // The anchor does not depend on this size: `row` gives such a frame an `end`, which `endOf`
      // prefers.
      frame.attributes.push('svg:width', '1cm', 'svg:height', '1cm');
      const picture = new OdfElement('draw:image');
      // Attributes and content go into a new element, and the node of the style keeps its own
      // lists.
      picture.attributes.push(...image.attributes);
      picture.content.push(...image.content);
      frame.content.push(picture);
    }
    this.grounds.set(style, frame);
    return frame;
  }

  /**
   * Makes the element of one row and records its merges, notes, drawings, links and page break.
   * `repeats` tells how many rows from here on look the same; it widens ranges and pictures, but
   * copies nothing. A row that would say nothing gives undefined.
   */
  private row(line: Line, number: number, repeats: number): XmlElement | undefined {
    const row = line.node;
    const properties = this.pack.contentStyles.properties('table-row', row.get('table:style-name'), 'table-row');
    const height = points(properties.get('style:row-height'));
    // No page can end before the first row.
    if (properties.get('fo:break-before') === 'page' && number > 1) this.breaks.row.push(number);
    const isFixed = properties.get('style:use-optimal-row-height') === 'false';
    const isHidden = isHiddenLine(row);
    // Covered cells stay in the list, since they take up columns too.
    const cells = row.children
      .filter(({ name }) => name === 'table:table-cell' || name === 'table:covered-table-cell')
      .map((cell) => withPlainLines(cell, this.pack.contentStyles));
    const element = new XmlElement('row', {
      r: number,
      ht: height && Math.round(height * 100) / 100,
      hidden: isHidden ? 1 : undefined,
      customHeight: isFixed ? 1 : undefined,
      ...groupingOf(line),
    });
    let at = 1;
    let rowStyle: string | undefined;
    const last = cells[cells.length - 1];
    // A last cell that is repeated so often, without text, stands for the rest of the row. Its
    // style becomes that of the row, and its cells need not be written.
    if (last && last.count('table:number-columns-repeated', 1, lastColumn) > 1000 && !last.child('text:p')) {
      const style = last.get('table:style-name');
      // If the last column shows the same style already, the row needs none.
      if (style && style !== this.wholeColumns[lastColumn]) {
        rowStyle = style;
        element.set('s', this.formats.format(style));
        element.set('customFormat', 1);
      }
    }
    for (const cell of cells) {
      // Never past the last column; cells after it end the loop.
      const count = Math.min(cell.count('table:number-columns-repeated', 1, lastColumn), lastColumn + 1 - at);
      if (count < 1) break;
      const isValue =
        cell.get('office:value-type') !== undefined ||
        cell.get('table:formula') !== undefined ||
        cell.child('text:p') !== undefined;
      // The style of the column is missing here because repeated cells can lie in columns of
      // different styles. It is looked up for each of them below.
      const own = cell.get('table:style-name') ?? row.get('table:default-cell-style-name');
      const place = { row: number, column: at };
      // One call covers the whole block of repeated rows and columns, which keeps the ranges
      // short.
      if (own) this.note(own, place, { row: number + repeats - 1, column: at + count - 1 });
      const [wide, high] = [
        cell.count('table:number-columns-spanned', 1, lastColumn),
        cell.count('table:number-rows-spanned', 1, lastRow),
      ];
      if (wide > 1 || high > 1) {
        // Two columns from B in row 3 give `B3:C3`. Spans that go past the sheet end at its
        // border.
        const ref = `${columnName(at)}${number}:${columnName(Math.min(at + wide - 1, lastColumn))}${Math.min(number + high - 1, lastRow)}`;
        this.merges.push(xml('mergeCell', { ref }));
      }
      const ground = own && count <= mostFilled ? this.groundOf(own) : undefined;
      // `filled` holds the first row below the last picture of this style in this column. A
      // picture from row 2 over three rows sets 5, so rows 3 and 4 add no second one.
      if (ground && (this.filled.get(`${own} ${at}`) ?? 0) <= number) {
        this.filled.set(`${own} ${at}`, number + Math.max(high, repeats));
        // The end is the first cell outside, hence no `- 1` as in the merges.
        const end = { row: number + Math.max(high, repeats), column: at + Math.max(wide, count) };
        this.drawings.push({ node: ground, cell: place, end, isClear: isValue });
      }
      // Drawings hang on the cell as it is counted here, from 1, while notes count rows and
      // columns from 0.
      for (const child of cell.children)
        if (/^draw:/.test(child.name)) this.drawings.push({ node: child, cell: place });
        else if (child.name === 'office:annotation')
          this.notes.push({
            row: number - 1,
            column: at - 1,
            ...plainComment(child),
            isShown: child.get('office:display') === 'true',
          });
      // Empty cells that fill a row are not made one by one; the style of the row or column stands
      // for them.
      const isFiller = !isValue && count > 1000;
      const valueType = cell.get('office:value-type');
      // Numbers that cannot be read become 0, so `format` does not get NaN.
      const value = valueType === 'float' ? Number(cell.get('office:value')) || 0 : 0;
      const lines = valueType === 'string' ? cell.all('text:p') : [];
      const script = scriptOf(lines[0]?.text ?? '');
      // Numbers have theirs in their look.
      const look = isValue ? this.pack.contentStyles.style('table-cell', own)?.node : undefined;
      // A link can also belong to the look of a cell. It is read just for cells with a value.
      const link = look?.child('style:table-cell-properties')?.child('style:hyperlink');
      for (let i = 0; i < count && !isFiller; i++) {
        const column = at + i;
        // The style of the cell or row goes before that of the column.
        const style = own ?? this.columnStyles[column] ?? 'Default';
        // An empty cell is left out if it would look as its place does anyway. The style of the
        // row is asked first, since it covers that of the columns.
        if (!isValue && style === (rowStyle ?? this.wholeColumns[column] ?? 'Default')) continue;
        // Once this limit is passed `isFull` holds, and `writeRows` makes no more rows.
        if (++this.cells > mostCells) break;
        const format = this.formats.format(style, script, lines.length > 1, valueType, value);
        const reference = `${columnName(column)}${number}`;
        element.add(this.cell(cell, reference, format));
        // Comes after `cell`, so that a link in the text is recorded first and wins over that of
        // the style.
        this.link(reference, link);
      }
      // Counts on for cells that were left out too, or later ones would move to the left.
      at += count;
    }
    // A row without cells still matters if it has a height, is hidden, belongs to a group or has a
    // style.
    return element.children.length > 0 || height || isHidden || line.level > 0 || rowStyle ? element : undefined;
  }

  /**
   * Conditions come from two places: the styles of cells, whose ranges `note` recorded while rows
   * were made, and the list of formats in the table. One priority runs through both, so rules from
   * styles go first.
   */
  private rules(): XmlElement[] {
    let priority = 1;
    const found: XmlElement[] = [];
    for (const [style, ranges] of this.conditional) {
      const sqref = rangesName(ranges);
      const first = cornerOf(ranges.map(({ from }) => from));
      const maps = this.pack.contentStyles.style('table-cell', style)?.node.all('style:map') ?? [];
      const rules = maps.flatMap((map) => {
        const base = placeOf(map.get('style:base-cell-address'));
        const rule = ruleElement(
          map.get('style:condition') ?? '',
          first,
          base,
          this.formats,
          map.get('style:apply-style-name') ?? '',
          priority,
        );
        // Conditions that give no rule use up no priority.
        if (rule) priority++;
        return rule ?? [];
      });
      if (rules.length > 0) found.push(xml('conditionalFormatting', { sqref }, rules));
    }
    for (const format of this.table.child('calcext:conditional-formats')?.children ?? []) {
      // Splits at spaces outside quotes: `'My Sheet'.A1 B2` gives two ranges and not three. The
      // name of the sheet is then cut off.
      const sqref = (format.get('calcext:target-range-address') ?? '')
        .split(/\s+(?=(?:[^']*'[^']*')*[^']*$)/)
        .map((range) => referenceToA1(range).replace(/^.*!/, ''))
        .join(' ');
      // Both corners of each range are looked at; one that cannot be read counts as A1.
      const first = cornerOf(sqref.split(/[ :]/).map((cell) => placeOf(cell) ?? { row: 1, column: 1 }));
      const rules = format.children.flatMap((node) => {
        const style = node.get('calcext:apply-style-name') ?? '';
        const base = placeOf(node.get('calcext:base-cell-address'));
        const rule =
          node.name === 'calcext:condition'
            ? ruleElement(node.get('calcext:value') ?? '', first, base, this.formats, style, priority)
            : node.name === 'calcext:date-is'
              ? periodElement(node, first, this.formats, priority)
              : scaleElement(node, priority);
        if (rule) priority++;
        return rule ?? [];
      });
      if (sqref && rules.length > 0) found.push(xml('conditionalFormatting', { sqref }, ...rules));
    }
    return found;
  }

  /**
   * Cells count for this sheet, copies for all sheets that share the counter. Too many copies in
   * one sheet therefore also stop the rows of those written later.
   */
  private get isFull(): boolean {
    return this.cells > mostCells || this.copies.areTooMany;
  }

  /** Writes a row as often as it is repeated. */
  private writeRows(out: CMemory, line: Line, number: number, repeats: number, isFilled: boolean): void {
    // Rows are made anew each time if they have no values or hold bound cells, because `row`
    // records merges, drawings and links by place. Other repeated rows are made once and then
    // renumbered.
    if (!isFilled || repeats === 1 || line.node.children.some(isBound)) {
      for (let i = 0; i < repeats && !this.isFull; i++) {
        // Rows with values stand for themselves. Empty ones pass the number of rows still to come,
        // so that one picture can reach over them all.
        const element = this.row(line, number + i, isFilled ? 1 : repeats - i);
        if (element) writeElement(out, element);
      }
      return;
    }
    const element = this.isFull ? undefined : this.row(line, number, repeats);
    if (!element) return;
    // Just the letters of each cell, as `B` from `B3`; the number of each copy is put behind them.
    const names = element.children.map((cell) => cell.get('r')!.replace(/\d+$/, ''));
    // Ends in the loop, after the last copy or at a limit.
    for (let copy = number; ; copy++) {
      const start = out.pos;
      writeElement(out, element);
      // The first writing is no copy. The size is what the buffer has grown by.
      if (copy > number) this.copies.add(names.length, out.pos - start);
      if (copy + 1 === number + repeats || this.isFull) return;
      // The element can be changed now, because the row before is already in the buffer as bytes.
      element.set('r', copy + 1);
      for (const [index, cell] of element.children.entries()) cell.set('r', `${names[index]}${copy + 1}`);
    }
  }

  private breakElement(kind: 'row' | 'col'): XmlElement | undefined {
    const count = this.breaks[kind].length;
    // A break between rows runs across the columns, and the other way round. Both count from 0, so
    // the ends are 16383 and 1048575.
    const max = (kind === 'row' ? lastColumn : lastRow) - 1;
    // The `id` names the line after which the page ends: a page that begins with row 5 gives 4.
    const breaks = this.breaks[kind].map((line) => xml('brk', { id: line - 1, max, man: 1 }));
    return count > 0 ? xml(`${kind}Breaks`, { count, manualBreakCount: count }, breaks) : undefined;
  }

  /** @param view how the sheet is shown, the range of its filter, what may be entered into cells, and the table before */
  root(
    view: XmlElement,
    filter: XmlElement | undefined,
    entryRules: readonly OdfElement[],
    sheetNumber: number,
    before: OdfElement | undefined,
  ): XmlElement {
    // Must come before the rows, which look up the styles that it sets.
    const columns = this.columns();
    // Rows are turned into bytes one after another, so their elements need not be kept together.
    const rows = new CMemory();
    let number = 1;
    let isBeyond = false;
    /** Whether the rows are shown that are left out; unknown where there are none. */
    let isRestShown: boolean | undefined;
    // These have no cell. They go first and so lie below the drawings of cells.
    for (const node of this.table.child('table:shapes')?.children ?? []) this.drawings.push({ node });
    for (const line of this.lines) {
      const row = line.node;
      const repeats = Math.min(row.count('table:number-rows-repeated', 1, lastRow), lastRow + 1 - number);
      if (repeats < 1) break;
      const isFilled = hasValues(row);
      // Programs write the rest of a sheet as empty rows, and its last row by itself: that holds nothing either.
      const isEmpty = !isFilled && !row.children.some((cell) => cell.get('table:style-name') !== undefined);
      // After a long empty stretch, single rows without style are left out as well. A row with
      // values ends the stretch and is written under its right number, as `number` goes on
      // counting.
      isBeyond = !isFilled && (repeats > mostEmptyRows || (isBeyond && isEmpty));
      // One visible row among those left out is enough. False means that all of them are hidden,
      // and then `zeroHeight` is set below.
      if (isBeyond) isRestShown ||= !isHiddenLine(row);
      else this.writeRows(rows, line, number, repeats, isFilled);
      number += repeats;
    }
    if (this.isFull) this.pack.log(`the sheet "${this.table.get('table:name') ?? ''}" has too many cells`);
    // Walking through all cells is spared where the sheet has no rules.
    if (entryRules.length) this.findValidated();
    const validations = entryRules.flatMap(
      (rule) => validationElement(rule, this.validated.get(rule.get('table:name') ?? '') ?? []) ?? [],
    );
    const look = this.pack.contentStyles.properties('table', this.table.get('table:style-name'), 'table');
    const tab = hexColor(look.get('table:tab-color') ?? look.get('tableooo:tab-color'));
    const pages = sheetPages(this.pack, this.table, before);
    const whole = [tab ? xml('tabColor', { rgb: `FF${tab}` }) : undefined, pages.fit].filter(
      (part) => part !== undefined,
    );
    if (look.get('style:writing-mode') === 'rl-tb') view.set('rightToLeft', 1);
    // Zero becomes undefined, so sheets without groups get no such attribute.
    const deepest = (lines: readonly Line[]): number | undefined =>
      lines.reduce((most, { level }) => Math.max(most, level), 0) || undefined;
    // The rows must be done by now, since they add the drawings of their cells. `newObjects` below
    // needs what this call leaves in `objects` and `controls`.
    const drawing = this.drawing();
    const ground = pictureBehind({ pack: this.pack, styles: this.pack.contentStyles, links: this.links }, look);
    const embedded = newObjects(this.links, this.objects, this.controls);
    const sparklines = sparklineExtension(this.table);
    const data = xml('sheetData');
    // The bytes of the rows are hung into the element as finished content. Without rows it stays
    // empty.
    if (rows.pos > 0) data.written = { parts: [rows.GetData()], prefixes: new Set() };
    // Leaves the whole element out where it would have no children.
    const list = (name: string, elements: readonly XmlElement[]): XmlElement | undefined =>
      elements.length > 0 ? xml(name, {}, elements) : undefined;
    // The schema of worksheets fixes the order of these children, so a new one must go to its
    // proper place. `rules` is called here, after the rows have recorded their ranges.
    const sheet = xml(
      'worksheet',
      {},
      list('sheetPr', whole),
      xml('sheetViews', {}, view),
      xml('sheetFormatPr', {
        defaultColWidth: Math.round((usualWidth / this.digitWidth) * 256) / 256,
        defaultRowHeight: 12.8,
        zeroHeight: isRestShown === false ? 1 : undefined,
        outlineLevelRow: deepest(this.lines),
        outlineLevelCol: deepest(linesOf(this.table, 'column')),
      }),
      list('cols', columns),
      data,
      sheetProtection(this.table, this.pack.log),
      filter,
      list('mergeCells', this.merges),
      ...this.rules(),
      list('dataValidations', validations),
      list('hyperlinks', this.hyperlinks),
      ...pages.elements,
      this.breakElement('row'),
      this.breakElement('col'),
      drawing,
      addNotes(this.links, this.notes, embedded.shapes),
      ground ? xml('picture', { 'r:id': this.links.picture(ground.name)[1] }) : undefined,
      embedded.list,
      embedded.controls,
      sparklines,
    );
    // Works on the finished sheet, as the next step does, so elements have to be added before
    // this.
    spreadRules(sheet, sheetNumber);
    return sinkExtensions(sheet);
  }
}
