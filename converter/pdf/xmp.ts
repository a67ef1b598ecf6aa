/*
 * Builds the XMP packet of a PDF as one string of RDF and encodes it as UTF-8. A title, subject,
 * creator or keywords that are missing or empty leave out their whole element, while format,
 * producer and both times are written in any case.
 */
import { encodeXml } from '#pravik/common/xml/entities.ts';
import type { DocumentProperties } from './PdfDocument.ts';

/** XML has no place for control characters. */
const xmlText = (text: string): string => encodeXml(text.replace(/\p{Cc}/gu, ' '));

/** The document's properties in the form in which other programs look for them. */
export function xmpPacket(
  { title, creator, subject, keywords }: DocumentProperties,
  producer: string,
  date: Date,
): Uint8Array {
  // The time is in UTC, and its milliseconds are cut off: 10:20:30.123Z becomes 10:20:30Z.
  const when = date.toISOString().replace(/\.\d+/, '');
  // XMP keeps titles and descriptions as lists of translations, so even a single text needs the
  // Alt list and the x-default language.
  const inLanguage = (name: string, text: string | undefined): string =>
    text ? `<dc:${name}><rdf:Alt><rdf:li xml:lang="x-default">${xmlText(text)}</rdf:li></rdf:Alt></dc:${name}>` : '';
  const packet =
    '<?xpacket begin="\ufeff" id="W5M0MpCehiHzreSzNTczkc9d"?><x:xmpmeta xmlns:x="adobe:ns:meta/">' +
    '<rdf:RDF xmlns:rdf="http://www.w3.org/1999/02/22-rdf-syntax-ns#"><rdf:Description rdf:about=""' +
    ' xmlns:dc="http://purl.org/dc/elements/1.1/" xmlns:pdf="http://ns.adobe.com/pdf/1.3/"' +
    ' xmlns:xmp="http://ns.adobe.com/xap/1.0/">' +
    `<dc:format>application/pdf</dc:format>${inLanguage('title', title)}${inLanguage('description', subject)}` +
    `${creator ? `<dc:creator><rdf:Seq><rdf:li>${xmlText(creator)}</rdf:li></rdf:Seq></dc:creator>` : ''}` +
    `${keywords ? `<pdf:Keywords>${xmlText(keywords)}</pdf:Keywords>` : ''}<pdf:Producer>${producer}</pdf:Producer>` +
    `<xmp:CreateDate>${when}</xmp:CreateDate><xmp:ModifyDate>${when}</xmp:ModifyDate>` +
    '</rdf:Description></rdf:RDF></x:xmpmeta><?xpacket end="r"?>';
  return new TextEncoder().encode(packet);
}
