/*
 * Writes a whole diagram to JSON and builds it again, as methods for the writer and the reader.
 * Writing stores the diagram first, then gathers its data, its definitions, its present shapes and
 * the records kept beside it. Reading goes the other way: parts and shapes are read outside the
 * history, then the diagram either fills itself from the parts or shows the shapes it was given.
 * The data model travels in a small wrapper with a `type`, which serves the sample data of layouts
 * as well.
 */
import { GraphicFrameChild } from '../../../common/base/codes/binary/presentationBinary.ts';
import { smartArtTypes } from '../../../common/base/codes/smartArtTypes.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { type KeptItems, keepItem, keptOf } from '../../../common/base/records/keptItems.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import { keptChild } from '../../../common/shapes/binary/DrawingRecord.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { type DataModel, DiagramData } from '../../../common/smartart/model/DataModel.ts';
import { type LayoutDef, ownLayouts, SampData } from '../../../common/smartart/model/LayoutDef.ts';
import { type DiagramParts, writeParts } from '../../../common/smartart/parts.ts';
import { SmartArt } from '../../../common/smartart/SmartArt.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import { flag, isObject, type JsonObject, keptRow, keptWith, listOf, objectOf } from '../base/node.ts';
import { writeNonVisual } from '../drawings/nonVisual.ts';
import { shapeProperties } from '../drawings/shapeProperties.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { dataModel as dataModelNode } from './data.ts';
import { colorsDefinition, styleDefinition } from './definitions.ts';
import { layoutDefinition } from './layouts.ts';

/**
 * All of these types are read into the same class, `SampData`. The list is of `unknown` so that
 * `includes` accepts whatever the JSON holds.
 */
const sampleKinds: readonly unknown[] = ['sampData', 'styleData', 'clrData'];

/**
 * The record of the diagram itself. It is left out both when writing and when reading kept
 * records, since the JSON already tells the diagram in full and a second copy could disagree with
 * it.
 */
const ownRecord = keptChild(GraphicFrameChild.SmartArt);
/** What is kept beside the diagram itself, which is told here. */
const besideRecord = (diagram: SmartArt): { kept: KeptItems } => ({
  kept: keptOf(diagram).filter(({ item }) => item !== ownRecord),
});

/** The number of a layout among those that people choose from. */
const typeOf = (layout: LayoutDef | null): number | undefined =>
  Object.entries(smartArtTypes).find(([name]) => layout?.uniqueId === ownLayouts + name)?.[1];

/** Diagrams: their data, the definitions by which those become shapes, and the shapes that they have now. */
export const diagramWriting = methodsOf<WriterToJSON>()({
  SerSmartArt(diagram: SmartArt): JsonObject {
    // Must come before `getParts()` and the look at the kept records, so that both are taken after
    // the diagram has stored itself.
    diagram.store();
    const { colorsDef, dataModel, layoutDef, styleDef } = diagram.getParts();
    const { spTree, nvGrpSpPr, spPr, locks } = diagram;
    // Found by comparing the layout's id with `ownLayouts` plus each known name. Without a layout,
    // or with one that is not in the list, it is undefined and no `artType` is written; the test
    // against undefined lets a number 0 through.
    const artType = typeOf(layoutDef);
    // Spreading null or false adds nothing, so a part that is absent leaves no key. A shape
    // without JSON is written as null and keeps its place: of three shapes with the second
    // unwritable, `spTree` is the first, null, the third.
    return {
      ...(colorsDef && { colorsDef: colorsDefinition.write(colorsDef, this) }),
      ...(dataModel && { dataModel: this.SerData({ dataModel }, 'diagramData') }),
      ...(layoutDef && { layoutDef: layoutDefinition.write(layoutDef, this) }),
      ...(styleDef && { styleDef: styleDefinition.write(styleDef, this) }),
      ...(spTree.length > 0 && {
        drawing: { spTree: spTree.map((member) => this.SerGraphicObject(member) ?? null), type: 'drawing' },
      }),
      ...(nvGrpSpPr && { nvGrpSpPr: writeNonVisual(nvGrpSpPr, locks ?? 0, diagram.getObjectType()) }),
      ...(spPr && { spPr: shapeProperties.write(spPr, this) }),
      ...keptWith(besideRecord(diagram), this),
      type: 'smartArt',
      ...(artType !== undefined && { artType }),
    };
  },
  SerData(
    { dataModel, useDef }: { readonly dataModel?: DataModel | null; readonly useDef?: boolean | undefined },
    type: string,
  ): JsonObject {
    // `useDef` is tested against undefined, so false is written too. A diagram's own data passes
    // no `useDef` and gets no such key.
    return {
      type,
      ...(useDef !== undefined && { useDef }),
      ...(dataModel && { dataModel: dataModelNode.write(dataModel, this) }),
    };
  },
});

