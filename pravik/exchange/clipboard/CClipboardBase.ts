import { KweBrowser } from '../../common/base/browser.ts';
import {
  c_oSpecialPasteProps,
  c_oKweClipboardDataFormat as formats,
  internalPrefix,
  internalType,
  type PastedFrom,
} from '../../common/base/codes/clipboard.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType } from '../../common/base/codes/editorNotices.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { afterPaint } from '../../common/view/frames.ts';
import { isTextField } from '../../common/view/input/keyboardElements.ts';
import { asyncClipboard } from './asyncClipboard.ts';
import { g_specialPasteHelper } from './CSpecialPasteHelper.ts';
import { clipboardCommands } from './clipboardCommands.ts';
import { withoutOldData } from './copiedLetters.ts';
import { findNamedCopy, withNamedCopy } from './giveCopy.ts';
import { hiddenElement } from './html/hiddenElement.ts';
import { pasteFrame } from './html/pasteFrame.ts';
import { checkOnlyOneImage, searchBinaryClass } from './internalData.ts';
import { lateCopy } from './lateCopy.ts';
import { withPicturesOfRtf } from './pictures/rtfPictures.ts';
import type { ClipboardApi, ClipboardInput, CopiedValue, CopySink, LateCopy } from './types.ts';

const allOfText = formats.Text | formats.Html | formats.Internal;

/** The kinds of data that a copy event takes, by their types. */
const types: Readonly<Record<number, string | undefined>> = {
  [formats.Html]: 'text/html',
  [formats.Text]: 'text/plain',
  [formats.Internal]: internalType,
};

/** What the event that runs needs until it is over. */
interface RunningEvent {
  _e?: ClipboardEvent | null;
  setData?: ((type: string, value: string) => void) | null;
  /** The hidden element collects the data. */
  isDivCopy?: boolean;
  overflowBody?: string;
  backgroundcolorBody?: string;
}

/** Letters of HTML that take a while to read, and where the editors' own data begins in them. */
const longHtml = 1_000_000;
const ownData = /^(?:\s|<!--[^>]*-->|<\/?(?:meta|html|head|body)[^>]*>)*<table[^>]* class="((?:xsl|doc|ppt)Data;)/;

/** Much HTML need not be laid out to find the editors' own data in its first element. */
function dataInLongHtml(html: string): string {
  const begin = html.length > longHtml ? ownData.exec(html.slice(0, longHtml))?.[1] : undefined;
  const start = begin ? html.indexOf(begin) : 0;
  return begin ? html.slice(start, html.indexOf('"', start)) : '';
}

/** Letters that keep the page busy for so long that people would wonder. */
const muchToPaste = 500_000;

/** What was copied last, in the order in which it came. */
export type CopyRecord = { type: number; data: CopiedValue }[];

const groups = [hiddenElement, asyncClipboard, lateCopy, clipboardCommands, pasteFrame] as const;

export interface CClipboardBase extends MethodsIn<typeof groups> {}

/** Brings what an editor copies to the clipboard of the system, and what is pasted to the editor. */
export class CClipboardBase implements CopySink {
  Api = null as unknown as ClipboardApi;
  inputContext: ClipboardInput | null = null;

  /** A copy through the hidden element runs. */
  CopyFlag = false;
  bCut = false;
  PasteFlag = false;
  /** Events of this browser take no data: it copies what is selected in the page. */
  readonly IsNeedDivOnCopy: boolean = KweBrowser.isIE;
  readonly IsNeedDivOnPaste: boolean = KweBrowser.isIE;
  readonly IsCopyCutOnlyInEditable: boolean = KweBrowser.isIE || KweBrowser.isMozilla;
  readonly IsPasteOnlyInEditable: boolean = KweBrowser.isIE || KweBrowser.isMozilla || KweBrowser.isSafari;

  CommonDivClassName = 'sdk-element';
  CommonDivIdParent = '';
  CommonDivId = 'kwe_pasteBin';
  CommonDiv: HTMLElement | null = null;
  CommonIframeId = 'kwe_pasteFrame';
  CommonIframe: HTMLIFrameElement | null = null;

  ClosureParams: RunningEvent = {};
  LastCopyBinary: CopyRecord | null = null;
  /** The copy that is still being made, and one that is ready and has no way to the clipboard yet. */
  awaitedCopy: Promise<LateCopy | null> | null = null;
  readyCopy: LateCopy | null = null;
  isGivingCopy = false;
  DivOnCopyHtmlPresent = false;
  DivOnCopyText = '';
  pastedFrom: PastedFrom | null = null;
  clearBufferTimerId: ReturnType<typeof setTimeout> | -1 = -1;

  /** Text that is pasted into a shape of a spreadsheet keeps its formatting: somebody has asked for that. */
  get bSaveFormat(): boolean {
    return g_specialPasteHelper.specialPasteProps === c_oSpecialPasteProps.sourceformatting;
  }

