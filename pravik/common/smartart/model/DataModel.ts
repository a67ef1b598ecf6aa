/*
 * Keeps the data of a diagram as points and connections, together with the records that read and
 * write them. A DiagramData owns a DataModel, which owns both lists; connections name their ends
 * by the ids of points, so lookups go by id and not by object. Lists change through addToLst and
 * removeFromLst, which tell the history before they touch the array, and the records fill lists by
 * the same addToLst. A layout writes its shapes into these lists too, and the PrSet of a point
 * says how it is shown.
 */
import {
  DataModelChild,
  PresentationAttribute as P,
  PointAttribute,
  PointChild,
  PointType,
  PresentationChild,
} from '../../base/codes/binary/diagramBinary.ts';
import { numbered } from '../../base/codes/binary/numbered.ts';
import { diagramChanges } from '../../base/codes/diagramChanges.ts';
import { historyitem_CCommonDataListAdd } from '../../base/codes/historyItems.ts';
import {
  historyitem_type_BgFormat,
  historyitem_type_Cxn,
  historyitem_type_CxnLst,
  historyitem_type_DataModel,
  historyitem_type_DiagramData,
  historyitem_type_Point,
  historyitem_type_PrSet,
  historyitem_type_PtLst,
  historyitem_type_Whole,
} from '../../base/codes/objectTypes.ts';
import { History } from '../../base/globals.ts';
import {
  bool,
  byte as byteKind,
  double as doubleKind,
  long,
  nested,
  text as textKind,
} from '../../base/records/kinds.ts';
import type { IdMap } from '../../format/base/CBaseObject.ts';
import { CPartObject, partObject, registerParts } from '../../format/base/partObject.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { type CEffectProperties, effectProperties as effectKind } from '../../format/effects/CEffectProperties.ts';
import { type CUniFill, uniFill as fillKind } from '../../format/fills/CUniFill.ts';
import { type CLn, ln as lineKind } from '../../format/lines/CLn.ts';
import type { CShapeStyle } from '../../format/shape/CShapeStyle.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CChangesDrawingsContent, drawingContent } from '../../history/changes/drawings/contentChanges.ts';
import {
  type AttributeField,
  byte,
  child,
  DrawingRecord,
  emu,
  flag,
  int32,
  items,
  scaled,
  text,
  within,
} from '../../shapes/binary/DrawingRecord.ts';
import { effectProperties } from '../../shapes/binary/effectRecords.ts';
import { uniFill } from '../../shapes/binary/fillRecords.ts';
import { ln } from '../../shapes/binary/lineRecords.ts';
import { shapeStyle, spPr } from '../../shapes/binary/shapeRecords.ts';
import { textBody } from '../../shapes/binary/textRecords.ts';
import type { CTextBody } from '../../shapes/objects/text/CTextBody.ts';
import { VarLst, varLst } from './layoutParts.ts';

// What a diagram shows: points, which hold the texts, and the connections between them. Points also stand for the shapes
// and for what leads from one item to the next.

/** A list of the parts of a data model. */
export abstract class CCommonDataList<T extends CPartObject> extends CPartObject {
  /**
   * Readonly guards just the reference. Change the array through addToLst and removeFromLst, or
   * the history won't know of it.
   */
  readonly list: T[] = [];

  addToLst(index: number, item: T): void {
    // An index out of range is brought to the nearest end: in a list of three, 9 becomes 3 and -1
    // becomes 0. The history gets this place, not the one that was asked for.
    const at = Math.min(Math.max(index, 0), this.list.length);
    if (History.CanAddChanges())
      History.Add(new CChangesDrawingsContent(this, historyitem_CCommonDataListAdd, at, [item], true));
    this.list.splice(at, 0, item);
    // The item learns its owner here, so whatever fills a list, copying and reading included, goes
    // through this method.
    this.setParentToChild(item);
  }

  removeFromLst(index: number): void {
    const item = this.list[index];
    // An index without an item changes nothing and leaves no trace in the history.
    if (!item) return;
    // Adding and removing share one kind of change; the last argument tells them apart, true for
    // adding and false for removing.
    if (History.CanAddChanges())
      History.Add(new CChangesDrawingsContent(this, historyitem_CCommonDataListAdd, index, [item], false));
    this.list.splice(index, 1);
  }

