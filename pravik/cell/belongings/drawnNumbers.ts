import { ConnectorAttribute, GraphicObjectType as Kind } from '../../common/base/codes/binary/presentationBinary.ts';
import { c_oSer_DrawingType as Drawing } from '../../common/base/codes/binary/spreadsheetDrawings.ts';
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import type { KeptItem, KeptItems } from '../../common/base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { lastOf } from '../../common/shapes/binary/drawingNumbers.ts';
import { drawingsWith, type Follow, listOf } from './drawnFrames.ts';
import { readLong, writeLong } from './itemBytes.ts';

// Drawings have numbers on their sheet, by which connectors know what they join.

const longSize = 4;
const longAt = (value: Uint8Array, place: number): number => readLong(value.subarray(place, place + longSize)) >>> 0;

/** The number is the first attribute of the record that names a drawing. */
const name =
  (numberOf: (number: number) => number): Follow =>
  (value) => {
    if (value[0] !== g_nodeAttributeStart || value[1] !== 0) return value;
    const number = longAt(value, 2);
    const next = numberOf(number);
    if (next === number) return value;
    const changed = value.slice();
    changed.set(writeLong(next), 2);
    return changed;
  };

/** Behind flags, a connector has the number of what it joins at each end, and the site there. Null lets it go. */
const joints =
  (joinedBy: (number: number) => number | null): Follow =>
  (value) => {
    if (value[0] !== g_nodeAttributeStart) return value;
    const { StartId, EndId } = ConnectorAttribute;
    const changed = [g_nodeAttributeStart];
    let isJoined = true;
    let at = 1;
    while (at < value.length && value[at] !== g_nodeAttributeEnd) {
      const attribute = value[at]!;
      const end = at + 1 + (attribute < StartId ? 1 : longSize);
      const next = attribute === StartId || attribute === EndId ? joinedBy(longAt(value, at + 1)) : undefined;
      if (next !== undefined) isJoined = next !== null;
      if (typeof next === 'number') changed.push(attribute, ...writeLong(next));
      else if (attribute < StartId || (next === undefined && isJoined)) changed.push(...value.subarray(at, end));
      at = end;
    }
    return Uint8Array.from([...changed, ...value.subarray(at)]);
  };

function renumbered(
  { item, bytes }: KeptItem,
  numberOf: (number: number) => number,
  joinedBy: ((number: number) => number | null) | null = null,
): KeptItem {
  const own = { 0: listOf({ 0: name(numberOf) }) };
  const connector = joinedBy ? { 0: listOf({ 0: name(numberOf), 1: joints(joinedBy) }) } : own;
  const kinds = Object.fromEntries(Object.values(Kind).map((kind) => [kind, listOf(own)]));
  const drawings = drawingsWith({ ...kinds, [Kind.Connector]: listOf(connector) }, own);
  const list = listOf({ [T.Drawing]: listOf({ [Drawing.pptxDrawing]: drawings }) });
  return { item, bytes: list(bytes, (text) => text) };
}

/** The numbers of drawings, and of all that is in them. */
export function numbersIn(kept: KeptItems): Set<number> {
  const numbers = new Set<number>();
  const note = (number: number): number => {
    numbers.add(number);
    return number;
  };
  for (const one of kept) renumbered(one, note);
  return numbers;
}

/** Drawings that come to a sheet get numbers that none has there. Connectors join those that came along, and no others. */
export function withOwnNumbers(added: KeptItems, kept: KeptItems): KeptItems {
  const isDrawing = ({ item }: KeptItem): boolean => item === T.Drawings;
  const drawings = added.filter(isDrawing);
  if (drawings.length === 0) return added;
  const [own, taken] = [numbersIn(drawings), numbersIn(kept.filter(isDrawing))];
  let last = lastOf([...own, ...taken]);
  const next = new Map([...own].map((number) => [number, taken.has(number) ? ++last : number]));
  return added.map((one) =>
    isDrawing(one)
      ? renumbered(
          one,
          (number) => next.get(number)!,
          (number) => next.get(number) ?? null,
        )
      : one,
  );
}
