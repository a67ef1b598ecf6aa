import { LINE_END_TYPE } from '../../common/base/codes/pdf.ts';

/** How often as large as its line a figure at the end of that is. */
const sizes: Readonly<Record<number, number | undefined>> = {
  [LINE_END_TYPE.none]: 1,
  [LINE_END_TYPE.openArrow]: 6,
  [LINE_END_TYPE.closedArrow]: 6,
  [LINE_END_TYPE.diamond]: 6,
  [LINE_END_TYPE.square]: 6,
  [LINE_END_TYPE.circle]: 6,
  [LINE_END_TYPE.butt]: 6,
  [LINE_END_TYPE.slash]: 6,
  [LINE_END_TYPE.rClosedArrow]: 8,
  [LINE_END_TYPE.rOpenArrow]: 8,
};

/** The size of the figure at the end of an annotation's line. */
export function getFigureSize(nType: number, nLineW: number): { width: number; height: number } {
  const size = (sizes[nType] ?? 0) * nLineW;
  return { width: size, height: size };
}
