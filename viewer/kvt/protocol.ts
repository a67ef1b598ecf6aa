// What the converter worker and its client say to each other.
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import type { FontFiles, PictureText } from '#pravik/common/graphics/print/UsedFonts.ts';
import type { UserFont } from '../fonts/local-fonts.ts';
import type { DocumentScan } from './prepare-package.ts';
import type { Reservation } from './reservation.ts';
import type { FileSignature } from './signatures.ts';

/** The user's own font files carry this prefix in the converter: they change with the document, the others stay. */
export const LOCAL_FONT_PREFIX = 'user-font-';

export type Files = ReadonlyMap<string, Uint8Array>;

/** What is read only where it is needed: most of a document lies in its pictures. */
export type Readable = Uint8Array | Blob;

export interface InitMessage {
  type: 'init';
  /** The address that the worker's other addresses count from. */
  base: string;
  /** How many threads the converter may use. */
  threads: number;
}

export interface FontsMessage {
  type: 'fonts';
  base: string;
  files: readonly string[];
  /** The bytes of those that somebody has. */
  held?: FontFiles | undefined;
}

export interface LocalFontsMessage {
  type: 'localFonts';
  files: Files;
}

export interface ConvertMessage {
  type: 'convert';
  inputName: string;
  input: Readable;
  /** Extra files by their path under the working folder. */
  files?: ReadonlyMap<string, Readable>;
  /** Brings the rest of a print stream: bytes, and at the end whether it is complete. */
  more?: MessagePort | undefined;
  paramsXml: string;
  outputName: string;
  /**
   * The input comes from outside: its package is repaired first. `fonts` asks for what is needed to bring its fonts along.
   * `file` is the input once more, as it stays with the page.
   */
  prepare?: { fonts: boolean; hasUserFonts: boolean; file?: Blob };
  /** The output leaves the system: text that was moved to private characters, here or earlier, moves back. */
  restore?: { hasAliases: boolean };
  /** The output opens with this password alone. */
  password?: string | undefined;
}

export interface DecryptMessage {
  type: 'decrypt';
  input: Uint8Array;
  password: string;
}

/** Asks what drawn pictures write. */
export interface DrawnTextsMessage {
  type: 'drawnTexts';
  pictures: readonly Readable[];
}

/** The worker gets what it will need for some formats; without them, nobody waits, and it gets all that is left. */
export interface ReadAheadMessage {
  type: 'readAhead';
  formats?: readonly string[];
}

export type KvtMessage =
  | InitMessage
  | FontsMessage
  | LocalFontsMessage
  | ConvertMessage
  | DecryptMessage
  | ReadAheadMessage
  | DrawnTextsMessage;

export interface InitResult {
  threads: number;
}

export interface FontsResult {
  /** Files fetched now, their size, and all files loaded so far. */
  loaded: number;
  bytes: number;
  total: number;
  /** Those that did not come, and why. */
  missing: ReadonlyMap<string, string>;
}

export interface LocalFontsResult {
  count: number;
  bytes: number;
}

/** What was found in a file from outside before it was converted. */
export interface PreparedInput {
  /** The repaired file, where there was anything to mend. */
  file: Blob | null;
  /** Text of the file was moved to private characters, which must not leave the system. */
  hasAliases: boolean;
  /** The font files that it brings with it. */
  fonts: UserFont[];
  signatures: readonly FileSignature[];
  /** Who may change it knows the password to this. */
  reservation: Reservation | null;
  /** What is shown in place of pictures that would take all memory, or that browsers do not know or turn, by their names. */
  standIns: ReadonlyMap<string, Blob>;
  /** Which fonts its text needs; only where there are files to choose from. */
  scan: DocumentScan | null;
  /** It has macros of other programs. */
  hasMacros: boolean;
  /** What it had lost already, as of a conversion. */
  losses: readonly string[];
}

export interface ConvertResult {
  exitCode: number;
  convertMs: number;
  output: Uint8Array<ArrayBuffer> | null;
  /** What the converter wrote into the media folder, by path in it. */
  media: Map<string, Blob>;
  /** The last lines that the converter printed. */
  log: string[];
  /** What the output lacks of the input, because it is damaged there: a plain sentence for each. */
  losses: string[];
  /** For an input that was to be prepared. */
  prepared?: PreparedInput;
}

export interface DecryptResult {
  result: 'open' | 'wrongPassword' | 'damaged' | 'unknown';
  /** The file that was encrypted. */
  bytes: Uint8Array<ArrayBuffer> | null;
  /** Whether it is as whoever had the password left it. */
  isIntact: boolean;
}

export interface KvtResults {
  init: InitResult;
  fonts: FontsResult;
  localFonts: LocalFontsResult;
  convert: ConvertResult;
  decrypt: DecryptResult;
  readAhead: { isAhead: boolean };
  drawnTexts: { texts: readonly PictureText[] };
}

export interface KvtFailure {
  id: number;
  ok: false;
  error: string;
  log: string[];
  /** The converter itself broke off: it cannot be used any more. */
  aborted: boolean;
}

/** What it says while it converts: the fonts that the document will ask for first. */
export interface ExpectedFonts {
  id: number;
  fonts: readonly NamedFace[];
}

export type KvtReply = KvtFailure | ({ id: number; ok: true } & KvtResults[keyof KvtResults]);
