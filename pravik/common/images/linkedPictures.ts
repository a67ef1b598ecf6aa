import { readUrl } from '../base/readUrl.ts';
import { rootOfPages } from '../base/rootOfPages.ts';

// Pictures that a document does not hold but names by an address. Their server would learn from each request who reads the
// document, and when: so they are loaded only when the person asks, through a page of their own whose policy lets them in.

/** Whether an address leads away from the page's own server. */
export function isElsewhere(address: string): boolean {
  const page = new URL(globalThis.location?.href ?? 'http://page/');
  const url = readUrl(address, page.href);
  if (!url) return false;
  const { protocol, host } = url;
  return protocol !== 'blob:' && protocol !== 'data:' && (protocol !== page.protocol || host !== page.host);
}

type PicturePage = Window & typeof globalThis;

let opening: Promise<PicturePage> | null = null;

function openPicturePage(): Promise<PicturePage> {
  opening ??= new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.hidden = true;
    frame.src = new URL('ombrel/apps/common/linked-pictures.html', rootOfPages()).href;
    frame.addEventListener('load', () => resolve(frame.contentWindow as PicturePage), { once: true });
    document.body.append(frame);
  });
  return opening;
}

/** The file at an address; null where its server gives it to no other page. */
export async function fetchLinkedPicture(address: string): Promise<Blob | null> {
  try {
    const page = await openPicturePage();
    const response = await page.fetch(address, { credentials: 'omit', referrerPolicy: 'no-referrer' });
    return response.ok ? await response.blob() : null;
  } catch {
    return null;
  }
}

function dataAddress(picture: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}

/** Loads a linked picture; null when it cannot be had. One whose file is known is also printed. */
export async function loadLinkedPicture(address: string): Promise<{ image: HTMLImageElement; src: string } | null> {
  const file = await fetchLinkedPicture(address);
  try {
    const src = file ? await dataAddress(file) : address;
    // What its server gives to no script can still be shown.
    const image = file ? new Image() : new (await openPicturePage()).Image();
    image.src = src;
    await image.decode();
    return { image, src };
  } catch {
    return null;
  }
}
