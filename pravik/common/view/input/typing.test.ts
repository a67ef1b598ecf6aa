/*
 * Plays what browsers report while somebody types into a real CTextInput2, and compares the text
 * and the calls that reach a document kept in memory. The steps change a stand-alone text field
 * first and then call the handler that a browser would call, so the input has to work out from the
 * field what was typed. The document moves its own cursor, and checkText brings the field in line
 * with it; a test that sets the cursor or the text by hand calls that before it types on. Fonts,
 * the platform and the focused element are shared mocks or globals, which the tests set and put
 * back around their steps.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { KweBrowser } from '../../base/browser.ts';
import { FontPickerByCharacter } from '../../fonts/selection/FontPickerByCharacter.ts';
import { c_oEditorId } from '../../xml/XmlWriterContext.ts';
import { CTextInput2 } from './CTextInput2.ts';
import type { EditorKeyEvent, TextInputApi } from './types.ts';

/** A document of plain text with a cursor, which keeps a log of what it was asked. */
class PlainDocument implements TextInputApi {
  readonly editorId = c_oEditorId.Word;
  text = '';
  cursor = 0;
  /**
   * The part of the text that a composition owns, or null while none runs. Begin and End check it,
   * so a second Begin without an End fails the test.
   */
  composed: { start: number; length: number } | null = null;
  /**
   * Holds keys, moves, typed and corrected text and both ends of a composition. The texts within a
   * composition and joined spaces are not logged, which is why composing a whole word shows as
   * "compose" and "composed" alone.
   */
  readonly log: string[] = [];

  isUseOldMobileVersion = () => false;
  getTextInputOffset = () => ({ X: 0, Y: 0 });
  isRestrictionView = () => false;
  isRestrictionForms = () => false;
  kwe_IsFocus = () => true;
  kwe_enableKeyEvents(): void {}
  onKeyUp(): void {}

  private replace(start: number, end: number, text: string): void {
    this.text = this.text.slice(0, start) + text + this.text.slice(end);
    // The cursor ends behind the new text, and Replace_CompositeText counts on that to measure the
    // composition.
    this.cursor = start + text.length;
  }

  /**
   * Backspace, Enter, Left and Right are carried out and their default is prevented. Any other
   * key, such as 72 for H, is logged and left alone, because its letter comes afterwards as a
   * change of the field.
   */
  onKeyDown(event: EditorKeyEvent): void {
    this.log.push(`key ${event.ctrlKey ? 'ctrl+' : ''}${event.keyCode}`);
    if (event.keyCode === 8) this.replace(Math.max(0, this.cursor - 1), this.cursor, '');
    else if (event.keyCode === 13) this.replace(this.cursor, this.cursor, '\n');
    else if (event.keyCode === 37) this.cursor--;
    else if (event.keyCode === 39) this.cursor++;
    else return;
    event.preventDefault();
  }

  moveCursorBy(letters: number): void {
    this.log.push(`move ${letters}`);
    this.cursor += letters;
  }

  EnterText(codes: readonly number[]): void {
    const text = String.fromCodePoint(...codes);
    this.log.push(`type ${text}`);
    this.replace(this.cursor, this.cursor, text);
  }

  CorrectEnterText(removed: readonly number[], codes: readonly number[]): void {
    const old = String.fromCodePoint(...removed);
    const text = String.fromCodePoint(...codes);
    this.log.push(`correct ${old} > ${text}`);
    // The text to be removed has to stand right before the cursor. This catches an input whose
    // idea of the document has drifted from the real text, which a plain cut by length would hide.
    expect(this.text.slice(0, this.cursor)).toMatch(new RegExp(`${old}$`));
    this.replace(this.cursor - old.length, this.cursor, text);
  }

  joinSpaces(): void {
    // Called with the cursor behind a typed space. If another space follows, both become one and
    // the cursor stands behind it: "a new | one" turns into "a new |one".
    if (this.text[this.cursor] === ' ') this.replace(this.cursor - 1, this.cursor + 1, ' ');
  }

