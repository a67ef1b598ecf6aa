import { lazy } from '../../base/lazy.ts';
import { translateManager } from '../../base/translateManager.ts';
import { signAt } from '../../text/signs.ts';
import type { ModifierKeys } from '../pointer/events.ts';

/** What an announcement tells of. */
export const SpeechWorkerCommands = {
  Text: 1,
  TextSelected: 2,
  TextUnselected: 3,
  CellSelected: 4,
  CellRangeSelected: 5,
  SheetSelected: 6,
  DrawingSelected: 7,
  DrawingUnselected: 8,
  MisspelledText: 9,
  Deleted: 10,
} as const;
export type SpeechCommand = (typeof SpeechWorkerCommands)[keyof typeof SpeechWorkerCommands];

export interface SpeechObject {
  text: string;
  /** What the text stands in, and what it is there, where that is news. */
  place?: string;
  /** A cell or a range of cells. */
  range?: string;
  sheet?: string;
  /** What a cell is worked out by. */
  formula?: string;
  /** What there is to know before somebody types into a cell. */
  hints?: string;
}

export interface SpeechDescription {
  type: SpeechCommand;
  obj: SpeechObject;
}

export const SpeakerActionType = { keyDown: 0, undoRedo: 1, sheetChange: 2, command: 3 } as const;
export type SpeakerActionType = (typeof SpeakerActionType)[keyof typeof SpeakerActionType];

/** What is read of a key event. */
export interface PressedKey extends ModifierKeys {
  readonly keyCode?: number;
}

/** What the user did that an announcement follows. */
export interface SpeakerAction {
  type: SpeakerActionType;
  event?: PressedKey | null;
  /** Of the sheet that became active. */
  index?: number;
  /** A command that takes away what is selected, as Delete does. */
  isRemoval?: boolean;
}

/** Text that looks different, since there is more to know of it: a link, a tracked change. */
export interface TextMark {
  readonly name: string;
  /** What to hear on coming there, in place of the name. */
  readonly note: string;
  readonly start: number;
  readonly end: number;
}

/** The cursor or selection in a text. Positions count UTF-16 units in the text of the paragraph. */
export interface TextSelectionState {
  kind: 'text';
  /** Tells the paragraph from others. */
  paragraphId: string;
  text: string;
  /** Where the selection began, and where the cursor is. */
  anchor: number;
  cursor: number;
  /** The line of the cursor. */
  lineStart: number;
  lineEnd: number;
  /** The spelling of the word at the cursor is marked. */
  isMisspelled?: boolean;
  /** The drawings and the numbers of notes in its lines. In the text, each has a sign. */
  things?: readonly string[];
  marks?: readonly TextMark[];
  /** What surrounds the paragraph, from the outside to the inside. */
  places?: readonly string[];
  /** A heading, or an item of a list. */
  paragraphKind?: string;
  /** What is to be filled in at the cursor: its kind, what for, and how it is now. */
  form?: string;
  /** How the letters at the cursor look: "Bold" and the like. */
  letterFormats?: readonly string[];
  /** What there is always one of: the size of the letters, the side at which the lines begin. */
  looks?: readonly string[];
  /** How many paragraphs and tables there are around it, with itself. */
  siblings?: number;
  /** All that is selected, where that is more than a part of the paragraph. */
  selected?: string;
  /** It is told of as a whole: a slide. */
  isWhole?: boolean;
}

export interface CellSelectionState {
  kind: 'cells';
  sheet: string;
  /** As a formula names it: "A1" or "A1:C3". */
  range: string;
  /** The active cell, where that is one of several that are selected. */
  active?: string;
  /** What the active cell shows. */
  text: string;
  /** What the active cell is worked out by, where it is. */
  formula?: string;
  /** What there is to know before somebody types into it. */
  hints?: string;
  /** How the active cell looks: "Bold" and the like. */
  letterFormats?: readonly string[];
}

interface SpokenDrawing {
  getSpeechDescription?(): string;
  readonly x?: number;
  readonly y?: number;
}

