/*
 * Turns one worksheet of a plain XML workbook into the markup of a newer sheet. read() walks the
 * sheet's children with a reader that the caller shares, makes finished markup of columns and rows
 * at once, and keeps options, rules and names for later. Cells put their merges, links and notes
 * into lists on the way, because the newer format has these outside the cells. toBytes() then
 * joins what was gathered, so it must come after read(). Formulas and ranges pass through toA1,
 * which turns R1C1 references into A1 ones.
 */
import { executeInR1C1Mode, toKeptReferences } from '#pravik/cell/base/referenceStyle.ts';
import { columnName } from '#pravik/common/base/columnNames.ts';
import { serialOf } from '../odf/sheet/dates.ts';
import type { PartLinks } from '../package/TargetPackage.ts';
import { columnLimit, rowLimit, textLimit } from '../text/sheetLimits.ts';
import { TextParts, xmlText } from '../text/TextParts.ts';
import { addNotes, type Note } from '../xlsx/newNotes.ts';
import { spreadsheetNamespace } from '../xml/namespaces.ts';
import { elementToText, type XmlElement, xml } from '../xml/XmlElement.ts';
import type { XmlTreeReader } from '../xml/XmlTreeReader.ts';
import { conditionalFormat, pageElements, type ToA1, validation } from './rules.ts';
import { isPage, type Piece, piecesOf } from './texts.ts';
import type { XmlStyles } from './XmlStyles.ts';

/** The height of the highest row, in points. */
const highestRow = 409.5;
/** Points of a digit's width in the usual font. */
const digitWidth = 5.25;

/** Some scripts write the word. */
export const isOn = (value: string | undefined): boolean => /^(1|true)$/i.test(value ?? '');
const nameOf = (row: number, column: number): string => `${columnName(column)}${row + 1}`;
/**
 * Relative references count from the given cell, from 0: "=R[-1]C" in row 4 and column 2, which is
 * C5, means C4. The equals sign goes, with a prefix such as "of:" before it, as the newer format
 * stores formulas without it.
 */
export const toA1: ToA1 = (formula, row = 0, col = 0) =>
  executeInR1C1Mode(true, () => toKeptReferences(formula.replace(/^(?:\w+:)?=/, ''), { row, col }));

/** Where the next one of a row, a cell or a column stands, from 0: some are left out. */
const placeOf = (element: XmlElement, next: number, limit: number): number =>
  Math.min(Math.max(Math.trunc(Number(element.get('ss:Index') ?? next + 1)) - 1 || 0, next), limit);
/**
 * How many more rows or columns an element covers beyond its own; missing, negative or unreadable
 * numbers give 0.
 */
const spanOf = (element: XmlElement, name = 'ss:Span'): number =>
  Math.max(Math.trunc(Number(element.get(name) ?? 0)), 0) || 0;

const joined = (pieces: readonly Piece[]): string => pieces.map(({ text }) => text).join('');

/** Reads a sheet, and writes it as a newer workbook has it. */
export class SheetReader {
  private readonly columns: string[] = [];
  private readonly rows = new TextParts();
  private readonly joined: string[] = [];
  private readonly hyperlinks: XmlElement[] = [];
  private readonly notes: Note[] = [];
  private readonly conditions: XmlElement[] = [];
  private readonly validations: XmlElement[] = [];
  private readonly breaks: string[] = [];
  private filter = '';
  private format: XmlElement | undefined;
  private options: XmlElement | undefined;
  /**
   * The first column that no ss:Column has taken yet, from 0; nextRow is the same for rows.
   * placeOf never goes back behind them.
   */
  private nextColumn = 0;
  private nextRow = 0;
  /**
   * The children of the sheet's own ss:Names, for the caller to fetch after read().
   */
  names: readonly XmlElement[] = [];

  /**
   * The reader must stand in the opened worksheet, as read() asks it for children of level 2.
   */
  constructor(
    private readonly reader: XmlTreeReader,
    private readonly styles: XmlStyles,
    private readonly links: PartLinks,
    private readonly isFrom1904: boolean,
    private readonly isProtected: boolean,
    private readonly log: (line: string) => void,
  ) {}

