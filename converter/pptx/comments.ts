/*
 * Carries the comments of a slide and the list of their authors between XML and binary. An author
 * maps straight onto one record, while a comment is flattened first: encoding gathers position,
 * text, thread and kept data into the attributes of a passing element that the record then writes,
 * and decoding fills such an element and builds the comment from it. What the record has no place
 * for is read apart and put back last.
 */
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { group, List } from '../binary/List.ts';
import { array, Record } from '../binary/Record.ts';
import { readKept, returnRest } from '../binary/rest.ts';
import type { Body } from '../binary/state.ts';
import { long, text } from '../xml/scalars.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';

// Comments on slides. In the binary, a comment is its attributes alone, with its time zone in a record of its own.

/** What a program keeps with a comment that the standard has no place for. */
const ownData = '{6B1F2A57-0C1D-4E38-9C5E-2B7A54D0A1C9}';
/**
 * Decoding writes this uri; encoding does not look at it and finds the threading by the name of
 * the element inside the extension.
 */
const threading = '{C676402C-5697-4E1C-873F-D02D1690AC5C}';

const flatComment = new Record(
  [
    [0, 'authorId', long],
    [1, 'dt', text],
    [2, 'idx', long],
    [3, 'x', long],
    [4, 'y', long],
    [5, 'text', text],
    [6, 'parentAuthorId', long],
    [7, 'parentIdx', long],
    [8, 'additionalData', text],
  ],
  [group('timeZone', 0, new Record([[9, 'bias', long]]))],
);

const threadingInfo = 'p15:threadingInfo';
const known: readonly string[] = [threadingInfo, 'pv:data'];

/** What the extensions say that the record has a place for. All others stay with the element. */
function knownExtensions(list: XmlElement | undefined): XmlElement[] {
  const own = list?.children.filter(({ children }) => children.some(({ name }) => known.includes(name))) ?? [];
  // Without a list, own is empty and the assertions are not reached. An extension is marked whole,
  // and its list with it.
  for (const extension of own) list!.isTaken = list!.isValue = extension.isTaken = true;
  return own.flatMap(({ children }) => children);
}

const comment: Body = {
  framing: items,
  encode(out, from) {
    const position = from.child('p:pos');
    const extensions = knownExtensions(from.peek('p:extLst'));
    const thread = extensions.find(({ name }) => name === threadingInfo);
    const parent = thread?.child('p15:parentCm');
    const bias = thread?.get('timeZoneBias');
    // For comment 2 of author 1 at 226, 10 that answers comment 1 of author 0 with a bias of -60,
    // this holds authorId 1, idx 2, x 226, y 10, parentAuthorId 0 and parentIdx 1, and the bias in
    // a timeZone child.
    const flat = xml(
      'flat',
      {
        authorId: from.get('authorId') ?? 0,
        dt: from.get('dt') ?? '',
        idx: from.get('idx') ?? 0,
        x: position?.get('x') ?? 0,
        y: position?.get('y') ?? 0,
        text: from.child('p:text')?.text ?? '',
        parentAuthorId: parent?.get('authorId'),
        parentIdx: parent?.get('idx'),
        additionalData: extensions.find(({ name }) => name === 'pv:data')?.text,
      },
      bias === undefined ? undefined : xml('timeZone', { bias }),
    );
    flatComment.encode(out, flat);
  },
  decode(input, length, into) {
    const { stream } = input;
    // Taken before any reading, because stream.cur moves on with the attributes and the items get
    // only what remains.
    const end = stream.cur + length;
    const flat = new XmlElement('flat');
    let rest: XmlElement | undefined;
    flatComment.decodeAttributes(input, end, flat);
    items.read(
      stream,
      end - stream.cur,
      (item, size) => flatComment.children.decodeItem(input, item, size, flat),
      (_item, size) => {
        rest = readKept(input, size, into);
      },
    );
    for (const name of ['authorId', 'dt', 'idx']) {
      const value = flat.get(name);
      // Values are text, so an authorId of "0" passes. A missing or empty one is left out, such as
      // the '' that encoding writes for a missing dt.
      if (value) into.set(name, value);
    }
    into.children.push(
      xml('p:pos', { x: flat.get('x') ?? 0, y: flat.get('y') ?? 0 }),
      xml('p:text', {}, flat.get('text') ?? ''),
    );
    const bias = flat.child('timeZone')?.get('bias');
    const parent = flat.get('parentAuthorId');
    const own = flat.get('additionalData');
    const extensions = new XmlElement('p:extLst');
    // Either one calls for the extension: a reply without a bias gets timeZoneBias 0, and a bias
    // without a parent gets no p15:parentCm.
    if (bias !== undefined || parent !== undefined) {
      const reply = parent && xml('p15:parentCm', { authorId: parent, idx: flat.get('parentIdx') ?? 0 });
      const info = xml(threadingInfo, { timeZoneBias: bias ?? 0 }, reply || undefined);
      extensions.add(xml('p:ext', { uri: threading }, info));
    }
    if (own) extensions.add(xml('p:ext', { uri: ownData }, xml('pv:data', {}, own)));
    if (extensions.children.length) into.add(extensions);
    if (rest) returnRest(input, into, rest, () => undefined);
  },
};

export const comments = new Record(null, [array(0, new List(items, [group('p:cm', 0, comment)], true))]);

const author = new Record([
  [0, 'id', long],
  [1, 'name', text],
  [2, 'initials', text],
  [3, 'lastIdx', long],
  [4, 'clrIdx', long],
]);
export const commentAuthors = new Record(null, [array(0, new List(items, [group('p:cmAuthor', 0, author)], true))]);
