/*
 * Maps the alignment codes of a file onto the fewer ones of the model; `fewer` keeps a folded code
 * so that it can be written back.
 */
import { FileAlignment } from '../../common/base/codes/binary/documentProperties.ts';
import { align_Justify, align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { fewer } from './ItemList.ts';

/** Stretched Arabic letters justify a line as blanks do. */
const usual: Readonly<Record<number, number>> = {
  [FileAlignment.start]: align_Left,
  [FileAlignment.end]: align_Right,
  [FileAlignment.numTab]: align_Left,
  [FileAlignment.lowKashida]: align_Justify,
  [FileAlignment.mediumKashida]: align_Justify,
  [FileAlignment.highKashida]: align_Justify,
  [FileAlignment.thaiDistribute]: align_Justify,
};

/**
 * Codes outside the table pass unchanged; `numTab` reads as `align_Left`.
 */
export const alignment = fewer<number>(
  (code) => usual[code] ?? code,
  (value) => value,
);
