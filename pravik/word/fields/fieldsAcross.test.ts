/*
 * Checks what becomes of complex fields when text in or across them is removed, and how their
 * values are brought up to date. Documents are built from a short notation, a{CODE|value}b, and
 * read back into it, so that a case is little more than its texts before and after. Removals
 * mostly start from a selection between two letters; then the document's own commands run, with
 * undo, redo, saving or the acceptance of tracked changes behind them.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, section, table } from '../../../tests/openedDocument.ts';
import { open, save } from '../../../tests/savedDocument.ts';
import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

beforeAll(useFontPack);

const signs: Readonly<Record<string, string>> = { '{': 'begin', '|': 'separate', '}': 'end' };
/** Paragraphs with fields in them: `a{CODE|value}b`. */
function documentOf(...texts: string[]): CDocument {
  const run = (text: string, isCode: boolean): string => {
    const sign = signs[text];
    if (sign) return `<w:r><w:fldChar w:fldCharType="${sign}"/></w:r>`;
    return isCode ? `<w:r><w:instrText>${text}</w:instrText></w:r>` : `<w:r><w:t>${text}</w:t></w:r>`;
  };
  const body = texts.map((text) => {
    const parts = text.split(/([{|}])/).filter(Boolean);
    // A text counts as code only right behind a {. In {IF{REF x|1}=1|cdef} the =1 follows a }, so
    // it is written as ordinary text although it stands before the outer separator.
    return `<w:p>${parts.map((part, at) => run(part, parts[at - 1] === '{')).join('')}</w:p>`;
  });
  const document = openDocument(body.join(''));
  setHistory(new CHistory(document));
  return document;
}

const shown = (document: CDocument): string[] =>
  (document.Content as Paragraph[]).map((paragraph) => {
    let text = '';
    paragraph.CheckRunContent((run) => {
      for (const element of run.Content) {
        const char = element.IsFieldChar() ? (element as ParaFieldChar) : null;
        if (char) text += char.IsBegin() ? '{' : char.IsEnd() ? '}' : '|';
        else if (!element.IsParaEnd()) text += String.fromCodePoint(element.GetCodePoint());
      }
      return false;
    });
    return text;
  });

/** Selects from a letter of the text to another one, as the pointer does. */
function select(document: CDocument, from: string, to: string): void {
  // Moves the cursor to the letter and reads the position back. It goes on after a paragraph that
  // has the letter, so the later one would win: letters must not repeat across paragraphs.
  const placeOf = (letter: string, isBehind: boolean) => {
    for (const paragraph of document.Content as Paragraph[]) {
      let found: ParaRun | null = null;
      const hasLetter = ({ Content }: ParaRun): boolean =>
        Content.some((one) => one.IsText() && one.GetCodePoint() === letter.codePointAt(0));
      paragraph.CheckRunContent((run) => {
        if (hasLetter(run)) found = run;
        return found !== null;
      });
      if (!found) continue;
      const place = paragraph.Get_PosByElement(found)!;
      place.Add((found as ParaRun).GetText().indexOf(letter) + (isBehind ? 1 : 0));
      document.CurPos.ContentPos = paragraph.Index;
      paragraph.Set_ParaContentPos(place, false, -1, -1, false);
    }
    return document.GetContentPosition();
  };
  document.RemoveSelection();
  // Both calls move the same cursor, so the start is kept before the end is looked up. The end
  // lies behind its letter: from b to d takes d along.
  const start = placeOf(from, false);
  document.SetSelectionByContentPositions(start, placeOf(to, true));
}

const long = ['ab{TOC|cd', 'mn', 'ef}gh', 'ij'];

// With both ends selected, as from b to i, the field goes and aj is left. With only the beginning
// selected, as from b to m, it keeps its beginning and code: a{TOC|n. With only the end selected,
// as from d to i, its characters go and its value stays as text: abcj.
test.each([
  ['a part of a field leaves its code', ['ab{REF x|cdef}gh'], 'b', 'd', ['a{REF x|ef}gh']],
  ['all of a field goes with its code', ['ab{REF x|cdef}gh'], 'b', 'g', ['ah']],
  ['a code keeps the fields within it', ['ab{IF{REF x|1}=1|cdef}gh'], 'b', 'c', ['a{IF{REF x|1}=1|def}gh']],
  ['a field of several paragraphs goes as one', long, 'b', 'i', ['aj']],
  ['so it does where nothing else is left', long, 'a', 'j', ['']],
  ['its beginning can be removed', long, 'b', 'm', ['a{TOC|n', 'ef}gh', 'ij']],
  ['an end that goes takes the code along', long, 'd', 'i', ['abcj']],
  ['a beginning that goes takes the end along', ['xy', ...long], 'x', 'c', ['{TOC|d', 'mn', 'ef}gh', 'ij']],
])('%s', (_what, texts, from, to, left) => {
  const document = documentOf(...texts);
  select(document, from, to);
  // One action holds the removal and all that it does to the fields, so a single undo has to bring
  // the texts back.
  document.runAction(0, () => document.Remove(1));
  expect(shown(document)).toEqual(left);
  document.Document_Undo();
  expect(shown(document)).toEqual(texts);
  document.Document_Redo();
  expect(shown(open(save(document)))).toEqual(left);
});

