/*
 * Checks how a change of selection becomes words for a screen reader. The tests with tables hand
 * two handmade states, at times with an action, to getSpeechDescription and turn the result into
 * words with speechText. Others take states from built documents through textStateOf, or run a
 * CEditorActionSpeaker on a fake editor whose events they fire by hand. The clock is faked, so
 * delayed announcements come when a test moves it. The editor and the spy on SpeechWorker are
 * shared by the tests and are reset after each one.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { documentOf } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { CCommentData } from '../../../word/annotations/CCommentData.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { historydescription_Document_Cut } from '../../base/codes/historyDescriptions.ts';
import { setEditor } from '../../base/globals.ts';
import type { EditorApi } from '../../base/services.ts';
import { CWorkerSpeech, SpeechWorker } from './CWorkerSpeech.ts';
import {
  type CellSelectionState,
  drawingsStateOf,
  getSpeechDescription,
  type SpeakerAction,
  SpeakerActionType,
  SpeechWorkerCommands,
  type SpokenSelectionState,
  signOfThing,
  speechText,
  type TextSelectionState,
} from './descriptions.ts';
import { CEditorActionSpeaker } from './EditorActionSpeaker.ts';
import { textStateOf } from './textState.ts';

beforeAll(useFontPack);
beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  setEditor(null);
});

function worker() {
  const speech = new CWorkerSpeech();
  const region = { textContent: '' };
  speech.speechElement = region as HTMLElement;
  return { speech, region };
}

/** A speaker that runs in an editor with a selection, whose events the handlers take. */
function speakerOf(getSelectionState: () => SpokenSelectionState) {
  // What the speaker registers lands here by the name of the event, so a test fires an event by
  // calling the handler itself.
  const handlers = new Map<string, (...values: unknown[]) => void>();
  setEditor({
    isDocumentLoadComplete: true,
    getSelectionState,
    kwe_registerCallback: (name: string, handler: () => void) => handlers.set(name, handler),
    kwe_unregisterCallback: (name: string) => handlers.delete(name),
    sendEvent() {},
  } as EditorApi);
  const spoken = vi.spyOn(SpeechWorker, 'speech').mockImplementation(() => {});
  const speaker = new CEditorActionSpeaker();
  speaker.run();
  return { handlers, spoken, speaker };
}

test('a text that is announced again differs from the last, so that it is read', () => {
  const { speech, region } = worker();
  // The second time the word carries a no-break space at its end, the third time it is plain
  // again. The content thus changes with each call, while the word heard stays the same.
  const shown = [1, 2, 3].map(() => {
    speech._setValue('Bold');
    return region.textContent;
  });
  expect(shown).toEqual(['Bold', 'Bold\u00a0', 'Bold']);
});

test('the region is emptied before it shows the same text; a later text takes the place of one that waits', () => {
  const { speech, region } = worker();
  // This text is still waiting when the next call comes, which drops it: after 50 ms the region
  // holds 'a', and 5000 ms more bring nothing else.
  speech._setValueWithTimeout('never shown');
  speech._setValueWithCheckEqual('a');
  speech._setValueWithCheckEqual('a');
  expect(region.textContent).toBe('');
  vi.advanceTimersByTime(50);
  expect(region.textContent).toBe('a');
  vi.advanceTimersByTime(5000);
  expect(region.textContent).toBe('a');
  speech._setValueWithTimeout('b');
  vi.advanceTimersByTime(5000);
  expect(region.textContent).toBe('b');
});

const line = 'Two words';
/**
 * Places count the signs of 'Two words': T is 0, the space 3, the second w 4 and the end 9. Equal
 * anchor and cursor mean a bare cursor, different ones a selection. Another paragraphId puts the
 * states into different paragraphs.
 */
const text = (anchor: number, cursor: number, paragraphId = 'p'): SpokenSelectionState => ({
  kind: 'text',
  paragraphId,
  text: line,
  anchor,
  cursor,
  lineStart: 0,
  lineEnd: line.length,
});
const shape = { getSpeechDescription: () => 'Rectangle' };
const onSlide = (page: string): SpokenSelectionState => [{ selection: [{ object: shape }], page }];
/**
 * The name of the slide serves as the paragraphId, to be matched with the page of a drawing that
 * is left. The same name gives 'Rectangle unselected'; with another one the text of the new slide
 * is read.
 */
