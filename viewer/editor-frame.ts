// What the viewer asks of the editor in its frame. Frame and viewer have one origin, so that they can call each other.

import { stagePrefix } from '#pravik/common/api/openingStages.ts';
import type { NamedFace } from '#pravik/common/fonts/types.ts';
import type { FontFiles, PictureText } from '#pravik/common/graphics/print/UsedFonts.ts';
import type { StageEditor } from './StageEditor.ts';
import { open, state } from './state.ts';

/** The engine's editor API object, as far as the viewer uses it. */
export interface EngineApi {
  kwe_DownloadAs?(options: unknown): void;
  /** Null while the pages are still being counted. */
  kwe_getPageCount?(): number | null;
  /** The document as it is now, in the binary that the editor opens. Of a PDF file, its changes: a field stays open if asked. */
  kwe_getEditorBinary?(isTypingLeft?: boolean): ArrayBufferView;
  /** The same while the page answers, where an editor can do that; null where the document changes meanwhile. */
  kwe_writeInTurns?(): Promise<ArrayBufferView | null>;
  /**
   * The same as if all were finished that the person is in the middle of: a comment, or a workbook over the document. Nothing
   * is changed by it.
   */
  kwe_getWholeBinary?(): ArrayBufferView;
  /** Whether there is something that nobody would find again if the page ended now. */
  kwe_hasUnsaved?(): boolean;
  /** What the editor of a workbook over the document says of that now. */
  kwe_noteNested?(edited: unknown): Promise<void>;
  /** Ends when the document has what came of such a workbook. */
  kwe_finishNested?(): Promise<void>;
  /** Ends when it has what the person has put into it, like a photo that has to be read. */
  finishChanges?(): Promise<void>;
  /** Of a PDF file: the drawings on its pages, as they are recorded for the converter, and the files that pages came from. */
  kwe_getPdfParts?(): {
    readonly drawings: { readonly data: Uint8Array; readonly fonts: FontFiles | null } | null;
    readonly sources: readonly Uint8Array[];
  };
  /** An editor that waits for its document has nothing more to do until then. */
  readonly hasRehearsed?: boolean;
  /** Fonts that a document will need which is on its way. */
  kwe_expectFonts?(faces: readonly NamedFace[]): void;
  /** The names of the fonts that have not come: their text is in others. */
  kwe_getLostFonts?(): string[];
  /** The font files for what pictures write; null where it may be any. */
  kwe_getFontFiles?(texts: readonly PictureText[]): FontFiles | null;
  /** Ends when nothing in the document is still being worked out. */
  kwe_finishCalculation?(): Promise<void>;
  /** Of a session: ends when others have what the person has done; and the last entry of its list that the document holds. */
  kwe_finishSharing?(): Promise<void>;
  /** Tells others what they don't have yet, at once: the page may go. */
  kwe_shareAll?(): void;
  kwe_getSharedEntry?(): number | null;
  /** Ends once others get what the person does, or once the editor leaves him nothing but reading until then. */
  kwe_whenShared?(): Promise<void>;
  kwe_canBeReplaced?(): boolean;
  /** What the person has written in a shared document and nobody else has yet. */
  kwe_getUnsentWords?(messages?: number): string;
  /** What the document says of itself. */
  kwe_getCoreProps?(): { readonly created: Date | null } | null;
  /** Writes where the person is. */
  kwe_writeAgain?(words: string): void;
  /** Whether the person has typed a moment ago. */
  isTyping?(): boolean;
  /** Where the person is in it, for another editor of the same document, and has him go on there. */
  kwe_getOwnPlace?(): string | null;
  kwe_goOnAt?(place: string): void;
  /** Texts: whether this person's changes are tracked; null where the document says that. */
  kwe_GetLocalTrackRevisions?(): boolean | null;
  kwe_SetLocalTrackRevisions?(isTracked: boolean): void;
  /** The document's pictures have other addresses. */
  kwe_renewPictures?(): void;
  /** The file has other signatures than before. */
  kwe_updateSignatures?(): void;
  /** Runs a script over the open document. */
  runScript?(
    source: string,
  ): Promise<{ value?: unknown; error?: string; line?: number | null; output: readonly string[] }>;
  /** A tool of the host's page speaks to the document. */
  kwe_pluginConnectorMessage?(message: unknown, origin: string): Promise<void>;
  /** Gives the keys to the document, with the focus. */
  kwe_enableKeyEvents?(isEnabled: boolean, isFocused?: boolean): void;
  kwe_registerCallback?(name: string, handler: (data: object) => void): void;
  /** What the forms of a text document hold, by their keys. */
  GetAllFormsData?(): unknown;
  SetAllFormsData?(values: readonly unknown[]): Promise<boolean>;
  /** The recipients of a letter, as a table whose first row names the fields. */
  kwe_SetMailMergeData?(rows: readonly (readonly string[])[]): void;
  /** Comments that are still being written count. */
  kwe_finishComments?(): void;
  /** Whether the document differs from the file that somebody has. */
  isDocumentModified?(): boolean;
  /** Whether formulas have results that the file of the document lacks. */
  kwe_hasNewResults?(): boolean;
  /** Brackets the making of a file; the end tells whether somebody has kept it. */
  kwe_startHandingOver?(): object;
  kwe_endHandingOver?(place: object, isKept: boolean): void;
}