/** The selection of drawings as their controller keeps it: the first record tells which are selected. */
export type DrawingSelectionState = readonly {
  readonly selection?: readonly { readonly object: SpokenDrawing }[];
  /** The slide on which they are, as that is told of. */
  readonly page?: string;
  /** Where they stood then. */
  readonly spots?: string;
}[];

export const drawingsStateOf = (drawings: readonly SpokenDrawing[], page?: string): DrawingSelectionState => [
  {
    selection: drawings.map((object) => ({ object })),
    spots: drawings.map(({ x, y }) => `${x} ${y}`).join(),
    ...(page && { page }),
  },
];

export type SpokenSelectionState = TextSelectionState | CellSelectionState | DrawingSelectionState;

const isDrawings = (state: SpokenSelectionState): state is DrawingSelectionState => Array.isArray(state);

function selectedDrawings(state: SpokenSelectionState | null): readonly SpokenDrawing[] {
  const first = state && isDrawings(state) ? state[0] : undefined;
  return first?.selection?.map(({ object }) => object) ?? [];
}

const describe = (type: SpeechCommand, text: string): SpeechDescription => ({ type, obj: { text } });

function drawingsDescription(
  before: SpokenSelectionState | null,
  after: SpokenSelectionState,
  action: SpeakerAction | undefined,
): SpeechDescription | null {
  const previous = new Set(selectedDrawings(before));
  const current = selectedDrawings(after);
  const names = (drawings: Iterable<SpokenDrawing>): string =>
    [...drawings].map((drawing) => drawing.getSpeechDescription?.() ?? '').join(', ');
  const added = current.filter((drawing) => !previous.has(drawing));
  if (added.length > 0) return describe(SpeechWorkerCommands.DrawingSelected, names(added));
  for (const drawing of current) previous.delete(drawing);
  const { Deleted, DrawingUnselected } = SpeechWorkerCommands;
  if (previous.size > 0) return describe(isRemoval(action) ? Deleted : DrawingUnselected, names(previous));
  const [was, is] = [before, after].map((state) => (state && isDrawings(state) ? state[0]?.spots : undefined));
  return current.length > 0 && was && was !== is ? describe(SpeechWorkerCommands.Text, say('Moved')) : null;
}

/** Signs that no text has: each stands for a drawing in the line, or for the number of a note. */
const [firstSign, lastSign] = [0xfdd0, 0xfdef];
export const signOfThing = (index: number): string => String.fromCharCode(Math.min(firstSign + index, lastSign));

/** They have their names in what is said. */
export function nameThings(text: string, things: readonly string[]): string {
  const signs = /[\ufdd0-\ufdef]/g;
  if (text.search(signs) < 0) return text;
  return text.replaceAll(signs, (sign) => ` ${things[sign.charCodeAt(0) - firstSign] ?? ''} `).trim();
}

/** A part of a text. What is marked in it stands in brackets: so one hears where it ends. */
export function markedText(text: string, marks: readonly TextMark[], from: number, to: number): string {
  const inside = marks
    .filter(({ start, end }) => start < to && end > from)
    .map(({ name, start, end }) => ({ name, start: Math.max(start, from), end: Math.min(end, to) }));
  const edges = new Set([from, to, ...inside.flatMap(({ start, end }) => [start, end])]);
  return [...edges]
    .sort((one, other) => one - other)
    .map((edge, index, all) => {
      const closing = inside.filter(({ end }) => end === edge).map(() => ')');
      const opening = inside.filter(({ start }) => start === edge).map(({ name }) => `(${name}: `);
      return [...closing, ...opening, text.slice(edge, all[index + 1] ?? edge)].join('');
    })
    .join('');
}

const marksAt = ({ marks = [], cursor }: TextSelectionState): TextMark[] =>
  marks.filter(({ start, end }) => start <= cursor && cursor < end);

