import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { declareNamespaces, namespaces, spreadsheetNamespace } from '../../xml/namespaces.ts';

const relations = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packageRelations = 'http://schemas.openxmlformats.org/package/2006';
const declared = Object.entries({
  xmlns: spreadsheetNamespace,
  ...declareNamespaces(...Object.keys(namespaces).filter((prefix) => prefix !== 'xml')),
})
  .map(([name, uri]) => `${name}="${uri}"`)
  .join(' ');

/** A relationship: its id, kind and target. Those of newer programs have a whole address for a kind. */
type Link = readonly [id: string, kind: string, target: string, isExternal?: boolean];

export interface XlsxParts {
  /** What the sheet holds: rows alone, or elements with "sheetData" among them. */
  sheet?: string;
  sheetLinks?: readonly Link[];
  /** What the workbook lists behind its sheet. */
  otherSheets?: string;
  /** What the workbook holds besides its sheets. */
  workbook?: string;
  workbookLinks?: readonly Link[];
  styles?: string;
  strings?: string;
  /** Further parts by their paths, each with its root. */
  parts?: Readonly<Record<string, string>>;
  /** Their relationships by the same paths. */
  links?: Readonly<Record<string, readonly Link[]>>;
  files?: Readonly<Record<string, Uint8Array>>;
}

const relationships = (links: readonly Link[]): string => {
  const entries = links.map(([id, kind, target, isExternal]) => {
    const type = kind.includes(':') ? kind : `${relations}/${kind}`;
    return `<Relationship Id="${id}" Type="${type}" Target="${target}"${isExternal ? ' TargetMode="External"' : ''}/>`;
  });
  return `<Relationships xmlns="${packageRelations}/relationships">${entries.join('')}</Relationships>`;
};

/** A spreadsheet with as few parts as it needs. Its one sheet is called "Data". */
export function makeXlsx(given: XlsxParts): Uint8Array {
  const {
    sheet = '',
    sheetLinks = [],
    otherSheets = '',
    workbook = '',
    workbookLinks = [],
    styles,
    strings,
    parts = {},
  } = given;
  const archive = new ZipArchive();
  const add = (name: string, text: string): void => archive.addFile(name, new TextEncoder().encode(text));
  const part = (name: string, root: string, content: string): void =>
    add(name, `<${root} ${declared}>${content}</${root}>`);
  add(
    '[Content_Types].xml',
    `<Types xmlns="${packageRelations}/content-types"><Default Extension="xml" ContentType="application/xml"/><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/></Types>`,
  );
  add('_rels/.rels', relationships([['rId1', 'officeDocument', 'xl/workbook.xml']]));
  const own: Link[] = [['sheet1', 'worksheet', 'worksheets/sheet1.xml'], ...workbookLinks];
  part(
    'xl/workbook.xml',
    'workbook',
    `<sheets><sheet name="Data" sheetId="7" r:id="sheet1"/>${otherSheets}</sheets>${workbook}`,
  );
  if (styles !== undefined) {
    own.push(['styles', 'styles', 'styles.xml']);
    part('xl/styles.xml', 'styleSheet', styles);
  }
  if (strings !== undefined) {
    own.push(['strings', 'sharedStrings', 'sharedStrings.xml']);
    part('xl/sharedStrings.xml', 'sst', strings);
  }
  add('xl/_rels/workbook.xml.rels', relationships(own));
  part(
    'xl/worksheets/sheet1.xml',
    'worksheet',
    sheet.includes('<sheetData') ? sheet : `<sheetData>${sheet}</sheetData>`,
  );
  add('xl/worksheets/_rels/sheet1.xml.rels', relationships(sheetLinks));
  for (const [name, text] of Object.entries(parts)) add(name, text.replace(/^<[\w:]+/, `$& ${declared}`));
  for (const [name, links] of Object.entries(given.links ?? {})) {
    add(name.replace(/[^/]+$/, '_rels/$&.rels'), relationships(links));
  }
  for (const [name, bytes] of Object.entries(given.files ?? {})) archive.addFile(name, bytes);
  return archive.save();
}
