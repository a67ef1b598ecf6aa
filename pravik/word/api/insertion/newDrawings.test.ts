/*
 * Checks how fitNewDrawing scales a drawing of 150 by 90 to the room at the cursor, in a table
 * cell and in the text of a shape.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { table } from '../../../../tests/tables.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { inline, put, shape } from '../../../../tests/wordDrawings.ts';
import type { CTable } from '../../table/CTable.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';
import { insertionApi } from './insertionApi.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test('a new chart or diagram is no wider than its place in the text; in that of a diagram, that place is beside it', () => {
  const diagram = shape('rect', 60, 40, { fill: [0, 0, 0] }, 'text');
  const logicDocument = doc(
    [200, 200],
    p('above', (paragraph) => put(paragraph, inline(diagram))),
    table([50, 50], [['a', 'b']]),
  );
  logicDocument.RecalculateAllAtOnce(true);
  const widthIn = (place: { Document_SetThisElementCurrent(isUpdating: boolean): void }): number => {
    // The room is taken at the cursor, so the paragraph must be current before the call.
    place.Document_SetThisElementCurrent(false);
    // The method reads nothing but logicDocument from its editor, so a bare object will do.
    return insertionApi.fitNewDrawing.call({ logicDocument } as kwe_docs_api, { width: 150, height: 90 }).width;
  };
  const cell = (logicDocument.Content[1] as CTable).Content[0]!.Content[0]!;
  expect(widthIn(cell.Content.GetFirstParagraph()!)).toBeLessThan(50);
  const text = diagram.getDocContent()!.GetFirstParagraph()!;
  text.bFromDocument = false;
  // Room inside the shape, 60 wide, would give a scale of at most 60 / 150 = 0.4; 150 means
  // nothing was scaled.
  expect(widthIn(text)).toBe(150);
});