  Begin_CompositeInput(taken: readonly number[] = []): void {
    expect(this.composed).toBeNull();
    const text = String.fromCodePoint(...taken);
    this.log.push(text ? `compose ${text}` : 'compose');
    expect(this.text.slice(0, this.cursor)).toMatch(new RegExp(`${text}$`));
    // Taken text already stands in the document, so the composition starts before it: with the
    // cursor at 8 and "l" taken, it starts at 7 and is 1 long.
    this.composed = { start: this.cursor - text.length, length: text.length };
  }

  Replace_CompositeText(codes: readonly number[]): void {
    const { start, length } = this.composed!;
    this.replace(start, start + length, String.fromCodePoint(...codes));
    this.composed = { start, length: this.cursor - start };
  }

  Set_CursorPosInCompositeText(position: number): void {
    this.cursor = this.composed!.start + position;
  }

  End_CompositeInput(): void {
    expect(this.composed).not.toBeNull();
    this.log.push('composed');
    this.composed = null;
  }

  getTextBeforeCursor(length: number): string {
    // Cuts at the last line break, since a paragraph is all that may be given: for "ab\nc" with
    // the cursor at the end this is "c".
    const paragraph = this.text.slice(0, this.cursor).split('\n').at(-1)!;
    return paragraph.slice(-length);
  }
  getTextAfterCursor(length: number): string {
    return this.text.slice(this.cursor).split('\n')[0]!.slice(0, length);
  }
}

/** A text field as browsers have it: a new value puts the cursor at its end. */
class Field {
  readOnly = false;
  selectionEnd = 0;
  private content = '';
  get value(): string {
    return this.content;
  }
  set value(text: string) {
    // Setting the same value leaves the cursor where it was, as in a browser. An input that relies
    // on the value to move the cursor would therefore fail here.
    if (text === this.content) return;
    this.content = text;
    this.selectionEnd = text.length;
  }
  setSelectionRange(start: number): void {
    this.selectionEnd = start;
  }
  /** Writes a text in the place of so many letters around the cursor. */
  edit(back: number, text: string, forward = 0): void {
    // The start stops at 0, so a deletion with nothing before the cursor changes nothing in the
    // field.
    const start = Math.max(0, this.selectionEnd - back);
    const after = this.content.slice(this.selectionEnd + forward);
    this.content = this.content.slice(0, start) + text + after;
    this.selectionEnd = start + text.length;
  }
}

/** What a browser reports while somebody types: a change of the field, a key, or the frame of a composition. */
type Step = 'start' | 'end' | { back?: number; forward?: number; add?: string } | { key: number } | { before: string };

/**
 * Says nothing of the kind of input, so what was typed has to be found by comparing the field with
 * its earlier text.
 */
const plainEvent = { type: 'input', preventDefault() {}, stopPropagation() {} };

/**
 * Builds a document with the cursor at its end, an input on top of it and a field in the place of
 * the real element. The first checkText runs after text and cursor are set, so that the field
 * starts from them.
 */
function editor(text = '') {
  const api = new PlainDocument();
  api.text = text;
  api.cursor = text.length;
  const context = new CTextInput2(api);
  const field = new Field();
  context.HtmlArea = field as unknown as HTMLTextAreaElement;
  context.checkText();
  const type = (steps: readonly Step[]): void => {
    for (const step of steps) {
      if (step === 'start') context.onCompositionStart();
      else if (step === 'end') context.onCompositionEnd();
      else if ('key' in step) {
        const event = {
          keyCode: step.key,
          defaultPrevented: false,
          preventDefault() {
            // Written to the event itself, so that the input can see afterwards whether the
            // document used the key.
            this.defaultPrevented = true;
          },
        };
        context.onKeyDown(event);
      } else if ('before' in step) {
        context.onBeforeInput({ inputType: step.before, cancelable: true, isComposing: false, preventDefault() {} });
      } else {
        // The field changes before the handler hears of it, in the order that browsers keep.
        field.edit(step.back ?? 0, step.add ?? '', step.forward);
        context.onInput(plainEvent);
      }
    }
  };
  return { api, context, field, type };
}

/**
 * False means that the fonts for a text are there and it can be entered at once. Tests that make
 * it true have to call the loading callback themselves.
 */
