/*
 * Builds live drawing objects from JSON, as methods that work on a `ReaderFromJSON` and share its
 * maps and lists. `ParaDrawingFromJSON` makes the frame in the text and has `GraphicObjFromJSON`
 * make the object in it, either from a stored binary record or with the builder for its `type`;
 * groups call the same method for their members. On the way, objects are entered under their JSON
 * id and their shape number, and connectors are put in a queue. `joinConnectors` has to run last,
 * because it finds the ends of connectors through these entries.
 */
import { fromBase64 } from '../../../common/base/codecs/plainBase64.ts';
import { drawing_Anchor, drawing_Inline } from '../../../common/base/codes/binary/documentDrawings.ts';
import { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { UniNvPr } from '../../../common/format/shape/nonVisual.ts';
import { BinaryPPTYLoader } from '../../../common/shapes/binary/BinaryPPTYLoader.ts';
import { pptx_content_loader } from '../../../common/shapes/binary/pptx_content_loader.ts';
import { CConnectionShape } from '../../../common/shapes/objects/CConnectionShape.ts';
import { CGraphicFrame } from '../../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../../common/shapes/objects/CImageShape.ts';
import { COleObject } from '../../../common/shapes/objects/COleObject.ts';
import { CShape } from '../../../common/shapes/objects/CShape.ts';
import { CTextBody } from '../../../common/shapes/objects/text/CTextBody.ts';
import { CPolygonPoint, type CWrapPolygon } from '../../../word/drawing/CWrapPolygon.ts';
import { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import type { Paragraph } from '../../../word/paragraph/Paragraph.ts';
import { emu, flag, isObject, type JsonObject, keptRow, listOf, number, objectOf, text } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import { oleAspects, oleKinds, pixels } from './embeddedObjects.ts';
import { blipFill } from './fills.ts';
import { listStyle } from './listStyle.ts';
import { nameRows, readNonVisual } from './nonVisual.ts';
import { readPositionH, readPositionV, sizeFromH, sizeFromV } from './places.ts';
import { bodyProperties, shapeProperties, shapeStyle, transform } from './shapeProperties.ts';
import { wrapSides, wrapWords } from './writeDrawings.ts';

export const drawingReading = methodsOf<ReaderFromJSON>()({
  // Gives null when no object can be made, so no drawing without content gets into the text.
  // Lengths that are missing count as 0.
  ParaDrawingFromJSON(json: unknown, paragraph: Paragraph): ParaDrawing | null {
    const given = objectOf(json);
    const { cx, cy } = objectOf(given['extent']);
    const [width, height] = [emu.read(cx, this) ?? 0, emu.read(cy, this) ?? 0];
    const drawing = new ParaDrawing(width, height, null, this.document.DrawingDocument, null, paragraph);
    // The result is only tested here, as the builders connect the object with `drawing` through
    // `attach`.
    if (!this.GraphicObjFromJSON(given['graphic'], drawing)) return null;
    // The order left, top, right, bottom matters, because the result is spread into the arguments
    // of the setters. A missing side is 0.
    const edges = (key: string): [number, number, number, number] => {
      const parts = objectOf(given[key]);
      return ['l', 't', 'r', 'b'].map((side) => emu.read(parts[side], this) ?? 0) as [number, number, number, number];
    };
    drawing.setExtent(width, height);
    drawing.setEffectExtent(...edges('effectExtent'));
    drawing.Set_Distance(...edges('dist'));
    // Anything but `anchor` is inline, a missing kind too, and then the keys for position,
    // wrapping and stacking are not read.
    const isInline = given['kind'] !== 'anchor';
    drawing.Set_DrawingType(isInline ? drawing_Inline : drawing_Anchor);
    if (!isInline) {
      const { RelativeFrom: h, Align: isAlignedH, Value: x, Percent: isPartH } = readPositionH(given['positionH']);
      const { RelativeFrom: v, Align: isAlignedV, Value: y, Percent: isPartV } = readPositionV(given['positionV']);
      // An unreadable relation keeps the one that the new drawing has already, and an unreadable
      // value becomes 0.
      drawing.Set_PositionH(h ?? drawing.PositionH.RelativeFrom, isAlignedH ?? false, x ?? 0, isPartH);
      drawing.Set_PositionV(v ?? drawing.PositionV.RelativeFrom, isAlignedV ?? false, y ?? 0, isPartV);
      const wrap = wrapWords.read(given['wrap'], this);
      // The comparison with `undefined` lets a code of 0 through, which a plain truth test would
      // drop.
      if (wrap !== undefined) drawing.Set_WrappingType(wrap);
      const side = wrapSides.read(given['wrapText'], this);
      if (side !== undefined) drawing.wrappingPolygon.setWrapSide(side);
      if (isObject(given['wrapPolygon'])) this.WrappingPolygonFromJSON(given['wrapPolygon'], drawing.wrappingPolygon);
      drawing.Set_BehindDoc(flag.read(given['behindDoc'], this) ?? false);
      // A missing key means that overlapping is allowed, and the same default holds for the layout
      // in cells below.
      drawing.Set_AllowOverlap(flag.read(given['allowOverlap'], this) ?? true);
      drawing.Set_LayoutInCell(flag.read(given['layoutInCell'], this) ?? true);
      drawing.Set_RelativeHeight(number.read(given['relativeHeight'], this) ?? 0);
    }
    // Both parts are needed. As the two codecs fall back to the page, `{ percent: 50 }` gives 50
    // of the page, while an entry without a percentage gives null.
    const size = (key: string, from: typeof sizeFromH): { RelativeFrom: number; Percent: number } | null => {
      const { relativeFrom, percent } = objectOf(given[key]);
      const [place, part] = [from.read(relativeFrom, this), number.read(percent, this)];
      return place === undefined || part === undefined ? null : { RelativeFrom: place, Percent: part };
    };
    drawing.SetSizeRelH(size('sizeRelH', sizeFromH));
    drawing.SetSizeRelV(size('sizeRelV', sizeFromV));
    // The rows fill the `docPr` that the drawing has already, and since `nameRows` has no row for
    // the number, its id stays.
    for (const row of nameRows) row.read(given[row.key], drawing.docPr, this);
    if (given['form'] === true) drawing.SetForm(true);
    keptRow.read(given['kept'], drawing, this);
    return drawing;
  },
  // `start` becomes the first point and those of `lineTo` follow, so a start and two further
  // points give a list of three. Coordinates are plain numbers here, not lengths to convert, and a
  // missing one is 0.
  WrappingPolygonFromJSON(json: unknown, polygon: CWrapPolygon): void {
    const { start, lineTo, edited } = objectOf(json);
    const points = [...(isObject(start) ? [start] : []), ...listOf(lineTo)].map((one) => {
      const { x, y } = objectOf(one);
      return Object.assign(new CPolygonPoint(), { x: number.read(x, this) ?? 0, y: number.read(y, this) ?? 0 });
    });
    polygon.setEdited(edited === true);
    polygon.setArrRelPoints(points);
  },

  /** Null for an object of no known kind. */
  GraphicObjFromJSON(json: unknown, parent: ParaDrawing | null = null): CGraphicObjectBase | null {
    const given = objectOf(json);
    // A `record` goes before the `type`: the object then comes from the stored bytes, and the keys
    // that describe its shape are not looked at.
    const object =
      given['record'] === undefined ? this.makeObject(given, parent) : this.StoredObjectFromJSON(given, parent);
    if (object && given['type'] !== 'smartArt') keptRow.read(given['kept'], object, this);
    const id = text.read(given['id'], this);
    // The entry is made even for null. `joinConnectors` then passes over it and tries the shape
    // number.
    if (id !== undefined) this.drawingsMap.set(id, object);
    return object;
  },

  makeObject(json: JsonObject, parent: ParaDrawing | null): CGraphicObjectBase | null {
    switch (json['type']) {
      // Both types share a builder, which looks at `type` again to choose the class.
      case 'shape':
      case 'connectShape':
        return this.ShapeFromJSON(json, parent);
      case 'image':
        return this.ImageFromJSON(json, parent);
      case 'oleObject':
        return this.OleObjectFromJSON(json, parent);
      case 'chartSpace':
        return this.ChartSpaceFromJSON(json, parent);
      case 'smartArt':
        return this.SmartArtFromJSON(json, parent);
      case 'groupShape':
      // Files bring such canvases as groups.
      case 'lockedCanvas':
        return this.GroupShapeFromJSON(json, parent);
      case 'graphicFrame':
        return this.GraphicFrameFromJSON(json);
      default:
        return null;
    }
  },

  /** The drawing in the text holds the object, and the object knows it. */
  attach(object: CGraphicObjectBase, parent: ParaDrawing | null): void {
    // Members of a group come without a drawing; they are tied to their group by `setGroup`
    // instead.
    if (!parent) return;
    object.setParent(parent);
    parent.Set_GraphicObject(object);
  },

  // Gives null if the record yields no bytes. The object is read by the binary loader, so only its
  // pictures need work here.
  StoredObjectFromJSON(json: unknown, parent: ParaDrawing | null): CGraphicObjectBase | null {
    const record = fromBase64(String(objectOf(json)['record']));
    if (!record?.length) return null;
    const loader = new BinaryPPTYLoader();
    // The reader is shared state. The own loader takes its place for one call, and the former one
    // has to be put back, or later reading would go through this loader.
    const before = pptx_content_loader.Reader;
    pptx_content_loader.Reader = loader;
    // This has to come before the reading and `End_UseFullUrl` after it, since the latter hands
    // out the images met in between.
    loader.Start_UseFullUrl();
    const object = pptx_content_loader.ReadGraphicObject(new FT_Stream2(record, record.length));
    pptx_content_loader.Reader = before;
    // Each image gets the id under which this document keeps the picture. If it can't be kept, the
    // image stays with the address that it has.
    for (const image of loader.End_UseFullUrl()) {
      const id = this.keepPicture(image.Url);
      if (id) image.SetUrl(id);
    }
    if (object) this.attach(object, parent);
    return object;
  },

  /** What all objects have in common. */
  fillObject(
    object: CGraphicObjectBase,
    json: unknown,
    nonVisualKey: string,
    setNonVisual: (own: UniNvPr) => void,
  ): void {
    const given = objectOf(json);
    const own = readNonVisual(given[nonVisualKey]);
    if (own) {
      // The caller passes the setter, because each kind of object stores these properties through
      // a method of its own.
      setNonVisual(own);
      const id = own.cNvPr?.id;
      // A number of 0 is entered too, since only null and undefined are left out. If a number
      // occurs twice, the later object takes over the entry.
      if (id !== null && id !== undefined) this.map_shapes_by_id.set(id, object);
    }
    const properties = shapeProperties.read(given['spPr'], this);
    if (properties) {
      object.setSpPr(properties);
      properties.setParent(object);
    }
    object.setBDeleted(false);
    // The locks are read together with the non-visual properties but are also set on the object
    // itself. Here 0 means that none were given.
    if (own?.locks) object.setLocks(own.locks);
  },

  ShapeFromJSON(json: unknown, parent: ParaDrawing | null = null): CShape {
    const given = objectOf(json);
    const isConnector = given['type'] !== 'shape';
    const shape = isConnector ? new CConnectionShape() : new CShape();
    this.attach(shape, parent);
    const isWordShape = flag.read(given['bWordShape'], this);
    if (isWordShape !== undefined) shape.setWordShape(isWordShape);
    // A plain shape can carry the properties of a connector, as `writeNonVisual` notes for texts.
    // Without an object under `nvSpPr`, they are therefore read from `nvCxnSpPr`, which a real
    // connector uses anyway.
    const isPlain = !isConnector && isObject(given['nvSpPr']);
    this.fillObject(shape, given, isPlain ? 'nvSpPr' : 'nvCxnSpPr', (own) => shape.setNvSpPr(own));
    const [style, bodyPr] = [shapeStyle.read(given['style'], this), bodyProperties.read(given['bodyPr'], this)];
    if (style) shape.setStyle(style);
    if (bodyPr) shape.setBodyPr(bodyPr);
    const { content } = given;
    // Content of the type `docContent` is text of a document and goes into the text box; any other
    // object is read as the text body of a drawing. Without an object, no text is set.
    if (objectOf(content)['type'] === 'docContent') shape.setTextBoxContent(this.DocContentFromJSON(content, shape));
    else if (isObject(content)) shape.setTxBody(this.TxPrFromJSON(content, shape));
    shape.setModelId(text.read(given['modelId'], this) ?? null);
    const frame = transform.read(given['txXfrm'], this);
    if (frame) shape.setTxXfrm(frame);
    // This catches plain shapes with connector ends as well as real connectors. The ends still
    // hold the ids from the JSON at this point.
    if (shape.nvSpPr?.nvUniSpPr) this.AddConnectedObject(shape);
    return shape;
  },

  TxPrFromJSON(json: unknown, parent: object | null): CTextBody {
    const { bodyPr, lstStyle, content } = objectOf(json);
    const body = new CTextBody();
    body.setParent(parent);
    const properties = bodyProperties.read(bodyPr, this);
    if (properties) body.setBodyPr(properties);
    const style = listStyle.read(lstStyle, this);
    if (style) body.setLstStyle(style);
    // The body is passed on to the reading of its content, so it has to exist and know its parent
    // by now.
    body.setContent(this.DrawingDocContentFromJSON(content, body));
    return body;
  },

  ImageFromJSON(json: unknown, parent: ParaDrawing | null = null): CImageShape {
    return this.fillImage(new CImageShape(), json, parent);
  },
  // Takes the new object from the caller and gives the same one back, so that pictures and OLE
  // objects share these steps and keep their own types.
  fillImage<T extends CImageShape>(image: T, json: unknown, parent: ParaDrawing | null): T {
    const given = objectOf(json);
    this.attach(image, parent);
    const fill = blipFill.read(given['blipFill'], this);
    if (fill) image.setBlipFill(fill);
    this.fillObject(image, given, 'nvPicPr', (own) => image.setNvPicPr(own));
    const style = shapeStyle.read(given['style'], this);
    if (style) image.setStyle(style);
    return image;
  },
  OleObjectFromJSON(json: unknown, parent: ParaDrawing | null = null): COleObject {
    const given = objectOf(json);
    const object = this.fillImage(new COleObject(), given, parent);
    const said = (key: string): string | null => text.read(given[key], this) ?? null;
    const bytes = fromBase64(said('binaryData') ?? '');
    const [width, height] = ['dxaOrig', 'dyaOrig'].map((key) => pixels.read(given[key], this) ?? 0) as [number, number];
    object.setApplicationId(said('appId'));
    object.setData(said('data'));
    object.setObjectFile(said('objFile'));
    // A word that can't be read leaves the type of the new object as it is; the aspect below works
    // alike.
    object.setOleType(oleKinds.read(given['oleType'], this) ?? object.m_nOleType);
    object.setDrawAspect(oleAspects.read(given['drawAspect'], this) ?? object.m_nDrawAspect);
    if (bytes?.length) object.setBinaryData(bytes);
    // A missing size counts as 0, so one of the two alone sets nothing.
    if (width > 0 && height > 0) object.setPixSizes(width, height);
    if (isObject(given['mathObj'])) object.setMathObject(this.ParaMathFromJSON(given['mathObj']));
    return object;
  },

  GroupShapeFromJSON(json: unknown, parent: ParaDrawing | null = null): CGroupShape {
    const given = objectOf(json);
    const group = new CGroupShape();
    this.attach(group, parent);
    // Members are read without a drawing, as the group is their owner. One that can't be read is
    // skipped, and adding at the current length keeps the others in order and without gaps.
    for (const one of listOf(given['spTree'])) {
      const member = this.GraphicObjFromJSON(one);
      if (!member) continue;
      group.addToSpTree(group.spTree.length, member);
      member.setGroup(group);
    }
    this.fillObject(group, given, 'nvGrpSpPr', (own) => group.setNvGrpSpPr(own));
    return group;
  },

  GraphicFrameFromJSON(json: unknown): CGraphicFrame {
    const given = objectOf(json);
    const frame = new CGraphicFrame();
    this.fillObject(frame, given, 'nvGraphicFramePr', (own) => frame.setNvGraphicFramePr(own));
    // A graphic that is no object leaves the frame empty, but the frame is still returned.
    if (isObject(given['graphic'])) frame.setGraphicObject(this.DrawingTableFromJSON(given['graphic'], frame));
    return frame;
  },

  /** Connectors are joined once everything that they lead to is there. */
  AddConnectedObject(connector: CShape): void {
    this.oConnectedObjects.push(connector);
  },
  joinConnectors(): void {
    // `splice(0)` empties the queue while handing it over. A second run must not meet the same
    // connectors, because their ends hold new ids by then, which these maps don't know as keys.
    for (const connector of this.oConnectedObjects.splice(0)) {
      const ends = connector.nvSpPr?.nvUniSpPr;
      if (!ends) continue;
      // Both ids are looked up from the unchanged `ends` and stored in a duplicate, which then
      // goes in through the setter.
      const joined = ends.createDuplicate();
      // The id from the JSON is tried first, then the shape number: if "7" has no object in
      // `drawingsMap`, 7 is looked up in `map_shapes_by_id`. An end found in neither map gets no
      // id.
      const idOf = (end: string | undefined): string | undefined =>
        end ? (this.drawingsMap.get(end) ?? this.map_shapes_by_id.get(Number(end)))?.Id : undefined;
      joined.stCnxId = idOf(ends.stCnxId);
      joined.endCnxId = idOf(ends.endCnxId);
      connector.nvSpPr!.setUniSpPr(joined);
    }
  },
});
