/*
 * Builds a document in which no letter of its alphabet stands twice, plays editing steps on it,
 * and counts the letters after each. A letter that is missing must have been selected, or have
 * gone for another reason that the step allows, and one that has become more frequent is a
 * failure. The counts after one step are the measure for the next, so a step that is given up has
 * to leave the document with the letters it had before.
 */
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CTableCell } from '#pravik/word/table/cell/CTableCell.ts';
import { binaryOf, fileOf, startEditor } from './textEditor.ts';
import { copy, forgetCopy, type Step, steps, weighted } from './textSteps.ts';
import { styles } from './texts.ts';

// Each letter of a text stands there once. Whatever somebody does with it, only what he has selected goes, what he moves comes to
// stand elsewhere, and nothing is there twice that he hasn't copied.

/** Steps that take nothing away, but for what some of them put in the place of the selection. */
const keeping: Readonly<Record<string, number>> = {
  drop: 20,
  reopen: 3,
  undo: 3,
  merge: 6,
  splitCell: 4,
  splitTable: 3,
  textToTable: 3,
  table: 2,
  row: 3,
  column: 3,
  evenCells: 1,
  case: 3,
  list: 3,
  style: 2,
  look: 2,
  align: 1,
  link: 2,
  control: 4,
  bookmark: 1,
  comment: 1,
  note: 2,
  convertNotes: 2,
  break: 1,
  section: 1,
  columns: 1,
  dropCap: 2,
  tableLook: 2,
  clear: 1,
  header: 1,
  updateFields: 1,
  shape: 1,
};
/**
 * Weights, but run also asks for the names here to tell which steps may take letters away. A move
 * is listed too, and treated apart there.
 */
const removing: Readonly<Record<string, number>> = { digit: 8, enter: 8, backspace: 8, delete: 8, move: 12 };
/**
 * Steps from keeping that may put something in the place of the selection, and so may take its
 * letters.
 */
const replacing = ['control', 'break'];
const choosing: Readonly<Record<string, number>> = { cursor: 12, select: 20, selectCells: 10 };
export const anyStep = weighted({ ...keeping, ...removing, ...choosing });

/** Prompts and addresses are in other letters. */
const alphabet = [
  ...'αβγδεζηθικλμνξοπρστυφχψω',
  ...'абвгдежзиклмнопрстуфхцчшщъыьэюя',
  ...'աբգդեզէըթժիլխծկհձղճմյնշոչպջռսվտ',
];

/** Without a selection, keys take away no more. */
const longestWord = 12;

/**
 * Each word takes the next three letters, and the count of used ones runs on through the whole
 * document. The 26 words need 78 letters, so the alphabet must not become shorter than that; past
 * its end, words would come out empty.
 */
