/*
 * Gives the pages of PDF files their own subclasses of the common drawings. Loading the module has
 * lasting effects: the loop at its end adds the shared methods to each class and registers it
 * under its type number, in place of the common one. Shapes can also carry a form field, whose
 * storage, copying and setter all come from one table.
 */
import { historyitem_PdfShape_FormField } from '../../common/base/codes/historyItems.ts';
import {
  historyitem_type_ChartSpace,
  historyitem_type_Cnx,
  historyitem_type_GraphicFrame,
  historyitem_type_GroupShape,
  historyitem_type_ImageShape,
  historyitem_type_Shape,
  historyitem_type_SmartArt,
} from '../../common/base/codes/objectTypes.ts';
import { replaceObjectClass } from '../../common/base/ids/objectClasses.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { json } from '../../common/base/records/kinds.ts';
import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { RecordedFields, type RecordedMembers, recorded } from '../../common/format/base/recordedFields.ts';
import { CMatrix } from '../../common/graphics/CMatrix.ts';
import { CConnectionShape } from '../../common/shapes/objects/CConnectionShape.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { textsOf } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CCopyObjectProperties, DrawingRenderer } from '../../common/shapes/objects/types.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import type { CMouseEventHandler } from '../../common/view/pointer/mouse.ts';
import { selectionflag_Numbering } from '../../word/document/elementTypes.ts';
import type { NewField } from '../library/types.ts';
import { pdfDrawing } from './pdfDrawing.ts';

// The drawings of PDF files: those of slides, which know the file and the page that they stand on.

const groups = [pdfDrawing] as const;
/**
 * The interfaces below merge with the classes of the same name and tell the type checker of
 * methods that are added only at run time. Both sides use `groups`, so a group added there reaches
 * both.
 */
type PdfDrawing = MethodsIn<typeof groups>;

/** Fonts that only the theme knows. */
const themeFonts = ['+mj-lt', '+mn-lt', '+mj-ea', '+mn-ea', '+mj-cs', '+mn-cs'];

/**
 * One entry describes a member fully: the number of its change in the history and the form in
 * which it is kept.
 */
const ownTable = {
  /** The shape is a place to fill in: the file gets a field there. */
  formField: recorded(historyitem_PdfShape_FormField, json<NewField>()),
};
const ownFields = new RecordedFields(ownTable);

export interface CPdfShape extends PdfDrawing, RecordedMembers<typeof ownTable> {}
export class CPdfShape extends CShape {
  constructor() {
    super();
    // `formFieldsOn` compares with null, so a new shape must start with null and not with
    // undefined.
    ownFields.unset(this);
  }

  override fillObject(copy: CShape, options?: CCopyObjectProperties): void {
    super.fillObject(copy, options);
    // Without this, a duplicate of a field would be a plain box.
    ownFields.copy(this, copy);
  }

  /** On paper, a field doesn't say what it is called. */
  override draw(graphics: DrawingRenderer): void {
    // The label that `labelField` wrote is text of the shape, so drawing just the outline leaves
    // it out.
    if (this.formField && graphics.isPrintMode) this.drawOutline(graphics);
    else super.draw(graphics);
  }

  /** Shows the cursor or what is selected of the text. */
  updateSelectionState(): void {
    const view = this.GetDocument()?.DrawingDocument;
    if (!view) return;
    const content = this.getDocContent();
    // Without a text there is nothing to place a cursor in: the transform is reset and the cursor
    // hidden.
    if (!content) {
      view.UpdateTargetTransform(new CMatrix());
      view.TargetEnd();
      return;
    }
    view.UpdateTargetTransform(this.transformText?.CreateDublicate() ?? null);
    if (content.IsSelectionUse()) {
      const { Flag, Start } = content.Selection;
      // A selected numbering counts as a selection even if the content calls it empty. What is
      // selected takes the place of the cursor.
      if (Flag === selectionflag_Numbering || !content.IsSelectionEmpty()) {
        view.TargetEnd();
        return;
      }
      // An empty selection is dropped so that the cursor can show, but not while `Start` is set.
      if (!Start) content.RemoveSelection();
    }
    // The position is worked out before the cursor appears, or it could show at an old place.
    content.RecalculateCurPos();
    view.TargetStart(true);
  }
}

