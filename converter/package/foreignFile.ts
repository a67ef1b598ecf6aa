import { isDamagedPicture } from '../pictures/isDamagedPicture.ts';
import { isPict, shownPict } from '../pictures/pict.ts';
import type { MediaStore } from './SourcePackage.ts';
import type { PictureSource } from './TargetPackage.ts';

type Log = (line: string) => void;
type ToBinary = (bytes: Uint8Array, media: MediaStore, log: Log) => Uint8Array;

/** Files of other formats are first turned into a package of the open standard, which is then read like any other. */
export const throughPackage =
  (toPackage: (bytes: Uint8Array, log: Log) => Uint8Array, toBinary: ToBinary): ToBinary =>
  (bytes, media, log) =>
    toBinary(toPackage(bytes, log), media, log);

const endings: readonly (readonly [ending: string, ...start: readonly number[]])[] = [
  ['png', 0x89, 0x50, 0x4e, 0x47],
  ['jpg', 0xff, 0xd8],
  ['gif', 0x47, 0x49, 0x46],
  ['bmp', 0x42, 0x4d],
  ['wmf', 0xd7, 0xcd, 0xc6, 0x9a],
  ['wmf', 0x01, 0x00, 0x09, 0x00],
  ['emf', 0x01, 0x00, 0x00, 0x00],
  ['tiff', 0x49, 0x49, 0x2a, 0x00],
  ['tiff', 0x4d, 0x4d, 0x00, 0x2a],
  ['svg', 0x3c],
];

/** The ending that the name of a picture should have, by its first bytes. */
export const pictureEnding = (bytes: Uint8Array): string | undefined =>
  endings.find(([, ...start]) => start.every((byte, index) => bytes[index] === byte))?.[0];

/** The pictures found in a file, for the package that is made of it. */
export class FoundPictures {
  private readonly pictures = new Map<string, Uint8Array>();
  private readonly names = new Map<Uint8Array, string>();
  private readonly log: Log;

  constructor(log: Log) {
    this.log = log;
  }

  /** Gives the name under which the package takes the picture; nothing for bytes that are no picture. */
  add(bytes: Uint8Array): string | undefined {
    const known = this.names.get(bytes);
    if (known) return known;
    if (isPict(bytes)) return this.addShown(bytes, shownPict(bytes));
    const ending = pictureEnding(bytes);
    if (!ending) return undefined;
    if (isDamagedPicture(bytes)) this.log('a picture is damaged');
    const name = `image${this.pictures.size + 1}.${ending}`;
    this.pictures.set(name, bytes);
    this.names.set(bytes, name);
    return name;
  }

  /** Of a picture that programs know no longer, what they can show. */
  private addShown(bytes: Uint8Array, shown: Uint8Array | undefined): string | undefined {
    const name = shown && this.add(shown);
    if (name) this.names.set(bytes, name);
    return name;
  }

  /** The same for a film or a sound, whose name tells its format. */
  addMedia(bytes: Uint8Array, ending: string): string {
    const name = this.names.get(bytes) ?? `media${this.pictures.size + 1}.${ending}`;
    this.pictures.set(name, bytes);
    this.names.set(bytes, name);
    return name;
  }

  readonly source: PictureSource = (name) => this.pictures.get(name);
}
