/*
 * Checks a saved office file against XML schemas and against its own package, and reports the
 * first fault that the file before it didn't have already. A file is first searched for dead links
 * and parts without a type; then the parts whose namespace has a schema are reduced to what a
 * reader of the standard sees, written to a temporary folder and given to xmllint. That folder
 * also holds the adapted schemas: it is filled at the first check, shared by later ones and
 * removed when the process exits. Without SCHEMAS nothing is checked, and no fault is found.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { textOf } from '../savedDocument.ts';

// Whether other programs take a saved file: its parts follow the schemas of the standard, and nothing points nowhere.
// SCHEMAS=FOLDER says where the schemas lie. "xmllint" compares with them.

const { SCHEMAS: folder } = process.env;

const xmlSchema = `<schema xmlns="http://www.w3.org/2001/XMLSchema" targetNamespace="http://www.w3.org/XML/1998/namespace">
  <attribute name="space" type="NCName"/><attribute name="lang" type="string"/></schema>`;
/** Shapes in texts have a namespace of their own in files, and the same content. */
const newer = /http:\/\/schemas\.microsoft\.com\/office\/word\/2010\/wordprocessing(?:Shape|Group|Canvas)(?=")/g;
const drawing = 'http://schemas.openxmlformats.org/drawingml/2006/wordprocessingDrawing';

interface Schemas {
  readonly path: string;
  readonly namespaces: ReadonlySet<string>;
}
let schemas: Schemas | undefined;

/** One schema that takes in all others. */
function makeSchemas(from: string): Schemas {
  const path = mkdtempSync(join(tmpdir(), 'schemas-'));
  process.on('exit', () => rmSync(path, { recursive: true, force: true }));
  const namespaces = new Set<string>();
  const imports: string[] = [];
  for (const name of readdirSync(from).filter((one) => !/core|digSig/.test(one))) {
    const text = readFileSync(join(from, name), 'utf8');
    const [, namespace = ''] = /targetNamespace="([^"]*)"/.exec(text) ?? [];
    namespaces.add(namespace);
    imports.push(`<import namespace="${namespace}" schemaLocation="${name}"/>`);
    // Where the XML namespace ends its tag, no schema file is named, so the small one written
    // below is put in. Tags that go on with a location stay as they are.
    const whole = text.replace(/(XML\/1998\/namespace")(?=\/>)/g, '$1 schemaLocation="xml.xsd"');
    writeFileSync(
      join(path, name),
      whole.replace(/name="txbxContent" type="\w+" (?=minOccurs)/, 'ref="w:txbxContent" '),
    );
  }
  writeFileSync(join(path, 'xml.xsd'), xmlSchema);
  writeFileSync(
    join(path, 'all.xsd'),
    `<schema xmlns="http://www.w3.org/2001/XMLSchema" targetNamespace="all">${imports.join('')}</schema>`,
  );
  return { path, namespaces };
}

/** What a program sees of a part that knows the standard alone: not what may be ignored, and one of several alternatives. */
function seenOf(xml: string, known: ReadonlySet<string>): string {
  const text = xml.replace(newer, drawing);
  // Prefixes are gathered from the whole part: if one is declared twice, the last address counts.
  const spaces = new Map(Array.from(text.matchAll(/ xmlns:(\w+)="([^"]*)"/g), ([, prefix, uri]) => [prefix, uri!]));
  const isKnown = (prefix: string): boolean => known.has(spaces.get(prefix) ?? '');
  const ignored = new Set(Array.from(text.matchAll(/ mc:Ignorable="([^"]*)"/g), ([, list]) => list!.split(' ')).flat());
  const seen: string[] = [];
  // One entry for each visible AlternateContent that is open, true once a branch of it is taken;
  // nested ones have their own.
  const choices: boolean[] = [];
  let hidden = 0;
  for (const [token, close, prefix = '', name, attributes = '', empty] of text.matchAll(
    /<(\/?)(?:([\w.-]+):)?([\w.-]+)((?:\s+[\w:.-]+\s*=\s*(?:"[^"]*"|'[^']*'))*)\s*(\/?)>|<[!?].*?>|[^<]+/gs,
  )) {
    const isBranch = prefix === 'mc' && name !== 'AlternateContent';
    if (hidden) {
      // Depth within a skipped element: it starts at 1, a child that opens makes it 2, the child's
      // end 1 again, and the end tag of the skipped element itself 0. Empty elements, texts and
      // comments don't count.
      if (name && !empty) hidden += close ? -1 : 1;
    } else if (isBranch) {
      if (close) continue;
      const requires = / Requires="([^"]*)"/.exec(attributes)?.[1]?.split(' ') ?? [];
      // The first branch whose required prefixes are all known wins. A Fallback requires nothing,
      // so it is taken if no branch before it was.
      const isTaken = !choices.at(-1) && requires.every(isKnown);
      if (isTaken) choices[choices.length - 1] = true;
      else if (!empty) hidden = 1;
    } else if (prefix === 'mc') {
      if (close) choices.pop();
      else choices.push(false);
    } else if (ignored.has(prefix) && !isKnown(prefix)) {
      if (!close && !empty) hidden = 1;
    } else {
      // Attributes with an ignorable prefix go even if a schema knows their namespace, while such
      // elements stay. Declarations stay too, as their prefix is xmlns.
      const isLeft = (_: string, space: string): string => (space === 'mc' || ignored.has(space) ? '' : _);
      seen.push(name ? token.replace(/ ([\w.-]+):[\w.-]+="[^"]*"/g, isLeft) : token);
    }
  }
  return seen.join('');
}

/** What no schema tells. */
const faults: Readonly<Record<string, RegExp>> = {
  'a cell ends without a paragraph': /<\/w:tbl>(?:<w:bookmarkEnd[^>]*>)*<\/w:tc>/,
};

function faultOfPackage(archive: ZipArchive): string | undefined {
  const names = new Set(archive.files.filter((name) => !name.endsWith('/')));
  const types = textOf(archive, '[Content_Types].xml');
  for (const name of names) {
    if (!/\.(?:xml|vml)$/.test(name) || name.startsWith('[')) continue;
    const xml = textOf(archive, name);
    // The links of word/document.xml lie in word/_rels/document.xml.rels.
    const links = new Map(
      Array.from(
        textOf(archive, name.replace(/([^/]*)$/, '_rels/$1.rels')).matchAll(/<Relationship [^>]*>/g),
        ([link]) => [/ Id="(.*?)"/.exec(link)![1]!, link],
      ),
    );
    for (const [, id] of xml.matchAll(/ r:\w+="([^"]+)"/g)) if (!links.has(id!)) return `${name}: ${id} is no link`;
    for (const link of links.values()) {
      const target = decodeURI(/ Target="(.*?)"/.exec(link)![1]!);
      // Targets are relative to the part: from word/document.xml, media/a.png leads to
      // word/media/a.png, and a leading slash starts at the root of the package.
      const path = new URL(target, `file:///${name}`).pathname.slice(1);
      if (!link.includes('"External"') && !names.has(decodeURI(path)))
        return `${name} leads to ${path}, which is missing`;
    }
    const extension = name.slice(name.lastIndexOf('.') + 1);
    if (!types.includes(`PartName="/${name}"`) && !types.includes(`Extension="${extension}"`))
      return `${name} has no type`;
    const fault = Object.entries(faults).find(([, pattern]) => pattern.test(xml));
    if (fault) return `${name}: ${fault[0]}: ${fault[1].exec(xml)!.index}`;
  }
  return undefined;
}

/** Usual in files all the same. */
const usual = /element buSzPct|'Version'|namespace[}:]space|slicerCacheDefinition.*No matching/;

/** What other programs would find wrong with a file. */
function faultsOfFile(file: Uint8Array): string[] {
  if (!folder) return [];
  schemas ??= makeSchemas(folder);
  const { path, namespaces } = schemas;
  const archive = ZipArchive.open(file)!;
  const fault = faultOfPackage(archive);
  const parts = archive.files.flatMap((name) => {
    const text = /\.(?:xml|rels|vml)$/.test(name) ? textOf(archive, name) : '';
    // Without a default namespace, the first element that declares its own prefix counts. The
    // slice drops the whole match, so the address comes second either way.
    const [, uri = ''] =
      /<[^>?]* xmlns="([^"]*)"/.exec(text) ?? /<([\w.-]+):[^>]* xmlns:\1="([^"]*)"/.exec(text)?.slice(1) ?? [];
    if (!namespaces.has(uri)) return [];
    // Parts lie flat beside the schemas: word/document.xml becomes word!document.xml.
    const part = join(path, name.replaceAll('/', '!'));
    writeFileSync(part, seenOf(text, namespaces));
    return part;
  });
  let told = '';
  try {
    // One call compares all parts. It throws when xmllint finds faults, so these are read from the
    // error below.
    execFileSync('xmllint', ['--nonet', '--noout', '--huge', '--schema', join(path, 'all.xsd'), ...parts], {
      stdio: ['ignore', 'ignore', 'pipe'],
      maxBuffer: 1e9,
    });
  } catch (error) {
    told = String((error as { stderr?: Buffer }).stderr ?? error);
    // Schemas that can't be read say nothing about the file, so this ends the check instead of
    // counting as a fault.
    if (told.includes('Schemas parser error')) throw new Error(told);
  }
  for (const part of parts) rmSync(part);
  // Names lose the long address: {.../main}p becomes main:p.
  const lines = told
    .split('\n')
    .filter((line) => line.includes('error') && !usual.test(line))
    .map((line) => line.replace(`${path}/`, '').replaceAll(/\{[^}]*\/(\w+)\}/g, '$1:'));
  return [...(fault ? [fault] : []), ...new Set(lines)];
}

/** What other programs would find wrong with a saved file, though not with the one that it was. */
export function newFault(before: Uint8Array, saved: Uint8Array): string | undefined {
  // Edits move lines, so "document.xml:12: element p" and "document.xml:40: element p" have to
  // count as the same fault.
  const withoutPlace = (fault: string): string => fault.replace(/:\d+:/, ':');
  const faults = faultsOfFile(saved);
  // The earlier file is looked at only if the saved one has faults, which spares a second run of
  // xmllint.
  const known = new Set(faults.length ? faultsOfFile(before).map(withoutPlace) : []);
  return faults.find((fault) => !known.has(withoutPlace(fault)));
}
