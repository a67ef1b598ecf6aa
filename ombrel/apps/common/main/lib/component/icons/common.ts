/*
 * Holds the path data of icons under keys in the form that symbolOf picks out of a class text.
 * Shapes are named as constants first, so a change to one reaches every entry here that uses it,
 * while accents are placed by coordinates and do not move along. Rows of text come from rows,
 * which turns [8, 13, 10.5] into "M8 10.5H13". Some drawings are written out under two keys, such
 * as "btn-edit" and "btn-edit-common", and stay alike only if both are changed.
 */
import { type Drawings, rows } from './drawing.ts';

/**
 * The circle has its centre at 8.5, 8.5 and a radius of 5. It takes two half arcs, 10 to the left
 * and 10 back, because SVG draws nothing for an arc that ends where it starts. The handle begins
 * at 12.2, 12.2, just outside the circle, whose edge on that diagonal is near 12.04, and ends at
 * 17.2, 17.2.
 */
const lens = 'M13.5 8.5a5 5 0 1 1-10 0 5 5 0 0 1 10 0zM12.2 12.2l5 5';
/**
 * A sheet from 5.5 to 15.5 across and from 2.5 to 17.5 down, with the top right corner cut from
 * 11.5, 2.5 to 15.5, 6.5. The accents of its entries keep to the area below the cut: the tick of
 * "btn-menu-review" runs from 8, 11.5 through 10, 13.5 to 13.5, 9.5.
 */
const page = 'M5.5 2.5h6l4 4v11h-10z';
/**
 * Two half arcs of radius 7 around 10, 10, so the edge lies at 3 and 17 both ways. The accent of
 * "btn-ic-doclang" starts and ends exactly on that edge, and another radius would leave its lines
 * short or sticking out. The dot of "btn-macros-record" shares the centre, with a radius of 3.
 */
const ring = 'M17 10a7 7 0 1 1-14 0 7 7 0 0 1 14 0z';
/**
 * Ten corners, mirrored about x = 10: 12.2 pairs with 7.8, 17.2 with 2.8, 13.6 with 6.4 and 14.5
 * with 5.5. A corner moved on one side needs its partner moved too. "btn-favorite" uses the path
 * as a bare outline; "btn-in-favorite" gives it as both accent and accentFill, so the filled star
 * keeps the same shape.
 */
const star = 'M10 2.8l2.2 4.6 5 .7-3.6 3.5.9 5L10 14.2l-4.5 2.4.9-5L2.8 8.1l5-.7z';
/**
 * The body spans 4.5 to 15.5 across and 8.5 to 16.5 down. The shackle rises from its top edge to y
 * = 6 and crosses 7 units on a radius of 3.5, an exact half circle that peaks at 2.5. Accents are
 * centred on the middle of the body, y = 12.5: the plus of "btn-add-password" crosses at 10, 12.5.
 */
const lock = 'M4.5 8.5h11v8h-11zM6.5 8.5V6a3.5 3.5 0 0 1 7 0v2.5';
/**
 * The head is a circle of radius 3 around 7.5, 6.5; the shoulders are an open curve from 2, 16.5
 * up to 7.5, 11.5 and down to 13, 16.5. The figure sits left of the middle to leave room for the
 * accent of "btn-users", whose partial second figure ends on the same base line, at 18, 16.5.
 */
const person = 'M10.5 6.5a3 3 0 1 1-6 0 3 3 0 0 1 6 0zM2 16.5c0-3 2.3-5 5.5-5s5.5 2 5.5 5';

