import { GraphicObjectType, ShapeChild } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oSer_DrawingType as Drawing } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import type { KeptItem, KeptItems } from '../../common/base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { drawingsWith, type Follow, listOf, textBehindLength } from './drawnFrames.ts';
import { readLong } from './itemBytes.ts';

/** Another id for a copy: the same one for everybody who copies the same. */
export function idOfCopy(id: string, place: string): string {
  const part = (seed: number): string => {
    let hash = seed;
    for (const letter of id + place) hash = Math.imul(hash ^ letter.charCodeAt(0), 16_777_619);
    return (hash >>> 0).toString(16).toUpperCase().padStart(8, '0');
  };
  const digits = [1, 2, 3, 4].map(part).join('');
  return `{${digits.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')}}`;
}

/** Of the attributes of a signature line, these are texts; all others have one byte. */
const textsOfLine: readonly number[] = [0, 3, 5, 7, 9, 10, 11, 12];
const idOfLine = 3;
const longSize = 4;

const signatureLine: Follow = (value, change) => {
  if (value[0] !== g_nodeAttributeStart) return value;
  let at = 1;
  while (at < value.length && value[at] !== g_nodeAttributeEnd) {
    const attribute = value[at++]!;
    if (attribute === idOfLine) return textBehindLength(value, at, change);
    at += textsOfLine.includes(attribute) ? longSize + readLong(value.subarray(at, at + longSize)) : 1;
  }
  return value;
};
const drawings = drawingsWith({ [GraphicObjectType.Shape]: listOf({ [ShapeChild.SignatureLine]: signatureLine }) });
const list = listOf({ [T.Drawing]: listOf({ [Drawing.pptxDrawing]: drawings }) });

const withLines = (kept: KeptItems, change: (id: string) => string): KeptItems =>
  kept.map((one): KeptItem => (one.item === T.Drawings ? { ...one, bytes: list(one.bytes, change) } : one));

function linesIn(kept: KeptItems): string[] {
  const found: string[] = [];
  withLines(kept, (id) => {
    found.push(id);
    return id;
  });
  return found;
}

/**
 * A copy of a sheet asks for signatures of its own: who signs on the one has not signed on the other. `place` is the id of the
 * new sheet. That of an earlier day may have had the same.
 */
export function withOwnSignatures(copied: KeptItems, sheets: readonly KeptItems[], place: string): KeptItems {
  if (!linesIn(copied).length) return copied;
  const taken = new Set(sheets.flatMap(linesIn));
  return withLines(copied, (id) => {
    let next = idOfCopy(id, place);
    while (taken.has(next)) next = idOfCopy(next, place);
    return next;
  });
}
