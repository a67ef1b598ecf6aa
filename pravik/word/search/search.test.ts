import { beforeAll, expect, it } from 'vitest';
import { runsOf } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import '../index.ts';

beforeAll(useFontPack);

const settings = (Text: string, more: Partial<CSearchSettings> = {}): CSearchSettings =>
  Object.assign(new CSearchSettings(), { Text, ...more });

function open(...texts: string[]): CDocument {
  const document = doc([100, 100], ...texts.map((text) => p(text)));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  return document;
}
const textOf = (document: CDocument): string =>
  document.Content.map((element) => element.GetText().replace(/\r\n/, '')).join('|');

it.each([
  ['abab', {}, 3],
  ['ABAB', { MatchCase: true }, 0],
  ['über', {}, 2],
  ['über', { WholeWords: true }, 1],
  ['a^tb', {}, 0],
  ['nowhere', {}, 0],
] as const)('finds "%s" %j', (text, more, count) => {
  const document = open('abababab x', 'abaabab', 'Über überall');
  expect(document.Search(settings(text, more)).Count).toBe(count);
});

it('goes from result to result and around, in both directions', () => {
  const document = open('one two', 'none', 'two two');
  document.MoveCursorToStartOfDocument();
  const engine = document.Search(settings('two'));
  const go = (isNext: boolean): number => {
    document.SelectSearchElement(document.GetSearchElementId(isNext)!);
    return engine.CurId;
  };
  expect([go(true), go(true), go(true), go(true), go(false), go(false)]).toEqual([0, 1, 2, 0, 2, 1]);
  expect(document.GetSelectedText()).toBe('two');
});

it('replaces all places as one step to undo', () => {
  const document = open('cat, Cat', 'concatenate');
  document.Search(settings('cat'));
  expect(document.ReplaceSearchElement('bird', true)).toBe(true);
  expect(textOf(document)).toBe('bird, bird|conbirdenate');
  document.Document_Undo();
  expect(textOf(document)).toBe('cat, Cat|concatenate');
});

it('replaces all places while changes are tracked, which parts the runs around them', () => {
  const document = open('cat, Cat and cat');
  document.TrackRevisions = true;
  document.Search(settings('cat'));
  expect(document.ReplaceSearchElement('bird', true)).toBe(true);
  expect(runsOf(document.Content[0] as Paragraph)).toBe('-cat|+bird|, |-Cat|+bird| and |-cat|+bird');
});
