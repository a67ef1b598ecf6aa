/*
 * Makes up to five tracked edits in a text of four paragraphs, saves it, and settles the changes
 * twice, once accepting and once rejecting. For each way, settling all at once gives the expected
 * text, and settling one by one from the same file has to arrive at it. In half of the cases each
 * paragraph also ends with an insertion and a deletion by Ann. These must survive a first pass
 * over all other changes, and a second pass then settles them too.
 */
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CRevisionsChange } from '#pravik/word/review/CRevisionsChange.ts';
import type { DocumentPosition } from '#pravik/word/sections/CompareDocumentPositions.ts';
import { p, run as words } from '../openedDocument.ts';
import { binaryOf, fileOf, startEditor } from './textEditor.ts';
import type { Step } from './textSteps.ts';

// Somebody drags words and paragraphs while changes are tracked, and writes between them. Others then settle the changes one
// by one, in any order: at last the text is the one that settling all at once gives. What somebody else has suggested behind
// the words stays open meanwhile.

const texts = ['alpha beta', 'gamma delta', 'eps', 'zeta eta'];
const start = makeDocx({ body: texts.map((text) => p(text)).join('') });
const by = 'w:id="1" w:author="Ann" w:date="2024-05-01T10:00:00Z"';
const others = `<w:ins ${by}>${words('+')}</w:ins><w:del ${by}><w:r><w:delText>-</w:delText></w:r></w:del>`;
const startOfTwo = makeDocx({ body: texts.map((text) => p(text).replace('</w:p>', `${others}</w:p>`)).join('') });
/**
 * Ann's changes are told by their text, not by their author. That works because no step types a
 * lone plus or minus.
 */
const isOfOther = (change: CRevisionsChange): boolean => /^[+-]$/.test(String(change.GetValue()));
const names = ['drag', 'drag', 'dragParagraph', 'dragParagraph', 'dragParagraph', 'type', 'type', 'delete'];

export const anyStep = (random: (count: number) => number): Step => [
  names[random(names.length)]!,
  ...([random(1000), random(1000), random(1000)] as const),
];

type Place = readonly [paragraph: Paragraph, distance: number];

/**
 * Each element gives one character, a blank if it is no text, so that an index in the string is
 * also a distance in the paragraph.
 */
const lettersOf = (paragraph: Paragraph): string =>
  paragraph
    .partsBetween(paragraph.Get_StartPos(), paragraph.Get_EndPos(false))
    .flatMap((part) => part.run.Content.slice(part.from, part.to))
    .map((element) => (element.IsText() ? String.fromCodePoint(element.GetCodePoint()) : ' '))
    .join('');

/**
 * Places end before Ann's plus, so no step starts or drops anything among her changes. 'alpha
 * beta+' has 10 letters before it and so 11 places, and an empty paragraph still has one.
 */
function placesOf(document: CDocument): Place[] {
  return document.GetAllParagraphs({ All: true }).flatMap((paragraph) => {
    const length = /^[^+]*/.exec(lettersOf(paragraph))![0].length;
    return Array.from({ length: length + 1 }, (_none, distance) => [paragraph, distance] as const);
  });
}

function put(document: CDocument, [paragraph, distance]: Place): DocumentPosition {
  document.RemoveSelection();
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
  paragraph.Document_SetThisElementCurrent(false);
  return document.GetContentPosition();
}

/**
 * The places are listed once, before anything changes; until the drop, only cursor and selection
 * move, so they stay valid. With Ann's changes about, a delete types instead, and a dragged
 * paragraph becomes a drag within one paragraph.
 */