const slide = (place: string): SpokenSelectionState => ({
  ...(text(0, 0, place) as TextSelectionState),
  isWhole: true,
});
const cells = (range: string, active?: string): SpokenSelectionState => ({
  kind: 'cells',
  sheet: 'Sheet1',
  range,
  text: '42',
  ...(active && { active }),
});

// Rows hold the state before, the state after and the words expected, null for silence. A cursor
// that goes from 0 to 1 has the sign at 1 read, 'w'; one that goes from 0 to 4 has the word there
// read, 'words'. Selections tell the difference alone: from 0–3 to 0–9 the signs from 3 on are
// added, hence the leading space in ' words selected'.
test.each<[string, SpokenSelectionState | null, SpokenSelectionState, string | null]>([
  ['one sign', text(0, 0), text(1, 1), 'w'],
  ['a space', text(2, 2), text(3, 3), 'space'],
  ['a word', text(0, 0), text(4, 4), 'words'],
  ['another paragraph', text(0, 0, 'q'), text(4, 4), line],
  ['a longer selection', text(0, 3), text(0, 9), ' words selected'],
  ['a shorter selection', text(0, 9), text(0, 3), ' words unselected'],
  ['no selection any more', text(0, 3), text(3, 3), 'Two unselected'],
  ['nothing new', text(1, 1), text(1, 1), null],
  ['a cell', cells('A1'), cells('A2'), '42 A2'],
  ['a range', cells('A1'), cells('A1:B2'), 'A1 through B2 42 selected'],
  ['the next cell of a range', cells('A1:B2', 'A1'), cells('A1:B2', 'B1'), '42 B1'],
  ['a drawing', text(0, 0), [{ selection: [{ object: shape }] }], 'Rectangle selected'],
  ['a text behind a drawing', [{ selection: [{ object: shape }] }], text(0, 0), line],
  ['a drawing left on its slide', onSlide('Slide 1'), slide('Slide 1'), 'Rectangle unselected'],
  ['a slide behind a drawing on another', onSlide('Slide 1'), slide('Slide 2'), line],
  ['a drawing left', [{ selection: [{ object: shape }] }], [{ selection: [] }], 'Rectangle unselected'],
  ['a drawing moved', [{ selection: [{ object: shape }], spots: '1 1' }], drawingsStateOf([shape]), 'Moved'],
])('the announcement of %s', (_name, before, after, spoken) => {
  const description = getSpeechDescription(before, after);
  expect(description && speechText(description.type, description.obj)).toBe(spoken);
});

const look = (...letterFormats: string[]): SpokenSelectionState => ({
  ...(cells('A1') as CellSelectionState),
  letterFormats,
});
// The state before is an A1 that holds '42' without formats. A format is named when it is what
// changed. Where a paste changes the text as well, the text and the address are told and 'Bold' is
// left out.
test.each<[string, SpokenSelectionState, number, string | null]>([
  ['Delete', { ...(look() as CellSelectionState), text: '' }, 46, 'blank'],
  ['Ctrl+B', look('Bold'), 66, 'Bold'],
  ['what is pasted', { ...(look('Bold') as CellSelectionState), text: 'Rent' }, 86, 'Rent A1'],
  ['a key that changes nothing', look(), 66, null],
])('in a cell, %s is told of', (_name, after, keyCode, spoken) => {
  const description = getSpeechDescription(look(), after, { type: SpeakerActionType.keyDown, event: { keyCode } });
  expect(description && speechText(description.type, description.obj)).toBe(spoken);
});

const [left, down] = [37, 40];
const undo: SpeakerAction = { type: SpeakerActionType.undoRedo };
const command: SpeakerAction = { type: SpeakerActionType.command };
/**
 * Puts other words into the same paragraph 'p' and moves lineEnd along, so that before and after
 * differ in their text and not in their paragraph.
 */
const typed = (words: string, cursor: number): TextSelectionState => ({
  ...(text(cursor, cursor) as TextSelectionState),
  text: words,
  lineEnd: words.length,
});
const key = (keyCode: number, ctrlKey = false) => ({ type: SpeakerActionType.keyDown, event: { keyCode, ctrlKey } });

