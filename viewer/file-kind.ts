import { namesOfHeads } from '#pravik/common/base/zip/salvageArchive.ts';
import { type PackageEntry, readContent, readEntries } from './kvt/package-entries.ts';

/** The extensions of the files that a person can open, and the kinds of those that hold something else than they say. */
export const openableExtensions = [
  ...['docx', 'xlsx', 'pptx', 'doc', 'xls', 'ppt', 'odt', 'ods', 'odp', 'rtf'],
  ...['csv', 'txt', 'pdf', 'docpage', 'xlspage', 'xmlbook'],
] as const;

const packageFolders: Record<string, string> = { 'word/': 'docx', 'xl/': 'xlsx', 'ppt/': 'pptx' };
/** Whatever else a package has lost, it has one of these. */
const partOfDocument = /^(\[content_types\]\.xml$|content\.xml$|styles\.xml$|(word|xl|ppt)\/)/;
const compoundStreams: Record<string, string> = {
  WordDocument: 'doc',
  Workbook: 'xls',
  Book: 'xls',
  'PowerPoint Document': 'ppt',
};
const encryptedPackage = 'EncryptedPackage';
const openDocumentType = /^mimetypeapplication\/vnd\.oasis\.opendocument\.(text|spreadsheet|presentation)/;
/** Who packs such a file anew may put its type elsewhere, or lose it: the list of its parts has it, too. */
const listOfParts = 'META-INF/manifest.xml';
const listedType = /application\/vnd\.oasis\.opendocument\.(text|spreadsheet|presentation)/;
/** The same kinds of documents, as one text and no package. */
const flatOpenDocument =
  /<office:document\s[^>]*office:mimetype="application\/vnd\.oasis\.opendocument\.(text|spreadsheet|presentation)(-template|-master|-web)?"/;
const longestFlatHead = 16_384;
const openDocumentKinds: Record<string, string> = { text: 'odt', spreadsheet: 'ods', presentation: 'odp' };

/** Workbooks of an older edition are one text, too. */
const xmlBook = /<(\w+:)?Workbook\s[^>]*"urn:schemas-microsoft-com:office:spreadsheet"/;

