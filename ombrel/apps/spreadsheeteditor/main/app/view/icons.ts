/*
 * Holds icons as SVG path data, looked up by the name of the icon. An entry is either one path or
 * a pair of paths, "line" and "accent", which keeps the two parts of a drawing apart. The small
 * helpers give pieces that several icons share, and the template strings are put together once,
 * when the module loads. The pieces start with an absolute M, so they can be joined in any order
 * without a separator. Most coordinates lie between 2 and 18, around a middle of 10.
 */
import type { Drawings } from '../../../../common/main/lib/component/icons/drawing.ts';

/**
 * Draws an upright ellipse, 3 wide and 5.4 high, whose left edge is at x. It starts at the right
 * edge, and two half arcs lead to the left edge and back. For x = 2.5 the path starts at 5.5 6.5,
 * reaches 2.5 6.5 and closes, with y running from 3.8 to 9.2. Zeros set 5 apart, as at 2.5, 7.5
 * and 12.5, therefore leave gaps of 2. The height is fixed, so accents that stand below them start
 * at a y of about 12 or more.
 */
const zero = (x: number): string => `M${x + 3} 6.5a1.5 2.7 0 1 1-3 0 1.5 2.7 0 0 1 3 0z`;
/**
 * Draws a letter 5 wide and 6 high with its tip at y. With y = 3 it goes from 3 9 up to 5.5 3 and
 * down to 8 9, and the bar runs at height 7 from 3.9 to 7.1. At that height the legs are at about
 * 3.8 and 7.2, so the bar ends just inside them. A change of the width or height needs a new bar.
 */
const letterA = (y: number): string => `M3 ${y + 6}l2.5-6 2.5 6M3.9 ${y + 4}h3.2`;
/**
 * Draws a letter as high as letterA and a little narrower, from 3.3 to 7.7. The sort icons put one
 * letter at 3 and the other at 11: the upper one ends at 9, which leaves a gap of 2, and the lower
 * one ends at 17.
 */
const letterZ = (y: number): string => `M3.3 ${y}h4.4l-4.4 6h4.4`;
/**
 * Two bars, 15 wide and 4 high, at heights 3.5 to 7.5 and 12.5 to 16.5. The free band between them
 * is 5 high with its middle at 10, where the icons for inserting and deleting cells put a plus or
 * a minus. The plus runs from 8.2 to 11.8, so it touches neither bar.
 */
const grid = 'M2.5 3.5h15v4h-15zM2.5 12.5h15v4h-15z';
/**
 * A shaft at x = 14 from 3.5 down to 16.5, with a head that spreads from 11 to 17. The letters
 * beside it end at x = 8, so 3 units stay free. Both sort icons use the same arrow; only the order
 * of the letters differs.
 */
const arrowDown = 'M14 3.5v13M11 13.5l3 3 3-3';

