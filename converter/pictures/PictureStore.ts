import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import type { Picture } from '../drawing/Surface.ts';
import type { ConverterFileSystem } from '../FileSystem.ts';
import type { PdfDocument } from '../pdf/PdfDocument.ts';
import { cropPicture, type PartOfPicture } from './cropPicture.ts';
import { readDataUrl } from './dataUrl.ts';
import { loadPicture } from './loadPicture.ts';

const base64Text = /^[A-Za-z0-9+/\s]{32,}={0,2}\s*$/;

const wholePicture: PartOfPicture = { left: 0, top: 0, right: 1, bottom: 1 };

/** The pictures that a print stream names: files of the media folder, or data in the stream itself. */
export class PictureStore {
  private readonly pictures = new Map<string, Picture | undefined>();
  private readonly parts = new Map<string, { picture: Picture | undefined; part: PartOfPicture }>();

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

  /** What is seen of a cropped picture, with the part that it is. */
  getPart(path: string, part: PartOfPicture): { picture: Picture | undefined; part: PartOfPicture } {
    const key = [part.left, part.top, part.right, part.bottom, path].join(' ');
    let known = this.parts.get(key);
    if (!known) {
      const file = this.read(path);
      const cut = file && cropPicture(file, part);
      const picture = cut && loadPicture(this.document, cut.file, this.log);
      known = picture ? { picture, part: cut.part } : { picture: this.get(path), part: wholePicture };
      this.parts.set(key, known);
    }
    return known;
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
