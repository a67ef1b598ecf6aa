import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { signOfLongWork } from '#pravik/common/base/signOfLife.ts';
import type { Picture } from '../drawing/Surface.ts';
import type { ConverterFileSystem } from '../FileSystem.ts';
import { expectPicture, putPicture } from '../pdf/images.ts';
import type { PdfDocument } from '../pdf/PdfDocument.ts';
import type { PdfPicture } from '../pdf/PdfPicture.ts';
import { cropPicture, hasPixels, type PartOfPicture } from './cropPicture.ts';
import { readDataUrl } from './dataUrl.ts';
import { loadPicture } from './loadPicture.ts';

const base64Text = /^[A-Za-z0-9+/\s]{32,}={0,2}\s*$/;

const wholePicture: PartOfPicture = { left: 0, top: 0, right: 1, bottom: 1 };

interface CroppedPicture {
  readonly picture: PdfPicture;
  /** What pages show of it, by its edges. */
  readonly parts: Map<string, PartOfPicture>;
}

/** The pictures that a print stream names: files of the media folder, or data in the stream itself. */
export class PictureStore {
  private readonly pictures = new Map<string, Picture | undefined>();
  private readonly cropped = new Map<string, CroppedPicture>();

  constructor(
    private readonly document: PdfDocument,
    private readonly fs: ConverterFileSystem,
    private readonly folder: string,
    private readonly log: (line: string) => void,
  ) {}

  /** The picture, ready to be drawn. One that is missing or damaged is told once and left out. */
  get(path: string): Picture | undefined {
    if (this.pictures.has(path)) return this.pictures.get(path);
    const short = path.length > 80 ? `${path.slice(0, 80)}…` : path;
    let picture: Picture | undefined;
    const bytes = this.read(path);
    if (!bytes) this.log(`the picture ${short} is missing`);
    else {
      picture = loadPicture(this.document, bytes, (reason) => this.log(`the picture ${short} is left out: ${reason}`));
    }
    this.pictures.set(path, picture);
    return picture;
  }

  /** A cropped picture, to be drawn as if it were whole: which pixels the PDF gets of it is known behind the last page. */
  getPart(path: string, part: PartOfPicture): Picture | undefined {
    const { left, top, right, bottom } = part;
    const isSeen = Math.min(1, right) > Math.max(0, left) && Math.min(1, bottom) > Math.max(0, top);
    const cropped = isSeen && this.findCropped(path);
    if (!cropped) return this.get(path);
    cropped.parts.set([left, top, right, bottom].join(' '), part);
    return cropped.picture;
  }

  /** A picture that can be cut; nothing where a page has shown all of it. */
  private findCropped(path: string): CroppedPicture | undefined {
    const file = this.cropped.has(path) || this.pictures.has(path) ? undefined : this.read(path);
    if (file && hasPixels(file)) this.cropped.set(path, { picture: expectPicture(this.document), parts: new Map() });
    return this.cropped.get(path);
  }

  /** Adds what is seen of the cropped pictures. */
  finish(): void {
    for (const [path, { picture, parts }] of this.cropped) {
      signOfLongWork();
      // Where a page shows all of it, nothing is hidden.
      const file = this.pictures.has(path) ? undefined : this.read(path);
      const cut = file && cropPicture(this.document, file, [...parts.values()]);
      putPicture(this.document, picture, cut?.picture ?? this.get(path), cut?.part ?? wholePicture);
    }
  }

  private file(name: string): Uint8Array | undefined {
    const path = `${this.folder}/${name}`;
    return this.fs.exists(path) && !this.fs.isFolder(path) ? this.fs.read(path) : undefined;
  }

  private read(path: string): Uint8Array | undefined {
    const data = readDataUrl(path);
    if (data) return data;
    // A document's files are known by their last name, whatever address they were shown from.
    const name = path.split(/[?#]/, 1)[0]!.split(/[/\\]/).at(-1)!;
    if (name === '' || name === '.' || name === '..') return undefined;
    const stem = name.replace(/\.svg$/i, '');
    // An SVG that was made from a metafile is drawn from that.
    const metafile = stem === name ? undefined : (this.file(`${stem}.wmf`) ?? this.file(`${stem}.emf`));
    return metafile ?? this.file(name) ?? (base64Text.test(path) ? Base64.decode(path) : undefined);
  }
}
