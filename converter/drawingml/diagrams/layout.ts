/*
 * Describes how a diagram's layout is defined: a tree of layout nodes that hold algorithms,
 * shapes, constraints and rules, with loops and conditions in between. Nodes, loops and branches
 * share one list of possible children, and that list names them in turn, so the records form a
 * cycle and can nest to any depth. The definition itself adds sample data for three uses, each a
 * whole data model as in the diagram's own data.
 */
import {
  AdjustAttribute,
  AlgorithmAttribute,
  AlgorithmType,
  AxisType,
  ChildOrder,
  ChooseChild,
  ConstraintAttribute,
  ConstraintFor,
  ConstraintOperator,
  ConstraintType,
  DefinitionAttribute,
  ElementType,
  FunctionOperator,
  FunctionType,
  IteratorAttribute,
  LayoutChild,
  LayoutElement,
  LayoutNodeAttribute,
  LayoutShapeAttribute,
  ParameterAttribute,
  ParameterType,
  RuleAttribute,
} from '#pravik/common/base/codes/binary/diagramBinary.ts';
import { type Field, group } from '../../binary/List.ts';
import { Record, type RecordAttribute } from '../../binary/Record.ts';
import type { Body } from '../../binary/state.ts';
import { choice, long, onOff, type Scalar, text, unsigned } from '../../xml/scalars.ts';
import { attributesOf, dataModel, variables } from './data.ts';
import { definitionAttributes, definitionChildren } from './definitions.ts';

// How data become shapes: nodes within nodes, with choices and iterations between them.

/** Limits can be infinite; one that is no number is none. */
const real: Scalar<number> = {
  width: 'double',
  // `INF` and `-INF` become what Number understands, so `-INF` is read as -Infinity and decode
  // writes it back as `-INF`. For a text such as `abc` the result is undefined instead of NaN.
  encode(value) {
    const number = Number(value.replace('INF', 'Infinity'));
    return Number.isNaN(number) ? undefined : number;
  },
  decode: (value) => String(value).replace('Infinity', 'INF'),
};

const algorithm = new Record(
  [
    [AlgorithmAttribute.Type, 'type', choice(AlgorithmType)],
    [AlgorithmAttribute.Revision, 'rev', unsigned],
  ],
  [
    group(
      'dgm:param',
      0,
      new Record([
        [ParameterAttribute.Type, 'type', choice(ParameterType)],
        [ParameterAttribute.Value, 'val', text],
      ]),
    ),
  ],
);

const adjust = new Record([
  [AdjustAttribute.Index, 'idx', long],
  [AdjustAttribute.Value, 'val', real],
]);
const S = LayoutShapeAttribute;
/**
 * The picture reference is written by hand because its name in files has a prefix, `r:blip`, while
 * its key in the enum is `blip`; attributesOf would use the key for both.
 */
const shape = new Record(
  [
    [S.blip, 'r:blip', text],
    ...attributesOf(S, {
      blipPhldr: onOff,
      hideGeom: onOff,
      lkTxEntry: onOff,
      rot: real,
      zOrderOff: long,
      type: text,
    }),
  ],
  [group('dgm:adjLst', 0, new Record(null, [group('dgm:adj', 0, adjust)], true))],
);

/**
 * Made once and shared, since constraints use the same choices for their own side and for the side
 * they refer to, and rules and iterators use them too.
 */
const elementType = choice(ElementType);
const constraintFor = choice(ConstraintFor);
const constraintType = choice(ConstraintType);
const constraint = new Record(
  attributesOf(ConstraintAttribute, {
    fact: real,
    for: constraintFor,
    forName: text,
    op: choice(ConstraintOperator),
    ptType: elementType,
    refFor: constraintFor,
    refForName: text,
    refPtType: elementType,
    refType: constraintType,
    type: constraintType,
    val: real,
  }),
);
/**
 * Close to a constraint, but without an operator or a side to refer to; it has a `max` instead.
 */
