import { waitAlive } from '#pravik/common/base/signOfLife.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { type MediaStore, PartLinks, SourcePackage } from '../package/SourcePackage.ts';
import { XmlElement, xml } from '../xml/XmlElement.ts';
import { readComments } from './comments.ts';

type Log = (line: string) => void;

/** A text of another file, with what leads from it to the parts of that. */
export interface InsertedText {
  readonly links: PartLinks;
  readonly blocks: readonly XmlElement[];
  /** How far the numbers of its lists are from those of the file. */
  readonly lists: number;
  /** The pages of its last section, where it has several. */
  readonly lastSection?: XmlElement | undefined;
}

/** What a file brings along that a document has taken in whole. */
interface InsertedFile extends InsertedText {
  /** The texts of its notes, by the names under which those of the document take them in. */
  readonly notes: ReadonlyMap<string, InsertedText>;
}

/** The parts of a document to which the files in its text add theirs. */
export type SharedParts = Record<'lists' | 'styles' | 'footnotes' | 'endnotes' | 'comments', XmlElement>;

const section = /^w:sectPr$/;
const noteReference = /^w:(footnote|endnote)Reference$/;
const commentMark = /^w:comment(Reference|RangeStart|RangeEnd)?$/;

const isRelations = (name: string): boolean => name.endsWith('.rels');

/** Whether a document takes in other files. */
export function takesInFiles(bytes: Uint8Array): boolean {
  const archive = ZipArchive.open(bytes);
  const lists = archive?.files.filter(isRelations) ?? [];
  try {
    return lists.some((name) => new TextDecoder().decode(archive!.getFile(name)!).includes('/aFChunk'));
  } catch {
    // What is damaged is told of when the document is read.
    return false;
  }
}

let otherKinds: typeof import('./otherKinds.ts') | undefined;

/** Few documents take in files of other kinds: what reads these comes with the first. */
export async function loadOtherKinds(): Promise<void> {
  otherKinds ??= await waitAlive(import('./otherKinds.ts'));
}

/** How far numbers that the document has are from those of the file: nothing for what can't come along. */
interface Shifts {
  readonly lists: number;
  /** The text keeps its sections. */
  readonly hasSections?: boolean;
  readonly notes?: number;
  readonly comments?: number;
}

/** A copy whose lists, notes and comments have numbers of their own. */
function adopt(element: XmlElement, shifts: Shifts): XmlElement {
  const copy = new XmlElement(element.name);
  copy.text = element.text;
  copy.attributes.push(...element.attributes);
  const isList = /^w:(abstractNum|num|numId|abstractNumId)$/.test(element.name);
  for (const name of isList ? ['w:val', 'w:numId', 'w:abstractNumId'] : []) {
    const number = Number(element.get(name));
    // No list is none in every file.
    if (number > 0 || (element.get(name) !== undefined && element.name.startsWith('w:abstract')))
      copy.set(name, number + shifts.lists);
  }
  if (noteReference.test(element.name)) copy.set('w:id', idOf(element) + (shifts.notes ?? 0));
  if (commentMark.test(element.name)) copy.set('w:id', idOf(element) + (shifts.comments ?? 0));
  const isLeftOut = ({ name }: XmlElement): boolean =>
    name === 'w:altChunk' ||
    (!shifts.hasSections && section.test(name)) ||
    (shifts.notes === undefined && noteReference.test(name)) ||
    (shifts.comments === undefined && commentMark.test(name));
  copy.children = element.children.filter((child) => !isLeftOut(child)).map((child) => adopt(child, shifts));
  return copy;
}

/** A header of such a file. */
export const adoptHeader = (root: XmlElement, lists: number): XmlElement => adopt(root, { lists });

/** Only the text of the document itself has sections. */
export const withoutSections = (block: XmlElement): XmlElement => adopt(block, { lists: 0, notes: 0, comments: 0 });

const holds = ({ name, children }: XmlElement, sought: RegExp): boolean =>
  sought.test(name) || children.some((child) => holds(child, sought));

const idsOf = (lists: XmlElement): number[] =>
  lists.children.flatMap((one) => [Number(one.get('w:numId')) || 0, Number(one.get('w:abstractNumId')) || 0]);

const idOf = (one: XmlElement): number => Number(one.get('w:id')) || 0;

