import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { isSameBytes } from '#pravik/common/base/memory/isSameBytes.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { ContentTypes, TargetMode } from '#pravik/common/xml/package/OpenXmlPackage.ts';
import {
  encodePartName,
  GetFileExtension,
  GetMimeType,
  getRelsPartUriOfPart,
  type PartType,
  plainPartName,
  Types,
} from '#pravik/common/xml/package/partTypes.ts';
import type { TakenPart, TargetLinks } from '../binary/state.ts';
import { writePart } from '../xml/writePart.ts';
import { writeElement, XmlElement, xml, xmlDeclaration } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';

const relationsNamespace = 'http://schemas.openxmlformats.org/package/2006/relationships';

/** How the main part of a file is known, and how it is with macros. */
const macroTypes: Readonly<Record<string, string | undefined>> = {
  [Types.mainDocument.contentType]: 'application/vnd.ms-word.document.macroEnabled.main+xml',
  [Types.workbook.contentType]: 'application/vnd.ms-excel.sheet.macroEnabled.main+xml',
  [Types.presentation.contentType]: 'application/vnd.ms-powerpoint.presentation.macroEnabled.main+xml',
};

/** What the main part of a file says of itself. */
export const mainTypeOf = (contentType: string, hasMacros: boolean): string =>
  (hasMacros && macroTypes[contentType]) || contentType;

const isAddress = /^[a-z][a-z\d+.-]+:/i;

/** A part as it came, or one that was made of what came: others know it by its name. */
interface KeptPart {
  readonly name: string;
  contentType: string;
  relation: string;
  /** What still waits for somebody to refer to it. */
  bytes?: Uint8Array | undefined;
  /** The part that a record has become. */
  part?: string | undefined;
}

const resolveTarget = (from: string, target: string): string => new URL(target, `package:${from}`).pathname;

/**
 * The way from one part to another, as all office programs write it: some find nothing by whole names where they look for
 * a slide.
 */
function wayTo(target: string, from: string): string {
  const folders = from.split('/').slice(0, -1);
  const names = target.split('/');
  const other = folders.findIndex((folder, place) => folder !== names[place]);
  const common = other < 0 ? folders.length : other;
  const way = '../'.repeat(folders.length - common) + names.slice(common).join('/');
  // That would be an address.
  return way.includes(':') ? target : way;
}

/** Gives the bytes of a picture by the name under which the editor knows it. */
export type PictureSource = (name: string) => Uint8Array | undefined;

/** A file that was made to be read at once, as one to keep. */
export function packFile(bytes: Uint8Array): Uint8Array {
  const archive = ZipArchive.open(bytes);
  archive?.packPlain();
  return archive?.save() ?? bytes;
}

/** A file that is being written. */
export class TargetPackage {
  readonly folder: string;
  /** The parts of slides by the places that links know them by. */
  readonly slides = new Map<number, string>();
  /** The file has macros of other programs, and says so: these open it under a name of its own kind alone. */
  hasMacros = false;
  /** Makes a file of the binary of a spreadsheet. */
  makeWorkbook: ((binary: Uint8Array) => Uint8Array) | null = null;
  /** By their plain names: others may write these in any way. */
  private readonly keptParts = new Map<string, KeptPart>();
  private readonly ownParts = new Map<string, Uint8Array>();
  private readonly archive = new ZipArchive();
  private readonly names = new Set<string>();
  /** The last number that each pattern of names got: those before it are taken for good. */
  private readonly numbers = new Map<string, number>();
  private readonly contentTypes = new ContentTypes();
  private readonly links = new Map<string, PartLinks>();
  private readonly media = new Map<string, string | undefined>();
  private readonly drawings = new Map<string, string | undefined>();
  private readonly pictures: PictureSource;
  private readonly log: (line: string) => void;

