import type { TargetLinks } from '../binary/state.ts';
import { writeEarly } from '../xml/writeEarly.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { State } from './state.ts';
import { newRow, type Row, type RowDefinition, type TableWriter } from './TableWriter.ts';

/** The blocks of one depth: those of the text itself, or those of a cell of a table. */
interface Level {
  blocks: XmlElement[];
  cells: XmlElement[][];
  rows: Row[];
}
const newLevel = (): Level => ({ blocks: [], cells: [], rows: [] });
/** Tables have no more of them: what stands in further cells of a row goes into the last one. */
export const mostColumns = 63;

/** A text that is being written: that of the document, of a header or of a note. */
export class TextFlow {
  runs: XmlElement[] = [];
  paragraphs = 0;
  /** How the group with the text of the paragraph has placed it on the page, though the paragraph ends behind the group. */
  placed: Pick<State, 'paragraph' | 'tabs' | 'borders'> | null = null;
  private readonly levels: Level[];

  /**
   * @param links those of the part in which it stands: an endnote says only after its start that it is none of the others
   * @param openRow how the row looks that is being read
   * @param body takes the blocks of a text that may be long
   */
  constructor(
    public links: TargetLinks,
    private readonly tables: TableWriter,
    private readonly openRow: () => RowDefinition,
    private readonly body?: XmlElement,
  ) {
    this.levels = [{ ...newLevel(), blocks: body?.children ?? [] }];
  }

  private goTo(depth: number): void {
    while (this.levels.length > depth + 1) this.closeTable();
    while (this.levels.length < depth + 1) this.levels.push(newLevel());
  }

  /** Adds whole blocks behind the paragraph that is being written. */
  addBlocks(blocks: readonly XmlElement[], depth: number): void {
    if (this.runs.length) this.endParagraph(undefined, depth);
    this.goTo(depth);
    for (const block of blocks) this.levels.at(-1)!.blocks.push(block);
    this.paragraphs += blocks.length;
  }

  /** Ends a paragraph at a depth of tables. */
  endParagraph(properties: XmlElement | undefined, depth: number): void {
    this.goTo(depth);
    this.levels.at(-1)!.blocks.push(xml('w:p', {}, properties, this.runs));
    this.runs = [];
    this.placed = null;
    this.paragraphs++;
    if (this.body && depth === 0) writeEarly(this.body);
  }

  /** Ends a section with the paragraph before. Answers whether there is one. */
  endSection(section: XmlElement): boolean {
    const last = this.levels.length === 1 ? this.levels[0]!.blocks.at(-1) : undefined;
    if (last?.name !== 'w:p' || last.find('w:pPr', 'w:sectPr')) return false;
    const own = last.child('w:pPr');
    const look = own?.children ?? [];
    const change = look.findIndex(({ name }) => name === 'w:pPrChange');
    // Others that look the same share their properties.
    const properties = xml('w:pPr', {}, look.toSpliced(change < 0 ? look.length : change, 0, section));
    last.children.splice(0, own ? 1 : 0, properties);
    return true;
  }

  endCell(): void {
    const level = this.levels.at(-1)!;
    const last = level.cells[mostColumns - 1];
    if (last) for (const block of level.blocks) last.push(block);
    else level.cells.push(level.blocks);
    level.blocks = [];
  }

  endRow(definition: RowDefinition, review: readonly XmlElement[]): void {
    if (this.levels.length === 1) return;
    const level = this.levels.at(-1)!;
    if (level.cells.length) level.rows.push({ definition, cells: level.cells, review });
    level.cells = [];
  }

  private closeTable(): void {
    const { rows, cells, blocks } = this.levels.pop()!;
    const into = this.levels.at(-1)!.blocks;
    if (cells.length) {
      // The row has no end: what has been read of it is shown as it would have been.
      const open = this.levels.length === 1 ? this.openRow() : newRow();
      if (blocks.length && cells.length < open.cells.length) cells.push(blocks.splice(0));
      rows.push({ definition: cells.length > open.cells.length ? newRow() : open, cells, review: [] });
    }
    if (rows.length) into.push(this.tables.table(rows));
    // Paragraphs behind the last cell belong to no cell.
    for (const block of blocks) into.push(block);
  }

  /** All blocks; a text ends with a paragraph. */
  end(): XmlElement[] {
    while (this.levels.length > 1) this.closeTable();
    const { blocks } = this.levels[0]!;
    if (blocks.at(-1)?.name !== 'w:p') blocks.push(xml('w:p'));
    return blocks;
  }
}
