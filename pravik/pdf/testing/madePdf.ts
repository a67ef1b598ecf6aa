// Small PDF files for tests, written object by object.

/** An object of the file: a dictionary, with the stream that belongs to it. */
export type MadeObject = string | { readonly dictionary: string; readonly stream: string };

/** Writes a file of numbered objects, of which the first is the catalogue, and the last what the file says about itself. */
export function madePdf(objects: readonly MadeObject[]): Uint8Array<ArrayBuffer> {
  let text = '%PDF-1.7\n';
  const places = objects.map((object, index) => {
    const place = text.length;
    const body =
      typeof object === 'string'
        ? object
        : `<< ${object.dictionary} /Length ${object.stream.length} >>\nstream\n${object.stream}\nendstream`;
    text += `${index + 1} 0 obj\n${body}\nendobj\n`;
    return place;
  });
  const start = text.length;
  const rows = places.map((place) => `${String(place).padStart(10, '0')} 00000 n \n`).join('');
  text += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${rows}`;
  text += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R /Info ${objects.length} 0 R >>\nstartxref\n${start}\n%%EOF\n`;
  return Uint8Array.from(text, (letter) => letter.charCodeAt(0));
}

export interface MadePage {
  /** Lines of text from the top, 72 points from the edges. */
  readonly lines?: readonly string[];
  readonly size?: readonly [width: number, height: number];
  /** More entries of the page. */
  readonly entries?: string;
  /** More that its content refers to. */
  readonly resources?: string;
  /** Drawn below the lines. */
  readonly content?: string;
  /** Dictionaries of annotations. */
  readonly annotations?: readonly string[];
}

const escaped = (text: string): string => text.replace(/[\\()]/g, '\\$&');

/** A file with these pages. Fields among the annotations belong to its form; other objects are numbered from 4 on. */
export function madeDocument(
  pages: readonly MadePage[],
  more: readonly MadeObject[] = [],
  catalogue = '',
): Uint8Array<ArrayBuffer> {
  const objects: MadeObject[] = [
    '',
    '',
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
  ];
  objects.push(...more);
  const add = (object: MadeObject): string => `${objects.push(object)} 0 R`;
  const fields: string[] = [];
  const kids = pages.map(
    ({ lines = [], size = [595, 842], entries = '', resources = '', content = '', annotations = [] }) => {
      const shown = lines.map(
        (line, index) => `BT /F1 12 Tf 72 ${size[1] - 72 - 20 * index} Td (${escaped(line)}) Tj ET`,
      );
      const stream = add({ dictionary: '', stream: [content, ...shown].join('\n') });
      const notes = annotations.map((annotation) => {
        const reference = add(annotation);
        if (annotation.includes('/FT')) fields.push(reference);
        return reference;
      });
      return add(
        `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${size.join(' ')}] /Contents ${stream} /Annots [${notes.join(' ')}] ` +
          `/Resources << /Font << /F1 3 0 R >> ${resources} >> ${entries} >>`,
      );
    },
  );
  const form = `/AcroForm << /Fields [${fields.join(' ')}] /DR << /Font << /Helv 3 0 R >> >> /DA (/Helv 0 Tf 0 g) >>`;
  objects[0] = `<< /Type /Catalog /Pages 2 0 R ${fields.length ? form : ''} ${catalogue} >>`;
  objects[1] = `<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${kids.length} >>`;
  return madePdf([...objects, '<< /Title (Made) >>']);
}
