/*
 * Translates the outline of a shape between XML elements and items of a binary stream, in both
 * directions. Where the two differ in form, a body builds a flat element whose attributes match a
 * record, and on the way back spreads these over child elements again. The helpers make small
 * fields, which are put together into preset and custom outlines; the exported functions place
 * those under the item type that a caller gives. Attribute numbers and item types are the stored
 * format, so changing one makes existing data unreadable.
 */
import { GeometryType, PathAttribute, PathCommandType } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { FORMULA_TYPE_VALUE, MAP_FMLA_TO_TYPE, MAP_TYPE_TO_FMLA } from '#pravik/common/shapes/geometry/formulas.ts';
import { type Field, group, List, placesOf, wrapped } from '../binary/List.ts';
import { array, Record, type RecordAttribute, readAttributeBlock } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { long, onOff, text } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';

// The outline of a shape: the name of a preset with its adjustments, or everything written out. Coordinates are texts,
// since each may be the name of a guide.

const texts = (...names: readonly string[]): RecordAttribute[] => names.map((name, index) => [index, name, text]);

/** A guide: a name, the kind of its formula as a number, and up to three arguments. */
const guide: Body = {
  encode({ memory }, from) {
    const [kind = '', ...operands] = (from.get('fmla') ?? '').trim().split(/\s+/);
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(0);
    memory.WriteString2(from.get('name') ?? '');
    memory.WriteByte(1);
    memory.WriteLong(MAP_FMLA_TO_TYPE[kind] ?? FORMULA_TYPE_VALUE);
    // Arguments get the attribute numbers 2 to 4, after the name (0) and the kind (1). A fourth
    // argument would be dropped.
    for (const [index, operand] of operands.slice(0, 3).entries()) {
      memory.WriteByte(index + 2);
      memory.WriteString2(operand);
    }
    memory.WriteByte(g_nodeAttributeEnd);
  },
  decode({ stream }, length, into) {
    let formula = 'val';
    // The kind has to come before the arguments in the stream: it replaces the formula so far,
    // while arguments are added to its end.
    readAttributeBlock(stream, stream.cur + length, (index) => {
      if (index === 0) into.set('name', stream.GetString2());
      else if (index === 1) formula = MAP_TYPE_TO_FMLA[stream.GetLong()] ?? 'val';
      else if (index < 5) formula += ` ${stream.GetString2()}`;
      else return false;
      return true;
    });
    into.set('fmla', formula);
  },
};

/** A list in an element of its own; unless it is optional, it is written for nothing as well. */
function listed(name: string, type: number, entry: Field, isOptional = false): Field {
  const entries = array(type, new List(items, [entry], true));
  return {
    items: [type],
    encode(out, framing, from) {
      const found = from.child(name);
      if (!isOptional || found?.children.length) entries.encode(out, framing, found ?? new XmlElement(name));
    },
    // The holder is added before its entries are read, so a list without entries still comes back
    // as an empty element.
    decode: (input, item, length, into) => entries.decode(input, item, length, into.add(new XmlElement(name))),
  };
}

const adjustments = listed('a:avLst', 0, group('a:gd', 1, guide), true);

/** A record whose attributes lie in the element and in its point. */
function pointed(record: Record, x: string, y: string): Body {
  return {
    encode(out, from) {
      const flat = new XmlElement(from.name);
      const point = from.child('a:pos');
      // Attributes lie in one array, names and values in turn. A missing point, or a missing
      // coordinate, is written as 0.
      flat.attributes.push(...from.attributes, x, point?.get('x') ?? '0', y, point?.get('y') ?? '0');
      record.encode(out, flat);
    },
    decode(input, length, into) {
      const flat = new XmlElement(into.name);
      record.decode(input, length, flat);
      const { attributes } = flat;
      // Steps over pairs of name and value. With posX=10, posY=20 and maxX=5, maxX goes to the
      // element itself, and the other two become a:pos with x=10 and y=20.
      for (let i = 0; i < attributes.length; i += 2) {
        const name = attributes[i]!;
        if (name !== x && name !== y) into.set(name, attributes[i + 1]!);
      }
      into.add(new XmlElement('a:pos', { x: flat.get(x) ?? '0', y: flat.get(y) ?? '0' }));
    },
  };
}

