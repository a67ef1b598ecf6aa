import { named } from '#pravik/common/base/named.ts';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { GetMimeType } from '#pravik/common/xml/package/partTypes.ts';
import type { EmbeddedObject } from '../../package/embeddedPart.ts';
import { escapeXml } from '../../xml/escapeXml.ts';
import type { OdfElement } from './OdfElement.ts';

interface Kind {
  readonly ending: string;
  /** What programs call it as an object of theirs. */
  readonly program?: string;
}

const kinds: Readonly<Record<string, Kind>> = named({
  'office:text': { ending: 'odt', program: 'Word.OpenDocumentText.12' },
  'office:spreadsheet': { ending: 'ods', program: 'Excel.OpenDocumentSpreadsheet.12' },
  'office:presentation': { ending: 'odp', program: 'PowerPoint.OpenDocumentPresentation.12' },
  'office:drawing': { ending: 'odg' },
  'office:chart': { ending: 'odc' },
});
const formula: Kind = { ending: 'odf' };

/** The list of a package's parts, each with its kind. */
export function manifestOf(entries: readonly (readonly [name: string, kind: string])[]): Uint8Array {
  const written = entries.map(
    ([name, kind]) =>
      `<manifest:file-entry manifest:full-path="${escapeXml(name)}" manifest:media-type="${escapeXml(kind)}"/>`,
  );
  return new TextEncoder().encode(
    `<?xml version="1.0" encoding="UTF-8"?><manifest:manifest xmlns:manifest="urn:oasis:names:tc:opendocument:xmlns:manifest:1.0" manifest:version="1.2">${written.join('')}</manifest:manifest>`,
  );
}

/** A document that lies in a folder of another one, as a file of its own. */
export function documentInFolder(
  names: readonly string[],
  read: (name: string) => Uint8Array | undefined,
  folder: string,
  content: OdfElement,
): EmbeddedObject {
  const body = content.child('office:body')?.children.find(({ name }) => kinds[name])?.name ?? '';
  const { ending, program } = kinds[body] ?? formula;
  const mimeType = GetMimeType(ending);
  const archive = new ZipArchive();
  // Readers look for it at the beginning, where it must not be packed.
  archive.addPlain('mimetype', new TextEncoder().encode(mimeType));
  const entries: (readonly [string, string])[] = [['/', mimeType]];
  for (const name of names) {
    const own = name.slice(folder.length + 1);
    const bytes = name.startsWith(`${folder}/`) && own && !own.endsWith('/') ? read(name) : undefined;
    if (!bytes || own === 'mimetype' || own.startsWith('META-INF/')) continue;
    archive.addFile(own, bytes);
    entries.push([own, own.endsWith('.xml') ? 'text/xml' : '']);
  }
  archive.addFile('META-INF/manifest.xml', manifestOf(entries));
  return { program, bytes: archive.save(), ending };
}

const mostLines = 40;
const mostCells = 12;

/** The first lines that a document shows, each with its cells. */
export function firstLines(content: OdfElement): string[][] {
  const lines: string[][] = [];
  const walk = (around: OdfElement): void => {
    for (const node of around.children) {
      if (lines.length >= mostLines) return;
      if (node.name === 'text:p' || node.name === 'text:h') lines.push([node.text]);
      else if (node.name === 'table:table-row') {
        const cells = node.children.slice(0, mostCells).map((cell) => cell.child('text:p')?.text ?? '');
        while (cells.at(-1) === '') cells.pop();
        lines.push(cells);
      } else walk(node);
    }
  };
  const body = content.child('office:body');
  if (body) walk(body);
  while (lines.at(-1)?.length === 0) lines.pop();
  return lines;
}