const isLoading = vi.spyOn(FontPickerByCharacter, 'checkTextLight');
beforeEach(() => {
  isLoading.mockReturnValue(false);
});
// The flag is static and would otherwise change how the tests after an Android one behave.
afterEach(() => {
  KweBrowser.isAndroid = false;
});

/**
 * Each text takes the place of the one before: compose('n', 'ni') writes "n" with nothing removed,
 * then removes 1 letter and writes "ni".
 */
const compose = (...texts: string[]): Step[] => [
  'start',
  ...texts.map((add, index) => ({ back: texts[index - 1]?.length ?? 0, add })),
  'end',
];

test('a keyboard is not given a new text for each letter that it deletes', () => {
  const { api, context, field, type } = editor(
    'Long enough for a keyboard to know only the last part of it, so that more would come in.',
  );
  const known = field.value;
  type([{ back: 1 }, { back: 1 }]);
  context.checkText();
  // Two letters went, "n" and ".", and the field is just its old value without them. Had checkText
  // put in a fresh stretch of text, this would not hold.
  expect(known).toBe(`${field.value}n.`);
  type(Array.from({ length: 40 }, () => ({ back: 1 })));
  // After 42 deletions 46 of the 88 characters are left, and by now the field has to have them
  // all.
  context.checkText();
  expect(field.value).toBe(api.text);
});