  /** Takes the events of the page from now on. */
  Init(api: ClipboardApi, inputContext: ClipboardInput | null): void {
    this.Api = api;
    this.inputContext = inputContext;
    document.addEventListener('copy', (event) => this._private_oncopy(event));
    document.addEventListener('cut', (event) => this._private_oncut(event));
    document.addEventListener('paste', (event) => this._private_onpaste(event));
    for (const name of ['dragover', 'drop'] as const)
      document.addEventListener(name, (event) => this.takeDroppedFiles(event));
    // With nothing selected in the page, browsers hold their own commands for useless unless somebody wants them.
    for (const name of ['beforecopy', 'beforecut'])
      document.addEventListener(name, (event) => {
        if (this.isGivingCopy || this.isOwnEvent(event)) event.preventDefault();
      });
  }

  isCopyEnabled(): boolean {
    return this.Api.isCopyEnabled();
  }
  isCopyOutEnabled(): boolean {
    return this.Api.isCopyOutEnabled();
  }
  SendCopyEvent(): void {
    this.Api.sendEvent('kwe_onCopy');
  }
  SendCopyDisabledEvent(): void {
    this.Api.sendEvent('kwe_onCopyDisabled');
  }

  /** Fields of the interface copy and paste by themselves. One that was left may still have what browsers call selected. */
  isOwnEvent({ target }: Event): boolean {
    const isFocused = target instanceof Element && target.closest(':focus') !== null;
    return !(isFocused && this.isOtherField(target)) && this.Api.kwe_IsFocus(true);
  }
  private isOtherField(element: Element): boolean {
    const own: (Element | null | undefined)[] = [this.inputContext?.HtmlArea, this.CommonDiv];
    return isTextField(element) && !own.includes(element);
  }

  // Copying

  _private_oncopy(event: ClipboardEvent): boolean | undefined {
    if (this.takeReadyCopy(event)) return false;
    if (!this.isReadyToCopy(event)) return undefined;
    if (this.IsNeedDivOnCopy) {
      this.CommonDiv_Copy();
      return undefined;
    }
    return this.collectCopy() ? this.endCopyEvent(event) : undefined;
  }

  _private_oncut(event: ClipboardEvent): boolean | undefined {
    if (!this.isReadyToCopy(event)) return undefined;
    this.bCut = true;
    let isCopied = true;
    if (this.IsNeedDivOnCopy) this.CommonDiv_Copy();
    else isCopied = this.collectCopy();
    if (isCopied) this.Api.kwe_SelectionCut();
    this.bCut = false;
    return this.IsNeedDivOnCopy || !isCopied ? undefined : this.endCopyEvent(event);
  }

  /** Where nothing is selected, the clipboard keeps what it has. */
  private collectCopy(): boolean {
    const { LastCopyBinary: before } = this;
    this.LastCopyBinary = null;
    this.awaitedCopy = null;
    this.readyCopy = null;
    this.checkCopy(allOfText | formats.Image);
    if (this.LastCopyBinary !== null) return true;
    this.LastCopyBinary = before;
    return false;
  }

  private isReadyToCopy(event: ClipboardEvent): boolean {
    if (!this.isOwnEvent(event)) return false;
    if (!this.isCopyEnabled()) {
      this.SendCopyDisabledEvent();
      return false;
    }
    this.ClosureParams._e = event;
    this.ClosureParams.setData = (type, value) => event.clipboardData?.setData(type, value);
    return true;
  }

  /** The browser reads the data when its event is over: only then is the copy done. */
  private endCopyEvent(event: ClipboardEvent): false {
    setTimeout(() => {
      this.CommonDiv_End();
      this.addCopiedPicture();
    }, 0);
    event.preventDefault();
    return false;
  }

  /** Has the editor give out what is selected, in the kinds asked for. */
  checkCopy(kinds: number): boolean {
    if (this.clearBufferTimerId !== -1) {
      for (const kind of [formats.Text, formats.Html, formats.Internal]) if (kinds & kind) this.pushData(kind, '');
      clearTimeout(this.clearBufferTimerId);
      this.clearBufferTimerId = -1;
      return false;
    }
    const result = this.Api.kwe_CheckCopy(this, kinds);
    this.SendCopyEvent();
    return result;
  }

  /** Lets the next copy put nothing on the clipboard, which takes away what is there. */
  ClearBuffer(): void {
    if (this.clearBufferTimerId !== -1) clearTimeout(this.clearBufferTimerId);
    this.clearBufferTimerId = setTimeout(() => {
      this.clearBufferTimerId = -1;
    }, 500);
    this.Button_Copy(true);
  }

  lastCopyPush(type: number, data: CopiedValue): void {
    this.LastCopyBinary ??= [];
    this.LastCopyBinary.push({ type, data });
  }

