import { methodsOf } from '../../common/base/methods.ts';
import type { c_oKweChangeTextCaseType } from '../../common/text/textCase.ts';
import type { FrameRecord } from '../document/documentFrames.ts';
import type { CKweTextToTableProperties } from '../interface/CKweTextToTableProperties.ts';
import type { kwe_docs_api } from './kwe_docs_api.ts';

/** Tools for the text, and the ways to look at it. */
export const toolsApi = methodsOf<kwe_docs_api>()({
  /** Writes the selected letters, or the word with the cursor, in another case. */
  kwe_ChangeTextCase(type: c_oKweChangeTextCaseType): void {
    this.logicDocument?.ChangeTextCase(type);
  },
  kwe_AddNonBreakingHyphen(): void {
    this.logicDocument?.AddSpecialSymbol({ NonBreakingHyphen: true });
  },

  // Frames and drop caps

  kwe_CanAddDropCap(): boolean {
    return this.logicDocument?.CanAddDropCap() ?? false;
  },
  /** @param kind of `c_oKweDropCap` */
  kwe_AddDropCap(kind: number, lines?: number): void {
    this.logicDocument?.AddDropCap(kind, lines);
  },
  /** The frame at the cursor, or the drop cap beside it; null without one. */
  kwe_GetFrameProps(): FrameRecord | null {
    return this.logicDocument?.getFrameSettings() ?? null;
  },
  kwe_SetFrameProps(settings: FrameRecord): void {
    const font = settings.FontFamily?.Name;
    this.runWithFonts(font ? [font] : [], () => this.logicDocument?.SetFrameSettings(settings));
  },
  kwe_RemoveFrame(): void {
    this.logicDocument?.RemoveFrame();
  },

  // Text to table

  /** How the selected text would become a table; null where it cannot. */
  kwe_GetTextToTableProps(): CKweTextToTableProperties | null {
    return this.logicDocument?.GetConvertTextToTableProps() ?? null;
  },
  kwe_ConvertTextToTable(properties: CKweTextToTableProperties): void {
    this.logicDocument?.ConvertTextToTable(properties);
  },

  /** Lets the text flow in the width of the window, or brings its pages back: "kwe_onReadingView" (is on). */
  kwe_SetReadingView(isOn: boolean): void {
    const { reading } = this.WordControl;
    if (reading.isOn === isOn) return;
    if (isOn) this.logicDocument?.EndHdrFtrEditing(true);
    reading.turn(isOn);
    this.sendEvent('kwe_onReadingView', isOn);
    this.updateSpelling();
  },
  kwe_IsReadingView(): boolean {
    return this.WordControl.reading.isOn;
  },
});