/** What the cursor has left, and what it has come into. */
function markNews(before: TextSelectionState, after: TextSelectionState): string {
  const had = before.paragraphId === after.paragraphId ? marksAt(before) : [];
  const has = marksAt(after);
  // What is deleted or typed beside a mark makes it longer.
  const isIn = (mark: TextMark, marks: readonly TextMark[]): boolean =>
    marks.some(
      ({ name, note, start, end }) => name + note === mark.name + mark.note && start <= mark.end && end >= mark.start,
    );
  return [
    ...had.filter((mark) => !isIn(mark, has)).map(({ name }) => say('%1 ends', name)),
    ...has.filter((mark) => !isIn(mark, had)).map(({ name, note }) => note || name),
  ].join(', ');
}

const words = lazy(() => new Intl.Segmenter(undefined, { granularity: 'word' }));

/** The word, and where it begins. */
function wordAt(text: string, at: number): { segment: string; index: number } {
  return words().segment(text).containing(at) ?? { segment: '', index: at };
}

const partOf = ({ text }: TextSelectionState, from: number, to: number): string =>
  text.slice(Math.min(from, to), Math.max(from, to));

/** Nobody wants to hear a whole book that was selected: its beginning and its end tell what it is. */
const mostHeard = 400;
const shorten = (text: string): string =>
  text.length > mostHeard ? `${text.slice(0, mostHeard / 2)} … ${text.slice(-mostHeard / 2)}` : text;

/** What a selection over several paragraphs has won or lost on one side. */
function longSelectionDescription(before: string, after: string): SpeechDescription | null {
  const { TextSelected, TextUnselected } = SpeechWorkerCommands;
  if (before === after) return null;
  const [less, more] = before.length < after.length ? [before, after] : [after, before];
  const change = more.startsWith(less)
    ? more.slice(less.length)
    : more.endsWith(less)
      ? more.slice(0, -less.length)
      : '';
  if (!change) return describe(TextSelected, shorten(after));
  return describe(more === after ? TextSelected : TextUnselected, shorten(change.trim()));
}

/** What was added to one side of the selection, or taken from it. */
function selectionDescription(before: TextSelectionState, after: TextSelectionState): SpeechDescription | null {
  const { TextSelected, TextUnselected } = SpeechWorkerCommands;
  const part = (from: number, to: number): string => partOf(after, from, to);
  if (after.anchor === after.cursor) return describe(TextUnselected, part(before.anchor, before.cursor));
  if (before.anchor !== after.anchor) return describe(TextSelected, part(after.anchor, after.cursor));
  if (before.cursor === after.cursor) return null;
  const isLonger = Math.abs(after.cursor - after.anchor) > Math.abs(before.cursor - before.anchor);
  return describe(isLonger ? TextSelected : TextUnselected, part(before.cursor, after.cursor));
}

const [backspace, end, home, left, up, right, down, del] = [8, 35, 36, 37, 38, 39, 40, 46];

const isRemoval = (action: SpeakerAction | undefined): boolean =>
  action?.isRemoval === true || [backspace, del].includes(action?.event?.keyCode ?? 0);

/** How much of the text a key goes on by; undefined for other keys. */
function stepOf(action: SpeakerAction | undefined): 'letter' | 'word' | undefined {
  const { keyCode = 0, ctrlKey, altKey, metaKey } = action?.event ?? {};
  const isWide = Boolean(ctrlKey || altKey || metaKey);
  if (keyCode === left || keyCode === right) return isWide ? 'word' : 'letter';
  return (keyCode === end || keyCode === home) && !isWide ? 'letter' : undefined;
}

/** Whether the cursor went to another paragraph, and not to another line. */
function isByParagraph(action: SpeakerAction | undefined): boolean {
  const { keyCode = 0, ctrlKey, altKey } = action?.event ?? {};
  return (keyCode === up || keyCode === down) && Boolean(ctrlKey || altKey);
}

