/*
 * Turns compact text definitions into Geometry objects, for preset shapes and for text warps, and
 * translates between warp names and numbers. A definition is split at three levels: "|" between
 * sections, "," between entries and " " between the parts of an entry, with ";" between paths.
 * Both creating functions look a name up in their own table, let fill add what it finds to the
 * geometry, and then set the name on it. Warps are built with history off, while for shapes that
 * is left to the caller.
 */
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { FORMULA_TYPE_VALUE, MAP_FMLA_TO_TYPE } from './formulas.ts';
import { Geometry } from './Geometry.ts';
import { Path } from './Path.ts';
import { shapePresets, textWarpPresets } from './presetData.ts';

/**
 * The position in the list is the number of the warp, so a name that is inserted, removed or moved
 * changes the numbers after it.
 */
const warpNames = [
  'textArchDown',
  'textArchDownPour',
  'textArchUp',
  'textArchUpPour',
  'textButton',
  'textButtonPour',
  'textCanDown',
  'textCanUp',
  'textCascadeDown',
  'textCascadeUp',
  'textChevron',
  'textChevronInverted',
  'textCircle',
  'textCirclePour',
  'textCurveDown',
  'textCurveUp',
  'textDeflate',
  'textDeflateBottom',
  'textDeflateInflate',
  'textDeflateInflateDeflate',
  'textDeflateTop',
  'textDoubleWave1',
  'textFadeDown',
  'textFadeLeft',
  'textFadeRight',
  'textFadeUp',
  'textInflate',
  'textInflateBottom',
  'textInflateTop',
  'textNoShape',
  'textPlain',
  'textRingInside',
  'textRingOutside',
  'textSlantDown',
  'textSlantUp',
  'textStop',
  'textTriangle',
  'textTriangleInverted',
  'textWave1',
  'textWave2',
  'textWave4',
];

/** The name of a text warp by its number. */
export const getPrstByNumber = (number: number): string => warpNames[number] ?? 'textNoShape';

/**
 * An unknown name gives the number of "textNoShape", which is 29, and not -1.
 */
export const getNumByTxPrst = (name: string): number => {
  const number = warpNames.indexOf(name);
  return number < 0 ? warpNames.indexOf('textNoShape') : number;
};

/**
 * "a b,c d" becomes [["a", "b"], ["c", "d"]]. Empty or absent text gives no entries, where a plain
 * split would give one blank entry.
 */
const entries = (text: string | undefined): string[][] =>
  text ? text.split(',').map((entry) => entry.split(' ')) : [];

/** Operands as the definitions hold them: "-" stands for none. */
const operands = (texts: readonly string[]): (string | undefined)[] =>
  texts.map((text) => (text === '-' ? undefined : text));

/**
 * The first entry holds five flags for the whole path, and each later one a letter with its
 * operands.
 */
function readPath(text: string): Path {
  const [flags, ...commands] = entries(text);
  const [w, h, fill, stroke, extrusion] = flags as [string, string, string, string, string];
  const path = new Path();
  if (w !== '-') path.setPathW(Number(w));
  if (h !== '-') path.setPathH(Number(h));
  if (fill !== '-') path.setFill(fill);
  if (stroke === '0') path.setStroke(false);
  path.setExtrusionOk(extrusion === '1');
  for (const [letter, ...values] of commands) {
    // The cast names six operands, but shorter commands leave the last ones undefined: "L x y"
    // sets just a and b.
    const [a, b, c, d, e, f] = values as [string, string, string, string, string, string];
    if (letter === 'M') path.moveTo(a, b);
    else if (letter === 'L') path.lnTo(a, b);
    else if (letter === 'A') path.arcTo(a, b, c, d);
    else if (letter === 'Q') path.quadBezTo(a, b, c, d);
    else if (letter === 'C') path.cubicBezTo(a, b, c, d, e, f);
    else path.close();
  }
  return path;
}

type Eight = [string, string, string, string, string, string, string, string];

/**
 * Expects all seven sections, empty ones included: without the last "|" paths would be undefined
 * and the split would throw. Nothing is cleared first, so the definition is added to what the
 * geometry holds.
 */
function fill(geometry: Geometry, definition: string): void {
  const [adjusts, guides, xyHandles, polarHandles, sites, rect, paths] = definition.split('|');
  for (const [name, value] of entries(adjusts)) geometry.AddAdj(name!, FORMULA_TYPE_VALUE, value!);
  for (const [name, formula, ...values] of entries(guides)) {
    geometry.AddGuide(name!, MAP_FMLA_TO_TYPE[formula!]!, ...operands(values));
  }
  for (const handle of entries(xyHandles)) geometry.AddHandleXY(...(operands(handle) as Eight));
  for (const handle of entries(polarHandles)) geometry.AddHandlePolar(...(operands(handle) as Eight));
  for (const [ang, x, y] of entries(sites)) geometry.AddCnx(ang, x, y);
  for (const [l, t, r, b] of entries(rect)) geometry.AddRect(l, t, r, b);
  for (const path of paths!.split(';')) if (path) geometry.AddPath(readPath(path));
}

/** The geometry of a preset shape; without a name an empty one, to be filled with a definition of its own. */
export function CreateGeometry(prst: string, oGeom: Geometry = new Geometry()): Geometry {
  // An own-property check keeps names such as "constructor" from finding what every object
  // inherits.
  const definition = Object.hasOwn(shapePresets, prst) ? shapePresets[prst] : undefined;
  if (definition) fill(oGeom, definition);
  if (typeof prst === 'string' && prst.length > 0) oGeom.setPreset(prst);
  return oGeom;
}

/** The geometry of a text warp. */
export function CreatePrstTxWarpGeometry(prst: string, oGeom?: Geometry): Geometry {
  return ExecuteNoHistory(
    () => {
      const geometry = oGeom ?? new Geometry();
      const definition = Object.hasOwn(textWarpPresets, prst) ? textWarpPresets[prst] : undefined;
      if (definition) fill(geometry, definition);
      if (typeof prst === 'string' && prst.length > 0) geometry.setPreset(prst);
      return geometry;
    },
    undefined,
    [],
  );
}
