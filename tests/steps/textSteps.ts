/*
 * Holds the table of things a person can do in the text editor, each with a weight and a function
 * that works on the editor's api. A step is a name with three numbers, and the functions bring
 * these into range themselves, mostly by remainders, so that a step can be played on whatever text
 * is open. weighted and anyStep draw steps by weight, while steps gives the bare functions by
 * name. Copy, cut and paste share one clipboard that lives as long as the module.
 */
import { kwe_CCommentData } from '#pravik/common/api/kwe_CCommentData.ts';
import {
  c_oKweSectionBreakType as breaks,
  c_oKweSectionApplyType as places,
} from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweClipboardDataFormat as formats } from '#pravik/common/base/codes/clipboard.ts';
import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { CHyperlinkProperty } from '#pravik/common/interaction/CHyperlinkProperty.ts';
import { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import { CMouseEventHandler } from '#pravik/common/view/pointer/mouse.ts';
import type { CopySink } from '#pravik/exchange/clipboard/types.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { CKweFootnotePr } from '#pravik/word/interface/CKweFootnotePr.ts';
import { CTableProp } from '#pravik/word/interface/tableRecords.ts';
import { CTableOfContentsPr } from '#pravik/word/references/CTableOfContentsPr.ts';

/** What somebody does, and numbers that tell where and how: places are counted anew where there are fewer. */
export type Step = readonly [name: string, a: number, b: number, c: number];

/** What a step does with the editor. It may find that a rule is broken. */
export type Act = (api: kwe_docs_api, a: number, b: number, c: number) => unknown;

/**
 * The list must not be empty. The choice wraps round: 7 in a list of three takes the second entry.
 */
const pick = <T>(list: readonly T[], choice: number): T => list[choice % list.length]!;

/**
 * Blanks before, after or alone, a long row, a bracket and scripts that run from right to left are
 * all among these, as each may be treated differently when typed.
 */
const words = [
  'one ',
  'two',
  ' three ',
  'x',
  ' ',
  'a longer row of words that fills a line or even two of them. ',
  'Ä',
  '9',
  'אב (',
  'ab) ',
  'نقداً. ',
];
/** What becomes a part of an equation as it is typed. */
const formulas = ['x^2 ', 'a/b ', '\\alpha ', '\\sqrt(x) ', '(1+y)', 'sin x ', '_1 ', '\u221a ', '\u2211 '];
const [backspace, tab, enter, end, home, left, up, right, down, remove] = [8, 9, 13, 35, 36, 37, 38, 39, 40, 46];
const moves = [left, right, up, down, home, end];

/**
 * The event carries just the fields given here, hence the cast. The handler may call
 * preventDefault, which does nothing.
 */
const press = (document: CDocument, keyCode: number, shiftKey = false, ctrlKey = false): void =>
  void document.OnKeyDown({ keyCode, key: '', code: '', shiftKey, ctrlKey, preventDefault() {} } as never);

/** Puts the cursor somewhere, in any of the texts. */
function putCursor(document: CDocument, a: number, b: number): void {
  // The paragraphs of all texts form one list, so a counts through them across the borders of the
  // single texts.
  const texts = document.getAllTexts().flatMap((text) => text.GetAllParagraphs({ All: true }, []));
  const paragraph = pick(texts, a);
  document.RemoveSelection();
  // One more than the length lets the cursor stand behind the last sign too: four signs give the
  // places 0 to 4, and an empty paragraph gives 0. Text that is tracked as removed counts as well,
  // since it still takes up places.
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(b % (paragraph.GetText({ WithRemoved: true }).length + 1)));
  paragraph.Document_SetThisElementCurrent(true);
  document.afterMove(true);
  // Nobody gets into the code of a field while its value is shown.
  if (paragraph.GetCurrentComplexFields().some((field) => field.IsFieldCode())) press(document, left);
}

const inTable =
  (run: (api: kwe_docs_api, a: number, b: number) => void): Act =>
  (api, a, b) => {
    // Outside a table the step does nothing, so such steps may be drawn at any time. What run
    // gives back is dropped.
    if (api.kwe_isInTable()) run(api, a, b);
  };

const sought = (text: string): CSearchSettings => Object.assign(new CSearchSettings(), { Text: text });

/** Presses the button at a point of a page, and lets go at another one. */
function drag(document: CDocument, a: number, b: number, by: number): void {
  const page = a % document.Pages.length;
  const { Width, Height } = document.Pages[page]!;
  // The point lies on the page as long as b is below 1000, as it is in drawn steps. With a = 100
  // it is 3/97 of the width from the left.
  const [x, y] = [(Width * (a % 97)) / 97, (Height * b) / 1000];
  // Below 400 the button is let go where it was pressed, which is a plain click. Otherwise the
  // goal is near: by = 450 moves x by -10 and y by 5.
  const [toX, toY] = by < 400 ? [x, y] : [x + (by % 30) - 10, y + (by % 23) - 8];
  // When by is a multiple of nine this is a double click.
  const event = Object.assign(new CMouseEventHandler(), { ClickCount: by % 9 === 0 ? 2 : 1, IsLocked: true });
  document.OnMouseDown(event, x, y, page);
  if (toX !== x) document.OnMouseMove(event, toX, toY, page);
  document.OnMouseUp(event, toX, toY, page);
}

