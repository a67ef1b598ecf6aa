import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import {
  OpenXmlPackage,
  type OpenXmlPart,
  type OpenXmlRelationship,
  type PackageArchive,
  TargetMode,
} from '#pravik/common/xml/package/OpenXmlPackage.ts';
import { getRelsPartUriOfPart, type PartType, Types } from '#pravik/common/xml/package/partTypes.ts';
import type { KeptLink, SourceLinks, SourcePart, TakenPart } from '../binary/state.ts';
import { isDamagedPicture } from '../pictures/isDamagedPicture.ts';
import { isEmf } from '../pictures/metafile/emf.ts';
import { isPict, nameOfDrawnPict, shownPict } from '../pictures/pict.ts';
import { declarePrefixes } from '../xml/declarePrefixes.ts';
import { type Fault, mendXml } from '../xml/mendXml.ts';
import { withoutLineBreaks } from '../xml/olderMarkup.ts';
import { writePart } from '../xml/writePart.ts';
import type { XmlElement } from '../xml/XmlElement.ts';
import { readXml } from '../xml/XmlTreeReader.ts';
import { decodeLetters } from './decodeLetters.ts';
import { pictureEnding } from './foreignFile.ts';
import { LooseParts } from './LooseParts.ts';
import { isRelationLeftOut } from './leftOut.ts';
import { tellOfLostPart, tellOfPart } from './partNames.ts';

/** Why a file cannot be converted at all. */
export class DamagedFileError extends Error {}
export class EncryptedFileError extends Error {}
/** It is whole, but of a program whose files nothing here reads. */
export class OldFileError extends Error {}

/** A part that goes into the binary as it is, with the kind of relationship by which it was found. */
export type KeptPart = TakenPart;

/** Takes the files of pictures. */
export interface MediaStore {
  write(name: string, bytes: Uint8Array): void;
  has(name: string): boolean;
  /** A metafile as a picture that browsers can show. */
  drawMetafile?(bytes: Uint8Array): string | undefined;
}

/** The first bytes of the container that encrypted files, and those of older programs, are. */
const compoundFile = [0xd0, 0xcf, 0x11, 0xe0];

/** What is saved is of the usual edition of the standard. */
const strictRelations = 'http://purl.oclc.org/ooxml/officeDocument/relationships/';
const transitionalRelations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/';

const usualParts: readonly PartType[] = Object.values(Types);

const isMetafile = /\.[ew]mf$/i;
const shownName = (name: string): string => name.replace(isMetafile, '.svg');

/** What people miss where nothing is found that a part refers to. */
const losses: Readonly<Record<string, string>> = {
  header: 'a header is lost',
  footer: 'a footer is lost',
  image: 'a picture is lost',
  chart: 'a chart is lost',
  drawing: 'a drawing is lost',
  diagramData: 'a drawing is lost',
  oleObject: 'an embedded object is lost',
  table: 'the settings of a table are lost',
  hyperlink: 'the address of a link is lost',
};

/** An entry of a list of relationships with a damaged name. */
const otherEntry = /<(?!(?:[\w.-]+:)?Relationship\s)[\w.:-]+(?=\s[^<>]*\sTarget=)/g;

const lastName = (uri: string): string => uri.slice(uri.lastIndexOf('/') + 1);

