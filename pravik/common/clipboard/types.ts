import type { CTextInput2 } from '../view/input/CTextInput2.ts';

/** Takes the data of a copy, one kind after the other. */
export interface CopySink {
  pushData(kind: number, value: CopiedValue): void;
}

/** Text; a picture comes as blocks of bytes. */
export type CopiedValue = string | readonly Uint8Array<ArrayBuffer>[] | null;

/** What a paste hands over: text, HTML that was parsed, or a picture. */
export type PastedValue = string | HTMLElement | Blob | Uint8Array;

/** What the clipboard asks of an editor. */
export interface ClipboardApi {
  /** Gives the sink what is selected, in the kinds asked for; answers whether there was anything. */
  kwe_CheckCopy(sink: CopySink, kinds: number): boolean;
  kwe_SelectionCut(): void;
  kwe_PasteData(kind: number, data: PastedValue, frame?: HTMLIFrameElement | null, text?: string | null): void;
  /** Whether this editor reads such data of its own kind; else it takes the HTML beside it. */
  kwe_canPasteInternal(data: string): boolean;
  kwe_IsFocus(isWithInterface?: boolean): boolean;
  kwe_enableKeyEvents(isEnabled: boolean, isFocusTaken?: boolean): void;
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
