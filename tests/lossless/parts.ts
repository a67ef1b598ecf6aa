import { SaxesParser } from 'saxes';
import { prefixOfNamespace } from '#converter/xml/namespaces.ts';
import { XmlElement, xml } from '#converter/xml/XmlElement.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { OpenXmlPackage, type OpenXmlPart, TargetMode } from '#pravik/common/xml/package/OpenXmlPackage.ts';

// A file as a reader of another maker finds it: parts, reached from the root through relationships. Nothing here is shared
// with the code that is measured, but for the unpacking.

/** What an element or a part has a relationship to. */
export interface Link {
  /** The last word of the relationship's type. */
  readonly kind: string;
  readonly part: Part | null;
  /** The address of what is no part of the file. */
  readonly address: string;
}

export interface Part {
  readonly name: string;
  readonly type: string;
  /** In the order in which the part's elements speak of them. */
  readonly links: ReadonlyMap<string, Link>;
  /** The element that the part holds; nothing where it is no XML. */
  readonly root: XmlElement | null;
  readonly bytes: Uint8Array;
}

/** The part at the end of a chain of relationships. */
export function linked(from: Part, ...kinds: readonly string[]): Part | undefined {
  let found: Part | undefined = from;
  for (const kind of kinds)
    found = [...(found?.links.values() ?? [])].find((link) => link.kind === kind)?.part ?? undefined;
  return found;
}

const usualName = (prefix: string, local: string, uri: string): string => {
  const usual = uri ? (prefixOfNamespace(uri) ?? (prefix || uri)) : '';
  return usual ? `${usual}:${local}` : local;
};

/** A symbol is a letter of its font: that goes to the formatting of the run. */
function symbolAsText(symbol: XmlElement, run: XmlElement): XmlElement {
  const font = symbol.get('w:font') ?? '';
  const fonts = new XmlElement('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font });
  const formatting = run.child('w:rPr');
  if (formatting) formatting.children = [fonts, ...formatting.children.filter(({ name }) => name !== fonts.name)];
  return xml('w:t', {}, String.fromCharCode(Number.parseInt(symbol.get('w:char') ?? '', 16)));
}

const isSameElement = (first: XmlElement | undefined, second: XmlElement | undefined): boolean =>
  first === second ||
  (first !== undefined &&
    second !== undefined &&
    first.name === second.name &&
    first.text === second.text &&
    first.attributes.join() === second.attributes.join() &&
    first.children.length === second.children.length &&
    first.children.every((child, index) => isSameElement(child, second.children[index])));

const isTextRun = ({ name, children }: XmlElement): boolean =>
  name === 'w:r' && children.every((child) => /^w:(rPr|t)$/.test(child.name));

/** A text that goes on in the same look may do so in a run of its own. */
function joinRun(run: XmlElement, parent: Pick<XmlElement, 'children'>): readonly XmlElement[] | undefined {
  const before = parent.children.at(-2);
  if (!before || !isTextRun(run) || !isTextRun(before)) return undefined;
  if (!isSameElement(run.child('w:rPr'), before.child('w:rPr'))) return undefined;
  before.children.push(...run.all('w:t'));
  return [];
}

/** What stands for an element that has several forms, with one for all. */
function sameInOtherForm(element: XmlElement, parent: XmlElement): readonly XmlElement[] | undefined {
  switch (element.name) {
    // What stands for the same in older programs is a twin, and no content of its own.
    case 'mc:AlternateContent':
      return element.all('mc:Choice').flatMap(({ children }) => children);
    case 'w:fldSimple':
      return [xml('w:r', {}, xml('w:instrText', {}, element.get('w:instr') ?? '')), ...element.children];
    case 'f':
      // Cells may share a formula or have one each.
      if (element.get('t') === 'shared') element.attributes.length = 0;
      return undefined;
    case 'w:r':
      return joinRun(element, parent);
    case 'w:lastRenderedPageBreak':
    case 'w:proofErr':
      return [];
    case 'w:sym':
      return [symbolAsText(element, parent)];
    default:
      return undefined;
  }
}

/** Reads a part with the usual prefixes; one that is not well-formed throws. */
export function readTree(text: string): XmlElement {
  const parser = new SaxesParser({ xmlns: true });
  const open: XmlElement[] = [];
  let root: XmlElement | undefined;
  const addText = (data: string): void => {
    const last = open.at(-1);
    if (last && last.children.length === 0) last.text += data;
  };
  parser.on('text', addText);
  parser.on('cdata', addText);
  parser.on('error', (error) => {
    throw error;
  });
  parser.on('opentag', ({ prefix, local, uri, attributes }) => {
    const element = new XmlElement(usualName(prefix, local, uri));
    for (const { prefix, local, uri, value } of Object.values(attributes))
      if (prefix !== 'xmlns' && local !== 'xmlns') element.attributes.push(usualName(prefix, local, uri), value);
    const parent = open.at(-1);
    if (parent) {
      parent.text = '';
      parent.children.push(element);
    } else root = element;
    open.push(element);
  });
  parser.on('closetag', () => {
    const element = open.pop()!;
    const parent = open.at(-1);
    const others = parent && sameInOtherForm(element, parent);
    if (others) parent.children.splice(-1, 1, ...others);
  });
  parser.write(text).close();
  return root!;
}

/** The values of a tree's attributes that are ids, in the order in which they stand there. */
function findIds({ attributes, children }: XmlElement, ids: ReadonlySet<string>, found: Set<string>): void {
  for (let i = 1; i < attributes.length; i += 2) if (ids.has(attributes[i]!)) found.add(attributes[i]!);
  for (const child of children) findIds(child, ids, found);
}

const isXml = (bytes: Uint8Array, type: string): boolean =>
  /[+/]xml$|vmlDrawing$/.test(type) && bytes.some((byte, index) => index < 8 && byte === 0x3c);

const decode = (bytes: Uint8Array): string =>
  new TextDecoder(bytes[0] === 0xff ? 'utf-16le' : bytes[0] === 0xfe ? 'utf-16be' : 'utf-8').decode(bytes);

/** Reads what is reached from the root of a package, which is given as a part without content. */
export function readParts(file: Uint8Array): Part {
  const archive = ZipArchive.open(file);
  if (!archive) throw new Error('the file is no package');
  const parts = new OpenXmlPackage(archive);
  const known = new Map<OpenXmlPart, Part>();
  const read = (source: OpenXmlPart): Part => {
    const before = known.get(source);
    if (before) return before;
    const type = source.contentType ?? '';
    const bytes = archive.getFile(source.path) ?? new Uint8Array();
    const links = new Map<string, Link>();
    const root = isXml(bytes, type) ? readTree(decode(bytes)) : null;
    const part: Part = { name: source.uri, type, links, bytes, root };
    known.set(source, part);
    const relations = new Map(source.getRels().rels.map((relation) => [relation.relationshipId, relation]));
    const order = new Set<string>();
    if (root && relations.size > 1) findIds(root, new Set(relations.keys()), order);
    for (const id of new Set([...order, ...relations.keys()])) {
      const { relationshipType, target, targetMode, targetFullName } = relations.get(id)!;
      const found = targetMode === TargetMode.external ? null : parts.getPart(targetFullName);
      // The strict edition has names of its own.
      const kind = relationshipType
        .slice(relationshipType.lastIndexOf('/') + 1)
        .replace(/^(extended|custom)Properties$/, '$1-properties');
      links.set(id, { kind, part: found && read(found), address: found ? '' : target });
    }
    return part;
  };
  return read(parts.getRootPart());
}