// The action settles how a change is read. In another paragraph, the left key gives a sign and the
// down key the whole line. Texts are compared: 'ac' to 'abc' brings 'b', and 'the then' to 'then'
// loses 'the ', so two spaces stand before 'deleted'. A corrected word is read whole, 'letter' and
// not 't'. A tracked deletion leaves the text as it was and moves the cursor from 0 to 1, so the
// letter passed over, 'T', is read.
test.each<[string, SpokenSelectionState, SpokenSelectionState, SpeakerAction, string | null]>([
  ['a letter of another paragraph', text(0, 0, 'q'), text(8, 8), key(left), 's'],
  ['the end of a line', text(8, 8), text(9, 9), key(39), 'blank'],
  ['a line of another paragraph', text(0, 0, 'q'), text(8, 8), key(down), line],
  [
    'a marked word',
    text(0, 0),
    { ...(text(4, 4) as TextSelectionState), isMisspelled: true },
    key(39, true),
    'words misspelled',
  ],
  ['a deleted letter', typed('abc', 3), typed('ab', 2), key(8), 'c'],
  ['typed text', typed('ab', 2), typed('abc', 3), key(67), null],
  ['text that came back', typed('ac', 1), typed('abc', 1), undo, 'b'],
  ['text that was taken back', typed('the then', 4), typed('then', 0), undo, 'the  deleted'],
  ['words that came back for another', typed('Thanks for it', 6), typed('Thank you for it', 9), undo, 'Thank you'],
  ['a corrected word', typed('a leter to', 2), typed('a letter to', 8), command, 'letter'],
  ['a pasted word', typed('a house', 2), typed('a big house', 6), command, 'big '],
  ['a deleted selection', text(0, 3), typed(' words', 0), key(46), 'Two deleted'],
  ['a selection that was cut', text(0, 3), typed(' words', 0), { ...command, isRemoval: true }, 'Two deleted'],
  ['a letter that stays as a tracked deletion', text(0, 0), text(1, 1), key(46), 'T'],
  ['joined paragraphs', { ...typed('a', 1), siblings: 2 }, { ...typed('ab', 1), siblings: 1 }, key(46), 'ab'],
  ['a drawing on a slide', onSlide('Slide 1'), slide('Slide 1'), key(46), 'Rectangle deleted'],
  [
    'a new side of the lines',
    { ...typed('a', 1), looks: ['', 'Left'] },
    { ...typed('a', 1), looks: ['', 'Right'] },
    key(82, true),
    'Right',
  ],
])('after a key or a step back: %s', (_name, before, after, action, spoken) => {
  const description = getSpeechDescription(before, after, action);
  expect(description && speechText(description.type, description.obj)).toBe(spoken);
});

test('the state of a paragraph tells its text, the cursor and the line around it', () => {
  // The text before the mark is 20 signs long and the repeats add 95, so the paragraph goes past
  // its first line. Without that, the end of the line couldn't be told from the end of the text.
  const document = documentOf(`some words that need^ ${'more than one line '.repeat(5)}`);
  const { text: words, anchor, cursor, lineStart, lineEnd } = textStateOf(document.Content[0] as Paragraph);
  expect(words.slice(0, cursor)).toBe('some words that need');
  expect([anchor, lineStart]).toEqual([cursor, 0]);
  expect(lineEnd).toBeGreaterThan(cursor);
  expect(lineEnd).toBeLessThan(words.length);
});

