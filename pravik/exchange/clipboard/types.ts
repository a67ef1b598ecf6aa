import type { WaitingChanges } from '../../common/api/WaitingChanges.ts';
import type { CTextInput2 } from '../../common/view/input/CTextInput2.ts';
import type { PasteProcessor } from './PasteProcessor.ts';

/** Takes the data of a copy, one kind after the other. */
export interface CopySink {
  /** What is copied goes from where it is. */
  readonly bCut?: boolean;
  pushData(kind: number, value: CopiedValue): void;
  /** Takes data that is still being made; null where somebody stops that. What was pushed before stands for it meanwhile. */
  pushLater?(copy: Promise<LateCopy | null>): void;
}

/** A copy that has taken a while. */
export interface LateCopy {
  readonly text: string;
  /** The editors' own data. */
  readonly internal: string;
  /** For other programs. The first element has a class, in which the editors' own data can travel. */
  getHtml(className: string): string;
}

/** Makes the data of one copy, each kind when it is asked for. */
export interface Copier {
  getText(): string;
  /** The HTML for other applications; its first element carries the editors' own data. */
  getHtml(internal: string): string;
  /** The editors' own data. */
  getInternal(): string;
  /** Whether the own data say more than people see of what was copied. */
  hasUnseen(): boolean;
  /** What was copied as one picture, where that is what it is. */
  getPicture(): Uint8Array<ArrayBuffer> | null;
  /** Pastes it into the document that it came from. */
  getAgain(): (processor: PasteProcessor) => void;
  /** Takes away what was copied: it was cut. */
  remove(): void;
}

/** Text; a picture comes as blocks of bytes. */
export type CopiedValue = string | readonly Uint8Array<ArrayBuffer>[] | null;

/** What a paste hands over: text, HTML that was parsed, or pictures in their order. */
export type PastedValue = string | HTMLElement | Blob | readonly Blob[] | Uint8Array;

export const arePictures = (data: PastedValue): data is Blob | readonly Blob[] =>
  data instanceof Blob || Array.isArray(data);

/** What the clipboard asks of an editor. */
export interface ClipboardApi {
  /** Gives the sink what is selected, in the kinds asked for; answers whether there was anything. */
  kwe_CheckCopy(sink: CopySink, kinds: number): boolean;
  /** Whether what is selected was copied last, and is the same since. */
  kwe_isCopied?(): boolean;
  kwe_SelectionCut(): void;
  kwe_PasteData(kind: number, data: PastedValue, frame?: HTMLIFrameElement | null, text?: string | null): void;
  /** Whether this editor reads such data of its own kind; else it takes the HTML beside it. */
  kwe_canPasteInternal(data: string): boolean;
  /** People have nothing but their fingers. */
  readonly isMobileVersion?: boolean;
  kwe_IsFocus(isWithInterface?: boolean): boolean;
  kwe_enableKeyEvents(isEnabled: boolean, isFocusTaken?: boolean): void;
  /** What is pasted or cut once the browser allows it. */
  readonly waitingChanges: Pick<WaitingChanges, 'add' | 'after'>;
  sendEvent(name: string, ...args: unknown[]): void;
  /** Whether text may be copied at all, and whether it may leave the editor. */
  isCopyEnabled(): boolean;
  isCopyOutEnabled(): boolean;
}

export type ClipboardInput = Pick<
  CTextInput2,
  'HtmlArea' | 'isHardCheckKeyboard' | 'enableVirtualKeyboard_Hard' | 'getFocusElement'
>;

/** The program around the editor, on a desktop. */
export interface DesktopHost {
  kwe_desktop_copypaste(api: ClipboardApi, action: 'Copy' | 'Cut' | 'Paste'): void;
}
