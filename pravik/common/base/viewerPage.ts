import type { ChartData, EditedChartData } from '../charts/commands/chartData.ts';
import type { FontFiles } from '../graphics/print/UsedFonts.ts';
import type { Dictionaries } from '../language/Dictionaries.ts';
import type { EditedWorkbook } from '../shapes/objects/embeddedWorkbook.ts';

/** A document beside the open one, in the form that editors read. */
export interface OtherDocument {
  readonly binary: Uint8Array;
  /** By the names that the binary has for them. */
  readonly pictures: ReadonlyMap<string, Uint8Array<ArrayBuffer>>;
}

/** Who has signed a file, when, on which line of the document, if on any, and whether the file is still what was signed. */
export interface FileSignature {
  readonly signer: string;
  readonly time: string;
  readonly line: string;
  /** The name on that line, and a picture of it as base64. */
  readonly text: string;
  readonly image: string;
  /** Why somebody signed. */
  readonly purpose?: string;
  readonly state: 'valid' | 'invalid' | 'unknown';
}

/** For whom a certificate was issued, and from when to when it holds. */
export interface CertificateInfo {
  readonly id: string;
  readonly name: string;
  readonly date: string;
}

/** Takes the pages of a long print while the next ones are recorded. */
export interface PageTaker {
  /** Whether somebody still waits for them. */
  readonly isWanted: boolean;
  /**
   * The next commands of the print stream, and the font files that it has needed so far; null where it may be any. Resolves
   * once the PDF is begun: a page that is busy again before that would hold it up.
   */
  add(data: Uint8Array, fonts: FontFiles | null): Promise<void>;
  /** The document has changed: what has come so far is void. */
  startAnew(): void;
  /** All pages have come, or could not be recorded. */
  end(isComplete: boolean): void;
}

/** The hooks of the viewer page around the editor's frame. */
interface ViewerPage {
  /**
   * Makes a PDF of a print stream; without one, nothing could be recorded. Without the font files that it needs, it may
   * need any.
   */
  printPdf?(
    container: { data: Uint8Array | null; fonts: FontFiles | null; signal?: AbortSignal | null },
    callback: (result: null) => void,
  ): void;
  /** Begins the PDF of a print stream that comes in parts. The signal tells for whom, as it does for `printPdf`. */
  printPages?(signal: AbortSignal | null): PageTaker;
  /** Takes a print stream of a rehearsal, for the converter to try itself out. Phones spare themselves that. */
  rehearsePdf?(data: Uint8Array, fonts: FontFiles | null): void;
  /** The open document as editors read it, by its address: it need not be fetched. */
  getDocument?(url: string): Uint8Array | undefined;
  /** A font file that came with the document, by its address: that may lead nowhere any more. */
  getFontFile?(url: string): Uint8Array | undefined;
  /** A font file of the pack, by its address: the page keeps those of the last documents. */
  loadPackFont?(address: string): Promise<ArrayBuffer>;
  /** Takes away what covers the editor while its document is on its way. */
  uncover?(): void;
  /** The document of an editor can be worked with. A message would come behind the next pictures of the screen. */
  tellOpened?(editor: object): void;
  /** Whether a person or a host has just asked for a PDF or a file, and waits for it. */
  isInHurry?(): boolean;
  /** Resolves when nobody waits for anything. What serves the opening of a document need not wait for that to end. */
  untilQuiet?(servesOpening?: boolean): Promise<void>;
  /** Where there is room for them, dictionaries stay for the next document. */
  readonly dictionaries?: Dictionaries;
  getImageURL?(source: string, callback: (url: string) => void): void;
  /** Says that the document has pictures on other servers, which `load` brings; it answers whether all came. */
  offerLinkedPictures?(load: () => Promise<boolean>): void;
  /** Has `load` get fonts as soon as that can be, and says that letters are missing until then; it answers whether all came. */
  awaitFonts?(areLettersMissing: boolean, load: () => Promise<boolean>): Promise<void>;
  /** Takes a new picture among the files of the document. */
  addPicture?(name: string, file: Blob): void;
  /** A film or a sound among them, unless it has more than so many bytes. */
  getMediaFile?(name: string, most: number): Uint8Array | undefined;
  /** Gives the document's file to the host or the person; a copy always goes to the person. */
  saveDocument?(isCopy: boolean): Promise<{ name: string; isOtherFormat: boolean }>;
  /** Makes a file of the document as it is now; null where the person did not want to wait, or was told why there is none. */
  makeCopy?(): Promise<{ url: string; fileType: string } | null>;
  /** Gives the host or the person a PDF file to print: the open document, or a part of its pages. */
  printFile?(isPart: boolean): Promise<void>;
  /** Gives the person a file that the document holds. */
  giveFile?(name: string, bytes: Uint8Array): Promise<void>;
  /** Gives the person a text document that was made of the open one, from its editor binary. */
  giveDocument?(name: string, binary: Uint8Array): Promise<void>;
  /** Makes an editor binary of another text document. Null when the person doesn't give its password. */
  readTextDocument?(name: string, bytes: Uint8Array): Promise<OtherDocument | null>;
  /** Makes an editor binary of another workbook. Null when the person doesn't give its password. */
  readWorkbook?(name: string, bytes: Uint8Array): Promise<Uint8Array | null>;
  /**
   * Lets the person edit the workbook of a chart; null when they leave it as it was. Others may change it meanwhile: `dataNow`
   * says how it is in the document by now.
   */
  editChartData?(data: ChartData, dataNow: () => ChartData | null): Promise<EditedChartData | null>;
  /** The same for the workbook of an embedded object. */
  editEmbeddedWorkbook?(
    workbook: Uint8Array,
    workbookNow: () => Promise<Uint8Array | null>,
  ): Promise<EditedWorkbook | null>;
  /** Whether the document's file opens with a password. */
  hasPassword?(): boolean;
  /** Whether somebody has another file than this one, whatever was changed here: its password differs, or work was got back. */
  isFileNewer?(): boolean;
  signaturesOfFile?(): readonly FileSignature[];
  /** Whether files can be signed here. */
  canSign?(): boolean;
  /** The certificate that the person has opened last. */
  certificateInUse?(): CertificateInfo | null;
  /** Lets the person choose one of their files and open it. Nothing comes of a closed dialog. */
  chooseCertificate?(take: (chosen: CertificateInfo) => void): void;
  /** Signs the document as it is now and gives that file to the host or the person; answers whether that was done. */
  signDocument?(
    certificate: string,
    words: { line: string; text: string; image: string; purpose: string },
  ): Promise<boolean>;
  /** Asks for a password, or removes it; answers whether anything changed. */
  changePassword?(isRemoved: boolean): Promise<boolean>;
  /** Takes what an editor tells the others in a session, at once: its page may be going. Answers false for any other frame. */
  tellOthers?(frame: Window, message: unknown): boolean;
  /** The keys that were pressed since this document has taken the place of one in which the person was typing; null without. */
  takeTypedOn?(): readonly string[] | null;
  /** Keeps the own data of a copy, for editors in all our windows, until the next one; answers its name. */
  keepCopy?(data: string): string;
  findCopy?(name: string): string | undefined;
}

export function viewerPage(): ViewerPage | null {
  try {
    return (window.parent as unknown as { APP?: ViewerPage }).APP ?? null;
  } catch {
    // A page of another origin has none.
    return null;
  }
}
