/*
 * Describes diagrams that pair pictures with texts, each as a function that builds its layout when
 * called. Where all items have the same form, or two forms in turn, cells repeats one small
 * composition along a row, a column or broken rows. Where the place of an item depends on how many
 * there are, staged calls a function with index and count and gets the parts of that item. In
 * these functions only the places change with the count, while shapes and labels depend on the
 * index at most, so staged can share one set of nodes between all counts.
 */
import { type Preset, preset } from './families.ts';
import {
  all,
  bare,
  bareLeft,
  cells,
  details,
  free,
  image,
  outline,
  type Parts,
  plain,
  rule,
  staged,
  title,
} from './parts.ts';

// Pictures with texts.

const top = { txAnchorVert: 't' };

/** Each picture takes the greater part of the room that those before it have left, around and around. */
const golden = 0.618;
function spiral(index: number, count: number): Parts {
  // The room that is still free, at first the whole diagram. With three items, the first takes the
  // left 0.618 of the width, the second the upper 0.618 of the column that remains, and the last
  // all that is left, a field of 0.382 by 0.382 at 0.618, 0.618. The loop has no condition of its
  // own and ends when turn reaches index, so index has to be a whole number from 0 up.
  let [x, y, w, h] = [0, 0, 1, 1];
  for (let turn = 0; ; turn++) {
    const isLast = turn === count - 1;
    const share = isLast ? 1 : golden;
    // The side that the picture takes: 0 left, 1 top, 2 right, 3 bottom.
    const side = turn % 4;
    const [pw, ph] = side % 2 ? [w, h * share] : [w * share, h];
    const [px, py] = [side === 2 ? x + w - pw : x, side === 3 ? y + h - ph : y];
    // The factor 0.985 leaves a narrow gap to the next picture. The text begins at 0.72 of the
    // height and is 0.265 high, so that it ends at 0.985 too, level with its picture.
    if (turn === index)
      return {
        image: image('rect', [px, py, pw * 0.985, ph * 0.985]),
        text: all('rect', [px, py + ph * 0.72, pw * 0.985, ph * 0.265], { label: 'vennNode1' }),
      };
    // A picture at the left or the top pushes the start of the free room along. One at the right
    // or the bottom only makes the room smaller, and its start stays.
    if (side % 2) {
      if (side === 1) y += ph;
      h -= ph;
    } else {
      if (side === 0) x += pw;
      w -= pw;
    }
  }
}

/** Tiles of a theme: a large picture with its text, and the others beside it. */
const themeTiles =
  (isTextFirst: (index: number) => boolean) =>
  (index: number, count: number): Parts => {
    if (index === 0)
      return {
        image: image('rect', [0, 0, 0.6, 0.98]),
        text: all('rect', [0, 0.78, 0.6, 0.2], { label: 'node1' }),
      };
    const rows = Math.max(count - 1, 1);
    // With four items there are three rows, at 0, 0.333 and 0.667, each filled to 0.98 of its
    // height.
    const y = (index - 1) / rows;
    // Text and picture only swap columns: both are 0.19 wide, one from 0.61 to 0.8 and the other
    // from 0.81 to 1.
    const first = isTextFirst(index);
    return {
      image: image('rect', [first ? 0.81 : 0.61, y, 0.19, 0.98 / rows]),
      text: all('rect', [first ? 0.61 : 0.81, y, 0.19, 0.98 / rows], { label: 'node1' }),
    };
  };

/**
 * An ellipse given by four numbers is round only if its width fits the ratio of the cell: in
 * Vertical_Picture_Accent_List, 0.227 * 4.4 is about 1, so a new ratio needs a new width. Where a
 * picture covers part of a text box, free has to keep more than the covered part: in
 * Bending_Picture_Accent_List the picture covers (0.38 - 0.12) / 0.88 = 0.295 of the box, and 0.34
 * is kept.
 */