  /** Parts of their own lie in the folder of the document that needs them. */
  constructor(folder: string, pictures: PictureSource, log: (line: string) => void) {
    this.folder = folder;
    this.pictures = pictures;
    this.log = log;
    this.contentTypes.Defaults['rels'] = GetMimeType('rels');
    this.contentTypes.Defaults['xml'] = GetMimeType('xml');
  }

  /** An empty file that takes its pictures from the same place. */
  another(): TargetPackage {
    const file = new TargetPackage(this.folder, this.pictures, this.log);
    file.makeWorkbook = this.makeWorkbook;
    return file;
  }

  /** Puts other bytes in the place of a kept part, whether it is in the file already or not. */
  replace(name: string, bytes: Uint8Array): void {
    const part = this.keptPart(name);
    if (part?.bytes) part.bytes = bytes;
    else if (part) this.add(name, bytes, part.contentType);
  }

  private keptPart(name: string): KeptPart | undefined {
    return this.keptParts.get(plainPartName(name));
  }

  isMacroPart(name: string): boolean {
    return this.keptPart(name)?.relation.endsWith('/vbaProject') === true;
  }

  has(name: string): boolean {
    return this.names.has(name.toLowerCase());
  }

  add(name: string, bytes: Uint8Array, contentType: string): void {
    this.names.add(name.toLowerCase());
    const address = encodePartName(name);
    this.archive.addPlain(address.slice(1), bytes);
    if (contentType) this.contentTypes.add(address, mainTypeOf(contentType, this.hasMacros));
  }

  /** Has a part ready under a name that nothing else gets. It comes into the file when something refers to it. */
  offer(name: string, part: Omit<KeptPart, 'name'>): void {
    this.names.add(name.toLowerCase());
    this.keptParts.set(plainPartName(name), { ...part, name });
  }

  /** The same for a part that stood in a record. Several records may hold one part, and several parts one name. */
  offerOwn({ name, ...part }: TakenPart): string {
    const wanted = name.replace(/^\/(xl|word|ppt)\b/, this.folder);
    const before = this.ownParts.get(wanted);
    if (before && isSameBytes(before, part.bytes)) return wanted;
    const own = this.has(wanted) ? this.freeName(wanted.replace(/\d*(\.\w+)?$/, '[N]$1')) : wanted;
    this.ownParts.set(own, part.bytes);
    this.offer(own, part);
    return own;
  }

  /** A part that was kept, with all that it refers to. */
  reach(name: string): KeptPart | undefined {
    const part = this.keptPart(name);
    const bytes = part?.bytes;
    if (!bytes) return part;
    part.bytes = undefined;
    this.add(part.name, bytes, part.contentType);
    const relations = getRelsPartUriOfPart(part.name);
    const list = this.keptPart(relations)?.bytes;
    if (!list) return part;
    this.reach(relations);
    for (const relation of readXml(new TextDecoder().decode(list))?.children ?? []) {
      const target = relation.get('Target');
      if (target && relation.get('TargetMode') !== TargetMode.external)
        this.reach(resolveTarget(encodePartName(part.name), target));
    }
    return part;
  }

  /** The binary of a spreadsheet as a file; nothing where it is damaged. */
  toWorkbook(binary: Uint8Array): Uint8Array | undefined {
    try {
      return this.makeWorkbook?.(binary);
    } catch (error) {
      this.log(`the workbook of a chart is left out: ${error instanceof Error ? error.message : error}`);
      return undefined;
    }
  }

  /** The first of the numbered names that is free; a name without a number gets one where it is taken. */
  freeName(pattern: string): string {
    if (!pattern.includes('[N]')) {
      if (!this.has(pattern)) return pattern;
      return this.freeName(pattern.replace(/(?=\.\w+$)|$/, '[N]'));
    }
    for (let number = this.numbers.get(pattern) ?? 1; ; number++) {
      const name = pattern.replace('[N]', String(number));
      if (this.has(name)) continue;
      this.numbers.set(pattern, number);
      return name;
    }
  }

