import type { PageBand } from './CGraphicsBase.ts';

/** Letters and lines may stand out so far from their room, in millimetres. */
const overhang = 3;

/** Whether something on a page may be seen in a part of it. */
export const isInBand = (top: number, bottom: number, band: PageBand): boolean =>
  bottom + overhang > band.top && top - overhang < band.bottom;
