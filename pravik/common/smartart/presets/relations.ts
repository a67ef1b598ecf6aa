/*
 * Builds presets whose items are opposed, nested or grouped around a middle. A preset wraps a
 * function that makes its layout when called, through staged or radial. The callback given to
 * staged returns the parts of one item from its index and the number of items; a second callback
 * gives the parts that stand there once. Places are fractions of the diagram: four numbers are
 * left, top, width and height, three are a centre and a size.
 */
import { type Preset, preset, radial } from './families.ts';
import { all, bareLeft, column, details, image, outline, type Parts, plain, rule, staged, title } from './parts.ts';

// How things belong together: against each other, within each other, around a middle.

const top = { txAnchorVert: 't' };

/** Two items on both sides. */
const pair = (
  partsOf: (isSecond: boolean) => Parts,
  ground: Parts = {},
  ratio: number | null = null,
): ReturnType<typeof staged> =>
  staged(
    2,
    ratio,
    (index) => partsOf(index === 1),
    () => ground,
  );

const arrowText = { params: { parTxLTRAlign: 'ctr' } };

/** Arrows to the middle, or away from it: two against each other, more of them all around. */
const arrowsAround = (isInward: boolean): ReturnType<typeof staged> =>
  staged(7, 1.4, (index, count) => {
    // With fewer than three items the arrows lie on one line. Inward, the first gets rightArrow at
    // the left edge and the second leftArrow from 0.51, so their tips meet; outward, the
    // comparison swaps the two shapes and the places stay.
    if (count < 3) {
      const isSecond = index === 1;
      const shape = isSecond === isInward ? 'leftArrow' : 'rightArrow';
      return { arrow: all(shape, [isSecond ? 0.51 : 0, 0.15, 0.49, 0.7], arrowText) };
    }
    // The first arrow stands at the top: index 0 gives -90 degrees, and since y grows downwards
    // the others follow clockwise, with four items at 0, 90 and 180.
    const turn = (360 * index) / count - 90;
    const angle = (turn * Math.PI) / 180;
    const size = count < 5 ? 0.4 : 0.34;
    // An arrow of size 0.34 has its centre 0.33 from the middle, so that it just reaches the edge.
    // The horizontal part is divided by 1.4, the ratio of the diagram, or the circle would become
    // an ellipse.
    const away = 0.5 - size / 2;
    // A rightArrow at the top has turn -90. Inward, 540 is added and the rest by 360 is 90, which
    // points down to the middle; outward it is 270, which points up. The additions also keep the
    // remainder from being negative.
    return {
      arrow: all('rightArrow', [0.5 + (away * Math.cos(angle)) / 1.4, 0.5 + away * Math.sin(angle), size], {
        rot: (turn + (isInward ? 540 : 360)) % 360,
        params: { ...arrowText.params, autoTxRot: 'grav' },
      }),
    };
  });

/** A circle with the items around its right side. */
const besideCircle = (hasPictures: boolean): ReturnType<typeof staged> =>
  staged(
    7,
    1.6,
    (index, count) => {
      // Items spread from -50 to 50 degrees, three of them at -50, 0 and 50. A single item is set
      // to 0, because its count would make the divisor zero.
      const turn = ((count === 1 ? 0 : -50 + (100 * index) / (count - 1)) * Math.PI) / 180;
      // Up to three balls have the full 0.28; from four on they share 0.85 of the height, which
      // gives 0.12 for seven.
      const size = Math.min(0.28, 0.85 / count);
      const [x, y] = [0.16 + 0.36 * Math.cos(turn), 0.5 + 0.45 * Math.sin(turn)];
      return {
        ball: hasPictures
          ? image('ellipse', [x, y, size], { z: 1 })
          : title('ellipse', [x, y, size], { label: 'node1' }),
        text: (hasPictures ? all : details)(
          'rect',
          [x + size * 0.34, y - size / 2, 0.94 - x - size * 0.34, size],
          bareLeft,
        ),
      };
    },
    () => ({
      middle: hasPictures ? image('ellipse', [0.2, 0.5, 0.56]) : plain('ellipse', [0.2, 0.5, 0.56], { label: 'node1' }),
    }),
  );

