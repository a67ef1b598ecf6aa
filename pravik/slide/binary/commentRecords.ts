/*
 * Converts slide comments and their authors between a binary stream and StoredComment and
 * CommentAuthor objects. Each DrawingRecord lists its numbered attributes and child records once,
 * for reading and writing alike. The two exported records are lists built by listed, with each
 * member's form wrapped in unchanged.
 */
import type { Keeping } from '../../common/base/records/keptItems.ts';
import {
  type AttributeField,
  arrayOf,
  type ChildField,
  child,
  DrawingRecord,
  int32,
  text,
} from '../../common/shapes/binary/DrawingRecord.ts';
import { CommentAuthor, isAnswer, StoredComment } from '../comments/slideComments.ts';
import { unchanged } from './unchanged.ts';

// Comments on slides, and who wrote them.

/** Places are in parts of a slide of their own kind. */
const partsPerMM = 22.66;
/** A place that came from a whole number of them gives that number again. */
const partsOf = (length: number): number => Math.trunc(Number((length * partsPerMM).toFixed(6)));
/**
 * One side of the place, held in mm and stored as whole parts. Reading 100 gives about 4.413 mm,
 * and writing that gives 100 again; 10 mm is 226.6 parts and is written as 226.
 */
const place = (index: number, side: 'x' | 'y'): AttributeField<StoredComment> => ({
  index,
  read(stream, into) {
    into[side] = stream.GetLong() / partsPerMM;
  },
  write: (writer, from) => writer._WriteInt1(index, partsOf(from[side])),
});
/**
 * Reading is that of int32; only writing differs, so that a comment which is no answer gets no
 * parent attributes at all.
 */
const answered = (
  index: number,
  name: 'WriteParentAuthorId' | 'WriteParentCommentId',
): AttributeField<StoredComment> => ({
  ...int32<StoredComment>(index, name),
  write(writer, from) {
    if (isAnswer(from)) writer._WriteInt1(index, from[name]);
  },
});
const timeZone = new DrawingRecord<{ bias?: number }>(() => ({}), [int32(9, 'bias')]);

const comment = new DrawingRecord<StoredComment>(
  () => new StoredComment(),
  [
    int32(0, 'WriteAuthorId'),
    text(1, 'WriteTime'),
    int32(2, 'WriteCommentId'),
    place(3, 'x'),
    place(4, 'y'),
    {
      index: 5,
      read: (stream, { Data }) => Data.SetText(stream.GetString2()),
      write: (writer, { Data }) => writer._WriteString1(5, Data.GetText()),
    },
    answered(6, 'WriteParentAuthorId'),
    answered(7, 'WriteParentCommentId'),
    text(8, 'AdditionalData'),
  ],
  [
    {
      types: [0],
      read(reader, into) {
        // A record without a bias gives null, which the writer below takes for no time zone.
        into.timeZoneBias = timeZone.read(reader).bias ?? null;
      },
      write: (writer, { timeZoneBias }) =>
        writer.WriteRecord2(0, timeZoneBias, (bias) => timeZone.write(writer, { bias })),
    },
  ],
);

/** The members of a list that is all that a record holds. */
interface Listed<Member> extends Keeping {
  members: Member[];
}
const listed = <Member extends object>(form: DrawingRecord<Member>): DrawingRecord<Listed<Member>> => {
  // The record has no attributes, only its members in child 0. The casts are needed because Member
  // is still open here, so the key can't be checked against it.
  const members = child<Listed<Member>, Member[]>(0, 'members' as never, arrayOf(unchanged(form)));
  return new DrawingRecord<Listed<Member>>(() => ({ members: [] }), null, [members as ChildField<Listed<Member>>]);
};

export const comments = listed(comment);
export const commentAuthors = listed(
  new DrawingRecord<CommentAuthor>(
    () => new CommentAuthor(),
    [int32(0, 'Id'), text(1, 'Name'), text(2, 'Initials'), int32(3, 'LastId'), int32(4, 'ColorId')],
  ),
);
