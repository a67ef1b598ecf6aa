/*
 * Reads, changes and writes the comments on cells, and the people who write them. Both are kept as
 * bytes: the comments as one record among those of the sheet, the people as a table of the
 * workbook. Reading decodes the bytes once and remembers the result by the identity of the array
 * it came from. Changes therefore never alter a decoded list, but build a new one and write a new
 * record. Threads name people by id, and ids are compared in capitals.
 */
import { c_oSer_Person as Person, SpreadsheetTable } from '../../common/base/codes/binary/spreadsheetBinary.ts';
import {
  c_oSer_Comments as C,
  c_oSer_CommentData as Data,
  c_oSerWorksheetsTypes as SheetItem,
  c_oSer_ThreadedComment as T,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { newGuid } from '../../common/base/ids/newGuid.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { DocSaveParams } from '../../word/binary/DocSaveParams.ts';
import { flag, ItemList, inner, long, text } from '../../word/binary/ItemList.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { eachOf } from '../binary/each.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** Something that somebody said, and the answers to it. */
export class CommentThread {
  /**
   * The time as text. What say writes has hundredths and no zone: 09:30:00.123Z becomes
   * 09:30:00.12. Null where nobody knows it.
   */
  dT: string | null = null;
  personId: string | null = null;
  id: string | null = null;
  done: boolean | null = null;
  text: string | null = null;
  /**
   * Answers are of the same class as the thread, and joining threads leaves them one level deep.
   */
  replies: CommentThread[] = [];
  mentions: CommentMention[] = [];
}
/** Somebody who is spoken to in a comment. */
class CommentMention {
  personId: string | null = null;
}
/** The same for programs that know no answers. */
class CommentNote {
  text: string | null = null;
  userName: string | null = null;
}
class CommentNotes {
  data: CommentNote | null = null;
}
/** A comment on a cell. */
export class CellComment {
  row = 0;
  col = 0;
  notes: CommentNotes | null = null;
  thread: CommentThread | null = null;
}

const threadItems: ItemList<CommentThread> = new ItemList<CommentThread>(items, [
  text(T.dT, 'dT'),
  text(T.personId, 'personId'),
  text(T.id, 'id'),
  flag(T.done, 'done'),
  text(T.text, 'text'),
  eachOf<CommentThread, CommentMention>(
    T.mention,
    ({ mentions }) => mentions,
    new ItemList<CommentMention>(items, [text(T.mentionpersonId, 'personId')]),
    () => new CommentMention(),
  ),
  {
    items: [T.reply],
    // The call has to wait until something is read or written: while this list is being made,
    // neither threadItems nor replies has a value, and calling at once would throw.
    read: (input, into, item, length) => replies().read(input, into, item, length),
    write: (out, framing, from) => replies().write(out, framing, from),
  },
]);
/**
 * Closes the circle: an answer is read and written with the same items as the thread it belongs
 * to.
 */
const replies = () =>
  eachOf<CommentThread, CommentThread>(
    T.reply,
    ({ replies: list }) => list,
    threadItems,
    () => new CommentThread(),
  );
const noteItems = new ItemList<CommentNotes>(items, [
  inner(
    C.CommentData,
    'data',
    new ItemList<CommentNote>(items, [text(Data.Text, 'text'), text(Data.UserName, 'userName')]),
    () => new CommentNote(),
  ),
]);
/**
 * The outer fields are framed as properties, what stands inside notes and threads as items.
 * Reading and writing share this one list, so they can't differ in that.
 */
const commentItems = new ItemList<CellComment>(properties, [
  long(C.Row, 'row'),
  long(C.Col, 'col'),
  inner(C.CommentDatas, 'notes', noteItems, () => new CommentNotes()),
  inner(C.ThreadedComment, 'thread', threadItems, () => new CommentThread()),
]);

/** Sheets keep the record as files have it: it follows cells by itself. */
const known = new WeakMap<KeptItems, readonly CellComment[]>();

export const commentsOf = (ws: Worksheet): readonly CellComment[] => commentsIn(keptOf(ws));
/**
 * The decoded list is remembered for this very array, so records must be replaced together with
 * their array and not changed within it. All callers get the same list and must leave it as it is.
 */
export function commentsIn(kept: KeptItems): readonly CellComment[] {
  const list = known.get(kept);
  if (list) return list;
  const record = kept.find(({ item }) => item === SheetItem.Comments);
  // A sheet without the record gives an empty list, which is remembered as well.
  const read = record ? readComments(record.bytes) : [];
  known.set(kept, read);
  return read;
}

export const commentAt = (ws: Worksheet, row: number, col: number): CellComment | null =>
  commentsOf(ws).find((comment) => comment.row === row && comment.col === col) ?? null;

/**
 * Two comments on one cell both come out here; joinComments relies on that to find them. Other
 * items are passed over.
 */
function readComments(bytes: Uint8Array): CellComment[] {
  const read: CellComment[] = [];
  const stream = new FT_Stream2(bytes);
  const input = { stream, result: new DocReadResult() };
  items.read(stream, bytes.length, (item, length) => {
    if (item === SheetItem.Comment) read.push(commentItems.read(input, length, new CellComment()));
  });
  return read;
}
function writeComments(list: Iterable<CellComment>): Uint8Array {
  const memory = new CMemory(true);
  memory.Init(256);
  for (const comment of list) {
    const place = items.open(memory, SheetItem.Comment);
    commentItems.write({ memory, params: new DocSaveParams() }, comment);
    closeItem(memory, place);
  }
  // The copy gives the record bytes of its own, apart from the buffer of the memory.
  return memory.GetDataUint8().slice();
}

/** Two people have said something of one cell at the same time: it has one comment, with all that they said. */
export function joinComments(bytes: Uint8Array): Uint8Array {
  const list = readComments(bytes);
  const byCell = new Map<string, CellComment>();
  for (const comment of list) {
    const cell = `${comment.row} ${comment.col}`;
    const other = byCell.get(cell)?.thread;
    const { thread } = comment;
    // Where both have a thread, the notes are those of the later comment and the thread is made of
    // both. The map keeps each cell at the place where it first came.
    byCell.set(
      cell,
      other && thread ? Object.assign(new CellComment(), comment, { thread: join(other, thread) }) : comment,
    );
  }
  // As many cells as comments means that no cell came twice, and the very same bytes go back
  // without being written anew.
  return byCell.size === list.length ? bytes : writeComments(byCell.values());
}
/**
 * Makes one thread of two: one of them stays the root, and everything else that was said becomes
 * an answer to it, in order of time. Both given threads stay unchanged.
 */
function join(first: CommentThread, second: CommentThread): CommentThread {
  const isAnswerIn = ({ id }: CommentThread, other: CommentThread): boolean =>
    other.replies.some((answer) => answer.id === id);
  // One may have been joined to the other before.
  const isFirst =
    first.id !== second.id &&
    !isAnswerIn(first, second) &&
    (isAnswerIn(second, first) || (first.dT ?? '') <= (second.dT ?? ''));
  // With the same id on both sides, or the first already an answer in the second, the second is
  // the root. If the second is an answer in the first, the first is. Otherwise the earlier time
  // decides, and the first wins a tie: 09:00 stays above 10:00. A missing time counts as the
  // earliest.
  const root = isFirst ? first : second;
  // What was changed since is in the second one.
  const said = new Map([first, ...first.replies, second, ...second.replies].map((one) => [one.id ?? one, one]));
  // The map is keyed by id, so what both sides have is there once, in the later version. What has
  // no id is its own key and isn't dropped. The root has to go, or it would answer itself.
  said.delete(root.id ?? root);
  // The answers of both threads are in the map already; left in place here, they would appear a
  // second time below their old root.
  const replies = Array.from(said.values(), (one) => Object.assign(copyOf(one), { replies: [] }));
  replies.sort((one, other) => ((one.dT ?? '') < (other.dT ?? '') ? -1 : 1));
  return Object.assign(copyOf(root), { replies });
}

/** Gives a sheet other comments. */
function setComments(ws: Worksheet, list: readonly CellComment[]): void {
  // The other records of the sheet must go along, since the whole array is replaced.
  const others = keptOf(ws).filter(({ item }) => item !== SheetItem.Comments);
  const record = { item: SheetItem.Comments, bytes: writeComments(list) };
  changeBelongings(ws, () => {
    // With the last comment the record goes, too, instead of staying empty. The new array also
    // makes commentsIn decode afresh.
    ws.kept = list.length ? [...others, record] : others;
  });
}

// The people who write them

interface Author {
  readonly name: string;
  /** Their account; the name once more where nobody knows it. */
  readonly userId: string;
}
/**
 * Remembered by the array of bytes: addPeople puts a new array in its place, so an old entry can't
 * be taken for the new people.
 */
const people = new WeakMap<Uint8Array, ReadonlyMap<string, Author>>();

/** The people by their ids, in capitals. */
function peopleOf(workbook: Workbook): ReadonlyMap<string, Author> {
  const bytes = workbook.keptTables.get(SpreadsheetTable.Persons);
  if (!bytes) return new Map();
  const known = people.get(bytes);
  if (known) return known;
  const found = new Map<string, Author>();
  const stream = new FT_Stream2(bytes);
  items.read(stream, bytes.length, (item, length) => {
    if (item !== Person.person) return;
    let [id, userId, name] = ['', '', ''];
    items.read(stream, length, (part, size) => {
      // The parts may come in any order, so they are gathered first. The id is put in capitals
      // here, and whoever looks somebody up must do the same.
      if (part === Person.id) id = stream.GetString2LE(size).toUpperCase();
      else if (part === Person.userId) userId = stream.GetString2LE(size);
      else if (part === Person.displayName) name = stream.GetString2LE(size);
    });
    // Without an account the name takes its place, as in personOf. Of two entries with one id the
    // later counts.
    found.set(id, { name, userId: userId || name });
  });
  people.set(bytes, found);
  return found;
}

/** The id of somebody, who joins the people of the workbook. Two people may have one name. */
export function personOf(workbook: Workbook, name: string, account = ''): string {
  const userId = account || name;
  // Name and account must both fit. An id found here is in capitals, while a new one is returned
  // as newGuid made it, so ids can't be compared as they stand.
  const known = [...peopleOf(workbook)].find(([, other]) => other.name === name && other.userId === userId);
  if (known) return known[0];
  const id = newGuid();
  const memory = new CMemory(true);
  memory.Init(256);
  const place = items.open(memory, Person.person);
  items.text(memory, Person.id, id);
  items.text(memory, Person.userId, userId);
  items.text(memory, Person.providerId, 'None');
  items.text(memory, Person.displayName, name);
  closeItem(memory, place);
  addPeople(workbook, memory.GetDataUint8());
  return id;
}

/** Puts people behind those whom the workbook knows. */
export function addPeople({ keptTables }: Workbook, people: Uint8Array): void {
  // The table is a plain run of items, so new ones can simply be put behind the old. Nothing is
  // compared here: callers have to leave out those who are known already.
  if (people.length === 0) return;
  const known = keptTables.get(SpreadsheetTable.Persons) ?? new Uint8Array();
  const all = new Uint8Array(known.length + people.length);
  all.set(known);
  all.set(people, known.length);
  // A new array is set rather than the old one extended, which the remembered people depend on.
  keptTables.set(SpreadsheetTable.Persons, all);
}

/** The people for a file: the ones who still say something, or are spoken to. */
export function peopleToSave({ aWorksheets }: Workbook, bytes: Uint8Array): Uint8Array {
  // A thread and its direct answers are looked through, with everybody whom they mention.
  const threads = aWorksheets.flatMap(commentsOf).flatMap(({ thread }) => (thread ? [thread, ...thread.replies] : []));
  const named = threads.flatMap((one) => [one, ...one.mentions]);
  // In capitals, because peopleAmong asks with such ids.
  const speaking = new Set(named.map(({ personId }) => personId?.toUpperCase()));
  return peopleAmong(bytes, (id) => speaking.has(id));
}

/** Comments that come from another workbook bring along who has written them. */
export function takePeople(from: Workbook, workbook: Workbook): void {
  const bytes = from.keptTables.get(SpreadsheetTable.Persons);
  if (!bytes || from === workbook) return;
  // Two sieves follow: of the other workbook's people only those who are named in its comments,
  // and of these only the ones whose id isn't here yet.
  const known = peopleOf(workbook);
  addPeople(
    workbook,
    peopleAmong(peopleToSave(from, bytes), (id) => !known.has(id)),
  );
}

/**
 * Copies the entries of chosen people byte for byte, so parts that nothing here reads are kept,
 * too.
 */
function peopleAmong(bytes: Uint8Array, isMeant: (id: string) => boolean): Uint8Array {
  const memory = new CMemory(true);
  memory.Init(256);
  const stream = new FT_Stream2(bytes);
  items.read(stream, bytes.length, (item, length) => {
    // The start has to be noted before the parts are read, because that moves the stream on. Only
    // after them is the id known.
    const start = stream.cur;
    let id = '';
    items.read(stream, length, (part, size) => {
      if (part === Person.id) id = stream.GetString2LE(size).toUpperCase();
    });
    if (!isMeant(id)) return;
    const place = items.open(memory, item);
    memory.WriteBuffer(bytes.subarray(start, start + length));
    closeItem(memory, place);
  });
  return memory.GetDataUint8().slice();
}

// What people see and do

export interface Said {
  readonly author: string;
  readonly userId: string;
  readonly text: string;
  /** Null where nobody knows. */
  readonly time: Date | null;
}
export interface ShownComment {
  readonly isSolved: boolean;
  /** The first one, and the answers. */
  readonly said: readonly Said[];
}

/** Null where nobody knows. Files leave out that it is universal time. */
export const timeOf = ({ dT }: CommentThread): Date | null =>
  dT ? new Date(/(?:Z|[+-]\d\d:\d\d)$/.test(dT) ? dT : `${dT}Z`) : null;

export function shownComment(ws: Worksheet, { notes, thread }: CellComment): ShownComment {
  const persons = peopleOf(ws.workbook);
  const note = notes?.data;
  // A note alone is shown as one thing said: its user name serves as the account, too, and there
  // is no time. Where there is a thread, the note isn't looked at.
  if (!thread) {
    const author = note?.userName ?? '';
    return { isSolved: false, said: [{ author, userId: author, text: note?.text ?? '', time: null }] };
  }
  const said = [thread, ...thread.replies].map((one) => {
    // Somebody who isn't among the people is shown with an empty name.
    const { name = '', userId = '' } = persons.get((one.personId ?? '').toUpperCase()) ?? {};
    return { author: name, userId, text: one.text ?? '', time: timeOf(one) };
  });
  return { isSolved: thread.done === true, said };
}

/** Something that somebody says, by default now. */
export const say = (workbook: Workbook, author: string, words: string, userId = '', time = new Date()): CommentThread =>
  Object.assign(new CommentThread(), {
    dT: time.toISOString().replace(/\dZ$/, ''),
    personId: personOf(workbook, author, userId),
    id: newGuid(),
    text: words,
  });

/** Adds to what is said of a cell: a comment, or an answer to the one that is there. */
export function addComment(ws: Worksheet, row: number, col: number, author: string, words: string, userId = ''): void {
  const { workbook } = ws;
  const before = commentAt(ws, row, col);
  if (!before) {
    const comment = Object.assign(new CellComment(), { row, col, thread: say(workbook, author, words, userId) });
    setComments(ws, [...commentsOf(ws), comment]);
    return;
  }
  // Going through changeComment lets a mere note be answered as well: it becomes a thread first.
  changeComment(ws, row, col, (thread) => void thread.replies.push(say(workbook, author, words, userId)));
}

/** Changes a comment. A note becomes something that people can answer. */
export function changeComment(ws: Worksheet, row: number, col: number, change: (thread: CommentThread) => void): void {
  // Comments on other cells are passed on as they are. For a note, say makes the thread and also
  // puts its author among the people if he isn't there.
  const list = commentsOf(ws).map((comment) => {
    if (comment.row !== row || comment.col !== col) return comment;
    const note = comment.notes?.data;
    // Nobody knows when a note was written.
    const known =
      comment.thread ?? Object.assign(say(ws.workbook, note?.userName ?? '', note?.text ?? ''), { dT: null });
    // The change gets a copy, since the thread itself belongs to the remembered list that others
    // read.
    const thread = copyOf(known);
    change(thread);
    return Object.assign(new CellComment(), comment, { thread });
  });
  setComments(ws, list);
}

/**
 * Answers are copied all the way down, but the list of mentions is shared with the original.
 */
const copyOf = (thread: CommentThread): CommentThread =>
  Object.assign(new CommentThread(), thread, { replies: thread.replies.map(copyOf) });

export function removeComments(ws: Worksheet, cells: Range): void {
  const left = commentsOf(ws).filter(({ row, col }) => !cells.contains(col, row));
  // Where no comment lies in the cells, nothing is written and the sheet keeps its record.
  if (left.length < commentsOf(ws).length) setComments(ws, left);
}
/**
 * The range covers one cell; it takes the column before the row.
 */
export const removeComment = (ws: Worksheet, row: number, col: number): void =>
  removeComments(ws, new Range(col, row, col, row));