test('a field within the code of another is brought up to date first', () => {
  // The inner field gives 12 first, then 2*12 gives 24. In the other order the outer one would
  // still read the old 1 and give 2.
  const document = documentOf('{=2*{=5+7|1}|old}');
  document.UpdateFields();
  expect(shown(document)).toEqual(['{=2*{=5+7|12}|24}']);
});

test('what is selected stays so when its fields are brought up to date', () => {
  const document = documentOf('x{=5+7|1}y{=1+1|0}z', 'end');
  document.SelectAll();
  const all = document.GetSelectedText();
  document.UpdateFields(true);
  expect(document.GetSelectedText()).toBe(all?.replace('1', '12').replace('0', '2'));
});

test('with the whole text selected, the fields of headers are brought up to date, too', () => {
  const sum = '<w:p><w:fldSimple w:instr="=1+1"><w:r><w:t>0</w:t></w:r></w:fldSimple></w:p>';
  const header = section('<w:headerReference w:type="default" r:id="header1"/>');
  const document = openDocument(`${table(p('x'))}${sum}`, '', header, { header1: sum });
  setHistory(new CHistory(document));
  document.SelectAll();
  document.UpdateFields(true);
  expect(document.getAllFields().map((field) => field.GetFieldValueText())).toEqual(['2', '2']);
});

test('while a moved text is marked as removed, references lead to where it will be', () => {
  const bookmark = (id: number, text: string): string =>
    `<w:p><w:bookmarkStart w:id="${id}" w:name="here"/>${text}<w:bookmarkEnd w:id="${id}"/></w:p>`;
  const who = 'w:id="9" w:author="Ann"';
  const old = bookmark(1, `<w:del ${who}><w:r><w:delText>old</w:delText></w:r></w:del>`);
  // Both bookmarks have the same name. The first holds only deleted text, so the reference has to
  // take the second.
  const moved = bookmark(2, `<w:ins ${who}><w:r><w:t>new</w:t></w:r></w:ins>`);
  const document = openDocument(`${old}${moved}<w:p><w:fldSimple w:instr="REF here"/></w:p>`);
  setHistory(new CHistory(document));
  document.UpdateFields();
  expect(document.Content[2]!.GetText().trim()).toBe('new');
});

test('a first paragraph that goes with its mark hands its field on', () => {
  const document = documentOf('{TOC|cd', 'mn', 'ef}');
  const [first] = document.Content as Paragraph[];
  // With true, the end takes in the paragraph mark, which select can't reach since it goes from
  // letter to letter. The document's own selection is then set to this paragraph by hand.
  first!.selectRange(first!.Get_StartPos(), first!.Get_EndPos(true));
  Object.assign(document.Selection, { Use: true, StartPos: 0, EndPos: 0 });
  document.Remove(1);
  expect(shown(document)).toEqual(['{TOC|mn', 'ef}']);
});

test.each([
  ['a field of several paragraphs is removed with its characters', 'b', 'i', ['aj']],
  ['the end of a field stays with its beginning', 'd', 'i', ['ab{TOC|c}j']],
  ['a beginning that goes takes the end along', 'a', 'm', ['{TOC|n', 'ef}gh', 'ij']],
])('while changes are tracked, %s', (_what, from, to, left) => {
  const document = documentOf(...long);
  document.SetGlobalTrackRevisions(true);
  select(document, from, to);
  document.Remove(1);
  // Tracking marks the text and leaves it in place, so the outcome shows only after accepting.
  // From d to i the field survives here as ab{TOC|c}j, while the untracked removal gives abcj.
  document.AcceptAllRevisionChanges();
  expect(shown(document)).toEqual(left);
});
