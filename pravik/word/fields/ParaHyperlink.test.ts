import { beforeAll, beforeEach, expect, it } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaHyperlink } from './ParaHyperlink.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

function link(paragraph: Paragraph, text: string, anchor = ''): ParaHyperlink {
  const result = new ParaHyperlink();
  result.Anchor = anchor;
  const run = paragraph.createRun();
  run.AddText(text);
  result.AddToContent(0, run);
  return result;
}

it('a link that is put into a link gives it its text', () => {
  const document = documentOf('one^');
  const paragraph = paragraphs(document)[0]!;
  const outer = link(paragraph, 'ab');
  paragraph.AddToContent(0, outer);
  outer.MoveCursorToStartPos();
  paragraph.CurPos.ContentPos = 0;
  paragraph.Add(link(paragraph, 'xy'));
  expect(outer.Content.every((item) => item.IsRun())).toBe(true);
  expect(runsOf(paragraph).replaceAll('|', '')).toBe('xyabone');
});

it.each([
  ['_A_heading', true, '_A_heading'],
  ['_Toc12', false, null],
  ['here', false, 'here'],
])('a link to %s, a heading: %s, shows the bookmark %s', (anchor, isHeading, bookmark) => {
  const document = doc(
    [100, 100],
    p('A heading', (paragraph) => {
      paragraph.AddToContent(0, new CParagraphBookmark(true, '1', anchor));
      paragraph.AddToContent(2, new CParagraphBookmark(false, '1'));
    }),
    p(''),
  );
  const [heading, paragraph] = document.Content as [Paragraph, Paragraph];
  const one = link(paragraph, 'text', anchor);
  paragraph.AddToContent(0, one);
  const properties = one.GetHyperlinkPr();
  expect(properties.get_Heading()).toBe(isHeading ? heading : null);
  expect([properties.get_Bookmark(), properties.get_Text()]).toEqual([bookmark, 'text']);
});
