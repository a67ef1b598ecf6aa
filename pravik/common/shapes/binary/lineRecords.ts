import { type DashName, dashNames, LineJoinType } from '../../base/codes/drawing.ts';
import { FileStream } from '../../base/memory/FT_Stream2.ts';
import { type KeptItems, keepItem, keptOf } from '../../base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../format/base/ppty.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { EndArrow, LineJoin } from '../../format/lines/lineParts.ts';
import {
  byte,
  type ChildField,
  child,
  converted,
  DrawingRecord,
  int32,
  keptChild,
  type RecordForm,
} from './DrawingRecord.ts';
import { uniFill } from './fillRecords.ts';

const lineEnd = new DrawingRecord<EndArrow>(() => new EndArrow(), [byte(0, 'type'), byte(1, 'w'), byte(2, 'len')]);

/** Lines that say no join take that of their theme. */
const joinTypes: readonly number[] = Object.values(LineJoinType).filter((type) => type !== LineJoinType.Empty);
const join: RecordForm<LineJoin> = converted(
  new DrawingRecord<LineJoin>(() => new LineJoin(), [int32(0, 'type', LineJoinType.Empty), int32(1, 'limit')]),
  (stored) => (stored.type === undefined || joinTypes.includes(stored.type) ? stored : null),
  (value) => value,
);

/** A line without a join says so. */
const joinOrNone: ChildField<CLn> = {
  ...child<CLn, LineJoin>(2, 'Join', join),
  write: (writer, { Join }) => writer.WriteRecord1(2, Join ?? new LineJoin(), (value) => join.write(writer, value)),
};

/** The preset that a line is drawn with. A pattern of a file's own comes as the one most like it, with its dashes. */
const pattern = new DrawingRecord<{ val?: number }>(() => ({}), [byte(0, 'val')]);
const patternType = 1;
const dash: ChildField<CLn> = {
  types: [patternType],
  read(reader, into) {
    const { stream } = reader;
    const body = stream.cur + 4;
    const stored = pattern.read(reader);
    into.prstDash = stored.val;
    if (keptOf(stored).length) keepItem(into, keptChild(patternType), stream.data.slice(body, stream.cur));
  },
  write(writer, from) {
    const bytes = keptOf(from).find(({ item }) => item === keptChild(patternType))?.bytes;
    const before = pattern.create();
    if (bytes) pattern.readAttributes(new FileStream(bytes), bytes.length, before);
    const val = from.prstDash;
    if (bytes && before.val === val) writer.WriteRecord1(patternType, bytes, (value) => writer.WriteBuffer(value));
    else if (val !== undefined) writer.WriteRecord1(patternType, val, () => pattern.write(writer, { val }));
  },
};

/** The pattern that stays with what knows only some kinds of dashes. */
export function keptDash(from: object): DashName | undefined {
  const bytes = keptOf(from).find(({ item }) => item === keptChild(patternType))?.bytes;
  if (!bytes) return undefined;
  const stored = pattern.create();
  pattern.readAttributes(new FileStream(bytes), bytes.length, stored);
  return stored.val === undefined ? undefined : dashNames[stored.val];
}

/** What a record keeps, with another pattern or none. */
export function withDash(from: KeptItems | undefined, dash: DashName | undefined): KeptItems | undefined {
  const rest = (from ?? []).filter(({ item }) => item !== keptChild(patternType));
  if (!dash) return rest.length ? rest : undefined;
  const bytes = Uint8Array.of(g_nodeAttributeStart, 0, dashNames.indexOf(dash), g_nodeAttributeEnd);
  return [...rest, { item: keptChild(patternType), bytes }];
}

export const ln = new DrawingRecord<CLn>(
  () => new CLn(),
  [byte(0, 'algn'), byte(1, 'cap'), byte(2, 'cmpd'), int32(3, 'w')],
  [child(0, 'Fill', uniFill), dash, joinOrNone, child(3, 'headEnd', lineEnd), child(4, 'tailEnd', lineEnd)],
);
