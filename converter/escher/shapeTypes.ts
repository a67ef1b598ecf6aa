/** The presets by the numbers that older drawings give to kinds of shapes; blanks are kinds without a preset. */
const names = (
  '- rect roundRect ellipse diamond triangle rtTriangle parallelogram trapezoid hexagon octagon plus star5 rightArrow ' +
  'rightArrow homePlate cube wedgeRoundRectCallout star16 arc line plaque can donut rect rect rect rect rect rect rect ' +
  'rect straightConnector1 bentConnector2 bentConnector3 bentConnector4 bentConnector5 curvedConnector2 ' +
  'curvedConnector3 curvedConnector4 curvedConnector5 callout1 callout2 callout3 accentCallout1 accentCallout2 ' +
  'accentCallout3 borderCallout1 borderCallout2 borderCallout3 accentBorderCallout1 accentBorderCallout2 ' +
  'accentBorderCallout3 ribbon ribbon2 chevron pentagon noSmoking star8 star16 star32 wedgeRectCallout ' +
  'wedgeRoundRectCallout wedgeEllipseCallout wave foldedCorner leftArrow downArrow upArrow leftRightArrow upDownArrow ' +
  'irregularSeal1 irregularSeal2 lightningBolt heart rect quadArrow leftArrowCallout rightArrowCallout upArrowCallout ' +
  'downArrowCallout leftRightArrowCallout upDownArrowCallout quadArrowCallout bevel leftBracket rightBracket leftBrace ' +
  'rightBrace leftUpArrow bentUpArrow bentArrow star24 stripedRightArrow notchedRightArrow blockArc smileyFace ' +
  'verticalScroll horizontalScroll circularArrow circularArrow uturnArrow curvedRightArrow curvedLeftArrow ' +
  'curvedUpArrow curvedDownArrow cloudCallout ellipseRibbon ellipseRibbon2 flowChartProcess flowChartDecision ' +
  'flowChartInputOutput flowChartPredefinedProcess flowChartInternalStorage flowChartDocument flowChartMultidocument ' +
  'flowChartTerminator flowChartPreparation flowChartManualInput flowChartManualOperation flowChartConnector ' +
  'flowChartPunchedCard flowChartPunchedTape flowChartSummingJunction flowChartOr flowChartCollate flowChartSort ' +
  'flowChartExtract flowChartMerge flowChartOfflineStorage flowChartOnlineStorage flowChartMagneticTape ' +
  'flowChartMagneticDisk flowChartMagneticDrum flowChartDisplay flowChartDelay'
).split(' ');

/**
 * The first name belongs to kind 176 and the last to 202. As the place alone ties a name to its
 * kind, a name added or removed in the middle would shift all that follow.
 */
const laterNames = (
  'flowChartAlternateProcess flowChartOffpageConnector callout1 accentCallout1 borderCallout1 accentBorderCallout1 ' +
  'leftRightUpArrow sun moon bracketPair bracePair star4 doubleWave actionButtonBlank actionButtonHome ' +
  'actionButtonHelp actionButtonInformation actionButtonForwardNext actionButtonBackPrevious actionButtonEnd ' +
  'actionButtonBeginning actionButtonReturn actionButtonDocument actionButtonSound actionButtonMovie rect rect'
).split(' ');

/**
 * The first table ends at 135. Kinds 136 to 175, the bent letters, are in neither table and so
 * have no preset.
 */
const firstLater = 176;

/**
 * Kinds that need treatment of their own. The last connector and the last kind of letters belong
 * to their ranges.
 */
export const ShapeType = {
  trapezoid: 8,
  arc: 19,
  line: 20,
  straightConnector: 32,
  lastConnector: 40,
  picture: 75,
  firstArt: 136,
  lastArt: 175,
  control: 201,
  textBox: 202,
} as const;

/** The preset of a kind of shapes; nothing for free forms. */
export function presetOf(type: number): string | undefined {
  // Kind 183 is the eighth later name, sun. Numbers past either table give undefined, just as the
  // blank does.
  const name = type >= firstLater ? laterNames[type - firstLater] : names[type];
  return name === '-' ? undefined : name;
}

/**
 * One name for each kind from 136 to 175, in that order.
 */
const artNames = (
  'textPlain textStop textTriangle textTriangleInverted textChevron textChevronInverted textRingInside textRingOutside ' +
  'textArchUp textArchDown textCircle textButton textArchUpPour textArchDownPour textCirclePour textButtonPour ' +
  'textCurveUp textCurveDown textCascadeUp textCascadeDown textWave1 textWave2 textDoubleWave1 textWave4 textInflate ' +
  'textDeflate textInflateBottom textDeflateBottom textInflateTop textDeflateTop textDeflateInflate ' +
  'textDeflateInflateDeflate textFadeRight textFadeLeft textFadeUp textFadeDown textSlantUp textSlantDown textCanUp ' +
  'textCanDown'
).split(' ');

