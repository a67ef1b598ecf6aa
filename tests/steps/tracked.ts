import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { reviewtype_Remove } from '#pravik/common/base/codes/textFormatting.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { CDocumentContentElementBase } from '#pravik/word/document/CDocumentContentElementBase.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { DocumentPosition } from '#pravik/word/sections/CompareDocumentPositions.ts';
import { p, table } from '../openedDocument.ts';
import { givenTexts, startEditor } from './textEditor.ts';
import { forgetCopy, type Step, steps } from './textSteps.ts';

// Somebody writes suggestions. Once they are accepted, the text is the one that the same work gives without them; rejected,
// it is the first one. What is suggested to go can't be seen here: people choose places between the letters that stay. There are
// no lists: of joined lines, the last one says whether they are in one, and keys do other things there.

const names: Readonly<Record<string, number>> = {
  type: 25,
  enter: 8,
  backspace: 8,
  delete: 8,
  cut: 4,
  copy: 3,
  paste: 5,
  look: 2,
  style: 1,
  case: 1,
  replace: 1,
  row: 1,
  removeRow: 1,
  note: 1,
  link: 1,
  break: 1,
  start: 3,
};
const chances = Object.entries(names).flatMap(([name, weight]) => Array<string>(weight).fill(name));

/** Mostly, the cursor is put elsewhere before it, or something is selected. Keys that remove would find what is gone already. */
export function anyStep(random: (count: number) => number): Step {
  const name = chances[random(chances.length)]!;
  const isHere = random(3) === 0 && !['backspace', 'delete'].includes(name);
  return [name, random(1000), isHere ? -1 : random(1000), random(3) ? 0 : random(12)];
}

const cells = table(p('in a') + p('table'));
const start = makeDocx({ body: p('one two three') + p('four five') + cells + p('six') + cells + p('seven') });

/** Where the cursor stands before a letter, or the end of a paragraph. */
type Place = readonly [Paragraph, distance: number, isMark?: boolean];

const isGone = (part: object): boolean =>
  'GetReviewType' in part && (part as { GetReviewType(): number }).GetReviewType() === reviewtype_Remove;

const isInGone = (paragraph: Paragraph): boolean =>
  paragraph.GetDocumentPositionFromObject().some(({ Class }) => isGone(Class));

const paragraphsOf = (document: CDocument): Paragraph[] =>
  document
    .getAllTexts()
    .flatMap((text) => text.GetAllParagraphs({ All: true }, []))
    .filter((paragraph) => !isInGone(paragraph));

const isGoneTable = (element: CDocumentContentElementBase | null): boolean =>
  element?.IsTable() === true && element.GetAllParagraphs({ All: true }, []).every(isInGone);

/** Words before a table can't join it, however many are to go between. */
function isBeforeTable({ Next }: CDocumentContentElementBase): boolean {
  return isGoneTable(Next) ? isBeforeTable(Next!) : Next?.IsTable() === true;
}

/** All places where a letter stands that stays. */
function placesOf(document: CDocument): Place[] {
  /** Whether the line has letters so far: it may go on from the paragraph above. */
  let isBegun = false;
  return paragraphsOf(document).flatMap((paragraph) => {
    const places: Place[] = [];
    let distance = 0;
    isBegun &&= paragraph.Prev !== null;
    paragraph.CheckRunContent((run) => {
      for (const element of run.Content) {
        const isLeft = element.IsParaEnd() ? !isGone(paragraph) || (isBegun && isBeforeTable(paragraph)) : !isGone(run);
        if (isLeft) {
          places.push([paragraph, distance, element.IsParaEnd()]);
          isBegun = !element.IsParaEnd();
        }
        distance++;
      }
      return false;
    });
    return places;
  });
}

function put(document: CDocument, [paragraph, distance]: Place, isBehind = false): DocumentPosition {
  document.RemoveSelection();
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance, !isBehind));
  paragraph.Document_SetThisElementCurrent(true);
  return document.getTargetContent().GetContentPosition();
}

function choose(document: CDocument, name: string, at: number, length: number): void {
  const places = placesOf(document);
  const from = at % places.length;
  const before = places[from - 1];
  const last = length ? places[from + length] : undefined;
  const end = last && put(document, last);
  const content = document.getTargetContent();
  const begin = put(document, places[from]!);
  if (end && content === document.getTargetContent()) content.SetSelectionByContentPositions(begin, end);
  else if (name === 'backspace' && before) {
    // Behind a letter, or else at the start of the next paragraph: keys only pass over what is struck out, one by one.
    const [paragraph, distance, isMark] = before;
    const next = paragraph.Next?.IsParagraph() ? (paragraph.Next as Paragraph) : places[from]![0];
    if (!isMark) put(document, [paragraph, distance + 1], true);
    else put(document, [next, 0]);
  }
}

/** Whether a step would only lead into cells that are to go, or works in them. */
function isAmongGone(document: CDocument, name: string): boolean {
  const paragraph = document.GetCurrentParagraph(true);
  if (!paragraph || document.IsSelectionUse()) return false;
  if (isInGone(paragraph)) return true;
  const isAtEdge = { delete: paragraph.IsCursorAtEnd(), backspace: paragraph.IsCursorAtBegin() }[name];
  const next = name === 'delete' ? paragraph.Next : paragraph.Prev;
  return isAtEdge === true && isGoneTable(next);
}

const textOf = (document: CDocument): string =>
  paragraphsOf(document)
    .map((paragraph) => paragraph.GetText({ Numbering: false }).replace('\n', ''))
    .join('/');

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  // Two blanks become a full stop only where the word before them stands in the same paragraph, and where they come quickly.
  editor.kwe_setTypingCorrections({ doubleSpaces: false });
  const [, choice = 0] = given.find(([name]) => name === 'start') ?? [];
  const file = givenTexts[choice % givenTexts.length]?.() ?? start;
  const idle = new Set<Step>();
  /** Lines whose ends were struck out join once a new table between them has gone again: only the words can be compared then. */
  let areEndsOpen = false;
  const write = (isTracked: boolean): CDocument => {
    forgetCopy();
    const document = editor.openText(file);
    editor.kwe_AcceptAllChanges();
    editor.kwe_SetLocalTrackRevisions(isTracked);
    for (const step of given) {
      const [name, a, at, length] = step;
      if (name === 'start') continue;
      if (at >= 0) choose(document, name, at, length);
      if (isTracked && isAmongGone(document, name)) idle.add(step);
      if (idle.has(step)) continue;
      const tables = document.GetAllTables().length;
      steps[name]!(editor, name === 'type' ? a : a * 12 + 1, 0, 0);
      areEndsOpen ||= isTracked && document.GetAllTables().length < tables;
    }
    return document;
  };
  const suggested = write(true);
  editor.kwe_AcceptAllChanges();
  // Sentences may begin elsewhere as long as the words before aren't gone.
  const wordsOf = (document: CDocument): string => {
    const text = textOf(document).toLowerCase();
    return areEndsOpen ? text.replace(/[/\r\n]/g, '') : text;
  };
  const accepted = wordsOf(suggested);
  const plain = wordsOf(write(false));
  if (accepted !== plain) return `accepted: ${accepted}\n---\n${plain}`;
  const other = write(true);
  editor.kwe_RejectAllChanges();
  const rejected = textOf(other);
  const first = editor.openText(file);
  editor.kwe_AcceptAllChanges();
  return rejected === textOf(first) ? undefined : `rejected: ${rejected}\n---\n${textOf(first)}`;
}
