/*
 * Writes and reads the marks at the ends of ranges: moved text, and stretches with an editing
 * permission. For writing, noteRange gives the key and side under which a mark is entered in a
 * Marks map, and writeRangeMark then asks that map whether the range is whole before it writes
 * anything. For reading, readRangeMark gives ranges new names and keeps them in the map its caller
 * passes in, so that marks read later find the same name.
 */
import {
  ParagraphPermBase,
  ParagraphPermEnd,
  ParagraphPermStart,
  type PermissionFields,
} from '../../../word/annotations/permissionMarks.ts';
import type { CParagraphContentBase } from '../../../word/paragraph/items/CParagraphContentBase.ts';
import { CParaRevisionMove, CRunRevisionMove } from '../../../word/review/moveMarks.ts';
import { flag, type JsonObject, keptRow, keptWith, node, number, objectOf, rowsOf, text } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import type { Marks } from './contentMaps.ts';
import { reviewInfo } from './reviews.ts';

// Ends of stretches that some people may edit, and of text that was moved.

type MoveMark = CParaRevisionMove | CRunRevisionMove;
type RangeMark = MoveMark | ParagraphPermBase;
export const isMoveMark = (one: object): one is MoveMark =>
  one instanceof CParaRevisionMove || one instanceof CRunRevisionMove;
export const isRangeMark = (one: object): one is RangeMark => isMoveMark(one) || one instanceof ParagraphPermBase;

/**
 * A move mark carries its side as a flag, a permission mark by its class.
 */
const isStart = (mark: RangeMark): boolean => (isMoveMark(mark) ? mark.Start : mark instanceof ParagraphPermStart);
/**
 * A move named m1 has the keys 'from m1' and 'to m1' for its two places, a permission with rangeId
 * 7 has 'edit 7'. The first word keeps the kinds apart in one map.
 */
const keyOf = (mark: RangeMark): string =>
  isMoveMark(mark) ? `${mark.From ? 'from' : 'to'} ${mark.Name}` : `edit ${mark.rangeId}`;
export const noteRange = (mark: RangeMark): [key: string, isStart: boolean] => [keyOf(mark), isStart(mark)];

/** Text that was moved has two places: with one of them alone the marks would say nothing. */
function isWhole(mark: RangeMark, ranges: Marks): boolean {
  const keys = isMoveMark(mark) ? [`from ${mark.Name}`, `to ${mark.Name}`] : [keyOf(mark)];
  // A key that isn't in the map gives undefined, which counts as not whole.
  return keys.every((key) => ranges.get(key)?.isWhole());
}

const permission = rowsOf<PermissionFields>();
const permissionNode = node<PermissionFields>(
  () => ({}),
  [
    permission('id', 'id', text),
    permission('ed', 'ed', text),
    ...(['edGrp', 'colFirst', 'colLast', 'displacedByCustomXml'] as const).map((name) =>
      permission(name, name, number),
    ),
  ],
);

export function writeRangeMark(mark: RangeMark, ranges: Marks, writer: WriterToJSON): JsonObject | undefined {
  // The map has to be filled through noteRange beforehand: a range it doesn't know is not whole,
  // and its marks are left out.
  if (!isWhole(mark, ranges)) return undefined;
  const end = isStart(mark) ? 'Start' : 'End';
  if (isMoveMark(mark))
    return {
      name: mark.Name,
      from: mark.From,
      reviewInfo: reviewInfo.write(mark.ReviewInfo, writer),
      ...keptWith(mark, writer),
      type: `moveRange${end}`,
    };
  const { rangeId: id, colFirst, colLast, displacedByCustomXml, ed, edGrp } = mark;
  return {
    ...(permissionNode.write({ id, colFirst, colLast, displacedByCustomXml, ed, edGrp }, writer) as JsonObject),
    type: `perm${end}`,
  };
}

/**
 * A whole number from 0 to 0x7ffffffe as a string, so it fits a signed 32-bit integer.
 */
const randomId = (): string => String(Math.floor(Math.random() * 0x7fff_ffff));

/** Both ends of a range get one new name. */
export function readRangeMark(
  json: unknown,
  names: Map<string, string>,
  reader: ReaderFromJSON,
  isInRun = false,
): CParagraphContentBase | CRunRevisionMove | null {
  const given = objectOf(json);
  const type = String(given['type']);
  // The mark met first makes the name and the others find it. The key of a move leaves out its
  // 'from' or 'to', so all four marks of one move get the same name, which is what ties the two
  // places together.
  const named = (name: string, make: () => string): string => {
    const own = names.get(name) ?? make();
    names.set(name, own);
    return own;
  };
  if (type === 'permStart' || type === 'permEnd') {
    const fields = permissionNode.fill(given, {}, reader);
    const Mark = type === 'permStart' ? ParagraphPermStart : ParagraphPermEnd;
    return Mark.fromObject({ ...fields, id: named(`edit ${fields.id}`, randomId) });
  }
  if (type !== 'moveRangeStart' && type !== 'moveRangeEnd') return null;
  const manager = reader.document.GetTrackRevisionsManager();
  const name = named(`move ${String(given['name'])}`, () => manager.GetNewMoveId());
  // Marks that stand inside a run need the run's class; the caller says so through `isInRun`.
  const Mark = isInRun ? CRunRevisionMove : CParaRevisionMove;
  const info = reviewInfo.read(given['reviewInfo'], reader);
  // Without a readable `from` the mark belongs to the place the text was moved to.
  const mark = new Mark(type === 'moveRangeStart', flag.read(given['from'], reader) ?? false, name, info);
  keptRow.read(given['kept'], mark, reader);
  return mark;
}
