/*
 * Turns the name of an art border into outlines that can be filled. The tables hold the pictures
 * as short texts; artPicture finds the text for a name, cuts it into shapes and has readShape turn
 * each into path steps, taken from a preset geometry by a tracer that notes calls instead of
 * painting. In drawBorder.ts, drawArt replays these steps for each tile, scaled from the square to
 * the width of the border. Finished pictures stay in one map, so the search and the geometries are
 * needed only the first time a name is asked for.
 */
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { PathTracer } from '../../../common/shapes/geometry/painter.ts';
import { CreateGeometry } from '../../../common/shapes/geometry/presets.ts';

// Borders that are rows of pictures. Each picture is made of preset shapes in a square of 100 units: the shape, its colour as
// three digits ("." for that of the border), its left and upper edge, its width and its height.

const balloons =
  'ellipse c22 4 8 34 44,ellipse 26b 33 2 34 44,ellipse fb0 62 10 34 44,rect 666 20 52 3 44,rect 666 49 46 3 50,rect 666 78 54 3 42';
/**
 * The stem spans the whole width, from 0 to 100, so that in a picture that runs on it meets the
 * stem of the next tile. The leaves touch it: one ends at 46, the other begins at 54.
 */
const branch = 'rect 583 0 46 100 8,ellipse 583 10 14 28 32,ellipse 583 52 54 28 32';
const checks = 'rect . 0 0 50 50,rect . 50 50 50 50';
/**
 * The petals leave a gap between 48 and 52. The middle, from 36 to 64, comes last because it has
 * to cover that gap and the inner ends of the petals.
 */
const flower = (petals: string, middle: string): string =>
  `ellipse ${petals} 32 4 36 44,ellipse ${petals} 32 52 36 44,ellipse ${petals} 4 32 44 36,ellipse ${petals} 52 32 44 36,ellipse ${middle} 36 36 28 28`;
const globe = 'ellipse 28c 8 8 84 84,cloud 4a5 18 20 40 36,cloud 4a5 48 50 34 28';
const house = 'triangle a33 6 8 88 44,rect da6 16 50 68 42,rect 642 42 62 18 30';
const pin = 'teardrop c22 20 8 56 56,rect 777 46 50 6 44';
/**
 * The legs start at 66 although the body reaches down to 72, so no gap opens between them. Callers
 * append arms or a hat, which then lie over the figure.
 */
const person = (color: string): string =>
  `ellipse ${color} 36 4 28 28,trapezoid ${color} 28 34 44 38,rect ${color} 34 66 12 30,rect ${color} 54 66 12 30`;
const palm = (trunk: string, leaves: string): string =>
  `rect ${trunk} 46 36 9 58,moon ${leaves} 14 10 30 44,star7 ${leaves} 18 2 66 50`;
const snow = 'mathMultiply . 2 2 96 96,rect . 46 8 8 84,rect . 8 46 84 8';
const tree = 'triangle 273 26 4 48 40,triangle 273 18 24 64 42,triangle 273 10 46 80 38,rect 742 44 84 12 14';
const triangle = 'triangle . 8 12 84 76';

