/*
 * Carries the definition of a shape's outline to JSON and back. Writing takes the lists that hold
 * guides, handles, connection sites and path commands; reading makes a new Geometry and replays
 * them through its Add methods. Coordinates and operands may be numbers or names of guides, so
 * reading turns both into strings and works nothing out. Handles and sites with missing values are
 * still added, while guides without a known formula and commands without all operands are skipped.
 */
import {
  arcTo,
  bezier3,
  bezier4,
  close,
  ellipticalArcTo,
  lineTo,
  moveTo,
  operandNames,
  type PathCommandInfo,
} from '../../../common/shapes/geometry/commands.ts';
import { FORMULA_TYPE_VALUE, MAP_FMLA_TO_TYPE, MAP_TYPE_TO_FMLA } from '../../../common/shapes/geometry/formulas.ts';
import { Geometry } from '../../../common/shapes/geometry/Geometry.ts';
import { Path } from '../../../common/shapes/geometry/Path.ts';
import { type Codec, flag, isObject, type JsonObject, listOf, number, objectOf, text } from '../base/node.ts';

// The outline of a shape: its definition, by the names of guides and by numbers.

type Name = string | undefined;
/** A guide's name or a number, as the model holds both. */
const nameOf = (json: unknown): Name => (typeof json === 'string' || Number.isFinite(json) ? String(json) : undefined);

/**
 * The keys are the words in the JSON, the values the ids in the model. Both directions use this
 * table, so a new command needs an entry here and one in addCommand.
 */
const commands: Readonly<Record<string, number>> = {
  moveTo,
  lnTo: lineTo,
  arcTo,
  quadBezTo: bezier3,
  cubicBezTo: bezier4,
  ellipticalArcTo,
  close,
};
const commandName = (id: number): Name => Object.keys(commands).find((name) => commands[name] === id);

/** Adds a command; one with operands missing is none. */
const addCommand: Readonly<Record<number, (path: Path, operand: (name: string) => string) => void>> = {
  // The operand names must be those that writeCommand spreads into the JSON and that operandNames
  // lists, including their case: lines use X and Y, elliptical arcs x and y.
  [moveTo]: (path, of) => path.moveTo(of('X'), of('Y')),
  [lineTo]: (path, of) => path.lnTo(of('X'), of('Y')),
  [arcTo]: (path, of) => path.arcTo(of('wR'), of('hR'), of('stAng'), of('swAng')),
  [bezier3]: (path, of) => path.quadBezTo(of('X0'), of('Y0'), of('X1'), of('Y1')),
  [bezier4]: (path, of) => path.cubicBezTo(of('X0'), of('Y0'), of('X1'), of('Y1'), of('X2'), of('Y2')),
  [ellipticalArcTo]: (path, of) => path.ellipticalArcTo(of('x'), of('y'), of('a'), of('b'), of('c'), of('d')),
  [close]: (path) => path.close(),
};

/**
 * The operands stand beside the type, so a line becomes { type: "lnTo", X, Y }.
 */
const writeCommand = ({ id, ...operands }: PathCommandInfo): JsonObject => ({ type: commandName(id), ...operands });

function writePath({ stroke, extrusionOk, fill, pathW, pathH, ArrPathCommandInfo }: Path): JsonObject {
  return { stroke, extrusionOk, fill, w: pathW, h: pathH, commands: ArrPathCommandInfo.map(writeCommand) };
}

function readPath(json: unknown): Path {
  const given = objectOf(json);
  const path = new Path();
  // Without a word to the contrary a path is stroked, not extruded and filled in the "norm" way.
  path.setStroke(flag.read(given['stroke'], null) ?? true);
  path.setExtrusionOk(flag.read(given['extrusionOk'], null) ?? false);
  path.setFill(text.read(given['fill'], null) ?? 'norm');
  // A missing width or height is handed on as undefined, with no default put in its place.
  path.setPathW(number.read(given['w'], null));
  path.setPathH(number.read(given['h'], null));
  for (const one of listOf(given['commands'])) {
    const operands = objectOf(one);
    const id = commands[String(operands['type'])];
    // A "lnTo" with X but no Y fails here and is left out, and the path goes on with the next
    // command. Commands without operands pass, since every holds for an empty list.
    const isWhole = id !== undefined && (operandNames[id] ?? []).every((name) => nameOf(operands[name]) !== undefined);
    // String is enough here because the check above has shown each listed operand to be a string
    // or a finite number.
    if (isWhole) addCommand[id]!(path, (name) => String(operands[name]));
  }
  return path;
}

