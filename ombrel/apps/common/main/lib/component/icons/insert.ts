/*
 * Holds path data for icons of inserted objects and page layout, keyed by icon class. Much of it
 * is built with rows, whose result serves as an outline, an accent or, for the column icons, the
 * whole drawing. Those repeat the heights 4.5, 8.5, 12.5 and 16.5 in each column: two columns run
 * from 2.5 to 9 and from 11 to 17.5, which leaves a gap of 2 around the middle. In the wrapping
 * icons the rows show how text meets the box: "btn-img-wrap" stops them at 5 and resumes at 15,
 * while "btn-wrap-through" lets them cross it.
 */
import { type Drawings, rows } from './drawing.ts';

/**
 * The path goes right to 11.5, 2.5, slants to 15.5, 6.5, then runs down to 17.5, back to 5.5 and
 * closes. The accent of "btn-blankpage" draws the fold between the two ends of that slant, so the
 * cut cannot move without it. The bar of "btn-editheader" covers 7 to 14 across and 8 to 10 down,
 * inside the sheet and below the cut. common.ts has a constant with the same path, and a change
 * here does not reach it.
 */
const page = 'M5.5 2.5h6l4 4v11h-10z';
/**
 * A sheet 15 wide and 9 high, from 2.5 to 17.5 across and 5.5 to 14.5 down. It is
 * "btn-page-portrait" with the axes swapped, and both are centred on 10, 10, so the pair looks
 * like one page turned. "btn-controls" writes out the same rectangle for itself and does not
 * follow a change made here.
 */
const landscape = 'M2.5 5.5h15v9h-15z';
/**
 * The body spans 3.5 to 16.5 across and 4.5 to 13.5 down. The bottom edge runs left to x = 9,
 * drops to the tip of the tail at 5.5, 16.5 and climbs the same 3 units back to 13.5; unequal
 * steps would break the level edge. Its middle is 10, 9 without the tail, and there the plus of
 * "btn-add-comment" crosses, 5 units long each way. The text rows of "btn-menu-comments" lie at
 * 7.5 and 10.5, equally far from that middle.
 */
const bubble = 'M3.5 4.5h13v9H9l-3.5 3v-3h-2z';