/** Names, and what stands for them. A "~" marks what runs on from tile to tile, and turns with the side of the frame. */
const drawings: readonly (readonly [names: string, picture: string])[] = [
  ['apples', 'ellipse c22 12 28 48 66,ellipse c22 40 28 48 66,rect 642 47 10 7 26,teardrop 393 54 8 26 18'],
  ['archedScallops decoArch', '~blockArc . 0 16 100 150'],
  ['decoArchColor', '~blockArc 36b 0 16 100 150,ellipse fb0 36 58 28 28'],
  ['babyPacifier', 'ellipse fc8 36 4 28 34,ellipse 58c 14 32 72 24,donut e7a 28 50 44 44'],
  ['babyRattle', 'ellipse e7a 26 2 48 44,rect 58c 46 44 8 32,donut 58c 34 70 32 28'],
  ['balloons3Colors', balloons],
  ['balloonsHotAir', 'ellipse e52 16 2 68 66,flowChartManualOperation 843 36 74 28 22,ellipse fb0 40 2 20 66'],
  ['basicBlackDashes', '~rect . 10 34 80 32'],
  ['basicBlackDots', 'ellipse . 22 22 56 56'],
  ['basicBlackSquares', 'rect . 20 20 60 60'],
  ['basicWhiteDashes couponCutoutDashes', '~frame . 10 32 80 36'],
  ['basicWhiteDots couponCutoutDots', 'donut . 18 18 64 64'],
  ['basicWhiteSquares', 'frame . 18 18 64 64'],
  ['bats scaredCat', 'star4 . 0 18 100 56,ellipse . 40 24 20 38'],
  [
    'birds birdsFlight shorebirdTracks',
    'chevron . 38 20 24 24,rect . 8 24 36 8,rect . 56 24 36 8,ellipse . 42 26 16 40',
  ],
  ['cabins houseFunky', house],
  ['cakeSlice', 'rtTriangle eb8 8 20 84 40,rect fdc 8 58 84 12,rect b64 8 70 84 18,ellipse c22 12 8 20 20'],
  ['candyCorn', 'triangle fff 36 6 28 26,trapezoid f82 24 32 52 30,trapezoid fc2 12 62 76 28'],
  ['celticKnotwork chainLink twistedLines1 twistedLines2', '~donut . 0 20 62 60,donut . 50 20 62 60'],
  ['certificateBanner', '~ellipse . 2 24 30 52,frame . 18 20 64 60,ellipse . 68 24 30 52'],
  ['champagneBottle', 'rect 253 42 4 16 36,roundRect 253 30 34 40 62,rect fd8 32 54 36 20'],
  ['checkedBarBlack checkered', checks],
  ['checkedBarColor', 'rect 36b 0 0 50 50,rect c33 50 50 50 50,rect fb0 50 0 50 50'],
  ['christmasTree', `${tree},star5 fb0 38 0 24 20,ellipse c22 32 56 12 12,ellipse 26b 56 68 12 12`],
  ['trees', tree],
  ['circlesLines', '~rect . 0 46 100 8,ellipse . 28 28 44 44'],
  ['circlesRectangles', '~ellipse . 4 28 44 44,rect . 54 28 42 44'],
  ['classicalWave waveline', '~wave . 0 28 100 44'],
  ['clocks', 'donut . 6 6 88 88,rect . 47 22 6 32,rect . 50 48 24 6'],
  ['compass', 'star4 . 4 4 92 92'],
  [
    'confetti',
    'rect c22 8 12 18 14,rect 26b 60 6 14 18,rect fb0 34 42 18 14,rect 393 70 60 18 14,rect c3a 12 70 14 18',
  ],
  [
    'confettiGrays',
    'rect 888 8 12 18 14,rect bbb 60 6 14 18,rect 555 34 42 18 14,rect 999 70 60 18 14,rect ccc 12 70 14 18',
  ],
  [
    'confettiOutline confettiWhite',
    'frame . 6 10 24 22,frame . 58 4 24 22,frame . 34 42 24 22,frame . 68 68 24 22,frame . 8 70 24 22',
  ],
  ['confettiStreamers', 'wave c22 4 10 60 18,wave 26b 36 40 60 18,wave fb0 4 70 60 18'],
  ['cornerTriangles', '~rtTriangle . 4 4 92 92'],
  ['crazyMaze', '~rect . 0 10 100 9,rect . 0 82 100 9,rect . 20 10 9 56,rect . 70 34 9 56,rect . 44 34 9 32'],
  [
    'creaturesButterfly',
    'ellipse 94b 6 10 40 44,ellipse 94b 54 10 40 44,ellipse c6d 14 50 32 38,ellipse c6d 54 50 32 38,ellipse 222 46 12 8 74',
  ],
  ['creaturesFish', 'ellipse 38b 4 28 66 44,flowChartMerge 38b 60 30 36 40,ellipse fff 14 40 8 8'],
  [
    'creaturesInsects',
    'ellipse . 34 30 32 56,ellipse . 38 12 24 22,rect . 12 44 76 5,rect . 12 58 76 5,rect . 12 72 76 5',
  ],
  [
    'creaturesLadyBug',
    'ellipse 222 34 6 32 28,ellipse c22 14 20 72 72,rect 222 48 20 4 72,ellipse 222 26 40 14 14,ellipse 222 60 40 14 14,ellipse 222 28 64 14 14,ellipse 222 58 64 14 14',
  ],
  ['crossStitch xIllusions', 'mathMultiply . 0 0 100 100'],
  ['cup flowersTeacup', 'donut 36b 58 30 36 36,flowChartDelay 36b 10 26 60 50,rect 36b 4 82 76 8'],
  ['decoBlocks mosaic', '~rect . 4 4 42 42,rect . 54 54 42 42,frame . 54 4 42 42,frame . 4 54 42 42'],
  ['diamondsGray', 'diamond 999 8 8 84 84'],
  ['doubleD', 'flowChartDelay . 6 10 40 80,flowChartDelay . 52 10 40 80'],
  ['doubleDiamonds', 'diamond . 4 4 92 92,diamond fff 20 20 60 60,diamond . 32 32 36 36'],
  ['earth1 earth2 earth3', globe],
  ['eclipsingSquares1 eclipsingSquares2 shadowedSquares', 'rect 999 28 28 62 62,rect . 10 10 62 62'],
  ['eggsBlack ovals', 'ellipse . 22 6 56 88'],
  ['fans', '~pieWedge . 6 10 84 80'],
  [
    'film',
    '~rect 222 0 8 100 84,rect fff 10 32 80 36,rect fff 8 14 14 11,rect fff 42 14 14 11,rect fff 76 14 14 11,rect fff 8 75 14 11,rect fff 42 75 14 11,rect fff 76 75 14 11',
  ],
  ['firecrackers', 'rect c22 32 34 36 58,rect 642 48 16 4 20,star8 fb0 36 0 28 26'],
  ['flowersBlockPrint flowersModern1 flowersModern2', flower('.', 'fff')],
  [
    'flowersDaisies whiteFlowers',
    `${flower('999', '999')},${flower('fff', 'fb0').replace(/(\d+) (\d+) 36 44/g, '$1 $2 33 42')}`,
  ],
  ['flowersPansy', flower('73a', 'fb0')],
  ['flowersRedRose flowersRoses poinsettias', `teardrop 373 58 58 34 34,${flower('c23', '812')}`],
  ['flowersTiny', 'ellipse . 42 24 16 20,ellipse . 42 56 16 20,ellipse . 24 42 20 16,ellipse . 56 42 20 16'],
  ['gems', 'hexagon 39b 8 16 84 68,diamond 8df 28 26 44 48'],
  ['gingerbreadMan', `${person('a63')},rect a63 14 38 72 14`],
  ['people peopleWaving', `${person('.')},rect . 14 38 72 10`],
  ['peopleHats', `${person('.')},rect . 28 6 44 6,rect . 38 0 24 10`],
  [
    'gradient',
    '~rect 222 0 0 100 20,rect 555 0 20 100 20,rect 888 0 40 100 20,rect bbb 0 60 100 20,rect ddd 0 80 100 20',
  ],
  ['handmade1 handmade2', '~wave . 0 8 100 26,wave . 0 64 100 26,ellipse . 40 40 20 20'],
  ['heartBalloon', 'heart c23 10 4 80 68,rect 666 48 70 4 30'],
  ['heartGray', 'heart 999 8 10 84 80'],
  ['hearts', 'heart c23 8 10 84 80'],
  ['heebieJeebies zigZagStitch', '~mathMultiply . 0 10 60 80,mathMultiply . 46 10 60 80'],
  ['holly', 'star8 273 2 10 60 50,star8 273 38 10 60 50,ellipse c22 34 50 20 20,ellipse c22 50 58 20 20'],
  ['hypnotic', 'donut . 2 2 96 96,ellipse . 30 30 40 40'],
  ['rings', 'donut . 4 4 92 92'],
  ['iceCreamCones', 'flowChartMerge c84 24 44 52 54,ellipse e9a 22 6 56 50'],
  ['lightBulb', 'ellipse fd4 18 4 64 64,rect 888 36 66 28 24'],
  ['lightning1 lightning2', 'lightningBolt . 6 4 88 92'],
  ['mapPins pushPinNote1 pushPinNote2', pin],
  ['mapleLeaf', 'star7 c52 6 2 88 78,rect 842 47 70 6 28'],
  ['mapleMuffins', 'flowChartManualOperation b73 20 50 60 42,cloud 842 12 14 76 46'],
  ['marquee', 'ellipse . 6 6 38 38,ellipse . 56 6 38 38,ellipse . 6 56 38 38,ellipse . 56 56 38 38'],
  ['marqueeToothed postageStamp', '~rect . 0 24 100 52,rect . 8 8 34 84,rect . 58 8 34 84'],
  ['moons', 'moon . 26 6 48 88'],
  [
    'musicNotes',
    'ellipse . 10 66 30 24,ellipse . 58 58 30 24,rect . 34 14 6 64,rect . 82 8 6 62,parallelogram . 34 8 54 14',
  ],
  ['northwest southwest', '~diamond c63 4 4 92 92,plus 36b 26 26 48 48'],
  ['seattle', `triangle 368 4 30 92 62,triangle fff 36 30 28 20`],
  [
    'packages',
    'rect 36b 10 24 80 68,rect fb0 44 24 12 68,rect fb0 10 50 80 12,ellipse fb0 26 8 24 18,ellipse fb0 50 8 24 18',
  ],
  ['palmsBlack', palm('.', '.')],
  ['palmsColor', palm('853', '283')],
  ['paperClips', 'roundRect . 30 4 40 92,roundRect fff 38 12 24 76,roundRect . 42 22 16 56,roundRect fff 47 28 6 44'],
  ['papyrus', '~rect b85 0 0 100 100,rect da7 0 12 100 12,rect da7 0 44 100 12,rect da7 0 76 100 12'],
  ['partyFavor', 'triangle c3a 16 20 68 74,star8 fb0 36 0 28 28'],
  ['partyGlass', 'flowChartMerge 7bd 14 8 72 48,rect 777 47 50 6 36,rect 777 28 86 44 8'],
  ['pencils', '~homePlate fb0 14 34 78 32,rect e7a 4 34 14 32'],
  ['pumpkin1', 'ellipse e72 6 28 50 62,ellipse e72 44 28 50 62,ellipse f93 30 26 40 66,rect 373 46 10 9 20'],
  ['pyramids pyramidsAbove triangles triangle1 triangle2', triangle],
  ['quadrants', '~pieWedge . 2 2 46 46,rect . 52 52 46 46'],
  ['safari', '~wave 642 0 4 100 24,wave 642 0 38 100 24,wave 642 0 72 100 24'],
  ['sawtooth sharksTeeth zigZag', '~triangle . 0 10 100 80'],
  ['sawtoothGray', '~triangle 999 0 10 100 80'],
  ['shapes1 shapes2', '~ellipse . 4 4 40 40,triangle . 54 4 42 40,rect . 6 56 38 38,diamond . 54 54 42 42'],
  ['skyrocket', 'upArrow c22 28 2 44 66,rect fb0 44 66 12 30'],
  ['snowflakeFancy snowflakes', snow],
  ['sombrero', 'ellipse b73 2 54 96 30,trapezoid c94 30 14 40 50'],
  ['stars starsTop starsBlack', 'star5 . 4 4 92 92'],
  ['stars3d starsShadowed', 'star5 999 14 14 84 84,star5 . 2 2 84 84'],
  ['sun', 'sun fb0 4 4 92 92'],
  ['swirligig', 'donut . 4 4 60 60,donut . 36 36 60 60'],
  ['tornPaper tornPaperBlack', '~doubleWave . 0 18 100 64'],
  ['triangleParty zanyTriangles', '~triangle c22 4 6 40 42,triangle 26b 54 6 40 42,triangle fb0 28 52 44 42'],
  ['triangleCircle1 triangleCircle2', '~triangle . 2 22 50 54,ellipse . 56 28 40 44'],
  ['vine', `~${branch}`],
  ['weavingAngles weavingBraid weavingRibbon weavingStrips', '~parallelogram . 0 4 70 42,parallelogram . 30 54 70 42'],
  ['woodwork', '~rect a63 0 6 100 88,wave 742 0 24 100 14,wave 742 0 60 100 14'],
];

