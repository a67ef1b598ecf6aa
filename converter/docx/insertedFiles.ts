import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { type MediaStore, PartLinks, SourcePackage } from '../package/SourcePackage.ts';
import { XmlElement } from '../xml/XmlElement.ts';

type Log = (line: string) => void;

/** What a file brings along that a document has taken in whole. */
export interface InsertedFile {
  readonly links: PartLinks;
  readonly blocks: readonly XmlElement[];
}

/** Marks that lead to parts of the other file, and its pages. */
const foreign = /^w:(sectPr|(footnote|endnote|comment)Reference|commentRange(Start|End)|altChunk)$/;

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
  otherKinds ??= await import('./otherKinds.ts');
}

/** A copy whose lists have numbers of their own. */
function adopt(element: XmlElement, shift: number): XmlElement {
  const copy = new XmlElement(element.name);
  copy.text = element.text;
  copy.attributes.push(...element.attributes);
  const isList = /^w:(abstractNum|num|numId|abstractNumId)$/.test(element.name);
  for (const name of isList ? ['w:val', 'w:numId', 'w:abstractNumId'] : []) {
    const number = Number(element.get(name));
    // No list is none in every file.
    if (number > 0 || (element.get(name) !== undefined && element.name.startsWith('w:abstract')))
      copy.set(name, number + shift);
  }
  copy.children = element.children.filter(({ name }) => !foreign.test(name)).map((child) => adopt(child, shift));
  return copy;
}

const hasNotes = ({ name, children }: XmlElement): boolean =>
  /^w:(footnote|endnote|comment)Reference$/.test(name) || children.some(hasNotes);

const idsOf = (lists: XmlElement): number[] =>
  lists.children.flatMap((one) => [Number(one.get('w:numId')) || 0, Number(one.get('w:abstractNumId')) || 0]);

/**
 * Reads a file of any kind that stands in a document as a whole: scripts put web pages and other documents there. Its lists
 * and those of its styles that the document lacks go to these.
 */
export function readInsertedFile(
  bytes: Uint8Array,
  type: string,
  { lists, styles }: { lists: XmlElement; styles: XmlElement },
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
  if (hasNotes(body)) log('notes and comments of a file within the text are left out');
  const rootOf = (kind: string): XmlElement | undefined => {
    const part = file.related(main, kind);
    return part && file.readRoot(part);
  };
  const shift = Math.max(0, ...idsOf(lists)) + 1;
  const added = rootOf('numbering')?.children.filter(({ name }) => /^w:(abstractNum|num)$/.test(name)) ?? [];
  lists.children.push(...added.map((one) => adopt(one, shift)));
  const known = new Set(styles.children.map((style) => style.get('w:styleId')));
  for (const style of rootOf('styles')?.all('w:style') ?? [])
    if (!known.has(style.get('w:styleId')) && style.get('w:default') === undefined) styles.add(adopt(style, shift));
  const blocks = body.children.filter(({ name }) => !foreign.test(name)).map((block) => adopt(block, shift));
  return { links: new PartLinks(file, main), blocks };
}
