import { c_oSerRevision } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oKweRevisionsMove as Move,
  reviewtype_Add,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { TrackedRecord } from '../../common/formatting/TrackedRecord.ts';
import { converted, given, type ItemField, type ItemInput, ItemList, type ItemOutput } from './ItemList.ts';

// A tracked change travels as a record that tells who made it and when, around what it has changed.

/** A moment without a time zone is meant as it is written with one. */
const moment = converted<number>({
  wire: 'text',
  read: (text: string) => Date.parse(/(Z|[+-]\d\d:?\d\d)$/i.test(text) ? text : `${text}Z`) || undefined,
  write: (time) => (time ? `${new Date(time).toISOString().slice(0, 19)}Z` : undefined),
});

/** Who and when, in a list with such numbers. */
export const authorFields = (
  numbers: Readonly<Record<'Author' | 'Date' | 'UserId', number>>,
): ItemField<ReviewInfo>[] => [
  given<ReviewInfo>(numbers.Author, 'UserName'),
  moment<ReviewInfo>(numbers.Date, 'DateTime'),
  given<ReviewInfo>(numbers.UserId, 'UserId'),
];

const author = new ItemList<ReviewInfo>(items, authorFields(c_oSerRevision), {
  elsewhere: Object.values(c_oSerRevision),
});

/** Reads who made a tracked change, and when; what else its record holds goes to the handler. */
export function readReview(
  input: ItemInput,
  length: number,
  handle?: (item: number, length: number) => void,
): ReviewInfo {
  const { stream } = input;
  const start = stream.cur;
  const info = author.read(input, length, new ReviewInfo());
  if (handle) {
    stream.Seek2(start);
    items.read(stream, length, handle);
  }
  return info;
}

export function writeReview(out: ItemOutput, info: ReviewInfo | undefined): void {
  items.long(out.memory, c_oSerRevision.Id, out.params.trackRevisionId++);
  if (info) author.write(out, info);
}

// Text, marks of paragraphs and rows are added, removed or moved. What was added may have been removed since.

const kinds = {
  Ins: [reviewtype_Add, Move.NoMove],
  Del: [reviewtype_Remove, Move.NoMove],
  MoveTo: [reviewtype_Add, Move.MoveTo],
  MoveFrom: [reviewtype_Remove, Move.MoveFrom],
} as const;
type Kind = keyof typeof kinds;
const kindNames = Object.keys(kinds) as Kind[];
/** The items of a list that say so. */
export type ReviewItems = Readonly<Partial<Record<Kind, number>>>;

/** Gives a change its kind, and what was done to the same text before it. */
export function reviewWithin(
  outer: ReviewInfo | undefined,
  info: ReviewInfo,
  numbers: ReviewItems,
  item: number,
): ReviewInfo {
  const [type, move] = kinds[kindNames.find((kind) => numbers[kind] === item)!];
  info.setType(type);
  info.SetMoveType(move);
  if (!outer) return info;
  // Whatever order a file has, nothing is added to text that is gone.
  const [last, first] =
    outer.Type === reviewtype_Remove && type === reviewtype_Add ? [outer.Copy(), info] : [info, outer];
  last.PrevInfo = first;
  last.PrevType = first.Type;
  return last;
}

/** The changes of one text, the earliest first, each with the item that says it. */
export function reviewLevels(info: ReviewInfo | undefined, numbers: ReviewItems): { item: number; info: ReviewInfo }[] {
  const levels: { item: number; info: ReviewInfo }[] = [];
  for (let level = info; level; level = level.PrevInfo) {
    const { Type: type, MoveType: move } = level;
    const kind =
      kindNames.find((name) => numbers[name] !== undefined && kinds[name][0] === type && kinds[name][1] === move) ??
      kindNames.find((name) => kinds[name][0] === type);
    if (kind) levels.unshift({ item: numbers[kind]!, info: level });
  }
  return levels;
}

/** Formatting as it was before a tracked change of it, in the record of that change. */
export const formattingBefore = <T extends TrackedRecord>(
  item: number,
  payload: number,
  list: ItemList<T>,
): ItemField<T> => ({
  items: [item],
  read(input, into, _item, length) {
    const before = new (into.constructor as new () => T)();
    const info = readReview(input, length, (part, size) => {
      if (part === payload) list.read(input, size, before);
    });
    into.SetPrChange(before, info);
  },
  write(out, framing, { PrChange: before, ReviewInfo: info }) {
    if (!before) return;
    const mark = framing.open(out.memory, item);
    writeReview(out, info);
    const inner = items.open(out.memory, payload);
    list.write(out, before);
    closeItem(out.memory, inner);
    closeItem(out.memory, mark);
  },
});