test('who comes into a table, to a heading or to a picture hears so, and what letters look like', () => {
  const document = documentOf('a/^b');
  const [first, second] = document.Content as [Paragraph, Paragraph];
  // Levels count from 0, so 1 is read as 'Heading 2'.
  second.SetOutlineLvl(1);
  const state = textStateOf(second);
  const spoken = (before: SpokenSelectionState, after: SpokenSelectionState, action?: SpeakerAction): string | null => {
    const description = getSpeechDescription(before, after, action);
    return description && speechText(description.type, description.obj);
  };
  expect(spoken(textStateOf(first), state)).toBe('Heading 2, b');
  // The table cells are made by hand from the state of 'b'. The new paragraphId marks the move,
  // and the empty paragraphKind keeps the heading out of what is told.
  const cell = { ...state, paragraphId: 'cell', paragraphKind: '', places: ['Table', 'Row 1', 'Column 1'] };
  expect(spoken(state, cell)).toBe('Table, Row 1, Column 1, b');
  const next = { ...cell, paragraphId: 'next', places: ['Table', 'Row 1', 'Column 2'] };
  expect(spoken(cell, next)).toBe('Column 2, b');
  expect(spoken(next, textStateOf(first))).toBe('Table ends, a');
  // signOfThing(0) stands for things[0] and takes up one sign, so with the '!' the line is two
  // long. Reading puts the name in place of the sign.
  const pictures = { ...next, paragraphId: 'picture', text: `${signOfThing(0)}!`, lineEnd: 2, things: ['Picture'] };
  expect(spoken(next, pictures)).toBe('Picture !');
  expect(spoken(next, { ...next, letterFormats: ['Bold'] }, key(66, true))).toBe('Bold');
  expect(spoken({ ...next, letterFormats: ['Bold'] }, next, key(66, true))).toBe('Bold off');
  expect(spoken({ ...next, paragraphKind: 'Bullet' }, next, key(13))).toBe('Bullet off');
});

test('deleted and inserted words, links, comments and notes are heard as such', () => {
  const document = documentOf('see all prices/order ten boxes');
  const [prices, order] = document.Content as [Paragraph, Paragraph];
  // The cursor is put at the start and moved right with the selection held. The old selection goes
  // first and the paragraph is made the current one, because the moves are asked of the document.
  const select = (paragraph: Paragraph, start: number, length: number): void => {
    document.RemoveSelection();
    paragraph.Set_ParaContentPos(paragraph.placeAtDistance(start));
    paragraph.Document_SetThisElementCurrent(false);
    for (let left = length; left > 0; left--) document.MoveCursorRight(true, false);
  };
  select(prices, 4, 3);
  document.AddHyperlink({
    get_Value: () => 'https://a.example',
    get_ToolTip: () => '',
    get_Bookmark: () => null,
    get_Text: () => undefined,
  });
  select(prices, 0, 3);
  const data = new CCommentData();
  data.SetText('Which?');
  data.SetUserName('Ann');
  document.AddComment(data, false);
  // Tracking is on for this one replacement. 'ten' therefore stays as a deletion beside the
  // inserted '12', while the footnote added later carries no mark of an insertion.
  document.SetLocalTrackRevisions(true);
  select(order, 6, 3);
  document.EnterText('12');
  document.SetLocalTrackRevisions(false);
  order.MoveCursorToEndPos(false);
  document.AddFootnote();
  document.RecalculateAllAtOnce(true);
  expect(document.getReadableTexts(0).map(({ text: words }) => words)).toEqual([
    '(Commented text: see) (Link: all) prices',
    'order (Deletion: ten)(Insertion: 12) boxes Footnote 1',
  ]);
  const places = [0, 4, 5, 8].map((at): SpokenSelectionState => {
    prices.Set_ParaContentPos(prices.placeAtDistance(at));
    return textStateOf(prices);
  });
  // slice(1) shifts the index by one, so places[index] is the state before and state the one
  // after. Passing a border names what ends and what begins; the step within the link reads the
  // bare 'l'.
  const heard = places.slice(1).map((state, index) => {
    const description = getSpeechDescription(places[index]!, state, key(39));
    return description && speechText(description.type, description.obj);
  });
  expect(heard).toEqual(['Commented text ends, Link, a', 'l', 'Link ends, p']);
  const changed = textStateOf(order);
  // 'order ' takes up the places 0 to 5, so the next word begins at 6. The removed 'ten' and the
  // inserted '12' stand there without a space between them and are read together.
  const word = getSpeechDescription(
    { ...changed, anchor: 0, cursor: 0 },
    { ...changed, anchor: 6, cursor: 6 },
    key(39, true),
  );
  expect(word?.obj.text).toBe('(Deletion: ten)(Insertion: 12)');
});