export interface CPdfImage extends PdfDrawing {}
export class CPdfImage extends CImageShape {}

export interface CPdfConnectionShape extends PdfDrawing {}
export class CPdfConnectionShape extends CConnectionShape {}

export interface CPdfChartSpace extends PdfDrawing {}
export class CPdfChartSpace extends CChartSpace {}

export interface CPdfSmartArt extends PdfDrawing {}
export class CPdfSmartArt extends SmartArt {}

export interface CPdfGraphicFrame extends PdfDrawing {}
export class CPdfGraphicFrame extends CGraphicFrame {
  /** Hands a press to the drawings of the page under it, from a point of the window. False beside the pages. */
  onMouseDown(x: number, y: number, event: CMouseEventHandler): boolean | undefined {
    const document = this.GetDocument();
    // Set before the test below, so it holds for a press beside the pages as well.
    this.selectStartPage = this.GetPage();
    const place = document?.Viewer.getPageByCoords2(x, y);
    if (!place) return false;
    // A place can only have come from a document, so there is one here.
    document!.pressDrawings(event, place.x, place.y, place.index);
    return undefined;
  }
}

export interface CPdfGroupShape extends PdfDrawing {}
export class CPdfGroupShape extends CGroupShape {
  /** A double click selects all of a text. */
  onMouseUp(_x: number, _y: number, event: CMouseEventHandler): void {
    const document = this.GetDocument();
    const text = document?.targetContent;
    this.selectStartPage = this.GetPage();
    if (!text) return;
    // Comes before the test for emptiness: a double click in a text without content still selects
    // nothing, and that selection is removed. Otherwise the cursor is hidden.
    if (event.ClickCount === 2) text.SelectAll();
    if (text.IsSelectionEmpty()) text.RemoveSelection();
    else document.DrawingDocument?.TargetEnd();
  }

  /** The names of the fonts that the texts of all members use. */
  GetAllFonts(fontMap: Record<string, unknown> = {}): Record<string, unknown> {
    // Paragraphs and their runs are both asked, as a run can have another font than its paragraph.
    for (const text of textsOf([this as CGraphicObjectBase]))
      for (const paragraph of text.GetAllParagraphs({ All: true })) {
        paragraph.Get_CompiledPr2(false).TextPr.Document_Get_AllFontNames(fontMap);
        paragraph.CheckRunContent((run) => {
          run.Get_CompiledPr(false).Document_Get_AllFontNames(fontMap);
          return false;
        });
      }
    // Names such as '+mj-lt' point to a font of the theme and are no fonts themselves. They also
    // go if the caller's map had them before.
    for (const name of themeFonts) delete fontMap[name];
    return fontMap;
  }
}

// Puts `setFormField` on the prototype, which `labelField` and the reading of copied fields call.
ownFields.addSetters(CPdfShape.prototype);

const kinds = [
  [historyitem_type_Shape, CPdfShape],
  [historyitem_type_ImageShape, CPdfImage],
  [historyitem_type_Cnx, CPdfConnectionShape],
  [historyitem_type_ChartSpace, CPdfChartSpace],
  [historyitem_type_SmartArt, CPdfSmartArt],
  [historyitem_type_GraphicFrame, CPdfGraphicFrame],
  [historyitem_type_GroupShape, CPdfGroupShape],
] as const;

// Whatever makes a drawing in this editor makes one of these.
for (const [type, Kind] of kinds) {
  addMethods(Kind, groups);
  replaceObjectClass(type, () => new Kind());
}