/** The form into which letters are bent that are a shape of their own. */
export const artFormOf = (type: number): string | undefined => artNames[type - ShapeType.firstArt];

/** Turns adjust values, as shares of the old grid, into those of the preset; w and h are the sides by the shorter one. */
type Adjust = (values: readonly number[], w: number, h: number) => number[];

/**
 * For presets that measure the value in the same way as the old grid: 5400 of 21,600 is 0.25 and
 * stays so.
 */
const same: Adjust = ([a = 0]) => [a];
/**
 * The old share is of the full width, the new one of the shorter side. On a shape of 200 by 100, w
 * is 2, so 0.25 becomes 0.5.
 */
const byWidth: Adjust = ([a = 0], w) => [a * w];
const byHeight: Adjust = ([a = 0], _w, h) => [a * h];
/**
 * The old value is counted from the left edge, the new one from the right: 16,200 is 0.75, and on
 * a square that leaves 0.25.
 */
const fromEnd: Adjust = ([a = 0], w) => [(1 - a) * w];
/**
 * The old value is a distance from the edge, the new one from the centre: 2700 is 0.125 and
 * becomes 0.375.
 */
const fromMiddle: Adjust = ([a = 0]) => [0.5 - a];
/**
 * The tip of a callout, counted from the centre instead of the top left corner. The default 1350,
 * 25,920 becomes -0.4375, 0.7: left of the middle and below the shape.
 */
const tip: Adjust = ([x = 0, y = 0]) => [x - 0.5, y - 0.5];
/**
 * Old callouts list x before y and begin at the tip; the new ones list y before x and begin at the
 * box. Reversing the whole list settles both. It is copied first because the input is read-only.
 */
const turnedRound: Adjust = (values) => [...values].reverse();
/**
 * Only the depth of the curls depends on the sides; the place of the point is a share of the
 * height in both forms.
 */
const brace: Adjust = ([a = 0, b = 0], _w, h) => [a * h, b];

/**
 * A box with arrows: where the box ends, the half of the head begins, the head ends and the shaft begins. The new form has
 * the widths of shaft and head, the length of the head and the part of the box.
 */
const callout =
  (isDown: boolean, boxOf: (end: number) => number, isFromEnd = false): Adjust =>
  ([box = 0, edge = 0, end = 0, shaft = 0], w, h) => {
    // Along is the way the arrow points. Lengths of the head scale with that side, widths of shaft
    // and head with the other.
    const [along, across] = isDown ? [h, w] : [w, h];
    // The edges of shaft and head are counted from the side, so widths come from what is left to
    // the middle. For kind 77 on a square, 7200, 5400, 3600, 8100 give 0.25, 0.25, 0.1667 and
    // 0.6667.
    return [(1 - 2 * shaft) * across, (0.5 - edge) * across, (isFromEnd ? 1 - end : end) * along, boxOf(box)];
  };
/**
 * How much the box takes up: here it runs from the old value to the far side.
 */
const toStart = (end: number): number => 1 - end;
/**
 * Here it runs from the near side to the old value.
 */
const toEnd = (end: number): number => end;
/**
 * Here it lies between two arrows, so the same piece is lost on both sides: 5400 leaves 0.5.
 */
const between = (end: number): number => 1 - 2 * end;

