/*
 * Reads a MathML table into one matrix element and copes with rows and cells at unexpected places.
 * `normalizeMtableStructure` first gathers plain lists of cells, with help from
 * `normalizeMtrContent` for rows and `readCell` for cells, and `handleTable` then sizes the matrix
 * by them. The matrix is created last because its row and column counts must be known beforehand.
 */
import { MCJC_CENTER } from '../../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../../common/base/methods.ts';
import type { StaxParser } from '../../../../common/xml/StaxParser.ts';
import { equationClasses, type MathArgument, type MathItem } from '../model.ts';
import { deepestElement } from './depth.ts';
import type { MathMLReader } from './MathML.ts';

const isRow = (name: string): boolean => name === 'mtr' || name === 'mlabeledtr';

/** Tables, also those whose rows and cells aren't where they belong. */
export const mathMLTables = methodsOf<MathMLReader>()({
  handleTable(reader: StaxParser): MathItem[] {
    const rows = this.normalizeMtableStructure(reader);
    if (!rows.length) return [];
    // The widest row sets the number of columns; shorter rows leave their last places empty. Rows
    // of two cells and one cell give a matrix of 2 by 2 with nothing filled in at (1, 1).
    const count = rows.reduce((most, cells) => Math.max(most, cells.length), 1);
    const properties = { row: rows.length, mcs: [{ count, mcJc: MCJC_CENTER }], plcHide: true };
    const matrix = new equationClasses.Matrix(properties);
    for (const [i, cells] of rows.entries()) {
      for (const [k, cell] of cells.entries()) this.fill(matrix.getContentElement!(i, k), cell);
    }
    return [matrix];
  },

  normalizeMtableStructure(reader: StaxParser): MathArgument[][] {
    const depth = reader.GetDepth();
    const rows: MathArgument[][] = [];
    while (reader.ReadNextSiblingNode(depth)) {
      const name = reader.GetNameNoNS();
      if (isRow(name)) {
        const nested: MathArgument[][] = [];
        const cells = this.normalizeMtrContent(reader, nested);
        // Rows found inside stand in for the row around them.
        for (const row of nested.length ? nested : [cells]) rows.push(row);
      } else if (name === 'mtd') {
        // A cell directly in the table makes a row of its own, and other content a row with one
        // cell.
        const cells = this.readCell(reader);
        if (cells.length) rows.push(cells);
      } else {
        const items = this.readMathMLNode(reader);
        if (items.length) rows.push([this.contentOf(items)]);
      }
    }
    return rows;
  },

  /** The cells of a row. Rows that are found in it go to the collector. */
  normalizeMtrContent(reader: StaxParser, collector: MathArgument[][]): MathArgument[] {
    const depth = reader.GetDepth();
    const cells: MathArgument[] = [];
    let pending: MathItem[] = [];
    // Stray items between cells are gathered into one cell: x, y and then a cell z give two cells,
    // "xy" and z.
    const flush = (): void => {
      if (pending.length) cells.push(this.contentOf(pending));
      pending = [];
    };
    while (reader.ReadNextSiblingNode(depth)) {
      const name = reader.GetNameNoNS();
      // At the depth limit a nested row is left to `readMathMLNode`, which reads it as text and so
      // ends the recursion.
      if (isRow(name) && depth < deepestElement) {
        const nested = this.normalizeMtrContent(reader, collector);
        if (nested.length) collector.push(nested);
      } else if (name === 'mtd') {
        flush();
        cells.push(...this.readCell(reader));
      } else {
        pending.push(...this.readMathMLNode(reader));
      }
    }
    flush();
    // An empty row keeps one empty cell, so it still counts as a row.
    return cells.length ? cells : [new equationClasses.MathContent()];
  },

  /** A cell, or the cells that stand in it. */
  readCell(reader: StaxParser): MathArgument[] {
    // Saved before the search for nested cells moves the reader. If there are none, the reader
    // goes back here and the cell is read as ordinary content.
    const state = reader.getState();
    const depth = reader.GetDepth();
    const nested: MathArgument[] = [];
    let isNested = false;
    while (reader.ReadNextSiblingNode(depth)) {
      if (reader.GetNameNoNS() !== 'mtd' || depth > deepestElement) continue;
      isNested = true;
      nested.push(...this.readCell(reader));
    }
    if (isNested) return nested;
    reader.setState(state);
    return [this.readMathMLContentOnLevel(reader) ?? new equationClasses.MathContent()];
  },
});
