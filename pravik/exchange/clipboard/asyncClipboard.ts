import { c_oKweClipboardDataFormat as formats } from '../../common/base/codes/clipboard.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CClipboardBase } from './CClipboardBase.ts';
import type { CopiedValue, LateCopy } from './types.ts';

/** What the clipboard held, by kind. */
export type ClipboardContent = Record<number, string | File | undefined>;

export const clipboardOf = (): Clipboard | null =>
  typeof ClipboardItem !== 'undefined' && navigator.clipboard ? navigator.clipboard : null;

const permission = (name: string): Promise<PermissionStatus> =>
  navigator.permissions.query({ name: name as PermissionName });

/** What other programs take. */
function itemOf(dataOf: (kind: number) => CopiedValue | undefined): ClipboardItem {
  const item: Record<string, Blob> = {};
  for (const [kind, type] of [
    [formats.Text, 'text/plain'],
    [formats.Html, 'text/html'],
    [formats.Image, 'image/png'],
  ] as const) {
    const value = dataOf(kind);
    if (value) item[type] = new Blob(typeof value === 'string' ? [value] : [...value], { type });
  }
  return new ClipboardItem(item);
}

const readText = async (item: ClipboardItem, type: string): Promise<string | undefined> =>
  item.types.includes(type) ? (await item.getType(type)).text() : undefined;

async function readItem(item: ClipboardItem): Promise<ClipboardContent> {
  const content: ClipboardContent = { [formats.Internal]: await readText(item, 'web text/x-custom') };
  const picture = 'image/png';
  if (item.types.includes(picture))
    content[formats.Image] = new File([await item.getType(picture)], 'image.png', { type: picture });
  content[formats.Html] = await readText(item, 'text/html');
  content[formats.Text] = await readText(item, 'text/plain');
  return content;
}

/** Milliseconds after which a page without the focus won't get it any more. */
const focusTime = 500;

/** Browsers let only a page read that has the focus: fingers on a slide give it none. */
async function takeFocus(): Promise<void> {
  if (document.hasFocus()) return;
  await new Promise((done) => {
    window.addEventListener('focus', done, { once: true });
    setTimeout(done, focusTime);
    window.focus();
  });
}

/** The clipboard without events: where the browser lets pages read and write it. */
export const asyncClipboard = methodsOf<CClipboardBase>()({
  /** Answers whether the copy was done; else the caller takes another way. */
  Copy_New(isCut: boolean, isButtonCopy = false): boolean {
    if (!this.isCopyEnabled()) {
      this.SendCopyDisabledEvent();
      return true;
    }
    if (!this.Api.kwe_IsFocus(true) && !isButtonCopy && !this._isUseMobileNewCopy()) return false;
    const target = clipboardOf();
    if (!target) return false;
    if (this.readyCopy && !isCut && this.Api.kwe_isCopied?.()) {
      this.giveReadyCopy(this.readyCopy);
      return true;
    }
    try {
      this.LastCopyBinary = null;
      const copied: Record<number, CopiedValue | undefined> = {};
      const pushData = (kind: number, value: CopiedValue): void => {
        this.lastCopyPush(kind, value);
        copied[kind] = value;
      };
      this.bCut = isCut;
      let isLate = false;
      const pushLater = (copy: Promise<LateCopy | null>): void => {
        isLate = true;
        this.pushLater(copy);
      };
      this.awaitedCopy = null;
      this.readyCopy = null;
      const kinds = formats.Text | formats.Html | formats.Internal | formats.Image;
      this.Api.kwe_CheckCopy({ bCut: isCut, pushData, pushLater }, kinds);
      if (isLate) {
        // Nothing of it goes before it is pasted.
        if (isCut) this.cutSelection();
        this.SendCopyEvent();
        return true;
      }
      const item = itemOf((kind) => copied[kind]);
      const given = this.isCopyOutEnabled() ? target.write([item]) : null;
      // What is cut goes only once the clipboard has it.
      const done: Promise<unknown> | null =
        given && isCut ? this.Api.waitingChanges.after(given, () => this.cutSelection()) : given;
      if (done) done.catch(() => this.SendCopyDisabledEvent());
      else if (isCut) this.cutSelection();
      this.SendCopyEvent();
      return true;
    } catch {
      return false;
    } finally {
      this.bCut = false;
    }
  },

  /** Events of the browser take no pictures: one that was copied comes behind them. Without leave it stays out. */
  addCopiedPicture(): void {
    const { LastCopyBinary: record } = this;
    const dataOf = (kind: number): CopiedValue | undefined => record?.find(({ type }) => type === kind)?.data;
    const target = dataOf(formats.Image) && this.isCopyOutEnabled() ? clipboardOf() : null;
    target?.write([itemOf(dataOf)]).catch(() => {});
  },

  cutSelection(): void {
    this.bCut = true;
    try {
      this.Api.kwe_SelectionCut();
    } finally {
      this.bCut = false;
    }
  },

  /** Answers whether somebody can be asked; the callback hears whether reading is allowed. */
  Check_Paste_New(callback: (isAllowed: boolean) => void): boolean {
    if (!clipboardOf()) return false;
    if (!navigator.permissions) {
      callback(false);
      return true;
    }
    permission('clipboard-read').then(
      ({ state }) => {
        if (state === 'denied') console.warn('Clipboard read permission denied');
        callback(state !== 'denied');
      },
      // Browsers that know no such permission ask when somebody reads.
      () => callback(true),
    );
    return true;
  },

  Check_Copy_New(callback: (isAllowed: boolean) => void): boolean {
    if (!clipboardOf()) {
      callback(false);
      return false;
    }
    if (!navigator.permissions) callback(true);
    else
      permission('clipboard-write').then(
        ({ state }) => callback(state !== 'denied'),
        () => callback(false),
      );
    return true;
  },

  Get_Clipboard_Data(callback: (content: ClipboardContent | null) => void): boolean {
    const source = clipboardOf();
    if (!source) {
      callback(null);
      return false;
    }
    return this.Check_Paste_New((isAllowed) => {
      if (!isAllowed) {
        callback(null);
        return;
      }
      const read = async (): Promise<{ content: ClipboardContent | null }> => {
        await takeFocus();
        const [item] = await source.read();
        return { content: item ? await readItem(item) : null };
      };
      // People may be asked first. Photos take a while.
      const action = [c_oKweAsyncActionType.Information, c_oKweAsyncAction.Paste] as const;
      this.Api.sendEvent('kwe_onStartAction', ...action);
      const reading = read()
        .catch(() => ({ content: null }))
        .finally(() => this.Api.sendEvent('kwe_onEndAction', ...action));
      void this.Api.waitingChanges.after(reading, ({ content }) => callback(content));
    });
  },

  _isUseMobileNewCopy(): boolean {
    return this.isUseNewCopy() && matchMedia('(pointer: coarse)').matches;
  },

  /** Writing can fail without a word: the browser's own command comes first where there is one. */
  isUseNewCopy(): boolean {
    return clipboardOf() !== null && !this.isSupportExecCommand('copy');
  },
  /** No page may paste by a command, but some browsers let the user decide. */
  isUseNewPaste(): boolean {
    return clipboardOf() !== null;
  },
});