  /** A free name for a part that is still being made. */
  reserve(pattern: string): string {
    const name = this.freeName(pattern);
    this.names.add(name.toLowerCase());
    return name;
  }

  /** The relationships of a part; those of the package belong to "/". */
  linksOf(part: string): PartLinks {
    let links = this.links.get(part);
    if (!links) this.links.set(part, (links = new PartLinks(this, part)));
    return links;
  }

  /** Adds a part that holds one element, with the declarations of its namespaces. */
  addXml(name: string, contentType: string, root: XmlElement): void {
    this.add(name, writePart(root), contentType);
  }

  /** What a kept part holds, whether something refers to it already or not. */
  readKept(name: string): Uint8Array | undefined {
    const part = this.keptPart(name);
    return part && (part.bytes ?? this.archive.getFile(encodePartName(part.name).slice(1)) ?? undefined);
  }

  /** The name of a kept part with the same bytes: what is shown and what is kept may refer to one picture. */
  private keptTwin(name: string, bytes: Uint8Array): string | undefined {
    const own = this.readKept(name);
    return own && isSameBytes(own, bytes) ? this.reach(name)!.name : undefined;
  }

  /** The part of a picture that the editor knows by a name. */
  addPicture(name: string): string | undefined {
    if (this.media.has(name)) return this.media.get(name);
    // The editor shows a metafile through a picture of the same name: the file gets the metafile back. A drawing that
    // somebody brought has a picture beside it that every program shows.
    const plainName = name.slice(0, -'.svg'.length);
    const names = name.endsWith('.svg') ? [`${plainName}.emf`, `${plainName}.wmf`, `${name}.png`] : [];
    const found = [...names, name].find((candidate) => this.pictures(candidate));
    const part = found && this.addMedia(found);
    if (!part) this.log(`the picture ${name} is missing`);
    this.media.set(name, part);
    return part;
  }

  /** The part of a drawing of lines whose place a picture of it has taken: programs that know such drawings show that. */
  addDrawing(name: string): string | undefined {
    if (!name.endsWith('.svg') || !this.media.get(name)?.endsWith('.svg.png')) return undefined;
    if (!this.drawings.has(name)) this.drawings.set(name, this.addMedia(name));
    return this.drawings.get(name);
  }

  private addMedia(name: string): string | undefined {
    const bytes = this.pictures(name);
    if (!bytes) return undefined;
    const plain = name.slice(name.lastIndexOf('/') + 1);
    const media = `${this.folder}/media`;
    const twin = this.keptTwin(`${media}/${plain}`, bytes);
    if (twin) return twin;
    const part = this.has(`${media}/${plain}`) ? this.freeName(`${media}/[N]_${plain}`) : `${media}/${plain}`;
    this.add(part, bytes, GetMimeType(GetFileExtension(plain)));
    return part;
  }

  /** All parts of the file with what they are. */
  listParts(): { readonly name: string; readonly bytes: Uint8Array; readonly contentType: string }[] {
    this.finish();
    return this.archive.files
      .filter((name) => name !== '[Content_Types].xml')
      .map((name) => ({
        name: `/${name}`,
        bytes: this.archive.getFile(name)!,
        contentType: this.contentTypes.find(`/${name}`) ?? '',
      }));
  }

  /** The file for a person, who wants it small. */
  savePacked(): Uint8Array {
    this.finish();
    this.archive.packPlain();
    return this.archive.save();
  }

  /** The file for who reads it at once: packing thousands of parts takes longer than all else. */
  save(): Uint8Array {
    this.finish();
    return this.archive.save();
  }

  private finish(): void {
    for (const [part, links] of this.links) {
      if (links.relations.length === 0) continue;
      const memory = new CMemory();
      memory.WriteXmlString(xmlDeclaration);
      writeElement(memory, xml('Relationships', { xmlns: relationsNamespace }, links.relations));
      this.add(getRelsPartUriOfPart(part), memory.GetData(), '');
    }
    const types = new CMemory();
    this.contentTypes.toXml(types);
    this.archive.addPlain('[Content_Types].xml', types.GetData());
  }
}

