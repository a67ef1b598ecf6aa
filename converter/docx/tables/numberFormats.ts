/*
 * Maps the words for number formats to their codes, and pairs such a word with an optional custom
 * format text for list levels and notes.
 */
import { c_oSerNumTypes } from '#pravik/common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '#pravik/common/base/codes/numberingFormats.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, List } from '../../binary/List.ts';
import { choice, text } from '../../xml/scalars.ts';

/**
 * Only the first letter is made small: a member named DecimalZero would be decimalZero in files.
 */
export const numberFormats = choice(
  Object.fromEntries(
    Object.entries(c_oKweNumberingFormat).map(([name, number]) => [name[0]!.toLowerCase() + name.slice(1), number]),
  ),
);

/** The format of a number: of a list level or a note. */
export const numberFormat = new List(items, [
  attribute('w:val', c_oSerNumTypes.NumFmtVal, numberFormats),
  attribute('w:format', c_oSerNumTypes.NumFmtFormat, text),
]);
