/*
 * Checks that text blacked out on a page also leaves the other places of the saved file that held
 * it. One helper builds a two-page document with the phrase in titles, names, attachments,
 * scripts, metadata and notes, in several encodings; another reduces a file to bare letters, so
 * that one search covers those encodings. The test marks areas, applies them, saves and searches,
 * then makes sure that unrelated headings, links and fields are still there.
 */
import { deflateSync, inflateSync } from 'node:zlib';
import { strToU8, zipSync } from 'fflate';
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { type MadeObject, madeDocument } from '../testing/madePdf.ts';
import { openPdf, readPdf, savePdf } from '../testing/openedPdf.ts';

beforeAll(useFontPack);

const phrase = 'Maria Secretova';
/**
 * A PDF hex string in UTF-16 with the high byte first, after its mark FEFF. Node writes the low
 * byte first, so the pairs are swapped: "M" goes from 4d00 to 004d.
 */
const hex = (text: string): string => `<FEFF${Buffer.from(text, 'utf16le').swap16().toString('hex')}>`;
const entities = (text: string): string =>
  Array.from(text, (letter) => `&#x${letter.charCodeAt(0).toString(16)};`).join('');
/**
 * Latin-1 gives each byte one character of the same code, so packed data passes through strings
 * and back unchanged.
 */
const latin = (bytes: Uint8Array): string => Buffer.from(bytes).toString('latin1');
const stream = (content: string, dictionary = ''): MadeObject => ({ dictionary, stream: content });
const packed = (content: string, dictionary = ''): MadeObject =>
  stream(latin(deflateSync(Buffer.from(content, 'latin1'))), `/Filter /FlateDecode ${dictionary}`);

