/** What text does about a drawing that has found its place. */
export const DrawingRoom = {
  /** It flows around it already. */
  Settled: 0,
  /** The paragraph of the anchor must be laid out again. */
  Paragraph: 1,
  /** Text above the anchor too: the whole page. */
  Page: 2,
  /** The page before: it ends before the anchor now, which takes the drawing along. */
  PageBefore: 3,
} as const;
export type DrawingRoom = (typeof DrawingRoom)[keyof typeof DrawingRoom];
