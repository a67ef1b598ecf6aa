/*
 * Holds a layout definition as a tree and tells how that tree is read from a binary stream and
 * written to one. The classes list the fields, and the records pair these with their numbers in
 * the stream. Control starts at layoutDef, goes to its one root node, and from there through
 * content and nestedElements into elements, which leads back to the records of nodes, iterations
 * and choices. These records refer to each other in a circle, so elements is looked up only while
 * something is read or written, when the whole module has been set up.
 */
import {
  ChooseChild,
  DefinitionAttribute,
  LayoutElement as E,
  IteratorAttribute as I,
  LayoutChild,
  LayoutNodeAttribute,
} from '../../base/codes/binary/diagramBinary.ts';
import { bool, byte as byteKind, given, list, long, nested, text as textKind } from '../../base/records/kinds.ts';
import { FormatRecord, formatRecord } from '../../format/base/formatRecord.ts';
import {
  type AttributeField,
  byte,
  type ChildField,
  child,
  DrawingRecord,
  flag,
  items,
  type RecordForm,
  text,
} from '../../shapes/binary/DrawingRecord.ts';
import { type DataModel, dataModel } from './DataModel.ts';
import {
  type Alg,
  alg,
  type ConstrLst,
  constrLst,
  type RuleLst,
  ruleLst,
  type SShape,
  sshape,
  type VarLst,
  varLst,
} from './layoutParts.ts';
import { definitionChildren, definitionFields, whole } from './records.ts';

// How data become shapes: nodes within nodes, with iterations and choices between them.

/** Which data nodes to take: from one set to the next, a step for each entry of the lists. */
const steps = {
  axis: given(list(byteKind), () => []),
  ptType: given(list(byteKind), () => []),
  cnt: given(list(long), () => []),
  st: given(list(long), () => []),
  step: given(list(long), () => []),
  hideLastTrans: given(list(bool), () => []),
};
/**
 * PresOf, ForEach and If all take these lists in through steps, so one set of readers and writers
 * serves the three. The order of the entries counts, because each stands for a step.
 */
export interface IteratorAttributes {
  axis: number[];
  ptType: number[];
  cnt: number[];
  st: number[];
  step: number[];
  hideLastTrans: boolean[];
}
/**
 * Makes the reader and writer of one list. The kind has to fit the list, since the casts below
 * keep the compiler from noticing a mismatch: "flag" for booleans, "long" or "byte" for numbers.
 */
const entries = <Name extends keyof IteratorAttributes>(
  name: Name,
  kind: 'byte' | 'long' | 'flag',
): AttributeField<IteratorAttributes> => ({
  index: I[name],
  // A list has no length in the stream: its attribute number comes once for each entry, and each
  // call adds one value at the end. Two cnt attributes with 1 and 0 give cnt [1, 0].
  read(stream, into) {
    const value = kind === 'long' ? stream.GetLong() : stream.GetUChar();
    (into[name] as unknown[]).push(kind === 'flag' ? value !== 0 : value);
  },
  // Writes the same number again for each entry, in order, so an empty list leaves nothing in the
  // stream. Zero and false are written too, as leaving them out would shift later entries:
  // hideLastTrans [true, false] becomes the bytes 1 and 0.
  write(writer, from) {
    for (const value of from[name])
      if (kind === 'long') writer._WriteInt1(I[name], value as number);
      else writer._WriteUChar1(I[name], Number(value));
  },
});
const iterator = [
  entries('st', 'long'),
  entries('step', 'long'),
  entries('hideLastTrans', 'flag'),
  entries('cnt', 'long'),
  entries('axis', 'byte'),
  entries('ptType', 'byte'),
];

/** The data that a node shows. */
export class PresOf extends formatRecord({ name: textKind, ...steps }) {}
const presOf = new DrawingRecord<PresOf>(() => new PresOf(), [text(I.name, 'name'), ...iterator]);

/** What nodes, iterations and branches hold. */
export abstract class LayoutBaseClass extends FormatRecord {
  alg?: Alg;
  shape?: SShape;
  presOf?: PresOf;
  constrLst?: ConstrLst;
  ruleLst?: RuleLst;
  varLst?: VarLst;
  /** The elements within, in their order. */
  readonly list: NestedElement[] = [];

  /**
   * The index follows splice: 0 puts the element first, the length of the list or more puts it
   * last, and a negative one counts from the end.
   */
  addToLst(index: number, element: NestedElement): void {
    this.list.splice(index, 0, element);
  }
}
export type NestedElement = Choose | ForEach | LayoutNode;

/** An element for each of some data nodes. */
export class ForEach extends formatRecord({ name: textKind, ref: textKind, ...steps }, LayoutBaseClass) {}

/** Holds where what a function says of the data is as the value says. */
export class If extends formatRecord(
  { name: textKind, ref: textKind, func: byteKind, arg: textKind, op: byteKind, val: textKind, ...steps },
  LayoutBaseClass,
) {}

export class Else extends formatRecord({ name: textKind }, LayoutBaseClass) {}

/** The first branch that holds, or else the last. */
export class Choose extends formatRecord({ name: textKind }) {
  readonly if: If[] = [];
  else?: Else;

  /**
   * The place matters, because an earlier branch that holds wins over later ones.
   */
  addToLstIf(index: number, branch: If): void {
    this.if.splice(index, 0, branch);
  }
  setElse(branch: Else): void {
    this.else = branch;
  }
}

