/*
 * Checks that a symbol put in with a font of its own leaves what is typed behind it in the font
 * from before. Each case builds a document from a marked string, adds the symbol and a letter,
 * compares the runs with their fonts, and then undoes both edits.
 */
import { beforeAll, expect, test } from 'vitest';
import { documentOf } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CHistory } from '../../../common/history/CHistory.ts';
import '../../index.ts';
import type { ParaRun } from '../../run/ParaRun.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);

/**
 * Runs without visible text, such as splitting can leave, are skipped; a dash stands for a run
 * that names no font itself.
 */
const look = (document: CDocument): string[] =>
  document
    .GetAllParagraphs({ All: true })
    .flatMap(({ Content }) => Content as ParaRun[])
    .filter((run) => run.IsRun() && run.GetText().trim() !== '')
    .map((run) => `${run.GetText().trim()} ${run.Pr.RFonts.Ascii?.Name ?? '-'}`);

test.each([
  ['in a word', 'a^b', ['a -', '→ Caladea', 'x -', 'b -']],
  ['at the end', 'ab^', ['ab -', '→ Caladea', 'x -']],
  ['alone', '^', ['→ Caladea', 'x -']],
  ['in place of a selection', 'a[b]', ['a -', '→ Caladea', 'x -']],
])('a symbol %s has its own font, and what follows does not', (_name, source, wanted) => {
  const document = documentOf(source);
  setHistory(new CHistory(document));
  const before = look(document);
  document.AddSymbol('→', 'Caladea');
  document.EnterText('x');
  expect(look(document)).toEqual(wanted);
  document.Document_Undo();
  document.Document_Undo();
  expect(look(document)).toEqual(before);
});
