import type { EditorId } from '../../xml/XmlWriterContext.ts';
import type { KeyInput } from '../pointer/keyboard.ts';

/** A key event, from the keyboard or made for what an on-screen keyboard did without one. */
export interface EditorKeyEvent extends KeyInput {
  readonly keyCode: number;
  readonly defaultPrevented?: boolean;
  preventDefault(): void;
}

/** What the hidden text input asks of the editor. */
export interface TextInputApi {
  readonly editorId: EditorId;
  readonly isViewMode?: boolean;
  isUseOldMobileVersion(): boolean;
  /** Where the editor's canvas stands in the element that holds the input, in pixels. */
  getTextInputOffset(): { X: number; Y: number };
  isRestrictionView(): boolean;
  isRestrictionForms(): boolean;
  kwe_IsFocus(): boolean;
  kwe_enableKeyEvents(isEnabled: boolean): void;

  /** A key is pressed. The editor prevents the default of every key that it uses. */
  onKeyDown(event: EditorKeyEvent): void;
  onKeyUp(event: EditorKeyEvent): void;
  /** Moves the cursor by so many UTF-16 units in the order of the text, whichever way that runs on the screen. */
  moveCursorBy(length: number): void;
  /** Types text at the cursor, in the place of what is selected. */
  EnterText(codePoints: readonly number[]): void;
  /** Takes text away that stands right before the cursor and types other text, as one step. */
  CorrectEnterText(removed: readonly number[], codePoints: readonly number[]): void;
  /** Where the same text goes on behind the cursor with the space that was just typed, leaves one, and goes behind that. */
  joinSpaces(): void;
  /** The same text is typed again and again until the composition ends. */
  /** `taken` is text before the cursor that the composition takes the place of. */
  Begin_CompositeInput(taken?: readonly number[]): void;
  Replace_CompositeText(codePoints: readonly number[]): void;
  /** Puts the cursor so many code points behind the start of the composition. */
  Set_CursorPosInCompositeText(position: number): void;
  End_CompositeInput(): void;
  /**
   * Plain text of the paragraph right before the cursor, at most so many UTF-16 units; it ends at the first thing that
   * is no text. Empty while something is selected. Keyboards correct and predict by it.
   */
  getTextBeforeCursor(length: number): string;
  /** The same of the text right behind the cursor. */
  getTextAfterCursor(length: number): string;
}