/** The values that a shape has without a word of its own, and their new form. */
const adjusts: Readonly<Record<number, readonly [defaults: readonly number[], adjust: Adjust]>> = {
  2: [[3600], same],
  5: [[10_800], same],
  7: [[5400], byWidth],
  8: [[5400], byWidth],
  9: [[5400], byWidth],
  10: [[6326], same],
  11: [[5400], same],
  13: [[16_200, 5400], ([a = 0, b = 0], w) => [1 - 2 * b, (1 - a) * w]],
  15: [[16_200], fromEnd],
  16: [[5400], same],
  21: [[3600], same],
  22: [[5400], byHeight],
  23: [[5400], same],
  34: [[10_800], same],
  35: [[10_800, 10_800], ([a = 0, b = 0]) => [a, b]],
  36: [[10_800, 10_800, 10_800], (values) => [...values]],
  38: [[10_800], same],
  39: [[10_800, 10_800], ([a = 0, b = 0]) => [a, b]],
  40: [[10_800, 10_800, 10_800], (values) => [...values]],
  55: [[16_200], fromEnd],
  57: [[2700], same],
  58: [[2538], fromMiddle],
  59: [[2700], fromMiddle],
  60: [[2700], fromMiddle],
  61: [[1350, 25_920], tip],
  62: [[1350, 25_920], (values, w, h) => [...tip(values, w, h), 1 / 6]],
  63: [[1350, 25_920], tip],
  64: [[2809, 10_800], ([a = 0, b = 0]) => [a, b - 0.5]],
  65: [[18_900], ([a = 0]) => [1 - a]],
  66: [[5400, 5400], ([a = 0, b = 0], w) => [1 - 2 * b, a * w]],
  67: [[16_200, 5400], ([a = 0, b = 0], _w, h) => [1 - 2 * b, (1 - a) * h]],
  68: [[5400, 5400], ([a = 0, b = 0], _w, h) => [1 - 2 * b, a * h]],
  69: [[4320, 5400], ([a = 0, b = 0], w) => [1 - 2 * b, a * w]],
  70: [[5400, 4320], ([a = 0, b = 0], _w, h) => [1 - 2 * a, b * h]],
  76: [[6480, 8640, 4320], ([head = 0, shaft = 0, end = 0]) => [1 - 2 * shaft, 0.5 - head, end]],
  77: [[7200, 5400, 3600, 8100], callout(false, toStart)],
  78: [[14_400, 5400, 18_000, 8100], callout(false, toEnd, true)],
  79: [[7200, 5400, 3600, 8100], callout(true, toStart)],
  80: [[14_400, 5400, 18_000, 8100], callout(true, toEnd, true)],
  81: [[5400, 5400, 2700, 8100], callout(false, between)],
  82: [[5400, 5400, 2700, 8100], callout(true, between)],
  83: [[5400, 8100, 2700, 9450], callout(false, between)],
  84: [[2700], same],
  85: [[1800], byHeight],
  86: [[1800], byHeight],
  87: [[1800, 10_800], brace],
  88: [[1800, 10_800], brace],
  92: [[2700], fromMiddle],
  93: [[16_200, 5400], ([a = 0, b = 0], w) => [1 - 2 * b, (1 - a) * w]],
  94: [[16_200, 5400], ([a = 0, b = 0], w) => [1 - 2 * b, (1 - a) * w]],
  96: [[17_520], ([a = 0]) => [a - 16_515 / 21_600]],
  97: [[2700], same],
  98: [[2700], same],
  106: [[1350, 25_920], tip],
  183: [[5400], same],
  184: [[10_800], same],
  185: [[3700], same],
  186: [[1800], same],
  187: [[8100], fromMiddle],
  188: [[1404, 10_800], ([a = 0, b = 0]) => [a, b - 0.5]],
};

/**
 * Defaults by the digit at the end of the callout's name, as x and y pairs from the tip to the
 * box. A digit more means one more bend and thus one more pair.
 */
const calloutValues: Readonly<Record<number, readonly number[]>> = {
  1: [-8280, 24_300, -1800, 4050],
  2: [-10_080, 24_300, -3600, 4050, -1800, 4050],
  3: [23_400, 24_400, 25_200, 21_600, 25_200, 4050, 23_400, 4050],
};

const grid = 21_600;

/** The adjust values of a preset, in 100,000ths and by their names: the usual ones of old drawings are others than now. */
export function adjustsOf(
  type: number,
  given: readonly (number | undefined)[],
  width: number,
  height: number,
): [name: string, value: number][] {
  // The name decides before the kind does, so kinds 41 and 178, both callout1, share their
  // defaults. Callouts without a digit, such as wedgeRectCallout, are looked up by kind.
  const bends = /allout(\d)$/.exec(presetOf(type) ?? '')?.[1];
  const [defaults, adjust] = bends ? [calloutValues[Number(bends)]!, turnedRound] : (adjusts[type] ?? []);
  // Without an entry no values are written, and the preset keeps its own defaults.
  if (!defaults || !adjust) return [];
  // A shape with a side of zero must not lead to a division by zero.
  const shorter = Math.min(width, height) || 1;
  // Each missing value is filled in by itself, and given values beyond the defaults are ignored.
  const values = defaults.map((value, index) => (given[index] ?? value) / grid);
  // Presets with a single value call it adj, those with several adj1, adj2 and so on. Connectors
  // count even a single one.
  const isCounted = defaults.length > 1 || (type >= ShapeType.straightConnector && type <= ShapeType.lastConnector);
  return adjust(values, width / shorter, height / shorter).map((value, index) => [
    isCounted ? `adj${index + 1}` : 'adj',
    Math.round(value * 100_000),
  ]);
}
