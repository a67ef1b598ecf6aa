// Where a frame goes whose address does not say what its document is.

declare global {
  interface Window {
    /** The document is a form that was made from a PDF file. */
    isPDFForm: boolean;
  }
}

/** Calls back once, when the embedder's first message has told whether the document is a form. */
export function listenApiMsg(callback: (isform: boolean) => void): void {
  const listen = ({ source, data }: MessageEvent<unknown>): void => {
    if (source !== window.parent || typeof data !== 'string') return;
    let message: { command?: unknown; data?: { isForm?: unknown } } | null;
    try {
      message = JSON.parse(data);
    } catch {
      return;
    }
    if (message?.command !== 'checkParams') return;
    window.removeEventListener('message', listen);
    callback(message.data?.isForm === true);
  };
  window.addEventListener('message', listen);
}

export interface PageKind {
  /** The light viewer, without editing. */
  isEmbedded: boolean;
  /** What the names of a variant's pages end in. */
  postfix: string;
}

/** The address of the page for a document; undefined when this is not the entry page. */
export function editorAddress(address: string, isform: boolean, { isEmbedded, postfix }: PageKind): string | undefined {
  const at = address.toLowerCase().lastIndexOf('common/index.html');
  if (at < 0) return undefined;
  const [, query = ''] = /(\?[^#]*)/.exec(address) ?? [];
  const folder = isform || isEmbedded ? 'documenteditor' : 'pdfeditor';
  const mode = isEmbedded ? (isform ? 'forms' : 'embed') : 'main';
  const suffix = isEmbedded && isform ? '' : postfix;
  return `${address.slice(0, at)}${folder}/${mode}/index${suffix}.html${query}&isForm=${isform}`;
}

/** Calls back once it is known whether the document is a form: the address says it, or else the embedder. */
export function whenFormKnown(search: string, callback: () => void): void {
  const isForm = new URLSearchParams(search).get('isForm');
  const start = (isform: boolean): void => {
    window.isPDFForm = isform;
    callback();
  };
  if (isForm === null) listenApiMsg(start);
  else start(isForm === 'true');
}