test('a key tells what it changed, though the action within it ended before, and tracking is told of', async () => {
  let state = typed('abc', 3);
  const { handlers, spoken, speaker } = speakerOf(() => state);
  // The order counts: the key opens first, the action runs and ends within it, and the key closes
  // last. The single call recorded afterwards shows that the end of the action left the telling to
  // the key.
  for (const name of ['kwe_onBeforeKeyDown', 'kwe_onUserActionStart']) handlers.get(name)!();
  state = typed('ab', 2);
  handlers.get('kwe_onUserActionEnd')!();
  handlers.get('kwe_onKeyDown')!({ keyCode: 8 });
  expect(spoken.mock.calls).toEqual([[SpeechWorkerCommands.Text, { text: 'c' }]]);
  handlers.get('kwe_onOnTrackRevisionsChange')!(null, true);
  // waitFor moves the faked clock on between its tries, so an announcement that comes late is
  // caught too.
  await vi.waitFor(() => expect(spoken).toHaveBeenLastCalledWith(expect.anything(), { text: 'Changes are tracked' }));
  speaker.stop();
});

test('a command that leads into a note or to a drawing tells so, and a key that shows another sheet names it once', () => {
  let state = text(0, 0);
  const { handlers, spoken, speaker } = speakerOf(() => state);
  // Fires the events, lets waiting announcements come, and empties the record as it hands it over,
  // so that an expectation sees what came since the last call. Without events it just runs the
  // timers.
  const happen = (...events: string[]): unknown[] => {
    for (const event of events) handlers.get(event)!(0);
    vi.runAllTimers();
    return spoken.mock.calls.splice(0);
  };
  state = text(0, 0, 'next');
  expect(happen('kwe_onUserActionStart', 'kwe_onUserActionEnd')).toEqual([]);
  state = { ...(text(0, 0, 'note') as TextSelectionState), places: ['Footnote'] };
  expect(happen('kwe_onUserActionStart', 'kwe_onUserActionEnd')).toEqual([
    [SpeechWorkerCommands.Text, { text: line, place: 'Footnote' }],
  ]);
  // Fired without happen, which would run the timers before the state changes to 'Chart'.
  handlers.get('kwe_onUserActionStart')!();
  state = [{ selection: [{ object: { getSpeechDescription: () => 'Picture' } }] }];
  handlers.get('kwe_onUserActionEnd')!();
  // The command isn't through yet: what it leads to in the end counts.
  state = [{ selection: [{ object: { getSpeechDescription: () => 'Chart' } }] }];
  expect(happen('kwe_onCursorMove').at(-1)).toEqual([SpeechWorkerCommands.DrawingSelected, { text: 'Chart' }]);
  state = text(0, 3);
  happen('kwe_onCursorMove', 'kwe_onUserActionStart');
  state = typed(' words', 0);
  // Called directly, since happen hands 0 to the handlers and here the code of a cut has to go
  // along.
  handlers.get('kwe_onUserActionEnd')!(historydescription_Document_Cut);
  expect(happen()).toEqual([[SpeechWorkerCommands.Deleted, { text: 'Two' }]]);
  state = cells('A1');
  happen('kwe_onCursorMove', 'kwe_onBeforeKeyDown');
  state = { ...(cells('A1') as CellSelectionState), sheet: 'Second' };
  expect(happen('kwe_onActiveSheetChanged', 'kwe_onKeyDown')).toHaveLength(1);
  speaker.stop();
});

test('moves of the cursor are announced, but not those that an action brings along', () => {
  let cursor = 0;
  const { handlers, spoken, speaker } = speakerOf(() => text(cursor, cursor));
  const happen = (at: number, ...events: string[]): number => {
    cursor = at;
    for (const event of events) handlers.get(event)!();
    return spoken.mock.calls.length;
  };
  expect(happen(1, 'kwe_onCursorMove')).toBe(1);
  expect(happen(2, 'kwe_onUserActionStart', 'kwe_onCursorMove', 'kwe_onUserActionEnd')).toBe(1);
  // The place is still 2, where the action left it. Silence here shows that the speaker took over
  // that state, though it told nothing of it.
  expect(happen(2, 'kwe_onCursorMove')).toBe(1);
  expect(happen(3, 'kwe_onBeforeKeyDown', 'kwe_onCursorMove', 'kwe_onKeyDown')).toBe(2);
  speaker.stop();
  expect(handlers.size).toBe(0);
});