/** What was copied last. */
export const clipboard = new Map<number, string>();
/**
 * Each format has its own entry, so a new copy replaces the old data of the formats that it
 * delivers and leaves other entries alone.
 */
const sink: CopySink = { pushData: (kind, value) => void clipboard.set(kind, value as string) };

/** The document that somebody begins with, wherever the step stands: without one, it is an empty one. */
export const opening = 'open';
/** Before that, the person has copied all of this document. */
export const bringing = 'bring';

/**
 * The number is the weight for drawing a step, the function is what it does. The first two do
 * nothing when played, because they matter before the first step: whoever prepares the document
 * looks for them in the list.
 */
const acts: Readonly<Record<string, readonly [weight: number, Act]>> = {
  [opening]: [10, () => undefined],
  [bringing]: [3, () => undefined],
  type: [
    30,
    ({ logicDocument: document }, a) => {
      const text = pick(words, a);
      // The text goes in as code points, so a sign outside the basic plane stays whole. If the
      // editor refuses it, there is nothing to check.
      if (!document!.EnterText(Array.from(text, (sign) => sign.codePointAt(0)!))) return undefined;
      const paragraph = document!.GetCurrentParagraph(true)!;
      // Only as much as was typed is looked at, straight before the cursor: for "two" these are
      // the last three units of the paragraph up to there.
      const before = paragraph
        .textBetween(paragraph.Get_StartRangePos2(0, 0), paragraph.Get_ParaContentPos())
        .slice(-text.length);
      // Within a content control or an equation the typed text need not stand there as it was, so
      // the check is left out. Elsewhere just a difference between capitals and small letters is
      // let pass.
      const isClosed = document!.getCurrentControl() !== null || document!.GetCurrentMath() !== null;
      return isClosed || before.toLowerCase() === text.toLowerCase()
        ? undefined
        : `"${text}" was typed, and "${before}" stands before the cursor`;
    },
  ],
  cursor: [10, ({ logicDocument: document }, a, b) => putCursor(document!, a, b)],
  move: [10, ({ logicDocument: document }, a, b, c) => press(document!, pick(moves, a), b % 2 === 0, c % 4 === 0)],
  select: [
    12,
    ({ logicDocument: document }, a, b, c) => {
      // The loop runs down to 0 inclusive, so there are 1 to 12 presses with Shift held: c = 14
      // gives three. When b is a multiple of five, Ctrl is held too.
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
  copy: [3, (api) => copy(api)],
  cut: [
    3,
    (api) => {
      // The copy must come first, as the cut takes the selection away. Where nothing could be
      // copied, nothing is cut.
      if (copy(api)) api.kwe_SelectionCut();
    },
  ],
  paste: [
    5,
    (api, a) => {
      // One paste in four, on average, takes the plain text, the others the editor's own format.
      // If that format has not been copied yet, the step does nothing.
      const kind = a % 4 === 0 ? formats.Text : formats.Internal;
      const data = clipboard.get(kind);
      if (data) api.kwe_PasteData(kind, data);
    },
  ],
  look: [4, ({ logicDocument: document }, a) => document!.SwitchText(pick(['Bold', 'Italic', 'Underline'], a))],
  size: [2, (api, a) => api.put_TextPrFontSize(pick([8, 11, 24], a))],
  align: [2, (api, a) => api.put_PrAlign(a % 4)],
  indent: [2, ({ logicDocument: document }, a) => document!.StepIndent(a % 2 === 0)],
  list: [3, ({ logicDocument: document }, a) => document!.SwitchList(pick(['bullet', 'number'], a))],
  listLevel: [1, (api, a) => api.kwe_SetListLevel(a % 4)],
  listStart: [1, (api, a) => (a % 2 ? api.kwe_ContinueNumbering() : api.kwe_StartNumbering(1 + (a % 9)))],
  updateStyle: [1, (api, a) => api.kwe_UpdateStyle(pick(['heading 1', 'Normal'], a))],
  style: [2, ({ logicDocument: document }, a) => document!.ApplyStyle(pick(['heading 1', 'heading 2', 'Normal'], a))],
  table: [3, (api, a, b) => api.put_Table(1 + (a % 3), 1 + (b % 3))],
  textToTable: [
    1,
    (api) => {
      // Without settings there is nothing to convert, and the step ends here.
      const settings = api.kwe_GetTextToTableProps();
      if (settings) api.kwe_ConvertTextToTable(settings);
    },
  ],
  evenCells: [1, inTable((api, a) => api.logicDocument!.EditTable('DistributeTableCells', a % 2 === 0))],
  row: [2, inTable((api, a) => (a % 2 ? api.addRowAbove() : api.addRowBelow()))],
  column: [2, inTable((api, a) => (a % 2 ? api.addColumnLeft() : api.addColumnRight()))],
  removeRow: [1, inTable((api) => api.remRow())],
  removeColumn: [1, inTable((api) => api.remColumn())],
  removeTable: [1, inTable((api) => api.remTable())],
  selectCells: [
    2,
    inTable((api, a) => pick([api.selectRow, api.selectColumn, api.selectCell, api.selectTable], a).call(api)),
  ],
  merge: [2, inTable((api) => api.CheckBeforeMergeCells() && api.MergeCells())],
  splitCell: [1, inTable((api, a, b) => api.SplitCell(1 + (a % 3), 1 + (b % 3)))],
  splitTable: [1, inTable((api) => api.kwe_canSplitTable() && api.SplitTable())],
  break: [2, ({ logicDocument: document }) => document!.addPageBreak()],
  section: [2, (api, a) => api.kwe_AddSectionBreak(pick([breaks.NextPage, breaks.Continuous, breaks.EvenPage], a))],
  columns: [1, (api, a) => api.change_Columns(1 + (a % 3))],
  margins: [1, (api, a) => api.change_PageMargins(5 + (a % 20), 7, 10, 7)],
  turn: [1, (api, a) => api.change_PageOrient(a % 2 === 0)],
  note: [2, (api, a) => (a % 2 ? api.kwe_AddFootnote() : api.kwe_AddEndnote())],
  noteMarks: [
    1,
    (api, a, b) => {
      // The parity of a also decides between footnotes and endnotes, so a = 7 sets format 2 for
      // footnotes. Numbers start at 1, 2 or 3.
      const settings = Object.assign(new CKweFootnotePr(), { NumFormat: a % 5, NumStart: 1 + (b % 3) });
      if (a % 2) api.kwe_SetFootnoteProps(settings, b % 2 === 0);
      else api.kwe_SetEndnoteProps(settings, b % 2 === 0);
    },
  ],
  removeNotes: [1, (api, a) => api.kwe_RemoveAllFootnotes(a % 3 > 0, a % 3 < 2)],
  header: [2, (api, a) => api.kwe_EditHdrFtr(a % 2 === 0)],
  headerKind: [1, (api, a) => (a % 2 ? api.kwe_SetHdrFtrFirstPage(a % 4 > 1) : api.kwe_SetHdrFtrEvenAndOdd(a % 4 > 1))],
  headerLink: [1, (api, a) => api.kwe_SetHdrFtrLink(a % 2 === 0)],
  headerEnd: [1, (api, a) => (a % 3 ? api.kwe_EndHdrFtrEditing() : api.kwe_RemoveHdrFtr())],
  lineNumbers: [1, (api, a) => api.kwe_SetLineNumbers(places.Current, a % 3 ? { CountBy: a % 3 } : null)],
  pageNumber: [1, (api, a) => api.kwe_GetHdrFtrProps() && api.put_PageNum(-1, a % 3)],
  field: [1, (api, a) => api.kwe_SetFieldInstruction(pick(['PAGE', 'NUMPAGES', 'SEQ Figure', 'REF here', '=1+2'], a))],
  updateFields: [1, (api) => api.kwe_UpdateFields(true)],
  contents: [1, (api) => api.kwe_AddTableOfContents(new CTableOfContentsPr())],
  updateContents: [1, (api, a) => api.kwe_UpdateTablesOfContents(a % 2 === 0)],
  removeField: [1, (api, a) => (a % 2 ? api.kwe_RemoveField() : api.kwe_RemoveTableOfContents())],
  bookmark: [1, (api, a) => api.kwe_AddBookmark(pick(['here', 'there'], a))],
  link: [
    1,
    (api) => {
      const settings = new CHyperlinkProperty();
      settings.put_Value('https://example.com/');
      // The link is added only where the editor says that one may stand; elsewhere the step
      // changes nothing.
      if (api.can_AddHyperlink()) api.add_Hyperlink(settings);
    },
  ],
  control: [
    2,
    (api, a) => void api.kwe_addControl(pick(['text', 'richText', 'checkBox', 'date', 'dropDownList', 'equation'], a)),
  ],
  removeControl: [1, (api, a) => api.kwe_removeControl(api.logicDocument?.getCurrentControl()?.Id ?? '', a % 2 === 0)],
  equation: [2, (api, a) => api.kwe_AddMath(a % 3 ? a % 40 : undefined)],
  formula: [
    3,
    (api, a, b) => {
      const document = api.logicDocument!;
      // An equation is added only if the cursor is not in one already, so repeated steps go on
      // writing in the same one.
      if (!document.GetSelectedElementsInfo().GetMath()) api.kwe_AddMath();
      // Signs go in one by one, as from a keyboard, because an equation is built up while it is
      // typed. The first two formulas together make eight calls.
      for (const sign of pick(formulas, a) + pick(formulas, b)) document.EnterText([sign.codePointAt(0)!]);
    },
  ],
  linearEquation: [1, (api, a, b) => api.kwe_ConvertMathView(a % 2 === 0, b % 2 === 0)],
  comment: [
    2,
    (api) => {
      const comment = new kwe_CCommentData();
      comment.kwe_putText('why?');
      api.kwe_addComment(comment);
    },
  ],
  removeComments: [1, (api) => api.kwe_RemoveAllComments(false, false)],
  track: [2, (api, a) => api.kwe_SetLocalTrackRevisions(a % 2 === 0)],
  settle: [
    2,
    (api, a) => (a % 2 ? api.kwe_AcceptChangesBySelection(a % 4 === 1) : api.kwe_RejectChangesBySelection(a % 4 === 0)),
  ],
  settleAll: [1, (api, a) => (a % 2 ? api.kwe_AcceptAllChanges() : api.kwe_RejectAllChanges())],
  find: [1, (api, a) => api.kwe_findText(sought(pick(['one', 'o', 'x'], a)))],
  replace: [1, (api, a, b) => api.kwe_replaceText(sought(pick(['one', 'o', 'x'], a)), pick(words, b), a % 2 === 0)],
  shape: [2, (api, a) => api.AddUsualShape(pick(['textRect', 'rect', 'ellipse'], a))],
  wrap: [2, (api, a) => api.ImgApply(Object.assign(new kwe_CImgProperty(), { WrappingStyle: a % 7 }))],
  turnShape: [
    1,
    (api, a) => {
      // Each entry sets only what it names on a fresh properties object: a = 2 flips the shape
      // sideways and says nothing of its size or angle.
      const turns = [{ Rot: 30 }, { Rot: 90 }, { FlipH: true }, { FlipV: true }, { Width: 20, Height: 40 }];
      api.ImgApply(Object.assign(new kwe_CImgProperty(), pick(turns, a)));
    },
  ],
  drag: [6, ({ logicDocument: document }, a, b, c) => drag(document!, a, b, c)],
  case: [1, (api, a) => api.kwe_ChangeTextCase((a % 5) as never)],
  dropCap: [1, (api, a) => api.kwe_AddDropCap(1 + (a % 2))],
  clear: [1, (api) => api.ClearFormatting()],
  tableLook: [
    2,
    inTable((api, a) => {
      // As with shapes, one property is set at a time, so that each look is tried apart from the
      // others.
      const looks = [
        { RowsHeader: true },
        { RowsCanBreak: false },
        { Floating: true },
        { AutoFit: false },
        { RowHeight: 20 },
      ];
      api.tblApply(Object.assign(new CTableProp(), pick(looks, a)));
    }),
  ],
};
/** Nothing has been copied yet. */
export const forgetCopy = (): void => clipboard.clear();
/**
 * Both formats are asked for at once by joining their bits, and the sink stores what arrives. The
 * result tells cut whether it may go on.
 */
export const copy = (api: kwe_docs_api): boolean => api.kwe_CheckCopy(sink, formats.Text | formats.Internal);

/**
 * Drops the weights, for callers that play steps by name and do not draw them.
 */
export const steps: Readonly<Record<string, Act>> = Object.fromEntries(
  Object.entries(acts).map(([name, [, act]]) => [name, act]),
);

/** Makes steps at random, each kind as often as its weight says. */
export function weighted(weights: Readonly<Record<string, number>>): (random: (count: number) => number) => Step {
  // Each name stands in the list as often as its weight says, so type with 30 is ten times as
  // likely as cut with 3. A weight must be a whole number and not negative, or Array throws; 0
  // leaves the kind out.
  const chances = Object.entries(weights).flatMap(([name, weight]) => Array<string>(weight).fill(name));
  return (random) => [pick(chances, random(chances.length)), random(1000), random(1000), random(1000)];
}

/**
 * Uses the weights of the table itself, so a new entry in acts is drawn from then on without any
 * change here.
 */
export const anyStep = weighted(Object.fromEntries(Object.entries(acts).map(([name, [weight]]) => [name, weight])));

/** What is tracked whole: rejected, it leaves nothing. */
export const suggested: readonly string[] = (
  'type cursor move select selectAll enter backspace delete tab copy cut paste look size align list style case replace ' +
  'table row removeRow note link'
).split(' ');
