/*
 * Translates where a drawing stands in text, and what its size relates to, between numeric codes
 * and the words of the JSON. One writing and one reading function serve both axes, each bound to
 * the word tables of its axis. A position is either an alignment word or an offset, and the offset
 * is a length or a percentage; this choice decides the key and the unit. Positions leave
 * unreadable parts to the caller, while sizes fall back to the page.
 */
import {
  c_oKweRelativeFromH,
  c_oKweRelativeFromV,
  c_oKweSizeRelFromH,
  c_oKweSizeRelFromV,
} from '../../../common/base/codes/binary/documentDrawings.ts';
import { c_oKweXAlign, c_oKweYAlign } from '../../../common/base/codes/textFormatting.ts';
import type { PositionRule } from '../../../word/drawing/drawingChanges.ts';
import { type Codec, emu, type JsonObject, number, objectOf, words } from '../base/node.ts';

// Where drawings stand in text.

/** Words that are the names of numbers, but for their first letter. */
const lowered = (table: Readonly<Record<string, number>>): Codec<number> =>
  words(
    Object.fromEntries(Object.entries(table).map(([name, value]) => [name[0]!.toLowerCase() + name.slice(1), value])),
  );
/**
 * A table entry called `LeftMargin` would travel as `leftMargin`.
 */
const horizontal = { from: lowered(c_oKweRelativeFromH), align: lowered(c_oKweXAlign) };
const vertical = { from: lowered(c_oKweRelativeFromV), align: lowered(c_oKweYAlign) };

/**
 * `Value` has three meanings: an alignment code with `Align`, a plain percentage with `Percent`,
 * and otherwise a length that `emu` converts. `Align` is asked first, so an aligned rule has no
 * `posOffset`, even if `Percent` is set.
 */
const write =
  ({ from, align }: typeof horizontal) =>
  ({ RelativeFrom, Align, Value, Percent }: PositionRule): JsonObject => ({
    relativeFrom: from.write(RelativeFrom, null),
    ...(Align ? { align: align.write(Value, null) } : { posOffset: Percent ? Value : emu.write(Value, null) }),
    percent: Percent,
  });

/** A place as it is given: what nobody knows is missing. */
type GivenRule = { [Name in keyof PositionRule]: PositionRule[Name] | undefined };
/**
 * The two booleans are settled first, since they tell how to read the value: `{ posOffset: 25,
 * percent: true }` is read as the plain number 25, and without `percent` the same 25 is converted
 * as a length.
 */
const read =
  ({ from, align }: typeof horizontal) =>
  (json: unknown): GivenRule => {
    const given = objectOf(json);
    const isAligned = Boolean(given['align']);
    const isPart = Boolean(given['percent']);
    const unit = isPart ? number : emu;
    return {
      RelativeFrom: from.read(given['relativeFrom'], null),
      Align: isAligned,
      Value: isAligned ? align.read(given['align'], null) : unit.read(given['posOffset'], null),
      Percent: isPart,
    };
  };

export const writePositionH = write(horizontal);
export const writePositionV = write(vertical);
export const readPositionH = read(horizontal);
export const readPositionV = read(vertical);

/** What a size is a part of, where that is told badly: the page. */
const orPage = (table: Readonly<Record<string, number>>): Codec<number> => {
  const codec = words(table, null);
  // Only the reading is replaced. A relation that is missing or unknown gives the code of the
  // page, so a percentage beside it can still be used.
  return { ...codec, read: (json, reader) => codec.read(json, reader) ?? table['page'] };
};
/**
 * The names in this table begin with `sizerelfromh`, so lowering their first letter would not give
 * the words, and each pair is spelled out.
 */
export const sizeFromH = orPage({
  margin: c_oKweSizeRelFromH.sizerelfromhMargin,
  page: c_oKweSizeRelFromH.sizerelfromhPage,
  leftMargin: c_oKweSizeRelFromH.sizerelfromhLeftMargin,
  rightMargin: c_oKweSizeRelFromH.sizerelfromhRightMargin,
  insideMargin: c_oKweSizeRelFromH.sizerelfromhInsideMargin,
  outsideMargin: c_oKweSizeRelFromH.sizerelfromhOutsideMargin,
});
export const sizeFromV = orPage({
  margin: c_oKweSizeRelFromV.sizerelfromvMargin,
  page: c_oKweSizeRelFromV.sizerelfromvPage,
  topMargin: c_oKweSizeRelFromV.sizerelfromvTopMargin,
  bottomMargin: c_oKweSizeRelFromV.sizerelfromvBottomMargin,
  insideMargin: c_oKweSizeRelFromV.sizerelfromvInsideMargin,
  outsideMargin: c_oKweSizeRelFromV.sizerelfromvOutsideMargin,
});
