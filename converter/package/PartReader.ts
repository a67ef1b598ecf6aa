import { PartOwner } from '#pravik/common/base/codes/documentBinary.ts';
import type { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import type { OpenXmlPart } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import type { Body, Encoder } from '../binary/state.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import { XmlTreeReader } from '../xml/XmlTreeReader.ts';
import { writeKeptParts } from './keptParts.ts';
import { PartLinks, type SourcePackage } from './SourcePackage.ts';

const keptOfPackage = ['core-properties', 'extended-properties', 'custom-properties'];

/** Reads the parts of a file into the tables of a binary, each with its own relationships at hand. */
export class PartReader implements Encoder {
  readonly memory: CMemory;
  part: PartLinks;
  protected readonly file: SourcePackage;
  protected readonly main: OpenXmlPart;
  protected readonly log: (line: string) => void;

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
    if (!root || reader.isCutOff) this.log(`${part.path} ends early`);
    this.part = new PartLinks(this.file, part);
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

  protected writeTable(type: number, table: Body, root: XmlElement | undefined): void {
    if (root) this.writeItem(type, () => table.encode(this, root));
  }

  /** Keeps parts that nothing here reads and programs want to find again: those of some kinds, and the file's own. */
  protected writeKeptParts(table: number, isKept: (kind: string) => boolean): void {
    const keep = (from: OpenXmlPart, isWanted: (kind: string) => boolean, owner: number): void => {
      for (const { relationshipType, targetFullName } of from.getRels().rels) {
        const kind = relationshipType.slice(relationshipType.lastIndexOf('/') + 1);
        const part = isWanted(kind) && this.file.parts.getPart(targetFullName);
        if (part) this.file.keep(part, relationshipType, owner);
      }
    };
    keep(this.main, isKept, PartOwner.document);
    keep(this.file.parts.getRootPart(), (kind) => keptOfPackage.includes(kind), PartOwner.package);
    writeKeptParts(this.memory, table, this.file.kept);
  }
}