/** What goes into a document, and how its pages are laid out. */
export const insertIcons: Drawings = {
  'btn-slide': { line: 'M2.5 4.5h15v11h-15z', accentFill: 'M3 11.5l4-3 4 3 3-2 3 2v3.5H3z' },
  'btn-addslide': { line: 'M10.5 14.5h-8v-10h15v5', accent: 'M15 11.5v6M12 14.5h6' },
  'btn-blankpage': { line: page, accent: 'M11.5 2.5v4h4' },
  'btn-pagebreak': {
    line: 'M5.5 2.5h9v5M5.5 2.5v5M5.5 17.5h9v-5M5.5 17.5v-5',
    accent: 'M2.5 10h2M7 10h2M11 10h2M15.5 10h2',
  },
  'btn-inserttable': { line: 'M2.5 4.5h15v12h-15zM2.5 12.5h15M7.5 8.5v8M12.5 8.5v8', accent: 'M2.5 8.5h15' },
  'btn-eraser': { line: 'M7.5 16.5l-5-5 8-8 6.5 6.5-6.5 6.5z', accent: 'M6.5 7.5l6.5 6.5M10 16.5h7.5' },
  'btn-insertimage': { line: 'M2.5 4.5h15v11h-15z', accent: 'M3 13.5l4-4 3.5 3.5 2.5-2.5 4 4M12.5 7.5h1' },
  'btn-insertchart': { line: 'M3.5 2.5v14h14', accent: 'M6.5 10.5h2v6h-2zM10.5 6.5h2v10h-2zM14.5 8.5h2v8h-2z' },
  'btn-insertshape': { line: 'M2.5 8.5h9v9h-9z', accent: 'M17.5 7a4.5 4.5 0 1 1-9 0 4.5 4.5 0 0 1 9 0z' },
  'btn-smart-art': {
    line: 'M7.5 2.5h5v4h-5zM2.5 13.5h5v4h-5zM12.5 13.5h5v4h-5z',
    accent: 'M10 6.5v3.5M5 13.5V10h10v3.5',
  },
  'btn-text-vertical': { line: 'M2.5 3.5h15v13h-15z', accent: 'M8.5 7h-1v6h1M7.5 10h5M12.5 9v2' },
  'btn-text': { line: 'M2.5 3.5h15v13h-15z', accent: 'M7 8.5v-1h6v1M10 7.5v5M9 12.5h2' },
  'btn-textart': { line: 'M6 14.5l4-10 4 10M7.5 11h5', accent: 'M3 17.5c4-2 10 1 14-1' },
  'btn-inserthyperlink': {
    line: 'M8.5 11.5l3-3',
    accent: 'M9.5 6l2-2a3.2 3.2 0 0 1 4.5 4.5l-2 2M10.5 14l-2 2A3.2 3.2 0 0 1 4 11.5l2-2',
  },
  'btn-editheader': { line: page, accentFill: 'M7 8h7v2H7z' },
  'btn-pagenum': { line: page, accent: 'M9 9.5l1.5-1v6M9 14.5h3' },
  'btn-insertequation': { line: 'M15.5 4.5h-9l5 5.5-5 5.5h9', width: 1.5 },
  'btn-symbol': {
    line: 'M3.5 16.5h4v-1.6A5.9 5.9 0 0 1 4.5 9.5C4.5 6 7 3.5 10 3.5S15.5 6 15.5 9.5a5.9 5.9 0 0 1-3 5.4v1.6h4',
  },
  'btn-datetime': {
    line: 'M3.5 4.5h13v12h-13zM3.5 8.5h13',
    accent: 'M7 2.5v3M13 2.5v3M6.5 11.5h1M10 11.5h1M13 11.5h.5',
  },
  'btn-field': { line: 'M6.5 3.5h-3v13h3M13.5 3.5h3v13h-3', accent: 'M7.5 7.5h5M10 7.5v6' },
  'btn-bookmarks': 'M5.5 2.5h9v15L10 13.5l-4.5 4z',
  'btn-notes': { line: 'M6.5 4.5l-3 11M10.5 4.5l-3 11M2.5 8h9M1.5 12h9', accent: 'M14 5l1.5-1v5' },
  'btn-contents': {
    line: rows([3, 12, 4.5], [5, 12, 8.5], [5, 12, 12.5], [3, 12, 16.5]),
    accent: rows([15, 17, 4.5], [15, 17, 8.5], [15, 17, 12.5], [15, 17, 16.5]),
  },
  'btn-caption': { line: 'M3.5 2.5h13v9h-13z', accent: rows([5, 15, 14.5], [7, 13, 17.5]) },
  'btn-cross-reference': { line: page, accent: 'M8 12.5h5M11 10.5l2 2-2 2' },
  'btn-menu-comments': { line: bubble, accent: rows([6, 14, 7.5], [6, 11, 10.5]) },
  'btn-add-comment': { line: bubble, accent: 'M10 6.5v5M7.5 9h5' },
  'btn-controls': { line: 'M2.5 5.5h15v9h-15z', accent: 'M5.5 8v4M4.5 8h2M4.5 12h2' },
  'btn-form-field': { line: 'M2.5 6.5h15v7h-15z', accent: 'M5 10h6' },
  'btn-checkbox': { line: 'M3.5 3.5h13v13h-13z', accent: 'M6.5 10l2.5 2.5 4.5-5', width: 1.3 },
  'btn-radio-button': {
    line: 'M17 10a7 7 0 1 1-14 0 7 7 0 0 1 14 0z',
    accentFill: 'M13 10a3 3 0 1 1-6 0 3 3 0 0 1 6 0z',
  },
  'btn-combo-box': { line: 'M2.5 6.5h15v7h-15z', accent: 'M12.5 9l1.5 2 1.5-2' },

  'btn-pagemargins': { line: 'M4.5 2.5h11v15h-11z', accent: 'M7.5 2.5v15M12.5 2.5v15M4.5 5.5h11M4.5 14.5h11' },
  'btn-pageorient': { line: 'M2.5 5.5h8v12h-8z', accent: 'M10.5 9.5h7v8h-7M13 3.5c2 0 3 1 3 3M14.5 5l1.5 1.5L17.5 5' },
  'btn-page-portrait': 'M5.5 2.5h9v15h-9z',
  'btn-page-landscape': landscape,
  'btn-pagesize': {
    line: 'M7.5 2.5h9v12h-9z',
    accent: 'M4.5 2.5v12M3 4l1.5-1.5L6 4M3 13l1.5 1.5L6 13M7.5 17.5h9M9 16l-1.5 1.5L9 19M15 16l1.5 1.5L15 19',
  },
  'btn-line-numbers': {
    line: rows([8, 17, 4.5], [8, 17, 10], [8, 17, 15.5]),
    accent: 'M3.5 3.5l1-1v4M3 8.5h2v1.5L3 12h2M3 14h2v3.5H3M3.500 15.750H5',
  },
  'btn-hyphenation': { line: rows([3, 11, 5.5], [3, 17, 10], [3, 17, 14.5]), accent: 'M13 5.500h4' },
  'btn-columns-one': rows([5, 15, 4.5], [5, 15, 8.5], [5, 15, 12.5], [5, 15, 16.5]),
  'btn-columns-two': rows(
    [2.5, 9, 4.5],
    [2.5, 9, 8.5],
    [2.5, 9, 12.5],
    [2.5, 9, 16.5],
    [11, 17.5, 4.5],
    [11, 17.5, 8.5],
    [11, 17.5, 12.5],
    [11, 17.5, 16.5],
  ),
  'btn-columns-three': rows(
    [2, 6, 4.5],
    [2, 6, 8.5],
    [2, 6, 12.5],
    [2, 6, 16.5],
    [8, 12, 4.5],
    [8, 12, 8.5],
    [8, 12, 12.5],
    [8, 12, 16.5],
    [14, 18, 4.5],
    [14, 18, 8.5],
    [14, 18, 12.5],
    [14, 18, 16.5],
  ),
  'btn-watermark': { line: 'M4.5 2.5h11v15h-11z', accent: 'M7 13.5l2.5-7 2.5 7M8 11h3.2' },
  'btn-img-wrap': {
    line: rows([2.5, 17.5, 3.5], [2.5, 17.5, 16.5], [2.5, 5, 8], [2.5, 5, 12], [15, 17.5, 8], [15, 17.5, 12]),
    accent: 'M7.5 6.5h5v7h-5z',
  },
  'btn-wrap-inline': {
    line: rows([2.5, 17.5, 3.5], [2.5, 17.5, 16.5], [2.5, 5, 12.5], [15, 17.5, 12.5]),
    accent: 'M7.5 6.5h5v6h-5z',
  },
  'btn-wrap-through': {
    line: rows([2.5, 17.5, 3.5], [2.5, 17.5, 8], [2.5, 17.5, 12], [2.5, 17.5, 16.5]),
    accent: 'M7.5 6.5h5v7h-5z',
  },
  'btn-wrap-topbottom': { line: rows([2.5, 17.5, 3.5], [2.5, 17.5, 16.5]), accent: 'M6.5 6.5h7v7h-7z' },
  'btn-img-frwd': { line: 'M8.5 12.5v4h8v-8h-4', accent: 'M3.5 3.5h9v9h-9z' },
  'btn-img-bkwd': { line: 'M3.5 3.5h9v9h-9z', accent: 'M14.5 8.5h2v8h-8v-2' },
  'btn-img-align': { line: 'M3.5 2.5v15', accent: 'M6.5 5.5h6v3h-6zM6.5 11.5h10v3h-10z' },
  'btn-img-group': { line: 'M3.5 3.5h8v8h-8zM8.5 8.5h8v8h-8z', accent: 'M2 2h.1M18 2h.1M2 18h.1M18 18h.1' },
  'btn-rotate-90': { line: 'M3.5 8.5h8v8h-8z', accent: 'M8 4.5h4a4 4 0 0 1 4 4v2M13.5 8l2.5 2.5L18.5 8' },
  'btn-rotate-270': { line: 'M8.5 8.5h8v8h-8z', accent: 'M12 4.5H8a4 4 0 0 0-4 4v2M6.5 8L4 10.5 1.5 8' },
  'btn-flip-hor': { line: 'M8 4.5v11H2.5z', accent: 'M12 4.5v11h5.5z' },
  'btn-flip-vert': { line: 'M4.5 8h11V2.5z', accent: 'M4.5 12h11v5.5z' },
  'btn-crop': { line: 'M5.5 2v12.5H18', accent: 'M2 5.5h12.5V18' },
  'btn-merge-cells': {
    line: 'M2.5 4.5h15v11h-15zM10 4.5v2.5M10 13v2.5',
    accent: 'M4.5 10h3.5M6.5 8.5L8 10l-1.5 1.5M15.5 10H12M13.5 8.5L12 10l1.5 1.5',
  },
  'btn-split-cells': {
    line: 'M2.5 4.5h15v11h-15zM10 4.5v11',
    accent: 'M8 10H4.5M6 8.5L4.5 10 6 11.5M12 10h3.5M14 8.5l1.5 1.5-1.5 1.5',
  },
};
