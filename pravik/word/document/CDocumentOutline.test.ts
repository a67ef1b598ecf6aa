/*
 * Runs the outline's commands on a laid-out document and checks the paragraph styles, the drawing
 * selection and the selected range that they leave. Each case builds its document from a string of
 * style names, one heading per word, so an outline index is at first also a place in the content.
 * Styles and layout are ready before the outline is switched on, since that gathers the headings
 * at once.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { anchored, put, shape } from '../../../tests/wordDrawings.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { SectPr } from '../sections/SectPr.ts';
import { CStyle } from '../styles/CStyle.ts';
import { CStyles } from '../styles/CStyles.ts';
import { addNewDocumentStyles } from '../styles/newDocument.ts';
import type { CDocument } from './CDocument.ts';
import { docpostype_Content } from './elementTypes.ts';

beforeAll(useFontPack);
// The history is global, so one left set would carry over into the next test.
afterEach(() => setHistory(null));

/**
 * Levels count from 0. Chapter and Appendix share one, so a result shows which of the two was
 * taken as the nearest.
 */
const ownStyles = [
  ['Chapter', 0],
  ['Section', 1],
  ['Appendix', 0],
] as const;

/** Each word is a heading with the style of that name. */
function start(names: string): CDocument {
  const words = names.split(' ');
  const document = doc([100, 60], ...words.map((name) => p(name)));
  const styles = new CStyles();
  document.Styles = styles;
  addNewDocumentStyles(styles, false);
  for (const [name, level] of ownStyles) {
    const style = new CStyle(name);
    style.SetFromObject({ ParaPr: { OutlineLvl: level } });
    styles.Add(style);
  }
  // An underscore keeps a name with a space in one word: heading_1 is looked up as "heading 1".
  for (const [index, name] of words.entries())
    (document.Content[index] as Paragraph).SetPStyle(styles.GetStyleIdByName(name.replace('_', ' ')) ?? undefined);
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  document.DocumentOutline.SetUse(true);
  return document;
}

// Promoting Section at 1 finds Chapter and Appendix both one place away; the earlier wins, as only
// a smaller distance replaces it. No entry has level 2 for the new subheading, so the default
// heading serves.
test.each([
  ['a heading after one', 'Chapter Section Appendix', 0, 'InsertHeader', 'Chapter Section Chapter Appendix'],
  ['a heading after the last one', 'Chapter Section Appendix', 2, 'InsertHeader', 'Chapter Section Appendix Appendix'],
  ['a heading below one', 'Chapter Section Chapter', 2, 'InsertSubHeader', 'Chapter Section Chapter Section'],
  ['the first heading of its level', 'Chapter Section', 1, 'InsertSubHeader', 'Chapter Section heading_3'],
  ['a heading that goes up', 'Chapter Section Appendix', 1, 'Promote', 'Chapter Chapter Appendix'],
  ['a heading that goes down', 'Chapter Section Chapter', 2, 'Demote', 'Chapter Section Section'],
  ['a heading without styles of its own', 'heading_1 heading_2', 1, 'Promote', 'heading_1 heading_1'],
] as const)('%s looks like the others of its level', (_, before, index, command, after) => {
  const document = start(before);
  // Only InsertHeader reads the second argument, as isBefore; false puts the new heading behind
  // the whole group.
  document.DocumentOutline[command](index, false);
  const names = document.Content.map((one) => document.Styles!.Get((one as Paragraph).Style_Get())?.Name);
  expect(names.join(' ')).toBe(after.replaceAll('_', ' '));
});

test('who goes to a heading or a page while a drawing is selected leaves that', () => {
  const document = start('Chapter Section');
  const drawing = anchored(shape('rect', 10, 10), 0, 0);
  put(document.Content[0] as Paragraph, drawing);
  document.RecalculateAllAtOnce(true);
  for (const go of [() => document.DocumentOutline.GoTo(1), () => document.GoToPage(0)]) {
    // Selected anew for each way of going, as the one before has already left the drawing.
    document.selectDrawings([drawing]);
    go();
    expect([document.drawingsController?.hasDrawings(), document.GetDocPosType()]).toEqual([false, docpostype_Content]);
  }
});

// The chapter starts at 1 and the next at 3, so its stretch ends at 2, the empty paragraph with
// the section end. With no earlier section end, that section starts at 0, before the chapter, and
// the selection stops at 1. With one at 0, it starts at 1 and the end is kept.
test.each([
  ['that began with another chapter', false, [1, 1]],
  ['of its own', true, [1, 2]],
])('a chapter is selected with its text, and with the end of a section %s: %s', (_what, isOwn, expected) => {
  const document = start('Chapter Chapter Chapter');
  const end = document.createParagraph();
  document.Internal_Content_Add(2, end);
  for (const paragraph of isOwn ? [document.Content[0] as Paragraph, end] : [end])
    paragraph.Set_SectionPr(new SectPr(document));
  document.DocumentOutline.SelectContent(1);
  const { StartPos, EndPos } = document.Selection;
  expect([StartPos, EndPos]).toEqual(expected);
});