/** What makes a shape, or holds others that do. */
export class LayoutNode extends formatRecord(
  { name: textKind, styleLbl: textKind, chOrder: byteKind, moveWith: textKind },
  LayoutBaseClass,
) {}

/** Elements within stand in their order, whatever their kind. */
const nestedElements: ChildField<LayoutBaseClass> = {
  types: [E.Choose, E.ForEach, E.LayoutNode],
  // The type picks the record to read with. An element that comes back empty is left out, so the
  // list has no gaps.
  read(reader, into, type) {
    const element = elements[type]!.read(reader);
    if (element) into.list.push(element);
  },
  write(writer, from) {
    for (const element of from.list) {
      // The class decides the type number. Whatever is neither a Choose nor a ForEach is written
      // as a LayoutNode, so another kind of NestedElement needs a test of its own here, besides an
      // entry in types and in elements.
      const type = element instanceof Choose ? E.Choose : element instanceof ForEach ? E.ForEach : E.LayoutNode;
      writer.WriteRecord1(type, element, () => elements[type]!.write(writer, element));
    }
  },
};
/**
 * Shared by the records of If, Else, ForEach and LayoutNode, whose classes extend LayoutBaseClass.
 * Choose doesn't extend it and holds branches alone, so its record goes without.
 */
const content: ChildField<LayoutBaseClass>[] = [
  child(E.Alg, 'alg', alg),
  child(E.SShape, 'shape', sshape),
  child(E.PresOf, 'presOf', presOf),
  child(E.ConstrLst, 'constrLst', constrLst),
  child(E.RuleLst, 'ruleLst', ruleLst),
  child(E.VarLst, 'varLst', varLst),
  nestedElements,
];

const branch = new DrawingRecord<If>(
  () => new If(),
  [
    text(I.name, 'name'),
    ...iterator,
    text(I.ref, 'ref'),
    byte(I.op, 'op'),
    byte(I.func, 'func'),
    text(I.val, 'val'),
    text(I.arg, 'arg'),
  ],
  content,
);
/**
 * Else and Choose have a name as their sole attribute, under number 0 and not under a number of
 * the iterator attributes.
 */
const otherwise = new DrawingRecord<Else>(() => new Else(), [text(0, 'name')], content);
const choose = new DrawingRecord<Choose>(
  () => new Choose(),
  [text(0, 'name')],
  [
    items(
      ChooseChild.If,
      branch,
      (owner) => owner.if,
      (owner, value) => owner.if.push(value),
    ),
    child(ChooseChild.Else, 'else', otherwise),
  ],
);
const forEach = new DrawingRecord<ForEach>(
  () => new ForEach(),
  [text(I.name, 'name'), ...iterator, text(I.ref, 'ref')],
  content,
);
/**
 * Nodes number their attributes by a list of their own and have no iterator: which data they show
 * is told by presOf within them.
 */
const layoutNode = new DrawingRecord<LayoutNode>(
  () => new LayoutNode(),
  [
    text(LayoutNodeAttribute.name, 'name'),
    text(LayoutNodeAttribute.styleLbl, 'styleLbl'),
    byte(LayoutNodeAttribute.chOrder, 'chOrder'),
    text(LayoutNodeAttribute.moveWith, 'moveWith'),
  ],
  content,
);
/**
 * The keys have to be the same as the types in nestedElements, which looks records up here without
 * a check. The casts are needed because each record handles one class; they hold as long as the
 * key and the class chosen in write agree.
 */
const elements: Readonly<Record<number, RecordForm<NestedElement>>> = {
  [E.Choose]: choose as RecordForm<NestedElement>,
  [E.ForEach]: forEach as RecordForm<NestedElement>,
  [E.LayoutNode]: layoutNode as RecordForm<NestedElement>,
};

/** Data that show what a layout, a style or a choice of colours looks like. */
export class SampData extends formatRecord({ useDef: bool, dataModel: whole<DataModel>() }) {}
/**
 * One record serves sampData, styleData and clrData, which differ only in the child number that
 * layoutDef gives them.
 */
const sample = new DrawingRecord<SampData>(
  () => new SampData(),
  [flag(0, 'useDef')],
  [child(0, 'dataModel', dataModel)],
);

const samples = nested<SampData>(() => SampData);
/** With this begin the ids of the layouts that people choose from here. */
export const ownLayouts = 'diagram/layout/';

export class LayoutDef extends formatRecord({
  ...definitionFields,
  defStyle: textKind,
  sampData: samples,
  styleData: samples,
  clrData: samples,
  layoutNode: nested<LayoutNode>(() => LayoutNode),
}) {}
/**
 * The root node has the same type number here as nodes within nodes, but it is a single child and
 * not part of a list.
 */
export const layoutDef = new DrawingRecord<LayoutDef>(
  () => new LayoutDef(),
  [
    text(DefinitionAttribute.MinVersion, 'minVer'),
    text(DefinitionAttribute.UniqueId, 'uniqueId'),
    text(DefinitionAttribute.DefaultStyle, 'defStyle'),
  ],
  [
    ...definitionChildren,
    child(LayoutChild.SampleData, 'sampData', sample),
    child(LayoutChild.StyleData, 'styleData', sample),
    child(LayoutChild.ColorData, 'clrData', sample),
    child(E.LayoutNode, 'layoutNode', layoutNode),
  ],
);
