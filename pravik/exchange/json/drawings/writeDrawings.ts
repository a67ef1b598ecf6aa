/*
 * Writes drawings as JSON: the frame that places one in text, and the shapes, images, embedded
 * objects, groups and tables inside it. SerParaDrawing writes position, size and wrapping and
 * passes the object on to SerGraphicObject, which lets writeObject choose the method for its class
 * and then adds the id and the kept parts. Groups call SerGraphicObject again for their members,
 * so nesting may go to any depth. Objects that have no JSON form of their own are stored as a
 * binary record, and what no branch knows comes out as undefined. Optional parts are spread in
 * under a condition, so a part that is absent leaves no key.
 */
import { toBase64 } from '../../../common/base/codecs/plainBase64.ts';
import {
  drawing_Inline,
  WRAP_TEXT_SIDE_BOTH_SIDES,
  WRAP_TEXT_SIDE_LARGEST,
  WRAP_TEXT_SIDE_LEFT,
  WRAP_TEXT_SIDE_RIGHT,
  WRAPPING_TYPE_NONE,
  WRAPPING_TYPE_SQUARE,
  WRAPPING_TYPE_THROUGH,
  WRAPPING_TYPE_TIGHT,
  WRAPPING_TYPE_TOP_AND_BOTTOM,
} from '../../../common/base/codes/binary/documentDrawings.ts';
import {
  historyitem_type_Cnx,
  historyitem_type_GroupShape,
  historyitem_type_SlicerView,
} from '../../../common/base/codes/objectTypes.ts';
import { CMemory } from '../../../common/base/memory/CMemory.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CChartSpace } from '../../../common/charts/model/CChartSpace.ts';
import { CKeptFrame } from '../../../common/shapes/binary/CKeptFrame.ts';
import { pptx_content_writer } from '../../../common/shapes/binary/pptx_content_writer.ts';
import { CGraphicFrame } from '../../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../../common/shapes/objects/CImageShape.ts';
import { COleObject } from '../../../common/shapes/objects/COleObject.ts';
import { CShape } from '../../../common/shapes/objects/CShape.ts';
import type { CTextBody } from '../../../common/shapes/objects/text/CTextBody.ts';
import { SmartArt } from '../../../common/smartart/SmartArt.ts';
import type { CWrapPolygon } from '../../../word/drawing/CWrapPolygon.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import { embedPictures } from '../../clipboard/pictures/embedPictures.ts';
import { emu, type JsonObject, keptWith, words } from '../base/node.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { oleAspects, oleKinds, pixels } from './embeddedObjects.ts';
import { blipFill } from './fills.ts';
import { listStyle } from './listStyle.ts';
import { nameRows, writeNonVisual } from './nonVisual.ts';
import { sizeFromH, sizeFromV, writePositionH, writePositionV } from './places.ts';
import { bodyProperties, shapeProperties, shapeStyle, transform } from './shapeProperties.ts';

/** Beside which sides of a drawing text runs. */
export const wrapSides = words({
  bothSides: WRAP_TEXT_SIDE_BOTH_SIDES,
  largest: WRAP_TEXT_SIDE_LARGEST,
  left: WRAP_TEXT_SIDE_LEFT,
  right: WRAP_TEXT_SIDE_RIGHT,
});
/**
 * The words by which the JSON names the ways of wrapping; SerParaDrawing writes them for anchored
 * drawings only.
 */
export const wrapWords = words({
  none: WRAPPING_TYPE_NONE,
  square: WRAPPING_TYPE_SQUARE,
  through: WRAPPING_TYPE_THROUGH,
  tight: WRAPPING_TYPE_TIGHT,
  topAndBottom: WRAPPING_TYPE_TOP_AND_BOTTOM,
});

