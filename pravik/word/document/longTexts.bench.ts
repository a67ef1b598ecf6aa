/*
 * Times typing, undo, replacing, spell checking and writing on documents of two sizes per group,
 * so that the two results show how the cost grows. The benchmarks of a group share one document,
 * which `once` opens when it is first wanted. What one run leaves in it is there for the next, so
 * large edits are undone, while a typed letter or an added row stays.
 */
import { beforeAll, bench, describe } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p as read } from '../../../tests/openedDocument.ts';
import { table } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import '../index.ts';
import type { CDocument } from './CDocument.ts';

// What a letter, a row or a page costs stays the same in longer texts: where a document has five times as much of them,
// typing takes as long as before, and a command on all of them five times as long.

beforeAll(useFontPack);

/**
 * With no minimum time the iterations decide: three measured runs after one for warming up.
 */
const options = { iterations: 3, time: 0, warmupIterations: 1, warmupTime: 0 };
const words = 'Paragraphs of a long report say much the same in other words, and each fills a few lines of its page. ';
/**
 * Rounds up, then cuts: the sentence has 102 letters, so 10,000 take 99 repeats, or 10,098, less
 * the last 98.
 */
const lettersOf = (count: number): string => words.repeat(Math.ceil(count / words.length)).slice(0, count);

/** Opens a document with the first of the benchmarks that want it. */
function once(open: () => CDocument): () => CDocument {
  let history: CHistory | undefined;
  let document: CDocument;
  return () => {
    // The history is set last and so tells that the document is open and laid out. This falls into
    // the warm-up of the first benchmark, not into its measured runs.
    if (!history) {
      document = open();
      document.RecalculateAllAtOnce(true);
      history = new CHistory(document);
    }
    // The history is global, and another group may have put its own there since.
    setHistory(history);
    return document;
  };
}

function layOut(document: CDocument): void {
  // Layout goes on in steps; without this loop, the pages still to come would be missing from the
  // time.
  while (document.FullRecalc.Continue) document.step();
}

/** Replaces all places of a text, and takes that back. */
function replaceAll(document: CDocument, text: string): void {
  document.Search(Object.assign(new CSearchSettings(), { Text: text }));
  // Throws so that no run is timed that replaced nothing. The undo below matters for the same
  // reason: without it, the next run would find no "e" left.
  if (!document.ReplaceSearchElement('i', true)) throw new Error(`"${text}" is not found`);
  document.Document_Undo();
  layOut(document);
}

describe.each([10_000, 50_000])('a paragraph of %i letters', (count) => {
  const open = once(() => doc([170, 250], p(lettersOf(count))));
  const atEnd = (): CDocument => {
    const document = open();
    document.MoveCursorToEndPos();
    return document;
  };
  bench('type a letter at its end', () => void atEnd().EnterText('a'), options);
  const press = (): void => {
    const document = atEnd();
    document.AddNewParagraph();
    layOut(document);
    document.Document_Undo();
    layOut(document);
  };
  bench('press Enter there, and take it back', press, options);
  bench('replace each "e", and take it back', () => replaceAll(open(), 'e'), options);
  const check = (): void => {
    const spelling = (open().Content[0] as Paragraph).GetSpellChecker();
    spelling.Collect(true);
    for (const word of spelling.Elements) word.SetCorrect();
    spelling.private_ClearMarksForCorrectWords();
  };
  bench('read its words, which are all right', check, options);
});

describe.each([400, 2000])('a table of %i rows', (count) => {
  const rows = Array.from({ length: count }, (_, row) => [`${row}`, 'some', 'more', 'words']);
  const open = once(() => doc([170, 250], table([40, 40, 40, 40], rows)));
  const type = (): void => {
    const document = open();
    document.MoveCursorToStartPos();
    document.EnterText('a');
  };
  bench('type a letter in its first row', type, options);
  const wrap = (): void => {
    const document = open();
    document.MoveCursorToStartPos();
    // These are 180 letters without a space in a narrow cell, so they wrap and the row grows.
    document.EnterText('longwords'.repeat(20));
    document.Document_Undo();
  };
  bench('type what makes that row higher, and take it back', wrap, options);
  const add = (): void => {
    const document = open();
    document.MoveCursorToStartPos();
    document.EditTable('AddTableRow', false, 1);
    layOut(document);
  };
  bench('add a row at its top', add, options);
  // Typing goes on between the steps.
  const keep = (): void => {
    // A new writer begins each time and goes only 100 steps, so this measures a share of the work,
    // not the whole of it.
    const steps = new BinaryFileWriter(open()).steps();
    for (let step = 0; step < 100; step++) steps.next();
  };
  bench('take 100 steps towards keeping it', keep, options);
});

describe.each([20, 100])('a text of %i pages', (count) => {
  // Each paragraph holds the sentence 40 times, and with it "report" once each: 800 places in the
  // smaller text, 4000 in the larger.
  const open = once(() => openDocument(read(words.repeat(40)).repeat(count)));
  bench('replace a word wherever it is, and take it back', () => replaceAll(open(), 'report'), options);
  bench('write it as the editor opens it', () => void new BinaryFileWriter(open()).GetResult(), options);
});
