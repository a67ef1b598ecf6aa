import { c_oKweClipboardDataFormat as formats } from '#pravik/common/clipboard/codes.ts';
import type { CopySink } from '#pravik/common/clipboard/types.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';

/** What somebody does, and numbers that tell where and how: places are counted anew where there are fewer. */
export type Step = readonly [name: string, ...choices: number[]];

/** What a step does with the editor. It may find that a rule is broken. */
type Act = (api: kwe_docs_api, a: number, b: number, c: number) => string | undefined | void;

const pick = <T>(list: readonly T[], choice: number): T => list[choice % list.length]!;

const words = ['one ', 'two', ' three ', 'x', ' ', 'a longer row of words that fills a line or even two of them. ', 'Ä', '9'];
const [backspace, tab, enter, end, home, left, up, right, down, remove] = [8, 9, 13, 35, 36, 37, 38, 39, 40, 46];
const moves = [left, right, up, down, home, end];

const press = (document: CDocument, keyCode: number, shiftKey = false, ctrlKey = false): void =>
  void document.OnKeyDown({ keyCode, key: '', code: '', shiftKey, ctrlKey, preventDefault() {} } as never);

/** Puts the cursor somewhere, in any of the texts. */
function putCursor(document: CDocument, a: number, b: number): void {
  const texts = document.getAllTexts().flatMap((text) => text.GetAllParagraphs({ All: true }, []));
  const paragraph = pick(texts, a);
  document.RemoveSelection();
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(b % (paragraph.GetText().length + 1)));
  paragraph.Document_SetThisElementCurrent(true);
}

const inTable =
  (run: (api: kwe_docs_api, a: number, b: number) => void): Act =>
  (api, a, b) => {
    if (api.kwe_isInTable()) run(api, a, b);
  };

/** What was copied last. */
const clipboard = new Map<number, string>();
const sink: CopySink = { pushData: (kind, value) => void clipboard.set(kind, value as string) };

const acts: Readonly<Record<string, readonly [weight: number, Act]>> = {
  type: [
    30,
    ({ logicDocument: document }, a) => {
      const text = pick(words, a);
      if (!document!.EnterText(Array.from(text, (sign) => sign.codePointAt(0)!))) return undefined;
      const before = document!.getTextBeforeCursor(text.length);
      return before === text ? undefined : `"${text}" was typed, and "${before}" stands before the cursor`;
    },
  ],
  cursor: [10, ({ logicDocument: document }, a, b) => putCursor(document!, a, b)],
  move: [10, ({ logicDocument: document }, a, b, c) => press(document!, pick(moves, a), b % 2 === 0, c % 4 === 0)],
  select: [
    12,
    ({ logicDocument: document }, a, b, c) => {
      for (let count = c % 12; count >= 0; count--) press(document!, pick(moves, a), true, b % 5 === 0);
    },
  ],
  selectAll: [1, ({ logicDocument: document }) => document!.SelectAll()],
  enter: [8, ({ logicDocument: document }, a) => press(document!, enter, a % 6 === 0)],
  backspace: [8, ({ logicDocument: document }, a) => press(document!, backspace, false, a % 4 === 0)],
  delete: [8, ({ logicDocument: document }, a) => press(document!, remove, false, a % 4 === 0)],
  tab: [4, ({ logicDocument: document }, a) => press(document!, tab, a % 3 === 0)],
  undo: [5, (api) => api.Undo()],
  redo: [3, (api) => api.Redo()],
  copy: [3, (api) => void api.kwe_CheckCopy(sink, formats.Text | formats.Internal)],
  cut: [
    3,
    (api) => {
      if (api.kwe_CheckCopy(sink, formats.Text | formats.Internal)) api.kwe_SelectionCut();
    },
  ],
  paste: [
    5,
    (api, a) => {
      const kind = a % 4 === 0 ? formats.Text : formats.Internal;
      const data = clipboard.get(kind);
      if (data) api.kwe_PasteData(kind, data);
    },
  ],
  look: [4, ({ logicDocument: document }, a) => void document!.SwitchText(pick(['Bold', 'Italic', 'Underline'], a))],
  size: [2, (api, a) => api.put_TextPrFontSize(pick([8, 11, 24], a))],
  align: [2, (api, a) => api.put_PrAlign(a % 4)],
  indent: [2, ({ logicDocument: document }, a) => void document!.StepIndent(a % 2 === 0)],
  list: [3, ({ logicDocument: document }, a) => document!.SwitchList(pick(['bullet', 'number'], a))],
  style: [2, ({ logicDocument: document }, a) => document!.ApplyStyle(pick(['heading 1', 'heading 2', 'Normal'], a))],
  table: [3, (api, a, b) => api.put_Table(1 + (a % 3), 1 + (b % 3))],
  row: [2, inTable((api, a) => (a % 2 ? api.addRowAbove() : api.addRowBelow()))],
  column: [2, inTable((api, a) => (a % 2 ? api.addColumnLeft() : api.addColumnRight()))],
  removeRow: [1, inTable((api) => api.remRow())],
  removeColumn: [1, inTable((api) => api.remColumn())],
  removeTable: [1, inTable((api) => api.remTable())],
  selectCells: [2, inTable((api, a) => pick([api.selectRow, api.selectColumn, api.selectCell, api.selectTable], a).call(api))],
  merge: [2, inTable((api) => api.CheckBeforeMergeCells() && api.MergeCells())],
  splitCell: [1, inTable((api, a, b) => api.SplitCell(1 + (a % 3), 1 + (b % 3)))],
  splitTable: [1, inTable((api) => api.kwe_canSplitTable() && api.SplitTable())],
  break: [2, ({ logicDocument: document }) => void document!.addPageBreak()],
  note: [2, (api, a) => (a % 2 ? api.kwe_AddFootnote() : api.kwe_AddEndnote())],
};
export const steps: Readonly<Record<string, Act>> = Object.fromEntries(
  Object.entries(acts).map(([name, [, act]]) => [name, act]),
);
const chances = Object.entries(acts).flatMap(([name, [weight]]) => Array<string>(weight).fill(name));

export function anyStep(random: (count: number) => number): Step {
  return [pick(chances, random(chances.length)), random(1000), random(1000), random(1000)];
}
