import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { GetMimeType } from '#pravik/common/xml/package/partTypes.ts';
import { CompoundFile } from '../../compound/CompoundFile.ts';
import { packer, packFile, programOf } from '../../compound/embeddedFile.ts';
import type { EmbeddedObject } from '../../package/embeddedPart.ts';
import { FoundPictures } from '../../package/foreignFile.ts';
import { tellOfPart } from '../../package/partNames.ts';
import { DamagedFileError, decodePart, EncryptedFileError } from '../../package/SourcePackage.ts';
import { standInPicture } from '../../pictures/standInPicture.ts';
import { type Fault, mendXml } from '../../xml/mendXml.ts';
import { documentInFolder, firstLines } from './embeddedDocuments.ts';
import { type OdfElement, readOdf } from './OdfElement.ts';
import { StyleSheet } from './StyleSheet.ts';

const contentName = 'content.xml';
const lostPicture = 'a picture is lost';

const macroFile = /^(Basic\/.+\/(?!script-lb\.|dialog-lb\.)[^/]+\.xml|Scripts\/.+\.(py|js|bsh))$/;
/** New modules begin with one that does nothing. */
const hasMacro = (text = ''): boolean =>
  /\b(sub|function|def)\s+\w/i.test(text.replace(/\bsub\s+main\s+end\s+sub\b/gi, ''));

interface Media {
  readonly name: string;
  readonly picture: string;
  readonly isVideo: boolean;
}

export interface EmbeddedPart {
  readonly content: OdfElement;
  readonly styles: StyleSheet;
}

/** An open-document file that is being read. */
export class OdfPackage {
  readonly content: OdfElement;
  readonly styles: OdfElement | undefined;
  readonly settings: OdfElement | undefined;
  readonly meta: OdfElement | undefined;
  readonly pictures: FoundPictures;
  /** The styles for what stands in the document itself, and for what stands on master pages. */
  readonly contentStyles: StyleSheet;
  readonly masterStyles: StyleSheet;
  /** The master pages by their names. */
  readonly masters = new Map<string, OdfElement>();
  /** The names of the sheets of a workbook; none in other documents. */
  readonly sheetNames: ReadonlySet<string>;
  readonly log: (line: string) => void;
  private readonly archive: ZipArchive;
  /** The document itself, where all of it is one text and no package. */
  private readonly flat: OdfElement | undefined;
  private readonly cutOff = new Set<string>();
  private readonly found = new Map<string, string | undefined>();

  constructor(bytes: Uint8Array, log: (line: string) => void) {
    this.log = log;
    const archive = ZipArchive.open(bytes);
    this.flat = archive ? undefined : this.readFlat(bytes);
    if (!archive && !this.flat) throw new DamagedFileError('the file is no package');
    this.archive = archive ?? new ZipArchive();
    this.pictures = new FoundPictures(log);
    const manifest = this.text('META-INF/manifest.xml') ?? '';
    if (manifest.includes('encryption-data')) throw new EncryptedFileError('the file is encrypted');
    // Without its styles a document lacks its headers, too.
    if (/full-path="styles\.xml"/.test(manifest) && !this.archive.has('styles.xml'))
      log(tellOfPart('styles.xml', 'isLost'));
    const content = this.part(contentName);
    if (!content) throw new DamagedFileError('the package holds no document');
    this.content = content;
    const sheets = content.child('office:body')?.child('office:spreadsheet')?.all('table:table') ?? [];
    this.sheetNames = new Set(sheets.map((sheet) => sheet.get('table:name') ?? ''));
    this.styles = this.part('styles.xml');
    this.settings = this.part('settings.xml');
    this.meta = this.part('meta.xml');
    this.contentStyles = new StyleSheet(this.styles, content, () => this.log('a part of the formatting is lost'));
    this.masterStyles = new StyleSheet(this.styles, this.styles);
    for (const master of this.styles?.child('office:master-styles')?.all('style:master-page') ?? []) {
      this.masters.set(master.get('style:name') ?? '', master);
    }
    // No other program runs them.
    if (this.archive.files.some((name) => macroFile.test(name) && hasMacro(this.text(name))))
      log('its macros are left out');
  }

