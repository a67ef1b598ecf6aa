import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, section, table, ten } from '../../../tests/openedDocument.ts';
import { rowsOf } from '../../../tests/tables.ts';
import { layoutOf } from '../../../tests/wordDocument.ts';
import { History, setHistory } from '../../common/base/globals.ts';
import { ParaTextPr } from '../../common/formatting/text/ParaTextPr.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);
// With a clock of its own, the slices of the layout end at the same places on every machine.
beforeEach(() => {
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => ++now);
});
afterEach(() => vi.restoreAllMocks());

/** Everything that an undo must bring back. */
const stateOf = (document: CDocument): string =>
  paragraphs(document)
    .map((paragraph) => `${runsOf(paragraph)}¶${paragraph.GetReviewType()}${paragraph.Pr.Jc ?? ''}`)
    .join('/');

test.each([1, 2, 3, 4, 5, 6])('whatever is done in whatever order can be undone and redone: %s', (first) => {
  let seed = first;
  const random = (count: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  const document = documentOf('one two three^/four five/\u05d0\u05d1 six/seven eight nine ten/eleven');
  const move =
    (name: 'MoveCursorUp' | 'MoveCursorDown' | 'MoveCursorToStartOfLine' | 'MoveCursorToEndOfLine') => () => {
      document.onTarget(name, random(2) === 0);
    };
  const commands: (() => void)[] = [
    () => document.MoveCursorToXY(random(100), random(60), false, true, 0),
    () => document.onTarget('MoveCursorLeft', random(2) === 0, random(2) === 0),
    () => document.onTarget('MoveCursorRight', random(2) === 0, random(2) === 0),
    move('MoveCursorUp'),
    move('MoveCursorDown'),
    move('MoveCursorToStartOfLine'),
    move('MoveCursorToEndOfLine'),
    () => document.EnterText('new text'),
    () => document.AddNewParagraph(),
    () => document.removeAtCursor(random(2) ? 1 : -1, random(2) === 0),
    () => document.edit(0, () => document.onTarget('AddToParagraph', new ParaTextPr({ Bold: random(2) === 0 }))),
    () => document.edit(0, () => document.onTarget('SetParagraphAlign', random(4))),
    () => document.edit(0, () => document.onTarget('AcceptRevisionChanges')),
    () => document.edit(0, () => document.onTarget('RejectRevisionChanges')),
    () => {
      document.TrackRevisions = random(2) === 0;
    },
    () => {
      const copied = document.GetSelectedContent();
      document.RemoveSelection();
      const paragraph = document.GetCurrentParagraph(true)!;
      const place = { Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() };
      if (copied.CanInsert(place)) document.edit(0, () => copied.Insert(place));
    },
  ];
  const before = stateOf(document);
  for (let count = 150; count > 0; count--) commands[random(commands.length)]!();
  const after = stateOf(document);
  const history = History as CHistory;
  while (history.Can_Undo()) document.Document_Undo();
  expect(stateOf(document)).toBe(before);
  while (history.Can_Redo()) document.Document_Redo();
  expect(stateOf(document)).toBe(after);
});

/** Where everything stands: the lines of all paragraphs, the rows of tables, the notes and drawings of the pages. */
function placesOf(document: CDocument): string[] {
  const short = (length: number): string => length.toFixed(2);
  const texts = document.GetAllParagraphs({ All: true, Shapes: false }).map((paragraph) => {
    const pages = paragraph.Pages.map(({ StartLine, EndLine, X, Y, Bounds }, page) =>
      EndLine < StartLine
        ? '-'
        : `${StartLine}-${EndLine}@${paragraph.GetAbsolutePage(page)} ${short(X)},${short(Y)}-${short(Bounds.Bottom)}`,
    );
    return `${paragraph.GetText().slice(0, 12)}: ${pages.join(' ')}`;
  });
  const tables = document.Content.flatMap((element) => (element.IsTable() ? rowsOf(element as CTable) : []));
  const pages = document.Pages.map(({ Pos, EndPos, Number: shown }, page) => {
    const notes = document.Footnotes.Pages[page]?.Columns.map(({ Y, Elements }) => `${Elements.length} ${short(Y)}`);
    const endnotes = document.Endnotes.columnsOf(page).map(
      ({ record }) => `${record.Elements.length} ${short(record.Y)}`,
    );
    return `${Pos}-${EndPos} ${shown}: ${notes} ${endnotes} ${document.DrawingObjects!.getDrawingsOnPage!(page).length}`;
  });
  return [...texts, ...tables, ...layoutOf(document), ...pages];
}

const layoutSeeds = [1, 2, 3, 4, 5, 6, 7, 8, 111, 192, 227, 488, 921, 1107];
test.each(layoutSeeds)('after each edit the layout is the one of a fresh start: %s', (first) => {
  let seed = first * 7919;
  const random = (count: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  const words = (most: number): string => 'one two three four five '.repeat(1 + random(most)).trim();
  const box =
    '<w:r><w:pict><v:rect style="position:absolute;margin-left:90pt;margin-top:9pt;width:80pt;height:30pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>';
  let notes = 0;
  let endnotes = 0;
  const formats = ['', '', '', '<w:keepNext/>', '<w:keepLines/>', '<w:widowControl/>'];
  const text = (last = ''): string => {
    const kind = random(20);
    const reference = (name: string, id: number): string => `<w:r><w:${name}Reference w:id="${id}"/></w:r>`;
    if (kind === 1) notes++;
    if (kind === 2) endnotes++;
    const more = [box, reference('footnote', notes), reference('endnote', endnotes)][kind] ?? '';
    const format = `${formats[random(formats.length)]}${ten}${last}`;
    return `<w:p><w:pPr>${format}</w:pPr>${run(words(9))}${more}${run(words(4))}</w:p>`;
  };
  const rows = (): string =>
    `${Array.from({ length: 1 + random(9) }, () => `<w:tc><w:tcPr/>${text()}${text()}</w:tc>`).join('</w:tr><w:tr>')}</w:tr>`;
  const columns = '<w:cols w:num="2" w:space="200"/></w:sectPr>';
  const parts: (() => string)[] = [
    () => text(),
    () => text(),
    () => text(),
    () => table('').replace(/<w:tc>.*<\/w:tr>/, () => rows()),
    () => text(random(3) ? '' : section('<w:type w:val="continuous"/>').replace('</w:sectPr>', columns)),
  ];
  const body = Array.from({ length: 40 }, () => parts[random(parts.length)]!()).join('');
  const last = section('<w:headerReference w:type="default" r:id="header1"/>');
  const notesOf = (name: string, count: number): string =>
    Array.from({ length: count }, (_, id) => `<w:${name} w:id="${id + 1}">${p('note')}</w:${name}>`).join('');
  const document = openDocument(body + p('end'), '', last, {
    footnotes: notesOf('footnote', notes),
    endnotes: notesOf('endnote', endnotes),
    header1: p('header').repeat(3),
  });
  setHistory(new CHistory(document));
  const commands: (() => void)[] = [
    () => document.EnterText('x'),
    () => document.EnterText('some more words that fill a line or two of the text '),
    () => document.AddNewParagraph(),
    () => document.removeAtCursor(random(2) ? 1 : -1, random(2) === 0),
    () => {
      document.onTarget('MoveCursorDown', true);
      document.removeAtCursor(1, false);
    },
    () => document.edit(0, () => document.onTarget('SetParagraphSpacing', { Before: random(5) })),
    () => document.Document_Undo(),
    () => document.Document_Redo(),
  ];
  for (let count = 25; count > 0; count--) {
    const paragraphs = document.GetAllParagraphs({ All: true, Shapes: false });
    const paragraph = paragraphs[random(paragraphs.length)]!;
    document.RemoveSelection();
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(random(30)));
    paragraph.Document_SetThisElementCurrent(false);
    commands[random(commands.length)]!();
    // The next edit may come before the layout has ended.
    if (random(4) === 0) continue;
    while (document.FullRecalc.Continue) document.step();
    const places = placesOf(document);
    document.RecalculateAllAtOnce(true);
    expect(places).toEqual(placesOf(document));
  }
});
