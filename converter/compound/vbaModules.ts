import { decodeText } from '#pravik/common/textImport/codePages.ts';
import { escapeXml } from '../xml/escapeXml.ts';
import { CompoundFile } from './CompoundFile.ts';

// Other programs keep their macros in a file of streams. One of them lists the modules; each module has a stream, whose
// end is the source. Both are packed: in pieces of 4096 bytes, letters and references to what came before them.

const pieceLength = 4096;
const signature = 1;

/** Unpacks a stream from a place on; less than all where it is damaged. */
function unpack(stream: Uint8Array, start: number): Uint8Array {
  if (stream[start] !== signature) return new Uint8Array(0);
  const out: number[] = [];
  const word = (at: number): number => stream[at]! | ((stream[at + 1] ?? 0) << 8);
  for (let at = start + 1; at + 2 < stream.length; ) {
    const head = word(at);
    const end = Math.min(at + (head & 0xfff) + 3, stream.length);
    at += 2;
    if (!(head & 0x8000)) {
      for (const last = Math.min(at + pieceLength, stream.length); at < last; at++) out.push(stream[at]!);
      continue;
    }
    const pieceStart = out.length;
    while (at < end) {
      const kinds = stream[at++]!;
      for (let bit = 0; bit < 8 && at < end; bit++) {
        if (!((kinds >> bit) & 1)) {
          out.push(stream[at++]!);
          continue;
        }
        const reference = word(at);
        at += 2;
        // The further a piece has come, the more bits tell how far back a reference leads.
        const bits = Math.max(4, 32 - Math.clz32(out.length - pieceStart - 1));
        const length = (reference & (0xffff >> bits)) + 3;
        const source = out.length - (reference >> (16 - bits)) - 1;
        if (source < pieceStart) return Uint8Array.from(out);
        for (let i = 0; i < length; i++) out.push(out[source + i]!);
      }
    }
  }
  return Uint8Array.from(out);
}

const Entry = {
  codePage: 3,
  version: 9,
  name: 0x19,
  stream: 0x1a,
  procedural: 0x21,
  document: 0x22,
  wideStream: 0x32,
  end: 0x2b,
  offset: 0x31,
} as const;

interface Module {
  name: string;
  stream: string;
  type: string;
  offset: number;
}

const noModule = (): Module => ({ name: '', stream: '', type: 'Procedural', offset: 0 });

/** The modules that a project lists, with the encoding of their texts. */
function listModules(list: Uint8Array): { modules: Module[]; codePage: number } {
  const view = new DataView(list.buffer, list.byteOffset, list.byteLength);
  const modules: Module[] = [];
  let codePage = 1252;
  let module = noModule();
  for (let at = 0; at + 6 <= list.length; ) {
    const entry = view.getUint16(at, true);
    // The version of the project is longer than it says.
    const length = entry === Entry.version ? 6 : view.getUint32(at + 2, true);
    const bytes = list.subarray(at + 6, at + 6 + length);
    at += 6 + length;
    if (entry === Entry.codePage && length >= 2) codePage = bytes[0]! | (bytes[1]! << 8);
    else if (entry === Entry.name) module.name = decodeText(bytes, codePage);
    else if (entry === Entry.stream) module.stream = decodeText(bytes, codePage);
    else if (entry === Entry.wideStream) module.stream = new TextDecoder('utf-16le').decode(bytes);
    else if (entry === Entry.document) module.type = 'Class';
    else if (entry === Entry.offset && length === 4) module.offset = view.getUint32(at - 4, true);
    else if (entry === Entry.end && module.stream) {
      modules.push(module);
      module = noModule();
    }
  }
  return { modules, codePage };
}

const isAttribute = (line: string): boolean => /^(Attribute .*)?$/.test(line);

/** The modules of a project that have any code, as XML. A project that nobody can read has none. */
export function describeModules(project: Uint8Array): string {
  let file: CompoundFile;
  try {
    file = new CompoundFile(project);
  } catch {
    return '';
  }
  const list = file.read('VBA', 'dir');
  if (!list) return '';
  const { modules, codePage } = listModules(unpack(list, 0));
  const parts = modules.flatMap(({ name, stream, type, offset }) => {
    const packed = file.read('VBA', stream);
    const source = packed ? decodeText(unpack(packed, offset), codePage) : '';
    if (source.split('\r\n').every(isAttribute)) return [];
    return [`<Module Name="${escapeXml(name)}" Type="${type}"><SourceCode>${escapeXml(source)}</SourceCode></Module>`];
  });
  return parts.length > 0 ? `<Modules>${parts.join('')}</Modules>` : '';
}
