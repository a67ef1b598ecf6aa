// Numbers in binaries of presentations. Each keeps its meaning for good: append, never renumber.

const numbered = (words: string): Readonly<Record<string, number>> =>
  Object.fromEntries(words.split(' ').map((word, number) => [word, number]));

/** What a layout is for, by the words of files. */
export const SlideLayoutType = numbered(
  'title tx twoColTx tbl txAndChart chartAndTx dgm chart txAndClipArt clipArtAndTx titleOnly blank txAndObj objAndTx ' +
    'objOnly obj txAndMedia mediaAndTx objOverTx txOverObj txAndTwoObj twoObjAndTx twoObjOverTx fourObj vertTx ' +
    'clipArtAndVertTx vertTitleAndTx vertTitleAndTxOverChart twoObj objAndTwoObj twoObjAndObj cust secHead ' +
    'twoTxTwoObj objTx picTx',
);

export const SlideSizeType = numbered(
  'screen4x3 letter A4 35mm overhead banner custom ledger A3 B4ISO B5ISO B4JIS B5JIS hagakiCard screen16x9 screen16x10',
);

export const TransitionSpeed = { fast: 0, med: 1, slow: 2 } as const;

/** How a slide comes in, by the elements of files. */
export const c_oKweSlideTransitionTypes: Readonly<Record<string, number>> & { readonly None: 0 } = {
  ...numbered(
    'None p:blinds p:checker p:circle p:dissolve p:comb p:cover p:cut p:diamond p:fade p:newsflash p:plus p:pull ' +
      'p:push p:random p:randomBar p:split p:strips p:wedge p:wheel p:wipe p:zoom p14:vortex p14:switch p14:flip ' +
      'p14:ripple p14:honeycomb p14:prism p14:doors p14:window p14:ferris p14:gallery p14:conveyor p14:pan p14:glitter ' +
      'p14:warp p14:flythrough p14:flash p14:shred p14:reveal p14:wheelReverse p15:prstTrans p159:morph',
  ),
  None: 0,
};

/** What the record of a presentation holds. */
export const PresentationChild = {
  SlideSize: 0,
  NotesSize: 1,
  DefaultTextStyle: 2,
  /** Elements that no editor changes, as they are. */
  Kept: 3,
} as const;

/** The parts of a table's style, in the order of files. */
export const TableStylePart = numbered(
  'tblBg wholeTbl band1H band2H band1V band2V lastCol firstCol lastRow seCell swCell firstRow neCell nwCell',
);

/** What the properties of a cell hold besides their attributes: lines of its edges and diagonals, and its fill. */
export const TableCellChild = {
  Left: 0,
  Right: 1,
  Top: 2,
  Bottom: 3,
  FallingDiagonal: 4,
  RisingDiagonal: 5,
  Fill: 6,
} as const;
