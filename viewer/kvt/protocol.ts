// What the converter worker and its client say to each other.

/** The user's own font files carry this prefix in the converter: they change with the document, the others stay. */
export const LOCAL_FONT_PREFIX = 'user-font-';

export type Files = ReadonlyMap<string, Uint8Array>;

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
}

export interface LocalFontsMessage {
  type: 'localFonts';
  files: Files;
}

export interface ConvertMessage {
  type: 'convert';
  inputName: string;
  input: Uint8Array;
  /** Extra files by their path under the working folder. */
  files?: Files;
  paramsXml: string;
  outputName: string;
}

export type KvtMessage = InitMessage | FontsMessage | LocalFontsMessage | ConvertMessage;

export interface InitResult {
  threads: number;
}

export interface FontsResult {
  /** Files fetched now, their size, and all files loaded so far. */
  loaded: number;
  bytes: number;
  total: number;
}

export interface LocalFontsResult {
  count: number;
  bytes: number;
}

export interface ConvertResult {
  exitCode: number;
  convertMs: number;
  output: Uint8Array<ArrayBuffer> | null;
  /** What the converter wrote into the media folder, by path in it. */
  media: Map<string, Uint8Array<ArrayBuffer>>;
  /** The last lines that the converter printed. */
  log: string[];
  /** What the output lacks of the input, because it is damaged there: a plain sentence for each. */
  losses: string[];
}

export interface KvtResults {
  init: InitResult;
  fonts: FontsResult;
  localFonts: LocalFontsResult;
  convert: ConvertResult;
}

export interface KvtFailure {
  id: number;
  ok: false;
  error: string;
  log: string[];
  /** The converter itself broke off: it cannot be used any more. */
  aborted: boolean;
}

export type KvtReply = KvtFailure | ({ id: number; ok: true } & KvtResults[keyof KvtResults]);