export const diagramReading = methodsOf<ReaderFromJSON>()({
  SmartArtFromJSON(json: unknown, parent: ParaDrawing | null = null): SmartArt {
    const given = objectOf(json);
    const diagram = new SmartArt();
    this.attach(diagram, parent);
    this.fillObject(diagram, given, 'nvGrpSpPr', (own) => diagram.setNvGrpSpPr(own));
    // Sample data is a possible result here too, but only `DiagramData` gives the diagram its
    // model; anything else leaves `dataModel` null.
    const data = this.DataFromJSON(given['dataModel']);
    // Nobody changes a part of a diagram: it has no steps of its own.
    const read = (): { parts: DiagramParts; members: CGraphicObjectBase[] } => ({
      parts: {
        dataModel: (data instanceof DiagramData && data.dataModel) || null,
        colorsDef: colorsDefinition.read(given['colorsDef'], this) ?? null,
        layoutDef: layoutDefinition.read(given['layoutDef'], this) ?? null,
        styleDef: styleDefinition.read(given['styleDef'], this) ?? null,
      },
      members: listOf(objectOf(given['drawing'])['spTree']).flatMap((one) => this.GraphicObjFromJSON(one) ?? []),
    });
    // Runs the reading at once and returns its result. `read` is an arrow function, so `this`
    // inside it is still the reader. Shapes that give nothing are dropped by `flatMap`.
    const { parts, members } = ExecuteNoHistory(read, null, [], true);
    // The shapes were read without a parent, so they are tied to the diagram here, before `show`
    // receives them.
    for (const member of members) member.group = diagram;
    // Shapes that came with the JSON are used as they are: with none the diagram is filled from
    // its parts here, with one or more `show` takes them at the end. Just one of the two calls
    // runs.
    if (!members.length) diagram.fill(parts);
    const beside: { kept?: KeptItems } = {};
    keptRow.read(given['kept'], beside, this);
    // The kept records are first read into a separate holder, which allows the diagram's own
    // record to be sifted out before anything is attached to the diagram.
    for (const { item, bytes } of keptOf(beside)) if (item !== ownRecord) keepItem(diagram, item, bytes);
    if (members.length) diagram.show(writeParts(undefined, parts, members), parts, members);
    return diagram;
  },

  /** Null for data of no known kind. */
  DataFromJSON(json: unknown): DiagramData | SampData | null {
    const { type, useDef, dataModel } = objectOf(json);
    const isSample = sampleKinds.includes(type);
    // `diagramData` goes on to a `DiagramData` and `clrData` to a `SampData`; a missing or
    // different type ends here.
    if (!isSample && type !== 'diagramData') return null;
    const data = isSample ? new SampData() : new DiagramData();
    if (data instanceof SampData) data.useDef = flag.read(useDef, this);
    // The model is read outside the history. If the JSON has no object for it, the data is still
    // returned, only without `setDataModel` being called.
    const model = isObject(dataModel)
      ? ExecuteNoHistory(() => dataModelNode.read(dataModel, this), null, [], true)
      : null;
    if (model) data.setDataModel(model);
    return data;
  },
});