  /** Takes out all that the function names. */
  protected removeWhere(isRemoved: (item: T) => boolean): void {
    // Runs from the end, since a removal shifts all that follows: going forwards, the item after a
    // removed one would be skipped.
    for (let i = this.list.length - 1; i >= 0; i--) if (isRemoved(this.list[i]!)) this.removeFromLst(i);
  }

  override fillObject(copy: this, idMap?: IdMap): void {
    super.fillObject(copy, idMap);
    // The copy gets duplicates, never the items themselves, as an item belongs to one list. The id
    // map is handed on to each of them.
    for (const item of this.list) copy.addToLst(copy.list.length, item.createDuplicate(idMap));
  }
}
// Ties this kind of change to the array that it is about. It holds for points and connections
// alike, as both lists share the base class.
drawingContent(historyitem_CCommonDataListAdd, (owner: CCommonDataList<CPartObject>) => owner.list);

/** How a point is shown. Angles are in radians, factors are plain numbers, lengths are in millimetres. */
export class PrSet extends partObject(historyitem_type_PrSet, diagramChanges.prSet, {
  coherent3DOff: bool,
  csCatId: textKind,
  csTypeId: textKind,
  custAng: doubleKind,
  custFlipHor: bool,
  custFlipVert: bool,
  custLinFactNeighborX: doubleKind,
  custLinFactNeighborY: doubleKind,
  custLinFactX: doubleKind,
  custLinFactY: doubleKind,
  custRadScaleInc: doubleKind,
  custRadScaleRad: doubleKind,
  custScaleX: doubleKind,
  custScaleY: doubleKind,
  custSzX: doubleKind,
  custSzY: doubleKind,
  custT: bool,
  loCatId: textKind,
  loTypeId: textKind,
  phldr: bool,
  phldrT: textKind,
  presAssocID: textKind,
  presName: textKind,
  presStyleCnt: long,
  presStyleIdx: long,
  presStyleLbl: textKind,
  qsCatId: textKind,
  qsTypeId: textKind,
  presLayoutVars: nested<VarLst>(() => VarLst),
  style: ownedObject<CShapeStyle>(),
}) {}
/**
 * A factor is stored as a number 100_000 times as large: 1.5 stands as 150_000 in the record.
 */
const factor = scaled(100_000);
/**
 * The attributes hold plain values; the layout variables and the style have parts of their own and
 * so are child records. Angles are stored in 60_000ths of a degree: a quarter turn, π / 2 in
 * radians, is 5_400_000.
 */
const presentation = new DrawingRecord<PrSet>(
  () => new PrSet(),
  [
    flag(P.coherent3DOff, 'coherent3DOff'),
    text(P.csCatId, 'csCatId'),
    text(P.csTypeId, 'csTypeId'),
    scaled((60_000 * 180) / Math.PI)(P.custAng, 'custAng'),
    flag(P.custFlipHor, 'custFlipHor'),
    flag(P.custFlipVert, 'custFlipVert'),
    factor(P.custLinFactNeighborX, 'custLinFactNeighborX'),
    factor(P.custLinFactNeighborY, 'custLinFactNeighborY'),
    factor(P.custLinFactX, 'custLinFactX'),
    factor(P.custLinFactY, 'custLinFactY'),
    factor(P.custRadScaleInc, 'custRadScaleInc'),
    factor(P.custRadScaleRad, 'custRadScaleRad'),
    factor(P.custScaleX, 'custScaleX'),
    factor(P.custScaleY, 'custScaleY'),
    emu(P.custSzX, 'custSzX'),
    emu(P.custSzY, 'custSzY'),
    flag(P.custT, 'custT'),
    text(P.loCatId, 'loCatId'),
    text(P.loTypeId, 'loTypeId'),
    flag(P.phldr, 'phldr'),
    text(P.phldrT, 'phldrT'),
    text(P.presAssocID, 'presAssocID'),
    text(P.presName, 'presName'),
    int32(P.presStyleCnt, 'presStyleCnt'),
    int32(P.presStyleIdx, 'presStyleIdx'),
    text(P.presStyleLbl, 'presStyleLbl'),
    text(P.qsCatId, 'qsCatId'),
    text(P.qsTypeId, 'qsTypeId'),
  ],
  [child(PresentationChild.Variables, 'presLayoutVars', varLst), child(PresentationChild.Style, 'style', shapeStyle)],
);

