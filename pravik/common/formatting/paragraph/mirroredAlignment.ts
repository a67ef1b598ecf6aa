import { align_Left, align_Right } from '../../base/codes/textFormatting.ts';

/** The same place in a paragraph that runs the other way. */
export function mirroredAlignment<T extends number | null | undefined>(alignment: T): T | number {
  if (alignment === align_Left) return align_Right;
  return alignment === align_Right ? align_Left : alignment;
}