describe('what people type is what the document gets', () => {
  // Each row gives the steps, the final text and the exact calls. The emoji is 5 UTF-16 units, so
  // deleting it is one correction and not a Backspace, while one Hangul letter goes by key 8. In
  // "teh ", 3 units are replaced by "he ", which leaves the "t" untouched.
  test.each<[string, Step[], string, string[]]>([
    [
      'hardware keys',
      [{ key: 72 }, { add: 'H' }, { key: 73 }, { add: 'i' }],
      'Hi',
      ['key 72', 'type H', 'key 73', 'type i'],
    ],
    ['an emoji, and its deletion', [{ add: '👩‍🚀' }, { back: 5 }], '', ['type 👩‍🚀', 'correct 👩‍🚀 > ']],
    [
      'an input method that converts Latin letters',
      compose('n', 'ni', 'ni h', 'ni hao', '你好'),
      '你好',
      ['compose', 'composed'],
    ],
    [
      'Hangul that a browser reports once more after its composition',
      [...compose('ㅎ', '하', '한'), { add: '' }, { add: ' ' }],
      '한 ',
      ['compose', 'composed', 'type  '],
    ],
    ['Hangul without compositions', [{ add: 'ㄱ' }, { back: 1 }, { add: '가' }], '가', ['type ㄱ', 'key 8', 'type 가']],
    ['a dead key', compose('´', 'é'), 'é', ['compose', 'composed']],
    ['a composition that is given up', ['start', { add: 'ni' }, { back: 2 }, 'end'], '', ['compose', 'composed']],
    [
      'a word corrected after its space',
      [{ add: 'teh' }, { add: ' ' }, { back: 3, add: 'he ' }],
      'the ',
      ['type teh', 'type  ', 'correct eh  > he '],
    ],
    [
      'two spaces that end a sentence',
      [{ add: 'Yes ' }, { back: 1, add: '. ' }],
      'Yes. ',
      ['type Yes ', 'correct   > . '],
    ],
    ['dictation of two paragraphs', [{ add: 'One\nTwo' }], 'One\nTwo', ['type One', 'key 13', 'type Two']],
  ])('%s', (_name, steps, text, log) => {
    const { api, type } = editor();
    type(steps);
    expect(api.text).toBe(text);
    expect(api.log).toEqual(log);
  });

  test.each<[string, Step[]]>([
    ['typed', [{ add: 'x' }]],
    ['composed', compose('x')],
  ])('what fails when it is %s does not come again with the next key', (_name, steps) => {
    const { api, type } = editor('ab');
    const fail = (): never => {
      throw new Error('made to fail');
    };
    const failures = [vi.spyOn(api, 'EnterText'), vi.spyOn(api, 'Replace_CompositeText')];
    for (const failure of failures) failure.mockImplementation(fail);
    expect(() => type(steps)).toThrow('made to fail');
    // The arrow comes while both calls still fail, so a second attempt at "x" would throw here. It
    // also moves the cursor to 1, which puts "y" and "z" between "a" and "b".
    type([{ key: 37 }]);
    for (const failure of failures) failure.mockRestore();
    type([{ add: 'y' }, ...compose('z')]);
    expect(api.text).toBe('ayzb');
  });

  test('a keyboard composes a word again that stands already, and shortens it', () => {
    KweBrowser.isAndroid = true;
    const { api, type } = editor('say hello');
    type(['start', { back: 5, add: 'hell' }, { back: 4, add: 'help' }, { back: 4, add: 'helps' }, 'end', { add: ' ' }]);
    expect(api.text).toBe('say helps ');
    // "hello" to "hell" removes the "o" as a correction. "hell" and "help" share "hel", so the
    // composition takes over the "l" alone and leaves the rest of the word in place.
    expect(api.log).toEqual(['correct o > ', 'compose l', 'composed', 'type  ']);
  });

  test.each<[string, Step[], string]>([
    ['replaced', [{ back: 4, forward: 2, add: 'receipt' }, { add: 's' }], 'a receipts here'],
    ['composed anew', ['start', { back: 4, forward: 2, add: 'receipt' }, 'end', { add: 's' }], 'a receipts here'],
    [
      'corrected before the cursor',
      ['start', { back: 4, forward: 2, add: 'relive' }, 'end', { add: 's' }],
      'a relives here',
    ],
    ['gone on with', [{ add: 'v' }, ...compose('i')], 'a recivive here'],
  ])('a word that was tapped on is %s as a whole', (_name, steps, text) => {
    KweBrowser.isAndroid = true;
    const { api, context, field, type } = editor('a recive here');
    vi.stubGlobal('document', { activeElement: field });
    // The cursor stands in "reci|ve". The steps remove 4 letters before it and 2 behind it, so the
    // input has to delete on both sides, and the "s" that follows must land at the end of the new
    // word.
    api.cursor = 6;
    context.checkText();
    type(steps);
    vi.unstubAllGlobals();
    expect(api.text).toBe(text);
  });

  test.each<[string, Step[], string]>([
    ['a proposed word', [{ add: 'new ' }, { add: 'x' }], 'a new xone'],
    ['one that was composed', [...compose('n', 'new '), { add: 'x' }], 'a new xone'],
    ['a typed word and its space', [{ add: 'new' }, { add: ' ' }], 'a new  one'],
  ])('%s before a space', (_name, steps, text) => {
    KweBrowser.isAndroid = true;
    const { api, context, type } = editor('a  one');
    // The cursor stands between two spaces. A word that arrives together with its space shares the
    // one that follows, so "x" lands right before "one"; a space typed by itself is kept, and both
    // remain.
    api.cursor = 2;
    context.checkText();
    type(steps);
    expect(api.text).toBe(text);
  });

  test('swiped words, a suggestion that replaces one, and Enter without a key', () => {
    KweBrowser.isAndroid = true;
    const { api, type } = editor();
    type([
      ...compose('Hello'),
      { add: ' ' },
      ...compose('wood'),
      { back: 4, add: 'world' },
      { before: 'insertLineBreak' },
    ]);
    expect(api.text).toBe('Hello world\n');
  });

  test('Backspace reaches the text before the field and the start of a paragraph', () => {
    KweBrowser.isAndroid = true;
    const { api, field, type } = editor('ab\nc');
    type([{ back: 1 }, { back: 1 }, { back: 1 }]);
    expect(api.text).toBe('a');
    // The field starts with a line break before the paragraph's text. Without it a Backspace at
    // the start of a paragraph would change nothing in the field and go unnoticed.
    expect(field.value).toBe('\na');
  });

  test('the cursor goes where a gesture on the keyboard puts it', () => {
    const { api, context, field, type } = editor('hello');
    field.selectionEnd = 2;
    // Gets the text behind the field's cursor. That cursor went from 5 to 2, hence the move by -3.
    context.followCursor('llo');
    type([{ add: 'X' }]);
    expect(api.text).toBe('heXllo');
    expect(api.log).toEqual(['move -3', 'type X']);
  });
});