/** Those of a comment and its answers. */
const idsWithin = (comment: XmlElement): number[] => [
  idOf(comment),
  ...(comment.child('replies')?.children.flatMap(idsWithin) ?? []),
];

/**
 * Reads a file of any kind that stands in a document as a whole: scripts put web pages and other documents there. Its lists,
 * its notes and those of its styles that the document lacks go to these.
 */
export function readInsertedFile(
  bytes: Uint8Array,
  type: string,
  { lists, styles, footnotes, endnotes, comments }: SharedParts,
  canHaveNotes: boolean,
  media: MediaStore,
  log: Log,
): InsertedFile | undefined {
  const isPackage = bytes[0] === 0x50 && bytes[1] === 0x4b;
  const packed = isPackage ? bytes : otherKinds?.packageOf(bytes, type, log);
  if (!packed) return undefined;
  const file = new SourcePackage(packed, media, log);
  const main = file.related(file.parts.getRootPart(), 'officeDocument');
  const body = main && file.readRoot(main)?.child('w:body');
  if (!main || !body) return undefined;
  const hasSections = body.children.some((block) => !section.test(block.name) && holds(block, section));
  if (!canHaveNotes && (holds(body, noteReference) || holds(body, commentMark)))
    log('notes and comments of a file within a header or a note are left out');
  const rootOf = (kind: string): XmlElement | undefined => {
    const part = file.related(main, kind);
    return part && file.readRoot(part);
  };
  const numbers = [...footnotes.children, ...endnotes.children].map(idOf);
  const shift: Shifts = {
    lists: Math.max(0, ...idsOf(lists)) + 1,
    ...(canHaveNotes && {
      notes: Math.max(0, ...numbers) + 1,
      comments: Math.max(0, ...comments.all('w:comment').flatMap(idsWithin)) + 1,
    }),
  };
  const added = rootOf('numbering')?.children.filter(({ name }) => /^w:(abstractNum|num)$/.test(name)) ?? [];
  lists.children.push(...added.map((one) => adopt(one, shift)));
  const known = new Set(styles.children.map((style) => style.get('w:styleId')));
  for (const style of rootOf('styles')?.all('w:style') ?? [])
    if (!known.has(style.get('w:styleId')) && style.get('w:default') === undefined) styles.add(adopt(style, shift));
  const textOf = ({ children }: XmlElement, shifts: Shifts): XmlElement[] =>
    children.filter(({ name }) => name !== 'w:altChunk' && !section.test(name)).map((block) => adopt(block, shifts));
  const notes = new Map<string, InsertedText>();
  /** The text of a note or a comment stands apart: what it refers to lies beside its own part. */
  const textApart = (from: XmlElement, kind: string, id: number): XmlElement => {
    const name = `${kind} ${id}`;
    const { lists: ownLists } = shift;
    const links = new PartLinks(file, file.related(main, kind)!);
    notes.set(name, { links, blocks: textOf(from, { lists: ownLists }), lists: ownLists });
    return xml('w:altChunk', { 'r:id': name });
  };
  const takeComment = (from: XmlElement): XmlElement => {
    const id = idOf(from) + shift.comments!;
    const replies = from.child('replies');
    const text = xml(from.name, {}, ...from.children.filter((child) => child !== replies));
    const own = xml(
      from.name,
      {},
      replies && xml('replies', {}, replies.children.map(takeComment)),
      textApart(text, 'comments', id),
    );
    own.attributes.push(...from.attributes);
    own.set('w:id', id);
    return own;
  };
  if (canHaveNotes) comments.children.push(...(readComments(file, main)?.children.map(takeComment) ?? []));
  for (const [kind, own] of canHaveNotes
    ? ([
        ['footnotes', footnotes],
        ['endnotes', endnotes],
      ] as const)
    : []) {
    const part = file.related(main, kind);
    for (const note of (part && file.readRoot(part)?.children) ?? []) {
      // Lines above the notes are the document's own.
      if (!part || (note.get('w:type') ?? 'normal') !== 'normal') continue;
      const id = idOf(note) + shift.notes!;
      own.add(xml(note.name, { 'w:id': id }, textApart(note, kind, id)));
    }
  }
  const blocks = textOf(body, { ...shift, hasSections });
  const lastSection = hasSections ? (body.child('w:sectPr') ?? new XmlElement('w:sectPr')) : undefined;
  return { links: new PartLinks(file, main), blocks, lists: shift.lists, lastSection, notes };
}
