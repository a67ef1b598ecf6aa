/*
 * Holds the codecs for the contents of layout nodes. Most are plain nodes of rows, with an
 * `objType` to mark several of them. Two small codecs cover the special cases: `typed` wraps a
 * value in an object with its kind, for variables and element types, and `boundless` turns numbers
 * that JSON cannot hold into words, for rules.
 */
import {
  Adj,
  AdjLst,
  Alg,
  AlgParam,
  Constr,
  ConstrLst,
  Rule,
  RuleLst,
  SShape,
  VarLst,
} from '../../../common/smartart/model/layoutParts.ts';
import { type Codec, flag, list, node, number, objectOf, type Row, rowsOf, text } from '../base/node.ts';
import { diagramWords } from './diagramWords.ts';

// What the nodes of a layout hold: an algorithm, a shape, constraints, rules and variables.

/** A value that tells of its own kind. */
export const typed = <T>(type: string, codec: Codec<T>): Codec<T> => ({
  // With the type `chMax` and a number codec, 3 becomes an object with `type` chMax and `val` 3.
  write: (value, writer) => ({ type, val: codec.write(value, writer) }),
  // Only `val` is read. The type is not compared, so the place of the value decides how it is
  // understood.
  read: (json, reader) => codec.read(objectOf(json)['val'], reader),
});
/**
 * Used for the point types of constraints and rules, which are all marked `element`, whichever
 * field they fill.
 */
export const elementType = typed('element', diagramWords.ElementType);

/**
 * Both directions use this table, so a word changed here changes what is written and what is
 * recognised alike.
 */
const endless: Readonly<Record<string, number>> = {
  Nan: Number.NaN,
  INF: Number.POSITIVE_INFINITY,
  '-INF': Number.NEGATIVE_INFINITY,
};
/** Rules often have no end, or no number at all. */
const boundless: Codec<number> = {
  // `Object.is` matters because NaN is not equal to itself under `===`. NaN gives `Nan`, positive
  // infinity gives `INF`, and 5 matches nothing and stays 5. Left as numbers, the endless values
  // would become null in `JSON.stringify`.
  write: (value) => Object.keys(endless).find((name) => Object.is(endless[name], value)) ?? value,
  // A string is only looked up, never parsed: `INF` gives infinity, while `5` in quotes gives
  // undefined. Everything else is left to the number codec.
  read: (json, reader) => (typeof json === 'string' ? endless[json] : number.read(json, reader)),
};

const chosen = rowsOf<VarLst>();
/**
 * One name serves as key, field and type, so the three cannot drift apart. `NonNullable` is there
 * because the codec deals only with values that are set.
 */
const variable = <Name extends keyof VarLst & string>(
  name: Name,
  codec: Codec<NonNullable<VarLst[Name]>>,
): Row<VarLst> => chosen(name, name, typed(name, codec));
export const variables = node(
  () => new VarLst(),
  [
    variable('animLvl', diagramWords.AnimLvlStr),
    variable('animOne', diagramWords.AnimOneStr),
    variable('bulletEnabled', flag),
    variable('chMax', number),
    variable('chPref', number),
    variable('dir', diagramWords.Direction),
    variable('hierBranch', diagramWords.HierBranchStyle),
    variable('orgChart', flag),
    variable('resizeHandles', diagramWords.ResizeHandlesStr),
  ],
  { objType: 'varLst' },
);

const parameter = rowsOf<AlgParam>();
const algorithmParts = rowsOf<Alg>();
/**
 * The value of a parameter is text whatever its type, so any number in it stays a string here.
 * `rev` is a number, not a flag.
 */
export const algorithm = node(
  () => new Alg(),
  [
    algorithmParts(
      'param',
      'param',
      list(
        node(
          () => new AlgParam(),
          [parameter('type', 'type', diagramWords.ParameterId), parameter('val', 'val', text)],
        ),
      ),
    ),
    algorithmParts('rev', 'rev', number),
    algorithmParts('type', 'type', diagramWords.AlgorithmType),
  ],
  { objType: 'alg' },
);

const adjustment = rowsOf<Adj>();
/**
 * The array lies under a `list` key inside an object, unlike the parameters of an algorithm, which
 * stand as a bare array.
 */
const adjustments = node(
  () => new AdjLst(),
  [
    rowsOf<AdjLst>()(
      'list',
      'list',
      list(node(() => new Adj(), [adjustment('idx', 'idx', number), adjustment('val', 'val', number)])),
    ),
  ],
);
const shape = rowsOf<SShape>();
/**
 * `type` is plain text and not one of the diagram words, so a shape name is not looked up in any
 * table.
 */
export const layoutShape = node(
  () => new SShape(),
  [
    shape('blip', 'blip', text),
    ...(['blipPhldr', 'hideGeom', 'lkTxEntry'] as const).map((name) => shape(name, name, flag)),
    shape('rot', 'rot', number),
    shape('type', 'type', text),
    shape('zOrderOff', 'zOrderOff', number),
    shape('adjLst', 'adjLst', adjustments),
  ],
  { objType: 'sshape' },
);

const limit = rowsOf<Constr>();
/**
 * `fact` and `val` use the ordinary number codec here; the words for endless values are known only
 * to rules.
 */
export const constraint = node(
  () => new Constr(),
  [
    limit('fact', 'fact', number),
    limit('for', 'for', diagramWords.ConstraintRelationship),
    limit('forName', 'forName', text),
    limit('op', 'op', diagramWords.BoolOperator),
    limit('ptType', 'ptType', elementType),
    limit('refFor', 'refFor', diagramWords.ConstraintRelationship),
    limit('refForName', 'refForName', text),
    limit('refPtType', 'refPtType', elementType),
    limit('refType', 'refType', diagramWords.ConstraintType),
    limit('type', 'type', diagramWords.ConstraintType),
    limit('val', 'val', number),
  ],
  { objType: 'constrLst' },
);
export const constraints = node(() => new ConstrLst(), [rowsOf<ConstrLst>()('list', 'list', list(constraint))], {
  objType: 'constrLst',
});

const bend = rowsOf<Rule>();
/**
 * `fact`, `max` and `val` may each be endless or no number, so they need `boundless`. With the
 * ordinary codec their words would not be looked up in `endless`.
 */
export const rule = node(
  () => new Rule(),
  [
    bend('fact', 'fact', boundless),
    bend('for', 'for', diagramWords.ConstraintRelationship),
    bend('forName', 'forName', text),
    bend('max', 'max', boundless),
    bend('ptType', 'ptType', elementType),
    bend('type', 'type', diagramWords.ConstraintType),
    bend('val', 'val', boundless),
  ],
);
/**
 * The rules sit under `list`, in an object that carries the `objType`; the single rules have no
 * such mark.
 */
export const rules = node(() => new RuleLst(), [rowsOf<RuleLst>()('list', 'list', list(rule))], {
  objType: 'ruleLst',
});