/** What stands where the cursor came to. */
function placeDescription(
  before: TextSelectionState,
  after: TextSelectionState,
  step: 'letter' | 'word',
): SpeechDescription {
  const { text, cursor, lineEnd, isMisspelled = false, marks = [] } = after;
  const { Text, MisspelledText } = SpeechWorkerCommands;
  const place = markNews(before, after);
  if (step === 'letter') return { type: Text, obj: { text: cursor < lineEnd ? signAt(text, cursor) : '', place } };
  const { segment, index } = wordAt(text, cursor);
  const last = index + segment.length;
  const isParted = marks.some((mark) => [mark.start, mark.end].some((edge) => edge > index && edge < last));
  if (isParted) return describe(Text, markedText(text, marks, index, last));
  return { type: isMisspelled ? MisspelledText : Text, obj: { text: segment, place } };
}

function commonLength(one: string, other: string): number {
  let length = 0;
  while (length < one.length && one[length] === other[length]) length++;
  return length;
}

/** What one text has more than another: beside the cursor, where repeated letters leave a choice. */
function extraPart(longer: string, shorter: string, cursor: number): string {
  const length = longer.length - shorter.length;
  const isThere = (start: number): boolean =>
    start >= 0 && longer.slice(0, start) + longer.slice(start + length) === shorter;
  const start = [cursor, cursor - length, commonLength(longer, shorter)].find(isThere);
  return start === undefined ? '' : longer.slice(start, start + length);
}

/** The words that are new in a text, or have changed. */
function newWords(before: string, after: string): string {
  const start = commonLength(before, after);
  const most = Math.min(before.length, after.length) - start;
  let rest = 0;
  while (rest < most && before.at(-1 - rest) === after.at(-1 - rest)) rest++;
  // A word that has changed in the middle is told as a whole.
  const first = Math.min(...[before, after].map((text) => wordAt(text, start).index));
  const lasts = [before, after].map((text) => {
    const { segment, index } = wordAt(text, text.length - rest);
    return index < text.length - rest ? text.length - index - segment.length : rest;
  });
  return after.slice(first, after.length - Math.min(...lasts));
}

/** Typed text is read by the screen reader itself, from the input; what was deleted or came back is told here. */
function changeDescription(
  before: TextSelectionState,
  after: TextSelectionState,
  action: SpeakerAction | undefined,
): SpeechDescription | null {
  const length = after.text.length - before.text.length;
  const { Text, Deleted } = SpeechWorkerCommands;
  if (!action || action.type === SpeakerActionType.keyDown)
    return length < 0 ? describe(Text, before.text.slice(after.cursor, after.cursor - length)) : null;
  if (action.type === SpeakerActionType.undoRedo) {
    const [longer, shorter] = length < 0 ? [before, after] : [after, before];
    const part = extraPart(longer.text, shorter.text, after.cursor);
    // Without the word, nobody could tell what has gone from what is there again.
    if (part) return describe(length < 0 ? Deleted : Text, part);
  }
  const news = newWords(before.text, after.text);
  return news ? describe(Text, news) : null;
}

function letterNews(had: readonly string[] = [], has: readonly string[] = []): string {
  const ended = had.filter((format) => !has.includes(format)).map((format) => say('%1 off', format));
  return [...has.filter((format) => !had.includes(format)), ...ended].join(', ');
}

/** What became of the paragraph, or of the letters at the cursor, where nothing else has changed. */
function formatDescription(before: TextSelectionState, after: TextSelectionState): SpeechDescription | null {
  const { Text } = SpeechWorkerCommands;
  if (before.paragraphId !== after.paragraphId) return null;
  const { paragraphKind: was = '' } = before;
  const { paragraphKind: is = '' } = after;
  if (was !== is) return describe(Text, is || say('%1 off', was));
  if (before.cursor !== after.cursor) return null;
  const looks = after.looks?.filter((look, index) => look !== before.looks?.[index]) ?? [];
  const news = [letterNews(before.letterFormats, after.letterFormats), ...looks].filter(Boolean).join(', ');
  return news ? describe(Text, news) : null;
}

/** What the cursor has come into; or, on the way out of a table or a note, what it has left. */
function placeNews(had: readonly string[] = [], has: readonly string[] = []): string[] {
  const left = had.length > has.length ? had.find((place) => !has.includes(place)) : undefined;
  return [...(left ? [say('%1 ends', left)] : []), ...has.filter((place) => !had.includes(place))];
}