export const geometryNode: Codec<Geometry> = {
  write(geometry) {
    // avLst says which names are adjustments and gdLst what they are worth, so adjLst joins the
    // two: with adj in avLst and 50000 for it in gdLst, it holds adj: 50000. Handles have posX and
    // posY moved into a nested pos, which place undoes on reading. The rectangle and the preset
    // get keys only when they are set.
    const { avLst, gdLst, cnxLstInfo, gdLstInfo, pathLst, rectS, preset } = geometry;
    return {
      ahLst: {
        ahPolar: geometry.ahPolarLstInfo.map(({ posX: x, posY: y, ...handle }) => ({ ...handle, pos: { x, y } })),
        ahXY: geometry.ahXYLstInfo.map(({ posX: x, posY: y, ...handle }) => ({ ...handle, pos: { x, y } })),
      },
      avLst: { ...avLst },
      adjLst: Object.fromEntries(Object.keys(avLst).map((name) => [name, gdLst[name]])),
      cnxLst: cnxLstInfo.map(({ ang, x, y }) => ({ ang, pos: { x, y } })),
      gdLst: gdLstInfo.map(({ name, formula, x, y, z }) => ({ name, fmla: MAP_TYPE_TO_FMLA[formula], x, y, z })),
      pathLst: pathLst.map(writePath),
      ...(rectS && { rect: { ...rectS } }),
      ...(preset && { preset }),
    };
  },
  read(json) {
    if (!isObject(json)) return undefined;
    const geometry = new Geometry();
    const { ahPolar, ahXY } = objectOf(json['ahLst']);
    // Gives one result for each name, in the order asked for, with undefined for what is missing.
    // The destructuring below depends on these positions.
    const texts = (from: unknown, ...names: readonly string[]): Name[] =>
      names.map((name) => nameOf(objectOf(from)[name]));
    const place = (from: unknown): Name[] => texts(objectOf(from)['pos'], 'x', 'y');
    for (const handle of listOf(ahPolar)) {
      // The angle comes before the radius, in the order in which AddHandlePolar is given them.
      const [refAng, minAng, maxAng, refR, minR, maxR] = texts(
        handle,
        ...['gdRefAng', 'minAng', 'maxAng', 'gdRefR', 'minR', 'maxR'],
      );
      const [x, y] = place(handle);
      geometry.AddHandlePolar(refAng, minAng, maxAng, refR, minR, maxR, x, y);
    }
    for (const handle of listOf(ahXY)) {
      const [refX, minX, maxX, refY, minY, maxY] = texts(
        handle,
        ...['gdRefX', 'minX', 'maxX', 'gdRefY', 'minY', 'maxY'],
      );
      const [x, y] = place(handle);
      geometry.AddHandleXY(refX, minX, maxX, refY, minY, maxY, x, y);
    }
    // Only true itself counts as set; another value still enters the name, with false.
    for (const [name, isSet] of Object.entries(objectOf(json['avLst']))) geometry.avLst[name] = isSet === true;
    for (const [name, value] of Object.entries(objectOf(json['adjLst']))) {
      const adjusted = nameOf(value);
      // An adjustment is entered as a guide with a fixed value. One that is neither text nor a
      // finite number is passed over.
      if (adjusted !== undefined) geometry.AddAdj(name, FORMULA_TYPE_VALUE, adjusted);
    }
    for (const site of listOf(json['cnxLst'])) {
      const [x, y] = place(site);
      geometry.AddCnx(texts(site, 'ang')[0], x, y);
    }
    for (const guide of listOf(json['gdLst'])) {
      const [name, fmla, x, y, z] = texts(guide, 'name', 'fmla', 'x', 'y', 'z');
      // The check for an own key keeps words such as "toString" from finding something inherited
      // by the table.
      const formula = fmla !== undefined && Object.hasOwn(MAP_FMLA_TO_TYPE, fmla) ? MAP_FMLA_TO_TYPE[fmla] : undefined;
      // Guides are added in the order of the list, because a formula can refer to guides before
      // it. Comparing with undefined lets a formula code of 0 through.
      if (name !== undefined && formula !== undefined) geometry.AddGuide(name, formula, x, y, z);
    }
    for (const path of listOf(json['pathLst'])) geometry.AddPath(readPath(path));
    if (isObject(json['rect'])) {
      // Left, top, right, bottom: the order in which AddRect is given the sides.
      const [l, t, r, b] = texts(json['rect'], 'l', 't', 'r', 'b');
      geometry.AddRect(l, t, r, b);
    }
    // An empty name is not set, just as writing leaves it out.
    if (typeof json['preset'] === 'string' && json['preset']) geometry.setPreset(json['preset']);
    return geometry;
  },
};