export const pictureLayouts = {
  Accented_Picture: preset(4, () =>
    staged(7, 1.5, (index, count): Parts => {
      if (index === 0)
        return {
          image: image('roundRect', [0, 0, 0.58, 1], { adj: [0.06] }),
          text: all('rect', [0.02, 0.66, 0.54, 0.32], { label: 'vennNode1' }),
        };
      const rows = Math.max(count - 1, 1);
      // The middle of the row, since round pictures are placed by their middle: with four items
      // 0.167, 0.5 and 0.833. The text is a box placed by its top, so it starts 0.43 of a row
      // higher.
      const y = (index - 0.5) / rows;
      return {
        image: image('ellipse', [0.68, y, Math.min(0.28, 0.86 / rows)]),
        text: all('rect', [0.79, y - 0.43 / rows, 0.21, 0.86 / rows], bareLeft),
      };
    }),
  ),
  Alternating_Picture_Blocks: preset(3, () =>
    cells(
      'column',
      3,
      0.1,
      { image: image('rect', [0, 0, 0.32, 1]), text: all('rect', [0.34, 0, 0.66, 1]) },
      { text: all('rect', [0, 0, 0.66, 1]), image: image('rect', [0.68, 0, 0.32, 1]) },
    ),
  ),
  Alternating_Picture_Circles: preset(3, () =>
    cells(
      'column',
      3.4,
      0.08,
      { image: image('ellipse', [0.37, 0, 0.29, 1]), text: all('roundRect', [0.68, 0.14, 0.32, 0.72]) },
      { text: all('roundRect', [0.02, 0.14, 0.32, 0.72]), image: image('ellipse', [0.36, 0, 0.29, 1]) },
    ),
  ),
  Ascending_Picture_Accent_Process: preset(3, () =>
    staged(6, 1.5, (index, count) => {
      // Moves from lower left to upper right through the middles of equal steps: with three items
      // 0.167, 0.5 and 0.833.
      const way = (index + 0.5) / count;
      const size = Math.min(0.34, 0.9 / count);
      // The size is a part of the height, and the diagram is 1.5 times as wide as high, so the
      // radius is size / 3 of the width; 0.36 starts the text just beyond the picture. The limits
      // on the width and height of the text below keep it within the right and lower sides, as for
      // the last and the first of six items.
      const left = 0.08 + 0.72 * way + size * 0.36;
      return {
        image: image('ellipse', [0.08 + 0.72 * way, 0.86 - 0.72 * way, size]),
        text: all('rect', [left, 0.88 - 0.72 * way, Math.min(0.24, 1 - left), Math.min(0.2, 0.12 + 0.72 * way)], {
          label: 'revTx',
          params: { ...top, parTxLTRAlign: 'l' },
        }),
      };
    }),
  ),
  Bending_Picture_Accent_List: preset(4, () =>
    cells('rows', 0.62, 0.1, {
      box: all('rect', [0.12, 0.1, 0.88, 0.9], { label: 'fgAcc1', constr: free('l', 0.34) }),
      image: image('rect', [0, 0, 0.38, 0.62], { z: 2 }),
    }),
  ),
  Bending_Picture_Blocks: preset(4, () =>
    cells('rows', 0.75, 0.1, {
      image: image('rect', [0, 0, 0.74, 0.84]),
      text: all('rect', [0.56, 0.5, 0.44, 0.5]),
    }),
  ),
  Bending_Picture_Caption: preset(4, () =>
    cells('rows', 0.8, 0.1, {
      image: image('rect', [0, 0, 0.92, 0.88]),
      text: all('rect', [0.18, 0.72, 0.82, 0.28], { label: 'fgAcc1' }),
    }),
  ),
  Bending_Picture_Caption_List: preset(4, () =>
    cells('rows', 0.95, 0.1, {
      image: image('rect', [0, 0, 1, 0.72]),
      text: all('wedgeRectCallout', [0.06, 0.66, 0.88, 0.28], { adj: [0.2, -0.62] }),
    }),
  ),
  'Bending_Picture_Semi-Transparent_Text': preset(4, () =>
    cells('rows', 0.7, 0.08, {
      image: image('rect', [0, 0, 1, 1]),
      text: all('rect', [0, 0.68, 1, 0.24], { label: 'vennNode1' }),
    }),
  ),
  Bubble_Picture_List: preset(3, () =>
    staged(7, 1.6, (index, count) => {
      // Every second bubble is smaller and hangs lower. The text stands right under its bubble,
      // and 0.52 is about the limit for that: with two items the lower one ends at 0.62 + 0.203 +
      // 0.01 + 0.16 = 0.993.
      const size = Math.min(0.52, 1.35 / count) * (index % 2 ? 0.78 : 1);
      const x = (index + 0.5) / count;
      const y = index % 2 ? 0.62 : 0.3;
      return {
        image: image('ellipse', [x, y, size]),
        text: all('rect', [index / count, y + size / 2 + 0.01, 0.98 / count, 0.16], bare),
      };
    }),
  ),
  Captioned_Pictures: preset(3, () =>
    cells('rows', 1.1, 0.1, {
      frame: plain('rect', [0, 0, 1, 1], { label: 'fgAcc1' }),
      image: image('rect', [0.06, 0.055, 0.88, 0.62]),
      text: all('rect', [0.06, 0.69, 0.88, 0.28], bare),
    }),
  ),
  Circular_Picture_Callout: preset(4, () =>
    staged(7, 1.5, (index, count): Parts => {
      if (index === 0)
        return {
          image: image('ellipse', [0.32, 0.5, 0.96]),
          text: all('rect', [0.12, 0.62, 0.4, 0.22], { label: 'vennNode1' }),
        };
      const rows = Math.max(count - 1, 1);
      // Middles of the rows beside the large picture, which is item 0 and has no row.
      const y = (index - 0.5) / rows;
      const size = Math.min(0.28, 0.86 / rows);
      // Where the large picture ends at this height.
      const edge = 0.32 + Math.sqrt(0.48 ** 2 - (y - 0.5) ** 2) / 1.5;
      // The large picture has a radius of 0.48 of the height, and the root gives half its width at
      // height y; dividing by the ratio 1.5 turns that into a part of the diagram's width. With
      // three items, y is 0.25 for the first small picture and edge is 0.32 + 0.41 / 1.5 = 0.593.
      // The ratio given to staged and this divisor have to change together. The line runs on to
      // the middle of the small picture.
      return {
        rule: rule([edge, y, 0.74 - edge, 0]),
        image: image('ellipse', [0.74, y, size]),
        text: all('rect', [0.85, y - size / 2, 0.15, size], bareLeft),
      };
    }),
  ),
  Framed_Text_Picture: preset(3, () =>
    cells('rows', 0.7, 0.12, {
      image: image('rect', [0, 0, 0.62, 0.76]),
      text: all('rect', [0.48, 0.4, 0.46, 0.52], { label: 'fgAcc1' }),
      corner: plain('halfFrame', [0.88, 0.84, 0.12, 0.16], { label: 'node1', rot: 180, adj: [0.24, 0.24] }),
    }),
  ),
  Hexagon_Cluster: preset(3, () =>
    cells(
      'rows',
      0.75,
      0.02,
      { text: all('hexagon', [0, 0, 0.555, 0.66]), image: image('hexagon', [0.445, 0.34, 0.555, 0.66]) },
      { image: image('hexagon', [0, 0.34, 0.555, 0.66]), text: all('hexagon', [0.445, 0, 0.555, 0.66]) },
    ),
  ),
  Picture_Accent_Blocks: preset(3, () =>
    cells('rows', 0.8, 0.1, {
      image: image('rect', [0.16, 0, 0.84, 0.84]),
      text: all('rect', [0, 0.16, 0.16, 0.84], { rot: 270, params: { autoTxRot: 'none' } }),
    }),
  ),
  Picture_Accent_Process: preset(3, () =>
    cells(
      'row',
      1.05,
      0.2,
      {
        image: image('roundRect', [0, 0, 0.84, 0.72], { adj: [0.1] }),
        text: all('roundRect', [0.16, 0.5, 0.84, 0.5], { adj: [0.1] }),
      },
      null,
      { hasArrows: true },
    ),
  ),
  Picture_Frame: preset(3, () =>
    cells('rows', 0.85, 0.12, {
      frame: plain('frame', [0, 0, 1, 1], { label: 'node1', adj: [0.05] }),
      image: image('rect', [0.08, 0.1, 0.84, 0.6]),
      text: all('rect', [0.08, 0.72, 0.84, 0.2], bare),
    }),
  ),
  Picture_Grid: preset(4, () =>
    cells('rows', 0.85, 0.08, {
      text: all('rect', [0, 0, 1, 0.2], bareLeft),
      image: image('rect', [0, 0.22, 1, 0.78]),
    }),
  ),
  Picture_Lineup: preset(3, () =>
    cells('row', 1.3, 0.1, {
      rule: rule([0, 0, 0, 1]),
      image: image('rect', [0.05, 0, 0.95, 0.6]),
      text: all('rect', [0.05, 0.62, 0.95, 0.38], { label: 'revTx', params: { ...top, parTxLTRAlign: 'l' } }),
    }),
  ),
  Picture_Strips: preset(3, () =>
    cells('rows', 0.34, 0.08, {
      text: all('rect', [0.08, 0.14, 0.92, 0.86], { label: 'fgAcc1', constr: free('l', 0.21) }),
      image: image('rect', [0, 0, 0.24, 0.9], { z: 2 }),
    }),
  ),
  Snapshot_Picture_List: preset(
    2,
    () =>
      cells('column', 3, 0.12, {
        image: image('rect', [0, 0, 0.4, 1]),
        name: title('rect', [0.42, 0, 0.1, 1], { rot: 270, params: { autoTxRot: 'none' } }),
        text: details('rect', [0.54, 0, 0.46, 1], bareLeft),
      }),
    2,
  ),
  Spiral_Picture: preset(4, () => staged(7, 1.618, spiral)),
  Theme_Picture_Accent: preset(4, () =>
    staged(
      7,
      1.6,
      themeTiles(() => false),
    ),
  ),
  Theme_Picture_Alternating_Accent: preset(4, () =>
    staged(
      7,
      1.6,
      themeTiles((index) => index % 2 === 0),
    ),
  ),
  Theme_Picture_Grid: preset(4, () =>
    cells('rows', 1, 0.02, {
      image: image('rect', [0, 0, 1, 0.74]),
      text: all('rect', [0, 0.75, 1, 0.25]),
    }),
  ),
  Title_Picture_Lineup: preset(
    3,
    () =>
      cells('row', 1.25, 0.1, {
        name: title('rect', [0, 0, 1, 0.16]),
        image: image('rect', [0, 0.18, 1, 0.42]),
        text: details('rect', [0, 0.62, 1, 0.38], bareLeft),
      }),
    1,
  ),
  Titled_Picture_Accent_List: preset(
    2,
    () =>
      cells('rows', 0.72, 0.12, {
        name: title('rect', [0.3, 0, 0.7, 0.2], bareLeft),
        text: details('rect', [0.2, 0.22, 0.8, 0.78], { label: 'fgAcc1', constr: free('l', 0.1) }),
        image: image('ellipse', [0.14, 0.24, 0.4], { z: 2 }),
      }),
    1,
  ),
  Titled_Picture_Blocks: preset(
    2,
    () =>
      cells('rows', 0.66, 0.1, {
        name: title('rect', [0, 0, 1, 0.2]),
        image: image('rect', [0, 0.22, 0.42, 0.78]),
        text: details('rect', [0.44, 0.22, 0.56, 0.78]),
      }),
    1,
  ),
  Vertical_Picture_Accent_List: preset(3, () =>
    cells('column', 4.4, 0.14, {
      text: all('homePlate', [0.11, 0, 0.89, 1], { constr: free('l', 0.15) }),
      image: image('ellipse', [0, 0, 0.227, 1], { z: 2 }),
    }),
  ),
  Vertical_Picture_List: preset(3, () =>
    cells('column', null, 0.1, {
      ground: outline('roundRect', [0, 0, 1, 1], { adj: [0.1] }),
      image: image('roundRect', [0.02, 0.1, 0.2, 0.8], { adj: [0.1] }),
      text: all('-rect', [0.24, 0, 0.76, 1], { params: { parTxLTRAlign: 'l' } }),
    }),
  ),
} satisfies Readonly<Record<string, Preset>>;