/** Drawings, in text and on slides. */
export const drawingWriting = methodsOf<WriterToJSON>()({
  // Gives undefined for a drawing without an object, and for one whose object has no JSON form, so
  // that no empty frame is written.
  SerParaDrawing(drawing: ParaDrawing): JsonObject | undefined {
    const { GraphicObj, Extent, Distance, EffectExtent, SizeRelH, SizeRelV } = drawing;
    const graphic = GraphicObj && this.SerGraphicObject(GraphicObj);
    if (!graphic) return undefined;
    // Distance and EffectExtent both have the sides L, T, R and B, so one helper converts both
    // through emu.
    const edges = ({ L, T, R, B }: typeof Distance): JsonObject => ({
      l: emu.write(L, this),
      t: emu.write(T, this),
      r: emu.write(R, this),
      b: emu.write(B, this),
    });
    // Position, wrapping and stacking go out for anchored drawings only. For an inline one the
    // condition below is false, and spreading false adds no keys.
    const isInline = drawing.DrawingType === drawing_Inline;
    // The order of the spreads counts, as a later key replaces an earlier one of the same name.
    // With graphic and type at the end, nothing that comes from nameRows or keptWith can displace
    // them.
    return {
      kind: isInline ? 'inline' : 'anchor',
      extent: { cx: emu.write(Extent.W, this), cy: emu.write(Extent.H, this) },
      effectExtent: edges(EffectExtent),
      dist: edges(Distance),
      ...(!isInline && {
        positionH: writePositionH(drawing.PositionH),
        positionV: writePositionV(drawing.PositionV),
        wrap: wrapWords.write(drawing.wrappingType, this),
        wrapPolygon: this.SerWrapPolygon(drawing.wrappingPolygon),
        behindDoc: drawing.behindDoc,
        allowOverlap: drawing.AllowOverlap,
        layoutInCell: drawing.LayoutInCell,
        wrapText: wrapSides.write(drawing.wrappingPolygon.wrapSide, this),
        relativeHeight: drawing.RelativeHeight,
      }),
      ...(SizeRelH && {
        sizeRelH: { relativeFrom: sizeFromH.write(SizeRelH.RelativeFrom, this), percent: SizeRelH.Percent },
      }),
      ...(SizeRelV && {
        sizeRelV: { relativeFrom: sizeFromV.write(SizeRelV.RelativeFrom, this), percent: SizeRelV.Percent },
      }),
      ...Object.fromEntries(nameRows.map((row) => [row.key, row.write(drawing.docPr, this)])),
      ...(drawing.Form && { form: true }),
      ...keptWith(drawing, this),
      graphic,
      type: 'paraDrawing',
    };
  },
  // The first point becomes the start and the others the lines drawn from it: points A, B, C give
  // start A and lineTo [B, C]. A polygon without points has no start and an empty lineTo.
  SerWrapPolygon({ edited, relativeArrPoints: [start, ...lineTo] }: CWrapPolygon): JsonObject {
    // Copies the two coordinates as they are; unlike the sizes of the drawing, they don't pass
    // through emu.
    const point = ({ x, y }: { x: number; y: number }): JsonObject => ({ x, y });
    return { ...(start && { start: point(start) }), lineTo: lineTo.map(point), edited };
  },

  /** What is kept of its file goes along with every object. */
  SerGraphicObject(object: CGraphicObjectBase): JsonObject | undefined {
    const node = this.writeObject(object);
    // A node with a record already holds the object whole, so the kept parts would only repeat it.
    // SmartArt is likewise left without them here.
    const isWhole = object instanceof SmartArt || (node && 'record' in node);
    // The id is spread last, so it wins over an id in the node. An undefined node is returned as
    // it is.
    return node && { ...node, ...(!isWhole && keptWith(object, this)), id: object.Id };
  },
  // The first test that fits decides, so the order matters. COleObject has to come before
  // CImageShape: SerOleObject itself treats the object as an image, and as a mere image it would
  // lose its data, its application and its equation.
  writeObject(object: CGraphicObjectBase): JsonObject | undefined {
    if (object instanceof CChartSpace) return this.SerChartSpace(object);
    if (object instanceof COleObject) return this.SerOleObject(object);
    if (object instanceof CImageShape) return this.SerImage(object);
    if (object instanceof CShape) return this.SerShape(object);
    if (object instanceof CGraphicFrame) return this.SerGraphicFrame(object);
    if (object instanceof SmartArt) return this.SerSmartArt(object);
    if (object instanceof CKeptFrame) return this.SerStoredObject(object, 'graphicFrame');
    if (object.getObjectType() === historyitem_type_SlicerView) return this.SerStoredObject(object, 'slicer');
    // Being a CGroupShape isn't enough; the type code must also be that of an ordinary group.
    // Other groups get undefined, so they vanish from a paragraph and leave null among the members
    // of a group.
    return object instanceof CGroupShape && object.getObjectType() === historyitem_type_GroupShape
      ? this.SerGroupShape(object)
      : undefined;
  },

  /** What this editor only keeps travels whole. */
  SerStoredObject(object: CGraphicObjectBase, type: string): JsonObject {
    const memory = new CMemory();
    // The memory is read on the next line, so embedPictures must have run the callback by the time
    // it returns. The writing has to stay inside the callback for the embedding to apply to it.
    embedPictures(() => pptx_content_writer.WriteDrawing(memory, object));
    return { record: toBase64(memory.GetData()), type };
  },

  // Text comes from textBoxContent if there is one, otherwise from txBody by way of SerTxPr; a
  // shape with neither has a content of null, so this key is there in each case.
  SerShape(shape: CShape): JsonObject {
    const type = shape.getObjectType();
    const { bWordShape, textBoxContent, txBody, txXfrm, style, bodyPr, nvSpPr, spPr, modelId } = shape;
    // A connector differs in two places only, the key of its non-visual properties and the type at
    // the end. Both depend on this one flag and have to agree.
    const isConnector = type === historyitem_type_Cnx;
    // bWordShape is tested against null, so false is written too, while an empty modelId is left
    // out. Missing locks are written as 0.
    return {
      ...(bWordShape !== null && { bWordShape }),
      extX: emu.write(shape.extX, this),
      extY: emu.write(shape.extY, this),
      ...(spPr && { spPr: shapeProperties.write(spPr, this) }),
      ...(style && { style: shapeStyle.write(style, this) }),
      ...(bodyPr && { bodyPr: bodyProperties.write(bodyPr, this) }),
      content: textBoxContent ? this.SerDocContent(textBoxContent) : txBody ? this.SerTxPr(txBody) : null,
      ...(modelId && { modelId }),
      ...(txXfrm && { txXfrm: transform.write(txXfrm, this) }),
      ...(nvSpPr && { [isConnector ? 'nvCxnSpPr' : 'nvSpPr']: writeNonVisual(nvSpPr, shape.locks ?? 0, type) }),
      type: isConnector ? 'connectShape' : 'shape',
    };
  },

  /** The text of a shape on a slide, and of parts of charts. */
  SerTxPr({ bodyPr, lstStyle, content }: CTextBody): JsonObject {
    // Carries no type of its own, since it stands inside the node of a shape or a chart.
    return {
      ...(bodyPr && { bodyPr: bodyProperties.write(bodyPr, this) }),
      ...(lstStyle && { lstStyle: listStyle.write(lstStyle, this) }),
      content: this.SerDocContent(content),
    };
  },

  // Also supplies the base of SerOleObject, so a key that is added here appears on embedded
  // objects as well.
  SerImage(image: CImageShape): JsonObject {
    const { blipFill: fill, nvPicPr, spPr, style } = image;
    return {
      extX: emu.write(image.extX, this),
      extY: emu.write(image.extY, this),
      ...(fill && { blipFill: blipFill.write(fill, this) }),
      ...(nvPicPr && { nvPicPr: writeNonVisual(nvPicPr, image.locks ?? 0, image.getObjectType()) }),
      ...(spPr && { spPr: shapeProperties.write(spPr, this) }),
      ...(style && { style: shapeStyle.write(style, this) }),
      type: 'image',
    };
  },

  SerOleObject(object: COleObject): JsonObject {
    const { m_aBinaryData: bytes, m_nPixWidth: width, m_nPixHeight: height, m_oMathObject: equation } = object;
    // Begins with the node of the image and ends with a type that replaces 'image'. Tests against
    // null let empty strings and zeros through. The two pixel sizes are written together or not at
    // all, and binary data only if there are bytes.
    return {
      ...this.SerImage(object),
      ...(object.m_sApplicationId !== null && { appId: object.m_sApplicationId }),
      ...(object.m_sData !== null && { data: object.m_sData }),
      ...(width !== null &&
        height !== null && { dxaOrig: pixels.write(width, this), dyaOrig: pixels.write(height, this) }),
      ...(object.m_sObjectFile !== null && { objFile: object.m_sObjectFile }),
      ...(object.m_nOleType !== null && { oleType: oleKinds.write(object.m_nOleType, this) }),
      ...(bytes.length > 0 && { binaryData: toBase64(bytes) }),
      ...(equation && { mathObj: this.SerParaMath(equation) }),
      drawAspect: oleAspects.write(object.m_nDrawAspect, this),
      type: 'oleObject',
    };
  },

  SerGroupShape(group: CGroupShape): JsonObject {
    const { spTree, spPr, nvGrpSpPr } = group;
    // A member without a JSON form leaves null in its place, so the others keep their positions in
    // the list.
    return {
      spTree: spTree.map((member) => this.SerGraphicObject(member) ?? null),
      ...(spPr && { spPr: shapeProperties.write(spPr, this) }),
      ...(nvGrpSpPr && { nvGrpSpPr: writeNonVisual(nvGrpSpPr, group.locks ?? 0, group.getObjectType()) }),
      type: 'groupShape',
    };
  },

  SerGraphicFrame(frame: CGraphicFrame): JsonObject {
    const { nvGraphicFramePr, spPr, graphicObject } = frame;
    // The table of the frame goes under graphic; a frame without one is written without this key.
    return {
      ...(nvGraphicFramePr && {
        nvGraphicFramePr: writeNonVisual(nvGraphicFramePr, frame.locks ?? 0, frame.getObjectType()),
      }),
      ...(spPr && { spPr: shapeProperties.write(spPr, this) }),
      ...(graphicObject && { graphic: this.SerDrawingTable(graphicObject) }),
      type: 'graphicFrame',
    };
  },
});