export const relations = {
  Balance: preset(
    2,
    () =>
      pair(
        (isSecond) => ({
          name: title('roundRect', [isSecond ? 0.55 : 0.13, 0, 0.32, 0.16]),
          list: column('roundRect', [isSecond ? 0.55 : 0.13, 0.22, 0.32, 0.52], { label: 'node1' }),
        }),
        {
          beam: plain('rect', [0.08, 0.77, 0.84, 0.035]),
          foot: plain('triangle', [0.44, 0.81, 0.12, 0.19]),
        },
        1.3,
      ),
    3,
  ),
  Counterbalance_Arrows: preset(2, () =>
    pair((isSecond) => ({
      arrow: plain(isSecond ? 'downArrow' : 'upArrow', [isSecond ? 0.16 : 0.02, isSecond ? 0.52 : 0, 0.26, 0.48], {
        label: 'node1',
      }),
      text: all('rect', [isSecond ? 0.46 : 0.32, isSecond ? 0.52 : 0, 0.54, 0.48], bareLeft),
    })),
  ),
  Converging_Arrows: preset(2, () => arrowsAround(true)),
  Diverging_Arrows: preset(2, () => arrowsAround(false)),
  Opposing_Arrows: preset(2, () =>
    pair((isSecond) => ({
      arrow: all(isSecond ? 'downArrow' : 'upArrow', [isSecond ? 0.55 : 0.1, isSecond ? 0.1 : 0, 0.35, 0.9]),
    })),
  ),
  Opposing_Ideas: preset(
    2,
    () =>
      pair(
        (isSecond) => ({
          arrow: title(isSecond ? 'leftArrow' : 'rightArrow', [isSecond ? 0.86 : 0, isSecond ? 0.2 : 0, 0.14, 0.8], {
            rot: 270,
            params: { autoTxRot: 'none' },
          }),
          text: details('rect', [isSecond ? 0.52 : 0.18, 0.2, 0.3, 0.6], bareLeft),
        }),
        {
          ground: plain('roundRect', [0.16, 0.12, 0.68, 0.76], { adj: [0.1] }),
          rule: rule([0.5, 0.2, 0, 0.6]),
        },
      ),
    1,
  ),
  Plus_and_Minus: preset(2, () =>
    pair(
      (isSecond) => ({
        sign: plain(isSecond ? 'mathMinus' : 'mathPlus', [isSecond ? 0.88 : 0.1, 0.14, 0.26], {
          label: 'node1',
          z: 20,
        }),
        text: all('rect', [isSecond ? 0.52 : 0.12, 0.26, 0.36, 0.66], {
          label: 'revTx',
          params: { ...top, parTxLTRAlign: 'l' },
        }),
      }),
      {
        ground: plain('rect', [0.06, 0.1, 0.88, 0.88]),
        rule: rule([0.5, 0.26, 0, 0.66]),
      },
      1.5,
    ),
  ),
  Arrow_Ribbon: preset(2, () =>
    pair(
      (isSecond) => ({ text: all('-rect', [isSecond ? 0.5 : 0.13, isSecond ? 0.42 : 0.2, 0.37, 0.38]) }),
      { ribbon: plain('leftRightRibbon', [0, 0.05, 1, 0.9], { label: 'node1' }) },
      2.2,
    ),
  ),

  Converging_Radial: preset(
    1,
    () =>
      radial(
        0.5,
        { label: 'parChTrans1D2', params: { dim: '1D', begSty: 'arr', endSty: 'noArr' }, constr: [] },
        { shape: 'roundRect', constr: ['h = w * 0.8'] },
      ),
    3,
  ),
  Radial_Cluster: preset(
    1,
    () =>
      radial(
        0.35,
        { label: 'parChTrans1D2', params: { dim: '1D', endSty: 'noArr' }, constr: [] },
        { shape: 'roundRect', constr: ['h = w'] },
        { centre: 'roundRect', size: 0.7 },
      ),
    3,
  ),
  Circle_Relationship: preset(1, () => radial(0.05, null, { label: 'node2' }, { size: 0.45 }), 5),
  Radial_Venn: preset(1, () => radial(-0.22, null, { label: 'vennNode1' }, { size: 0.6, label: 'vennNode1' }), 4),
  Hexagon_Radial: preset(
    1,
    () => radial(-0.04, null, { shape: 'hexagon', constr: ['h = w * 0.86'] }, { centre: 'hexagon', size: 0.8 }),
    6,
  ),
  Radial_List: preset(3, () => besideCircle(false), 2),
  Radial_Picture_List: preset(3, () => besideCircle(true)),

  Interconnected_Rings: preset(5, () =>
    staged(7, 1.8, (index, count) => {
      // Up to five rings keep a distance of 0.17; seven share 0.68 and get about 0.113. The lower
      // bound of 1 avoids a division by zero for a single ring.
      const step = Math.min(0.17, 0.68 / Math.max(count - 1, 1));
      const x = 0.5 + step * (index - (count - 1) / 2);
      return { ring: all('ellipse', [x, index % 2 ? 0.67 : 0.33, 0.54], { label: 'vennNode1' }) };
    }),
  ),
  Nested_Target: preset(3, () =>
    staged(4, 1.4, (index, count) => {
      // Going one box inwards moves the top down by a whole step, which leaves a strip for the
      // name, but left, right and bottom by 0.04. With four items the last box runs from 0.5625 to
      // 0.88.
      const step = 0.75 / count;
      return {
        box: outline('roundRect', [index * 0.04, index * step, 1 - index * 0.08, 1 - index * (step + 0.04)], {
          adj: [0.06],
        }),
        name: title('-rect', [0.02 + index * 0.04, index * step, 0.96 - index * 0.08, step], {
          params: { parTxLTRAlign: 'l' },
        }),
      };
    }),
  ),
  Stacked_Venn: preset(4, () =>
    staged(7, 1, (index, count) => {
      // The rings share their lowest point at 1, as the centre is half a size above it. With four
      // items the sizes are 1, 0.8, 0.6 and 0.4, and the texts stand in the strips that stay free
      // at the top.
      const size = 1 - (0.8 * index) / count;
      return {
        ring: outline('ellipse', [0.5, 1 - size / 2, size], { label: 'vennNode1' }),
        text: all('-rect', [0.5 - size * 0.22, 1 - size * 0.98, size * 0.44, 0.62 / count]),
      };
    }),
  ),
  Tabbed_Arc: preset(3, () =>
    staged(7, 1.5, (index, count) => {
      // The fan is centred on 0 and covers at most 100 degrees: two tabs stand at -25 and 25,
      // three at -50, 0 and 50, seven about 16.7 apart.
      const turn = Math.min(50, 100 / Math.max(count - 1, 1)) * (index - (count - 1) / 2);
      const angle = (turn * Math.PI) / 180;
      const width = Math.min(0.3, 0.85 / count);
      const [x, y] = [0.5 + 0.38 * Math.sin(angle), 0.72 - 0.48 * Math.cos(angle)];
      return { tab: all('round2SameRect', [x - width / 2, y - 0.12, width, 0.24], { rot: turn }) };
    }),
  ),

  Grid_Matrix: preset(4, () =>
    staged(
      4,
      1,
      (index) => ({ tile: all('roundRect', [index % 2 ? 0.52 : 0.08, index > 1 ? 0.52 : 0.08, 0.4, 0.4]) }),
      () => ({ arrows: plain('quadArrow', [0, 0, 1, 1], { adj: [0.02, 0.04, 0.05] }) }),
    ),
  ),
  Segmented_Pyramid: preset(4, () =>
    staged(9, 1.15, (index, count) => {
      const rows = Math.ceil(Math.sqrt(count));
      const line = Math.floor(Math.sqrt(index));
      const at = index - line * line;
      const isDown = at % 2 === 1;
      const width = 1 / rows;
      return {
        part: all('triangle', [0.5 - ((line + 1 - at) * width) / 2, line / rows, width * 0.98, 0.98 / rows], {
          rot: isDown ? 180 : 0,
        }),
      };
    }),
  ),
} satisfies Readonly<Record<string, Preset>>;
