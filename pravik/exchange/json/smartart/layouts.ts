/*
 * Describes, as tables of rows, how the tree of a SmartArt layout is written to JSON and read
 * back. A layout definition holds a root layout node, and below it nodes, loops and choices nest
 * in each other through one shared set of rows. Writing picks the codec by an element's class,
 * reading by the objType in the JSON. The codecs refer to each other in a circle, which works
 * because nestedElement is looked up only inside functions that run after the module has loaded.
 */
import {
  Choose,
  Else,
  ForEach,
  If,
  type IteratorAttributes,
  type LayoutBaseClass,
  LayoutDef,
  LayoutNode,
  type NestedElement,
  PresOf,
  SampData,
} from '../../../common/smartart/model/LayoutDef.ts';
import { Alg, ConstrLst, RuleLst, SShape, VarLst } from '../../../common/smartart/model/layoutParts.ts';
import {
  type Codec,
  flag,
  later,
  list,
  listOf,
  type NodeCodec,
  node,
  number,
  objectOf,
  type Row,
  rowsOf,
  text,
} from '../base/node.ts';
import { dataModel } from './data.ts';
import { categoryList, titleOf } from './definitions.ts';
import { diagramWords } from './diagramWords.ts';
import { algorithm, constraints, elementType, layoutShape, rules, typed, variables } from './layoutParts.ts';

// How data become shapes: a tree whose elements tell their kinds by "objType".

const steps = rowsOf<IteratorAttributes>();
/**
 * The rows that loops, conditions and presOf have in common; a change here alters the JSON of all
 * three.
 */
export const iterator = [
  // The word for an axis is written in its own way here.
  steps('axis', 'axis', list(typed('axie', diagramWords.AxisType))),
  steps('cnt', 'cnt', list(number)),
  steps('hideLastTrans', 'hideLastTrans', list(flag)),
  steps('ptType', 'ptType', list(elementType)),
  steps('st', 'st', list(number)),
  steps('step', 'step', list(number)),
];

const shown = rowsOf<PresOf>();
export const presentationOf = node(() => new PresOf(), [shown('name', 'name', text), ...iterator], {
  objType: 'presOf',
});

type SlotName = 'alg' | 'shape' | 'presOf' | 'constrLst' | 'ruleLst' | 'varLst';
/**
 * kind is the objType in the JSON and name the field of the owner, and the two can differ: an
 * entry with objType sshape fills the field shape. Class serves layoutItem, which gets an element
 * with no word to go by.
 */
interface Slot {
  readonly kind: string;
  readonly name: SlotName;
  readonly Class: new () => object;
  readonly codec: Codec<object>;
}
/** What an element has one of. */
const slots = [
  { kind: 'alg', name: 'alg', Class: Alg, codec: algorithm },
  { kind: 'sshape', name: 'shape', Class: SShape, codec: layoutShape },
  { kind: 'presOf', name: 'presOf', Class: PresOf, codec: presentationOf },
  { kind: 'constrLst', name: 'constrLst', Class: ConstrLst, codec: constraints },
  { kind: 'ruleLst', name: 'ruleLst', Class: RuleLst, codec: rules },
  { kind: 'varLst', name: 'varLst', Class: VarLst, codec: variables },
] as readonly Slot[];
const slotOf = (json: unknown): Slot | undefined => slots.find(({ kind }) => kind === objectOf(json)['objType']);

/** Elements within, in their order. One of a kind that its owner has one of goes where that belongs. */
const children: Row<LayoutBaseClass> = {
  key: 'list',
  write: (from, writer) => from.list.map((element) => nestedElement.write(element, writer)),
  read(json, into, reader) {
    for (const one of listOf(json)) {
      // A kind that nestedElement does not know comes back undefined, and only then is its slot
      // tried: an entry with objType alg is set as into.alg and does not enter the list. An entry
      // of neither sort is dropped. Appending at list.length keeps the order of the JSON.
      const element = nestedElement.read(one, reader);
      const slot = slotOf(one);
      if (element) into.addToLst(into.list.length, element);
      else if (slot) Object.assign(into, { [slot.name]: slot.codec.read(one, reader) });
    }
  },
};
const single = slots.map(
  ({ name, codec }): Row<LayoutBaseClass> => ({
    key: name,
    write: (from, writer) => from[name] && codec.write(from[name], writer),
    read(json, into, reader) {
      // The value has to name the slot that it stands under: an object with objType ruleLst under
      // the key alg is ignored, and the field stays as it was.
      if (slotOf(json)?.name === name) Object.assign(into, { [name]: codec.read(json, reader) });
    },
  }),
);
const body = [children, ...single];