/** Files, editing and the interface itself. */
export const commonIcons: Drawings = {
  'btn-undo': { line: 'M7 3.5L3.5 7 7 10.5M3.5 7h8a4.5 4.5 0 0 1 0 9H7', width: 1.4 },
  'btn-redo': { line: 'M13 3.5L16.5 7 13 10.5M16.5 7h-8a4.5 4.5 0 0 0 0 9H13', width: 1.4 },
  'btn-browse': { line: 'M2.5 16.5v-12h5l2 2.5h6v3', accent: 'M2.5 16.5l3-6.5h12l-3 6.5z' },
  'btn-save': { line: 'M3.5 3.5h10.5l2.5 2.5v10.5h-13zM6.5 3.5v4h6v-4', accent: 'M6.5 16.5v-5h7v5' },
  'btn-save-coauth': {
    line: 'M9 16.5H3.5v-13H14l2.5 2.5v3M6.5 3.5v4h6v-4',
    accent: 'M11.3 13.6a3 3 0 0 1 5.2-1.4M16.7 10.4v2h-2M17.2 14.9a3 3 0 0 1-5.2 1.4M11.8 18.1v-2h2',
  },
  'btn-print': { line: 'M5.5 13.5h-3v-6h15v6h-3', accent: 'M5.5 7.5v-4h9v4M5.5 11.5h9v5h-9z' },
  'btn-cut': {
    line: 'M6.5 3l6 9.5M13.5 3l-6 9.5',
    accent: 'M8 14.8a2.3 2.3 0 1 1-4.6 0 2.3 2.3 0 0 1 4.6 0zM16.6 14.8a2.3 2.3 0 1 1-4.6 0 2.3 2.3 0 0 1 4.6 0z',
  },
  'btn-copy': { line: 'M7.5 6.5h9v11h-9z', accent: 'M12.5 6.5v-4h-9v11h4' },
  'btn-paste': { line: 'M7 4.5H4.5v13h4M13 4.5h2.5v3M7.5 2.5h5v3h-5z', accent: 'M8.5 8.5h8v9h-8z' },
  'btn-select-all': {
    line: 'M3.5 6V3.5H6M14 3.5h2.5V6M16.5 14v2.5H14M6 16.5H3.5V14',
    accent: rows([6.5, 13.5, 8], [6.5, 13.5, 12]),
  },
  'btn-menu-search': lens,
  'btn-replace': {
    line: 'M3.5 3.5h6v6h-6zM10.5 10.5h6v6h-6z',
    accent: 'M12.5 4.5h3v3M14 6l1.5 1.5L17 6M7.5 15.5h-3v-3M3 14l1.5-1.5L6 14',
  },
  'btn-zoomup': { line: 'M4 10h12M10 4v12', width: 1.4 },
  'btn-zoomdown': { line: 'M4 10h12', width: 1.4 },
  'btn-ic-zoomtopage': { line: 'M5.5 2.5h9v15h-9z', accent: 'M10 5v10M8.5 6.5L10 5l1.5 1.5M8.5 13.5L10 15l1.5-1.5' },
  'btn-ic-zoomtowidth': { line: 'M3.5 3.5h13v13h-13z', accent: 'M5.5 10h9M7 8.5L5.5 10 7 11.5M13 8.5l1.5 1.5-1.5 1.5' },
  'btn-close': { line: 'M5 5l10 10M15 5L5 15', width: 1.3 },
  'btn-more': { fill: 'M3.5 8.8h2.4v2.4H3.5zM8.8 8.8h2.4v2.4H8.8zM14.1 8.8h2.4v2.4h-2.4z' },
  'btn-big-more': { fill: 'M3.5 8.8h2.4v2.4H3.5zM8.8 8.8h2.4v2.4H8.8zM14.1 8.8h2.4v2.4h-2.4z' },
  'btn-arrow-left': 'M12 4.5L6.5 10l5.5 5.5',
  'btn-arrow-right': 'M8 4.5l5.5 5.5L8 15.5',
  'btn-arrow-up': 'M4.5 12L10 6.5l5.5 5.5',
  'btn-arrow-down': 'M4.5 8l5.5 5.5L15.5 8',
  'btn-add': 'M10 4v12M4 10h12',
  'btn-delete': { line: 'M4.5 5.5l1 12h9l1-12', accent: 'M2.5 5.5h15M7.5 5.5v-3h5v3M8.5 8.5v6M11.5 8.5v6' },
  'btn-accept': { accent: 'M3.5 10.5l4.5 4.5 8.5-10', width: 1.6 },
  'btn-reject': { line: 'M5 5l10 10M15 5L5 15', width: 1.6 },
  'btn-resolve': { line: ring, accent: 'M6.5 10l2.5 2.5 4.5-5' },
  'btn-edit': { line: 'M4 13l8.5-8.5 3 3L7 16H4z', accent: 'M10.5 6.5l3 3' },
  'btn-edit-common': { line: 'M4 13l8.5-8.5 3 3L7 16H4z', accent: 'M10.5 6.5l3 3' },
  'btn-settings': {
    line: 'M3 5.5h6M13 5.5h4M3 14.5h2M9 14.5h8',
    accent: 'M13 5.5a2 2 0 1 1-4 0 2 2 0 0 1 4 0zM9 14.5a2 2 0 1 1-4 0 2 2 0 0 1 4 0z',
  },
  'btn-menu-file': { line: page, accent: rows([8, 13, 10.5], [8, 13, 13.5]) },
  'btn-menu-navigation': { line: rows([3, 17, 4.5], [6, 17, 8.5], [9, 17, 12.5], [6, 17, 16.5]) },
  'btn-menu-thumbs': {
    line: 'M3.5 3.5h5v5h-5zM3.5 11.5h5v5h-5z',
    accent: rows([11, 17, 5], [11, 15, 7.5], [11, 17, 13], [11, 15, 15.5]),
  },
  'btn-menu-chat': { line: 'M2.5 3.5h11v8H7l-2.5 2v-2h-2z', accent: 'M15.5 7.5h2v7h-2v2l-2.5-2H9v-1' },
  'btn-menu-about': { line: ring, accent: 'M10 9v5M10 6v.8', width: 1.3 },
  'btn-help': {
    line: ring,
    accent: 'M7.8 8c.1-1.3 1-2 2.2-2s2.2.8 2.2 1.9c0 1.5-2.2 1.7-2.2 3.3M10 13.2v.8',
    width: 1.3,
  },
  'btn-users': { line: person, accent: 'M12 3.7a3 3 0 0 1 0 5.6M14.5 11.9c1.9.6 3.3 2.2 3.5 4.6' },
  'btn-menu-review': { line: page, accent: 'M8 11.5l2 2 3.5-4' },
  'btn-ic-review': { line: page, accent: 'M8 11.5l2 2 3.5-4' },
  'btn-compare': { line: 'M2.5 4.5h6v11h-6z', accent: 'M11.5 4.5h6v11h-6zM13 8h3M13 11h3' },
  'btn-ic-docspell': {
    line: 'M3 10.5l3-7.5 3 7.5M4 8h4M11.5 3v7.5h2.2a2 2 0 0 0 0-4.2 1.7 1.7 0 0 0-.3-3.3z',
    accent: 'M7 14l3 3 6.5-5',
  },
  'btn-word-count': {
    line: 'M3 4.5h14M3 8.5h14M3 12.5h6M3 16.5h6',
    accent: 'M14 11.5l-1 6M17 11.5l-1 6M12 13.5h5.5M11.7 15.5h5.5',
  },
  'btn-ic-doclang': { line: ring, accent: 'M3 10h14M10 3c-4.5 4-4.5 10 0 14M10 3c4.5 4 4.5 10 0 14' },
  'btn-favorite': star,
  'btn-in-favorite': { accent: star, accentFill: star },
  'btn-download': { line: 'M3.5 12.5v4h13v-4', accent: 'M10 3v10M6.5 9.5L10 13l3.5-3.5' },
  'btn-upload': { line: 'M3.5 12.5v4h13v-4', accent: 'M10 13V3M6.5 6.5L10 3l3.5 3.5' },
  'btn-share': { line: 'M15.5 9.5v7h-12v-10h5', accent: 'M11.5 3.5h6v6M17.5 3.5L9.5 11.5' },
  'btn-goto': { line: 'M15.5 10.5v6h-11v-11h6', accent: 'M12.5 3.5h4v4M16.5 3.5l-7 7' },
  'btn-pin': { line: 'M7.5 3.5h5l-.5 5 2.5 2.5v1h-9v-1L8 8.5z', accent: 'M10 12v5' },
  'btn-promote': { line: 'M4.5 10h12', accent: 'M9.5 4.5L4 10l5.5 5.5' },
  'btn-lock': { line: lock, accent: 'M10 11.5v2' },
  'btn-restrict-editing': {
    line: 'M5 4h10v5M5 4v12h4M8 7h4M8 10h2',
    accent: 'M11 12.5h6v4h-6zM12.5 12.5v-1a1.5 1.5 0 0 1 3 0v1',
  },
  'btn-ic-protect': { line: lock, accent: 'M10 11.5v2' },
  'btn-add-password': { line: lock, accent: 'M10 10.5v4M8 12.5h4' },
  'btn-change-password': { line: lock, accent: 'M7.5 12.5h.8M10 12.5h.8M12.5 12.5h.3' },
  'btn-signature': {
    line: 'M3 16.5h14',
    accent: 'M3 12.5c3-1 6-8 4.5-9C6 2.8 5 9 6.5 12c1 2 2.5-2 3.5-2s.5 2 1.5 2 1-1.5 2-1.5.5 1.5 3.5 1',
  },
  'btn-ic-signature': {
    line: 'M3 16.5h14',
    accent: 'M3 12.5c3-1 6-8 4.5-9C6 2.8 5 9 6.5 12c1 2 2.5-2 3.5-2s.5 2 1.5 2 1-1.5 2-1.5.5 1.5 3.5 1',
  },
  'btn-background-plugins': { line: 'M3.5 7.5h3.5c-1.5-4 4.5-4 3 0h3.5V11c4-1.5 4 4.5 0 3v3.5h-10z' },
  'btn-plugins': { line: 'M3.5 6.5h4a2 2 0 1 1 4 0h5v4a2 2 0 1 0 0 4v2h-13z' },
  'btn-macros': { line: 'M3.5 3.5h13v13h-13z', accent: 'M8 7l5 3-5 3z' },
  'btn-macros-record': { line: ring, accentFill: 'M13 10a3 3 0 1 1-6 0 3 3 0 0 1 6 0z' },
  'btn-macros-pause': { line: ring, accent: 'M8.5 7.5v5M11.5 7.5v5' },
  'btn-macros-stop': { line: ring, accentFill: 'M7.5 7.5h5v5h-5z' },
  'btn-reading': {
    line: 'M10 5.6C8.6 4.4 6.2 3.8 2.8 3.8v11c3.4 0 5.8.6 7.2 1.8 1.4-1.2 3.8-1.8 7.2-1.8v-11c-3.4 0-5.8.6-7.2 1.8zM10 5.6v11',
    accent: 'M5 7.3c1 .1 2 .3 2.8.6M5 10.3c1 .1 2 .3 2.8.6M15 7.3c-1 .1-2 .3-2.8.6M15 10.3c-1 .1-2 .3-2.8.6',
  },
  'btn-eye': {
    line: 'M2 10c2-3.3 4.8-5 8-5s6 1.7 8 5c-2 3.3-4.8 5-8 5s-6-1.7-8-5z',
    accent: 'M12.5 10a2.5 2.5 0 1 1-5 0 2.5 2.5 0 0 1 5 0z',
  },
  'btn-eye-off': { line: 'M2 10c2-3.3 4.8-5 8-5s6 1.7 8 5c-2 3.3-4.8 5-8 5s-6-1.7-8-5z', accent: 'M4 16.5l12-13' },
  'btn-calendar': { line: 'M3.5 4.5h13v12h-13zM3.5 8.5h13', accent: 'M7 2.5v3M13 2.5v3' },
  'btn-select-range': { line: 'M2.5 4.5h15v11h-15zM2.5 8.5h15M7.5 4.5v11', accent: 'M9.5 10.5h6v3h-6z' },
  'btn-update': { line: 'M16 8A6.3 6.3 0 0 0 4.2 7M4 12a6.3 6.3 0 0 0 11.8 1', accent: 'M16.5 4v4h-4M3.5 16v-4h4' },
  'btn-warning': { line: 'M10 3l7.5 13.5h-15z', accent: 'M10 8v4M10 13.7v.8' },
  'btn-full-screen': { line: 'M3.5 7.5v-4h4M12.5 3.5h4v4M16.5 12.5v4h-4M7.5 16.5h-4v-4' },
  'btn-ruler': { line: 'M2.5 7.5h15v5h-15z', accent: 'M5.5 7.5v2M8.5 7.5v3M11.5 7.5v2M14.5 7.5v3' },
  'btn-day': {
    line: 'M13.5 10a3.5 3.5 0 1 1-7 0 3.5 3.5 0 0 1 7 0z',
    accent: 'M10 2v2M10 16v2M2 10h2M16 10h2M4.3 4.3l1.5 1.5M14.2 14.2l1.5 1.5M4.3 15.7l1.5-1.5M14.2 5.8l1.5-1.5',
  },
  'btn-night': 'M16 12.5A6.5 6.5 0 0 1 8 4a6.5 6.5 0 1 0 8 8.5z',
};