/** All that a file says, unpacked, each way that letters can be written; only those are left. */
function lettersOf(bytes: Uint8Array): string {
  const text = latin(bytes);
  const parts = [text];
  for (const [, data] of text.matchAll(/stream\r?\n([\s\S]*?)\r?\nendstream/g))
    try {
      parts.push(latin(inflateSync(Buffer.from(data!, 'latin1'))));
    } catch {
      // It is not packed.
    }
  // Each decoding works on the untouched part by itself: octal escapes, name escapes such as #20,
  // entities, tags taken out, hex strings. Taking out tags joins a phrase that markup splits.
  const readings = parts.flatMap((part) => [
    part,
    part.replace(/\\([0-7]{3})/g, (_all, digits) => String.fromCharCode(Number.parseInt(digits, 8))),
    part.replace(/#([\da-f]{2})/gi, (_all, digits) => String.fromCharCode(Number.parseInt(digits, 16))),
    part.replace(/&#x([\da-f]+);/gi, (_all, digits) => String.fromCharCode(Number.parseInt(digits, 16))),
    part.replace(/<[^<>]*>/g, ''),
    part.replace(/<([\da-f\s]+)>/gi, (_all, digits) => latin(Buffer.from(digits.replace(/\s/g, ''), 'hex'))),
  ]);
  // Only letters remain, so spaces, hyphens and the zero bytes of UTF-16 can't split the phrase.
  // The line break keeps the end of one reading from joining the start of the next.
  return readings.map((reading) => reading.replace(/[^a-z]/gi, '').toLowerCase()).join('\n');
}

/** A file that says the phrase wherever the format has room for texts, and once on its first page. */
function madeFile(): Uint8Array<ArrayBuffer> {
  const objects: MadeObject[] = [];
  // push answers the new length, so the first object gets 1 + 3 = 4. Object n therefore stands at
  // index n - 4, and objects.length + 4 is the number that the next one will get.
  const add = (object: MadeObject): string => `${objects.push(object) + 3} 0 R`;
  const xml = (text: string): string => `<?xml version="1.0"?><x:xmpmeta><rdf:li>${text}</rdf:li></x:xmpmeta>`;
  const file = (name: string, content: MadeObject): string =>
    add(`<< /Type /Filespec /F (${name}) /UF ${hex(name)} /Desc (About ${phrase}) /EF << /F ${add(content)} >> >>`);
  // The name is split over two text runs, so neither of them holds the whole phrase.
  const zip = latin(zipSync({ 'word/document.xml': strToU8('<w:t>Maria</w:t><w:t> Secretova</w:t>') }));
  const attachments = [
    ['1', file('open.txt', packed('nothing of that'))],
    ['2', file(`${phrase}.txt`, stream('harmless'))],
    ['3', file('plain.txt', stream(`dear ${phrase}`))],
    ['4', file('wide.doc', packed(latin(Buffer.from(`x${phrase}`, 'utf16le'))))],
    ['5', file('office.docx', stream(zip))],
    ['6', file('coded.txt', stream(`${Buffer.from(phrase).toString('hex')}>`, '/Filter /ASCIIHexDecode'))],
  ].map(([name, reference]) => `(${name}) ${reference}`);
  // Pages are the last objects but one: their numbers follow from how many there are.
  const titles = [
    phrase,
    '4 Dismissal of Maria  Secretova',
    'Secretova',
    'MariaSecretova',
    'Dismissal',
    'Open chapter',
  ];
  // Outline and headings refer to each other, so the outline's number is reserved with an empty
  // object, which is filled in once the headings are there.
  const outlines = objects.length + 4;
  add('');
  const first = objects.length + 4;
  // Titles take turns: even ones are plain strings, odd ones UTF-16 in hex. The last one gets no
  // Next.
  for (const [index, title] of titles.entries())
    add(
      `<< /Title ${index % 2 ? hex(title) : `(${title})`} /Parent ${outlines} 0 R ${index + 1 < titles.length ? `/Next ${first + index + 1} 0 R` : ''} >>`,
    );
  objects[outlines - 4] =
    `<< /Type /Outlines /First ${first} 0 R /Last ${first + titles.length - 1} 0 R /Count ${titles.length} >>`;
  const layer = add(`<< /Type /OCG /Name (${phrase}) >>`);
  const tree = objects.length + 4;
  add(`<< /Type /StructTreeRoot /K [${tree + 1} 0 R] >>`);
  add(`<< /Type /StructElem /S /P /P ${tree} 0 R /ActualText (Secretova) /Alt (Picture of ${phrase}) /T (Kept) >>`);
  const own = `/PieceInfo << /Draw << /LastModified (D:2024) /Private ${add(packed(`x${phrase}`))} >> >>`;
  const thumb = `/Thumb ${add(stream('00', '/Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray /Filter /ASCIIHexDecode'))}`;
  const look = add(stream('', '/Type /XObject /Subtype /Form /BBox [0 0 20 20]'));
  // In a PDF name, #20 is a space, so this state of the box is called by the phrase itself.
  const states = add(`<< /Maria#20Secretova ${look} /Off ${look} >>`);
  const hidden = add(packed(`BT (${phrase}) Tj ET`, '/Type /XObject /Subtype /Form /BBox [0 0 200 20]'));
  const xfa = add(packed(xml(`<b>Maria</b> Secretova`)));
  const script = add(packed(`app.alert("${phrase}")`));
  const place = '[0 /Fit]';
  const names = [
    `/Dests << /Names [(About) ${place} (${phrase}) ${place} (Zoo) ${place}] >>`,
    `/EmbeddedFiles << /Names [${attachments.join(' ')}] >>`,
    `/JavaScript << /Names [(${phrase}) << /S /JavaScript /JS (var a = "${phrase}"; return) >> (b) << /S /JavaScript /JS ${script} >>] >>`,
  ];
  const catalogue = [
    `/Outlines ${outlines} 0 R /StructTreeRoot ${tree} 0 R /Names << ${names.join(' ')} >>`,
    `/Dests << /Maria#20Secretova#202 [0 /XYZ 72 700 null] >>`,
    `/OCProperties << /OCGs [${layer}] /D << /Name (${phrase}) /Order [(${phrase}) ${layer}] >> >>`,
    `/Metadata ${add(packed(xml(entities(phrase)), '/Type /Metadata /Subtype /XML'))}`,
    `/PageLabels << /Nums [0 << /P (${phrase} ) /S /D >>] >>`,
    `/OutputIntents [<< /Type /OutputIntent /S /GTS_PDFA1 /OutputConditionIdentifier (x) /Info (${phrase}) >>]`,
    `/Threads [<< /I << /Title (${phrase}) >> >>]`,
    `/XFAcopy << /XFA [(datasets) ${xfa}] >>`,
  ];
  const annotation = (kind: string, y: number, more: string): string =>
    `<< /Type /Annot /Subtype /${kind} /Rect [72 ${y} 172 ${y + 20}] ${more} >>`;
  // Only the initials are drawn; the phrase is the text that stands in for them when the page is
  // read aloud or copied.
  const spoken = `/Span << /ActualText (${phrase}) >> BDC BT /F1 12 Tf 72 600 Td (M. S.) Tj ET EMC`;
  const properties = `/Properties << /MC0 << /ActualText (${phrase}) >> >>`;
  const form = add(
    stream(
      spoken,
      `/Type /XObject /Subtype /Form /BBox [0 0 595 842] /Resources << /Font << /F1 3 0 R >> ${properties} >>`,
    ),
  );
  // The first note of the first page stands behind the content of that. It is read aloud, too.
  const note = objects.length + 6;
  // With 40 objects so far, note is 46: the element added next gets 44, the page's content 45 and
  // the note 46. The root made earlier is replaced so that it lists this element, too.
  objects[tree - 4] = `<< /Type /StructTreeRoot /K [${tree + 1} 0 R ${note - 2} 0 R] >>`;
  add(`<< /Type /StructElem /S /Annot /P ${tree} 0 R /K << /Type /OBJR /Obj ${note} 0 R >> >>`);
  return madeDocument(
    [
      {
        annotations: [annotation('Text', 760, '/Contents (He must resign)')],
        lines: [`Dismissal of ${phrase} 2024`, 'An open line'],
        entries: `${own} ${thumb}`,
        content: `${spoken} /Fm Do`,
        resources: `/XObject << /Fm ${form} >> ${properties}`,
      },
      {
        lines: ['Open chapter'],
        annotations: [
          annotation(
            'Text',
            600,
            `/Contents (What of ${phrase}?) /T (${phrase}) /RC (<p>What of <b>Maria</b> Secretova?</p>)`,
          ),
          annotation('Link', 560, `/A << /S /GoTo /D (${phrase}) >>`),
          annotation('Link', 540, `/Dest /Maria#20Secretova#202`),
          annotation('Link', 520, `/A << /S /URI /URI (https://example.org/maria-secretova) >>`),
          annotation('Stamp', 480, `/F 2 /Contents (${phrase}) /AP << /N ${hidden} >>`),
          annotation(
            'Widget',
            440,
            `/FT /Tx /T (${phrase}) /TU (Age of ${phrase}) /DV (${phrase}) /V (42) /DA (/Helv 12 Tf 0 g)`,
          ),
          annotation(
            'Widget',
            400,
            `/FT /Btn /T (box) /V /Maria#20Secretova /AS /Maria#20Secretova /AP << /N ${states} >>`,
          ),
        ],
      },
    ],
    objects,
    catalogue.join(' '),
  );
}

test('what is blacked out on a page is nowhere else in the file, however it is written there', async () => {
  const bytes = madeFile();
  // Without this, a reader that finds nothing would let the later checks pass.
  expect(lettersOf(bytes)).toMatch(/secretova/);
  const document = await openPdf(bytes);
  const before = await readPdf(bytes);
  const line = `Dismissal of ${phrase} 2024`;
  document.markAreas(0, before.getTextRects(0, before.getText(0).indexOf(line), line.length));
  // One of the headings has this word, too, and can still be read.
  document.markAreas(0, before.getTextRects(0, before.getText(0).indexOf('open'), 4));
  // A letter that stands for a part of the name goes, and another one stays.
  document.markAreas(0, [[60, 225, 82, 250]]);
  document.applyRedacts();
  const saved = await savePdf(document, bytes);
  const letters = lettersOf(saved);
  const at = letters.indexOf('secretova');
  // Comparing a cutout of at most 100 letters shows on failure where the phrase was left, instead
  // of printing the whole file.
  expect(at < 0 ? '' : letters.slice(Math.max(0, at - 60), at + 40)).toBe('');
  // The first name alone counts as well, and so does the text of the first page's note, which
  // doesn't hold the phrase.
  expect(letters).not.toMatch(/maria|resign|PieceInfo|Thumb|XFA\b/i);
  // All else is there.
  expect(latin(saved).toLowerCase()).toContain(hex('Open chapter').toLowerCase());
  const file = await readPdf(saved);
  // Two links go by destinations named with the phrase: those names must not survive, yet both
  // links must still lead to page 0. The web link keeps its host.
  expect(file.getLinks(1).map(({ target }) => target)).toEqual([0, 0, expect.stringContaining('example.org')]);
  // The state of the box was named by the phrase, so its new name is left open but may not be
  // empty.
  expect(file.getNotes(1).fields.map(({ value }) => value)).toEqual(['42', expect.stringMatching(/./)]);
});
