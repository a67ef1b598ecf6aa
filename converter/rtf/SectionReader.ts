import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type Column, pageBorders, sectionElement } from './parts.ts';
import type { Tables } from './properties.ts';
import type { Review } from './Review.ts';
import type { Formatting } from './state.ts';
import { headerKinds, sectionWords } from './words.ts';

/** The reader of the groups in which sections are described. */
interface Groups {
  readonly document: Formatting;
  takeText(end: (blocks: XmlElement[]) => void, links: TargetLinks): void;
  startDestination(name: string, end: () => void): void;
}

interface Section {
  readonly words: Record<string, number>;
  readonly columns: Column[];
  readonly borders: Record<string, Formatting>;
  /** How it was before somebody changed it. */
  former?: Section;
}
const newSection = (): Section => ({ words: {}, columns: [], borders: {} });

/** Reads the pages of sections, with their headers and footers. */
export class SectionReader {
  private section = newSection();
  private isFirst = true;
  private readonly headers = new Map<string, XmlElement>();

  constructor(
    private readonly groups: Groups,
    private readonly tables: Tables,
    private readonly target: TargetPackage,
    private readonly links: PartLinks,
    private readonly review: Review,
  ) {}

  /** The borders around its pages. */
  get borders(): Record<string, Formatting> {
    return this.section.borders;
  }

  /** What a text of its own says of sections ends with it. */
  startText(): () => void {
    const { section } = this;
    this.section = newSection();
    return () => {
      this.section = section;
    };
  }

  private startHeader(part: 'header' | 'footer', type: string, isForAll: boolean): void {
    const root = xml(part === 'header' ? 'w:hdr' : 'w:ftr');
    const name = this.target.reserve(Types[part].filename);
    this.groups.takeText((blocks) => {
      root.children = blocks;
      this.target.addXml(name, Types[part].contentType, root);
      const id = this.links.relate(Types[part].relationType, name);
      const reference = (kind: string): XmlElement => xml(`w:${part}Reference`, { 'w:type': kind, 'r:id': id });
      const idOf = (kind: string): string | undefined => this.headers.get(part + kind)?.get('r:id');
      // Pages on the left show it, too, unless they have their own.
      if (isForAll && (!idOf('even') || idOf('even') === idOf('default')))
        this.headers.set(`${part}even`, reference('even'));
      this.headers.set(part + type, reference(type));
    }, this.target.linksOf(name));
  }

  onWord(name: string, value: number | null): boolean {
    const { words, columns } = this.section;
    const header = headerKinds[name];
    if (header) this.startHeader(...header, name === header[0]);
    else if (name === 'sectd') this.section = newSection();
    else if (name === 'oldsprops') {
      const { section } = this;
      this.section = newSection();
      this.groups.startDestination('former', () => {
        section.former = this.section;
        this.section = section;
      });
    } else if (name === 'colno') columns.push({ width: 0, space: 0 });
    else if (name === 'colw' || name === 'colsr') {
      const column = columns.at(-1);
      if (column) column[name === 'colw' ? 'width' : 'space'] = value ?? 0;
    } else if (sectionWords.has(name)) words[name] = value ?? 1;
    else return false;
    return true;
  }

  private element({ words, columns, borders }: Section, headers: readonly XmlElement[] = []): XmlElement {
    return sectionElement(this.groups.document, words, headers, columns, pageBorders(words, borders, this.tables));
  }

  /** The section that ends here. */
  end(): XmlElement {
    const { words, former } = this.section;
    const start = this.isFirst ? this.groups.document['pgnstart'] : undefined;
    this.isFirst = false;
    // The document numbers its first page, unless the section does.
    const isNumbered = start === undefined || words['pgnrestart'] !== undefined;
    const numbered = isNumbered ? words : { ...words, pgnrestart: 1, pgnstarts: start };
    const element = this.element({ ...this.section, words: numbered }, [...this.headers.values()]);
    if (former)
      element.add(this.review.change('w:sectPrChange', words['srauth'], words['srdate'], this.element(former)));
    return element;
  }
}
