import { c_oserctVAL } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { closeItem, items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List } from '../../binary/List.ts';
import { within } from '../../binary/Record.ts';
import { encodeWhole } from '../../binary/rest.ts';
import type { Body } from '../../binary/state.ts';
import { choice, double, long, onOff, type Scalar, text, unsigned } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import { shapeProperties } from '../shapeProperties.ts';
import { textBody } from '../text.ts';

// The lists of charts name their members as files do, so that a list is declared by the kinds of its members alone.

/** Makes the field of a member from its element and the type of its item. */
export type Member = (name: string, item: number) => Field;

/** The fields of a list's members, in the order that files want. */
export const membersOf = <Name extends string>(
  types: Readonly<Record<Name, number>>,
  members: Readonly<{ [Key in NoInfer<Name>]?: Member }>,
  prefix = 'c',
): Field[] =>
  Object.entries<Member | undefined>(members).map(([name, member]) =>
    member!(`${prefix}:${name}`, types[name as Name]),
  );

export const listOf = <Name extends string>(
  types: Readonly<Record<Name, number>>,
  members: Readonly<{ [Key in NoInfer<Name>]?: Member }>,
  prefix?: string,
): List => new List(items, membersOf(types, members, prefix));

/** Attributes of the element itself. */
export const attributesOf = <Name extends string>(
  types: Readonly<Record<Name, number>>,
  kinds: Readonly<Partial<Record<NoInfer<Name>, Scalar>>>,
): Field[] =>
  Object.entries<Scalar | undefined>(kinds).map(([name, scalar]) => attribute(name, types[name as Name], scalar!));

/** What members mean that stand there without their value. */
const meant: Readonly<Record<string, string | undefined>> = {
  'c:layoutTarget': 'outer',
  'c:xMode': 'factor',
  'c:yMode': 'factor',
  'c:wMode': 'factor',
  'c:hMode': 'factor',
  'c:legendPos': 'r',
  'c:dispBlanksAs': 'zero',
  'c:rotX': '0',
  'c:rotY': '0',
  'c:hPercent': '100',
  'c:depthPercent': '100',
  'c:perspective': '30',
  'c:grouping': 'standard',
  'c:barDir': 'col',
  'c:gapWidth': '150',
  'c:gapDepth': '150',
  'c:overlap': '0',
  'c:shape': 'box',
  'c:scatterStyle': 'marker',
  'c:radarStyle': 'standard',
  'c:bubbleScale': '100',
  'c:sizeRepresents': 'area',
  'c:firstSliceAng': '0',
  'c:holeSize': '10',
  'c:ofPieType': 'pie',
  'c:splitType': 'auto',
  'c:secondPieSize': '75',
  'c:size': '5',
  'c:trendlineType': 'linear',
  'c:order': '2',
  'c:period': '2',
  'c:errBarType': 'both',
  'c:errValType': 'fixedVal',
  'c:majorTickMark': 'cross',
  'c:minorTickMark': 'cross',
  'c:tickLblPos': 'nextTo',
  'c:baseTimeUnit': 'days',
  'c:majorTimeUnit': 'days',
  'c:minorTimeUnit': 'days',
  'c:builtInUnit': 'thousands',
  'c:orientation': 'minMax',
  'c:lblOffset': '100',
};

/** A member that is a value: a list with nothing else. One without a value means something for some. */
export function worth(scalar: Scalar, absent?: string): Member {
  const { encode, decode } = attribute('val', c_oserctVAL, scalar);
  return (name, item) => ({
    items: [item],
    elements: [name],
    encode(out, framing, from) {
      const mark = framing.open(out.memory, item);
      const val = absent ?? meant[name];
      encode(out, items, from.get('val') === undefined ? new XmlElement(name, { val }) : from);
      closeItem(out.memory, mark);
    },
    decode(input, _item, length, into) {
      const child = new XmlElement(name);
      items.read(input.stream, length, (type, size) => decode(input, type, size, child));
      if (child.attributes.length > 0) into.add(child);
    },
  });
}

export const flag = worth(onOff, '1');
export const whole = worth(long);
export const count = worth(unsigned);
export const real = worth(double);
export const word = worth(text);
export const oneOf = (words: Readonly<Record<string, number>>, absent?: string): Member => worth(choice(words), absent);

/** A member that is its letters. */
export const letters: Member = (name, item) => ({
  items: [item],
  elements: [name],
  encode: (out, framing, from) => framing.text(out.memory, item, from.text),
  decode(input, _item, length, into) {
    into.add(new XmlElement(name)).text = input.stream.GetString2LE(length);
  },
});

/** A member whose letters are a number. */
export function numeral(name: string, item: number, scalar: Scalar = double): Field {
  const plain = attribute('text', item, scalar);
  return {
    items: [item],
    elements: [name],
    encode: (out, framing, from) => plain.encode(out, framing, new XmlElement(name, { text: from.text })),
    decode(input, type, length, into) {
      const holder = new XmlElement(name);
      plain.decode(input, type, length, holder);
      into.add(new XmlElement(name)).text = holder.get('text') ?? '0';
    },
  };
}

export const list =
  (body: Body | (() => Body)): Member =>
  (name, item) =>
    group(name, item, body);

/** Members that are records of drawings. */
export const looks = list(within(0, shapeProperties));
export const words = list(within(0, textBody));

/** What an extension adds: the members of its list stand where files keep what older programs do not know. */
export const extension =
  (uri: string, extra: List): Member =>
  (_name, item) => ({
    items: [item],
    elements: ['c:extLst'],
    encode(out, framing, from) {
      from.isTaken = false;
      for (const part of from.children) {
        if (!part.children.some(({ name }) => extra.elements.includes(name))) continue;
        const mark = framing.open(out.memory, item);
        part.get('uri');
        encodeWhole(out, extra, part);
        closeItem(out.memory, mark);
        from.isTaken = from.isValue = part.isTaken = true;
      }
    },
    decode(input, _item, length, into) {
      const part = new XmlElement('c:ext', { uri });
      extra.decode(input, length, part);
      if (part.children.length > 0) into.obtain('c:extLst').add(part);
    },
  });
