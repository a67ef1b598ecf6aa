import type { PdfFile } from './PdfFile.ts';
import type { PdfSignature } from './types.ts';

/** The signatures of a file: what each covers, and what it is. */
export function readSignatures({ pdfium, document }: PdfFile): PdfSignature[] {
  const { api } = pdfium;
  const bytesOf = (read: (buffer: number, size: number) => number): Uint8Array<ArrayBuffer> =>
    pdfium.using((memory) => {
      const size = read(0, 0);
      const buffer = memory.take(Math.max(1, size));
      read(buffer, size);
      return pdfium.copyOut(buffer, size);
    });
  const letters = (read: (buffer: number, size: number) => number): string =>
    new TextDecoder().decode(bytesOf(read)).replace(/\0$/, '');
  return Array.from({ length: Math.max(0, api.FPDF_GetSignatureCount(document)) }, (_, index) => {
    const signature = api.FPDF_GetSignatureObject(document, index);
    const range = pdfium.using((memory) => {
      const count = api.FPDFSignatureObj_GetByteRange(signature, 0, 0);
      const buffer = memory.take(4 * Math.max(1, count));
      api.FPDFSignatureObj_GetByteRange(signature, buffer, count);
      return Array.from(pdfium.heap.HEAP32.subarray(buffer / 4, buffer / 4 + count));
    });
    return {
      range,
      content: bytesOf((buffer, size) => api.FPDFSignatureObj_GetContents(signature, buffer, size)),
      kind: letters((buffer, size) => api.FPDFSignatureObj_GetSubFilter(signature, buffer, size)),
      time: letters((buffer, size) => api.FPDFSignatureObj_GetTime(signature, buffer, size)),
      allowed: api.FPDFSignatureObj_GetDocMDPPermission(signature),
    };
  }).filter(({ range }) => range.length > 0);
}

const [open, close] = [0x3c, 0x3e];

/** The file as it was signed last, without what came behind that; null where nobody has signed these bytes. */
export function signedPart(file: PdfFile, bytes: Uint8Array): Uint8Array | null {
  // The signature stands between the parts that it covers, unless the file was written anew since.
  const ends = readSignatures(file).map(({ range: [first, end = 0, start = 0, length = 0] }) =>
    first === 0 && bytes[end] === open && bytes[start - 1] === close ? start + length : 0,
  );
  const end = Math.max(0, ...ends.filter((one) => one <= bytes.length));
  return end > 0 ? bytes.subarray(0, end) : null;
}
