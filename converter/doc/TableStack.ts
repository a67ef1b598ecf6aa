/*
 * Builds nested tables from a flat run of paragraphs, each given with its depth, where 0 lies
 * outside tables. The public methods reach their level through at, which first closes deeper
 * levels into tables and opens missing ones, so the calls must come in the order of the text.
 * finish closes whatever is still open and returns the content of level 0, which starts as the
 * caller's own array.
 */
import type { XmlElement } from '../xml/XmlElement.ts';
import { makeTable, type Row, type RowFormat, readRowFormat } from './tableFormat.ts';

interface Level {
  rows: Row[];
  cells: XmlElement[][];
  content: XmlElement[];
}

const newLevel = (): Level => ({ rows: [], cells: [], content: [] });

/** Puts paragraphs together to cells, rows and tables: each says only how deep it lies, and what ends with it. */
export class TableStack {
  private readonly levels: Level[];

  /** @param content takes what stands in no table */
  constructor(
    private readonly styleId: (style: number) => string | undefined,
    content: XmlElement[],
  ) {
    this.levels = [{ ...newLevel(), content }];
  }

  add(depth: number, element: XmlElement): void {
    this.at(depth).content.push(element);
  }

  endCell(depth: number): void {
    const level = this.at(depth);
    level.cells.push(level.content);
    level.content = [];
  }

  endRow(depth: number, format: RowFormat, { review, noteChange }: Pick<Row, 'review' | 'noteChange'>): void {
    const level = this.at(depth);
    // Content that no cell mark has ended still becomes the last cell; a row without cells is
    // dropped.
    if (level.content.length > 0) this.endCell(depth);
    if (level.cells.length > 0) level.rows.push({ format, cells: level.cells, review, noteChange });
    level.cells = [];
  }

  finish(): XmlElement[] {
    return this.at(0).content;
  }

  private at(depth: number): Level {
    const { levels } = this;
    while (levels.length - 1 > depth) {
      // A damaged table can end within a row.
      this.endOpenRow(levels.length - 1);
      // The finished table goes into the content one level up, where it becomes part of the open
      // cell. Going from depth 2 to 0 thus nests the inner table first.
      const { rows } = levels.pop()!;
      if (rows.length > 0) levels[levels.length - 1]!.content.push(makeTable(rows, this.styleId));
    }
    while (levels.length - 1 < depth) levels.push(newLevel());
    return levels[depth]!;
  }

  private endOpenRow(depth: number): void {
    const { content, cells } = this.levels[depth]!;
    if (content.length > 0 || cells.length > 0)
      this.endRow(
        depth,
        readRowFormat(() => undefined),
        { review: [], noteChange: (_name, before) => before },
      );
  }
}