interface DownloadOptions {
  /** Ends the making of pages that nobody waits for any more. */
  signal: AbortSignal | null;
  kwe_setAdvancedOptions(options: unknown): void;
}

interface AdjustPrint {
  kwe_setPrintType(type: number): void;
}

export interface EditorWindow extends Window {
  editor?: EngineApi;
  Kwe: {
    kwe_CDownloadOptions: new (fileType: number) => DownloadOptions;
    kwe_CAdjustPrint: new () => AdjustPrint;
    c_oKweFileType: { PDF: number };
    c_oKwePrintType: { EntireWorkbook: number };
  };
}

/** The frame of the open document: others may wait for theirs. */
export function editorWindow(): EditorWindow | null {
  const frame = open.editor?.editor.frame;
  // The browser's own error page belongs to nobody.
  return frame?.contentDocument ? (frame.contentWindow as EditorWindow | null) : null;
}

/** Shows the open document in an editor that has it, too, in place of the one that has shown it so far. */
export function putInPlace(editor: StageEditor): void {
  const { editor: former } = open;
  const hadFocus = document.activeElement === former?.editor.frame;
  const place = editorApi()?.kwe_getOwnPlace?.();
  const isTracked = editorApi()?.kwe_GetLocalTrackRevisions?.() ?? null;
  open.editor = editor;
  editor.show(true);
  former?.remove();
  if (place) editorApi()?.kwe_goOnAt?.(place);
  // Whoever tracks only his own changes goes on so.
  if (isTracked !== null) editorApi()?.kwe_SetLocalTrackRevisions?.(isTracked);
  // A phone's keyboard stays down unless it was up.
  if (hadFocus) editorApi()?.kwe_enableKeyEvents?.(true, !matchMedia('(pointer: coarse)').matches);
}

export const editorApi = (): EngineApi | null => editorWindow()?.editor ?? null;

/** Takes into the document what somebody still writes around it: a comment, or a field that gives its text when it is left. */
export function finishFields(): void {
  editorApi()?.kwe_finishComments?.();
  const { activeElement = null } = editorWindow()?.document ?? {};
  (activeElement as HTMLElement | null)?.blur();
}

/** Whether the open document differs from the file that somebody has. */
export const isModified = (): boolean => editorApi()?.isDocumentModified?.() ?? state.modified;

/** When the editor's page passed the stages of its opening, in milliseconds after a time on this page's clock. */
export function editorStages(since: number): [stage: string, ms: number][] {
  const clock = editorApi() && editorWindow()?.performance;
  if (!clock) return [];
  return clock
    .getEntriesByType('mark')
    .filter(({ name }) => name.startsWith(stagePrefix))
    .map(({ name, startTime }) => [
      name.slice(stagePrefix.length),
      // An editor that waited for its document had passed the first ones.
      Math.max(0, Math.round(clock.timeOrigin + startTime - performance.timeOrigin - since)),
    ]);
}