  read(): void {
    const { reader } = this;
    // A table is taken line by line, so that its rows need not stand in memory as one tree. The
    // other parts are small enough to be read whole.
    for (let part = reader.openChild(2); part; part = reader.openChild(2)) {
      if (part.name === 'ss:Table') {
        const [height, width] = ['ss:DefaultRowHeight', 'ss:DefaultColumnWidth'].map((name) => Number(part.get(name)));
        // Widths change from points to digits: 48 points give 48 / 5.25 = 9.143.
        this.format = xml('sheetFormatPr', {
          defaultColWidth: width ? (width / digitWidth).toFixed(3) : undefined,
          defaultRowHeight: height || 12.75,
          customHeight: height ? 1 : undefined,
        });
        for (let line = reader.openChild(3); line; line = reader.openChild(3)) {
          reader.readContent(line);
          if (line.name === 'ss:Column') this.addColumn(line);
          else if (line.name === 'ss:Row') this.addRow(line);
        }
        // The lines of the table have been taken from the reader already, so readContent must not
        // run for it.
        continue;
      }
      reader.readContent(part);
      if (part.name === 'x:WorksheetOptions') this.options = part;
      else if (part.name === 'ss:Names') this.names = part.children;
      else if (part.name === 'x:AutoFilter') this.filter = toA1(part.get('x:Range') ?? '').replaceAll('$', '');
      else if (part.name === 'x:DataValidation') this.validations.push(validation(part, toA1));
      else if (part.name === 'x:ConditionalFormatting')
        this.conditions.push(conditionalFormat(part, toA1, (css) => this.styles.addDifference(css)));
      else if (part.name === 'x:PageBreaks')
        for (const line of part.child('x:RowBreaks')?.children ?? []) {
          // A missing or unreadable row gives NaN, which fails both comparisons and adds no break.
          const row = Math.trunc(Number(line.child('x:Row')?.text));
          if (row > 0 && row < rowLimit) this.breaks.push(`<brk id="${row}" max="${columnLimit - 1}" man="1"/>`);
        }
    }
  }

  /**
   * Undefined for a sheet that is shown, which then has no such attribute.
   */
  get state(): string | undefined {
    const shown = this.options?.child('x:Visible')?.text;
    return shown === 'SheetHidden' ? 'hidden' : shown === 'SheetVeryHidden' ? 'veryHidden' : undefined;
  }

  private addColumn(column: XmlElement): void {
    // With ss:Index 3 and ss:Span 2, first is 2 and last is 4. That is written as min 3 and max 5,
    // and the next column without an index starts at 5.
    const first = placeOf(column, this.nextColumn, columnLimit);
    const last = Math.min(first + spanOf(column), columnLimit - 1);
    this.nextColumn = last + 1;
    // placeOf gives the limit itself for a place beyond the sheet.
    if (first >= columnLimit) return;
    const points = Number(column.get('ss:Width')) || 48;
    const style = this.styles.placeOf(column.get('ss:StyleID'));
    const hidden = isOn(column.get('ss:Hidden')) ? ' hidden="1"' : '';
    const width = (points / digitWidth).toFixed(3);
    this.columns.push(
      `<col min="${first + 1}" max="${last + 1}" width="${width}" customWidth="1" style="${style}"${hidden}/>`,
    );
  }