/** Names of shapes that take a picture, and those that don't although their label says so. */
const noPictures: Readonly<Record<string, readonly string[]>> = {
  node1: ['imageRepeatNode'],
  alignImgPlace1: [
    'ChildAccent',
    'bentUpArrow1',
    'ParentShape1',
    'ParentShape2',
    'Text1',
    'Text2',
    'Text3',
    'Text4',
    'Text5',
    'Text6',
  ],
  bgImgPlace1: ['LeftNode', 'RightNode', 'Background'],
  alignNode1: ['imageAccentRepeatNode'],
};
/**
 * With one of these labels a shape takes a picture whatever its name is, unless noPictures lists
 * the name.
 */
const pictureLabels: readonly string[] = ['alignImgPlace1', 'bgImgPlace1', 'fgImgPlace1'];
const pictureNames: readonly string[] = ['Image', 'imageRepeatNode', 'pictRect'];
/**
 * Here neither part is enough: each entry is a name, a space and a label, and both must fit.
 */
const picturePairs: readonly string[] = ['rect1 bgShp', 'rect1 lnNode1', 'adorn fgAccFollowNode1'];

export class Point extends partObject(historyitem_type_Point, diagramChanges.point, {
  modelId: textKind,
  type: byteKind,
  cxnId: textKind,
  prSet: ownedObject<PrSet>(),
  spPr: ownedObject<CSpPr>(),
  t: ownedObject<CTextBody>(),
}) {
  /**
   * Points without an id all give the empty string, so they can't be told apart in a map by id.
   */
  getModelId(): string {
    return this.modelId ?? '';
  }

  /**
   * A point whose type isn't given is an ordinary node. Ask this rather than the type when
   * comparing, as the type may be null.
   */
  get kind(): number {
    return this.type ?? PointType.node;
  }

  /** Which insets of its text the layout may set. */
  isRecalculateInsets(): { Top: boolean; Bottom: boolean; Left: boolean; Right: boolean } {
    const own = this.t?.bodyPr;
    // An inset of 0 is a number, so it counts as given and the layout must leave it. Without a
    // text, all four are free.
    const isFree = (inset: number | null | undefined): boolean => typeof inset !== 'number';
    return { Top: isFree(own?.tIns), Bottom: isFree(own?.bIns), Left: isFree(own?.lIns), Right: isFree(own?.rIns) };
  }

  setUniFill(fill: CUniFill | null): void {
    // The fill needs shape properties to stand in. They are made even where the fill is null.
    if (!this.spPr) this.setSpPr(new CSpPr());
    this.spPr!.setFill(fill);
  }

  isBlipFillPlaceholder(): boolean {
    if (!this.prSet) return false;
    const { presStyleLbl, presName } = this.prSet;
    const [label, name] = [presStyleLbl ?? '', presName ?? ''];
    // Exceptions come first, as the tests below would let them through: imageRepeatNode is among
    // the picture names, but takes no picture under the label node1.
    if (noPictures[label]?.includes(name)) return false;
    return (
      pictureLabels.includes(label) ||
      pictureNames.includes(name) ||
      name.includes('image') ||
      picturePairs.includes(`${name} ${label}`)
    );
  }
}
const point = new DrawingRecord<Point>(
  () => new Point(),
  [
    text(PointAttribute.ModelId, 'modelId'),
    byte(PointAttribute.Type, 'type'),
    text(PointAttribute.ConnectionId, 'cxnId'),
  ],
  [
    child(PointChild.Properties, 'prSet', presentation),
    child(PointChild.Shape, 'spPr', spPr),
    child(PointChild.Text, 't', textBody),
  ],
);

/** What a connection says, by the words of files. */
export const ConnectionType = numbered('parOf', 'presOf', 'presParOf', 'unknownRelationship');

/**
 * The order numbers depend on the kind. As connectNodes writes them, srcOrd is the index of the
 * child for presParOf; for presOf it counts the earlier places that show the item, and destOrd is
 * the index of the item within the node.
 */
