/*
 * Lays a parsed page out on a single grid of rows and columns. The constructor walks the page
 * once. Loose text gathers until a block begins or ends and then takes a row of its own, while
 * table rows put their cells into the columns that are still free. Both share the counter of the
 * next row, so waiting text must be ended before a table is read.
 */
import { readColor, readLength, type Style, Styles } from '../pictures/svg/svgStyle.ts';
import { blockNames, looks, unseen } from './looks.ts';
import type { HtmlNode } from './readHtml.ts';

/** A cell of a page's tables, or a text between them. */
export interface PageCell {
  /**
   * Rows and columns count from 0, and the spans are at least 1.
   */
  readonly row: number;
  readonly column: number;
  readonly rows: number;
  readonly columns: number;
  readonly text: string;
  /** The number that the page says it is, however it is written. */
  readonly number: number | null;
  readonly style: Style;
  readonly link: string | null;
  readonly hasLines: boolean;
}

/**
 * Bounds what a page may ask for, since readRow notes every spanned column one by one.
 */
const mostSpanned = 16_384;

/** Puts the tables of a page below each other, with the texts between them. */
export class PageRows {
  readonly cells: PageCell[] = [];
  private readonly styles: Styles;
  private row = 0;
  private text = '';
  private textStyle: Style = {};

  constructor(page: HtmlNode) {
    this.styles = new Styles(page);
    this.flow(page, {});
    this.endText();
  }

  private styleOf(node: HtmlNode, outer: Style): Style {
    const style = { ...this.styles.of(node, { ...outer, ...looks[node.name] }) };
    const own = style['background-color'] ?? style['background'] ?? style['bgcolor'];
    // A background that can't be read as a colour doesn't hide the one around it: the nearest
    // readable one is handed down.
    const back = own && readColor(own) ? own : outer['back'];
    if (back) style['back'] = back;
    // Kept in pixels, so that a relative size isn't applied again by the children.
    const size = readLength(style['font-size'], 0, readLength(outer['font-size']) ?? undefined);
    if (size) style['font-size'] = `${size}px`;
    if (style['align']) style['text-align'] = style['align'];
    return style;
  }

  private flow(node: HtmlNode, outer: Style): void {
    for (const child of node.children) {
      if (typeof child === 'string') {
        // The first text that isn't blank decides the style of the whole row: in 'a <b>c</b>' it
        // is the style around "a".
        if (!this.text.trim()) this.textStyle = outer;
        this.text += child.replace(/\s+/g, ' ');
        continue;
      }
      if (unseen.has(child.name)) continue;
      const style = this.styleOf(child, outer);
      if (style['display'] === 'none') continue;
      const isBlock = blockNames.has(child.name) || child.name === 'br';
      // Ended on both sides, so text before, in and after a block gets separate rows. A br counts
      // as a block here.
      if (isBlock) this.endText();
      if (child.name === 'table') this.readTable(child, style);
      else this.flow(child, style);
      if (isBlock) this.endText();
    }
  }

  private endText(): void {
    const text = this.text.trim();
    this.text = '';
    if (!text) return;
    const place = { row: this.row++, column: 0, rows: 1, columns: 1 };
    this.cells.push({ ...place, text, number: null, style: this.textStyle, link: null, hasLines: false });
  }

  private readTable(table: HtmlNode, outer: Style): void {
    /** The first row that is free again below the cells of a column. */
    const free: number[] = [];
    const hasLines = Number(table.attributes['border']) > 0;
    const first = this.row;
    const readRows = (part: HtmlNode, around: Style): void => {
      for (const child of part.children) {
        if (typeof child === 'string') continue;
        const style = this.styleOf(child, around);
        if (style['display'] === 'none') continue;
        if (child.name === 'tr') this.readRow(child, style, free, hasLines);
        else if (/^t(head|body|foot)$/.test(child.name)) readRows(child, style);
        else if (child.name === 'caption') {
          this.flow(child, style);
          this.endText();
        }
      }
    };
    readRows(table, outer);
    // What reaches below the last row is there, too.
    if (this.row > first) this.row = free.reduce((last, one = 0) => Math.max(last, one), this.row);
  }

