import { expect } from 'vitest';
import { History, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import { doc, p } from './wordDocument.ts';

/** Gives the tests of a file a history of their own: pass it to `beforeEach`. */
export function useHistory(): void {
  setHistory(new CHistory());
}

const marks = { Bold: 'b', Italic: 'i', Underline: 'u' } as const;

/** The runs of a paragraph, each with its text and what it sets: `plain|b:bold`. */
export function runsOf(paragraph: Paragraph): string {
  const runs: string[] = [];
  paragraph.CheckRunContent((run) => {
    const own: string[] = Object.entries(marks).flatMap(([name, mark]) =>
      run.Pr[name as keyof typeof marks] ? [mark] : [],
    );
    if (run.Pr.FontSize !== undefined) own.push(String(run.Pr.FontSize));
    const review = ['', '-', '+'][run.GetReviewType()] ?? '';
    const text = run.Content.filter((element) => element.IsText() || element.IsSpace() || element.IsTab())
      .map((element) => (element.IsTab() ? '→' : String.fromCodePoint(element.GetCodePoint())))
      .join('');
    if (text) runs.push(`${review}${own.length ? `${own.join('')}:` : ''}${text}`);
    return false;
  });
  return runs.join('|');
}

/** Makes an edit in an undo point of its own, then takes it back and makes it again; gives what it left. */
export function edit<State>(action: () => void, read: () => State): State {
  const history = History as CHistory;
  const before = read();
  history.Create_NewPoint(0);
  action();
  const after = read();
  history.Undo();
  expect(read(), 'undone').toEqual(before);
  history.Redo();
  expect(read(), 'redone').toEqual(after);
  return after;
}

// Documents of short paragraphs

export const paragraphs = (document: CDocument): Paragraph[] => document.Content as Paragraph[];

/** A document of paragraphs with `^` at the cursor, or `[` and `]` at the ends of the selection. */
export function documentOf(source: string): CDocument {
  const parts = source.split('/');
  const document = doc([100, 100], ...parts.map((part) => p(part.replace(/[\^[\]]/g, ''))));
  const placeOf = (mark: string): [number, number] => {
    const index = parts.findIndex((part) => part.includes(mark));
    return [index, parts[index]?.replace(mark === ']' ? '[' : '', '').indexOf(mark) ?? -1];
  };
  document.RecalculateAllAtOnce(true);
  const put = ([index, offset]: [number, number]): void => {
    const paragraph = paragraphs(document)[index]!;
    document.CurPos.ContentPos = index;
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(offset));
  };
  if (source.includes('^')) put(placeOf('^'));
  if (!source.includes('[')) return document;
  put(placeOf('['));
  const start = document.GetContentPosition();
  put(placeOf(']'));
  document.SetSelectionByContentPositions(start, document.GetContentPosition());
  return document;
}

/** The texts of the paragraphs, with `^` at the cursor. */
export function shown(document: CDocument): string {
  const at = document.CurPos.ContentPos;
  return paragraphs(document)
    .map((paragraph, index) => {
      const text = paragraph.GetText({ ParaSeparator: '' });
      const offset = paragraph.distanceOf(paragraph.Get_ParaContentPos());
      return index === at ? `${text.slice(0, offset)}^${text.slice(offset)}` : text;
    })
    .join('/');
}
