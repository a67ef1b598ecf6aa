import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { waitAlive } from '#pravik/common/base/signOfLife.ts';
import { isLongForPacking, packByBrowser, packWithChecksum } from '#pravik/common/base/zip/packBytes.ts';
import { ByteSink } from './ByteSink.ts';

/** A reference to an object, as PDF writes it: "12 0 R". */
export type Reference = `${number} 0 R`;

export const numberOf = (reference: Reference): number => Number.parseInt(reference, 10);

/** A text in a PDF string: UTF-16 in hexadecimal digits, which needs no escapes. */
export function pdfText(text: string): string {
  let hex = 'FEFF';
  for (let i = 0; i < text.length; i++) hex += text.charCodeAt(i).toString(16).toUpperCase().padStart(4, '0');
  return `<${hex}>`;
}

/** A name of any letters: what PDF has no plain form for is written by its number. */
export const pdfName = (name: string): string =>
  `/${Array.from(new TextEncoder().encode(name), (byte) =>
    /[A-Za-z0-9_.+-]/.test(String.fromCharCode(byte))
      ? String.fromCharCode(byte)
      : `#${byte.toString(16).toUpperCase().padStart(2, '0')}`,
  ).join('')}`;

const header = new Uint8Array(
  [...'%PDF-1.7\n%'].map((letter) => letter.charCodeAt(0)).concat(0xe2, 0xe3, 0xcf, 0xd3, 10),
);

/** So many bytes wait at most until they are packed. */
const mostWaiting = 2 ** 25;

const streamEnd = new ByteSink(32).text('\nendstream\nendobj\n').view();

/** The objects of a PDF. They are kept as they will stand in the file and put together once, at the end. */
export class PdfFile {
  private readonly pieces: Uint8Array[] = [header];
  /** By an object's number, the piece with which it begins; -1 for one that was only named. */
  private readonly starts: number[] = [0];
  private readonly packing: Promise<void>[] = [];
  private waiting = 0;

  /** A number for an object that others name before it is written. */
  reserve(): Reference {
    this.starts.push(-1);
    return `${this.starts.length - 1} 0 R`;
  }

  private begin(reference: Reference): void {
    this.starts[numberOf(reference)] = this.pieces.length;
  }

  object(body: string, reference: Reference = this.reserve()): Reference {
    this.begin(reference);
    this.pieces.push(
      new ByteSink(64)
        .text(`${numberOf(reference)} 0 obj\n`)
        .text(body)
        .text('\nendobj\n')
        .view(),
    );
    return reference;
  }

  /** A stream of bytes that have their final form; `entries` say which. The bytes are kept, not copied. */
  rawStream(entries: string, bytes: Uint8Array, reference: Reference = this.reserve()): Reference {
    this.begin(reference);
    this.pieces.push(this.streamHead(entries, bytes, reference), bytes, streamEnd);
    return reference;
  }

  private streamHead(entries: string, { length }: Uint8Array, reference: Reference): Uint8Array {
    return new ByteSink(64).text(`${numberOf(reference)} 0 obj\n<<${entries}/Length ${length}>>\nstream\n`).view();
  }

  stream(entries: string, bytes: Uint8Array, reference: Reference = this.reserve()): Reference {
    const packed = `${entries}/Filter/FlateDecode`;
    if (!isLongForPacking(bytes) || this.waiting > mostWaiting)
      return this.rawStream(packed, packWithChecksum(bytes, { level: 6 }), reference);
    this.begin(reference);
    const place = this.pieces.push(header, header, streamEnd) - 3;
    this.waiting += bytes.length;
    const work = packByBrowser(bytes.slice()).then((result) => {
      this.waiting -= bytes.length;
      this.pieces[place] = this.streamHead(packed, result, reference);
      this.pieces[place + 1] = result;
    });
    // Who finishes the file hears of it.
    work.catch(() => undefined);
    this.packing.push(work);
    return reference;
  }

  /** The whole file. */
  async finish(root: Reference, info: Reference, id: string): Promise<Uint8Array<ArrayBuffer>> {
    await waitAlive(Promise.all(this.packing));
    let length = 0;
    const offsets = this.pieces.map((piece) => {
      length += piece.length;
      return length - piece.length;
    });
    const { starts } = this;
    const table = new ByteSink(starts.length * 20 + 256);
    table.text(`xref\n0 ${starts.length}\n0000000000 65535 f \n`);
    starts.forEach((start, number) => {
      if (number === 0) return;
      // An object that was named and never written counts as null.
      table.text(start < 0 ? '0000000000 00000 f \n' : `${String(offsets[start]).padStart(10, '0')} 00000 n \n`);
    });
    table.text(`trailer\n<</Size ${starts.length}/Root ${root}/Info ${info}/ID[<${id}><${id}>]>>\n`);
    table.text(`startxref\n${length}\n%%EOF\n`);
    return joinBytes([...this.pieces, table.view()]);
  }
}