const namedLetters = /^<\?xml[^>]*encoding=["']([\w-]+)/i;

/** The text of a part. */
export function decodePart(bytes: Uint8Array, onLoss?: () => void): string {
  const head = String.fromCharCode(...bytes.subarray(0, 100));
  return decodeLetters(bytes, namedLetters.exec(head)?.[1], onLoss);
}

/** An office file that is being read. */
export class SourcePackage {
  readonly parts: OpenXmlPackage;
  readonly kept = new Map<string, KeptPart>();
  /** The parts that stand in the record of what they belong to. */
  private readonly taken = new Set<string>();
  readonly media: MediaStore;
  private readonly pictures = new Map<string, string>();
  /** Slides, in their order, with the names by which kept elements know the records that they become. */
  readonly records = new Map<string, string>();
  /** The relationships that somebody followed. */
  private readonly followed = new Set<OpenXmlRelationship>();
  private readonly archive: ZipArchive;
  readonly log: (line: string) => void;
  /** The parts that were compared with what the archive says of them. */
  private readonly checked = new Set<string>();
  /** The files that cannot be unpacked. */
  private readonly damaged = new Set<string>();
  private readonly loose: LooseParts;

  constructor(bytes: Uint8Array, media: MediaStore, log: (line: string) => void) {
    this.media = media;
    if (compoundFile.every((byte, index) => bytes[index] === byte)) {
      throw new EncryptedFileError('the file is encrypted, or of an older format');
    }
    const archive = ZipArchive.open(bytes);
    if (!archive) throw new DamagedFileError('the file is no package');
    this.archive = archive;
    this.log = log;
    this.parts = new OpenXmlPackage(this.withWholeLists(archive), undefined, (path) => {
      this.damaged.add(path);
      log(tellOfPart(path, 'isLeftOut'));
    });
    this.loose = new LooseParts(this.parts);
  }

  /** What says where all parts are, and what they are, is mended before anybody reads it. */
  private withWholeLists(archive: ZipArchive): PackageArchive {
    return {
      files: archive.files,
      addFile: (name, bytes) => archive.addFile(name, bytes),
      removeFile: (name) => archive.removeFile(name),
      getFile: (name, isShared) => {
        const bytes = archive.getRest(name, isShared);
        if (!bytes || !/\.rels$|^\[Content_Types\]/.test(name)) return bytes;
        const text = decodePart(bytes);
        const tell = (): void => this.log(tellOfPart(name, 'isDamaged'));
        const whole = mendXml(text, tell, bytes, true).replace(otherEntry, () => {
          tell();
          return '<Relationship';
        });
        return whole === text ? bytes : new TextEncoder().encode(whole);
      },
    };
  }

  /** The text of a part, mended where its tags don't fit; nothing for one that is missing or cannot be unpacked. */
  read(part: OpenXmlPart): string | undefined {
    const bytes = this.readBytes(part);
    return bytes && this.mend(part, bytes, (fault) => this.log(tellOfPart(part.path, fault)));
  }

  private mend({ path }: OpenXmlPart, bytes: Uint8Array, onFault: (fault: Fault) => void, isEnded = false): string {
    const isOlder = /\.vml$/i.test(path);
    const given = decodePart(bytes, () => onFault('isDamaged'));
    const text = isOlder ? withoutLineBreaks(given) : given;
    return mendXml(text, onFault, isOlder ? undefined : bytes, isEnded);
  }

  /** A part that goes on as it is; a damaged one is mended, or no other program opens what is saved. */
  private readToKeep(part: OpenXmlPart): Uint8Array | undefined {
    const bytes = this.readBytes(part);
    if (!bytes || !/\.(xml|vml)$/i.test(part.path)) return bytes;
    const faults: Fault[] = [];
    const mended = this.mend(part, bytes, (fault) => faults.push(fault), true);
    const declared = declarePrefixes(mended);
    if (declared !== mended) faults.push('isDamaged');
    const text = declared.replace(/^<\?xml[^>]*\?>/, '');
    for (const fault of faults) this.log(tellOfPart(part.path, fault));
    return faults.length > 0 && text.trim() ? new TextEncoder().encode(text) : bytes;
  }

  /** The same as it came, for who looks at the tags himself. */
  readRaw(part: OpenXmlPart): string | undefined {
    const bytes = this.readBytes(part);
    return bytes && decodePart(bytes);
  }

  readRoot(part: OpenXmlPart): XmlElement | undefined {
    const text = this.read(part);
    return text === undefined ? undefined : readXml(text);
  }

  readBytes(part: OpenXmlPart, isShared = false): Uint8Array | undefined {
    const bytes = this.parts.readFile(part.path, isShared) ?? undefined;
    if (bytes && !this.checked.has(part.path) && !this.archive.isIntact(part.path, bytes))
      this.log(tellOfPart(part.path, 'isDamaged'));
    this.checked.add(part.path);
    return bytes;
  }

  /**
   * The part that says what a file consists of.
   * @param make writes one in the place of a part that is lost, of the ids by which it knows the parts of a kind
   */
  mainPart(
    { filename, contentType }: PartType,
    make?: (
      idsOf: (kind: string) => readonly string[],
      file: SourcePackage,
      main: OpenXmlPart,
    ) => XmlElement | undefined,
  ): OpenXmlPart | undefined {
    const root = this.parts.getRootPart();
    const found = this.related(root, 'officeDocument') ?? this.parts.getPart(filename) ?? undefined;
    if (!make || (found && /<\w/.test(this.readRaw(found) ?? ''))) return found;
    const link = root.getRels().rels.find(({ relationshipType }) => relationshipType.endsWith('/officeDocument'));
    const part = this.parts.addPartWithoutRels(found?.uri ?? link?.targetFullName ?? filename, contentType);
    const content = make((kind) => this.loose.idsOf(part, kind), this, part);
    if (!content) return undefined;
    if (!this.damaged.has(part.path)) this.log(tellOfPart(part.path, 'isLost'));
    part.setData(writePart(content));
    this.checked.add(part.path);
    return part;
  }

  /**
   * The part at the end of a relationship of a kind; both editions of the standard end its address alike. After a look alone
   * it is kept as it is.
   */
  related(from: OpenXmlPart, kind: string, isLook = false): OpenXmlPart | undefined {
    let found = from.getRels().rels.find(({ relationshipType }) => relationshipType.endsWith(`/${kind}`));
    if (!found) {
      found = this.loose.find(from, kind);
      if (!found) return undefined;
      this.tellOfList(from);
    }
    if (!isLook) this.followed.add(found);
    return this.endOf(found);
  }

  /** The part that a relationship leads to. Where it is missing, that is told: its content is gone without a sign. */
  endOf(
    { relationshipType, targetMode, targetFullName }: OpenXmlRelationship,
    loss = tellOfLostPart(targetFullName),
  ): OpenXmlPart | undefined {
    if (targetMode === TargetMode.external) return undefined;
    const part = this.parts.getPart(targetFullName) ?? undefined;
    // Links lead to places within parts, too. Some programs write "NULL" where they mean none.
    const isNone = relationshipType.endsWith('/hyperlink') || targetFullName.endsWith('/NULL');
    if (!part && loss && !isNone) this.log(loss);
    return part;
  }

  /** Whether a file of the package's own is damaged or missing. */
  private isLost(path: string): boolean {
    return this.damaged.has(path) || !this.archive.has(path);
  }

  private tellOfList(owner: OpenXmlPart): void {
    const path = getRelsPartUriOfPart(owner.uri).slice(1);
    // What cannot be unpacked has been told.
    if (!this.damaged.has(path)) this.log(tellOfPart(path, this.isLost(path) ? 'isLost' : 'isDamaged'));
  }

  /** A relationship that the list of a part lacks, though the part names it. */
  findLost(owner: OpenXmlPart, id: string): OpenXmlRelationship | undefined {
    const read = (): string => decodePart(this.parts.readFile(owner.path) ?? new Uint8Array());
    const { found, lost } = this.loose.complete(owner, read);
    if (found.length > 0) this.tellOfList(owner);
    for (const kind of lost) if (losses[kind]) this.log(losses[kind]);
    return owner.getRelationship(id) ?? undefined;
  }

  /** The parts that have the usual names of their kind, in the order of their numbers. */
  numbered({ filename }: PartType): OpenXmlPart[] {
    const parts: OpenXmlPart[] = [];
    for (let number = 1; ; number++) {
      const part = this.parts.getPart(filename.replace('[N]', String(number)));
      if (!part || part === parts[0]) return parts;
      parts.push(part);
    }
  }

  follow(relation: OpenXmlRelationship): void {
    this.followed.add(relation);
  }

  /** The relationships of a part that nobody followed, but for those that the file does without after an edit. */
  unread(from: OpenXmlPart, told: ReadonlySet<string>): OpenXmlRelationship[] {
    return from.getRels().rels.filter((relation) => {
      const kind = relation.relationshipType.slice(relation.relationshipType.lastIndexOf('/') + 1);
      return !this.followed.has(relation) && !isRelationLeftOut(kind) && !told.has(kind);
    });
  }

  /** Copies a picture for the editor, and gives the name under which it lies there. */
  picture(part: OpenXmlPart): string | undefined {
    const known = this.pictures.get(part.uri);
    if (known !== undefined) return known;
    // Photos are most of a large file.
    const bytes = this.readBytes(part, true);
    if (!bytes) return undefined;
    if (isDamagedPicture(bytes)) this.log('a picture is damaged');
    // A metafile is drawn, and others are not, whatever their names say.
    const ending = pictureEnding(bytes);
    const given = lastName(part.uri);
    const isOther = ending !== undefined && isMetafile.test(`.${ending}`) !== isMetafile.test(given);
    const plain = isOther ? given.replace(/(\.\w+)?$/, `.${ending}`) : given;
    const drawn = isMetafile.test(plain) ? this.media.drawMetafile?.(bytes) : undefined;
    const isTaken = (name: string): boolean => this.media.has(name) || this.media.has(shownName(name));
    let name = plain;
    for (let i = 2; isTaken(name); i++) name = `${i}_${plain}`;
    this.media.write(name, bytes);
    // The editor looks for a picture of the same name in the place of a metafile.
    if (drawn) this.media.write(shownName(name), new TextEncoder().encode(drawn));
    const lines = isPict(bytes) ? shownPict(bytes) : undefined;
    const shown = lines && isEmf(lines) ? this.media.drawMetafile?.(lines) : undefined;
    if (shown) this.media.write(nameOfDrawnPict(name), new TextEncoder().encode(shown));
    this.pictures.set(part.uri, name);
    return name;
  }

  /** The content type of a part; where the list of them is damaged, its relationship tells it. */
  private typeOf(part: OpenXmlPart, relation: string): string {
    const usual = this.isLost('[Content_Types].xml')
      ? usualParts.find(({ relationType }) => relationType === relation)?.contentType
      : undefined;
    return usual ?? part.contentType ?? '';
  }

  /** Gives a part to a record, which is all that has it then; nothing where it needs others. */
  take(part: OpenXmlPart, relation: string): KeptPart | undefined {
    const bytes = this.parts.getPart(getRelsPartUriOfPart(part.uri)) ? undefined : this.readToKeep(part);
    if (!bytes) return undefined;
    const usual = relation.replace(strictRelations, transitionalRelations);
    this.taken.add(part.uri);
    return { name: part.uri, contentType: this.typeOf(part, usual), relation: usual, bytes };
  }

  /** Keeps a part as it is, with all that its relationships lead to. */
  keep(part: OpenXmlPart, relation: string): void {
    if (this.taken.has(part.uri)) return;
    const known = this.kept.get(part.uri);
    const usual = relation.replace(strictRelations, transitionalRelations);
    if (known) known.relation ||= usual;
    const bytes = known ? undefined : this.readToKeep(part);
    if (!bytes) return;
    this.kept.set(part.uri, { name: part.uri, contentType: this.typeOf(part, usual), relation: usual, bytes });
    const relations = this.parts.getPart(getRelsPartUriOfPart(part.uri));
    if (!relations) return;
    this.keep(relations, '');
    for (const { targetMode, targetFullName } of part.getRels().rels) {
      const target = targetMode === TargetMode.external ? null : this.parts.getPart(targetFullName);
      if (target) this.keep(target, '');
    }
  }
}

/** The relationships of one part, found by their ids. */
export class PartLinks implements SourceLinks {
  private readonly file: SourcePackage;
  private readonly owner: OpenXmlPart;
  private readonly relations: ReadonlyMap<string, OpenXmlRelationship>;

  constructor(file: SourcePackage, part: OpenXmlPart) {
    this.file = file;
    this.owner = part;
    this.relations = new Map(part.getRels().rels.map((relation) => [relation.relationshipId, relation]));
  }

  get isEmpty(): boolean {
    return this.relations.size === 0;
  }

  private find(id: string): OpenXmlRelationship | undefined {
    const relation = this.relations.get(id) ?? (id ? this.file.findLost(this.owner, id) : undefined);
    if (relation) this.file.follow(relation);
    return relation;
  }

  keepUnread(told: ReadonlySet<string> = new Set()): KeptLink[] {
    return this.file.unread(this.owner, told).flatMap(({ relationshipId, relationshipType }) => {
      const name = this.keep(relationshipId);
      return name === undefined ? [] : [{ name, relation: relationshipType }];
    });
  }

  part(id: string, isLook = false): OpenXmlPart | undefined {
    const relation = isLook ? this.relations.get(id) : this.find(id);
    return relation && this.file.endOf(relation);
  }

  open(id: string, isLook = false): (SourcePart & { readonly links: PartLinks }) | undefined {
    const part = this.part(id, isLook);
    if (!part) return undefined;
    const { file } = this;
    return {
      links: new PartLinks(file, part),
      readBytes: () => file.readBytes(part),
      readRoot: () => file.readRoot(part),
    };
  }

  idsOf(relation: string): readonly string[] {
    // Both editions of the standard end its address alike.
    const kind = relation.slice(relation.lastIndexOf('/'));
    return [...this.relations].flatMap(([id, { relationshipType }]) => (relationshipType.endsWith(kind) ? [id] : []));
  }

  target(id: string, isLook = false): string | undefined {
    return (isLook ? this.relations.get(id) : this.find(id))?.targetFullName;
  }

  slide(id: string): number | undefined {
    const place = [...this.file.records.keys()].indexOf(this.part(id)?.uri ?? '');
    return place < 0 ? undefined : place;
  }

  picture(id: string): string | undefined {
    const relation = this.find(id);
    // A picture that lies elsewhere is known by its address.
    if (relation?.targetMode === TargetMode.external) return relation.targetFullName;
    const part = relation && this.file.endOf(relation, 'a picture is lost');
    return part && this.file.picture(part);
  }

  take(id: string): KeptPart | undefined {
    const part = this.part(id);
    return part && this.file.take(part, this.find(id)!.relationshipType);
  }

  keep(id: string): string | undefined {
    const relation = this.find(id);
    // What leads to a place in the document itself names no part, either.
    if (relation?.targetMode === TargetMode.external || relation?.target.startsWith('#'))
      return `${relation.relationshipType} ${relation.target}`;
    const part = this.part(id);
    const record = part && this.file.records.get(part.uri);
    if (record) return record;
    if (part) this.file.keep(part, relation!.relationshipType);
    return part?.uri;
  }
}
