/*
 * Converts the data model of a diagram to JSON and back. The codecs nest: the model holds lists of
 * points and connections, and a point holds its presentation settings, shape properties and text.
 * Plain fields are told by rows, the two list classes are filled through their own adding method,
 * and the map of pictures has a row written by hand. Codecs are handed over as values while the
 * module loads, so each must be declared above the one that uses it.
 */
import type { CEffectProperties } from '../../../common/format/effects/CEffectProperties.ts';
import {
  BgFormat,
  type CCommonDataList,
  Cxn,
  CxnLst,
  DataModel,
  Point,
  PrSet,
  PtLst,
  Whole,
} from '../../../common/smartart/model/DataModel.ts';
import { type Codec, flag, listOf, node, number, objectOf, type Row, rowsOf, text } from '../base/node.ts';
import { textBody } from '../charts/chartNode.ts';
import { fillNode } from '../drawings/fills.ts';
import { effectsOf, lineNode, shapeProperties, shapeStyle } from '../drawings/shapeProperties.ts';
import { diagramWords } from './diagramWords.ts';
import { variables } from './layoutParts.ts';

// What a diagram shows: its points, and the connections between them.

const shown = rowsOf<PrSet>();
/**
 * Names that look alike do not share a codec: `phldr` and `custT` are flags, `phldrT` is text, and
 * the names gathered in the two inner lists are all numbers. A field of another kind needs a row
 * of its own.
 */
export const presentation = node(
  () => new PrSet(),
  [
    shown('coherent3DOff', 'coherent3DOff', flag),
    shown('csCatId', 'csCatId', text),
    shown('csTypeId', 'csTypeId', text),
    shown('custAng', 'custAng', number),
    shown('custFlipHor', 'custFlipHor', flag),
    shown('custFlipVert', 'custFlipVert', flag),
    ...(
      [
        ...(['custLinFactNeighborX', 'custLinFactNeighborY', 'custLinFactX', 'custLinFactY'] as const),
        ...(['custRadScaleInc', 'custRadScaleRad', 'custScaleX', 'custScaleY', 'custSzX', 'custSzY'] as const),
      ] as const
    ).map((name) => shown(name, name, number)),
    shown('custT', 'custT', flag),
    shown('loCatId', 'loCatId', text),
    shown('loTypeId', 'loTypeId', text),
    shown('phldr', 'phldr', flag),
    shown('phldrT', 'phldrT', text),
    shown('presAssocID', 'presAssocID', text),
    shown('presLayoutVars', 'presLayoutVars', variables),
    shown('presName', 'presName', text),
    shown('presStyleCnt', 'presStyleCnt', number),
    shown('presStyleIdx', 'presStyleIdx', number),
    shown('presStyleLbl', 'presStyleLbl', text),
    shown('qsCatId', 'qsCatId', text),
    shown('qsTypeId', 'qsTypeId', text),
    shown('style', 'style', shapeStyle),
  ],
);

const item = rowsOf<Point>();
/**
 * `presentation` has to stand above this, because the row takes the constant itself as soon as the
 * module loads.
 */
export const point = node(
  () => new Point(),
  [
    item('modelId', 'modelId', text),
    item('type', 'type', diagramWords.PtType),
    item('cxnId', 'cxnId', text),
    item('prSet', 'prSet', presentation),
    item('spPr', 'spPr', shapeProperties),
    item('t', 't', textBody),
  ],
);

const link = rowsOf<Cxn>();
/**
 * The ids are text and the two orders are numbers. The type goes through a word list in which one
 * word, `unknownRelationShip`, differs in a capital letter from the name in the model.
 */
export const connection = node(
  () => new Cxn(),
  [
    link('destId', 'destId', text),
    link('destOrd', 'destOrd', number),
    ...(['modelId', 'parTransId', 'presId', 'sibTransId', 'srcId'] as const).map((name) => link(name, name, text)),
    link('srcOrd', 'srcOrd', number),
    link('type', 'type', diagramWords.CxnType),
  ],
);

/**
 * The item type follows from the list class. While `List` is still open the compiler cannot work
 * this out, hence the casts in `partsOf`.
 */
type ItemOf<List> = List extends CCommonDataList<infer T> ? T : never;
/**
 * A codec for a list class that stands in JSON as a bare array: a list of three points becomes an
 * array of three, with no object around it.
 */
const partsOf = <List extends PtLst | CxnLst>(make: () => List, codec: Codec<ItemOf<List>>): Codec<List> => ({
  write: ({ list }, writer) => (list as ItemOf<List>[]).map((one) => codec.write(one, writer)),
  read(json, reader) {
    const made = make() as unknown as CCommonDataList<ItemOf<List>>;
    for (const one of listOf(json)) {
      const part = codec.read(one, reader);
      // The current length is the next free index, so parts are appended in order and an
      // unreadable one leaves no gap: if the second of three fails, the third lands at index 1.
      if (part) made.addToLst(made.list.length, part);
    }
    return made as unknown as List;
  },
});

/**
 * The little that the effect rows ask of an owner; both `BgFormat` and `Whole` are used with it.
 */
interface Effective {
  effect: CEffectProperties | null;
  setEffect(effects: CEffectProperties): void;
}
/**
 * Both keys lead to the same `effect` field and the same setter, so an owner holds one effect
 * value, whichever key brought it. The rows are built once and shared by the two nodes below.
 */
const effects = (['effectDag', 'effectLst'] as const).map((key) =>
  effectsOf<Effective>(
    key,
    ({ effect }) => effect,
    (owner, value) => owner.setEffect(value),
  ),
);
const ground = rowsOf<BgFormat>();
export const background = node(() => new BgFormat(), [ground('fill', 'fill', fillNode), ...effects]);
const all = rowsOf<Whole>();
const whole = node(() => new Whole(), [all('ln', 'ln', lineNode), ...effects]);

/** The pictures of items that are not shown now. */
const pictures: Row<DataModel> = {
  key: 'pictures',
  // A map has no JSON form of its own, so each entry becomes an object with `item` and `fill`. An
  // empty map gives undefined rather than an empty array.
  write: ({ pictures: own }, writer) =>
    own.size ? Array.from(own, ([owner, fill]) => ({ item: owner, fill: fillNode.write(fill, writer) })) : undefined,
  read(json, into, reader) {
    // Replaces the whole map instead of adding to it. If an item occurs twice, the later fill
    // wins.
    into.pictures = new Map(
      listOf(json).flatMap((one) => {
        const { item: owner, fill } = objectOf(one);
        // An entry counts only with a string for its item and a fill that could be read. The outer
        // brackets of the result are taken off by `flatMap`, which leaves the pair that `Map`
        // needs; an empty array drops the entry.
        const read = fillNode.read(fill, reader);
        return typeof owner === 'string' && read ? [[owner, read] as const] : [];
      }),
    );
  },
};
const model = rowsOf<DataModel>();
/**
 * The lists need `partsOf` with a factory for the right class, while `pictures` is already a
 * finished row and goes in as it is.
 */
export const dataModel = node(
  () => new DataModel(),
  [
    model('bg', 'bg', background),
    model(
      'cxnLst',
      'cxnLst',
      partsOf(() => new CxnLst(), connection),
    ),
    model(
      'ptLst',
      'ptLst',
      partsOf(() => new PtLst(), point),
    ),
    model('whole', 'whole', whole),
    pictures,
  ],
);
