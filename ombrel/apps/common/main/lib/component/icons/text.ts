/*
 * Maps icon names to path data that sprite.ts makes into symbols, so a key here is the id by which
 * an icon is found. A plain string is an outline in the current colour; an object can add accent
 * parts, filled parts and a stroke width of its own. Coordinates belong to a square of 20 by 20.
 * Shapes that several icons share are kept as constants or built by a function, and stacks of
 * lines come from rows: the four horizontal alignments share the heights 4.5, 8.5, 12.5 and 16.5
 * and differ in the first two numbers.
 */
import { type Drawings, rows } from './drawing.ts';

/**
 * The legs run from (5.5, 13.5) up to (10, 3.5) and down to (14.5, 13.5). The bar at height 10
 * goes from 7.1 to 12.9, where it meets both legs, so a change of the legs needs a new bar.
 */
const letterA = 'M5.5 13.5L10 3.5l4.5 10M7.1 10h5.8';
/**
 * Spans 2.5 to 10.5 across, which leaves the right side to the accents of the icons that share it:
 * their arrows start at 12. The bar at height 12 runs from 3.9 to 9.1, again from leg to leg.
 */
const smallA = 'M2.5 15.5l4-10 4 10M3.9 12h5.2';
/**
 * Draws a small digit with its top left corner at (x, y). Only the first point is absolute, so the
 * rest moves along with it. The digit takes 3.4 across and 5.2 down: two(13, 3.2) reaches from 3.2
 * to 8.4, and two(13, 11.3) from 11.3 to 16.5, both within the square.
 */
const two = (x: number, y: number): string =>
  `M${x} ${y + 1.4}c.1-.9.8-1.4 1.6-1.4 1 0 1.6.6 1.6 1.4 0 1.2-3.2 2.1-3.2 3.8h3.4`;