test('letters that are typed while the interface has the keyboard stay out of the document', () => {
  const { api, context, type } = editor('a');
  context.InterfaceEnableKeyEvents = false;
  type([{ add: 'b' }, ...compose('c'), { before: 'insertParagraph' }]);
  expect(api.text).toBe('a');
  context.InterfaceEnableKeyEvents = true;
  // Another letter after the keys are back shows that "b" and "c" were dropped, not kept for
  // later.
  type([{ add: 'd' }]);
  expect(api.text).toBe('ad');
});

test('a word that is still composed stays whole when a tap takes the cursor elsewhere', () => {
  const { api, context, field, type } = editor('abc');
  // Leaving a field ends its composition in a browser, so blur does the same here.
  const area = Object.assign(field, { blur: () => context.onCompositionEnd(), focus() {} });
  vi.stubGlobal('document', { activeElement: area });
  type(['start', { add: ' wo' }]);
  context.endComposition();
  vi.unstubAllGlobals();
  api.cursor = 1;
  context.checkText();
  type(compose('x', 'xy'));
  expect(api.text).toBe('axybc wo');
});

test('letters go where a tap has put the cursor, though the field has the same text before it', () => {
  const { api, context, field, type } = editor('say hi ');
  // A suggestion has replaced a word before the space.
  field.selectionEnd = 6;
  type([{ back: 2, add: 'hello' }]);
  expect(api.text).toBe('say hello ');
  // The field already holds "say hello ", but its cursor stands before the space. As an equal
  // value does not move it, checkText has to place the cursor as well, or "x" would come before
  // the space.
  api.cursor = api.text.length;
  context.checkText();
  type([{ add: 'x' }]);
  expect(api.text).toBe('say hello x');
});

test('undo by a gesture is undo in the document', () => {
  const { api, type } = editor('a');
  // These gestures come without a key event and have to reach the document as Ctrl with Z, Y and
  // B.
  type([{ before: 'historyUndo' }, { before: 'historyRedo' }, { before: 'formatBold' }]);
  expect(api.log).toEqual(['key ctrl+90', 'key ctrl+89', 'key ctrl+66']);
});

test('text waits for its fonts, and keeps its order when a key does not', () => {
  const { api, context, type } = editor();
  let loaded = (): void => {};
  vi.spyOn(FontPickerByCharacter, 'loadFonts').mockImplementation((owner, callback) => {
    // Keeps the callback instead of loading, so that the test decides when the fonts arrive.
    loaded = () => callback.call(owner);
  });
  isLoading.mockReturnValue(true);
  type([{ add: 'ก' }, { add: 'ข' }]);
  expect(api.text).toBe('');
  isLoading.mockReturnValue(false);
  loaded();
  expect(api.text).toBe('กข');

  isLoading.mockReturnValue(true);
  // Enter needs no font, yet its line break has to stand behind the letter that was typed before
  // it.
  type([{ add: 'ค' }, { key: 13 }]);
  loaded();
  expect(api.text).toBe('กขค\n');

  type(compose('ง', 'งา'));
  expect(api.text).toBe('กขค\n');
  isLoading.mockReturnValue(false);
  loaded();
  expect(api.text).toBe('กขค\nงา');

  // A tap takes the cursor elsewhere before they come.
  isLoading.mockReturnValue(true);
  type([{ add: 'จ' }]);
  context.endComposition();
  api.cursor = 0;
  context.checkText();
  isLoading.mockReturnValue(false);
  loaded();
  // The letter goes to the end, where the cursor was when it was typed, and not to 0, where it is
  // now.
  expect(api.text).toBe('กขค\nงาจ');

  // So it does while a word is composed; then a search takes the focus, and a dialog the keys.
  isLoading.mockReturnValue(true);
  api.cursor = 1;
  context.checkText();
  type(['start', { add: 'ฉ' }]);
  vi.stubGlobal('document', { activeElement: null });
  context.endComposition();
  vi.unstubAllGlobals();
  api.cursor = 0;
  context.checkText();
  type(['start', { add: 'ซ' }]);
  context.onBlur();
  api.cursor = 0;
  context.checkText();
  type([{ add: 'ช' }]);
  context.InterfaceEnableKeyEvents = false;
  isLoading.mockReturnValue(false);
  loaded();
  // Each letter kept its own place: the first went in at 1, behind "ก", and the other two at 0,
  // the later one before the earlier. They arrive though the keys are switched off by then, as
  // they were typed before that.
  expect(api.text).toBe('ชซกฉขค\nงาจ');
});