/** Whether a command has led into a note, a table or the like, out of it, or to a drawing: the next keys are for that. */
export function isLedElsewhere(before: SpokenSelectionState | null, after: SpokenSelectionState | null): boolean {
  if (!before || !after) return false;
  const known = selectedDrawings(before);
  if (isDrawings(after)) return selectedDrawings(after).some((drawing) => !known.includes(drawing));
  if (isDrawings(before)) return false;
  if (before.kind !== 'text' || after.kind !== 'text' || before.paragraphId === after.paragraphId) return false;
  return String(before.places) !== String(after.places);
}

function textDescription(
  before: SpokenSelectionState | null,
  after: TextSelectionState,
  action: SpeakerAction | undefined,
): SpeechDescription | null {
  const known = before && !isDrawings(before) && before.kind === 'text' ? before : null;
  const description = textChangeDescription(known, after, action);
  const isSame = known?.paragraphId === after.paragraphId;
  const form = isSame && after.form === known?.form ? undefined : after.form;
  if (!description) {
    if (form) return describe(SpeechWorkerCommands.Text, form);
    return known && action ? formatDescription(known, after) : null;
  }
  const [had = [], has = []] = [known?.things, after.things];
  const obj = { text: nameThings(description.obj.text, had.length > has.length ? had : has) };
  const [drawings] = before && isDrawings(before) ? before : [];
  const places = drawings?.page ? [drawings.page] : known?.places;
  const news = isSame || after.isWhole ? [] : placeNews(places, after.places);
  const place = [...news, isSame ? '' : after.paragraphKind, form, description.obj.place].filter(Boolean).join(', ');
  return { ...description, obj: place ? { ...obj, place } : obj };
}

function textChangeDescription(
  before: TextSelectionState | null,
  after: TextSelectionState,
  action: SpeakerAction | undefined,
): SpeechDescription | null {
  const { Text } = SpeechWorkerCommands;
  const marked = (from: number, to: number): string => markedText(after.text, after.marks ?? [], from, to);
  const line = marked(after.lineStart, after.lineEnd);
  const step = stepOf(action);
  const isCursor = after.anchor === after.cursor;
  if (!before) return describe(Text, line);
  if (after.isWhole) return before.paragraphId === after.paragraphId ? null : describe(Text, line);
  const selectedIn = (state: TextSelectionState): string =>
    state.selected ?? partOf(state, state.anchor, state.cursor).trim();
  if (isRemoval(action) && selectedIn(before) && !selectedIn(after))
    return describe(SpeechWorkerCommands.Deleted, shorten(selectedIn(before)));
  if (after.selected || (before.selected && !isCursor))
    return longSelectionDescription(selectedIn(before), selectedIn(after));
  if (before.paragraphId !== after.paragraphId) {
    if (!isCursor) return describe(SpeechWorkerCommands.TextSelected, partOf(after, after.anchor, after.cursor));
    return step
      ? placeDescription(before, after, step)
      : describe(Text, isByParagraph(action) ? marked(0, after.text.length) : line);
  }
  // Paragraphs were joined or parted.
  if (action && isCursor && before.siblings !== after.siblings) return describe(Text, line);
  if (before.text !== after.text) return changeDescription(before, after, action);
  // What is deleted while changes are tracked stays in the text.
  if (isRemoval(action) && isCursor && before.cursor !== after.cursor)
    return describe(Text, partOf(before, before.cursor, after.cursor));
  if (!isCursor || before.anchor !== before.cursor) return selectionDescription(before, after);
  if (before.cursor === after.cursor) return null;
  if (step) return placeDescription(before, after, step);
  if (before.lineStart !== after.lineStart) return describe(Text, line);
  const start = Math.min(before.cursor, after.cursor);
  const isOneCharacter = signAt(after.text, start).length === Math.abs(before.cursor - after.cursor);
  return placeDescription(before, after, isOneCharacter ? 'letter' : 'word');
}

