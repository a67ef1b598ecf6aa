import { Base64 } from '#pravik/common/base/codecs/Base64.ts';
import { decodeLetters } from '../package/decodeLetters.ts';

/** A web page with the files that it shows, by their addresses. */
export interface WebPage {
  readonly text: string;
  readonly files: ReadonlyMap<string, Uint8Array>;
}

const portion = 0x8000;
/** A letter for each byte. */
function latin(bytes: Uint8Array): string {
  let text = '';
  for (let at = 0; at < bytes.length; at += portion) text += String.fromCharCode(...bytes.subarray(at, at + portion));
  return text;
}
const toBytes = (text: string): Uint8Array => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

/** The text of a page in the letters that it names. */
export function textOfPage(bytes: Uint8Array, given = ''): string {
  const named = /charset\s*=\s*["']?\s*([\w-]+)/i.exec(`${given} ${latin(bytes.subarray(0, 2048))}`)?.[1];
  return decodeLetters(bytes, named);
}

function decodeBody(body: string, coding: string): Uint8Array {
  if (coding === 'base64') return Base64.decode(body.replace(/\s+/g, ''));
  if (coding !== 'quoted-printable') return toBytes(body);
  const joined = body.replace(/[ \t]*=\r?\n/g, '');
  return toBytes(
    joined.replace(/=([\dA-F]{2})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16))),
  );
}

/** A page in one file with its pictures, as mail programs and services pack it. */
export function readWebArchive(bytes: Uint8Array): WebPage {
  const files = new Map<string, Uint8Array>();
  let text: string | undefined;
  const read = (part: string): void => {
    const gap = /\r?\n\r?\n/.exec(part);
    if (!gap) return;
    const head = part.slice(0, gap.index).replace(/\r?\n[ \t]+/g, ' ');
    const field = (name: string): string => new RegExp(`^${name}:\\s*(.*?)\\s*$`, 'im').exec(head)?.[1] ?? '';
    const body = part.slice(gap.index + gap[0].length);
    const type = field('Content-Type');
    const boundary = /boundary="?([^";]+)"?/i.exec(type)?.[1];
    if (boundary) {
      for (const inner of body.split(`--${boundary}`).slice(1)) if (!inner.startsWith('--')) read(inner.trimStart());
      return;
    }
    const content = decodeBody(body, field('Content-Transfer-Encoding').toLowerCase());
    if (text === undefined && /^(text\/html|application\/xhtml)/i.test(type)) text = textOfPage(content, type);
    else {
      files.set(field('Content-Location'), content);
      files.set(`cid:${field('Content-ID').replace(/^<|>$/g, '')}`, content);
    }
  };
  read(latin(bytes).trimStart());
  return { text: text ?? '', files };
}

/** A page, alone or in one file with its pictures. */
export function readPage(bytes: Uint8Array): WebPage {
  const isArchive = /^\s*[\w-]+:\s/.test(textOfPage(bytes.subarray(0, 512)));
  return isArchive ? readWebArchive(bytes) : { text: textOfPage(bytes), files: new Map() };
}
