/*
 * Translates the look of an outline between XML and binary items: its width, cap, fill, dashes,
 * joins and ends. Most of it is described by records, which work both ways. Joins and dashes need
 * code of their own, because there several element names share one item type. The exported body
 * joins all parts, and the exported function puts it under an element name and item type of the
 * caller's choice.
 */
import {
  c_oDashType,
  c_oKweLineAlign,
  c_oKweLineCap,
  c_oKweLineCompound,
  LineEndSize,
  LineEndType,
  LineJoinType,
} from '#pravik/common/base/codes/drawing.ts';
import { closeItem } from '#pravik/common/base/memory/itemFraming.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '#pravik/common/format/base/ppty.ts';
import { DashPatternPresets } from '#pravik/common/shapes/painter/dashPatterns.ts';
import { type Field, group } from '../binary/List.ts';
import { Record, readAttributeBlock } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { choice } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { fill } from './fills.ts';
import { emu, percentage } from './units.ts';

const ends = choice({
  none: LineEndType.None,
  arrow: LineEndType.Arrow,
  diamond: LineEndType.Diamond,
  oval: LineEndType.Oval,
  stealth: LineEndType.Stealth,
  triangle: LineEndType.Triangle,
});
const sizes = choice({ lg: LineEndSize.Large, med: LineEndSize.Mid, sm: LineEndSize.Small });
const lineEnd = new Record([
  [0, 'type', ends],
  [1, 'w', sizes],
  [2, 'len', sizes],
]);

/**
 * Used both ways: writing looks up the number by element name, reading looks for the name that has
 * the number.
 */
const joins: Readonly<{ [element: string]: number }> = {
  'a:round': LineJoinType.Round,
  'a:bevel': LineJoinType.Bevel,
  'a:miter': LineJoinType.Miter,
};

/** How lines meet: three elements are three kinds of one record. */
const join = (type: number): Field => ({
  items: [type],
  elements: Object.keys(joins),
  encode({ memory }, framing, from) {
    // The mark has to be handed to closeItem once the content is written, so nothing may return in
    // between.
    const mark = framing.open(memory, type);
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(0);
    memory.WriteLong(joins[from.name]!);
    const limit = percentage.encode(from.get('lim') ?? '');
    // Compared with undefined, since a limit of 0 is a value too and must be written.
    if (limit !== undefined) {
      memory.WriteByte(1);
      memory.WriteLong(limit);
    }
    memory.WriteByte(g_nodeAttributeEnd);
    closeItem(memory, mark);
  },
  decode({ stream }, _type, length, into) {
    let kind = 0;
    let limit: number | undefined;
    readAttributeBlock(stream, stream.cur + length, (index) => {
      if (index === 0) kind = stream.GetLong();
      else if (index === 1) limit = stream.GetLong();
      // Returning false tells the reader that an attribute is not known here.
      return index < 2;
    });
    // A number that no element has adds nothing. A limit is kept for miters alone.
    const name = Object.keys(joins).find((element) => joins[element] === kind);
    if (name) into.add(new XmlElement(name, { lim: kind === LineJoinType.Miter ? limit : undefined }));
  },
});

const ownDash = 'a:ds';
const pattern = new Record(
  [[0, 'val', choice(c_oDashType)]],
  [
    group(
      ownDash,
      0,
      new Record([
        [0, 'd', percentage],
        [1, 'sp', percentage],
      ]),
    ),
  ],
  true,
);

/** The usual pattern that is most like one which a document makes up itself: that is drawn. */
function mostAlike(dashes: readonly XmlElement[]): string {
  // Dashes and gaps in turn, as multiples: a dash of 300000 and a gap of 100000 become 3 and 1.
  // What is missing counts as 0.
  const own = dashes.flatMap((one) =>
    ['d', 'sp'].map((part) => (percentage.encode(one.get(part) ?? '') ?? 0) / 100_000),
  );
  // Adds up how far the lengths are apart, and 2 for each length without a partner. Own lengths 3,
  // 1 differ from 4, 3 by 1 + 2 = 3, and from 3, 1, 1, 1 by 0 + 2 * (2 + 4 - 4) = 4. A code
  // without a pattern is infinitely far away.
  const difference = (lengths: readonly number[] | undefined): number => {
    if (!lengths) return Number.POSITIVE_INFINITY;
    const common = Math.min(own.length, lengths.length);
    const sum = lengths.slice(0, common).reduce((all, length, index) => all + Math.abs(length - own[index]!), 0);
    return sum + 2 * (own.length + lengths.length - 2 * common);
  };
  const names = Object.entries(c_oDashType).filter(([name]) => !name.startsWith('vsdx'));
  const differences = names.map(([, code]) => difference(DashPatternPresets[code]));
  // Among equals the first name wins.
  return names[differences.indexOf(Math.min(...differences))]![0];
}

const dashes: Body = {
  framing: pattern.framing,
  encode(out, from) {
    const own = from.all(ownDash);
    // The pieces are written along with the name of the usual pattern. A new element takes both,
    // so that the source keeps its attributes.
    const flat = new XmlElement(from.name, { val: own.length ? mostAlike(own) : from.get('val') });
    flat.children = from.children;
    pattern.encode(out, flat);
  },
  decode: (input, length, into) => pattern.decode(input, length, into),
};
const dash: Field = {
  ...group(['a:prstDash', 'a:custDash'], 1, dashes),
  // One item type stands for both elements, and which it was shows only after reading: if there
  // are pieces, they move to a:custDash and the usual name is dropped.
  decode(input, _item, length, into) {
    const usual = new XmlElement('a:prstDash');
    dashes.decode(input, length, usual);
    const own = new XmlElement('a:custDash');
    own.children = usual.children;
    into.add(own.children.length > 0 ? own : usual);
  },
};

export const lineBody = new Record(
  [
    [0, 'algn', choice(c_oKweLineAlign)],
    [1, 'cap', choice({ flat: c_oKweLineCap.flat, rnd: c_oKweLineCap.rnd, sq: c_oKweLineCap.sq })],
    [2, 'cmpd', choice(c_oKweLineCompound)],
    [3, 'w', emu],
  ],
  [fill(0), dash, join(2), group('a:headEnd', 3, lineEnd), group('a:tailEnd', 4, lineEnd)],
);

export const line = (type: number, name = 'a:ln'): Field => group(name, type, lineBody);