  pushData(kind: number, value: CopiedValue): void {
    this.lastCopyPush(kind, value);
    if (!this.isCopyEnabled() || !this.isCopyOutEnabled()) return;
    if (this.ClosureParams.isDivCopy) {
      if (kind === formats.Html) {
        this.CommonDiv_Check().innerHTML = String(value);
        this.DivOnCopyHtmlPresent = true;
      } else if (kind === formats.Text) this.DivOnCopyText = String(value);
      return;
    }
    const type = types[kind];
    if (!type || typeof value !== 'string') return;
    this.ClosureParams.setData?.(type, kind === formats.Internal ? internalPrefix + value : value);
  }

  // Pasting

  _private_onpaste(event: ClipboardEvent): boolean | undefined {
    const { clipboardData: data } = event;
    if (!data || !this.isOwnEvent(event)) return undefined;
    event.preventDefault();
    const internal = data.getData(internalType);
    // Reading much takes a while: only what is needed is read.
    this.takePasted({
      internal: internal.startsWith(internalPrefix) ? internal.slice(internalPrefix.length) : '',
      get html() {
        return withPicturesOfRtf(data.getData('text/html'), () => data.getData('text/rtf'));
      },
      get text() {
        return data.getData('text/plain');
      },
      pictures: picturesIn(data),
    });
    return false;
  }

  /** Dropped pictures come into the document. Without an answer, browsers would leave the page for any file. */
  private takeDroppedFiles(event: DragEvent): void {
    const { dataTransfer: data } = event;
    if (!data?.types.includes('Files') || event.defaultPrevented) return;
    event.preventDefault();
    const pictures = picturesIn(data);
    if (pictures.length && this.isOwnEvent(event)) this.takePasted({ internal: '', html: '', text: '', pictures });
  }

  /** Hands the editor the best of what the clipboard has; answers whether there was anything. */
  takePasted(pasted: PastedData): boolean {
    const { internal, pictures } = pasted;
    const { Api: api } = this;
    this.PasteFlag = true;
    try {
      if (internal && api.kwe_canPasteInternal(internal)) {
        const { text } = pasted;
        this.pasteInSight(internal, () => api.kwe_PasteData(formats.Internal, internal, null, text));
        return true;
      }
      const { text } = pasted;
      const given = withoutOldData(pasted.html);
      const named = findNamedCopy(given);
      const own = named || dataInLongHtml(given);
      if (own && api.kwe_canPasteInternal(own)) {
        this.pasteInSight(own, () => api.kwe_PasteData(formats.Internal, own, null, text));
        return true;
      }
      const html = named ? withNamedCopy(given, named) : given;
      // The picture itself is better than its address, which may lead to a file of another program.
      if (pictures.length && (!html || isLonePicture(html))) api.kwe_PasteData(formats.Image, pictures);
      else if (html) this.pasteInSight(html, () => this.CommonIframe_PasteStart(html, text));
      else if (text) this.pasteInSight(text, () => api.kwe_PasteData(formats.Text, text));
      else return false;
      return true;
    } finally {
      this.PasteFlag = false;
    }
  }

  /** People see that something goes on before much of it stops the page. Who goes on sooner has it at once. */
  private pasteInSight({ length }: string, paste: () => void): void {
    if (length < muchToPaste) {
      paste();
      return;
    }
    const { Api: api } = this;
    const action = [c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.Paste] as const;
    let isMade = false;
    const make = (): void => {
      isMade = true;
      paste();
    };
    api.sendEvent('kwe_onStartAction', ...action);
    api.waitingChanges.add(make, (onArrival) =>
      afterPaint(() => {
        try {
          if (!isMade) onArrival();
        } finally {
          api.sendEvent('kwe_onEndAction', ...action);
        }
      }),
    );
  }

  /** The browser may have moved the focus: it belongs to the editor again, unless somebody writes elsewhere by now. */
  EndFocus(): void {
    const element = this.inputContext?.getFocusElement();
    const { activeElement: current } = document;
    if (element === current || (current && this.isOtherField(current)) || !this.Api.kwe_IsFocus()) return;
    element?.focus({ preventScroll: true });
  }
}
addMethods(CClipboardBase, groups);

const picturesIn = ({ files }: DataTransfer): File[] =>
  Array.from(files).filter(({ type }) => type.startsWith('image/'));

export interface PastedData {
  readonly internal: string;
  readonly html: string;
  readonly text: string;
  pictures: readonly Blob[];
}

/** A picture that carries no data of an editor. Documents that are made so run no scripts and load nothing. */
function isLonePicture(html: string): boolean {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const node of Array.from(body.childNodes)) if (node.nodeType === 3 && !node.nodeValue?.trim()) node.remove();
  // Word processors put a lone picture into a paragraph.
  const isAlone =
    body.getElementsByTagName('img').length === 1 && !body.textContent?.trim() && !body.querySelector('td');
  return (isAlone || checkOnlyOneImage(body)) && searchBinaryClass(body) === null;
}
