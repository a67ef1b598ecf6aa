import { byte, long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { uniColor } from '../colors/CUniColor.ts';

export const fntStyleInd_major = 0;
export const fntStyleInd_minor = 1;
export const fntStyleInd_none = 2;

/** A style of the theme by its number, and the colour that takes the place of the placeholder in it. */
export class StyleRef extends formatRecord({ idx: long, Color: uniColor }) {}

/** The fonts of the theme that a text takes, a `fntStyleInd_` number, and the colour of the text. */
export class FontRef extends formatRecord({ idx: byte, Color: uniColor }) {}

export const styleRef: FieldKind<StyleRef> = nested<StyleRef>(() => StyleRef);
export const fontRef: FieldKind<FontRef> = nested<FontRef>(() => FontRef);