/** The relationships of a part that is being written: one for each target, whatever the number of its uses. */
export class PartLinks implements TargetLinks {
  readonly relations: XmlElement[] = [];
  private readonly file: TargetPackage;
  /** The part whose relationships they are. */
  private readonly owner: string;
  private readonly ids = new Map<string, string>();

  constructor(file: TargetPackage, owner: string) {
    this.file = file;
    this.owner = owner;
  }

  get isOfWorkbook(): boolean {
    return this.file.folder === '/xl';
  }

  relate(type: string, target: string, isExternal = false): string {
    const key = `${type} ${target}`;
    const known = this.ids.get(key);
    if (known) return known;
    const id = `rId${this.relations.length + 1}`;
    // A place in the document itself lies in no other file. For cells, programs know external addresses alone.
    const isPlace = target.startsWith('#') && !this.owner.startsWith('/xl/worksheets/');
    const mode = isExternal && !isPlace ? TargetMode.external : undefined;
    const address = isExternal ? target : wayTo(encodePartName(target), encodePartName(this.owner));
    this.relations.push(new XmlElement('Relationship', { Id: id, Type: type, Target: address, TargetMode: mode }));
    this.ids.set(key, id);
    return id;
  }

  add(type: PartType, make: (links: TargetLinks) => XmlElement | Uint8Array): string {
    const { file } = this;
    const name = file.reserve(type.filename.replace(/^\/(xl|word|ppt)\b/, file.folder));
    const content = make(file.linksOf(name));
    if (content instanceof Uint8Array) file.add(name, content, type.contentType);
    else file.addXml(name, type.contentType, content);
    return this.relate(type.relationType, name);
  }

  link(address: string): string {
    return this.relate(Types.hyperlink.relationType, address, true);
  }

  slide(place: number): string | undefined {
    const part = this.file.slides.get(place);
    return part && this.relate(Types.slide.relationType, part);
  }

  picture(name: string): readonly [attribute: string, id: string] {
    const type = Types.image.relationType;
    const part = isAddress.test(name) ? undefined : this.file.addPicture(name);
    return part ? ['r:embed', this.relate(type, part)] : ['r:link', this.relate(type, name, true)];
  }

  drawing(name: string): string | undefined {
    const part = this.file.addDrawing(name);
    return part && this.relate(Types.image.relationType, part);
  }

  media(name: string, isVideo: boolean): { link: string; embedded?: string } {
    const part = isAddress.test(name) ? undefined : this.file.addPicture(name);
    const { relationType } = isVideo ? Types.video : Types.audio;
    if (!part) return { link: this.relate(relationType, name, true) };
    return { link: this.relate(relationType, part), embedded: this.relate(Types.media.relationType, part) };
  }

  workbook(binary: Uint8Array): string | undefined {
    const workbook = this.file.toWorkbook(binary);
    return workbook && this.add(Types.package, () => workbook);
  }

  offer(part: TakenPart): string {
    return this.file.offerOwn(part);
  }

  /** The part at the end of a relationship that there is already. */
  targetOf(relation: string): string | undefined {
    const key = Array.from(this.ids.keys()).find((one) => one.startsWith(`${relation} `));
    return key?.slice(relation.length + 1);
  }

  readKept(name: string): Uint8Array | undefined {
    return this.file.readKept(name);
  }

  kept(name: string): string | undefined {
    const blank = name.indexOf(' ');
    if (!name.startsWith('/'))
      return blank < 0 ? undefined : this.relate(name.slice(0, blank), name.slice(blank + 1), true);
    if (!this.file.hasMacros && this.file.isMacroPart(name)) return undefined;
    const part = this.file.reach(name);
    return part && this.relate(part.relation, part.part ?? part.name);
  }
}
