import {
  c_oSerOtherTableTypes,
  c_oSerParType,
  c_oSerHdrFtrTypes as H,
  c_oSerTableTypes as Table,
} from '#pravik/common/base/codes/binary/documentBinary.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '#pravik/common/base/memory/FT_Stream2.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { writeStoredData } from '#pravik/common/customxml/packageData.ts';
import { type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import { readKept } from '../binary/rest.ts';
import type { Body } from '../binary/state.ts';
import { theme } from '../drawingml/theme.ts';
import { readKeptParts } from '../package/keptParts.ts';
import type { PartLinks, TargetPackage } from '../package/TargetPackage.ts';
import { addInformation } from '../properties/information.ts';
import { leaveOutAuthor } from '../properties/nobody.ts';
import { rootAttributes } from '../xml/namespaces.ts';
import { isSet } from '../xml/scalars.ts';
import { writeElement, XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { spreadComments } from './comments.ts';
import { flatDocument, withDataOf } from './formattedData.ts';
import type { DocumentDecoder } from './state.ts';
import { mayGoOn, putAround } from './tables/around.ts';
import { blocks } from './tables/content.ts';
import { equation } from './tables/equations.ts';
import { rolesTable } from './tables/forms.ts';
import { numberingTable } from './tables/numbering.ts';
import { background, buildingBlocks, commentsTable, endnotesTable, footnotesTable } from './tables/parts.ts';
import { sectionProperties } from './tables/section.ts';
import { settingsTable } from './tables/settings.ts';
import { styleTable } from './tables/styles.ts';

/** The namespaces of what the main part usually holds. It is written before its end is known. */
const documentPrefixes = [
  'w',
  'r',
  'm',
  'a',
  'pic',
  'c',
  'dgm',
  'lc',
  'wp',
  'mc',
  'v',
  'o',
  'w10',
  'wps',
  'wpg',
  'wp14',
  'w14',
  'w15',
];

interface Span {
  start: number;
  length: number;
}

const nameless = 'w:removePersonalInformation';

interface HeaderEntry extends Span {
  kind: number;
  /** The part, once a section has asked for it. */
  part?: string;
}

const headerTypes: Readonly<Record<number, string>> = {
  [H.HdrFtr_Odd]: 'default',
  [H.HdrFtr_Even]: 'even',
  [H.HdrFtr_First]: 'first',
};

/** The roots of these parts are called as the parts are. */
const rootOf = ({ filename }: PartType): string => `w:${filename.replace(/.*\/|\.xml$/g, '')}`;

/** Writes the parts of a file from a main table. */
export class DocumentWriter implements DocumentDecoder {
  readonly stream: FT_Stream2;
  readonly textBox: Body = {
    encode: (out, from) => blocks.encode(out, from),
    // A text box that was removed went as a whole: the text in it is as it was.
    decode: (input, length, into) => {
      const wasInDeletion = this.isInDeletion;
      this.isInDeletion = false;
      blocks.decode(input, length, into);
      this.isInDeletion = wasInDeletion;
    },
  };
  readonly equation = equation;
  readonly prefixes = new Set(documentPrefixes);
  part: PartLinks;
  evenAndOddHeaders = false;
  isInDeletion = false;
  private readonly file: TargetPackage;
  private readonly folder: string;
  private readonly mainPart: string;
  private readonly tables = new Map<number, Span>();
  private readonly names = new Map<string, string>();
  private readonly headers: HeaderEntry[] = [];
  private readonly footers: HeaderEntry[] = [];
  /** Who has changed something, or said something of it. */
  private readonly authors = new Set<string>();
  private settings = new XmlElement('w:settings');
  /** The kept parts, once data among them has changed. */
  private changedParts: Uint8Array | null = null;

  constructor(file: TargetPackage, stream: FT_Stream2, isGlossary = false) {
    this.file = file;
    this.stream = stream;
    this.folder = isGlossary ? '/word/glossary' : '/word';
    this.mainPart = `${this.folder}/document.xml`;
    this.part = file.linksOf(this.mainPart);
  }

  private move(type: PartType): string {
    return type.filename.replace(/^\/word/, this.folder);
  }

  /** The name of a part that there is once: a kept one of its kind makes room, one of another kind may have its name. */
  private nameOf(type: PartType): string {
    const usual = this.move(type);
    const kept = this.file.linksOf(this.mainPart).targetOf(type.relationType);
    const name = this.names.get(usual) ?? kept ?? this.file.reserve(usual);
    this.names.set(usual, name);
    return name;
  }

  /** Reads the main table at the stream's place. */
  write(type: PartType = Types.mainDocument): void {
    const { stream } = this;
    items.read(stream, stream.GetLong(), (table, length) => this.tables.set(table, { start: stream.cur, length }));
    this.writeTables(type);
  }

  private writeTables(type: PartType): void {
    const { stream } = this;
    this.readKeptParts();
    this.settings = this.readTable(Table.Settings, settingsTable, Types.settings) ?? this.settings;
    this.readHeaders();
    this.writeDocument(type);
    const { settings } = this;
    if (this.evenAndOddHeaders && !settings.child('w:evenAndOddHeaders')) {
      settings.add(new XmlElement('w:evenAndOddHeaders'));
      settingsTable.sort(settings.children);
    }
    this.addPart(Types.settings, settings);
    this.addPart(Types.styles, this.readTable(Table.Style, styleTable, Types.styles));
    this.addPart(Types.numbering, this.readTable(Table.Numbering, numberingTable, Types.numbering));
    this.addPart(Types.footnotes, this.readTable(Table.Footnotes, footnotesTable, Types.footnotes));
    this.addPart(Types.endnotes, this.readTable(Table.Endnotes, endnotesTable, Types.endnotes));
    this.writeComments();
    this.writeTheme();
    this.writeRoles();
    if (type === Types.mainDocument)
      addInformation(this.file, this, Table, (table) => this.tables.get(table), this.wants(nameless));
    const glossary = this.tables.get(Table.Glossary);
    if (glossary) {
      // The glossary's own main table begins with the length that the item has.
      stream.Seek2(glossary.start - 4);
      new DocumentWriter(this.file, stream, true).write(Types.glossaryDocument);
      this.file.linksOf(this.mainPart).relate(Types.glossaryDocument.relationType, Types.glossaryDocument.filename);
    }
  }

  private wants(setting: string): boolean {
    const found = this.settings.child(setting);
    return found !== undefined && isSet(found.get('w:val') ?? '1');
  }

  sign(change: XmlElement): void {
    if (this.wants(nameless)) leaveOutAuthor(change);
    if (this.wants('w:removeDateAndTime')) change.remove('w:date', 'dateUtc');
    this.authors.add(change.get('w:author') ?? '');
  }

  /** Reads a table into an element; its relationships are those of the part that it becomes. */
  private readTable(type: number, body: Body, part: PartType): XmlElement | undefined {
    const table = this.tables.get(type);
    if (!table || table.length === 0) return undefined;
    const { part: outer } = this;
    this.part = this.file.linksOf(this.nameOf(part));
    const root = new XmlElement(rootOf(part));
    this.stream.Seek2(table.start);
    body.decode(this, table.length, root);
    this.part = outer;
    return root.children.length > 0 ? root : undefined;
  }

  private addPart(type: PartType, root: XmlElement | undefined): void {
    if (!root) return;
    const name = this.nameOf(type);
    this.file.addXml(name, type.contentType, root);
    this.file.linksOf(this.mainPart).relate(type.relationType, name);
  }

  private readKeptParts(): void {
    const table = this.tables.get(Table.PackageParts);
    if (!table) return;
    this.stream.Seek2(table.start);
    readKeptParts(this.stream, table.length, this.file, this.mainPart);
  }

  private readHeaders(): void {
    const table = this.tables.get(Table.HdrFtr);
    if (!table) return;
    const { stream } = this;
    stream.Seek2(table.start);
    items.read(stream, table.length, (list, length) => {
      const entries = list === H.Header ? this.headers : list === H.Footer ? this.footers : undefined;
      items.read(stream, length, (kind, size) => {
        items.read(stream, size, (item, contentSize) => {
          if (item === H.HdrFtr_Content) entries?.push({ kind, start: stream.cur, length: contentSize });
        });
      });
    });
  }

  referToHeader(place: number, isHeader: boolean): XmlElement | undefined {
    const entries = isHeader ? this.headers : this.footers;
    const entry = entries[place];
    const type = entry && headerTypes[entry.kind];
    if (!type) return undefined;
    const partType = isHeader ? Types.header : Types.footer;
    entry.part ??= this.sameHeader(entries, entry) ?? this.writeHeader(entry, partType, isHeader ? 'w:hdr' : 'w:ftr');
    const id = this.file.linksOf(this.mainPart).relate(partType.relationType, entry.part);
    return new XmlElement(isHeader ? 'w:headerReference' : 'w:footerReference', { 'w:type': type, 'r:id': id });
  }

  /** Sections that share a header bring a copy each: one part serves them all. */
  private sameHeader(entries: readonly HeaderEntry[], entry: HeaderEntry): string | undefined {
    const { data } = this.stream;
    const isSame = (other: HeaderEntry): boolean => {
      if (!other.part || other.length !== entry.length) return false;
      for (let i = 0; i < entry.length; i++) if (data[entry.start + i] !== data[other.start + i]) return false;
      return true;
    };
    return entries.find(isSame)?.part;
  }

  private writeHeader(entry: HeaderEntry, type: PartType, name: string): string {
    const part = this.file.freeName(this.move(type));
    const { stream, part: outer } = this;
    const position = stream.cur;
    this.part = this.file.linksOf(part);
    stream.Seek2(entry.start);
    const root = new XmlElement(name);
    blocks.decode(this, entry.length, root);
    if (root.children.length === 0) root.add(new XmlElement('w:p'));
    this.file.addXml(part, type.contentType, root);
    stream.Seek2(position);
    this.part = outer;
    return part;
  }

  /** The text is written block by block, as it was read. */
  private writeDocument(type: PartType): void {
    const { stream } = this;
    const table = this.tables.get(Table.Document);
    const out = new CMemory(true);
    out.Init((table?.length ?? 0) + 4096);
    let behind = '';
    let parts: XmlElement | undefined;
    let section: XmlElement | undefined;
    const isGlossary = type === Types.glossaryDocument;
    const name = isGlossary ? 'w:glossaryDocument' : 'w:document';
    if (table) {
      stream.Seek2(table.start);
      let waiting: XmlElement[] = [];
      const writeWaiting = (): void => {
        for (const block of putAround(waiting)) writeElement(out, block);
        waiting = [];
      };
      const writeBlocks = (read: (holder: XmlElement) => void): void => {
        const holder = new XmlElement('w:body');
        read(holder);
        for (const block of holder.children) {
          waiting.push(block);
          if (!mayGoOn(block)) writeWaiting();
        }
      };
      const takeKept = (_item: number, length: number): void =>
        writeBlocks((holder) => void readKept(this, length, holder));
      const take = (item: number, length: number): void => {
        if (item === c_oSerParType.sectPr) {
          section = new XmlElement('w:sectPr');
          sectionProperties.decode(this, length, section);
        } else if (item === c_oSerParType.Background) {
          const element = new XmlElement('w:background');
          background.decode(this, length, element);
          const memory = new CMemory();
          writeElement(memory, element);
          behind = new TextDecoder().decode(memory.GetData());
        } else if (item === c_oSerParType.JsaProject) {
          if (length > 0) this.file.linksOf(this.mainPart).add(Types.editorMacros, () => stream.GetBuffer(length));
        } else if (item === c_oSerParType.DocParts) {
          parts = new XmlElement('w:docParts');
          buildingBlocks.decode(this, length, parts);
        } else writeBlocks((holder) => blocks.decodeItem(this, item, length, holder));
      };
      items.read(stream, table.length, take, takeKept);
      writeWaiting();
    }
    const part = new CMemory(true);
    part.Init(out.pos + 8192);
    const attributes = Object.entries(rootAttributes(this.prefixes)).map(([key, value]) => ` ${key}="${value}"`);
    part.WriteXmlString(
      `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<${name}${attributes.join('')}>${behind}`,
    );
    if (parts) writeElement(part, parts);
    else if (!isGlossary) {
      part.WriteXmlString('<w:body>');
      part.WriteBuffer(out.GetData());
      if (section) writeElement(part, section);
      part.WriteXmlString('</w:body>');
    }
    part.WriteXmlString(`</${name}>`);
    this.file.add(this.mainPart, part.GetData(), type.contentType);
    if (!isGlossary) this.file.linksOf('/').relate(type.relationType, this.mainPart);
  }

  private writeComments(): void {
    // Those of the document as a whole stand with the others in a file.
    const collected = this.readTable(Table.Comments, commentsTable, Types.comments) ?? new XmlElement('w:comments');
    const ofDocument = this.readTable(Table.DocumentComments, commentsTable, Types.comments);
    collected.children.push(...(ofDocument?.children ?? []));
    const signAll = (comments: readonly XmlElement[]): void => {
      for (const comment of comments) {
        this.sign(comment);
        signAll(comment.child('replies')?.children ?? []);
      }
    };
    signAll(collected.children);
    const { comments, extended, ids, extensible, people } = spreadComments(collected);
    this.addPart(Types.people, this.withKeptPeople(people));
    if (collected.children.length === 0) return;
    this.addPart(Types.comments, comments);
    this.addPart(Types.commentsExtended, extended);
    if (ids.children.length > 0) this.addPart(Types.commentsIds, ids);
    if (extensible.children.length > 0) this.addPart(Types.commentsExtensible, extensible);
  }

  /** Those of the file stay as long as a comment or a tracked change names them. */
  private withKeptPeople(people: XmlElement): XmlElement | undefined {
    const bytes = this.file.readKept(this.nameOf(Types.people));
    const kept = bytes && readXml(new TextDecoder().decode(bytes));
    if (!kept) return people.children.length > 0 ? people : undefined;
    kept.children = kept.children.filter((person) => this.authors.has(person.get('w15:author') ?? ''));
    const known = new Set(kept.children.map((person) => person.get('w15:author')));
    kept.children.push(...people.children.filter((person) => !known.has(person.get('w15:author'))));
    return kept;
  }

  bringUpToDate(binding: XmlElement, start: number, length: number): void {
    const kept = this.tables.get(Table.PackageParts);
    if (!kept) return;
    const { stream } = this;
    const place = stream.cur;
    const file = this.file.another();
    const small = new DocumentWriter(file, stream);
    small.tables.set(Table.Document, { start, length });
    for (const table of [Table.Settings, Table.Style, Table.Numbering]) {
      const span = this.tables.get(table);
      if (span) small.tables.set(table, span);
    }
    small.writeTables(Types.mainDocument);
    stream.Seek2(place);
    const parts = this.changedParts ?? stream.data.slice(kept.start, kept.start + kept.length);
    const changed = withDataOf(binding, parts, flatDocument(file));
    if (!changed) return;
    this.changedParts = writeStoredData(parts, new Map([[changed.name, changed.text]]), new Set());
    this.file.replace(changed.name, new TextEncoder().encode(changed.text));
  }

  private writeRoles(): void {
    const table = this.tables.get(Table.FormRoles);
    if (!table) return;
    this.file.linksOf(this.mainPart).add(Types.customXml, () => {
      const root = new XmlElement('pf:roles');
      this.stream.Seek2(table.start);
      rolesTable.decode(this, table.length, root);
      return root;
    });
  }

  private writeTheme(): void {
    const table = this.tables.get(Table.Other);
    if (!table) return;
    const { stream } = this;
    const name = this.file.freeName(this.move(Types.theme));
    this.part = this.file.linksOf(name);
    stream.Seek2(table.start);
    items.read(stream, table.length, (item, length) => {
      if (item !== c_oSerOtherTableTypes.DocxTheme) return;
      const root = new XmlElement('a:theme');
      theme.decode(this, length, root);
      this.file.addXml(name, Types.theme.contentType, root);
      this.file.linksOf(this.mainPart).relate(Types.theme.relationType, name);
    });
  }
}