  private addRow(line: XmlElement): void {
    const row = placeOf(line, this.nextRow, rowLimit);
    // The span counts as taken rows: with ss:Index 3 and ss:Span 2, row is 2 and the next line
    // stands at 5.
    this.nextRow = row + 1 + spanOf(line);
    if (row >= rowLimit) {
      this.log('Only the first 1,048,576 rows are shown: a sheet has no more.');
      return;
    }
    // Unreadable and negative heights become 0, which leaves the attribute out below.
    const height = Math.min(Math.max(Number(line.get('ss:Height')) || 0, 0), highestRow);
    const own = line.get('ss:StyleID');
    const attributes =
      (height ? ` ht="${height}"${line.get('ss:AutoFitHeight') === '0' ? ' customHeight="1"' : ''}` : '') +
      (isOn(line.get('ss:Hidden')) ? ' hidden="1"' : '') +
      (own ? ` s="${this.styles.placeOf(own)}" customFormat="1"` : '');
    // Columns are counted anew in each row.
    let next = 0;
    const cells = line.all('ss:Cell').map((cell) => {
      const column = placeOf(cell, next, columnLimit);
      // Cells to the right that a merge covers are not in the file, so the next cell without an
      // index stands behind them. Only ss:Index moves a cell past those covered from above.
      next = column + 1 + spanOf(cell, 'ss:MergeAcross');
      return column < columnLimit ? this.writeCell(cell, row, column, own) : '';
    });
    this.rows.write(`<row r="${row + 1}"${attributes}>${cells.join('')}</row>`);
    // Rows of the span repeat the attributes but not the cells. Without attributes there is
    // nothing to repeat, and empty rows can be left out.
    for (let more = row + 1; attributes && more < Math.min(this.nextRow, rowLimit); more++)
      this.rows.write(`<row r="${more + 1}"${attributes}/>`);
  }

  /**
   * Gives the markup of one cell, and adds its merge, link and note to the lists that toBytes()
   * writes after the rows.
   */
  private writeCell(cell: XmlElement, row: number, column: number, styleOfRow: string | undefined): string {
    const place = nameOf(row, column);
    const [across, down] = [spanOf(cell, 'ss:MergeAcross'), spanOf(cell, 'ss:MergeDown')];
    if (across || down) {
      // A merge from row 0 and column 1, with 2 across and 1 down, is B1:D2. Its end is held
      // within the sheet.
      const end = nameOf(Math.min(row + down, rowLimit - 1), Math.min(column + across, columnLimit - 1));
      this.joined.push(`<mergeCell ref="${place}:${end}"/>`);
    }
    const link = cell.get('ss:HRef') ?? '';
    // A place in the workbook is written as a location, while a web or mail address needs a
    // relation of the part. Other kinds leave the cell without a link.
    if (link.startsWith('#')) this.hyperlinks.push(xml('hyperlink', { ref: place, location: link.slice(1) }));
    else if (/^(https?|mailto):/i.test(link))
      this.hyperlinks.push(xml('hyperlink', { ref: place, 'r:id': this.links.link(link) }));
    const comment = cell.child('ss:Comment');
    const words = comment?.child('ss:Data');
    const said = words?.get(isPage) ? joined(piecesOf(words.text)) : words?.text;
    if (said) this.notes.push({ row, column, text: said, author: comment?.get('ss:Author') ?? '' });

    // Cells of the newer format take no style from their row, so the row's style is written at
    // each cell that has none of its own.
    const start = `<c r="${place}" s="${this.styles.placeOf(cell.get('ss:StyleID') ?? styleOfRow)}"`;
    const given = cell.get('ss:Formula');
    // Only a single cell or one range passes as the area of an array formula; otherwise the
    // formula is written as an ordinary one.
    const area = /^\$?[A-Z]+\$?\d+(:\$?[A-Z]+\$?\d+)?$/.exec(toA1(cell.get('ss:ArrayRange') ?? '', row, column))?.[0];
    const block = area === undefined ? '' : ` t="array" ref="${area}"`;
    const formula = given ? `<f${block}>${xmlText(toA1(given, row, column))}</f>` : '';
    const data = cell.child('ss:Data');
    const pieces = data?.get(isPage) ? piecesOf(data.text) : [];
    const text = pieces.length > 0 ? joined(pieces) : (data?.text ?? '');
    const value = (type: string, content: string | number): string => `${start}${type}>${formula}<v>${content}</v></c>`;
    switch (data?.get('ss:Type')) {
      case 'Number':
        // Number('') is 0, so blank text needs a test of its own. What is no number goes on to be
        // written as text.
        if (Number.isFinite(Number(text)) && text.trim()) return value('', Number(text));
        break;
      case 'DateTime': {
        const serial = serialOf(text, this.isFrom1904);
        if (serial !== undefined) return value('', serial);
        break;
      }
      case 'Boolean':
        return value(' t="b"', Number(isOn(text)));
      case 'Error':
        return value(' t="e"', xmlText(text));
      default:
        break;
    }
    // With a formula the text is its last result, not content of the cell. Without one, an empty
    // cell is still written for its style.
    if (formula) return text ? value(' t="str"', xmlText(text.slice(0, textLimit))) : `${start}>${formula}</c>`;
    if (!text) return `${start}/>`;
    const letters = (part: string): string => `<t xml:space="preserve">${xmlText(part.slice(0, textLimit))}</t>`;
    // The limit holds for the whole cell, but letters() cuts each piece alone. Longer texts are
    // therefore written plain, as one piece. Pieces without a look of their own need no runs
    // either.
    const isRich = text.length <= textLimit && pieces.some(({ look }) => Object.keys(look).length > 0);
    const style = cell.get('ss:StyleID') ?? styleOfRow;
    const shown = isRich
      ? pieces.map((one) => `<r>${elementToText(this.styles.fontWithin(style, one.look))}${letters(one.text)}</r>`)
      : [letters(text)];
    // The text stands in the cell itself, so the workbook needs no table of shared strings for it.
    return `${start} t="inlineStr"><is>${shown.join('')}</is></c>`;
  }

