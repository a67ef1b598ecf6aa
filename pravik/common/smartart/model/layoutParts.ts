/*
 * Defines the parts that a layout node can hold and how each is read from and written to a binary
 * stream. The classes carry the values, and the records beside them pair each field with its
 * number in the stream. Small records such as parameter, adjust, constr and rule serve the lists
 * around them, and the exported ones are used by whoever reads whole nodes. Variables work
 * differently: each is a child record with one bare value, made by the function variable.
 */
import {
  AdjustAttribute,
  AlgorithmAttribute,
  ConstraintAttribute as C,
  ParameterAttribute,
  RuleAttribute as R,
  LayoutShapeAttribute as S,
  VariableType,
} from '../../base/codes/binary/diagramBinary.ts';
import {
  bool,
  byte as byteKind,
  double as doubleKind,
  given,
  list,
  long,
  nested,
  text as textKind,
} from '../../base/records/kinds.ts';
import { formatRecord } from '../../format/base/formatRecord.ts';
import {
  byte,
  type ChildField,
  child,
  DrawingRecord,
  double,
  flag,
  int32,
  recordEnd,
  text,
} from '../../shapes/binary/DrawingRecord.ts';
import { listItems } from './records.ts';

// What the nodes of a layout hold: an algorithm, a shape, constraints, rules and variables.

export class AlgParam extends formatRecord({ type: byteKind, val: textKind }) {}
const parameter = new DrawingRecord<AlgParam>(
  () => new AlgParam(),
  [byte(ParameterAttribute.Type, 'type'), text(ParameterAttribute.Value, 'val')],
);

/** How the shapes of a node's children are placed. */
export class Alg extends formatRecord({
  type: byteKind,
  rev: long,
  param: given(list(nested<AlgParam>(() => AlgParam)), () => []),
}) {
  /**
   * Follows splice: an index at or beyond the end appends, and the parameters behind the new one
   * move up.
   */
  addToLstParam(index: number, added: AlgParam): void {
    this.param.splice(index, 0, added);
  }
}
export const alg = new DrawingRecord<Alg>(
  () => new Alg(),
  [byte(AlgorithmAttribute.Type, 'type'), int32(AlgorithmAttribute.Revision, 'rev')],
  [
    {
      types: [0],
      // Each parameter is a child of its own with type 0, so this runs once for each and adds to
      // the end, which keeps their order. It relies on param starting as an empty list.
      read: (reader, into) => into.param.push(parameter.read(reader)),
      write(writer, from) {
        // Repeats type 0 for each parameter; an algorithm without parameters writes no child at
        // all.
        for (const one of from.param) writer.WriteRecord1(0, one, () => parameter.write(writer, one));
      },
    },
  ],
);

export class Adj extends formatRecord({ idx: long, val: doubleKind }) {}
const adjust = new DrawingRecord<Adj>(
  () => new Adj(),
  [int32(AdjustAttribute.Index, 'idx'), double(AdjustAttribute.Value, 'val')],
);
export class AdjLst extends formatRecord({ list: given(list(nested<Adj>(() => Adj)), () => []) }) {}
/**
 * The null says that the record has no attributes, only children. The lists of constraints, rules
 * and variables do the same.
 */
const adjustments = new DrawingRecord<AdjLst>(() => new AdjLst(), null, [listItems(0, adjust)]);

/** The shape that a node draws; its type is the name of a preset outline, "none" or "conn". */
export class SShape extends formatRecord({
  blip: textKind,
  blipPhldr: bool,
  hideGeom: bool,
  lkTxEntry: bool,
  rot: doubleKind,
  zOrderOff: long,
  type: textKind,
  adjLst: nested<AdjLst>(() => AdjLst),
}) {
  get isConnector(): boolean {
    return this.type === 'conn';
  }
  /** Whether it is seen, and can hold a text. */
  get isDrawn(): boolean {
    // A connector counts as drawn: type "conn" gives true unless hideGeom is set. A missing or
    // empty type gives false, just as "none" does.
    return !this.hideGeom && !!this.type && this.type !== 'none';
  }
}
export const sshape = new DrawingRecord<SShape>(
  () => new SShape(),
  [
    text(S.blip, 'blip'),
    flag(S.blipPhldr, 'blipPhldr'),
    flag(S.hideGeom, 'hideGeom'),
    flag(S.lkTxEntry, 'lkTxEntry'),
    double(S.rot, 'rot'),
    int32(S.zOrderOff, 'zOrderOff'),
    text(S.type, 'type'),
  ],
  [child(0, 'adjLst', adjustments)],
);

