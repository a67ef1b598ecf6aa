import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, table } from '../../../tests/openedDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../document/CDocumentContentElementBase.ts';
import type { CTable } from '../table/CTable.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const control = (...blocks: string[]): string =>
  `<w:sdt><w:sdtPr/><w:sdtContent>${blocks.join('')}</w:sdtContent></w:sdt>`;
const cell = p('first') + p('second') + p('third');
const newCell = '</w:tc><w:tc><w:tcPr/>';
const body =
  p('one') +
  p('two') +
  control(p('three'), p('the fourth'), p('five')) +
  p('six') +
  table(`${cell}${newCell}${cell}</w:tc></w:tr><w:tr><w:tc><w:tcPr/>${cell}${newCell}${cell}`) +
  control(p('seven'), control(p('eight'), p('nine')), p('ten')) +
  p('eleven');

const keys = [
  'MoveCursorLeft',
  'MoveCursorRight',
  'MoveCursorUp',
  'MoveCursorDown',
  'MoveCursorToStartOfLine',
  'MoveCursorToEndOfLine',
  'MoveCursorToStartPos',
  'MoveCursorToEndPos',
] as const;

function textsIn(element: CDocumentContentElementBase): CDocumentContentBase[] {
  if (element.IsBlockLevelSdt()) return [(element as unknown as { Content: CDocumentContentBase }).Content];
  return element.IsTable() ? (element as CTable).allCells().map(({ Content }) => Content) : [];
}

/** What is selected in elements that the selection around them leaves out: the next command would take it for its own. */
function forgottenIn(content: CDocumentContentBase): CDocumentContentElementBase[] {
  const selected = content.getSelectedElements();
  return content.Content.flatMap((element) => {
    const isSelected = selected.includes(element);
    const texts = textsIn(element);
    if (!isSelected && (element.IsSelectionUse() || texts.some((text) => text.IsSelectionUse()))) return [element];
    return texts.flatMap(forgottenIn);
  });
}

/** The letters before one end of the selection; null in a table, where whole cells are selected. */
function lettersBefore(document: CDocument, isStart: boolean): number | null {
  const { StartPos, EndPos } = document.Selection;
  if (document.Content[isStart ? StartPos : EndPos]!.IsTable()) return null;
  const options = isStart ? { StartInSelection: true } : { EndInSelection: true };
  const paragraph = document.GetCurrentParagraph(false, null, options)!;
  const all = document.GetAllParagraphs({ All: true });
  const place = isStart ? paragraph.getSelectionStartPos() : paragraph.getSelectionEndPos();
  const own = paragraph.GetText().slice(0, paragraph.distanceOf(place));
  return lettersOf(
    all
      .slice(0, all.indexOf(paragraph))
      .map((one) => one.GetText())
      .join('') + own,
  ).length;
}
const lettersOf = (text: string): string => text.replace(/\W/g, '');

test.each([1, 2, 3, 4])('wherever keys and clicks take a selection, it is what lies between its ends: %s', (first) => {
  let seed = first * 7919;
  const random = (count: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  const document = openDocument(body);
  const whole = lettersOf(
    document
      .GetAllParagraphs({ All: true })
      .map((one) => one.GetText())
      .join(''),
  );
  setHistory(new CHistory(document));
  const done: string[] = [];
  for (let count = 250; count > 0; count--) {
    // The next key does not wait for the layout.
    if (random(6) === 0 && document.IsSelectionUse()) {
      document.removeAtCursor(1, false);
      document.Document_Undo();
    }
    const isExtending = random(3) > 0;
    const key = keys[random(random(6) ? 6 : keys.length)]!;
    const point = random(4) === 0 ? ([random(80), random(70), random(2)] as const) : null;
    if (point) document.MoveCursorToXY(point[0], point[1], isExtending, true, point[2]);
    else document.onTarget(key, isExtending);
    done.push(`${isExtending ? '+' : ''}${point ?? key}`);
    const steps = done.slice(-6).join(' ');
    expect(forgottenIn(document), steps).toEqual([]);
    if (!document.IsSelectionUse()) continue;
    const ends = [true, false].map((isStart) => lettersBefore(document, isStart));
    const [start, end] = ends.sort((one, other) => one! - other!);
    if (ends.includes(null)) continue;
    expect(lettersOf(document.GetSelectedText(false)!), steps).toBe(whole.slice(start!, end!));
  }
});

test.each([
  ['after b2', 'b1 b2 b3 c1 c2 c3 aft'],
  ['before margin', 'ore a1 a2 a3 b1 b2 b3'],
  ['after margin', 'b1 b2 b3 c1 c2 c3 aft'],
  ['b2 after', 'b1 b2 b3 c1 c2 c3 aft'],
  ['b2 before', 'ore a1 a2 a3 b1 b2 b3'],
  ['b2 after c3', 'b2 b3 c2 c3'],
])('between the text around a table and its cells, whole rows are selected, and replaced: %s', (path, selected) => {
  const row = (name: string): string => [1, 2, 3].map((cell) => `<w:tc><w:tcPr/>${p(name + cell)}</w:tc>`).join('');
  const rows = `<w:tr>${['a', 'b', 'c'].map(row).join('</w:tr><w:tr>')}</w:tr>`;
  const columns = '<w:gridCol w:w="1600"/>'.repeat(3);
  const grid = table('')
    .replace(/<w:gridCol.*\/>(?=<\/w:tblGrid>)/, columns)
    .replace(/<w:tr>.*<\/w:tr>/, rows);
  const document = openDocument(p('before') + grid + p('after'));
  const all = document.GetAllParagraphs({ All: true });
  for (const [index, name] of path.split(' ').entries()) {
    const { X, Y } = all.find((one) => one.GetText().startsWith(name === 'margin' ? 'b1' : name))!.Pages[0]!;
    document.MoveCursorToXY(name === 'margin' ? 5 : X + 4, Y + 1, index > 0, true, 0);
  }
  expect(document.GetSelectedText(false)!.trim().split(/\s+/).join(' ')).toBe(selected);
  const before = lettersOf(all.map((one) => one.GetText()).join(''));
  document.EnterText('9');
  const after = document.GetAllParagraphs({ All: true }).map((one) => one.GetText());
  if (!path.endsWith('c3')) expect(lettersOf(after.join(''))).toBe(before.replace(lettersOf(selected), '9'));
});
