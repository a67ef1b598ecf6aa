/*
 * Builds placeholder shapes for a slide layout from its geometry number. The number picks a list
 * of shares, and the body kinds take them one after the other, measured against the body frame;
 * the title slide measures against the whole slide instead. A shape that finds no share, or no
 * body frame, is still written, but without a position of its own.
 */
import type { Frame } from '../escher/index.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { isFooter, isTitle, placeholderElement } from './placeholders.ts';

/**
 * Shares of a surrounding frame, from 0 to 1, not lengths.
 */
type Part = readonly [x: number, y: number, width: number, height: number];

interface Arrangement {
  type?: string;
  name: string;
  /** What the bodies take of the master's, in order. */
  parts?: readonly Part[];
}

/**
 * The halves leave a gap of 2% between them: the first ends at 0.49, the second starts at 0.51 and
 * ends at 1.
 */
const [near, far] = [0.49, 0.51];
const quarters: readonly Part[] = [
  [0, 0, near, near],
  [far, 0, near, near],
  [0, far, near, near],
  [far, far, near, near],
];

/** Arrangements of placeholders by their numbers. */
const arrangements: Readonly<Record<number, Arrangement>> = {
  0: { type: 'title', name: 'Title Slide' },
  1: { type: 'tx', name: 'Title and Text' },
  7: { type: 'titleOnly', name: 'Title Only' },
  8: {
    type: 'twoColTx',
    name: 'Two Columns',
    parts: [
      [0, 0, near, 1],
      [far, 0, near, 1],
    ],
  },
  9: {
    name: 'Two Rows',
    parts: [
      [0, 0, 1, near],
      [0, far, 1, near],
    ],
  },
  10: { name: 'Column and Two Rows', parts: [[0, 0, near, 1], quarters[1]!, quarters[3]!] },
  11: { name: 'Two Rows and Column', parts: [quarters[0]!, quarters[2]!, [far, 0, near, 1]] },
  13: { name: 'Two Columns and Row', parts: [quarters[0]!, quarters[1]!, [0, far, 1, near]] },
  14: { type: 'fourObj', name: 'Four Objects', parts: quarters },
  15: { type: 'objOnly', name: 'Large Object' },
  16: { type: 'blank', name: 'Blank' },
  17: { type: 'vertTx', name: 'Title and Vertical Text' },
  18: { name: 'Vertical Title and Text' },
};

export const arrangementOf = (geometry: number): Arrangement => arrangements[geometry] ?? { name: 'Custom' };

/**
 * Shares of the slide, picked by place in the list of kinds; a third place finds none.
 */
const titleParts: readonly Part[] = [
  [0.075, 0.31, 0.85, 0.215],
  [0.15, 0.567, 0.7, 0.255],
];

/** The placeholders of an arrangement that the file has no page for. */
export function layoutShapes(
  geometry: number,
  kinds: readonly number[],
  body: Frame | undefined,
  slide: Frame,
): XmlElement[] {
  const { parts } = arrangementOf(geometry);
  let bodies = 0;
  const partOf = (kind: number, position: number): { part: Part; whole: Frame } | undefined => {
    if (geometry === 0) {
      const part = titleParts[position];
      return part && { part, whole: slide };
    }
    // Titles and footers must not advance the counter, or the next body would take the wrong
    // share.
    const part = isTitle(kind) || isFooter(kind) ? undefined : parts?.[bodies++];
    return part && body && { part, whole: body };
  };
  return kinds.flatMap((kind, position) => {
    // An empty place uses up no share but still counts in the position, so kinds [13, 0, 14] get
    // the ids 2 and 4.
    if (kind === 0) return [];
    const found = partOf(kind, position);
    const id = position + 2;
    return [
      xml(
        'p:sp',
        {},
        xml(
          'p:nvSpPr',
          {},
          xml('p:cNvPr', { id, name: `Placeholder ${id}` }),
          xml('p:cNvSpPr'),
          xml('p:nvPr', {}, placeholderElement({ kind, position, size: 0 })),
        ),
        xml('p:spPr', {}, found && place(found.part, found.whole)),
        xml('p:txBody', {}, xml('a:bodyPr'), xml('a:lstStyle'), xml('a:p')),
      ),
    ];
  });
}

/**
 * In a frame with x 1000 and cx 9000, a right-hand column starts at 1000 + 0.51 × 9000 = 5590 and
 * is 4410 wide, so it ends at 10000 with the frame.
 */
function place([x, y, width, height]: Part, whole: Frame): XmlElement {
  return xml(
    'a:xfrm',
    {},
    xml('a:off', { x: Math.round(whole.x + x * whole.cx), y: Math.round(whole.y + y * whole.cy) }),
    xml('a:ext', { cx: Math.round(width * whole.cx), cy: Math.round(height * whole.cy) }),
  );
}
