/*
 * Builds small documents, moves the cursor through them by keys or direct calls, and compares
 * where it ends up. In short cases ^ is the cursor and / parts paragraphs: documentOf reads such a
 * string and shown writes it back. Cases with equations, fields, tables or frames are built from
 * WordprocessingML instead, and some compare measured caret places, since a text position does not
 * tell what stands on the screen.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, run, table } from '../../../tests/openedDocument.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const [left, up, right, down] = [37, 38, 39, 40];

// Up first goes to the start of its own paragraph, and leaves it only from there. Down in the last
// paragraph finds no next one and stays at its end.
test.each([
  ['one/tw^o/three', up, 'one/^two/three'],
  ['one/^two/three', up, '^one/two/three'],
  ['one/tw^o/three', down, 'one/two/^three'],
  ['one/two/thr^ee', down, 'one/two/three^'],
])('from %s, Ctrl and %i go by a paragraph', (before, keyCode, after) => {
  const document = documentOf(before);
  document.OnKeyDown({ keyCode, ctrlKey: true } as never);
  expect(shown(document)).toBe(after);
});

// The | stands for a paragraph break. From one/tw^o/three, the first Down takes o and the break,
// the second adds three, and the third has nowhere left to go.
test.each([
  ['one/tw^o/three', [up], 'tw'],
  ['one/tw^o/three', [up, up], 'one|tw'],
  ['one/tw^o/three', [down], 'o|'],
  ['one/tw^o/three', [down, down, down], 'o|three'],
  ['one^/two/three', [down], '|'],
  ['one/^two/three', [down, up], ''],
  ['one/tw^o/three', [down, up], 'tw'],
  ['one^/two more', [right, right], '|two '],
  ['one more/^two', [left, left], 'more|'],
  ['one more/^two', [left, left, right], '|'],
])('from %s, Ctrl, Shift and %j select paragraphs and words', (before, keys, selected) => {
  const document = documentOf(before);
  for (const keyCode of keys) document.OnKeyDown({ keyCode, ctrlKey: true, shiftKey: true } as never);
  expect(document.GetSelectedText(false, { ParaSeparator: '|' }) ?? '').toBe(selected);
  // Where Down and Up cancel out, empty text is not enough: the selection itself has to be gone.
  expect(document.IsSelectionUse()).toBe(selected !== '');
});

const equation = '<m:oMath><m:r><m:t>x</m:t></m:r></m:oMath>';
const link = `<w:hyperlink w:anchor="a">${run('y')}</w:hyperlink>`;
const mark = '<w:bookmarkStart w:id="1" w:name="a"/><w:bookmarkEnd w:id="1"/>';
const wide = '<w:r><w:pict><v:rect style="width:230pt;height:9pt"/></w:pict></w:r>';
test.each([
  ['an equation at the end of a line', wide + equation + wide],
  ['an equation with a mark behind it', equation + mark],
  ['an equation with a mark before it', mark + equation],
  ['an equation before a link', equation + link],
  ['an equation behind a link', link + equation],
  ['a line break at the end', `${run('x')}<w:r><w:br/></w:r>`],
])('the cursor goes through %s, and the same way back', (_name, items) => {
  const document = openDocument(`${p('one')}<w:p>${items}</w:p>${p('two')}`);
  // Notes the caret before each step, so the starting place is in the list too. A move that
  // returns false ends the walk, and the limit of 20 stops a cursor that goes in circles.
  const places = (move: 'MoveCursorLeft' | 'MoveCursorRight'): string[] => {
    const passed: string[] = [];
    do {
      const { X, Y, Height } = document.GetCurrentParagraph(true)!.RecalculateCurPos(false, false, false)!;
      passed.push(`${X.toFixed(1)} ${Y.toFixed(1)} ${Height > 0}`);
    } while (passed.length < 20 && document.onTarget(move));
    return passed;
  };
  document.MoveCursorToStartOfDocument();
  const there = places('MoveCursorRight');
  expect(document.CurPos.ContentPos).toBe(2);
  expect(places('MoveCursorLeft').reverse()).toEqual(there);
  expect(there.every((place) => place.endsWith('true'))).toBe(true);
});

test('before a field at the start of a paragraph the cursor is seen', () => {
  const char = (type: string): string => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = '<w:r><w:instrText> PAGE </w:instrText></w:r>';
  const document = openDocument(`<w:p>${char('begin')}${code}${char('separate')}${run('1')}${char('end')}</w:p>`);
  document.MoveCursorToStartOfDocument();
  const { X, Height } = document.GetCurrentParagraph(true)!.RecalculateCurPos(false, false, false)!;
  expect([X > 0, Height > 0]).toEqual([true, true]);
});

test('from right to left, an equation stands left of the words before it', () => {
  const document = openDocument(`<w:p><w:pPr><w:bidi/></w:pPr>${run('אבג')}${equation}${run('דהו')}</w:p>`);
  const paragraph = document.GetCurrentParagraph(true)!;
  // Along the text, 1 lies within the first three letters, 4 at the equation and 6 past it. As the
  // line runs to the left, X has to shrink from one to the next.
  const [before, own, behind] = [1, 4, 6].map((distance) => {
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(distance));
    return paragraph.GetCalculatedCurPosXY().X;
  });
  expect([before! > own!, own! > behind!]).toEqual([true, true]);
});

// Each pair is a paragraph index and a distance in it. Right leads from 02 to 10, where its usual
// direction would be back, but lastArrow keeps it going forward to 11. Left pressed at 10 has no
// remembered direction, so it takes its usual one there, which is also forward.
test.each([
  ['right', [39, 39, 39, 39, 39, 39, 39, 39], '01 02 10 11 12 20 21 22'],
  ['left at the border, into the text there', [39, 39, 39, 37, 37, 39], '01 02 10 11 12 11'],
  ['left on the way, back again', [39, 39, 39, 39, 39, 37, 37, 37], '01 02 10 11 12 11 10 02'],
])('between paragraphs of two directions, arrows lead on: %s', (_name, keys, places) => {
  const document = openDocument(p('ab') + p('אב', '<w:bidi/>') + p('cd'));
  document.MoveCursorToStartOfDocument();
  const passed = keys.map((keyCode) => {
    document.OnKeyDown({ keyCode } as never);
    const paragraph = document.GetCurrentParagraph(true)!;
    return `${paragraph.Index}${paragraph.distanceOf(paragraph.Get_ParaContentPos())}`;
  });
  expect(passed.join(' ')).toBe(places);
});

test('from right to left, letters are clicked before an equation that begins the next line', () => {
  const long = equation.replace('x', 'a=b+c+d+e+f+g+h=i+j+k');
  const document = openDocument(`<w:p><w:pPr><w:bidi/></w:pPr>${run('אבג')}${wide}${long}</w:p>`);
  const paragraph = document.GetCurrentParagraph(true)!;
  paragraph.Set_ParaContentPos(paragraph.placeAtDistance(1));
  const { X, Y, Height } = paragraph.RecalculateCurPos(false, false, false)!;
  // The click is aimed at the middle of the caret's height, inside the line. It has to give back
  // the place that was set, item 0 and letter 1, not one in the equation.
  expect(paragraph.getSearchPosByXY(X, Y + Height / 2, 0).getPos()?.Data).toEqual([0, 1]);
});

test('a selection that enters a table takes whole rows, and is kept so', () => {
  const document = openDocument(p('ab') + table(p('cell')));
  document.MoveCursorToStartOfDocument();
  for (let step = 0; step < 4; step++) document.MoveCursorRight(true);
  const selected = document.GetSelectedText(false);
  expect(selected).toContain('cell');
  document.LoadDocumentState(document.SaveDocumentState());
  expect(document.GetSelectedText(false)).toBe(selected);
});

test('Up keeps the column to which Left has led before the line was laid out', () => {
  const document = documentOf('one/two^');
  const line = document.createParagraph();
  line.MakeSingleRunParagraph().AddText('two');
  document.AddToContent(2, line);
  document.prepareRecalculation(null, null);
  line.MoveCursorToEndPos();
  line.Document_SetThisElementCurrent(false);
  // The layout has not come to this line yet, so Left cannot measure a column and leaves
  // isColumnOpen set. Up then lays the line out through reachColumn and measures before it moves.
  document.MoveCursorLeft();
  document.MoveCursorUp();
  expect(shown(document)).toBe('one/tw^o/two');
});

test.each<[before: string, keyCode: number, after: string]>([
  ['abcdef/abc^', 66, 'abcd^ef/abcb'],
  ['abcdef/abc^', 8, 'ab^cdef/ab'],
])('from %s, Up goes on from where key %i has left the cursor', (before, keyCode, after) => {
  const document = documentOf(before);
  document.MoveCursorLeft();
  document.MoveCursorRight();
  if (keyCode === 8) document.OnKeyDown({ keyCode } as never);
  else document.EnterText('b');
  // The column has to come from the edit, not from the arrows before it: b leaves the cursor at 4
  // and Backspace at 2, while the arrows had left it at 3.
  document.MoveCursorUp();
  expect(shown(document)).toBe(after);
});

test('the cursor comes into the text beside a letter as high as two lines, not before that letter', () => {
  const frame = '<w:framePr w:dropCap="drop" w:lines="2" w:wrap="around" w:vAnchor="text" w:hAnchor="text"/>';
  const document = openDocument(p('one') + p('J', frame) + p('ohann') + p('two'));
  document.MoveCursorToStartOfDocument();
  for (let line = 0; line < 2; line++) document.MoveCursorDown();
  // The end of the line tells the two apart: beside the letter it is behind ohann, in the frame it
  // would be behind J.
  document.MoveCursorToEndOfLine();
  expect(shown(document)).toBe('one/J/ohann^/two');
});
