/*
 * Edits small documents and checks how links, comments and bookmarks lie between the runs of a
 * paragraph. A source string gives the text with its selection or cursor, an editing call changes
 * it, and the result is compared as text with signs for the marks. Many calls work on the
 * selection left by the call before, so their order matters. Links occur in two forms, as an item
 * of their own and as a field, and both must behave alike.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, edit, paragraphs, runsOf, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { CParagraphBookmark } from '../annotations/CParagraphBookmark.ts';
import { ParaComment } from '../annotations/ParaComment.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { HyperlinkSettings } from '../fields/hyperlinkSettings.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import { CStyles } from '../styles/CStyles.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';

beforeAll(useFontPack);
// Several tests undo their edits, so the history is prepared for each test.
beforeEach(useHistory);

/**
 * Without a text, the selected words stay as the text of the link; a given text takes their place.
 * The bookmark is null because these links lead to an address.
 */
const linkTo = (value: string, text?: string): HyperlinkSettings => ({
  get_Value: () => value,
  get_ToolTip: () => 'tip',
  get_Bookmark: () => null,
  get_Text: () => text,
});

/** The text of the first paragraph with `<` and `>` around links, `{` and `}` at the marks of comments and bookmarks. */
function marked(document: CDocument): string {
  // A link holds items of its own, so the walk calls itself for them. Any other item that is not a
  // run gives "?", which makes a leftover show up in the comparison. Elements that are neither
  // text nor space, such as the paragraph's end, add nothing.
  const show = (item: CParagraphContentBase): string => {
    if (item instanceof ParaHyperlink) return `<${item.Content.map(show).join('')}>`;
    if (item instanceof ParaComment) return item.IsCommentStart() ? '{' : '}';
    if (item instanceof CParagraphBookmark) return item.IsStart() ? '{' : '}';
    return item.IsRun()
      ? item.Content.map((one) =>
          one.IsText() ? String.fromCodePoint(one.GetCodePoint()) : one.IsSpace() ? ' ' : '',
        ).join('')
      : '?';
  };
  return paragraphs(document)[0]!.Content.map(show).join('');
}

test('Enter in place of the whole text of a link leaves no link', () => {
  // The link has text on both sides, only in front, or on neither side, as the neighbours decide
  // what is left when its text goes.
  for (const [source, text] of [
    ['go [to the] shop', 'go /x^ shop'],
    ['go [to the]', 'go /x^'],
    ['[to the]', '/x^'],
  ] as const) {
    const document = documentOf(source);
    document.AddHyperlink(linkTo('https://a.example'));
    // Adding the link leaves its text selected, so the Enter that follows replaces all of it.
    expect(document.IsCursorInHyperlink()).not.toBeNull();
    document.AddNewParagraph();
    // An emptied link would not show in the text, so the items of both paragraphs are searched for
    // anything but runs.
    expect(paragraphs(document).flatMap(({ Content }) => Content.filter((item) => !item.IsRun()))).toEqual([]);
    document.EnterText('x');
    expect(shown(document)).toBe(text);
  }
});

test('a link that is written as a field is changed and taken away as others are', () => {
  const document = documentOf('go ^shop');
  const field = document.AddFieldWithInstruction('HYPERLINK "https://a.example" \\o "old"')!;
  field.replaceValue([field.valueRun('to the')]);
  const [paragraph] = paragraphs(document);
  document.RecalculateAllAtOnce(true);
  // "go " takes three places, so distance 5 lies within "to the", inside the field's result.
  paragraph!.Set_ParaContentPos(paragraph!.placeAtDistance(5));
  const settings = paragraph!.getLinkSettings()!;
  expect([settings.get_Value(), settings.get_ToolTip(), settings.get_Text()]).toEqual([
    'https://a.example',
    'old',
    'to the',
  ]);
  // The text alone can't tell a field from plain words, so the number of fields is added.
  const read = (): string => [marked(document), paragraph!.GetAllFields().length].join(' ');
  // The words of the link stay and only the field around them goes.
  expect(edit(() => document.RemoveHyperlink(), read)).toBe('go to theshop 0');
  document.Document_Undo();
  paragraph!.Set_ParaContentPos(paragraph!.placeAtDistance(5));
  // Changing the link turns the field into a link item: the angle brackets appear and no field is
  // left.
  expect(edit(() => document.ModifyHyperlink(linkTo('https://b.example', 'there')), read)).toBe('go <there>shop 0');
});