  /** What the document is made of; a file of another kind has no such element. */
  body(kind: string): OdfElement {
    const body = this.content.child('office:body')?.child(kind);
    if (!body || (this.cutOff.has(contentName) && body.children.length === 0))
      throw new DamagedFileError(`the file holds no ${kind}`);
    return body;
  }

  /** The form of the pages of a master. */
  pageLayout(master: string | undefined): OdfElement | undefined {
    const name = this.masters.get(master ?? '')?.get('style:page-layout-name');
    return this.masterStyles.find('style:page-layout', name);
  }

  /** A setting by its name, wherever it stands: of the document, or of one within it. */
  setting(name: string, object?: OdfElement): string | undefined {
    const settings = object ? this.part(`${folderOf(object)}/settings.xml`) : this.settings;
    for (const item of settings?.descendants('config:config-item') ?? []) {
      if (item.get('config:name') === name) return item.text;
    }
    return undefined;
  }

  /** The name under which the new package knows a picture. */
  picture(image: OdfElement): string | undefined {
    const name = this.readablePicture(image);
    if (!name) this.log(lostPicture);
    return name;
  }

  private readablePicture(image: OdfElement): string | undefined {
    const data = image.child('office:binary-data');
    const address = image.get('xlink:href') ?? '';
    if (data) return this.pictures.add(Base64.decode(data.text.replace(/\s+/g, '')));
    if (/^(https?|file):/i.test(address)) return address;
    if (this.found.has(address)) return this.found.get(address);
    const bytes = this.bytes(decodeAddress(address).replace(/^\.\//, ''));
    const name = bytes && this.pictures.add(bytes);
    this.found.set(address, name);
    return name;
  }

  /** A document within this one, which lies in the frame itself or in a folder of its own. */
  embedded(object: OdfElement | undefined): EmbeddedPart | undefined {
    const inside = object?.child('office:document');
    const folder = folderOf(object);
    const content = inside ?? (folder ? this.part(`${folder}/content.xml`) : undefined);
    const styles = inside ?? (content && this.part(`${folder}/styles.xml`));
    return content && { content, styles: new StyleSheet(styles, content) };
  }

  /**
   * A frame can hold one picture in several forms: drawings in the newest format come last. That of an object which nobody
   * else can read is replaced by what its document begins with.
   */
  pictureOf(
    frame: OdfElement,
    object: EmbeddedObject | undefined,
    { width, height }: { readonly width: number; readonly height: number },
  ): string | undefined {
    const images = frame.all('draw:image');
    const names = images.flatMap((image) => this.readablePicture(image) ?? []);
    const name = names.find((one) => !one.endsWith('.svg')) ?? names[0];
    if (name) return name;
    if (object) return this.pictures.add(standInPicture(this.firstLinesIn(frame), width, height));
    if (images.length > 0) this.log(lostPicture);
    // A picture that lies elsewhere, or is gone, leaves its place and its name.
    const address = images.find((image) => image.get('xlink:href'))?.get('xlink:href');
    return address && this.pictures.add(standInPicture([[decodeAddress(address).replace(/^.*\//, '')]], width, height));
  }

  private firstLinesIn(frame: OdfElement): string[][] {
    const content = this.embedded(frame.child('draw:object'))?.content;
    if (content) return firstLines(content);
    const media = this.mediaAddress(frame);
    return media ? [[media.replace(/^.*\//, '')]] : [];
  }

  /** What another program made, a film, or a document of another kind, which a frame shows by a picture. */
  objectOf(frame: OdfElement): EmbeddedObject | undefined {
    const foreign = frame.child('draw:object-ole');
    const data = foreign?.child('office:binary-data');
    const bytes = data
      ? Base64.decode(data.text.replace(/\s+/g, ''))
      : this.bytes(decodeAddress(foreign?.get('xlink:href') ?? '').replace(/^\.\//, ''));
    if (bytes && CompoundFile.isCompound(bytes)) return { program: programOf(bytes), bytes };
    const folder = folderOf(frame.child('draw:object'));
    const content = folder ? this.part(`${folder}/content.xml`) : undefined;
    const media = this.mediaAddress(frame);
    const film = media ? this.bytes(media) : undefined;
    if (film) return { program: packer.name, bytes: packFile(media!, film) };
    return content && documentInFolder(this.archive.files, (name) => this.bytes(name), folder, content);
  }

  /** Tells of drawings that nobody has flat. */
  readonly loseScene = (): void => this.log('a drawing in three dimensions is lost');

  /** Where the film or the sound lies that a frame plays; nothing for one outside of the file. */
  private mediaAddress(frame: OdfElement): string | undefined {
    return this.addressInside(frame.child('draw:plugin'));
  }

  private addressInside(link: OdfElement | undefined): string | undefined {
    const address = decodeAddress(link?.get('xlink:href') ?? '').replace(/^\.\//, '');
    return /^\w+:/.test(address) || !/\.\w+$/.test(address) ? undefined : address;
  }

  /** The film or the sound that a frame plays, and the picture that stands for it. */
  mediaOf(frame: OdfElement, size: { readonly width: number; readonly height: number }): Media | undefined {
    const address = this.mediaAddress(frame);
    const name = address === undefined ? undefined : this.mediaAt(address);
    if (address === undefined || !name) return undefined;
    const picture =
      frame.all('draw:image').flatMap((image) => this.readablePicture(image) ?? [])[0] ??
      this.pictures.add(standInPicture([[address.replace(/^.*\//, '')]], size.width, size.height));
    const isVideo = GetMimeType(endingOf(address)).startsWith('video');
    return picture === undefined ? undefined : { name, picture, isVideo };
  }

  /** The sound that a click or a new slide plays, and what it is called. */
  soundOf(link: OdfElement | undefined): { readonly media: string; readonly name: string } | undefined {
    const address = this.addressInside(link);
    const media = address === undefined ? undefined : this.mediaAt(address);
    return media ? { media, name: address!.replace(/^.*\//, '') } : undefined;
  }

  private mediaAt(address: string): string | undefined {
    const known = this.found.get(address);
    if (known) return known;
    const bytes = this.bytes(address);
    const name = bytes && this.pictures.addMedia(bytes, endingOf(address));
    if (name) this.found.set(address, name);
    return name;
  }

  private bytes(name: string): Uint8Array | undefined {
    try {
      const bytes = this.archive.getRest(name) ?? undefined;
      if (bytes && !this.archive.isIntact(name, bytes)) this.log(tellOfPart(name, 'isDamaged'));
      return bytes;
    } catch {
      this.log(tellOfPart(name, 'isLeftOut'));
      return undefined;
    }
  }

  private text(name: string): string | undefined {
    const bytes = this.bytes(name);
    return bytes && new TextDecoder().decode(bytes);
  }

  private read(name: string, bytes: Uint8Array): OdfElement | undefined {
    const onFault = (fault: Fault): void => this.log(tellOfPart(name, fault));
    const text = decodePart(bytes, () => onFault('isDamaged'));
    const whole = mendXml(text, onFault, bytes);
    return readOdf(whole, () => this.cutOff.add(name));
  }

  private readFlat(bytes: Uint8Array): OdfElement | undefined {
    const start = new TextDecoder().decode(bytes.subarray(0, 4096));
    if (!/^\s*</.test(start)) return undefined;
    const root = this.read(contentName, bytes);
    return root?.name === 'office:document' ? root : undefined;
  }

  private part(name: string): OdfElement | undefined {
    if (this.flat) return name.includes('/') ? undefined : this.flat;
    const bytes = this.bytes(name);
    return bytes && this.read(name, bytes);
  }
}

const endingOf = (address: string): string => /\w+$/.exec(address)![0].toLowerCase();

/** Where a document within this one lies. */
const folderOf = (object: OdfElement | undefined): string =>
  decodeAddress(object?.get('xlink:href') ?? '').replace(/^\.\/|\/$/g, '');

function decodeAddress(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}
