import { columnName } from '#pravik/common/base/columnNames.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { SourceLinks } from '../binary/state.ts';
import { nobody } from '../properties/nobody.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { parseCell } from './cells/references.ts';
import { readEscapes, writeEscapes } from './strings.ts';

// A comment stands in a file as a note, which all programs show, and, where people answer each other, as a thread in a part of
// its own. The binary has one record for both.

/** People by their ids, which may differ in the case of their letters. */
export type Persons = ReadonlyMap<string, XmlElement>;

export const personKey = (id: string): string => id.toUpperCase();

function lettersOf(text: XmlElement | undefined): string {
  const parts = text?.children.map((part) => (part.name === 'r' ? part.child('t') : part)) ?? [];
  return readEscapes(parts.map((part) => (part?.name === 't' ? part.text : '')).join(''));
}

const threadAttributes = ['dT', 'personId', 'id', 'done'] as const;

function readThread(comment: XmlElement): XmlElement {
  const thread = new XmlElement('thread');
  for (const name of threadAttributes) {
    const value = comment.get(name);
    if (value !== undefined) thread.set(name, value);
  }
  thread.set('text', readEscapes(comment.child('tc:text')?.text ?? ''));
  for (const { attributes } of comment.child('tc:mentions')?.children ?? []) {
    thread.add(new XmlElement('mention')).attributes.push(...attributes);
  }
  return thread;
}

/** The comments of a sheet, each with its cell, its note and its thread. */
export function collectComments(part: SourceLinks, persons: Persons): XmlElement | undefined {
  const read = (relation: string): XmlElement[] =>
    part.idsOf(relation).flatMap((id) => part.open(id)?.readRoot() ?? []);
  const threads = new Map<string, XmlElement>();
  const byId = new Map<string, XmlElement>();
  for (const comment of read(Types.threadedComments.relationType).flatMap(({ children }) => children)) {
    const thread = readThread(comment);
    const parent = byId.get(comment.get('parentId') ?? '');
    byId.set(comment.get('id') ?? '', thread);
    if (parent)
      parent.add(Object.assign(new XmlElement('reply'), { attributes: thread.attributes, children: thread.children }));
    else threads.set(comment.get('ref') ?? '', thread);
  }
  const list = new XmlElement('comments');
  const add = (ref: string, data: XmlElement, thread: XmlElement | undefined): void => {
    const { column, row } = parseCell(ref);
    if (column >= 0 && row >= 0) list.add(xml('comment', { row, col: column }, xml('datas', {}, data), thread));
  };
  for (const notes of read(Types.worksheetComments.relationType)) {
    const authors = notes.child('authors')?.children ?? [];
    for (const note of notes.child('commentList')?.children ?? []) {
      const ref = note.get('ref') ?? '';
      const thread = threads.get(ref);
      threads.delete(ref);
      const author = authors[Number(note.get('authorId') ?? 0)]?.text;
      const text = note.child('text');
      const data = dataOf(lettersOf(text), author, thread, persons);
      const guid = note.get('guid');
      if (guid) data.set('guid', guid);
      // No field has the formatting: it goes back for as long as the note says what it said.
      if (text && !thread && text.find('r', 'rPr')) data.add(text).isTaken = false;
      add(ref, data, thread);
    }
  }
  for (const [ref, thread] of threads) add(ref, dataOf('', undefined, thread, persons), thread);
  return list.children.length > 0 ? list : undefined;
}

/** What a reader shows that knows no threads: the note, or the first word of the thread where there is one. */
function dataOf(
  note: string,
  author: string | undefined,
  thread: XmlElement | undefined,
  persons: Persons,
): XmlElement {
  const person = thread && persons.get(personKey(thread.get('personId') ?? ''));
  return new XmlElement('data', {
    text: thread ? thread.get('text') : note,
    userName: thread ? person?.get('displayName') : author && readEscapes(author),
  });
}

