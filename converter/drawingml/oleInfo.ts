import {
  OleInfoAttribute as A,
  c_oKweOleObjectTypes,
  EOLEDrawAspect,
  OleInfoChild,
  OleObjectChild,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { checkOOXMLSignature } from '#pravik/common/base/zip/checkOOXMLSignature.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { readAttributeBlock, writeValue } from '../binary/Record.ts';
import type { Decoder, Encoder, TakenPart } from '../binary/state.ts';
import { equationOfObject } from '../drawing/equationObject.ts';
import { escapeXml } from '../xml/escapeXml.ts';
import { byte, long, type Scalar, text } from '../xml/scalars.ts';

// The record of an embedded object, which a picture has besides its own: the program, and the object's file.

export interface OleObject {
  /** The name of the program, as files have it. */
  readonly program: string | undefined;
  readonly isIcon: boolean;
  /** The relationship to the object's part. */
  readonly id: string | undefined;
}

const isSpreadsheet = /^Excel\.|spreadsheetml|ms-excel/;
const isDocument = /^Word\.|wordprocessingml|msword/;

function typeOf({ program = '' }: OleObject, { contentType }: TakenPart): number {
  const is = (pattern: RegExp): boolean => pattern.test(program) || pattern.test(contentType);
  if (is(isSpreadsheet)) return c_oKweOleObjectTypes.spreadsheet;
  return is(isDocument) ? c_oKweOleObjectTypes.document : c_oKweOleObjectTypes.other;
}

/** What a plug-in keeps of its object is a text; what programs keep has other bytes in it. */
function textOf(bytes: Uint8Array): string | undefined {
  if (!bytes.length || bytes.subarray(0, 512).includes(0)) return undefined;
  try {
    const found = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
    return found.includes('\0') ? undefined : found;
  } catch {
    return undefined;
  }
}

export function writeOleInfo(out: Encoder, object: OleObject): void {
  const { memory } = out;
  const part = object.id ? out.part.take(object.id) : undefined;
  const data = part && textOf(part.bytes);
  const record = items.open(memory, OleObjectChild.Info);
  const write = (index: number, scalar: Scalar, value: string | number | undefined): void => {
    if (value === undefined) return;
    memory.WriteByte(index);
    writeValue(memory, scalar, value);
  };
  memory.WriteByte(g_nodeAttributeStart);
  write(A.ApplicationId, text, object.program);
  write(A.Data, text, data);
  write(A.DrawAspect, byte, object.isIcon ? EOLEDrawAspect.oledrawaspectIcon : EOLEDrawAspect.oledrawaspectContent);
  write(A.ObjectFile, text, part?.name ?? (object.id && out.part.target(object.id)));
  memory.WriteByte(g_nodeAttributeEnd);
  if (part) {
    items.byte(memory, OleInfoChild.Type, typeOf(object, part));
    if (data === undefined) items.bytes(memory, OleInfoChild.Bytes, part.bytes);
    items.text(memory, OleInfoChild.Part, `${part.contentType} ${part.relation}`);
    const formula = equationOfObject(part.bytes);
    if (formula && out.equation) {
      const whole = items.open(memory, OleInfoChild.Equation);
      memory.WriteLong(0);
      const start = memory.pos;
      out.equation.encode(out, formula);
      closeItem(memory, start);
      closeItem(memory, whole);
    }
  }
  closeItem(memory, record);
}

export interface ReadObject {
  program: string | undefined;
  isIcon: boolean;
  /** The name that the object's part had in the file that it came from, and the one under which it is kept now. */
  name: string | undefined;
  part: string | undefined;
}

const kinds: Readonly<Record<number, Scalar>> = {
  [A.ApplicationId]: text,
  [A.Data]: text,
  [A.PixWidth]: long,
  [A.PixHeight]: long,
  [A.DrawAspect]: byte,
  [A.Reserved]: byte,
  [A.ObjectFile]: text,
};
const nothing = new Uint8Array(0);
const partName = /^(?:\/(?!\.|%2e)[^/\\"<>]+){2,}$/i;

/** Reads the record of an object, and has its part ready for those who refer to it. */
export function readOleInfo(input: Decoder, length: number): ReadObject {
  const { stream } = input;
  const end = stream.cur + length;
  const values: (string | number)[] = [];
  readAttributeBlock(stream, end, (index) => {
    const kind = kinds[index];
    if (!kind) return false;
    values[index] =
      kind.width === 'text' ? stream.GetString2() : kind.width === 'byte' ? stream.GetUChar() : stream.GetLong();
    return true;
  });
  const data = values[A.Data];
  let bytes = typeof data === 'string' ? new TextEncoder().encode(data) : undefined;
  let kind = '';
  items.read(stream, end - stream.cur, (item, size) => {
    if (item === OleInfoChild.Bytes) bytes = stream.GetBuffer(size);
    else if (item === OleInfoChild.Part) kind = stream.GetString2LE(size);
  });
  const name = values[A.ObjectFile] as string | undefined;
  const program = values[A.ApplicationId] as string | undefined;
  // Programs open a workbook that stands there as it is, and not in a container of theirs, only under its own type.
  const isWorkbook = isSpreadsheet.test(program ?? '') && bytes !== undefined && checkOOXMLSignature(bytes);
  const usual = isWorkbook ? Types.package : Types.oleObject;
  const [contentType = usual.contentType, relation = usual.relationType] = kind ? kind.split(' ') : [];
  const wanted = name && partName.test(name) ? name : usual.filename.replace('[N]', '1');
  return {
    program,
    isIcon: values[A.DrawAspect] === EOLEDrawAspect.oledrawaspectIcon,
    name,
    // A part that was empty stays one.
    part:
      bytes?.length || kind
        ? input.part.offer({ name: wanted, contentType, relation, bytes: bytes ?? nothing })
        : undefined,
  };
}

/** The text of a kept element, with the name that the object's part has now. */
export const renamed = (source: string, { name, part }: ReadObject): string =>
  name && part && name !== part ? source.replaceAll(`"${escapeXml(name)}"`, () => `"${escapeXml(part)}"`) : source;
