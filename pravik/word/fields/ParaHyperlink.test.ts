/*
 * Checks how links behave while a document is edited: nested links, the settings shown to the
 * interface, following a link, copies through binary data, and targets that follow corrections of
 * the address in their text. Most tests build a link, put it into a paragraph, place the cursor by
 * hand and then edit as a user would. The later ones also undo the edits and expect the old target
 * back. Targets are checked in two forms, as link objects and as HYPERLINK fields. The history and
 * the editor are globals that the tests share, so hooks renew the one and clear the other.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument } from '../../../tests/openedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { c_oSer_HyperlinkType } from '../../common/base/codes/binary/documentBinary.ts';
import { historydescription_Document_Paste } from '../../common/base/codes/historyDescriptions.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { keepItem } from '../../common/base/records/keptItems.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { CHyperlinkProperty } from '../../common/interaction/CHyperlinkProperty.ts';
import { CSearchSettings } from '../../common/search/CSearchSettings.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaHyperlink } from './ParaHyperlink.ts';

beforeAll(useFontPack);
beforeEach(useHistory);
// One test below installs an editor of its own; without this it would stay in the global for the
// tests that come after.
afterEach(() => setEditor(null));

/**
 * Gives a link with a single run and no address. It isn't in the paragraph yet: the caller inserts
 * it, and sets Value where a target matters.
 */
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
  // The cursor has two levels: the call before sets it inside the link, this one makes the
  // paragraph point at the link. Both are needed for Add to reach the outer link instead of the
  // paragraph.
  paragraph.CurPos.ContentPos = 0;
  paragraph.Add(link(paragraph, 'xy'));
  expect(outer.Content.every((item) => item.IsRun())).toBe(true);
  // The inner run goes in at the start of the outer link, so "xy" comes before "ab", and "one"
  // follows behind the link. The bars between runs are dropped, as only the order of the text
  // counts here.
  expect(runsOf(paragraph).replaceAll('|', '')).toBe('xyabone');
});

