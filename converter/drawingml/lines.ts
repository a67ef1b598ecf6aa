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
import { type Field, group } from '../binary/List.ts';
import { Record, readAttributeBlock } from '../binary/Record.ts';
import { choice, type Scalar } from '../xml/scalars.ts';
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
    const mark = framing.open(memory, type);
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(0);
    memory.WriteLong(joins[from.name]!);
    const limit = percentage.encode(from.get('lim') ?? '');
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
      return index < 2;
    });
    const name = Object.keys(joins).find((element) => joins[element] === kind);
    if (name) into.add(new XmlElement(name, { lim: kind === LineJoinType.Miter ? limit : undefined }));
  },
});

const dashes: Scalar<number> = choice(c_oDashType);
/** A pattern that a document makes up itself is drawn as the usual dashes. */
const dash: Field = group(['a:prstDash', 'a:custDash'], 1, new Record([[0, 'val', dashes]]));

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