/** Editors of plain text and scripts put a mark of their encoding before it, or an empty line. */
const richTextHead = /^(\xef\xbb\xbf)?\s*\{\\rtf/;

/** One that has lost its beginning is no plain text. */
const richTextWord = /\\(rtf|pard?|f\d)/;

/** Some programs put other things before the head of a PDF file. */
const pdfHead = /%PDF-\d/;
const longestPreface = 1024;

/** Other kinds of XML have tables, too. */
const webPage = /<(!doctype\s+html|html)\b|^(?!\W*<\?xml).*<(head|body|table|meta)\b/is;
/** What a file is that is named like one of an office program, and holds nothing but text. */
const textKinds: Readonly<Record<string, string | undefined>> = {
  ...{ doc: 'txt', docx: 'txt', odt: 'txt', rtf: 'txt' },
  ...{ xls: 'csv', xlsx: 'csv', ods: 'csv' },
};
const pageKinds: Readonly<Record<string, string | undefined>> = { txt: 'docpage', csv: 'xlspage' };
/** Servers answer with a page where there is no such file. */
const neverPages = new Set(['ppt', 'pptx', 'odp', 'pdf']);
/** A web page with its pictures in one file begins as a mail does. */
const mailHead = /^[\w-]+:.*content-type:\s*(multipart\/related|text\/html)/is;

/** What people take for a document, or have named like one, by how it begins. */
const otherKinds: readonly (readonly [start: RegExp, kind: string])[] = [
  [/^\xff\xd8\xff/, 'jpg'],
  [/^.PNG\r\n/s, 'png'],
  [/^GIF8/, 'gif'],
  [/^BM.{4}\0{4}/s, 'bmp'],
  [/^(II\*\0|MM\0\*)/, 'tif'],
  [/^.{4}ftyp(heic|heix|mif1)/s, 'heic'],
  [/^.{4}ftyp/s, 'mp4'],
  [/^ID3/, 'mp3'],
  [/^Rar!/, 'rar'],
  [/^7z\xbc\xaf/, '7z'],
];

const headOf = (bytes: Uint8Array): string => new TextDecoder('latin1').decode(bytes.subarray(0, longestPreface));
/** Letters of two bytes tell so with a mark; others have no control letters but tabs and ends of lines. */
const isPlainText = (bytes: Uint8Array): boolean =>
  bytes.length > 0 &&
  (startsWith(bytes, 0xff, 0xfe) || bytes.subarray(0, 4096).every((byte) => byte >= 32 || (byte >= 9 && byte <= 13)));

/** Whether nobody has written anything into a file. */
export const isBlank = (bytes: Uint8Array): boolean => bytes.every((byte) => byte <= 0x20);
/** Nobody has begun a text of few blanks yet; many would only keep the editor busy. */
const fewBlanks = 0x10000;
export const isLongBlank = (bytes: Uint8Array): boolean => bytes.length > fewBlanks && isBlank(bytes);

const startsWith = (bytes: Uint8Array, ...start: number[]): boolean =>
  start.every((byte, index) => bytes[index] === byte);

/** What was written before there were the formats of today, whose names it often shares. */
const oldHead = /^(\xffWPC|\xdb\xa5|\xfe[27]|1\xbe)/;

/** The trial edition from before the standard had packages with other parts, whose names it shares as well. */
const trialEdition = /schemas\.microsoft\.com\/package\/2005\//;

/** Whether a file comes from a program so old that nothing here reads it. */
export const isOfOldProgram = (bytes: Uint8Array): boolean =>
  isPackage(bytes)
    ? findListed(bytes, readEntries(bytes), '[Content_Types].xml', trialEdition) !== null
    : oldHead.test(headOf(bytes)) && !isPlainText(bytes);

/** The extension of a file name, or the empty text: letters and digits alone, so that it can name a file anywhere. */
export const extensionOf = (name: string): string => /[^/\\]\.([A-Za-z0-9]+)$/.exec(name)?.[1]?.toLowerCase() ?? '';

export const withoutExtension = (name: string): string => name.replace(/\.[^./\\]*$/, '');

/** The names in a compound file: its directory stands in entries of 128 bytes anywhere in it. */
function compoundNames(bytes: Uint8Array): Set<string> {
  const names = new Set<string>();
  const utf16 = new TextDecoder('utf-16le');
  const wanted = [...Object.keys(compoundStreams), encryptedPackage];
  for (let at = 512; at + 128 <= bytes.length; at += 128) {
    const length = bytes[at + 64]! + 256 * bytes[at + 65]! - 2;
    if (!wanted.some((name) => 2 * name.length === length && name.charCodeAt(0) === bytes[at])) continue;
    names.add(utf16.decode(bytes.subarray(at, at + length)));
  }
  return names;
}

const isPackage = (bytes: Uint8Array): boolean => startsWith(bytes, 0x50, 0x4b);
const isCompound = (bytes: Uint8Array): boolean => startsWith(bytes, 0xd0, 0xcf, 0x11, 0xe0);

/**
 * Whether a file is the small one that office programs put beside an open document: it says who has that open, first in
 * narrow letters and then in wide ones, each time behind the length of the name.
 */
export const isOwnersNote = (bytes: Uint8Array): boolean =>
  (bytes.length === 162 || bytes.length === 165) &&
  bytes[0]! > 0 &&
  [54, 55].some((at) => bytes[at] === bytes[0] && bytes[at + 1] === 0);

/** Whether a file holds another one that opens with a password. */
export const isEncrypted = (bytes: Uint8Array): boolean =>
  isCompound(bytes) && compoundNames(bytes).has(encryptedPackage);

/** What the list of parts of a package says; nothing where it is damaged. */
function findListed(
  bytes: Uint8Array,
  entries: readonly PackageEntry[] | undefined,
  name: string,
  wanted: RegExp,
): RegExpExecArray | null {
  const list = entries?.find((entry) => entry.name === name);
  try {
    return list ? wanted.exec(new TextDecoder().decode(readContent(bytes, list))) : null;
  } catch {
    return null;
  }
}

function kindsOfPackage(bytes: Uint8Array): string[] {
  const openDocument = openDocumentType.exec(new TextDecoder('latin1').decode(bytes.subarray(30, 120)));
  if (openDocument) return [openDocumentKinds[openDocument[1]!]!];
  const entries = readEntries(bytes);
  const listed = findListed(bytes, entries, listOfParts, listedType);
  if (listed) return [openDocumentKinds[listed[1]!]!];
  // Nobody minds the case of these names, and some programs part folders as Windows does.
  const names = (entries?.map((entry) => entry.name) ?? namesOfHeads(bytes)).map((name) =>
    name.replaceAll('\\', '/').toLowerCase(),
  );
  if (names.includes('xl/workbook.bin')) return ['xlsb'];
  if (entries?.length && !names.some((name) => partOfDocument.test(name))) return ['zip'];
  return Object.entries(packageFolders)
    .filter(([folder]) => names.some((name) => name.startsWith(folder)))
    .map(([, kind]) => kind);
}

/**
 * The format that a file really has, as an extension. Files are often named wrongly; where the content does not tell,
 * the name counts.
 */
export function kindOfFile(bytes: Uint8Array, name: string): string {
  const named = extensionOf(name);
  let kinds: string[] = [];
  if (isPackage(bytes)) kinds = kindsOfPackage(bytes);
  else if (isCompound(bytes)) {
    const names = compoundNames(bytes);
    kinds = Object.keys(compoundStreams)
      .filter((stream) => names.has(stream))
      .map((stream) => compoundStreams[stream]!);
  } else if (richTextHead.test(headOf(bytes))) kinds = ['rtf'];
  else if (startsWith(bytes, 0x3c) || startsWith(bytes, 0xef, 0xbb, 0xbf, 0x3c)) {
    const head = new TextDecoder().decode(bytes.subarray(0, longestFlatHead));
    const flat = flatOpenDocument.exec(head);
    if (flat) kinds = [openDocumentKinds[flat[1]!]!];
    else if (xmlBook.test(head)) kinds = ['xmlbook'];
    else if (head.includes('<office:document')) kinds = [];
    // Many programs call their web pages workbooks or texts.
    else if (textKinds[named]) kinds = [webPage.test(headOf(bytes)) ? pageKinds[textKinds[named]]! : 'xml'];
    else if (neverPages.has(named) && webPage.test(headOf(bytes))) kinds = ['html'];
  } else if (pdfHead.test(headOf(bytes))) kinds = ['pdf'];
  else if (named === 'rtf' && richTextWord.test(headOf(bytes))) kinds = ['rtf'];
  else if (textKinds[named] && isPlainText(bytes))
    kinds = [mailHead.test(headOf(bytes)) ? pageKinds[textKinds[named]]! : textKinds[named]];
  else kinds = otherKinds.filter(([start]) => start.test(headOf(bytes))).map(([, kind]) => kind);
  return kinds.includes(named) ? named : (kinds[0] ?? named);
}