export interface CommentParts {
  notes: XmlElement;
  threads: XmlElement | undefined;
  /** The cells that have comments. */
  cells: readonly { row: number; column: number; text: string }[];
}

const threadNotice = '[Threaded comment]\n\nComment:\n    ';
const answerNotice = '\nReply:\n    ';

/** Gives out the ids of comments. No two of a file have the same, however often a sheet was copied. */
export class CommentIds {
  private readonly used = new Set<string>();

  take(wanted: string | undefined): string {
    let id = wanted;
    for (let number = this.used.size; !id || this.used.has(personKey(id)); number++) id = newId(number);
    this.used.add(personKey(id));
    return id;
  }
}

/** The way back: a note for every comment, and the threads. */
export function spreadComments(list: XmlElement, ids: CommentIds, isNameless = false): CommentParts {
  const authors = new Map<string, number>();
  const seen = new Set<string>();
  const notes = new XmlElement('commentList');
  const threads = new XmlElement('tc:ThreadedComments');
  const cells: { row: number; column: number; text: string }[] = [];
  for (const comment of list.children) {
    const row = Number(comment.get('row'));
    const column = Number(comment.get('col'));
    const ref = `${columnName(column)}${row + 1}`;
    if (!(row >= 0 && column >= 0) || seen.has(ref)) continue;
    seen.add(ref);
    const data = comment.find('datas', 'data');
    const thread = comment.child('thread');
    const isThread = thread?.get('id') !== undefined && thread.get('personId') !== undefined;
    const id = isThread ? ids.take(thread.get('id')) : '';
    const answers = thread?.all('reply').map((reply) => answerNotice + (reply.get('text') ?? '')) ?? [];
    const text = isThread
      ? threadNotice + (thread.get('text') ?? '') + answers.join('')
      : (data?.get('text') ?? thread?.get('text') ?? '');
    const author = isThread ? `tc=${id}` : isNameless ? nobody : (data?.get('userName') ?? '');
    if (!authors.has(author)) authors.set(author, authors.size);
    const formatted = data?.child('text');
    const isSame = !isThread && formatted && lettersOf(formatted) === text;
    const letters = isSame ? formatted : xml('text', {}, xml('t', { 'xml:space': 'preserve' }, writeEscapes(text)));
    const own = data?.get('guid');
    const guid = own && (isThread ? id : ids.take(own));
    notes.add(xml('comment', { ref, authorId: authors.get(author), guid }, letters));
    if (isThread) addThread(threads, thread, ref, id, ids);
    cells.push({ row, column, text });
  }
  const names = xml(
    'authors',
    {},
    [...authors.keys()].map((author) => xml('author', {}, writeEscapes(author))),
  );
  return {
    notes: xml('comments', {}, names, notes),
    threads: threads.children.length > 0 ? threads : undefined,
    cells,
  };
}

function addThread(
  list: XmlElement,
  thread: XmlElement,
  ref: string,
  id: string,
  ids: CommentIds,
  parentId?: string,
): void {
  const about = { ref, dT: thread.get('dT'), personId: thread.get('personId'), id, parentId, done: thread.get('done') };
  const comment = list.add(
    xml('tc:threadedComment', about, xml('tc:text', {}, writeEscapes(thread.get('text') ?? ''))),
  );
  const mentions = thread.all('mention');
  if (mentions.length > 0) {
    const entries = mentions.map(({ attributes }) => Object.assign(new XmlElement('tc:mention'), { attributes }));
    comment.add(xml('tc:mentions', {}, entries));
  }
  // Answers stand behind the first word, all of them under its id.
  for (const reply of thread.all('reply')) addThread(list, reply, ref, ids.take(reply.get('id')), ids, parentId ?? id);
}

const newId = (number: number): string =>
  `{${number.toString(16).toUpperCase().padStart(8, '0')}-0001-4000-8000-000000000000}`;