const placed = rowsOf<LayoutNode>();
export const layoutNode: NodeCodec<LayoutNode> = node(
  () => new LayoutNode(),
  [
    placed('chOrder', 'chOrder', diagramWords.ChildOrderType),
    placed('moveWith', 'moveWith', text),
    placed('name', 'name', text),
    placed('styleLbl', 'styleLbl', text),
    ...body,
  ],
  { objType: 'layoutNode' },
);

const repeated = rowsOf<ForEach>();
export const forEach: NodeCodec<ForEach> = node(
  () => new ForEach(),
  [...iterator, ...body, repeated('name', 'name', text), repeated('ref', 'ref', text)],
  { objType: 'forEach' },
);

const tested = rowsOf<If>();
/**
 * Has no objType, so nestedElement can't recognise it; a condition is read from the if row of
 * choose, where its place tells what it is. The same holds for otherwise under else.
 */
export const branch: NodeCodec<If> = node(
  () => new If(),
  [
    ...iterator,
    ...body,
    tested('arg', 'arg', text),
    tested('func', 'func', diagramWords.FunctionType),
    tested('name', 'name', text),
    tested('op', 'op', diagramWords.FunctionOperator),
    tested('val', 'val', text),
  ],
);
export const otherwise: NodeCodec<Else> = node(() => new Else(), [...body, rowsOf<Else>()('name', 'name', text)]);

const choice = rowsOf<Choose>();
export const choose: NodeCodec<Choose> = node(
  () => new Choose(),
  [
    {
      key: 'if',
      write: (from, writer) => from.if.map((one) => branch.write(one, writer)),
      read(json, into, reader) {
        for (const one of listOf(json)) {
          const read = branch.read(one, reader);
          if (read) into.addToLstIf(into.if.length, read);
        }
      },
    },
    choice('else', 'else', otherwise),
    choice('name', 'name', text),
  ],
  { objType: 'choose' },
);

const nestedElement: Codec<NestedElement> = {
  write(element, writer) {
    if (element instanceof Choose) return choose.write(element, writer);
    // Whatever is neither a choice nor a loop is written as a layout node without a check, so
    // elements of slots must not come here.
    return element instanceof ForEach ? forEach.write(element, writer) : layoutNode.write(element, writer);
  },
  read(json, reader) {
    const { objType } = objectOf(json);
    if (objType === 'choose') return choose.read(json, reader);
    if (objType === 'forEach') return forEach.read(json, reader);
    return objType === 'layoutNode' ? layoutNode.read(json, reader) : undefined;
  },
};

/** Any element of the tree; undefined for one of no known kind. */
export const layoutItem: Codec<object> = {
  write(element, writer) {
    // Slots go first, since nestedElement.write would take an Alg or a PresOf for a layout node.
    const slot = slots.find(({ Class }) => element instanceof Class);
    return slot ? slot.codec.write(element, writer) : nestedElement.write(element as NestedElement, writer);
  },
  read: (json, reader) => nestedElement.read(json, reader) ?? slotOf(json)?.codec.read(json, reader),
};

const sample = rowsOf<SampData>();
/**
 * One shape serves three keys of the definition; type is what tells them apart in the JSON.
 */
export const samples = (type: 'sampData' | 'styleData' | 'clrData'): Codec<SampData> =>
  node(() => new SampData(), [sample('useDef', 'useDef', flag), sample('dataModel', 'dataModel', dataModel)], {
    type,
  });
const definition = rowsOf<LayoutDef>();
export const layoutDefinition = node(
  () => new LayoutDef(),
  [
    definition('catLst', 'catLst', categoryList),
    definition('clrData', 'clrData', samples('clrData')),
    definition('defStyle', 'defStyle', text),
    definition('desc', 'desc', titleOf('desc')),
    definition(
      'layoutNode',
      'layoutNode',
      later(() => layoutNode),
    ),
    definition('minVer', 'minVer', text),
    definition('sampData', 'sampData', samples('sampData')),
    definition('styleData', 'styleData', samples('styleData')),
    definition('title', 'title', titleOf('diagramTitle')),
    definition('uniqueId', 'uniqueId', text),
  ],
);
