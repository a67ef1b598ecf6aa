/*
 * Converts a number format between its code in memory and an item that holds a code, a custom text
 * or both. readFormat decodes in both directions: when reading it also tells whether the format
 * was understood, and when writing it decodes the kept bytes again to see whether they still fit
 * the present value. Those bytes stay with the owner of the format through keepItem and keptOf.
 */
import { c_oSerNumTypes as T } from '../../common/base/codes/binary/documentProperties.ts';
import {
  c_oKweCustomNumberingFormatAssociation as customFormats,
  c_oKweNumberingFormat as formats,
} from '../../common/base/codes/numberingFormats.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import type { ItemField } from './ItemList.ts';

/**
 * The highest code that passes unchanged: 62 is read as 62, but 63 as decimal.
 */
const lastNamed = 62;

/** A format without a name is described by its first items; one that nobody here knows counts in digits. */
function readFormat(stream: FT_Stream2, length: number): { format: number; isKnown: boolean } {
  let format: number = formats.Decimal;
  let isKnown = true;
  // The item read last decides. A custom format is written as code first and text second, so the
  // text overrides the code.
  const take = (item: number, size: number): void => {
    if (item === T.NumFmtVal) {
      const code = stream.GetUChar();
      format = code <= lastNamed ? code : formats.Decimal;
    } else if (item === T.NumFmtFormat) {
      const known = customFormats[stream.GetString2LE(size)];
      isKnown = known !== undefined;
      format = known ?? formats.Decimal;
    }
  };
  // Whatever reaches this second callback makes the format count as not understood, so its bytes
  // are kept.
  items.read(stream, length, take, () => {
    isKnown = false;
  });
  return { format, isKnown };
}

/** The format of numbers: of a list level, or of notes. What the file says goes back while nobody chooses another one. */
export const numberFormat = <T extends object>(
  item: number,
  get: (from: T) => number | undefined,
  set: (into: T, format: number) => void,
): ItemField<T> => ({
  items: [item],
  read({ stream }, into, _item, length) {
    // Taken before readFormat moves the stream on.
    const bytes = stream.data.slice(stream.cur, stream.cur + length);
    const { format, isKnown } = readFormat(stream, length);
    set(into, format);
    if (!isKnown) keepItem(into, item, bytes);
  },
  write({ memory }, framing, from) {
    const format = get(from);
    if (format === undefined) return;
    const kept = keptOf(from).find((one) => one.item === item)?.bytes;
    // An unknown text decodes as decimal. It therefore goes back while the format is still decimal
    // and is dropped once another is chosen.
    if (kept && readFormat(new FT_Stream2(kept), kept.length).format === format) {
      framing.bytes(memory, item, kept);
      return;
    }
    // A format with a custom text is written with the code for custom and that text, even if its
    // own code is within the named range.
    const custom = Object.keys(customFormats).find((text) => customFormats[text] === format);
    const mark = framing.open(memory, item);
    items.byte(memory, T.NumFmtVal, custom ? formats.Custom : format <= lastNamed ? format : formats.Decimal);
    if (custom) items.text(memory, T.NumFmtFormat, custom);
    closeItem(memory, mark);
  },
});