  private view(): XmlElement {
    // Missing, unreadable and 0 all give undefined, so the attribute is left out.
    const number = (name: string): number | undefined => Number(this.options?.child(name)?.text) || undefined;
    const isFrozen = this.options?.child('x:FreezePanes') !== undefined;
    // The horizontal split counts the rows above it and so is ySplit; the vertical one counts
    // columns. With 2 and 1, the lower right pane starts at B3.
    const [ySplit, xSplit] = isFrozen ? [number('x:SplitHorizontal'), number('x:SplitVertical')] : [];
    const activePane = xSplit && ySplit ? 'bottomRight' : xSplit ? 'topRight' : 'bottomLeft';
    const topLeftCell = nameOf(ySplit ?? 0, xSplit ?? 0);
    return xml(
      'sheetView',
      {
        showGridLines: this.options?.child('x:DoNotDisplayGridlines') ? 0 : undefined,
        rightToLeft: this.options?.child('x:DisplayRightToLeft') ? 1 : undefined,
        tabSelected: this.options?.child('x:Selected') ? 1 : undefined,
        zoomScale: number('x:Zoom'),
        workbookViewId: 0,
      },
      xSplit || ySplit ? xml('pane', { xSplit, ySplit, topLeftCell, activePane, state: 'frozen' }) : undefined,
    );
  }

  /**
   * The schema fixes the order of a worksheet's children, and programs may refuse a sheet where
   * they stand otherwise. A new element has to go to its place in that order.
   */
  toBytes(): Uint8Array {
    const sheet = new TextParts();
    const put = (name: string, parts: readonly string[]): void => {
      // Lists without entries are left out, as the schema wants at least one child in them.
      if (parts.length > 0) sheet.write(`<${name}>${parts.join('')}</${name}>`);
    };
    sheet.write(
      `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${spreadsheetNamespace}" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">`,
    );
    const add = (...elements: readonly (XmlElement | undefined)[]): void => {
      for (const element of elements) if (element) sheet.write(elementToText(element));
    };
    if (this.options?.child('x:FitToPage')) add(xml('sheetPr', {}, xml('pageSetUpPr', { fitToPage: 1 })));
    put('sheetViews', [elementToText(this.view())]);
    add(this.format);
    put('cols', this.columns);
    sheet.write('<sheetData>');
    sheet.append(this.rows);
    sheet.write('</sheetData>');
    // This locks every cell but those whose style has locked="0", which XmlStyles writes.
    if (this.isProtected) add(xml('sheetProtection', { sheet: 1 }));
    if (this.filter) add(xml('autoFilter', { ref: this.filter }));
    put('mergeCells', this.joined);
    add(...this.conditions);
    if (this.validations.length > 0) add(xml('dataValidations', {}, this.validations));
    if (this.hyperlinks.length > 0) add(xml('hyperlinks', {}, this.hyperlinks));
    if (this.options) add(...pageElements(this.options));
    put('rowBreaks', this.breaks);
    add(addNotes(this.links, this.notes));
    sheet.write('</worksheet>');
    return sheet.toBytes();
  }
}
