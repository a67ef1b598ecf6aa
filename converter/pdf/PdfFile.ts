import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { packWithChecksum } from '#pravik/common/base/zip/packBytes.ts';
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

/** The objects of a PDF. They are kept as they will stand in the file and put together once, at the end. */
export class PdfFile {
  private readonly pieces: Uint8Array[] = [header];
  private readonly offsets: number[] = [0];
  private length = header.length;

  /** A number for an object that others name before it is written. */
  reserve(): Reference {
    this.offsets.push(-1);
    return `${this.offsets.length - 1} 0 R`;
  }

  private put(piece: Uint8Array): void {
    this.pieces.push(piece);
    this.length += piece.length;
  }

  private begin(reference: Reference): ByteSink {
    const number = numberOf(reference);
    this.offsets[number] = this.length;
    return new ByteSink(64).text(`${number} 0 obj\n`);
  }

  object(body: string, reference: Reference = this.reserve()): Reference {
    this.put(this.begin(reference).text(body).text('\nendobj\n').view());
    return reference;
  }

  /** A stream of bytes that have their final form; `entries` say which. The bytes are kept, not copied. */
  rawStream(entries: string, bytes: Uint8Array, reference: Reference = this.reserve()): Reference {
    this.put(this.begin(reference).text(`<<${entries}/Length ${bytes.length}>>\nstream\n`).view());
    this.put(bytes);
    this.put(new ByteSink(32).text('\nendstream\nendobj\n').view());
    return reference;
  }

  stream(entries: string, bytes: Uint8Array, reference: Reference = this.reserve()): Reference {
    return this.rawStream(`${entries}/Filter/FlateDecode`, packWithChecksum(bytes, { level: 6 }), reference);
  }

  /** The whole file. */
  finish(root: Reference, info: Reference, id: string): Uint8Array<ArrayBuffer> {
    const table = new ByteSink(this.offsets.length * 20 + 256);
    table.text(`xref\n0 ${this.offsets.length}\n0000000000 65535 f \n`);
    this.offsets.forEach((offset, number) => {
      if (number === 0) return;
      // An object that was named and never written counts as null.
      table.text(offset < 0 ? '0000000000 00000 f \n' : `${String(offset).padStart(10, '0')} 00000 n \n`);
    });
    table.text(`trailer\n<</Size ${this.offsets.length}/Root ${root}/Info ${info}/ID[<${id}><${id}>]>>\n`);
    table.text(`startxref\n${this.length}\n%%EOF\n`);
    this.put(table.view());
    return joinBytes(this.pieces);
  }
}