/** What to announce when the selection passed from one state to another; null when there is nothing to say. */
export function getSpeechDescription(
  before: SpokenSelectionState | null,
  after: SpokenSelectionState | null,
  action?: SpeakerAction,
): SpeechDescription | null {
  if (!after) return null;
  // Who leaves a drawing for a text or a cell hears what is there.
  if (isDrawings(after) || (after.kind === 'text' && after.isWhole)) {
    const description = drawingsDescription(before, after, action);
    if (isDrawings(after)) return description;
    // Who goes to another slide hears of that, and not of what was selected on the last one.
    const isOnSamePage = before && isDrawings(before) && before[0]?.page === after.paragraphId;
    if (description && isOnSamePage) return description;
  }
  if (after.kind === 'text') return textDescription(before, after, action);
  const { sheet, range, text, formula = '', hints } = after;
  const obj = { sheet, range, text, formula, ...(hints && { hints }) };
  if (action?.type === SpeakerActionType.sheetChange) return { type: SpeechWorkerCommands.SheetSelected, obj };
  const previous = before && !isDrawings(before) && before.kind === 'cells' ? before : null;
  const { CellSelected, CellRangeSelected } = SpeechWorkerCommands;
  if (previous?.range === range && previous.sheet === sheet) {
    // Enter and Tab go from cell to cell of a selected range.
    if (after.active && previous.active !== after.active)
      return { type: CellSelected, obj: { ...obj, range: after.active } };
    // Of several cells, others than the active one may have been cleared.
    const isCleared = !text && [backspace, del].includes(action?.event?.keyCode ?? 0);
    if (isCleared) return describe(SpeechWorkerCommands.Text, '');
    if (previous.text === text && previous.formula === after.formula) {
      const news = letterNews(previous.letterFormats, after.letterFormats);
      return news ? describe(SpeechWorkerCommands.Text, news) : null;
    }
  }
  return { type: range.includes(':') ? CellRangeSelected : CellSelected, obj };
}

/** Signs that a screen reader would pass over in silence. */
const signNames: Readonly<Record<string, string>> = { '': 'blank', ' ': 'space', '\t': 'tab', '\n': 'new line' };

/** A text of the interface, in its language, with what it tells of. */
export const say = (text: string, ...parts: readonly string[]): string =>
  translateManager.getValue(text).replaceAll(/%(\d)/g, (_sign, place: string) => parts[Number(place) - 1] ?? '');

/** Whole columns and rows have one name, and not two. */
function rangeText(range: string): string {
  const [first = '', last = first] = range.split(':');
  if (first !== last) return say('%1 through %2', first, last);
  return say(/\d/.test(first) ? 'Row %1' : 'Column %1', first);
}

/** The words of an announcement. */
export function speechText(type: SpeechCommand, object: SpeechObject): string {
  const said = contentText(type, object);
  return object.place ? `${object.place}, ${said}` : said;
}

function contentText(type: SpeechCommand, object: SpeechObject): string {
  const { text, range = '', sheet = '', formula = '', hints = '' } = object;
  const isBlank = text.length > 1 && !text.trim();
  const content = Object.hasOwn(signNames, text) || isBlank ? say(signNames[text] ?? 'blank') : text;
  const parts = (...all: string[]): string => all.filter(Boolean).join(' ');
  switch (type) {
    case SpeechWorkerCommands.Text:
      return content;
    case SpeechWorkerCommands.MisspelledText:
      return say('%1 misspelled', content);
    case SpeechWorkerCommands.Deleted:
      return say('%1 deleted', content);
    case SpeechWorkerCommands.TextSelected:
    case SpeechWorkerCommands.DrawingSelected:
      return say('%1 selected', content);
    case SpeechWorkerCommands.TextUnselected:
    case SpeechWorkerCommands.DrawingUnselected:
      return say('%1 unselected', content);
    case SpeechWorkerCommands.CellSelected:
      return parts(text, range, formula, hints);
    case SpeechWorkerCommands.CellRangeSelected:
      return say('%1 selected', parts(rangeText(range), text));
    case SpeechWorkerCommands.SheetSelected:
      return parts(sheet, range.includes(':') ? rangeText(range) : range, text, formula);
  }
}
