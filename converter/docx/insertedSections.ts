import { XmlElement, xml } from '../xml/XmlElement.ts';

// Files that stand in a text as a whole may have several sections. These keep their pages, and the text before and behind
// them its own.

/** A section of the document as text of a file cuts it in two. */
export interface CutSection {
  /** How the part behind the file begins and looks. */
  readonly rest: XmlElement;
  /** The file's last text has pages of its own; else it goes on in the document's section. */
  readonly isEnded: boolean;
}

const reference = /^w:(header|footer)Reference$/;

/** The properties of a section that ends with a block. */
export const sectionEndedBy = (block: XmlElement): XmlElement | undefined =>
  block.name === 'w:p' ? block.child('w:pPr')?.child('w:sectPr') : undefined;

function changed(section: XmlElement, children: readonly XmlElement[]): XmlElement {
  const copy = new XmlElement(section.name);
  copy.attributes.push(...section.attributes);
  copy.children = [...children];
  return copy;
}

/** Ends a section with a block; a table needs a paragraph behind it. */
export function endSection(blocks: readonly XmlElement[], section: XmlElement): XmlElement[] {
  const last = blocks.at(-1);
  if (last?.name !== 'w:p' || sectionEndedBy(last)) return [...blocks, xml('w:p', {}, xml('w:pPr', {}, section))];
  const format = last.child('w:pPr') ?? new XmlElement('w:pPr');
  const end = changed(last, [
    changed(format, [...format.children, section]),
    ...last.children.filter((child) => child !== format),
  ]);
  return [...blocks.slice(0, -1), end];
}

/** The headers and footers that hold in a section, its own or those of the sections before. */
export function withHeaders(section: XmlElement, before: readonly XmlElement[]): XmlElement {
  const held = new Map<string, XmlElement>();
  for (const one of [...before, section])
    for (const child of one.children)
      if (reference.test(child.name)) held.set(`${child.name} ${child.get('w:type')}`, child);
  return changed(section, [...held.values(), ...section.children.filter(({ name }) => !reference.test(name))]);
}

function layoutOf(section: XmlElement): string {
  const size = section.child('w:pgSz');
  const [width, height] = [Number(size?.get('w:w') ?? 0), Number(size?.get('w:h') ?? 0)];
  return [width > height, section.child('w:cols')?.get('w:num') ?? 1].join();
}

function withType(section: XmlElement, type: string | undefined): XmlElement {
  const others = section.children.filter(({ name }) => name !== 'w:type');
  const at = others.findIndex(({ name }) => !/Reference$|^w:(foot|end)notePr$/.test(name));
  if (type) others.splice(at < 0 ? others.length : at, 0, xml('w:type', { 'w:val': type }));
  return changed(section, others);
}

const typeOf = (section: XmlElement): string | undefined => section.child('w:type')?.get('w:val');
const widthOf = (section: XmlElement): string | undefined => section.child('w:pgSz')?.get('w:w');

/** What becomes of the document's section behind a file whose last section is given. */
export function cutSection(own: XmlElement, last: XmlElement): CutSection {
  const isAlike = layoutOf(own) === layoutOf(last) && !last.children.some(({ name }) => reference.test(name));
  if (isAlike) return { rest: withType(own, typeOf(last)), isEnded: false };
  return { rest: widthOf(own) === widthOf(last) ? withType(own, 'continuous') : own, isEnded: true };
}