const rule = new Record(
  attributesOf(RuleAttribute, {
    fact: real,
    for: constraintFor,
    forName: text,
    ptType: elementType,
    type: constraintType,
    val: real,
    max: real,
  }),
);

/**
 * Shared by `dgm:presOf`, `dgm:forEach` and `dgm:if`, which pick points in the same way. All but
 * the name carry the fourth mark; in the schema these attributes can hold several values,
 * separated by spaces.
 */
const I = IteratorAttribute;
const iterator: readonly RecordAttribute[] = [
  [I.name, 'name', text],
  [I.st, 'st', long, true],
  [I.step, 'step', long, true],
  [I.hideLastTrans, 'hideLastTrans', onOff, true],
  [I.cnt, 'cnt', long, true],
  [I.axis, 'axis', choice(AxisType), true],
  [I.ptType, 'ptType', elementType, true],
];

const E = LayoutElement;
/** What nodes, iterations and branches hold. */
const content: readonly Field[] = [
  group('dgm:alg', E.Alg, algorithm),
  group('dgm:shape', E.SShape, shape),
  group('dgm:presOf', E.PresOf, new Record(iterator)),
  group('dgm:constrLst', E.ConstrLst, new Record(null, [group('dgm:constr', 0, constraint)], true)),
  group('dgm:ruleLst', E.RuleLst, new Record(null, [group('dgm:rule', 0, rule)], true)),
  group('dgm:varLst', E.VarLst, variables),
  group('dgm:choose', E.Choose, () => choose),
  group('dgm:forEach', E.ForEach, () => forEach),
  group('dgm:layoutNode', E.LayoutNode, () => layoutNode),
];

/**
 * The list of children above names this constant, and this constant takes that list. It works
 * because the list holds arrow functions that are called later: naming `forEach` there directly
 * would throw, as it has no value yet. The stated type `Body` also spares the compiler from
 * inferring a type out of itself.
 */
const forEach: Body = new Record([...iterator, [I.ref, 'ref', text]], content, true);
/**
 * An iterator with a test added: it picks points as a loop does, then compares what a function
 * gives for them with a value. That value is text, as its meaning depends on the function.
 */
const branch = new Record(
  [
    ...iterator,
    [I.op, 'op', choice(FunctionOperator)],
    [I.func, 'func', choice(FunctionType)],
    [I.val, 'val', text],
    [I.arg, 'arg', text],
  ],
  content,
  true,
);
/**
 * The other branch has no test, only a name, but may hold the same children as the first.
 */
const choose: Body = new Record(
  [[0, 'name', text]],
  [
    group('dgm:if', ChooseChild.If, branch),
    group('dgm:else', ChooseChild.Else, new Record([[0, 'name', text]], content, true)),
  ],
);
/**
 * Closes the cycle: a node can hold further nodes, directly or through loops and choices.
 */
const layoutNode: Body = new Record(
  attributesOf(LayoutNodeAttribute, { name: text, styleLbl: text, chOrder: choice(ChildOrder), moveWith: text }),
  content,
  true,
);

/**
 * One record for the three kinds of sample data; the child number in the definition tells them
 * apart.
 */
const sample = new Record([[0, 'useDef', onOff]], [group('dgm:dataModel', 0, dataModel)]);

/**
 * The root node takes its number from the same table as nested nodes, not from the table of the
 * sample data beside it, so the numbers of both tables meet in this one record and must stay
 * distinct.
 */
export const diagramLayout = new Record(
  [...definitionAttributes, [DefinitionAttribute.DefaultStyle, 'defStyle', text]],
  [
    ...definitionChildren,
    group('dgm:sampData', LayoutChild.SampleData, sample),
    group('dgm:styleData', LayoutChild.StyleData, sample),
    group('dgm:clrData', LayoutChild.ColorData, sample),
    group('dgm:layoutNode', E.LayoutNode, layoutNode),
  ],
);
