import type { TextChoice } from '#converter/parameters.ts';
import type { DocumentType } from '#pravik/common/base/codes/fileFormats.ts';
import type { FontFiles } from '#pravik/common/graphics/print/UsedFonts.ts';
import { version } from '../package.json';
import type { ComingPages } from './ComingPages.ts';
import type { InstalledFonts } from './fonts/install-local-fonts.ts';
import type { LocalFonts } from './fonts/local-fonts.ts';
import type { KvtState } from './kvt/kvt.ts';
import type { FileSignature } from './kvt/signatures.ts';
import type { OwnersPasswords } from './pdf-files.ts';
import type { StageEditor } from './StageEditor.ts';
import type { SavedFile } from './saving.ts';

/** The viewer's tag: a message without it is meant for somebody else. */
export const TAG = 'tembrel';
export const VERSION = version;

/** The address of the system's pages, from which fonts and scripts are resolved. */
export const ROOT = new URL('../', location.href).href;

/** The user under whose name the editor works and every lock is granted. */
export const USER_ID = 'viewer-user';

/** The viewer runs in a frame of a host page. */
export const embedded = window.parent !== window;

export type Phase = 'none' | 'repairing' | 'converting' | 'loading' | 'ready' | 'failed';

export const state = {
  /** Where the open document is on its way. */
  phase: 'none' as Phase,
  /** The text of the last failure. */
  error: null as string | null,
  /** Durations in milliseconds. */
  timings: {} as Record<string, number>,
  kvt: 'starting' as KvtState,
  modified: false,
};

export interface OpenDocument {
  name: string;
  ext: string;
  docType: DocumentType;
  /** The extension of the file that it is saved as. */
  savedAs: string;
  /** The document's file, as the converter reads it. */
  content: Blob;
  /** Text of the file was moved to private characters, which must not leave the system. */
  hasAliases: boolean;
  editorBin: Uint8Array<ArrayBuffer>;
  binUrl: string;
  media: Map<string, Blob>;
  mediaUrls: Map<string, string>;
  /** What pages show in place of pictures that they would not show, by its address. */
  standIns?: ReadonlyMap<string, Blob>;
  /** Pictures are gone: nobody can make its file. */
  lacksFiles?: boolean;
  /** Pictures whose fonts were pointed at the substitute math fonts. */
  mathPictures: number;
  local?: LocalFonts & Partial<InstalledFonts>;
  /** What the file has lost by damage, a plain sentence for each. */
  losses: readonly string[];
  /** A damaged file as it came. */
  original?: Blob;
  /** Who has signed the file. They hold until it is changed. */
  signatures: readonly FileSignature[];
  /** What was signed of a PDF file stays in it, with what is added behind that. */
  keepsSigned?: boolean;
  /** The signatures of the PDF file that was made last. */
  madeSignatures?: readonly FileSignature[];
  /** The file as it was signed here: it holds more than the one that was opened. */
  signedFile?: Blob;
  /** With what the document's file opens. It is kept nowhere else. */
  password?: string | undefined;
  /** With what the file opens that somebody has. */
  keptPassword?: string | undefined;
  /** How a file of plain text is read. */
  text?: TextChoice | undefined;
  /** The owner of the file lets nobody do more. */
  onlyFor?: 'fill' | 'view' | undefined;
  /** A PDF file whose owner lets others do less than he may. */
  hasOwner?: boolean;
  /** Opens it again for him, with what was done so far. */
  openAsOwner?(known: OwnersPasswords): Promise<void>;
  /** Makes the file of a document that no conversion makes: a PDF file. It takes what it needs at once. */
  makeFile?(isTypingLeft?: boolean): Promise<Uint8Array<ArrayBuffer>>;
  /** The host takes copies and what is made of the document. */
  hasKeeper?: boolean;
  /** Somebody has a newer file than `content`, or will have one. */
  isOutdated?: boolean;
  /** Which file somebody has. */
  file: string;
  /** It holds work that was got back, and that nobody has yet. */
  isUnsaved?: boolean;
}

/** Whether nobody may read the document without its password: nothing of it lies open on the device. */
export const hasSecrets = ({ password, keptPassword }: OpenDocument): boolean =>
  password !== undefined || keptPassword !== undefined;

/** The pages that an editor has recorded, and the font files that they need; null where it may be any. */
export interface PrintStream {
  bytes: Uint8Array<ArrayBuffer>;
  fonts: FontFiles | null;
  /** The names of fonts that did not come: the pages have their text in others. */
  lostFonts?: readonly string[];
  /** Those that are recorded while others are written. */
  more?: ComingPages;
}

export interface Waiter<T> {
  resolve(value: T): void;
  reject(error: Error): void;
}

/** A workbook that somebody edits over the document it belongs to. */
export interface NestedEditing {
  /** The person is done with it. Tells under which name it is kept. */
  finish(): SavedFile;
  /** What the document would get of it now. */
  read(): Promise<unknown>;
}

/** What belongs to the one open document. */
export const open = {
  doc: null as OpenDocument | null,
  editor: null as StageEditor | null,
  /** Ends the conversions that serve the open document alone. */
  work: new AbortController(),
  nested: null as NestedEditing | null,
  /** The pending opening of a document. */
  readyWaiter: null as Waiter<void> | null,
  /** The last opening of a document. An editor can be worked with a moment before its page has heard of that. */
  opening: Promise.resolve(),
  /** Whether the person, who is being asked, lets the document go. */
  closing: null as { answer: Promise<boolean>; resolve(isClosed: boolean): void } | null,
  /** The export that waits for the engine's print stream. */
  pdfWaiter: null as (Waiter<PrintStream> & { signal: AbortSignal }) | null,
};

/** An answer that may come late or never: whoever waits is told at once when nobody wants it any more. */
export async function whileWanted<T>(answer: Promise<T>, signal: AbortSignal): Promise<T> {
  const isOver = new AbortController();
  const end = new Promise<never>((_, reject) =>
    signal.addEventListener('abort', () => reject(signal.reason), { signal: isOver.signal }),
  );
  try {
    return await Promise.race([answer, end]);
  } finally {
    isOver.abort();
  }
}

/** What the editor answers. It never will when its document is closed meanwhile. */
export const whileOpen = <T>(answer: Promise<T>): Promise<T> => whileWanted(answer, open.work.signal);

export function log(line: string): void {
  console.info(`[${TAG}] ${line}`);
}