function doStep(document: CDocument, [name, a, b, c]: Step, isAlone: boolean): void {
  const places = placesOf(document);
  const starts = places.filter(([, distance]) => distance === 0);
  const pick = (list: readonly Place[], choice: number): Place => list[choice % list.length]!;
  if (name === 'type' || name === 'delete') {
    put(document, pick(places, a));
    if (name === 'type' || !isAlone) document.EnterText('XY');
    else for (let count = 1 + (b % 2); count > 0; count--) document.removeAtCursor(1, false);
    return;
  }
  // Leaves out the last paragraph, as a whole one reaches to the start of the next: with four, 5 %
  // 3 = 2 takes the third. If only one is left, the maximum avoids a remainder by zero, and the
  // step ends for want of a second start.
  const first = a % Math.max(1, starts.length - 1);
  const isWhole = isAlone && name === 'dragParagraph';
  const from = isWhole ? starts[first]! : pick(places, a);
  // What others suggest stays where it is.
  const reached = isAlone ? places : places.filter(([paragraph]) => paragraph === from[0]);
  const to = isWhole ? starts[first + 1] : pick(reached, b);
  if (!to) return;
  const ends = [put(document, from), put(document, to)] as const;
  document.SetSelectionByContentPositions(...ends);
  const [paragraph, distance] = pick(places, c);
  document.dropSelectedText({ Paragraph: paragraph, ContentPos: paragraph.placeAtDistance(distance) }, false);
}

const textOf = (document: CDocument): string =>
  document
    .GetAllParagraphs({ All: true })
    .map((paragraph) => paragraph.GetText({ Numbering: false, ParaSeparator: '' }))
    .join('/');

/** Goes some changes on, and beyond those of others if they are to stay. */
function goToOne(document: CDocument, steps: number, isAll: boolean): CRevisionsChange | null {
  const { TrackRevisionsManager: manager } = document;
  manager.CompleteTrackChanges();
  manager.ClearCurrentChange();
  let change: CRevisionsChange | null = null;
  // The first `steps` finds are passed over to vary the order. The bound leaves room to go past
  // Ann's 2 * 4 = 8 changes as well; if nothing suitable turns up by then, null ends the caller's
  // loop.
  for (let at = 0, most = steps + 2 * texts.length; at <= most; at++) {
    change = document.goToRevisionChange(1) ?? change;
    if (at >= steps && change && (isAll || !isOfOther(change))) return change;
  }
  return null;
}

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  const isAlone = (given[0]?.[3] ?? 0) % 2 === 0;
  let document = editor.openText(isAlone ? start : startOfTwo);
  editor.kwe_SetLocalTrackRevisions(true);
  // With many changes, hardly any stands for itself.
  for (const step of given.slice(0, 5)) doStep(document, step, isAlone);
  editor.kwe_SetLocalTrackRevisions(false);
  const file = fileOf(binaryOf(document));
  for (const isAccepted of [true, false]) {
    const way = isAccepted ? 'accepted' : 'rejected';
    document = editor.openText(file);
    if (isAccepted) editor.kwe_AcceptAllChanges();
    else editor.kwe_RejectAllChanges();
    const expected = textOf(document);
    // Rejecting brings back the text from before the steps. Of Ann's changes the plus vanishes and
    // the minus is restored, hence 'alpha beta-'.
    const before = texts.map((text) => `${text}${isAlone ? '' : '-'}`).join('/');
    if (!isAccepted && expected !== before) return `rejected: ${expected}\n---\n${before}`;
    document = editor.openText(file);
    // The second pass goes on in the same document, so it finds only what the first has left.
    for (const isAll of [false, true]) {
      for (let round = 0; goToOne(document, given[round % given.length]![1] % 3, isAll); round++) {
        // Each round should settle something, so more than 100 rounds mean that the changes do not
        // become fewer.
        if (round > 100) return `${way} one by one: there is no end`;
        if (isAccepted) document.AcceptRevisionChangesBySelection();
        else document.RejectRevisionChangesBySelection();
      }
      const open = fileOf(binaryOf(document));
      // Counted in the saved file: two changes in each of four paragraphs make 8. After the second
      // pass none need be left, so the count matters only in the first.
      const left = new TextDecoder()
        .decode(ZipArchive.open(open)!.getFile('word/document.xml')!)
        .match(/w:author="Ann"/g);
      const isKept = isAll || isAlone || left?.length === 2 * texts.length;
      if (!isKept) return `${way} one by one: of the other's changes ${left?.length ?? 0} stay open`;
    }
    const text = textOf(document);
    if (text !== expected) return `${way} one by one: ${text}\n---\n${expected}`;
  }
  return undefined;
}
