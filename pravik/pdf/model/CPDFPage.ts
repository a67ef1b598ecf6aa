import { historyitem_type_Pdf_Page } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import { Slide } from '../../slide/model/Slide.ts';
import type { CPdfAnnot } from '../annotations/CPdfAnnot.ts';
import { FigureMarks } from '../annotations/FigureMarks.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';

/** The number of the file that was opened. */
export const ownFile = 0;

/** A page of a PDF file. What was on it stays in the file; the drawings are those that people have added. */
export class CPDFPage extends Slide {
  /** Where its content is; null for a page that was empty from the start. */
  source: PdfSource | null = null;
  /** In millimetres, as it is seen. */
  width = 210;
  height = 297;

  constructor() {
    super();
    this.graphicObjects.marks.add(new FigureMarks(this));
  }

  /** The figures that notes have drawn on it. */
  getFigures(): readonly CPdfAnnot[] {
    const { presentation, source } = this;
    if (!presentation || !source) return [];
    return (presentation as CPDFDoc).annots.filter(
      (annot) => annot.source?.file === source.file && annot.source.index === source.index,
    );
  }

  override getObjectType(): number {
    return historyitem_type_Pdf_Page;
  }

  /** The place that the page had in the opened file. */
  get originIndex(): number | undefined {
    return this.source?.file === ownFile ? this.source.index : undefined;
  }

  override getSize(): { width: number; height: number } {
    return { width: this.width, height: this.height };
  }

  override canEdit(): boolean {
    return this.presentation?.CanPerformAction() === true;
  }

  override getParentObjects(): ParentObjects {
    return { theme: this.presentation?.theme ?? null, slide: this, layout: null, master: null };
  }

  override fillObject(copy: this): void {
    copy.source = this.source;
    copy.width = this.width;
    copy.height = this.height;
    super.fillObject(copy);
    // What is black here is black in the copy.
    (this.presentation as CPDFDoc | null)?.copyRedacts(this, copy);
    (this.presentation as CPDFDoc | null)?.copyRemarks(this, copy);
  }

  /** Paints the drawings. */
  override draw(graphics: CGraphicsBase, _width = this.width, height = this.height): void {
    graphics.band ??= { top: 0, bottom: height };
    this.drawDrawings(graphics, true);
  }
}
registerObjectClass(historyitem_type_Pdf_Page, () => new CPDFPage());
