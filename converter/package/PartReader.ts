import { PartOwner } from '#pravik/common/base/codes/binary/documentBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import type { OpenXmlPart } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { encodeWhole } from '../binary/rest.ts';
import type { Body, Encoder, KeptLink } from '../binary/state.ts';
import { type InformationTables, informationParts } from '../properties/information.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import { XmlTreeReader } from '../xml/XmlTreeReader.ts';
import { type OwnedLink, writeKeptParts } from './keptParts.ts';
import { namePart, tellOfPart } from './partNames.ts';
import { PartLinks, type SourcePackage } from './SourcePackage.ts';

/** Reads the parts of a file into the tables of a binary, each with its own relationships at hand. */
export class PartReader implements Encoder {
  readonly memory: CMemory;
  part: PartLinks;
  protected readonly file: SourcePackage;
  protected readonly main: OpenXmlPart;
  private readonly roots = new Map<XmlElement, OpenXmlPart>();
  /** The roots of parts that end early. */
  protected readonly cutOff = new Set<XmlElement>();
  protected readonly log: (line: string) => void;
  /** The kinds of relationships that the tables of the binary tell, wherever they start. */
  protected readonly told: ReadonlySet<string> = new Set();

  constructor(file: SourcePackage, main: OpenXmlPart, memory: CMemory, log: (line: string) => void) {
    this.file = file;
    this.main = main;
    this.memory = memory;
    this.log = log;
    this.part = new PartLinks(file, main);
  }

  /** Reads a part as a tree and goes on with its relationships. */
  protected readPart(part: OpenXmlPart): XmlElement | undefined {
    const text = this.file.read(part);
    if (text === undefined) return undefined;
    const reader = new XmlTreeReader(text);
    const root = reader.readRoot();
    if (!root) this.log(tellOfPart(part.path, 'endsEarly'));
    if (reader.hasWrongNames) this.log(tellOfPart(part.path, 'isDamaged'));
    if (reader.isTooDeep) this.log(`${namePart(part.path)} is nested too deeply`);
    this.part = new PartLinks(this.file, part);
    if (root) this.roots.set(root, part);
    if (root && reader.isCutOff) this.cutOff.add(root);
    return root;
  }

  protected readRelated(kind: string, from = this.main): XmlElement | undefined {
    const part = this.file.related(from, kind);
    return part && this.readPart(part);
  }

  protected writeItem(type: number, write: () => void): void {
    const mark = items.open(this.memory, type);
    write();
    closeItem(this.memory, mark);
  }

  /** Writes an element as a table. With the root of a part goes what that refers to and nobody has read. */
  protected writeTable(type: number, table: Body, root: XmlElement | undefined): void {
    if (!root) return;
    const part = this.roots.get(root);
    // The main part has entries of its own.
    const findUnread = (): readonly KeptLink[] =>
      part && part !== this.main ? new PartLinks(this.file, part).keepUnread(this.told) : [];
    this.writeItem(type, () => encodeWhole(this, table, root, findUnread));
  }

  /** Writes what the file says about itself. */
  protected writeInformation(tables: InformationTables): void {
    const root = this.file.parts.getRootPart();
    for (const { table, kinds, body } of informationParts) {
      const kind = kinds.find((name) => this.file.related(root, name));
      if (kind) this.writeTable(tables[table], body, this.readRelated(kind, root));
    }
  }

  /**
   * Writes what the main part refers to without anybody having read it. With that of a whole file go the relationships of
   * the package, and all parts that are kept.
   */
  protected writeKeptParts(table: number, isWhole = true): void {
    const { file, main, told } = this;
    const linksOf = (part: OpenXmlPart, owner: number, others = told): OwnedLink[] =>
      new PartLinks(file, part).keepUnread(others).map((link) => ({ ...link, owner }));
    const owned = linksOf(main, PartOwner.document);
    // A second main part would stand in the way of the first.
    const isMain = new Set(told).add('officeDocument');
    if (isWhole) owned.push(...linksOf(file.parts.getRootPart(), PartOwner.package, isMain));
    writeKeptParts(this.memory, table, isWhole ? [...file.kept.values()] : [], owned);
  }
}
