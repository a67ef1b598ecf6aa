import {
  c_oKweClipboardDataFormat as formats,
  internalPrefix,
  internalType,
} from '../../common/base/codes/clipboard.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { clipboardOf } from './asyncClipboard.ts';
import type { CClipboardBase } from './CClipboardBase.ts';
import { withLetters } from './copiedLetters.ts';
import type { LateCopy } from './types.ts';

/** Browsers read HTML that is written without an event, and do nothing else meanwhile: with more letters, for seconds. */
const longest = 4_000_000;

/** A place on the clipboard that was asked for at a press, and gets its data later. */
interface KeptPlace {
  /** Answers whether the clipboard has the data. */
  fill(made: LateCopy): Promise<boolean>;
  leave(): void;
}

/** Browsers ask for leave when somebody begins to write, not when the data is there. */
function keepPlace(): KeptPlace {
  let fill = (_made: LateCopy): void => {};
  let leave = (): void => {};
  const copy = new Promise<LateCopy>((resolve, reject) => {
    fill = resolve;
    leave = () => reject(new Error('The clipboard has got its data in another way.'));
  });
  const dataOf = (type: string, read: (made: LateCopy) => string): Promise<Blob> => {
    const data = copy.then((made) => new Blob([read(made)], { type }));
    data.catch(() => {});
    return data;
  };
  const target = clipboardOf();
  const writing = target
    ? target.write([
        new ClipboardItem({
          'text/plain': dataOf('text/plain', ({ text }) => text),
          'text/html': dataOf('text/html', (made) => withLetters(made.getHtml(made.internal))),
        }),
      ])
    : Promise.reject(new Error('Pages can’t write the clipboard here.'));
  const isWritten = writing.then(
    () => true,
    () => false,
  );
  return {
    fill(made) {
      fill(made);
      return isWritten;
    },
    leave,
  };
}

/** Copies that take longer than the event that asked for them. */
export const lateCopy = methodsOf<CClipboardBase>()({
  pushLater(copy: Promise<LateCopy | null>): void {
    this.awaitedCopy = copy;
    const place = this.isCopyEnabled() && this.isCopyOutEnabled() ? keepPlace() : null;
    void copy.then((made) => {
      // Something else may have been copied since.
      if (made && this.awaitedCopy === copy) return this.giveLateCopy(made, place);
      place?.leave();
      return undefined;
    });
  },

  /** Puts a copy that is ready onto the clipboard, at a press. */
  giveReadyCopy(made: LateCopy): void {
    void this.giveLateCopy(made, keepPlace());
  },

  /**
   * For some seconds after a press, pages can copy the quick way; later only where they have leave to write the clipboard.
   * Where neither works, the next press takes what is ready.
   */
  async giveLateCopy(made: LateCopy, place: KeptPlace | null): Promise<void> {
    this.LastCopyBinary = [
      { type: formats.Text, data: made.text },
      { type: formats.Internal, data: made.internal },
    ];
    if (!place) return;
    this.readyCopy = made;
    this.isGivingCopy = true;
    const isGiven = this.execCommand('copy') && !this.readyCopy;
    this.isGivingCopy = false;
    if (!isGiven && made.internal.length <= longest && (await place.fill(made))) {
      this.readyCopy = null;
      return;
    }
    place.leave();
    if (!isGiven) this.Api.sendEvent('kwe_onCopyReady');
  },

  /** Hands a copy that is ready to the event that asks for it. */
  takeReadyCopy(event: ClipboardEvent): boolean {
    const { readyCopy: made } = this;
    if (!made || !event.clipboardData) return false;
    if (!this.isGivingCopy && !(this.isOwnEvent(event) && this.Api.kwe_isCopied?.())) return false;
    this.readyCopy = null;
    event.clipboardData.setData('text/plain', made.text);
    event.clipboardData.setData('text/html', made.getHtml(''));
    event.clipboardData.setData(internalType, internalPrefix + made.internal);
    event.preventDefault();
    return true;
  },
});