// The same steps run for both forms, so the answer can't depend on how the link is stored.
test.each([
  ['of its own', (document: CDocument) => document.AddHyperlink(linkTo('https://a.example'))],
  [
    'in a field',
    (document: CDocument) => {
      const field = document.AddFieldWithInstruction('HYPERLINK "https://a.example"')!;
      field.replaceValue([field.valueRun('to the')]);
      document.RecalculateAllAtOnce(true);
    },
  ],
])('who comes to a link %s by keys stands before it, and can follow it', (_name, make) => {
  const document = documentOf('go ^shop');
  make(document);
  const [paragraph] = paragraphs(document);
  const link = (distance: number): string | undefined => {
    paragraph!.Set_ParaContentPos(paragraph!.placeAtDistance(distance));
    return paragraph!.linkBehindCursor()?.Value;
  };
  // Distance 3 is the place right behind "go ", where the link begins. The cursor is not yet in
  // it, but the link is found; from distance 0 there are still letters in between.
  expect([link(0), link(3)]).toEqual([undefined, 'https://a.example']);
});

test('a link whose formatting is cleared goes on looking like one', () => {
  const document = documentOf('go [to the] shop');
  // The look of a link comes from a character style, so the document needs real styles before the
  // link is made.
  document.Styles = new CStyles();
  document.Styles.OnEndDocumentLoad(document);
  document.AddHyperlink(linkTo('https://a.example'));
  document.SelectAll();
  document.FormatText({ Bold: true });
  document.ClearFormatting();
  const looks: (string | boolean | undefined)[][] = [];
  document.CheckRunContent((run) => {
    // Empty runs and the run of the paragraph's end are left out, since they show no text and
    // their number may differ.
    if (!run.IsEmpty() && !run.IsParaEndRun()) looks.push([run.GetText(), run.IsStyleHyperlink(), run.Pr.Bold]);
    return false;
  });
  // Bold was set on all runs and must be gone, while the link's style must outlast the clearing.
  expect(looks).toEqual([
    ['go ', false, undefined],
    ['to the', true, undefined],
    [' shop', false, undefined],
  ]);
});

test('selected text becomes a link, is changed and becomes text again', () => {
  const document = documentOf('go [to the] shop');
  const read = (): string => marked(document);
  expect(document.CanAddHyperlink()).toBe(true);
  document.AddHyperlink(linkTo('https://a.example'));
  expect(read()).toBe('go <to the> shop');
  expect(document.GetSelectedText()).toBe('to the');
  const link = document.IsCursorInHyperlink()!;
  // With the argument true, the selection within a link is refused, though the same words could be
  // made a link before.
  expect([link.Value, link.ToolTip, document.CanAddHyperlink(true)]).toEqual(['https://a.example', 'tip', false]);
  document.ModifyHyperlink(linkTo('https://b.example', 'there'));
  expect(read()).toBe('go <there> shop');
  expect(document.IsCursorInHyperlink()?.Value).toBe('https://b.example');
  expect(edit(() => document.RemoveHyperlink(), read)).toBe('go there shop');
  // Taking a link away may leave its words in runs of their own, so the borders between runs are
  // ignored.
  expect(runsOf(paragraphs(document)[0]!).replaceAll('|', '')).toBe('go there shop');
});

test('a linked word is one with the space behind it selected, too', () => {
  const document = documentOf('go [there] now');
  document.AddHyperlink(linkTo('https://a.example'));
  // One step adds the space behind the word and the link still counts as selected. The next step
  // adds the "n" of "now", and then it no longer does.
  document.MoveCursorRight(true, false);
  expect([document.GetSelectedText(), document.IsCursorInHyperlink()?.Value]).toEqual(['there ', 'https://a.example']);
  document.MoveCursorRight(true, false);
  expect(document.IsCursorInHyperlink()).toBeNull();
});

test.each([
  [undefined, 'go <there> now'],
  ['home', 'go <home> now'],
])('a chosen word that becomes a link with the text %s leaves the space behind it', (text, expected) => {
  const document = documentOf('go [there ]now');
  // This marks the selection as made of whole words. The space selected along with the word must
  // then stay outside the link, even when a new text replaces the word.
  document.GetCurrentParagraph()!.keepWordsChosen();
  document.AddHyperlink(linkTo('x', text));
  expect(marked(document)).toBe(expected);
});