/**
 * The place of a name in the list is its attribute number: posX is 0, minR is 7. New names can go
 * at the end only.
 */
const polarHandle = texts('posX', 'posY', 'gdRefAng', 'gdRefR', 'maxAng', 'maxR', 'minAng', 'minR');
const straightHandle = texts('posX', 'posY', 'gdRefX', 'gdRefY', 'maxX', 'maxY', 'minX', 'minY');
/**
 * The item type, 1 or 2, tells which kind of handle follows; the list of handles wraps this once
 * more in an item of type 1.
 */
const handle = new List(items, [
  group('a:ahPolar', 1, pointed(new Record(polarHandle), 'posX', 'posY')),
  group('a:ahXY', 2, pointed(new Record(straightHandle), 'posX', 'posY')),
]);

const site = pointed(new Record(texts('x', 'y', 'ang')), 'x', 'y');

/** A command with the points that it goes through. */
function through(name: string, type: number, count: number): Field {
  // For three points this gives x0, y0, x1, y1, x2, y2, numbered 0 to 5. Index 3 is odd and 3 >> 1
  // is 1, hence y1.
  const coordinates = Array.from({ length: count * 2 }, (_, index) => (index % 2 ? 'y' : 'x') + (index >> 1));
  const record = new Record(texts(...coordinates));
  return group(name, type, {
    encode(out, from) {
      const flat = new XmlElement(name);
      // Points beyond the count are left out, as the record has no attributes for them.
      for (const [index, point] of from.children.slice(0, count).entries()) {
        flat.attributes.push(`x${index}`, point.get('x') ?? '0', `y${index}`, point.get('y') ?? '0');
      }
      record.encode(out, flat);
    },
    decode(input, length, into) {
      const flat = new XmlElement(name);
      record.decode(input, length, flat);
      // The count decides how many points come back, not the data: a coordinate that was not
      // stored becomes 0.
      for (let i = 0; i < count; i++) {
        into.add(new XmlElement('a:pt', { x: flat.get(`x${i}`) ?? '0', y: flat.get(`y${i}`) ?? '0' }));
      }
    },
  });
}

/**
 * Width and height are numbers here, unlike the coordinates of the commands, which are texts.
 */
const path = new Record(
  [
    [PathAttribute.W, 'w', long],
    [PathAttribute.H, 'h', long],
    [PathAttribute.Fill, 'fill', text],
    [PathAttribute.Stroke, 'stroke', onOff],
    [PathAttribute.ExtrusionOk, 'extrusionOk', onOff],
  ],
  [
    through('a:moveTo', PathCommandType.MoveTo, 1),
    through('a:lnTo', PathCommandType.LineTo, 1),
    group('a:close', PathCommandType.Close, { encode: () => undefined, decode: () => undefined }),
    through('a:cubicBezTo', PathCommandType.CubicBezier, 3),
    group('a:arcTo', PathCommandType.ArcTo, new Record(texts('wR', 'hR', 'stAng', 'swAng'))),
    through('a:quadBezTo', PathCommandType.QuadBezier, 2),
  ],
  true,
);

/**
 * The names are listed in another order than the item types: a:rect stands before a:pathLst, yet
 * has type 5 against 4.
 */
const custom = new Record(null, [
  ...placesOf('a:avLst', 'a:gdLst', 'a:ahLst', 'a:cxnLst', 'a:rect', 'a:pathLst'),
  adjustments,
  listed('a:gdLst', 1, group('a:gd', 1, guide)),
  listed('a:ahLst', 2, wrapped(1, handle)),
  listed('a:cxnLst', 3, group('a:cxn', 1, site)),
  listed('a:pathLst', 4, group('a:path', 1, path)),
  group('a:rect', 5, new Record(texts('l', 't', 'r', 'b'))),
]);

const kinds = new List(items, [
  group('a:prstGeom', GeometryType.Preset, new Record([[0, 'prst', text]], [adjustments])),
  group('a:custGeom', GeometryType.Custom, custom),
]);

export const geometry = (type: number): Field => wrapped(type, kinds);

/** How the letters of a text are bent: a preset too, of another list. */
export const textWarp = (type: number): Field =>
  group('a:prstTxWarp', type, new Record([[0, 'prst', text]], [adjustments]));
