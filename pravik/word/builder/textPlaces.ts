import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { DocumentPosition } from '../sections/CompareDocumentPositions.ts';

// Places in a text, told so that they mean the same in another text: by paragraphs, and by letters within them. Whatever
// stands in a line counts as a letter, and so does the end of a paragraph.

export interface RunPlace {
  readonly run: ParaRun;
  readonly index: number;
}

/** Where the cursor is: the selection begins at its anchor, and its head moves. */
export interface CursorPlace {
  readonly content: CDocumentContentBase;
  readonly anchor: RunPlace;
  readonly head: RunPlace;
}

export interface TextPlace {
  readonly paragraph: number;
  readonly letter: number;
}

export const paragraphsOf = (content: CDocumentContentBase): Paragraph[] =>
  content.GetAllParagraphs({ All: true, Shapes: false });

export function runsOf(paragraph: Paragraph): ParaRun[] {
  const runs: ParaRun[] = [];
  paragraph.CheckRunContent((run) => {
    runs.push(run as ParaRun);
    return false;
  });
  return runs;
}

export const lengthOf = (paragraph: Paragraph): number =>
  runsOf(paragraph).reduce((sum, { Content }) => sum + Content.length, 0);

/** A place before or behind something that has no letters is that of the run beside it. */
function placeAt(position: DocumentPosition): RunPlace | null {
  const last = position.at(-1);
  if (last?.Class instanceof ParaRun) return { run: last.Class, index: last.Position };
  const items = (last?.Class as { readonly Content?: readonly object[] } | undefined)?.Content ?? [];
  const next = items.slice(last?.Position).find((one) => one instanceof ParaRun);
  return next ? { run: next, index: 0 } : null;
}

/** Nothing where no text has the cursor. */
export function cursorPlace(document: CDocument): CursorPlace | null {
  const content = document.getTargetContent();
  const isSelection = content.IsSelectionUse();
  const anchor = placeAt(content.GetContentPosition(isSelection, true));
  const head = isSelection ? placeAt(content.GetContentPosition(true, false)) : anchor;
  return anchor && head && { content, anchor, head };
}

export function textPlaceOf(content: CDocumentContentBase, { run, index }: RunPlace): TextPlace | null {
  const own = run.GetParagraph();
  const paragraph = own ? paragraphsOf(content).indexOf(own) : -1;
  if (!own || paragraph < 0) return null;
  let letter = index;
  for (const one of runsOf(own)) {
    if (one === run) return { paragraph, letter };
    letter += one.Content.length;
  }
  return null;
}

/** The place in the runs. What lies outside the text leads to its nearest end. */
export function runPlaceAt(content: CDocumentContentBase, { paragraph, letter }: TextPlace): RunPlace | null {
  const paragraphs = paragraphsOf(content);
  const own = paragraphs[Math.min(Math.max(paragraph, 0), paragraphs.length - 1)];
  let left = Math.max(letter, 0);
  let last: RunPlace | null = null;
  for (const run of own ? runsOf(own) : []) {
    // Nothing stands behind the end of a paragraph.
    const length = run.Content.length - (run.Content.at(-1)?.IsParaEnd() ? 1 : 0);
    if (left <= length) return { run, index: left };
    last = { run, index: length };
    left -= run.Content.length;
  }
  return last;
}

/** Goes on by letters from a place, across the ends of paragraphs. */
export function movedBy(content: CDocumentContentBase, { paragraph, letter }: TextPlace, letters: number): TextPlace {
  const lengths = paragraphsOf(content).map(lengthOf);
  let [at, left] = [paragraph, letter + letters];
  while (left < 0 && at > 0) left += lengths[--at]!;
  while (at < lengths.length - 1 && left >= lengths[at]!) left -= lengths[at++]!;
  return { paragraph: at, letter: left };
}

/** How far a place lies from the start of its text, in letters. */
export function offsetOf(content: CDocumentContentBase, place: TextPlace): number {
  const before = paragraphsOf(content).slice(0, place.paragraph);
  return before.reduce((sum, paragraph) => sum + lengthOf(paragraph), place.letter);
}

/** The signs by which scripts type what is no letter. */
export const signs = { paragraph: '\n', line: '\v', page: '\f', tab: '\t' } as const;

function signOf(element: CRunElementBase): string {
  if (element.IsParaEnd()) return signs.paragraph;
  if (element.IsTab()) return signs.tab;
  if (element.IsPageBreak()) return signs.page;
  if (element.IsLineBreak()) return signs.line;
  const codePoint = element.IsText() || element.IsSpace() ? element.GetCodePoint() : 0;
  return codePoint ? String.fromCodePoint(codePoint) : '';
}

/** What can be typed of the text between two offsets. */
export function textBetween(content: CDocumentContentBase, start: number, end: number): string {
  let offset = 0;
  let text = '';
  for (const paragraph of paragraphsOf(content))
    for (const { Content } of runsOf(paragraph)) {
      const next = offset + Content.length;
      if (next > start && offset < end)
        text += Content.slice(Math.max(0, start - offset), end - offset)
          .map(signOf)
          .join('');
      offset = next;
    }
  return text;
}

export const totalOf = (content: CDocumentContentBase): number =>
  paragraphsOf(content).reduce((sum, paragraph) => sum + lengthOf(paragraph), 0);
