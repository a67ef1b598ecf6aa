// Works on PDF files away from the page.
import { lifeSign } from '../../common/base/signOfLife.ts';
import { PdfRefusal } from './PdfFile.ts';
import { TooLarge } from './pdfium.ts';
import { type PdfMethod, pdfMethods } from './pdfMethods.ts';
import type { PdfTrouble } from './types.ts';

export interface PdfRequest {
  readonly id: number;
  readonly method: PdfMethod;
  readonly parameters: readonly unknown[];
}
export interface PdfReply {
  readonly id: number;
  readonly result?: unknown;
  readonly trouble?: PdfTrouble | undefined;
  readonly error?: string;
  /** The library can't go on. */
  readonly isBroken?: boolean;
}

/**
 * A RangeError counts as too large because JavaScript throws it when a buffer of the wanted size
 * can't be had. Other errors get no trouble, only their text.
 */
const troubleOf = (error: unknown): PdfTrouble | undefined =>
  error instanceof PdfRefusal
    ? error.trouble
    : error instanceof TooLarge || error instanceof RangeError
      ? 'large'
      : undefined;

/**
 * These are moved, not copied: once the reply is posted, the buffer is detached here, so a method
 * must not go on using bytes that it has returned.
 */
const transferred = (result: unknown): Transferable[] =>
  result instanceof Uint8Array
    ? [result.buffer as ArrayBuffer]
    : typeof ImageBitmap !== 'undefined' && result instanceof ImageBitmap
      ? [result]
      : [];

// A second request can start while the first still waits, so replies may come out of order; the id
// tells which is which.
self.addEventListener('message', async ({ data }: MessageEvent<PdfRequest>) => {
  const { id, method, parameters } = data;
  const reply = (answer: Omit<PdfReply, 'id'>, transfer: Transferable[] = []): void =>
    self.postMessage({ id, ...answer }, { transfer });
  try {
    const run = pdfMethods[method] as (...parameters: readonly unknown[]) => Promise<unknown>;
    const result = await run(...parameters);
    // Inside the try, so that a result that can't be cloned is answered with an error, too.
    reply({ result }, transferred(result));
  } catch (error) {
    const isBroken = error instanceof WebAssembly.RuntimeError;
    reply({ error: String(error), trouble: troubleOf(error), isBroken });
  }
});
self.postMessage(lifeSign);
