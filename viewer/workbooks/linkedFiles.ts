import { ownBytes } from '../bytes.ts';
import { kindOfFile } from '../file-kind.ts';
import { emit } from '../host.ts';
import { open } from '../state.ts';

// Formulas may read other workbooks. Where the host has these, it is asked for one after the other: by the event "linkedFile"
// with a number, which its answer repeats. Otherwise the person chooses them in the editor.

/** Whether the host was asked for another source in place of a known one. */
interface Request {
  readonly number: number;
  /** The document that needs it. */
  readonly doc: typeof open.doc;
  readonly isChoice: boolean;
}
let current: Request | null = null;
let count = 0;

function ask(data: object, isChoice: boolean): void {
  current = { number: ++count, doc: open.doc, isChoice };
  emit('linkedFile', { request: current.number, ...data });
}

/** A path as the host has it: files write blanks and letters beyond ASCII as addresses do. */
function readablePath(path: string): string {
  if (/^[a-z]{2,}:/i.test(path)) return path;
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

/** Where a link leads, as the editor says it. `referenceData` names the workbook among the host's own documents. */
function placeOf(request: unknown): { link?: string; path?: string; referenceData?: object } {
  const { link, path, referenceData } = (request ?? {}) as Record<string, unknown>;
  const { fileKey, instanceId } = (referenceData ?? {}) as Record<string, unknown>;
  const isOfHost = typeof fileKey === 'string' && typeof instanceId === 'string';
  return {
    ...(isOfHost && { referenceData: { fileKey, instanceId } }),
    ...(typeof link === 'string' && { link }),
    ...(typeof path === 'string' && { path: readablePath(path) }),
  };
}

export const askForLinkedFile = (request: unknown): void => ask(placeOf(request), false);
export const askForLinkSource = (): void => ask({ isChoice: true }, true);

/** Asks the host to open the workbook that a link leads to: in a window that waits for it, where the browser has allowed one. */
export function askToOpenLink(request: unknown): void {
  const { windowName } = (request ?? {}) as Record<string, unknown>;
  emit('openDocument', { ...placeOf(request), ...(typeof windowName === 'string' && { window: windowName }) });
}

/** Takes the host's answer: a file, or why there is none. Nobody waits any more for one that comes late. */
export function takeLinkedFile(request: unknown, name: unknown, bytes: Uint8Array | undefined, error: unknown): void {
  const editor = open.editor?.editor;
  if (!editor || !current || request !== current.number || open.doc !== current.doc)
    throw new Error('nobody waits for this file');
  if (!bytes && typeof error !== 'string') throw new Error('linkedFile needs data, or an error');
  const { isChoice } = current;
  current = null;
  const fileName = typeof name === 'string' ? name : '';
  const answer = bytes
    ? { url: URL.createObjectURL(new Blob([ownBytes(bytes)])), fileType: kindOfFile(bytes, fileName) }
    : { error };
  if (isChoice) editor.setReferenceSource({ ...answer, path: fileName });
  else editor.setReferenceData(answer);
}