/** How text and paragraphs look. */
export const textIcons: Drawings = {
  'btn-bold': { line: 'M6.5 4.5H10a2.7 2.7 0 0 1 0 5.4H6.5zM6.5 9.9h4.3a2.8 2.8 0 0 1 0 5.6H6.5z', width: 2 },
  'btn-italic': { line: 'M8.5 4.5h5M6.5 15.5h5M11.4 4.5l-2.8 11', width: 1.5 },
  'btn-underline': { line: 'M6.5 3.5V9a3.5 3.5 0 0 0 7 0V3.5', accent: 'M5 16.5h10', width: 1.5 },
  'btn-strikeout': {
    line: 'M13.4 6.6C13.2 5 11.8 4.1 10 4.1c-2 0-3.5 1-3.5 2.6 0 .9.5 1.7 1.6 2.2M6.3 13.3c.2 1.7 1.8 2.6 3.8 2.6s3.6-1 3.6-2.7c0-.7-.2-1.2-.6-1.7',
    accent: 'M3.5 10.5h13',
    width: 1.5,
  },
  'btn-superscript': { line: 'M3.5 7.5l7 8.5M10.5 7.5l-7 8.5', accent: two(13, 3.2) },
  'btn-subscript': { line: 'M3.5 4l7 8.5M10.5 4l-7 8.5', accent: two(13, 11.3) },
  'btn-fontcolor': letterA,
  'btn-highlight': 'M8 10.5L14 3.5l3 2.6-5.8 7.2H9zM8 10.5l1 2.8M8 10.9L5.5 14l3.2.2M4 14.5h2',
  'btn-incfont': { line: smallA, accent: 'M12 8.5l2.5-3 2.5 3' },
  'btn-decfont': { line: smallA, accent: 'M12 5.5l2.5 3 2.5-3' },
  'btn-change-case': {
    line: smallA,
    accent: 'M17.5 9.5v6M17.5 12.5a2.5 3 0 1 1-5 0 2.5 3 0 0 1 5 0z',
  },
  'btn-clearstyle': { line: 'M7.5 15.5l-4-4 7.5-8 6 6-6 6zM7 7.8l6 6', accent: 'M7.5 15.5h9' },
  'btn-copystyle': { line: 'M3.5 3.5h11v4h-11zM14.5 5.5h2v4.5H10v2.5', accent: 'M8.5 12.5h3v5h-3z' },
  'btn-align-left': rows([3, 17, 4.5], [3, 12, 8.5], [3, 17, 12.5], [3, 10, 16.5]),
  'btn-align-center': rows([3, 17, 4.5], [5, 15, 8.5], [3, 17, 12.5], [6, 14, 16.5]),
  'btn-align-right': rows([3, 17, 4.5], [8, 17, 8.5], [3, 17, 12.5], [10, 17, 16.5]),
  'btn-align-just': rows([3, 17, 4.5], [3, 17, 8.5], [3, 17, 12.5], [3, 17, 16.5]),
  'btn-align-top': { line: 'M10 17V6.5M7 9.5l3-3 3 3', accent: 'M3 3.5h14' },
  'btn-align-middle': { line: 'M10 2.5v5M8 5.5l2 2 2-2M10 17.5v-5M8 14.5l2-2 2 2', accent: 'M3 10h14' },
  'btn-align-bottom': { line: 'M10 3v10.5M7 10.5l3 3 3-3', accent: 'M3 16.5h14' },
  'btn-setmarkers': {
    line: rows([8, 17, 5], [8, 17, 10], [8, 17, 15]),
    accentFill: 'M3 4h2v2H3zM3 9h2v2H3zM3 14h2v2H3z',
  },
  'btn-numbering': {
    line: rows([8, 17, 5], [8, 17, 10], [8, 17, 15]),
    accent: 'M3 4l1.5-1v4M3 9.3c1-1.3 2.6-.3 1.7.9L3 12h2.5M3 14.5h2.3l-1.2 1.3c1.7 0 1.5 2-.9 1.7',
    width: 1,
  },
  'btn-multilevels': {
    line: rows([6, 17, 4.5], [9, 17, 9.5], [12, 17, 14.5]),
    accentFill: 'M2.5 3.5h2v2h-2zM5.5 8.5h2v2h-2zM8.5 13.5h2v2h-2z',
  },
  'btn-incoffset': { line: rows([3, 17, 3.5], [9, 17, 7.5], [9, 17, 12], [3, 17, 16.5]), accent: 'M3 7l3 2.8-3 2.8' },
  'btn-decoffset': { line: rows([3, 17, 3.5], [9, 17, 7.5], [9, 17, 12], [3, 17, 16.5]), accent: 'M6 7L3 9.8l3 2.8' },
  'btn-linespace': {
    line: rows([9, 17, 4.5], [9, 17, 8.5], [9, 17, 12.5], [9, 17, 16.5]),
    accent: 'M4.5 3.5v13M2.5 5.5l2-2 2 2M2.5 14.5l2 2 2-2',
  },
  'btn-paragraph': 'M15.5 3.5H8.5a3.5 3.5 0 0 0 0 7H10M10 3.5v13M13 3.5v13',
  'btn-paracolor': {
    line: 'M8.5 3.5l6 6-5.5 5.5-6-6z',
    accent: 'M3.2 9h11M16.5 12s1.5 1.9 1.5 2.9a1.5 1.5 0 0 1-3 0c0-1 1.5-2.9 1.5-2.9z',
  },
  'btn-border-all': 'M3.5 3.5h13v13h-13zM10 3.5v13M3.5 10h13',
  'btn-border-out': { line: 'M3.5 3.5h13v13h-13z', accent: 'M10 6v.5M10 9.8v.5M10 13.5v.5M6 10h.5M13.5 10h.5' },
  'btn-border-in': { line: 'M10 3.5v13M3.5 10h13', accent: 'M3.5 3.5h.5M3.5 16.5h.5M16 3.5h.5M16 16.5h.5' },
  'btn-border-no': { line: 'M5 5l10 10M15 5L5 15', accent: 'M3.5 3.5h.5M3.5 16.5h.5M16 3.5h.5M16 16.5h.5' },
  'btn-border-top': {
    line: 'M3 3.5h14',
    accent: 'M3.5 8v.5M3.5 12v.5M3.5 16.5h.5M8 16.5h.5M12 16.5h.5M16.5 16.5V16M16.5 12v.5M16.5 8v.5',
  },
  'btn-border-bottom': {
    line: 'M3 16.5h14',
    accent: 'M3.5 8v.5M3.5 12v.5M3.5 3.5h.5M8 3.5h.5M12 3.5h.5M16.5 3.5V4M16.5 12v.5M16.5 8v.5',
  },
  'btn-border-left': {
    line: 'M3.5 3v14',
    accent: 'M8 3.5h.5M12 3.5h.5M16.5 3.5h-.5M8 16.5h.5M12 16.5h.5M16.5 16.5H16M16.5 8v.5M16.5 12v.5',
  },
  'btn-border-right': {
    line: 'M16.5 3v14',
    accent: 'M8 3.5h.5M12 3.5h.5M3.5 3.5H4M8 16.5h.5M12 16.5h.5M3.5 16.5H4M3.5 8v.5M3.5 12v.5',
  },
  'btn-dropcap': {
    line: rows([12, 17, 4.5], [12, 17, 8.5], [3, 17, 12.5], [3, 17, 16.5]),
    accent: 'M3 9.5l3-7 3 7M4 7.5h4',
  },
  'btn-hyphenation': { line: 'M3.5 12.5l2.5-7 2.5 7M4.4 10h3.2', accent: 'M11.5 10h5' },
  'btn-line-numbers': {
    line: rows([9, 17, 5], [9, 17, 10], [9, 17, 15]),
    accent: 'M4 3.5h1.5v3M4 8.5h2v1.5H4v1.5h2M4 13.5h2v3H4M4 15h2',
  },
};