test('what a document answers with a dialog, which takes the focus and the keys, is entered once', async () => {
  const { api, context, type } = editor();
  const answering =
    <Args extends unknown[]>(enter: (...args: Args) => void) =>
    (...args: Args): void => {
      enter.apply(api, args);
      // Stops answering after a number of calls, so that text entered over and over ends in a
      // failed comparison and not in an endless loop.
      if (api.log.length > 9) return;
      context.onBlur();
      context.InterfaceEnableKeyEvents = false;
      context.InterfaceEnableKeyEvents = true;
    };
  api.EnterText = answering(api.EnterText);
  api.Replace_CompositeText = answering(api.Replace_CompositeText);
  type([{ add: 'a' }, { add: 'b' }, 'start', { add: 'c' }]);
  // Lets work that was put off to a microtask run first, so that a late second entry would show,
  // too.
  await Promise.resolve();
  expect([api.text, api.log]).toEqual(['abc', ['type a', 'type b', 'compose', 'composed']]);
});

test('what was composed is one step, though its fonts come after it', () => {
  const { api, type } = editor();
  let loaded = (): void => {};
  vi.spyOn(FontPickerByCharacter, 'loadFonts').mockImplementation((owner, callback) => {
    loaded = () => callback.call(owner);
  });
  isLoading.mockReturnValue(false);
  type(['start', { add: 'ni' }]);
  isLoading.mockReturnValue(true);
  type([{ back: 2, add: '你' }, 'end']);
  isLoading.mockReturnValue(false);
  loaded();
  type([{ add: '!' }]);
  // A single pair of "compose" and "composed" means that the late text replaced "ni" within the
  // same composition, although "end" came before the fonts.
  expect([api.text, api.log]).toEqual(['你!', ['compose', 'composed', 'type !']]);
});

test('the field follows a document that changes by itself', () => {
  const { api, context, field, type } = editor();
  type([{ add: '(c)' }]);
  // The document has made one sign out of three letters. The field has to take that over, or the
  // next letter would be compared with "(c)".
  api.text = '©';
  api.cursor = 1;
  context.checkText();
  expect(field.value).toBe('©');
  type([{ add: '!' }]);
  expect(api.text).toBe('©!');
});

test('what is typed before a document can take it goes there later, with a composition that still runs', () => {
  const { api, context, type } = editor();
  context.hold();
  const takes = (keyCode: number, more = {}): boolean => context.takesHeld({ keyCode, ...more });
  // A letter is held back for later, but a shortcut and an arrow are not. Backspace is refused
  // while nothing has been typed and accepted further down, once "Yess" is waiting.
  expect([takes(89), takes(83, { ctrlKey: true }), takes(39), takes(8)]).toEqual([true, false, false, false]);
  expect([takes(13), takes(13, { shiftKey: true })]).toEqual([true, false]);
  expect(takes(17, { ctrlKey: true, isComposing: true })).toBe(true);
  type([{ add: 'Yess' }]);
  expect(takes(8)).toBe(true);
  type([{ back: 1 }, { add: '\n' }, 'start', { add: 'ni' }]);
  context.checkText();
  // Nothing may reach the document during the hold, not even through checkText, which must also
  // leave the waiting text in the field.
  expect(api.log).toEqual([]);
  context.endHold();
  // The composition began during the hold and goes on after it: "ni" is replaced by the final
  // sign, and the text before it is entered once.
  type([{ back: 2, add: '你' }, 'end', { add: '!' }]);
  expect(api.text).toBe('Yes\n你!');
});
