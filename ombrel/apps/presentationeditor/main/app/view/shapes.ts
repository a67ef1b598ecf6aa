/*
 * Holds the shapes that can be chosen and an icon for each. An icon is named `btn-shape-` followed
 * by the first word of the pair, so a shape added to one list needs its entry in the other.
 */
import type { Drawings } from '../../../../common/main/lib/component/icons/drawing.ts';
import type { slideTexts } from './texts.ts';

/** The outlines to choose from: their names in files, and what people call them. */
export const shapes = [
  ['rect', 'textRectangle'],
  ['roundRect', 'textRounded'],
  ['ellipse', 'textOval'],
  ['triangle', 'textTriangle'],
  ['rightArrow', 'textArrow'],
  ['leftRightArrow', 'textDoubleArrow'],
  ['star5', 'textStar'],
  ['wedgeRoundRectCallout', 'textCallout'],
  ['line', 'textLine'],
] as const satisfies readonly (readonly [string, keyof typeof slideTexts])[];

/**
 * SVG paths whose coordinates stay between 2 and 18 in both directions. The line encloses no area,
 * so it can be seen only when paths are stroked, not merely filled.
 */
export const shapeIcons: Drawings = {
  'btn-shape-rect': 'M2.5 5.5h15v9h-15z',
  'btn-shape-roundRect':
    'M5 5.5h10a2.5 2.5 0 0 1 2.5 2.5v4a2.5 2.5 0 0 1-2.5 2.5H5A2.5 2.5 0 0 1 2.5 12V8A2.5 2.5 0 0 1 5 5.5z',
  'btn-shape-ellipse': 'M17.5 10a7.5 5.5 0 1 1-15 0 7.5 5.5 0 0 1 15 0z',
  'btn-shape-triangle': 'M10 3.5l7.5 13h-15z',
  'btn-shape-rightArrow': 'M2.5 7.5h8v-3L17 10l-6.5 5.5v-3h-8z',
  'btn-shape-leftRightArrow': 'M2 10l4.5-5v2.5h7V5l4.5 5-4.5 5v-2.5h-7V15z',
  'btn-shape-star5': 'M10 2.5l2 5.2 5.5.3-4.3 3.5 1.4 5.4L10 13.9l-4.6 3 1.4-5.4L2.5 8 8 7.7z',
  'btn-shape-wedgeRoundRectCallout':
    'M4.5 3.5h11a2 2 0 0 1 2 2v5a2 2 0 0 1-2 2H9l-3.5 4v-4h-1a2 2 0 0 1-2-2v-5a2 2 0 0 1 2-2z',
  'btn-shape-line': 'M3 16L17 4',
};
