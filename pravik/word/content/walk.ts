/*
 * Flattens a list of blocks into the tables, paragraphs, drawings, runs or note references within
 * it. Tables are found by recursion through controls, cells and the texts of drawings. Note
 * references build on the runs, which in turn build on the paragraphs. Nothing is kept between
 * calls.
 */
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { noteOf } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from '../table/CTable.ts';

/** The tables among blocks, with those in their cells and in the texts of drawings. */
export function tablesOf(blocks: readonly BlockElement[]): CTable[] {
  return blocks.flatMap((block) => {
    // A control adds no entry of its own, only the tables of its inner text.
    if (block.IsBlockLevelSdt()) return tablesOf((block as CBlockLevelSdt).Content.Content);
    if (!block.IsTable())
      return drawingsOf([block]).flatMap((drawing) =>
        drawing.GetAllDocContents().flatMap(({ Content }) => tablesOf(Content as BlockElement[])),
      );
    const table = block as CTable;
    const inner = table.Content.flatMap((row) => row.Content.flatMap((cell) => tablesOf(cell.Content.Content)));
    // An outer table comes before those inside it: A with B in a cell gives A, B.
    return [table, ...inner];
  });
}

/**
 * The lists are joined in the order of the blocks, and no blocks give an empty list.
 */
export const paragraphsOf = (blocks: readonly BlockElement[]): Paragraph[] =>
  blocks.flatMap((block) => block.GetAllParagraphs({ All: true }));

export const drawingsOf = (blocks: readonly BlockElement[]): ParaDrawing[] =>
  blocks.flatMap((block) => block.GetAllDrawingObjects());

export function runsOf(blocks: readonly BlockElement[]): ParaRun[] {
  const runs: ParaRun[] = [];
  // With those in the text of drawings.
  for (const paragraph of paragraphsOf(blocks))
    paragraph.CheckRunContent((run) => {
      runs.push(run);
      return false;
    });
  return runs;
}

/** What refers to notes. */
export const noteReferencesOf = (blocks: readonly BlockElement[]): CRunElementBase[] =>
  runsOf(blocks).flatMap(({ Content }) => Content.filter((element) => noteOf(element) !== null));