export class Cxn extends partObject(historyitem_type_Cxn, diagramChanges.cxn, {
  destId: textKind,
  destOrd: long,
  modelId: textKind,
  parTransId: textKind,
  presId: textKind,
  sibTransId: textKind,
  srcId: textKind,
  srcOrd: long,
  type: long,
}) {
  /**
   * A connection without a type joins items as parent and child.
   */
  get kind(): number {
    return this.type ?? ConnectionType.parOf;
  }
  getTypeString(): string | undefined {
    // Works because the names stand in the order of their numbers. Without a type the index is -1
    // and the result undefined; there is no falling back on parOf as in kind.
    return Object.keys(ConnectionType)[this.type ?? -1];
  }
  getTypeEnum(name: string): number {
    // A word that isn't known becomes unknownRelationship, and is written back as that.
    return ConnectionType[name as keyof typeof ConnectionType] ?? ConnectionType.unknownRelationship;
  }
}
/**
 * Order numbers are stored as text, unlike the counts and indices of PrSet.
 */
const order = (index: number, name: 'destOrd' | 'srcOrd'): AttributeField<Cxn> => ({
  index,
  read(stream, into) {
    const number = Number.parseInt(stream.GetString2(), 10);
    // Text that doesn't start with a number leaves the field as it was, so NaN never gets into the
    // data.
    if (!Number.isNaN(number)) into[name] = number;
  },
  write: (writer, from) => writer._WriteString2(index, from[name]?.toString()),
});
const connection = new DrawingRecord<Cxn>(
  () => new Cxn(),
  [
    text(0, 'modelId'),
    {
      index: 1,
      // The record holds the type as a word, while the field holds its number, so both ways go
      // through the conversions of Cxn.
      read: (stream, into) => into.setType(into.getTypeEnum(stream.GetString2())),
      write: (writer, from) => writer._WriteString2(1, from.getTypeString()),
    },
    text(2, 'destId'),
    order(3, 'destOrd'),
    text(4, 'srcId'),
    order(5, 'srcOrd'),
    text(6, 'parTransId'),
    text(7, 'sibTransId'),
    text(8, 'presId'),
  ],
);

export class PtLst extends CCommonDataList<Point> {
  override getObjectType(): number {
    return historyitem_type_PtLst;
  }
  /**
   * Builds a new map at each call: it doesn't follow later changes of the list. Where two points
   * share an id, the later one is found.
   */
  getPtMap(): Map<string, Point> {
    return new Map(this.list.map((one) => [one.getModelId(), one]));
  }
  /** Takes out the points that stand in a map. */
  removeChildrenFromMap(map: ReadonlyMap<string, Point>): void {
    // Compares ids, not objects: a point goes even if the map holds another one with the same id.
    this.removeWhere((one) => map.has(one.getModelId()));
  }
}

/** Connections by the point that they come from, then by the one that they lead to. */
export type CxnMap = Map<string, Map<string, Cxn>>;

export class CxnLst extends CCommonDataList<Cxn> {
  override getObjectType(): number {
    return historyitem_type_CxnLst;
  }
  /**
   * The kind is no part of the key. Of two connections with the same ends, the map holds the later
   * one, even if they say different things; connectNodes therefore uses keys with the kind in
   * them.
   */
  getCxnMap(): CxnMap {
    const map: CxnMap = new Map();
    for (const one of this.list) {
      const from = one.srcId ?? '';
      if (!map.has(from)) map.set(from, new Map());
      map.get(from)!.set(one.destId ?? '', one);
    }
    return map;
  }
  /** Takes out the connections that stand in a map. */
  removeChildrenFromMap(map: CxnMap): void {
    // Flattens both levels of the map to the ids of the connections themselves, as the keys are
    // just the ids of their ends.
    const ids = new Set([...map.values()].flatMap((ends) => [...ends.values()].map((one) => one.modelId)));
    this.removeWhere((one) => ids.has(one.modelId));
  }
}
/**
 * Both lists have the same form: no attributes, and their items as child records of type 0. Each
 * item read is put at the end, so the order in the record is kept.
 */
const listOf = <T extends CPartObject, List extends CCommonDataList<T>>(
  create: () => List,
  form: DrawingRecord<T>,
): DrawingRecord<List> =>
  new DrawingRecord<List>(create, null, [
    items(
      0,
      form,
      (owner) => owner.list,
      (owner, item) => owner.addToLst(owner.list.length, item),
    ),
  ]);

/** The look of the diagram as a whole. */
export class Whole extends partObject(historyitem_type_Whole, diagramChanges.whole, {
  ln: lineKind,
  effect: effectKind,
}) {}
export const wholeForm = new DrawingRecord<Whole>(() => new Whole(), null, [
  child<Whole, CLn>(0, 'ln', ln),
  child<Whole, CEffectProperties>(1, 'effect', effectProperties),
]);