function makeStart(): Uint8Array {
  let used = 0;
  const word = (length = 3): string => alphabet.slice(used, (used += length)).join('');
  const text = (words: number): string =>
    `<w:r><w:t xml:space="preserve">${Array.from({ length: words }, () => word()).join(' ')}</w:t></w:r>`;
  const line = (content: string): string => `<w:p>${content}</w:p>`;
  // The text "vMerge/" is only in a cell that continues a merged one, not in the one with
  // "restart". Such a cell stays empty, since letters in it would be hidden.
  const cell = (more = ''): string =>
    `<w:tc><w:tcPr>${more}</w:tcPr>${line(more.includes('vMerge/') ? '' : text(1))}</w:tc>`;
  const table = (...rows: string[][]): string =>
    `<w:tbl><w:tblPr><w:tblStyle w:val="Grid"/></w:tblPr><w:tblGrid>${'<w:gridCol w:w="1500"/>'.repeat(3)}</w:tblGrid>${rows
      .map((cells) => `<w:tr>${cells.join('')}</w:tr>`)
      .join('')}</w:tbl>`;
  const link = (content: string): string => `<w:hyperlink w:anchor="x">${content}</w:hyperlink>`;
  const control = (content: string): string => `<w:sdt><w:sdtPr/><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
  const body = [
    line(text(2) + link(text(1)) + text(1)),
    table(
      [cell(), cell(), cell()],
      [cell('<w:vMerge w:val="restart"/>'), cell('<w:gridSpan w:val="2"/>')],
      [cell('<w:vMerge/>'), cell(), cell()],
    ),
    line(control(text(2)) + text(1)),
    control(line(text(1)) + line(text(2))),
    table([cell(), cell(), cell()], [cell(), cell(), cell()]),
    line(text(3)),
    line(''),
  ];
  return makeDocx({ body: body.join(''), parts: { styles } });
}

type Letters = ReadonlyMap<string, number>;

/**
 * Changing the case must not change the count, so letters are compared in lower case. A capital
 * sigma at the end of a word becomes "ς" there, which the alphabet doesn't have, and is counted as
 * "σ".
 */
const lettersIn = (text: string): string[] =>
  Array.from(text.toLowerCase().replaceAll('ς', 'σ')).filter((one) => alphabet.includes(one));

const paragraphsOf = (document: CDocument): Paragraph[] =>
  document.getAllTexts().flatMap((text) => text.GetAllParagraphs({ All: true }, []));

function countLetters(document: CDocument): Letters {
  const counts = new Map<string, number>();
  // The set keeps a paragraph that is listed by more than one text from being counted twice, which
  // would look like a doubled letter.
  for (const paragraph of new Set(paragraphsOf(document)))
    for (const letter of lettersIn(paragraph.GetText({ Numbering: false, WithRemoved: true })))
      counts.set(letter, (counts.get(letter) ?? 0) + 1);
  return counts;
}

/** What is selected, as the person sees it. */
const selectedLetters = (document: CDocument): Set<string> =>
  new Set(document.IsSelectionUse() ? lettersIn(document.GetSelectedText(false) ?? '') : []);

/** What notes and boxes say goes with the text that they belong to. */
function lettersBeside(document: CDocument): Set<string> {
  const texts = document.getAllTexts().filter((text) => text !== document);
  const paragraphs = texts.flatMap((text) => text.GetAllParagraphs({ All: true }, []));
  return new Set(paragraphs.flatMap((paragraph) => lettersIn(paragraph.GetText({ Numbering: false }))));
}

/**
 * The number a chooses the paragraph: a multiple of 4 stays within the text that has the
 * selection, and others go anywhere in the document. With a of 6 and five paragraphs to be seen,
 * it is the one at 6 % 5 = 1.
 */
function drop(document: CDocument, a: number, b: number): void {
  if (!document.IsTextSelectionUse() || document.IsSelectionEmpty()) return;
  const paragraphs = document.getTargetContent().GetAllParagraphs({ All: true }, []);
  // Nobody sees the cells that others have grown over.
  const isSeen = ({ Parent: text }: Paragraph): boolean =>
    !text?.IsTableCellContent() || !(text.GetParent!() as CTableCell).IsMergedCell();
  const all = (a % 4 ? document.GetAllParagraphs({ All: true }) : paragraphs).filter(isSeen);
  const paragraph = all[a % all.length]!;
  // The end is a place too, hence the 1 more: if it is at distance 3, b of 7 gives 7 % 4 = 3, the
  // end itself. An empty paragraph leaves only 0.
  const distance = b % (paragraph.distanceOf(paragraph.Get_EndPos(false)) + 1);
  document.dropSelectedText({ Paragraph: paragraph, ContentPos: paragraph.placeAtDistance(distance) }, false);
}

/**
 * Letters that are more frequent in the first than in the second. Its order decides the meaning:
 * before and after give what is lost, after and before what is doubled.
 */
const difference = (some: Letters, others: Letters): string[] =>
  [...some].flatMap(([letter, count]) => ((others.get(letter) ?? 0) < count ? letter : []));

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  forgetCopy();
  let document = editor.openText(makeStart());
  let before = countLetters(document);
  for (const [name, a, b, c] of given) {
    // Taken before the step, which may change the selection or remove it along with its text.
    const selected = selectedLetters(document);
    const beside = lettersBeside(document);
    const hadSelection = document.IsSelectionUse();
    // Cells come to stand over others.
    const areCells = editor.kwe_hasSelectedCells();
    if (name === 'drop') drop(document, a, b);
    else if (name === 'reopen') document = editor.openText(fileOf(binaryOf(document)));
    else if (name === 'digit') document.EnterText(String(a % 10));
    else if (name === 'convertNotes') editor.kwe_ConvertNotes(a % 2 === 0, true);
    else if (name === 'move') {
      // Somebody cuts what is selected, and puts it elsewhere.
      if (!hadSelection || !editor.kwe_canCut() || !copy(editor)) continue;
      editor.kwe_SelectionCut();
      // Only what really left the document has to come back after the paste.
      const gone = difference(before, countLetters(document));
      // Chosen texts stay.
      if (!gone.length) continue;
      steps['cursor']!(editor, a, b, c);
      // A list to choose from takes no text, which then stays where it was.
      if (document.getControlsAtCursor().some((control) => !control.isOpen())) {
        // Takes back the cut, so the counts from before it still hold for the next step.
        editor.Undo();
        continue;
      }
      steps['paste']!(editor, 1, 0, 0);
      const missing = difference(before, countLetters(document)).filter((letter) => gone.includes(letter));
      if (missing.length) return `move: ${missing.join('')} doesn't come back`;
    } else steps[name]!(editor, a, b, c);
    const after = countLetters(document);
    // An undo may bring letters back or take them away again, so its result is only taken over as
    // the new measure.
    if (name !== 'undo') {
      const lost = difference(before, after);
      const doubled = difference(after, before);
      const isRemoving = (name in removing && name !== 'move') || replacing.includes(name);
      // A key without a selection may take up to 12 letters that nobody selected. With a
      // selection, nothing beyond what mayGo allows is forgiven.
      const most = isRemoving && !hadSelection ? longestWord : 0;
      const isOver = areCells && ['drop', 'move'].includes(name);
      // Cells that are put over others replace them, so there the selected letters must stay and
      // others may go. Otherwise only a removing step may take letters: selected ones, or those in
      // notes and boxes if there was a selection that they could belong to.
      const mayGo = (letter: string): boolean =>
        isOver ? !selected.has(letter) : isRemoving && (selected.has(letter) || (hadSelection && beside.has(letter)));
      const wrong = lost.filter((letter) => !mayGo(letter));
      if (wrong.length > most) return `${name}: ${wrong.join('')} is gone, selected was "${[...selected].join('')}"`;
      if (doubled.length) return `${name}: ${doubled.join('')} is there twice`;
    }
    before = after;
  }
  return undefined;
}
