import {
  AlgorithmType,
  AxisType,
  ConstraintFor,
  ConstraintOperator,
  ConstraintType,
  ElementType,
  FunctionOperator,
  FunctionType,
  ParameterType,
} from '../../base/codes/binary/diagramBinary.ts';
import { pointingOutlines } from '../layout/ShadowShape.ts';
import { Choose, Else, ForEach, If, LayoutNode, type NestedElement, PresOf } from '../model/LayoutDef.ts';
import { Adj, AdjLst, Alg, AlgParam, Constr, ConstrLst, Rule, RuleLst, SShape, VarLst } from '../model/layoutParts.ts';

// Layouts are described by short functions: a node with its algorithm and its shape, the constraints of its children as
// texts such as "node.w = w", and iterations over the items.

type Parameters = Readonly<Partial<Record<keyof typeof ParameterType, string | number>>>;

export interface NodeLook {
  readonly alg?: keyof typeof AlgorithmType;
  readonly params?: Parameters;
  /** The name of an outline; one that begins with "-" isn't drawn, but its text is. */
  readonly shape?: string;
  readonly rot?: number;
  readonly z?: number;
  readonly adj?: readonly number[];
  readonly isPicture?: boolean;
  /** The label by which colours and styles know the shape. */
  readonly label?: string;
  /** Which items it shows, from the one that it is made for. */
  readonly shows?: Way;
  /** Which kind of them: what leads to the next item has a text as well. */
  readonly shownType?: keyof typeof ElementType;
  readonly constr?: readonly string[];
  /** The letters may become as small as that; or the node higher, when its text needs that. */
  readonly grows?: boolean;
  readonly children?: readonly NestedElement[];
}

/** A way from item to item: "ch", "self", "desOrSelf", "ch:1" for the first child, "ch:2+" for it and the later ones, "ch:2/des". */
export type Way = string;

function takeWay(into: PresOf | ForEach | If, way: Way, type: keyof typeof ElementType = 'node'): void {
  for (const step of way.split('/')) {
    const [axis, number] = step.split(':') as [keyof typeof AxisType, string | undefined];
    into.axis.push(AxisType[axis]);
    into.ptType.push(ElementType[type]);
    into.st.push(Number.parseInt(number ?? '1', 10));
    into.cnt.push(number && !number.endsWith('+') ? 1 : 0);
    into.step.push(1);
    into.hideLastTrans.push(true);
  }
}

const sentence =
  /^(?:(\/\/)?(\w+)\.)?(\w+)\s*(=|==|<=|>=)\s*(?:(-?[\d.]+)|(?:(\/\/)?(\w+)\.)?(\w+)(?:\s*\*\s*(-?[\d.]+))?)$/;
const operators: Readonly<Record<string, number>> = {
  '=': ConstraintOperator.none,
  '==': ConstraintOperator.equ,
  '<=': ConstraintOperator.lte,
  '>=': ConstraintOperator.gte,
};
const typeOf = (name: string): number => {
  const type = ConstraintType[name as keyof typeof ConstraintType];
  if (type === undefined) throw new Error(`no constraint type ${name}`);
  return type;
};
const whom = (isDeep: string | undefined, name: string | undefined): number =>
  name ? (isDeep ? ConstraintFor.des : ConstraintFor.ch) : ConstraintFor.self;

/** Reads "node.h = node.w * 0.6": a value of a child, or with "//" of any node below, after that of another. */
function constraint(text: string): Constr {
  const [, deep, name, type, op, value, refDeep, refName, refType, fact] = sentence.exec(text) ?? [];
  if (!type) throw new Error(`no constraint: ${text}`);
  const constr = new Constr();
  constr.setType(typeOf(type));
  constr.setOp(operators[op!]!);
  constr.setFor(whom(deep, name));
  if (name) constr.setForName(name);
  if (value !== undefined) constr.setVal(Number(value));
  else {
    constr.setRefType(typeOf(refType!));
    constr.setRefFor(whom(refDeep, refName));
    if (refName) constr.setRefForName(refName);
    if (fact) constr.setFact(Number(fact));
  }
  return constr;
}

function algorithm(type: keyof typeof AlgorithmType, params: Parameters = {}): Alg {
  const alg = new Alg();
  alg.setType(AlgorithmType[type]);
  for (const [name, value] of Object.entries(params)) {
    const param = new AlgParam();
    param.setType(ParameterType[name as keyof typeof ParameterType]);
    param.setVal(String(value));
    alg.param.push(param);
  }
  return alg;
}

function outline({ shape = '', rot, z, adj = [], isPicture }: NodeLook): SShape {
  const made = new SShape();
  const isHidden = shape.startsWith('-');
  made.setType(isHidden ? shape.slice(1) : shape || 'none');
  if (isHidden) made.setHideGeom(true);
  if (rot) made.setRot(rot);
  if (z) made.setZOrderOff(z);
  if (isPicture) made.setBlipPhldr(true);
  if (adj.length) {
    const list = new AdjLst();
    for (const [index, val] of adj.entries()) list.list.push(Object.assign(new Adj(), { idx: index + 1, val }));
    made.setAdjLst(list);
  }
  return made;
}

const smallest = 5;

function rulesOf({ alg, grows }: NodeLook): RuleLst {
  const rules = new RuleLst();
  if (alg !== 'tx') return rules;
  const rule = new Rule();
  rule.setType(grows ? ConstraintType.h : ConstraintType.primFontSz);
  rule.setVal(grows ? Number.POSITIVE_INFINITY : smallest);
  rules.list.push(rule);
  return rules;
}