/** What lies behind the diagram. */
export class BgFormat extends partObject(historyitem_type_BgFormat, diagramChanges.background, {
  fill: fillKind,
  effect: effectKind,
}) {}
export const backgroundForm = new DrawingRecord<BgFormat>(() => new BgFormat(), null, [
  child<BgFormat, CUniFill>(0, 'fill', uniFill),
  child<BgFormat, CEffectProperties>(1, 'effect', effectProperties),
]);

/** A picture of an item, by the id of that. */
class ItemPicture {
  /**
   * These hold until the record gives something else. A picture whose fill is still null is
   * dropped when the model is read.
   */
  item = '';
  fill: CUniFill | null = null;
}
const itemPicture = new DrawingRecord<ItemPicture>(
  () => new ItemPicture(),
  [text(0, 'item')],
  [child<ItemPicture, CUniFill>(0, 'fill', uniFill)],
);

export class DataModel extends partObject(historyitem_type_DataModel, diagramChanges.dataModel, {
  ptLst: ownedObject<PtLst>(),
  cxnLst: ownedObject<CxnLst>(),
  whole: ownedObject<Whole>(),
  bg: ownedObject<BgFormat>(),
}) {
  /** The pictures of items that the layout has no place for, by item. Another one may show them again. */
  pictures: ReadonlyMap<string, CUniFill> = new Map();

  override fillObject(copy: this, idMap?: IdMap): void {
    super.fillObject(copy, idMap);
    // Pictures are a plain field outside the declared parts, so they are handed over here. Sharing
    // the map is fine as long as nobody alters it: writePresentation puts a new map in its place,
    // and duplicates a fill before a shape gets it.
    copy.pictures = this.pictures;
  }

  /** The point that stands for the diagram: all items hang from it. */
  getMainPoint(): Point | undefined {
    // Gives the first point of this kind, or undefined where there is none or no list at all.
    // Callers must expect that.
    return this.ptLst?.list.find((one) => one.kind === PointType.doc);
  }
}
/**
 * The owner is the array itself, so reading pushes into it and writing walks through it.
 */
const picturesOf = new DrawingRecord<ItemPicture[]>(() => [], null, [
  items(
    0,
    itemPicture,
    (owner) => owner,
    (owner, item) => owner.push(item),
  ),
]);
export const dataModel = new DrawingRecord<DataModel>(() => new DataModel(), null, [
  child(
    DataModelChild.Points,
    'ptLst',
    listOf<Point, PtLst>(() => new PtLst(), point),
  ),
  child(
    DataModelChild.Connections,
    'cxnLst',
    listOf<Cxn, CxnLst>(() => new CxnLst(), connection),
  ),
  child(DataModelChild.Whole, 'whole', wholeForm),
  child(DataModelChild.Background, 'bg', backgroundForm),
  {
    types: [DataModelChild.Pictures],
    // The model keeps a map, which the child records can't fill directly, so the pictures pass
    // through a list. If an item comes twice, its later picture counts.
    read(reader, into) {
      const found = picturesOf.read(reader) ?? [];
      into.pictures = new Map(found.flatMap(({ item, fill }) => (fill ? [[item, fill] as const] : [])));
    },
    write(writer, { pictures }) {
      // Without pictures no record is written; a model read from that keeps the empty map that it
      // starts with.
      if (!pictures.size) return;
      writer.WriteRecord1(DataModelChild.Pictures, pictures, () =>
        picturesOf.write(
          writer,
          Array.from(pictures, ([item, fill]) => ({ item, fill })),
        ),
      );
    },
  },
]);

/** The data part of a diagram. */
export class DiagramData extends partObject(historyitem_type_DiagramData, diagramChanges.diagramData, {
  dataModel: ownedObject<DataModel>(),
}) {
  getDataModel(): DataModel | null {
    return this.dataModel;
  }
}
/**
 * Puts one more record around the data model; the export below shows just its two methods.
 */
const model = within<DataModel>(0, dataModel);
export const diagramData: { read: typeof model.read; write: typeof model.write } = model;

// Stands at the end because a class can't be used before its declaration has run. ItemPicture
// isn't among them: it only carries data between the record and the map.
registerParts(PrSet, Point, Cxn, PtLst, CxnLst, Whole, BgFormat, DataModel, DiagramData);