/** A shape in the square of its picture. */
export interface ArtShape {
  /** Steps of its outline, each with the places that it needs: a page may have thousands of pictures. */
  readonly steps: readonly (readonly [name: keyof PathTracer, ...places: number[]])[];
  /** Open for the colour of the border. */
  readonly color: readonly [r: number, g: number, b: number] | undefined;
}
/**
 * A parsed entry of the table. The same object is handed out for each request of a name, hence the
 * readonly fields.
 */
export interface ArtPicture {
  /**
   * Decides how drawArt lays the tiles. On a side 9 long with tiles of 4, two fit at a pitch of
   * 4.5. A picture that runs on is stretched to 4.5, turned on vertical sides and mirrored on far
   * ones, so that neighbours join. Another stays 4 long and upright, with 0.25 left free at each
   * end.
   */
  readonly runsOn: boolean;
  /**
   * In painting order: later shapes cover earlier ones, so a white shape can cut a hole into a
   * dark one.
   */
  readonly shapes: readonly ArtShape[];
}

/**
 * Keyed by the single name asked for, so names that share an entry are parsed once each. Names
 * without an entry are kept too, with the fallback square.
 */
const pictures = new Map<string, ArtPicture>();

/**
 * Reads one shape such as rect 666 20 52 3 44. The fields have to be parted by single spaces,
 * since an empty field would shift those after it.
 */
