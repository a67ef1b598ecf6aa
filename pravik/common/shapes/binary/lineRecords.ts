import { LineJoinType } from '../../base/codes/drawing.ts';
import { CLn } from '../../format/lines/CLn.ts';
import { EndArrow, LineJoin } from '../../format/lines/lineParts.ts';
import { byte, type ChildField, child, converted, DrawingRecord, int32, type RecordForm } from './DrawingRecord.ts';
import { uniFill } from './fillRecords.ts';

const lineEnd = new DrawingRecord<EndArrow>(() => new EndArrow(), [byte(0, 'type'), byte(1, 'w'), byte(2, 'len')]);

const joinTypes: readonly number[] = Object.values(LineJoinType);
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

const dash: RecordForm<number> = converted(
  new DrawingRecord<{ val?: number }>(() => ({}), [byte(0, 'val')]),
  ({ val }) => val ?? null,
  (val) => ({ val }),
);

export const ln = new DrawingRecord<CLn>(
  () => new CLn(),
  [byte(0, 'algn'), byte(1, 'cap'), byte(2, 'cmpd'), int32(3, 'w')],
  [
    child(0, 'Fill', uniFill),
    child(1, 'prstDash', dash),
    joinOrNone,
    child(3, 'headEnd', lineEnd),
    child(4, 'tailEnd', lineEnd),
  ],
);