  private readRow(row: HtmlNode, outer: Style, free: number[], hasLines: boolean): void {
    const cells = row.children.filter((cell) => typeof cell !== 'string' && /^t[dh]$/.test(cell.name)) as HtmlNode[];
    // Tables that only give a page its shape have others in their cells.
    if (cells.some((cell) => find(cell, 'table'))) {
      // The contents of such cells go below each other, each with rows of its own, and the outer
      // cells leave no entry. Their flow moves the row counter, so it isn't raised here.
      for (const cell of cells) {
        this.flow(cell, this.styleOf(cell, outer));
        this.endText();
      }
      return;
    }
    let column = 0;
    for (const cell of cells) {
      // A cell in row 0 with rowspan 2 sets free[0] to 2. In row 1 that is still greater than the
      // row, so the first cell there moves to column 1.
      while ((free[column] ?? 0) > this.row) column++;
      const spanOf = (name: string): number =>
        Math.min(Math.max(Number.parseInt(cell.attributes[name] ?? '1', 10) || 1, 1), mostSpanned);
      const [columns, rows] = [spanOf('colspan'), spanOf('rowspan')];
      const said = cell.attributes['x:num'] || cell.attributes['sdval'] || '';
      const style = this.lookOf(cell, outer);
      this.cells.push({
        ...{ row: this.row, column, rows, columns, style },
        text: textOf(cell),
        number: said.trim() && Number.isFinite(Number(said)) ? Number(said) : null,
        link: find(cell, 'a')?.attributes['href'] ?? null,
        hasLines: hasLines || /\b(solid|double|dashed|dotted)\b/.test(style['border'] ?? style['border-top'] ?? ''),
      });
      for (let at = 0; at < columns; at++) free[column + at] = this.row + rows;
      column += columns;
    }
    this.row++;
  }

  /** What stands alone in a cell gives it its look. */
  private lookOf(cell: HtmlNode, outer: Style): Style {
    let style = this.styleOf(cell, outer);
    const own = style;
    for (let node = cell; ; ) {
      // Goes down as long as the only child that isn't blank is an element: for a cell that holds
      // just a b, the look of the b is used. Text, several children or none end the search.
      const [only, ...others] = node.children.filter((child) => typeof child !== 'string' || child.trim());
      if (!only || others.length > 0 || typeof only === 'string') break;
      style = this.styleOf(only, style);
      node = only;
    }
    // Borders and the number format describe the cell itself, so its own values are put back over
    // those of the inner element.
    const { border, 'border-top': top, 'mso-number-format': format } = own;
    return {
      ...style,
      ...(border && { border }),
      ...(top && { 'border-top': top }),
      'mso-number-format': format ?? '',
    };
  }
}

/**
 * Searches in the order of the page and goes into each child before the next one. The node itself
 * is not tested.
 */
function find(node: HtmlNode, name: string): HtmlNode | undefined {
  for (const child of node.children) {
    if (typeof child === 'string') continue;
    const found = child.name === name ? child : find(child, name);
    if (found) return found;
  }
  return undefined;
}

/** The lines of a cell. */
function textOf(cell: HtmlNode): string {
  let text = '';
  const read = (node: HtmlNode): void => {
    for (const child of node.children) {
      if (typeof child === 'string') text += child.replace(/[ \t\r\n\f]+/g, ' ');
      else if (child.name === 'br') text += '\n';
      else if (!unseen.has(child.name)) {
        const isBlock = blockNames.has(child.name);
        // A block starts a new line only if there is text before it and the line isn't new
        // already, so nested blocks don't pile up empty lines.
        if (isBlock && text.trim() && !text.endsWith('\n')) text += '\n';
        read(child);
        if (isBlock) text += '\n';
      }
    }
  };
  read(cell);
  // Spaces around line ends go, and so do the line ends that closing blocks leave behind.
  return text
    .replace(/ *\n */g, '\n')
    .replace(/\n+$/, '')
    .trim();
}