/** Where texts and boxes stand when people write from the right. */
const sides: Readonly<Record<string, string>> = { l: 'r', r: 'l', ctr: 'ctr' };
/** What runs from the left runs from the right in a diagram that is turned around. */
const turned: Readonly<Record<string, string>> = {
  fromL: 'fromR',
  tL: 'tR',
  lCtrCh: 'rCtrCh',
  midL: 'midR',
  midR: 'midL',
};
function turnedValue(name: string, value: string | number): string | number {
  if (name === 'spanAng') return -value;
  if (/horzAlign/i.test(name)) return sides[value] ?? value;
  return typeof value === 'string' ? value.replace(/\w+/g, (word) => turned[word] ?? word) : value;
}

function turning(look: NodeLook): Choose | null {
  const { alg = 'sp', shape = '', rot = 0 } = look;
  const params: Parameters = alg === 'lin' ? { linDir: 'fromL', ...look.params } : (look.params ?? {});
  const entries = Object.entries(params).map(([name, value]) => [name, turnedValue(name, value)] as const);
  const isRun = entries.some(([name, value]) => value !== params[name as keyof Parameters]);
  if (!isRun && !pointingOutlines.includes(shape)) return null;
  const branch = new If();
  branch.setFunc(FunctionType.var);
  branch.setArg('dir');
  branch.setOp(FunctionOperator.equ);
  branch.setVal('rev');
  if (isRun) branch.alg = algorithm(alg, Object.fromEntries(entries));
  else branch.shape = outline({ ...look, rot: 180 - rot });
  const choose = new Choose();
  choose.if.push(branch);
  return choose;
}

function withOtherSide(params: Parameters): Parameters {
  const { parTxLTRAlign: own, shpTxLTRAlignCh: ofChildren } = params;
  return {
    ...(own ? { parTxRTLAlign: sides[own]! } : {}),
    ...(ofChildren ? { shpTxRTLAlignCh: sides[ofChildren]! } : {}),
    ...params,
  };
}

export function node(name: string, look: NodeLook = {}): LayoutNode {
  const { alg = 'sp', params = {}, label, shows, constr = [], children = [] } = look;
  const made = new LayoutNode();
  made.setName(name);
  if (label) made.setStyleLbl(label);
  made.alg = algorithm(alg, withOtherSide(params));
  made.shape = outline(look);
  made.constrLst = new ConstrLst();
  made.constrLst.list.push(...constr.map(constraint));
  made.ruleLst = rulesOf(look);
  if (alg === 'tx') made.varLst = Object.assign(new VarLst(), { bulletEnabled: true });
  if (shows) {
    made.presOf = new PresOf();
    takeWay(made.presOf, shows, look.shownType);
  }
  const turn = turning(look);
  made.list.push(...(turn ? [turn] : []), ...children);
  return made;
}

/** Margins that follow the size of the letters. */
export const margins = (factor: number): string[] =>
  ['lMarg', 'tMarg', 'rMarg', 'bMarg'].map((side) => `${side} = primFontSz * ${factor}`);

/** A node with the text of its item and of those below. */
export const textNode = (name: string, shape: string, look: NodeLook = {}): LayoutNode =>
  node(name, {
    alg: 'tx',
    shape,
    label: 'node1',
    shows: 'desOrSelf',
    ...look,
    constr: [...margins(0.3), ...(look.constr ?? [])],
  });

/** The children for each item that a way leads to. */
export function each(way: Way, children: readonly NestedElement[], type: keyof typeof ElementType = 'node'): ForEach {
  const made = new ForEach();
  takeWay(made, way, type);
  made.list.push(...children);
  return made;
}

/** What leads from an item to the next one; nothing behind the last. */
export function between(children: readonly NestedElement[], isAround = false): ForEach {
  const made = new ForEach();
  made.axis.push(AxisType.followSib);
  made.ptType.push(ElementType.sibTrans);
  made.cnt.push(1);
  if (isAround) made.hideLastTrans.push(false);
  made.list.push(...children);
  return made;
}
export const space = (name: string): ForEach => between([node(name)]);

/** A branch that is taken where a number of the items is as said: `when('cnt', 'ch', '>', 0, […], […])`. */
export function when(
  func: 'cnt' | 'pos' | 'posOdd' | 'revPos',
  way: Way,
  op: '=' | '>' | '<',
  value: number,
  then: readonly NestedElement[],
  otherwise: readonly NestedElement[] = [],
): Choose {
  const branch = new If();
  takeWay(branch, way);
  branch.setFunc(FunctionType[func]);
  branch.setOp(FunctionOperator[op === '=' ? 'equ' : op === '>' ? 'gt' : 'lt']);
  branch.setVal(String(value));
  branch.list.push(...then);
  const choose = new Choose();
  const rest = new Else();
  rest.list.push(...otherwise);
  choose.if.push(branch);
  choose.setElse(rest);
  return choose;
}

/** Constraints by the number of items, from one on; the last ones are for all above. */
export function byCount(constraints: readonly (readonly string[])[]): Choose {
  const choose = new Choose();
  for (const [index, own] of constraints.entries()) {
    const isLast = index === constraints.length - 1;
    const branch = isLast ? new Else() : new If();
    branch.constrLst = new ConstrLst();
    branch.constrLst.list.push(...own.map(constraint));
    if (branch instanceof If) {
      takeWay(branch, 'ch');
      branch.setFunc(FunctionType.cnt);
      branch.setOp(FunctionOperator.equ);
      branch.setVal(String(index + 1));
      choose.if.push(branch);
    } else choose.setElse(branch);
  }
  return choose;
}