// All three anchors mark the same paragraph, which has no outline level. "_A_heading" counts as a
// heading because it equals the name that the bookmarks manager makes for that paragraph. "_Toc12"
// is hidden too but matches nothing, so its name becomes null. "here" isn't hidden and is shown as
// it stands.
it.each([
  ['_A_heading', true, '_A_heading'],
  ['_Toc12', false, null],
  ['here', false, 'here'],
])('a link to %s, a heading: %s, shows the bookmark %s', (anchor, isHeading, bookmark) => {
  const document = doc(
    [100, 100],
    p('A heading', (paragraph) => {
      paragraph.AddToContent(0, new CParagraphBookmark(true, '1', anchor));
      // The start mark has moved the text to index 1, so index 2 puts the end mark behind it.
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

// Value and anchor are joined by "#" only if the value has none: the second row must not become
// "page#part#part".
it.each([
  ['https://example.org/page', 'part', 'https://example.org/page#part'],
  ['https://example.org/page#part', 'part', 'https://example.org/page#part'],
  ['https://example.org/page', '', 'https://example.org/page'],
])('a link to %s and the place "%s" there opens %s', (value, anchor, address) => {
  const document = documentOf('one^');
  const paragraph = paragraphs(document)[0]!;
  const one = link(paragraph, 'text', anchor);
  one.Value = value;
  // An item that tells of the place in the target. It should outlive a change of the tip and go
  // when the target changes.
  keepItem(one, c_oSer_HyperlinkType.DocLocation, new Uint8Array());
  paragraph.AddToContent(0, one);
  const sendEvent = vi.fn();
  setEditor({ sendEvent } as never);
  document.followLink(one);
  expect(sendEvent).toHaveBeenCalledWith('kwe_onHyperlinkClick', address);
  const settings = one.GetHyperlinkPr();
  // The bookmark is null although the link has an anchor: beside an address the anchor is already
  // part of the shown value.
  expect([settings.get_Value(), settings.get_Bookmark()]).toEqual([address, null]);
  // Whoever changes its tip alone leaves the file's way of saying that.
  one.MoveCursorToStartPos();
  paragraph.CurPos.ContentPos = 0;
  const changed = new CHyperlinkProperty({ Value: address, ToolTip: 'There' });
  const { kept } = one;
  // The given value is the joined address, which equals the link's url, so Value and Anchor stay
  // apart as they were and the kept items remain.
  expect(paragraph.ModifyHyperlink(changed)).toMatchObject({ Value: value, Anchor: anchor, ToolTip: 'There', kept });
  // The place in the old target is none in another one.
  const elsewhere = new CHyperlinkProperty({ Value: 'https://example.org/other' });
  expect(paragraph.ModifyHyperlink(elsewhere)?.kept).toEqual([]);
});

it('a link of several lines keeps its text when it gets another address', () => {
  const document = documentOf('one^');
  const paragraph = paragraphs(document)[0]!;
  const one = link(paragraph, 'First\nsecond');
  paragraph.AddToContent(0, one);
  one.MoveCursorToStartPos();
  paragraph.CurPos.ContentPos = 0;
  const text = one.GetHyperlinkPr().get_Text();
  expect(text).toBe('First\nsecond');
  // Taken before the change, to tell the same run from a new one with equal text.
  const [run] = one.Content;
  const changed = new CHyperlinkProperty({ Value: 'https://b.example' });
  changed.put_Text(text);
  expect(paragraph.ModifyHyperlink(changed)!.Content).toContain(run);
});

it('others see a link of slides in the colour that its text has', () => {
  const one = Object.assign(new ParaHyperlink(), { isOwnColored: true });
  const writer = new CMemory();
  one.Write_ToBinary2(writer);
  const reader = new FT_Stream2(writer.GetData(), writer.GetCurPosition());
  // The type code is written first, but Read_FromBinary2 starts at the id, so the caller has to
  // take the code off.
  reader.GetLong();
  const copy = new ParaHyperlink();
  copy.Read_FromBinary2(reader);
  expect(copy.isOwnColored).toBe(true);
});

/**
 * Enters the letters in one call, so typed(' too') is one step, while three calls of typed('.')
 * are three.
 */
const typed = (letters: string): ((document: CDocument) => void) => {
  return (document) => void document.EnterText(Array.from(letters, (letter) => letter.codePointAt(0)!));
};
const pasted = (text: string): ((document: CDocument) => void) => {
  return (document) => {
    const taken = documentOf(`[${text}]`).GetSelectedContent();
    const Paragraph = document.GetCurrentParagraph(true)!;
    const place = { Paragraph, ContentPos: Paragraph.Get_ParaContentPos() };
    document.edit(historydescription_Document_Paste, () => taken.Insert(place));
  };
};
/**
 * Deletes backwards one character at a time, as repeated presses of the key would.
 */
const remove =
  (count: number): ((document: CDocument) => void) =>
  (document) => {
    for (let left = count; left > 0; left--) document.removeAtCursor(-1, false);
  };

it.each([
  ['www.x.con', 'http://www.x.con', [remove(1), typed('m')], 'http://www.x.com'],
  ['www.x.con', 'https://www.x.con/', [remove(4), typed('.'), typed('o'), typed('r'), typed('g')], 'https://www.x.org'],
  ['a@x.con', 'mailto:a@x.con', [remove(1), typed('m')], 'mailto:a@x.com'],
  ['www.x.comm', 'http://www.x.comm', [remove(1)], 'http://www.x.com'],
  ['https://x.org/a/bc', 'https://x.org/a/bc', [remove(1)], 'https://x.org/a/b'],
  ['https://x.org/a/bc', 'https://x.org/a/bc', [remove(5)], 'https://x.org/a/bc'],
  [
    'https://x.org/a/bcde',
    'https://x.org/a/bcde',
    [remove(3), typed('.'), typed('.'), typed('.')],
    'https://x.org/a/bcde',
  ],
  ['https://x.org/a/bcde', 'https://x.org/a/bcde', [remove(3), typed('…')], 'https://x.org/a/bcde'],
  ['www.x.con', 'http://www.x.con', [remove(1), typed('m'), typed(','), typed(' too')], 'http://www.x.com'],
  ['https://x.org/a-long-name', 'https://x.org/a-long-name', [remove(5)], 'https://x.org/a-long-name'],
  ['www.x.con,', 'http://www.x.con', [remove(2), typed('m')], 'http://www.x.com'],
  ['https://x.org/a_(c)', 'https://x.org/a_(c)', [remove(2), typed('b'), typed(')')], 'https://x.org/a_(b)'],
  ['www.x.con', 'http://www.x.con', [remove(1), pasted('m')], 'http://www.x.com'],
  ['www.x.con', 'http://www.y.con', [remove(1), typed('m')], 'http://www.y.con'],
  ['our site', 'http://www.x.con', [remove(4), typed('page')], 'http://www.x.con'],
  ['www.x.con', 'http://www.x.con', [remove(8), typed('e'), typed(' are')], 'http://www.x.con'],
  ['x.org/in/name', 'https://www.x.org/in/name', [remove(4), typed('a'), typed('nna')], 'https://www.x.org/in/anna'],
  ['x.org/name', 'https://www.x.org/name', [remove(9), typed('y.org/anna')], 'https://xy.org/anna'],
  ['x.org/name', 'https://x.org/name', [remove(9), typed('.anna')], 'https://x.org/name'],
  ['x.org', 'https://x.org/', [remove(3), typed('c'), typed('om')], 'https://x.com'],
  ['x.org', 'https://y.org/', [remove(3), typed('com')], 'https://y.org/'],
  ['x.org', 'https://x.org/', [remove(3), typed('com'), typed(','), typed(' too')], 'https://x.com'],
])('%s, which leads to %s, follows the correction of an address that it says', (text, value, steps, expected) => {
  const document = documentOf('see ^');
  const paragraph = paragraphs(document)[0]!;
  const one = link(paragraph, text);
  one.Value = value;
  paragraph.AddToContent(1, one);
  one.MoveCursorToEndPos();
  paragraph.CurPos.ContentPos = 1;
  const before = document.Content[0]!.GetText();
  for (const step of steps) step(document);
  expect(one.Value).toBe(expected);
  // How many undo points the steps make differs from row to row, so it undoes until the old text
  // is back; the target must have returned by then, too.
  while (document.Content[0]!.GetText() !== before) document.Document_Undo();
  expect(one.Value).toBe(value);
});

it.each([
  ['www.y.org ', 'http://www.y.org'],
  ['www.y.org, our site', 'http://www.y.org'],
  ['our site, www.y.org', 'http://www.x.org'],
  ['www.x.o rg', 'http://www.x.org'],
])('a link leads to the address that is typed in place of its own: "%s"', (text, target) => {
  const document = documentOf('^');
  const paragraph = paragraphs(document)[0]!;
  const one = link(paragraph, 'www.x.org');
  one.Value = 'http://www.x.org';
  paragraph.AddToContent(0, one);
  document.SelectAll();
  for (const letter of text) document.EnterText(letter);
  // Position 0 shows that the link itself outlived the typing over its whole text.
  expect([one.GetPosInParent(), one.Value]).toEqual([0, target]);
});

// The text occurs once as plain text and once in the link; both are replaced, and the link's
// target changes along with its text.
it('a link follows also where an address is replaced everywhere', () => {
  const document = documentOf('www.x.con ^');
  const paragraph = paragraphs(document)[0]!;
  const one = link(paragraph, 'www.x.con');
  one.Value = 'http://www.x.con';
  paragraph.AddToContent(1, one);
  document.Search(Object.assign(new CSearchSettings(), { Text: 'x.con' }));
  document.ReplaceSearchElement('x.com', true);
  expect([one.Value, paragraph.GetText({ ParaSeparator: '' })]).toEqual(['http://www.x.com', 'www.x.com www.x.com']);
});

// "end" is the last place inside the field's value, "behind" is the end of the paragraph, after
// the field's end character. An extra "w" at the start gives "wwww.x.con", which leaves the target
// as it was.
it.each([
  ['www.x.con', 'http://www.x.con', 'end', [remove(1), typed('m')], 'http://www.x.com'],
  ['www.x.con', 'http://www.x.con', 'behind', [remove(1), typed('m')], 'http://www.x.com'],
  ['www.x.con', 'http://www.x.con', 'start', [typed('w')], 'http://www.x.con'],
  ['our site', 'http://www.x.con', 'end', [remove(4), typed('page')], 'http://www.x.con'],
])('%s in a field that leads to %s follows corrections, too: at its %s', (text, value, at, steps, expected) => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  // The switch after the address is there to show that a correction changes the address alone and
  // keeps the rest of the instruction.
  const code = (target: string): string => `HYPERLINK "${target}" \\t "_blank"`;
  const document = openDocument(
    `<w:p>${sign('begin')}<w:r><w:instrText>${code(value)}</w:instrText></w:r>${sign('separate')}<w:r><w:t>${text}</w:t></w:r>${sign('end')}</w:p>`,
  );
  // The document opened here is another one than the hook knew, so it gets a history of its own to
  // undo from.
  setHistory(new CHistory(document));
  const [field] = document.getAllFields();
  const paragraph = document.Content[0] as Paragraph;
  if (at === 'behind') document.MoveCursorToEndPos();
  else {
    const place = paragraph.Get_PosByElement(field!.valueParts()[0]!.parts[0]!.run)!;
    place.Add(at === 'end' ? text.length : 0);
    paragraph.Set_ParaContentPos(place);
  }
  const before = paragraph.GetText();
  for (const step of steps) step(document);
  expect(field!.GetInstructionLine()).toBe(code(expected));
  // The paragraph holds nothing but the field, so equal texts prove that the typed letters went
  // into its value, even with the cursor behind it.
  expect(field!.GetFieldValueText()).toBe(paragraph.GetText({ ParaSeparator: '' }));
  while (paragraph.GetText() !== before) document.Document_Undo();
  expect(field!.GetInstructionLine()).toBe(code(value));
});
