import { c_oKweClipboardDataFormat as formats } from '../../common/base/codes/clipboard.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CClipboardBase, CopyRecord } from './CClipboardBase.ts';
import type { DesktopHost, PastedValue } from './types.ts';

type Action = 'Copy' | 'Cut' | 'Paste';

interface HostWindow {
  readonly KweDesktopEditor?: DesktopHost;
  readonly NATIVE_EDITOR_ENJINE?: boolean;
}

const allOfText = formats.Text | formats.Html | formats.Internal;

const lastOf = (record: CopyRecord, kind: number): string | null => {
  const data = record.findLast(({ type }) => type === kind)?.data;
  return typeof data === 'string' ? data : null;
};

/** The commands of buttons and menus. */
export const clipboardCommands = methodsOf<CClipboardBase>()({
  /** What the program around the editor does with a command; nothing where the editor does it itself. */
  askHost(action: Action): boolean | undefined {
    const { KweDesktopEditor: host, NATIVE_EDITOR_ENJINE: isNative } = window as HostWindow;
    if (!host) return isNative ? false : undefined;
    host.kwe_desktop_copypaste(this.Api, action);
    return true;
  },

  /**
   * The browser's own commands work on what has the focus. A text input that has it is not told again: a phone would bring
   * up its keyboard.
   */
  takeFocus(): void {
    const { inputContext } = this;
    const isFocused = document.activeElement === inputContext?.HtmlArea;
    if (inputContext?.isHardCheckKeyboard) inputContext.enableVirtualKeyboard_Hard();
    if (!isFocused) inputContext?.HtmlArea?.focus({ preventScroll: true });
    this.Api.kwe_enableKeyEvents(true, !isFocused);
  },

  /** The list of slides has the keys, and keeps them: it copies and pastes as the document does. */
  isListFocused(): boolean {
    return this.Api.kwe_IsFocus(true) && !this.Api.kwe_IsFocus();
  },

  isSupportExecCommand(name: string): boolean {
    return typeof document.queryCommandSupported === 'function' && document.queryCommandSupported(name);
  },

  execCommand(name: string): boolean {
    try {
      return this.isSupportExecCommand(name) && document.execCommand(name);
    } catch {
      return false;
    }
  },

  /** Browsers that copy what is selected in the page need something there. */
  CommonDiv_Execute_CopyCut(): void {
    if (!this.IsCopyCutOnlyInEditable && !this.IsNeedDivOnCopy) return;
    this.CopyFlag = true;
    this.CommonDiv_Start();
    this.CommonDiv_Check().textContent = '\u00a0';
    this.CommonDiv_Select();
  },

  Button_Copy_New(isCut = false): boolean {
    return this.Copy_New(isCut, true);
  },

  Button_Copy(isOldCopy = false): boolean {
    return this.copyByCommand('Copy', isOldCopy);
  },
  Button_Cut(): boolean {
    return this.copyByCommand('Cut', false);
  },

  copyByCommand(action: 'Copy' | 'Cut', isOldCopy: boolean): boolean {
    const isCut = action === 'Cut';
    if (!this.isCopyEnabled()) {
      this.SendCopyDisabledEvent();
      return false;
    }
    const answer = this.askHost(action);
    if (answer !== undefined) return answer;
    if (this.isUseNewCopy() && !isOldCopy && this.Button_Copy_New(isCut)) return true;
    this.takeFocus();
    this.CommonDiv_Execute_CopyCut();
    if (this.execCommand(isCut ? 'cut' : 'copy')) return true;
    this.LastCopyBinary = null;
    this.bCut = isCut;
    this.checkCopy(allOfText);
    if (isCut) this.Api.kwe_SelectionCut();
    this.bCut = false;
    return false;
  },

  Button_Paste(): boolean {
    const answer = this.askHost('Paste');
    if (answer !== undefined) return answer;
    if (!this.isUseNewPaste()) return this.pasteByCommand();
    return this.Check_Paste_New((isAllowed) => {
      if (!isAllowed || !this.Button_Paste_New()) this.pasteByCommand();
    });
  },

  Button_Paste_New(): boolean {
    return this.Get_Clipboard_Data((content) => {
      const text = (kind: number): string => {
        const value = content?.[kind];
        return typeof value === 'string' ? value : '';
      };
      const picture = content?.[formats.Image];
      if (!this.isListFocused()) {
        // Nothing but a keyboard on the screen would come of the focus here.
        if (this.Api.isMobileVersion) this.Api.kwe_enableKeyEvents(true, false);
        else this.takeFocus();
      }
      const isTaken =
        content !== null &&
        this.takePasted({
          internal: text(formats.Internal),
          html: text(formats.Html),
          text: text(formats.Text),
          pictures: picture instanceof File ? [picture] : [],
        });
      if (!isTaken) this.pasteByCommand();
    });
  },

  pasteByCommand(): boolean {
    const list = this.isListFocused() ? document.activeElement : null;
    this.takeFocus();
    const isPasted = this.execCommand('paste') || this.pasteLastCopy();
    if (list instanceof HTMLElement) {
      this.Api.kwe_enableKeyEvents(false);
      list.focus({ preventScroll: true });
    }
    return isPasted;
  },

  /** Without any way to the clipboard, the editor pastes what it copied last. */
  pasteLastCopy(): boolean {
    const { LastCopyBinary: record } = this;
    const [first] = record ?? [];
    if (!record || !first) {
      this.Api.sendEvent('kwe_onPasteUnavailable');
      return false;
    }
    const text = lastOf(record, formats.Text);
    const internal = lastOf(record, formats.Internal);
    if (internal !== null) this.Api.kwe_PasteData(formats.Internal, internal, null, text);
    else if (first.data !== null) this.Api.kwe_PasteData(first.type, pastedValue(first.data), null, text);
    return true;
  },
});

const pastedValue = (data: NonNullable<CopyRecord[number]['data']>): PastedValue =>
  typeof data === 'string' ? data : new Blob([...data], { type: 'image/png' });