function readShape(text: string): ArtShape {
  const [preset, color, ...frame] = text.split(' ');
  // The cast rests on four numbers following the colour; with fewer, the width or height would be
  // undefined.
  const [x, y, width, height] = frame.map(Number) as [number, number, number, number];
  // This geometry belongs to no document and is dropped once its outline has been read, so it is
  // made within ExecuteNoHistory.
  const geometry = ExecuteNoHistory(() => CreateGeometry(preset!), null, []);
  geometry.Recalculate(width, height);
  const steps: ArtShape['steps'][number][] = [];
  // Makes a recorder for one kind of step. Places come in pairs, so even indexes move by x and odd
  // ones by y: with x 20 and y 52, the point 3, 44 is kept as 23, 96. A step without places keeps
  // just its name.
  const note =
    (name: keyof PathTracer) =>
    (...places: number[]): void =>
      void steps.push([name, ...places.map((place, index) => place + (index % 2 ? y : x))]);
  // Takes the calls that a graphics object would get while check_bounds walks a path. The replay
  // in drawArt is written for these five names, so a further one has to be handled there as well.
  const tracer = { _m: note('_m'), _l: note('_l'), _c: note('_c'), _c2: note('_c2'), _z: note('_z') };
  // Paths without a fill are left out, because drawArt fills each outline it gets and would turn a
  // mere contour into an area.
  for (const path of geometry.pathLst) if (path.fill !== 'none') path.check_bounds(tracer);
  // One hexadecimal digit per channel, times 17, spreads 0 to 15 over 0 to 255: c22 gives 204, 34,
  // 34. The border's own colour has to be undefined, not null, since drawArt puts it in through a
  // default value.
  const digits = color === '.' ? undefined : Array.from(color!, (digit) => Number.parseInt(digit, 16) * 17);
  return { steps, color: digits as unknown as ArtShape['color'] };
}

/** What stands for an art border; a plain square where nothing does. */
export function artPicture(name: string): ArtPicture {
  const known = pictures.get(name);
  if (known) return known;
  // Names are split before comparing, so only a whole name matches: pumpkin does not find
  // pumpkin1. The first entry wins. An unknown name gets the same square as basicBlackSquares, so
  // a border is still painted.
  const text = drawings.find(([names]) => names.split(' ').includes(name))?.[1] ?? 'rect . 20 20 60 60';
  // The mark counts only at the very start of an entry and holds for all its shapes. It is cut off
  // below, as it would otherwise become part of the first preset's name.
  const runsOn = text.startsWith('~');
  const picture = {
    runsOn,
    shapes: text
      .slice(runsOn ? 1 : 0)
      .split(',')
      .map(readShape),
  };
  pictures.set(name, picture);
  return picture;
}