test('a link is made in one step that can be undone; it can bring its text', () => {
  const document = documentOf('go [to the] shop');
  expect(
    edit(
      () => document.AddHyperlink(linkTo('x')),
      () => marked(document),
    ),
  ).toBe('go <to the> shop');
  const renamed = documentOf('go [to the] shop');
  renamed.AddHyperlink(linkTo('x', 'into'));
  expect(marked(renamed)).toBe('go <into> shop');
  const other = documentOf('go ^shop');
  // With nothing selected, the given text is put in at the cursor and becomes the link.
  expect(
    edit(
      () => other.AddHyperlink(linkTo('x', 'now ')),
      () => marked(other),
    ),
  ).toBe('go <now >shop');
  // With the sign at the paragraph's end alone, there is no text to make a link of.
  const atEnd = documentOf('go^/on');
  atEnd.onTarget('MoveCursorRight', true);
  atEnd.AddHyperlink(linkTo('x', 'now'));
  expect(marked(atEnd)).toBe('go<now>');
});

test('some words of a link, or of several, become a link of their own', () => {
  const document = documentOf('go [to the shop] now');
  document.AddHyperlink(linkTo('x'));
  // Each row gives a distance from the start, a number of letters and the result. The second row
  // works on the outcome of the first: from distance 4, the seven letters "o the s" touch three
  // links, so the middle one is swallowed and the outer two keep "t" and "hop".
  for (const [start, length, links] of [
    [6, 3, 'go <to ><the>< shop> now'],
    [4, 7, 'go <t><o the s><hop> now'],
  ] as const) {
    const [paragraph] = paragraphs(document);
    document.RemoveSelection();
    paragraph!.Set_ParaContentPos(paragraph!.placeAtDistance(start));
    // The selection grows letter by letter, so it can start and end in the middle of a link.
    for (let left = length; left > 0; left--) document.onTarget('MoveCursorRight', true, false);
    document.AddHyperlink(linkTo('y'));
    expect(marked(document)).toBe(links);
  }
});

test.each([
  ['a [bc] d', 'a {bc} d'],
  ['[a bc d]', '{a bc d}'],
])('a comment on %s', (source, expected) => {
  const document = documentOf(source);
  const [paragraph] = paragraphs(document);
  const selected = document.GetSelectedText();
  expect(document.CanAddComment()).toBe(true);
  paragraph!.AddComment({ Id: 'comment' });
  // The marks become items of the paragraph and shift what follows, yet the same text must stay
  // selected.
  expect([marked(document), document.GetSelectedText()]).toEqual([expected, selected]);
  // A start mark adds its comment to the set, and an end mark takes it out only if it lies before
  // the start of the selection. Here it does not, so the comment counts.
  expect(Object.keys(document.GetCurrentComments())).toEqual(['comment']);
  paragraph!.RemoveSelection();
  paragraph!.MoveCursorToEndPos();
  // At the paragraph's end both marks lie before the cursor: the first adds the comment and the
  // second removes it again.
  expect(Object.keys(document.GetCurrentComments())).toEqual([]);
});

// A break typed in front pushes the new clause out of the bookmark, while words typed directly
// before the old ones become part of it. In the last row the break falls inside, so the bookmark
// spans two paragraphs.
test.each([
  ['a new clause in front', '^old words', 'New.\n', 'old words'],
  ['more of the same one', '^old words', 'Very ', 'Very old words'],
  ['a line in front and more', '^old words', '\nVery ', 'Very old words'],
  ['a clause behind its own words', 'old^ words', ' and\nnew', 'old and\nnew words'],
])('what refers to a paragraph means its old words after somebody has typed %s', (_, source, typed, expected) => {
  const document = documentOf(source);
  const name = paragraphs(document)[0]!.AddBookmarkForRef()!;
  // The bookmark has put a mark in front of the text, so the cursor is taken to the very start
  // again. In the last row it must stay within the words.
  if (source.startsWith('^')) document.MoveCursorToStartOfDocument();
  for (const letter of typed)
    if (letter === '\n') document.AddNewParagraph();
    else document.EnterText(letter);
  const manager = document.GetBookmarksManager();
  // The bookmark is looked up by name after the typing, as its marks may now stand in different
  // paragraphs.
  expect(manager.GetBookmarkText(manager.GetBookmarkByName(name)!)).toBe(expected);
});

test('bookmarks around a paragraph are made once', () => {
  const document = documentOf('^heading');
  const [paragraph] = paragraphs(document);
  const name = paragraph!.AddBookmarkForRef();
  // The second call finds the pair of marks at the edges of the paragraph and returns its name. A
  // second pair would show as doubled braces.
  expect([paragraph!.AddBookmarkForRef(), marked(document)]).toEqual([name, '{heading}']);
  expect(document.BookmarksManager.HaveBookmark(name!)).toBe(true);
});
