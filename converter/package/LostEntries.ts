import { named } from '#pravik/common/base/named.ts';
import type { XmlElement } from '../xml/XmlElement.ts';

interface Reference {
  readonly attribute: string;
  /** The elements of the list, each known by its id, or by its place. */
  readonly entry: string;
  /** Smaller numbers mean none, or what every program knows. */
  readonly least: number;
  readonly loss: string;
}
const refersTo = (attribute: string, entry: string, loss: string, least = 0): Reference => ({
  attribute,
  entry,
  least,
  loss,
});
const cellsLook = 'the look of some cells is damaged';

/** What elements name in a list that stands elsewhere. Where the list lacks it, the file has lost it. */
const references: Readonly<Record<string, readonly Reference[] | undefined>> = named({
  footnoteReference: [refersTo('id', 'w:footnote', 'a footnote is lost')],
  endnoteReference: [refersTo('id', 'w:endnote', 'an endnote is lost')],
  commentReference: [refersTo('id', 'w:comment', 'a comment is lost')],
  numId: [refersTo('val', 'w:num', 'the numbers of some paragraphs are lost', 1)],
  abstractNumId: [refersTo('val', 'w:abstractNum', 'the numbers of some paragraphs are lost')],
  xf: [
    refersTo('fontId', 'font', cellsLook, 1),
    refersTo('fillId', 'fill', cellsLook, 1),
    refersTo('borderId', 'border', cellsLook, 1),
    refersTo('numFmtId', 'numFmt', cellsLook, 164),
  ],
  cfRule: [refersTo('dxfId', 'dxf', cellsLook)],
  c: [refersTo('s', 'xf', cellsLook, 1)],
});
const elements = Object.keys(references).filter((name) => name !== 'c');
const tag = new RegExp(`<(?:[\\w.-]+:)?(${elements.join('|')})\\s([^<>]*)>`, 'g');
const attributes = /(?:^|[\s:])(\w+)=["'](-?\d+)["']/g;

/** The number that an attribute says, for somebody who only looks. */
function numberIn({ attributes }: XmlElement, name: string): number | undefined {
  const at = attributes.indexOf(name);
  return at < 0 ? undefined : Number(attributes[at + 1]);
}

/** Finds what a file refers to and no longer has. */
export class LostEntries {
  private readonly lists = new Map<string, Set<number>>();
  private readonly wanted = new Map<Reference, Set<number>>();

  /** Takes the entries of a list, each known by an attribute, or by its place. */
  add(entry: string, list: XmlElement | undefined, attribute?: string): void {
    const entries = list?.children.filter(({ name }) => name === entry) ?? [];
    const known = this.lists.get(entry) ?? new Set();
    for (const [place, one] of entries.entries()) known.add(attribute ? (numberIn(one, attribute) ?? place) : place);
    this.lists.set(entry, known);
  }

  /** Notes what the text of a part refers to. */
  look(xml: string): void {
    for (const [, element, all] of xml.matchAll(tag))
      for (const [, name, id] of all!.matchAll(attributes)) this.want(element!, name!, Number(id));
  }

  /** The same for elements without a prefix. */
  lookAt(elements: readonly XmlElement[]): void {
    for (const { name, attributes } of elements)
      for (let i = 0; i < attributes.length; i += 2) this.want(name, attributes[i]!, Number(attributes[i + 1]));
  }

  want(element: string, attribute: string, id: number): void {
    const reference = references[element]?.find((one) => one.attribute === attribute);
    if (!reference || id < reference.least) return;
    const ids = this.wanted.get(reference);
    if (ids) ids.add(id);
    else this.wanted.set(reference, new Set([id]));
  }

  tell(log: (line: string) => void): void {
    for (const [{ entry, loss }, ids] of this.wanted) {
      const list = this.lists.get(entry);
      for (const id of ids) if (!list?.has(id)) log(loss);
    }
  }
}
