import { checkPdfSignature } from '#converter/signatures/checkPdfSignature.ts';
import type { PdfLibrary } from '#pravik/pdf/library/PdfWorker.ts';
import type { FileSignature } from '../kvt/signatures.ts';

/** A time as PDF files have it. */
function readTime(time: string): string {
  const [
    ,
    year,
    month = '01',
    day = '01',
    hour = '00',
    minute = '00',
    second = '00',
    zone = 'Z',
    hours,
    minutes = '00',
  ] = /^D:(\d{4})(\d\d)?(\d\d)?(\d\d)?(\d\d)?(\d\d)?(?:([-+Z])(?:(\d\d)'?(\d\d)?)?)?/.exec(time) ?? [];
  return year ? `${year}-${month}-${day}T${hour}:${minute}:${second}${hours ? `${zone}${hours}:${minutes}` : 'Z'}` : '';
}

/** Who has signed a PDF file, and whether it is still what was signed. */
export async function readPdfSignatures(
  library: PdfLibrary,
  file: Uint8Array,
  password = '',
): Promise<FileSignature[]> {
  const found = await library.ask('signatures', [file, password]);
  return Promise.all(
    found.map(async (one): Promise<FileSignature> => {
      const { signer, state, isAddedTo } = await checkPdfSignature(file, one);
      // Nobody here can say what comes of what was added.
      const now = state === 'valid' && isAddedTo ? 'unknown' : state;
      const { time, allowed } = one;
      return { signer, time: readTime(time), line: '', text: '', image: '', state: now, isAddedTo, allowed };
    }),
  );
}
