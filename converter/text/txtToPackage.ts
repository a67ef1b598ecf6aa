import { getFirstStrongDirection } from '#pravik/common/text/getFirstStrongDirection.ts';
import { DIRECTION_FLAG } from '#pravik/common/text/KweBidi.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { directedText } from '../docx/textDirections.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { TextParts, xmlText } from './TextParts.ts';

const main = Types.mainDocument;
const namespace = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';

/** Letters of one width keep what stands in columns. A line of 80 of them fits between the margins. */
function styles(): XmlElement {
  const font = 'Courier New';
  const look = xml(
    'w:rPr',
    {},
    xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font, 'w:eastAsia': font, 'w:cs': font }),
    xml('w:sz', { 'w:val': 20 }),
  );
  const normal = { 'w:type': 'paragraph', 'w:default': 1, 'w:styleId': 'Normal' };
  return xml(
    'w:styles',
    {},
    xml('w:docDefaults', {}, xml('w:rPrDefault', {}, look)),
    xml('w:style', normal, xml('w:name', { 'w:val': 'Normal' }), xml('w:qFormat')),
  );
}
const page =
  '<w:sectPr><w:pgSz w:w="11906" w:h="16838"/>' +
  '<w:pgMar w:top="1134" w:right="1134" w:bottom="1134" w:left="1134" w:header="567" w:footer="567" w:gutter="0"/></w:sectPr>';

const textRuns = (text: string, isFromRight: boolean): string =>
  directedText(text, isFromRight)
    .map(({ text: part, isRtl }) => {
      const look = isRtl ? '<w:rPr><w:rtl/></w:rPr>' : '';
      return part && `<w:r>${look}<w:t xml:space="preserve">${xmlText(part)}</w:t></w:r>`;
    })
    .join('');

/** A line, in which tabs and page breaks are what they were meant to be. */
const lineRuns = (line: string, isRtl: boolean): string =>
  line
    .split(/([\t\f])/)
    .map((piece) =>
      piece === '\t'
        ? '<w:r><w:tab/></w:r>'
        : piece === '\f'
          ? '<w:r><w:br w:type="page"/></w:r>'
          : textRuns(piece, isRtl),
    )
    .join('');

/** Some thousand pages: the editor has no memory for many more. */
const mostLetters = 4_000_000;

/** A plain text as a document: each of its lines is a paragraph, without room between them. */
export function txtToPackage(given: string, log: (line: string) => void): Uint8Array {
  const text = given.slice(0, mostLetters);
  if (text.length < given.length) log('the text is too long: its end is left out');
  const target = new TargetPackage('/word', () => undefined, log);
  target.linksOf('/').relate(main.relationType, main.filename);
  const body = new TextParts();
  body.write(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?><w:document xmlns:w="${namespace}"><w:body>`);
  const ends = /\r\n?|\n|$/g;
  let from = text.startsWith('\ufeff') ? 1 : 0;
  // A line without letters runs as the one above it.
  let direction: number = DIRECTION_FLAG.None;
  while (from <= text.length) {
    ends.lastIndex = from;
    const end = ends.exec(text)!;
    const isLast = end[0] === '';
    // The end of the last line begins no other one.
    if (!isLast || from < text.length || from === 0) {
      const line = text.slice(from, end.index);
      direction = getFirstStrongDirection(line) || direction;
      const isRtl = direction === DIRECTION_FLAG.RTL;
      body.write(`<w:p>${isRtl ? '<w:pPr><w:bidi/></w:pPr>' : ''}${lineRuns(line, isRtl)}</w:p>`);
    }
    if (isLast) break;
    from = end.index + end[0].length;
  }
  body.write(`${page}</w:body></w:document>`);
  target.linksOf(main.filename).add(Types.styles, styles);
  target.add(main.filename, body.toBytes(), main.contentType);
  return target.save();
}