/** A size, place, margin or font size of some nodes: a value, or a factor of that of others. */
export class Constr extends formatRecord({
  fact: doubleKind,
  for: byteKind,
  forName: textKind,
  op: byteKind,
  ptType: byteKind,
  refFor: byteKind,
  refForName: textKind,
  refPtType: byteKind,
  refType: byteKind,
  type: byteKind,
  val: doubleKind,
}) {}
/**
 * Fields named ref… describe the nodes and the value that a constraint refers to, the others those
 * it applies to. Both sides have numbers of their own, so they can't be mixed up in the stream.
 */
const constr = new DrawingRecord<Constr>(
  () => new Constr(),
  [
    double(C.fact, 'fact'),
    byte(C.for, 'for'),
    text(C.forName, 'forName'),
    byte(C.op, 'op'),
    byte(C.ptType, 'ptType'),
    byte(C.refFor, 'refFor'),
    text(C.refForName, 'refForName'),
    byte(C.refPtType, 'refPtType'),
    byte(C.refType, 'refType'),
    byte(C.type, 'type'),
    double(C.val, 'val'),
  ],
);
export class ConstrLst extends formatRecord({ list: given(list(nested<Constr>(() => Constr)), () => []) }) {}
export const constrLst = new DrawingRecord<ConstrLst>(() => new ConstrLst(), null, [listItems(0, constr)]);

/** How far a value may change where there is too little room. */
export class Rule extends formatRecord({
  fact: doubleKind,
  for: byteKind,
  forName: textKind,
  ptType: byteKind,
  type: byteKind,
  val: doubleKind,
  max: doubleKind,
}) {}
const rule = new DrawingRecord<Rule>(
  () => new Rule(),
  [
    double(R.fact, 'fact'),
    byte(R.for, 'for'),
    text(R.forName, 'forName'),
    byte(R.ptType, 'ptType'),
    byte(R.type, 'type'),
    double(R.val, 'val'),
    double(R.max, 'max'),
  ],
);
export class RuleLst extends formatRecord({ list: given(list(nested<Rule>(() => Rule)), () => []) }) {}
export const ruleLst = new DrawingRecord<RuleLst>(() => new RuleLst(), null, [listItems(0, rule)]);

/** What the user may choose of a layout. */
export class VarLst extends formatRecord({
  animLvl: byteKind,
  animOne: byteKind,
  bulletEnabled: bool,
  chMax: long,
  chPref: long,
  dir: byteKind,
  hierBranch: byteKind,
  orgChart: bool,
  resizeHandles: byteKind,
}) {}

type VariableName = keyof typeof VariableType;
/** Each variable is a record that holds its value alone. */
const variable = (name: VariableName, kind: 'byte' | 'flag' | 'long'): ChildField<VarLst> => ({
  types: [VariableType[name]],
  read({ stream }, into) {
    // Taken before the value, because the end follows from the length at the start of the record.
    const end = recordEnd(stream);
    const value = kind === 'long' ? stream.GetLong() : stream.GetUChar();
    Object.assign(into, { [name]: kind === 'flag' ? value !== 0 : value });
    // Goes to the end of the record even if it holds more than the value, so that the next
    // variable is read from its proper start.
    stream.Seek2(end);
  },
  write(writer, from) {
    const value = from[name];
    // Only an unset variable is left out. Zero and false are written, so that a choice of "off"
    // stays different from no choice. Leaving before StartRecord also means that no record stays
    // open.
    if (value === undefined) return;
    writer.StartRecord(VariableType[name]);
    if (kind === 'long') writer.WriteLong(value as number);
    else writer.WriteUChar(Number(value));
    writer.EndRecord();
  },
});
/**
 * A new variable needs a line here with the fitting kind, a field in VarLst and a number in
 * VariableType; without the line it is neither read nor written.
 */
export const varLst = new DrawingRecord<VarLst>(() => new VarLst(), null, [
  variable('animLvl', 'byte'),
  variable('animOne', 'byte'),
  variable('bulletEnabled', 'flag'),
  variable('chMax', 'long'),
  variable('chPref', 'long'),
  variable('dir', 'byte'),
  variable('hierBranch', 'byte'),
  variable('orgChart', 'flag'),
  variable('resizeHandles', 'byte'),
]);
