import {
  c_oClipboardPastedFrom,
  c_oKweClipboardDataFormat as formats,
  type PastedFrom,
} from '../../../common/base/codes/clipboard.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CClipboardBase } from '../CClipboardBase.ts';

/** Wide enough that no line of pasted text is broken. */
const readingWidth = '10000px';
const restingWidth = '100px';

/** The application that pasted HTML names as its writer; the last name counts. */
export function definePastedFrom(page: Document | null | undefined): PastedFrom | null {
  let from: PastedFrom | null = null;
  for (const meta of page?.querySelectorAll('meta[name="ProgId"]') ?? []) {
    const content = meta.getAttribute('content') ?? '';
    for (const [name, value] of Object.entries(c_oClipboardPastedFrom)) if (content.startsWith(name)) from = value;
  }
  return from;
}

/** Nothing of the HTML runs, and nothing is loaded: the writer of a text is not to learn where it is pasted. */
const policy =
  '<meta http-equiv="Content-Security-Policy" content="default-src \'none\'; img-src data: blob:; style-src \'unsafe-inline\'">';

/** A page that leads elsewhere would take the frame along. */
const withoutRedirects = (html: string): string => html.replace(/http-equiv\s*=\s*["']?\s*refresh/gi, 'name="refresh"');

/** Browsers nest no deeper: what is, stands somewhere beside its place. */
const deepest = 500;

function isTooDeep(body: HTMLElement): boolean {
  let depth = 0;
  for (let element: Element | null = body; element; ) {
    if (depth >= deepest) return true;
    if (element.firstElementChild) {
      element = element.firstElementChild;
      depth++;
      continue;
    }
    while (element && element !== body && !element.nextElementSibling) {
      element = element.parentElement;
      depth--;
    }
    element = element === body ? null : (element?.nextElementSibling ?? null);
  }
  return false;
}

type FrameCallback = (body: HTMLElement | null, text?: string, frame?: HTMLIFrameElement) => void;

/** Pasted HTML is laid out in a frame of its own, where no script runs: so its styles can be asked for. */
export const pasteFrame = methodsOf<CClipboardBase>()({
  pasteFrameOf(): HTMLIFrameElement {
    let frame = document.getElementById(this.CommonIframeId) as HTMLIFrameElement | null;
    if (frame && !frame.contentDocument) {
      frame.remove();
      frame = null;
    }
    if (!frame) {
      frame = document.createElement('iframe');
      frame.name = this.CommonIframeId;
      frame.id = this.CommonIframeId;
      frame.setAttribute('sandbox', 'allow-same-origin');
      frame.setAttribute('aria-hidden', 'true');
      frame.tabIndex = -1;
      frame.style.cssText = `position: absolute; left: 0px; top: -100px; height: 100px; overflow: hidden;
        z-index: -1000; border: 0; visibility: hidden`;
      document.body.append(frame);
    }
    frame.style.width = readingWidth;
    this.CommonIframe = frame;
    return frame;
  },

  CommonIframe_PasteStart(html: string, text?: string, callback?: FrameCallback): void {
    const frame = this.pasteFrameOf();
    const page = frame.contentDocument;
    page?.open();
    page?.write(policy + withoutRedirects(html));
    page?.close();
    const body = page?.body as HTMLElement | null | undefined;
    if (body && !callback) {
      this.pastedFrom = definePastedFrom(page);
      if (text && isTooDeep(body)) this.Api.kwe_PasteData(formats.Text, text);
      else this.Api.kwe_PasteData(formats.HtmlElement, body, frame, text ?? null);
    }
    frame.style.width = restingWidth;
    if (callback) {
      if (body) callback(body, text, frame);
      else callback(null);
    }
    this.Paste_End();
  },

  Paste_End(): void {
    this.PasteFlag = false;
    this.EndFocus();
  },
});
