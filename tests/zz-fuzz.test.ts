/*
 * Edits sample documents at random and checks that they stay whole. For each file, a test opens
 * the document, does a number of random steps and checks all paragraphs after each; then it undoes
 * everything and expects the text from before, and redoes everything and expects the text from
 * after the steps. Variables of the environment steer a run: F picks files by a part of their
 * name, N sets the number of steps, S the seed, and T lets changes be tracked. The same seed and
 * settings draw the same steps again.
 */
import { readFileSync, readdirSync } from 'node:fs';
import { beforeAll, expect, test } from 'vitest';
import { docxToBinary } from '../converter/docx/index.ts';
import '../pravik/common/index.ts';
import '../pravik/word/index.ts';
import { History, setHistory } from '../pravik/common/base/globals.ts';
import { CHistory } from '../pravik/common/history/CHistory.ts';
import { BinaryFileReader } from '../pravik/word/binary/BinaryFileReader.ts';
import { CDocument } from '../pravik/word/document/CDocument.ts';
import { Paragraph } from '../pravik/word/paragraph/Paragraph.ts';
import { ParaTextPr } from '../pravik/word/properties/ParaTextPr.ts';
import { useFontPack } from './fontPack.ts';

beforeAll(useFontPack);
const store = { has: () => false, write: () => undefined };
const folder = '/work/shared/samples/';
const files = readdirSync(folder).filter((f) => f.endsWith('.docx') && (!process.env.F || f.includes(process.env.F)));
const steps = Number(process.env.N ?? 60);

function open(file: string): CDocument {
  // Each file gets a new history before its document exists, so that undoing in one test can't
  // reach into the document of another.
  setHistory(new CHistory());
  const document = new CDocument();
  new BinaryFileReader(document).Read(docxToBinary(readFileSync(folder + file), store, () => undefined));
  // The caller reads the number of pages right after opening, and clicks need pages to land on.
  document.RecalculateAllAtOnce(true);
  return document;
}
const dump = (document: CDocument): string =>
  document.Content.map((e) => (e.IsParagraph() ? 'P' : 'T') + e.GetText({ ParaSeparator: '|' })).join('\n');

/**
 * Throws if a paragraph is empty or lacks its end run, or if its `Index` doesn't lead back to it
 * in its parent. The index is checked only where there is a parent.
 */
const range = (document: CDocument): void => {
  for (const p of document.GetAllParagraphs({ All: true })) {
    if (!p.Content.length || !p.GetParaEndRun()) throw new Error(`no mark ${p.Content.length} ${p.GetText()}`);
    if (p.Parent && p.Parent.Content[p.Index] !== p) throw new Error('index');
  }
};

const proto = Paragraph.prototype as any;
const lm = proto.private_RecalculateLineMetrics;
// Wraps the method for all paragraphs to log the one whose lines failed; the error is thrown on,
// so the test still fails. It has to be a `function`, as an arrow function would not get the
// paragraph as `this`.
proto.private_RecalculateLineMetrics = function (...args: any[]) {
  try { return lm.apply(this, args); } catch (e) {
    console.log('PARA', this.Index, this.Content.map((c: any) => `${c.constructor.name}:${c.Type}:${c.Content?.length}`), JSON.stringify(this.Lines.map((l: any) => l?.Ranges.map((r: any) => [r.StartPos, r.EndPos]))), args[0], this.GetText());
    throw e;
  }
};
test.each(files)('%s', (file) => {
  let seed = Number(process.env.S ?? 7);
  const random = (n: number): number => {
    // The mask keeps the seed between 0 and 0x7fffffff. Seed 7 becomes 1282168116, about 0.597 of
    // that range, so `random(20)` gives 11. At the very top the quotient is 1, and `% n` turns n
    // into 0.
    seed = (seed * 1103515245 + 12345) & 0x7fffffff;
    return Math.floor((seed / 0x7fffffff) * n) % n;
  };
  const document = open(file);
  const before = dump(document);
  const log: string[] = [];
  const pages = document.Pages.length;
  const ops: Record<string, () => void> = {
    click: () => {
      document.RemoveSelection();
      const page = random(pages);
      // `pages` was counted before the steps, so the drawn page may be gone by now; the size then
      // falls back to 200 by 280.
      const { Width = 200, Height = 280 } = (document.Pages[page] ?? {}) as { Width?: number; Height?: number };
      document.MoveCursorToXY(random(Width), random(Height), false, true, page);
    },
    up: () => void document.onTarget('MoveCursorUp', random(2) === 0),
    down: () => void document.onTarget('MoveCursorDown', random(2) === 0),
    left: () => void document.onTarget('MoveCursorLeft', random(2) === 0, random(2) === 0),
    right: () => void document.onTarget('MoveCursorRight', random(2) === 0, random(2) === 0),
    home: () => void document.onTarget('MoveCursorToStartOfLine', random(2) === 0),
    end: () => void document.onTarget('MoveCursorToEndOfLine', random(2) === 0),
    type: () => void document.EnterText('xy z'),
    enter: () => void document.AddNewParagraph(),
    back: () => void document.removeAtCursor(-1, random(3) === 0),
    del: () => void document.removeAtCursor(1, random(3) === 0),
    bold: () => void document.edit(0, () => document.onTarget('AddToParagraph', new ParaTextPr({ Bold: true }))),
    align: () => void document.edit(0, () => void document.onTarget('SetParagraphAlign', random(4))),
    indent: () => void document.edit(0, () => void document.onTarget('IncreaseDecreaseIndent', random(2) === 0)),
    paste: () => {
      // Copied first, because the next steps remove the selection that it is taken from.
      const copied = document.GetSelectedContent();
      if (!copied.Elements.length) return;
      document.RemoveSelection();
      const paragraph = document.GetCurrentParagraph(true);
      if (!paragraph) return;
      const place = { Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() };
      // Checks the paragraphs while the edit is still open, so a broken one is reported at the
      // insertion itself.
      if (copied.CanInsert(place)) document.edit(0, () => { copied.Insert(place); range(document); });
    },
    track: () => {
      // Without T this sets false and draws no number, so the same seed leads to other steps with
      // T than without it.
      document.TrackRevisions = process.env.T !== undefined && random(2) === 0;
    },
    accept: () => void document.edit(0, () => document.onTarget('AcceptRevisionChanges', undefined, false)),
    reject: () => void document.edit(0, () => document.onTarget('RejectRevisionChanges', undefined, false)),
    // Selects only once in six times, though the log names the step each time.
    selectAll: () => random(6) === 0 && document.onTarget('SelectAll'),
    text: () => void document.GetSelectedText(),
  };
  const names = Object.keys(ops);
  try {
    for (let i = 0; i < steps; i++) {
      const name = names[random(names.length)]!;
      log.push(name);
      ops[name]!();
      document.onTarget('RecalculateCurPos', true, true);
      // The result is not used: the call is there to let errors in it come out after each step.
      document.GetSelectionBounds();
      range(document);
    }
    const after = dump(document);
    // Both loops share this count, which stops them if the history never runs out. After 40 undone
    // steps, up to 2960 can be redone.
    let count = 0;
    const history = History as CHistory;
    while (history.Can_Undo() && count++ < 1000) document.Document_Undo();
    expect(dump(document), 'undone').toBe(before);
    while (history.Can_Redo() && count++ < 3000) document.Document_Redo();
    expect(dump(document), 'redone').toBe(after);
  } catch (error) {
    // Adds the last twelve steps and the number of all steps begun, the failing one included, to
    // the message.
    (error as Error).message += `\n${log.slice(-12).join(' ')} (${log.length})`;
    throw error;
  }
}, 120000);