/** Icons that only tables of cells need. */
export const sheetIcons: Drawings = {
  'btn-cell-wrap': { line: 'M3 4.5h14M3 15.5h5', accent: 'M3 10h11.2a2.75 2.75 0 0 1 0 5.5H11M13 13.5l-2 2 2 2' },
  'btn-turn-text': { line: 'M3 11.5l6-6M5.5 14l6-6M8 16.5l6-6', accent: 'M12.5 3.5H17V8M17 3.5l-4 4' },
  'btn-percent': {
    line: 'M15.5 4l-11 12',
    accent: 'M8.5 6a2.2 2.2 0 1 1-4.4 0 2.2 2.2 0 0 1 4.4 0zM16 14a2.2 2.2 0 1 1-4.4 0 2.2 2.2 0 0 1 4.4 0z',
  },
  'btn-thousands': { line: zero(2.5) + zero(7.5) + zero(12.5), accent: 'M6.5 13v1.2l-1 2.3M12 13v1.2l-1 2.3' },
  'btn-incdecimal': { line: `M3.5 9v.3${zero(6)}${zero(11)}`, accent: 'M4 14.5h12M13 12l3 2.5-3 2.5' },
  'btn-decdecimal': { line: `M3.5 9v.3${zero(6)}`, accent: 'M4 14.5h12M7 12l-3 2.5 3 2.5' },
  'btn-freezepanes': { line: 'M2.5 3.5h15v13h-15zM2.5 12h15M12.5 3.5v13', accent: 'M2.5 7.5h15M7.5 3.5v13' },
  'btn-right-to-left': { line: 'M2.5 3.5h15v13h-15zM2.5 7.5h15M13.5 3.5v13', accent: 'M11 12H5M7 10l-2 2 2 2' },
  'btn-named-views': {
    line: 'M2 10c3.5-6.5 12.5-6.5 16 0-3.5 6.5-12.5 6.5-16 0z',
    accent: 'M12.7 10a2.7 2.7 0 1 1-5.4 0 2.7 2.7 0 0 1 5.4 0z',
  },
  'btn-certain-people': {
    line: 'M10.5 6.5a3 3 0 1 1-6 0 3 3 0 0 1 6 0zM2 16.5c0-3.5 2-5 5.5-5 1 0 2 .1 2.7.4',
    accent: 'M11.5 13h6v4.5h-6zM12.8 13v-1.5a1.7 1.7 0 0 1 3.4 0v1.5',
  },
  'btn-r1c1': { line: 'M3 4.5h14v12H3zM3 8.5h14M8 4.5v12', accent: 'M10.5 12.5h4M12.5 10.5v4' },
  'btn-date-system': { line: 'M3 4.5h14v12H3zM3 8h14M6.5 2.5v3M13.5 2.5v3', accent: 'M6 12h7M11 10l2 2-2 2' },
  'btn-fit-page': { line: 'M4.5 2.5h11v15h-11z', accent: 'M7 7.5V5h2.5M13 12.5V15h-2.5M7 5l6 10' },
  'btn-scroll-bars': { line: 'M2.5 3.5h15v13h-15z', accent: 'M14.5 6v4.5M5 13.5h4.5' },
  'btn-zeros': { line: `${zero(4)}${zero(13)}`, accent: 'M9 9.3h2.5' },
  'btn-formulas': {
    line: 'M10.5 4.5c-2-1.2-3.3-.3-3.7 2L5 15.5c-.4 1.8-1.3 2.2-2.5 1.5M4 9h5.5',
    accent: 'M11 10.5l5 5M16 10.5l-5 5',
  },
  'btn-sum': 'M15 6V3.5H5l5.5 6.5L5 16.5h10V14',
  'btn-calculate': { line: 'M4.5 2.5h11v15h-11zM7 5.5h6v2.5H7z', accent: 'M7 11.5h1M12 11.5h1M7 14.5h1M12 14.5h1' },
  'btn-calculate-sheet': { line: 'M2.5 3.5h15v13h-15zM2.5 8h15M8 3.5v13', accent: 'M10.5 11h4.5M10.5 13.5h4.5' },
  'btn-calc-automatic': { line: 'M11 2.5L5 11h4.5L8.5 17.5 15 8.5h-4.5z', accent: 'M2.5 5h3M2.5 8h2' },
  'btn-iteration': {
    line: 'M16 8a6.3 6.3 0 0 0-11.5-1M4 12a6.3 6.3 0 0 0 11.5 1',
    accent: 'M4.2 3.5V7h3.5M15.8 16.5V13h-3.5',
  },
  'btn-fill-cells': { line: 'M4 3.5h12v4H4z', accent: 'M10 9.5v7M7 13.5l3 3 3-3' },
  'btn-to-columns': { line: 'M2.5 3.5h15v13h-15z', accent: 'M7.5 3.5v13M12.5 3.5v13M4.5 6.5h1M9.5 6.5h1M14.5 6.5h1' },
  'btn-data-from-file': {
    line: 'M10 17.5H4.5v-15h6l4 4v3M10.5 2.5v4h4',
    accent: 'M17.5 14H11M13.5 11.5L11 14l2.5 2.5',
  },
  'btn-change-case': {
    line: 'M2.5 15.5l4-11 4 11M4 11.5h5',
    accent: 'M17 15.5v-6M17 12.5a2.5 3 0 1 1-5 0 2.5 3 0 0 1 5 0z',
  },
  'btn-filter': 'M3 4h14l-5.5 6.5v6l-3-2v-4z',
  'btn-sort-up': { line: letterA(3) + letterZ(11), accent: arrowDown },
  'btn-sort-down': { line: letterZ(3) + letterA(11), accent: arrowDown },
  'btn-filter-clear': { line: 'M3 4h14l-5.5 6.5v2M8.5 14.5v-4L3 4', accent: 'M12.5 13.5l4 4M16.5 13.5l-4 4' },
  'btn-filter-again': {
    line: 'M3 4h14l-5.5 6.5v1M8.5 14.5v-4L3 4',
    accent: 'M17 14.5a2.7 2.7 0 1 1-1-2.1M16.2 10.5v2h-2',
  },
  'btn-pivot': {
    line: 'M2.5 3.5h15v13h-15zM2.5 7.5h15M7.5 3.5v13',
    accent: 'M10 13.5h2.5a2 2 0 0 0 2-2V10M13 11.3l1.5-1.5 1.5 1.5',
  },
  'btn-slicer': { line: 'M4.5 2.5h11v15h-11zM4.5 6h11', accent: 'M7 9h6M7 12h6M7 15h6' },
  'btn-timeline': { line: 'M2.5 4.5h15v11h-15zM2.5 8h15', accent: 'M5 11.8h10M8 10.3v3M12 10.3v3' },
  'btn-refresh-pivots': {
    line: 'M2.5 3.5h15v4M2.5 3.5v13h5M2.5 7.5h15M7.5 3.5v13',
    accent: 'M16.8 12a3.7 3.7 0 1 0 .2 3M17.2 9.5v2.8h-2.8',
  },
  'btn-duplicates': { line: 'M3 3.5h9v9H3z', accent: 'M14.5 7.5h2v9H7v-2M5.5 8h4' },
  'btn-table-name': { line: 'M2.5 4.5h15v11h-15zM2.5 8.5h15', accent: 'M5 12h5' },
  'btn-table-style': { line: 'M2.5 4.5h15v11h-15zM7.5 4.5v11M12.5 4.5v11', accent: 'M2.5 8.2h15M2.5 11.8h15' },
  'btn-table-header': { line: 'M2.5 8.5v7h15v-7M2.5 12h15', accent: 'M2.5 4.5h15v4h-15z' },
  'btn-table-totals': { line: 'M2.5 11.5v-7h15v7M2.5 8h15', accent: 'M2.5 11.5h15v4h-15z' },
  'btn-table-rows': { line: 'M2.5 4.5h15v11h-15z', accent: 'M2.5 8.2h15M2.5 11.8h15' },
  'btn-table-columns': { line: 'M2.5 4.5h15v11h-15z', accent: 'M7.5 4.5v11M12.5 4.5v11' },
  'btn-table-first': { line: 'M7.5 4.5h10v11h-10M12.5 4.5v11', accent: 'M2.5 4.5h5v11h-5z' },
  'btn-table-last': { line: 'M12.5 4.5h-10v11h10M7.5 4.5v11', accent: 'M12.5 4.5h5v11h-5z' },
  'btn-validation': { line: 'M2.5 4.5h15v8h-15z', accent: 'M6 8.5l2.5 2.5 5-5M12 15.5h5' },
  'btn-cell-rules': {
    line: 'M2.5 3.5h15v13h-15zM2.5 10h15M10 3.5v13',
    accent: 'M4.5 5.5h3.5v2.5h-3.5zM12 12h3.5v2.5h-3.5z',
  },
  'btn-protect-sheet': {
    line: 'M2.5 3.5h15v6M2.5 3.5v13h7M2.5 8h15M8 3.5v13',
    accent: 'M11.5 13h6v4.5h-6zM12.8 13v-1.5a1.7 1.7 0 0 1 3.4 0v1.5',
  },
  'btn-protect-workbook': {
    line: 'M4.5 2.5h11v7M4.5 2.5v15h5M7 6h6',
    accent: 'M11.5 13h6v4.5h-6zM12.8 13v-1.5a1.7 1.7 0 0 1 3.4 0v1.5',
  },
  'btn-open-cells': { line: 'M2.5 3.5h15v13h-15zM2.5 8h15M8 3.5v13', accent: 'M10.5 12l2 2 3-3.5' },
  'btn-locked': { line: 'M5 9h10v8H5z', accent: 'M7 9V6a3 3 0 0 1 6 0v3M10 12v2' },
  'btn-comment': { line: 'M3 4h14v9H9l-3.5 3.5V13H3z', accent: 'M6.5 8.5h7' },
  'btn-comment-next': { line: 'M3 4h14v9h-3M3 4v9h2.5v3.5L8 14', accent: 'M8 10.5h6M11.5 8l2.5 2.5-2.5 2.5' },
  'btn-comments': { line: 'M2.5 3h11v7.5H8l-2.8 2.8v-2.8H2.5z', accent: 'M9 13.5h3.5l2.8 2.8v-2.8h2.2V7H16' },
  'btn-cell-styles': { line: 'M2.5 4.5h15v11h-15z', accent: 'M6 12.5l3-6 3 6M7 10.5h4M14.5 7v5.5' },
  'btn-sparkline': { line: 'M2.5 4.5h15v11h-15z', accent: 'M5 12.5l3-3.5 2.5 2 4.5-4' },
  'btn-chart': { line: 'M2.5 2.5v15h15', accent: 'M5.5 10.5h2.5v5h-2.5zM9.5 5.5h2.5v10h-2.5zM13.5 8h2.5v7.5h-2.5z' },
  'btn-names': { line: 'M2.5 4.5h9l6 5.5-6 5.5h-9z', accent: 'M5.5 10h5M12.5 10h.5' },
  'btn-watch': {
    line: 'M2 10s3-5 8-5 8 5 8 5-3 5-8 5-8-5-8-5z',
    accent: 'M12.5 10a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0z',
  },
  'btn-watch-add': {
    line: 'M2 10s3-5 8-5 8 5 8 5M2 10s3 5 8 5',
    accent: 'M12.5 10a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0zM15.5 12.5v5M13 15h5',
  },
  'btn-page-setup': { line: 'M4.5 2.5h7.5l3.5 3.5v11.5h-11z', accent: 'M7 8.5h6M7 11.5h6M7 14.5h3' },
  'btn-print-area': { line: 'M2.5 3.5h15v13h-15z', accent: 'M6 7h8v6H6z' },
  'btn-page-breaks': { line: 'M5 2.5h10v5M5 2.5v5M5 17.5h10v-5M5 17.5v-5', accent: 'M2.5 10h3M8 10h4M14.5 10h3' },
  'btn-group-cells': { line: 'M7 4h10.5M7 8h10.5M7 12h10.5M7 16h10.5', accent: 'M4.5 4H2.5v12h2M2.5 10h2' },
  'btn-ungroup-cells': { line: 'M7 4h10.5M7 8h10.5M7 12h10.5M7 16h10.5', accent: 'M2 8l3 4M5 8l-3 4' },
  'btn-show-detail': { line: 'M3.5 3.5h13v13h-13z', accent: 'M10 7v6M7 10h6' },
  'btn-hide-detail': { line: 'M3.5 3.5h13v13h-13z', accent: 'M7 10h6' },
  'btn-book-links': {
    line: 'M8.5 16.5h-6v-13h11v4M2.5 7.5h11M6.5 3.5v13',
    accent:
      'M13 14.8l2-2M12.4 13.2l-1.2 1.2a1.8 1.8 0 0 0 2.5 2.5l1.2-1.2M15.6 14.4l1.2-1.2a1.8 1.8 0 0 0-2.5-2.5l-1.2 1.2',
  },
  'btn-goal-seek': {
    line: 'M17 10a7 7 0 1 1-7-7M13.5 10A3.5 3.5 0 1 1 10 6.5',
    accent: 'M10 10l6.5-6.5M13.5 3.5h3v3',
  },
  'btn-cells-insert': { line: grid, accent: 'M10 8.2v3.6M8.2 10h3.6' },
  'btn-cells-delete': { line: grid, accent: 'M8.2 10h3.6' },
};
