/*
 * Paints PDF pages in layers and keeps the document's page records in step with its pages.
 * DrawPage first has drawSource lay down the bitmap of the source, the coloured rectangles and the
 * black areas, then lets the page draw its own drawings on top. The order of the layers decides
 * what is tinted, inverted or covered, so steps can't be swapped freely. Page sizes are in
 * millimetres, rectangles in points, and one scale turns the latter into pixels. Drawing on screen
 * also starts reading links, fields and letters, without waiting for them.
 */
import { methodsOf } from '../../common/base/methods.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import { placeDrawings } from '../../slide/model/presentationLayout.ts';
import type { Slide } from '../../slide/model/Slide.ts';
import type { ReadableText } from '../../word/document/documentReading.ts';
import { DocumentPage } from '../../word/document/layout/DocumentPage.ts';
import type { PdfRect } from '../library/types.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';
import { CPDFPage } from './CPDFPage.ts';

/**
 * The rgba colours let the letters below show through. The others are opaque: remark is multiplied
 * into the page, thing is drawn only as a thin line, and black has to cover.
 */
const colors = {
  field: 'rgba(70,120,255,0.12)',
  found: 'rgba(255,213,0,0.4)',
  current: 'rgba(255,128,0,0.5)',
  mark: 'rgba(200,30,30,0.3)',
  thing: 'rgb(200,30,30)',
  remark: 'rgb(255,225,60)',
  black: '#000000',
} as const;

/** In points. */
const lineUnderThings = 2;

/** The pages as they are seen: the library's picture of what was there, and over it the drawings. */
export const pdfPages = methodsOf<CPDFDoc>()({
  // Builds the records anew, so that Pages and pdfPages share their indexes.
  updatePages(): void {
    this.Pages = this.pdfPages.map((page, index) => {
      placeDrawings(page.cSld.spTree, index);
      const record = new DocumentPage();
      record.Width = page.width;
      record.Height = page.height;
      return record;
    });
    // With three slides a CurPage of 5 becomes 2; with none the outer Math.max keeps it at 0, not
    // -1.
    this.CurPage = Math.max(0, Math.min(this.CurPage, this.Slides.length - 1));
  },

  /** An empty page is as large as the current one. */
  createSlide(): Slide {
    const page = new CPDFPage();
    page.width = this.Width;
    page.height = this.Height;
    page.presentation = this;
    return page;
  },

  /** Shows a page of a file as it is now. Where nothing but white paper stood for it, it doesn't wait until it rests. */
  showSource(source: PdfSource, isFirst = false): void {
    for (const [index, page] of this.pdfPages.entries()) {
      // The loop goes on after a match, as several pages may show the same source. A page without
      // a source matches nothing.
      if (page.source?.file !== source.file || page.source.index !== source.index) continue;
      if (isFirst) this.DrawingDocument?.m_oWordControl.pictures.forget(index);
      this.Redraw(index, index);
    }
  },

  DrawPage(index: number, graphics: CGraphicsBase): void {
    const page = this.pdfPages[index];
    if (!page) return;
    // Other kinds of graphics get only the page's own drawings.
    if (graphics instanceof CGraphics) this.drawSource(page, index, graphics);
    page.draw(graphics);
  },

  /** Draws what people don't add themselves. */
  drawSource(page: CPDFPage, index: number, graphics: CGraphics): void {
    const { m_lWidthPix: width, m_lHeightPix: height, isDarkMode, part } = graphics;
    const isOnScreen = !graphics.isPrintMode && !graphics.IsThumbnail;
    const { source } = page;
    const bitmap =
      source && (part ? this.pictures?.find(source) : this.pictures?.get(source, { width, height }, isOnScreen));
    const context = graphics.pixelContext();
    // From here on coordinates are pixels of the whole page, even where the canvas holds just a
    // part of it.
    if (part) context.translate(-part.x, -part.y);
    if (bitmap) context.drawImage(bitmap, 0, 0, width, height);
    // The bitmap above was stretched to the whole page; a sharp picture of just this part covers
    // it as soon as there is one.
    if (source && part) {
      const { width: columns, height: rows } = context.canvas;
      const sharp = this.pictures?.get(source, { width, height, part: { x: part.x, y: part.y, columns, rows } }, true);
      if (sharp) context.drawImage(sharp, part.x, part.y);
    }
    // Pixels per point: a page 210 mm wide has about 595 points, so at 1190 pixels the scale is
    // about 2.
    const scale = width / (page.width / g_dKoef_pt_to_mm);
    const paint = (rects: readonly PdfRect[], color: string): void => {
      context.fillStyle = color;
      for (const [left, top, right, bottom] of rects)
        context.fillRect(left * scale, top * scale, (right - left) * scale, (bottom - top) * scale);
    };
    // As the file will show them.
    context.globalCompositeOperation = 'multiply';
    paint(
      this.addedRemarksOf(page).flatMap(({ rects }) => rects),
      colors.remark,
    );
    context.globalCompositeOperation = 'source-over';
    if (bitmap && isDarkMode) {
      // Light on dark.
      context.globalCompositeOperation = 'difference';
      // The difference from white inverts: 255 becomes 0 and 0 becomes 255. Remarks painted before
      // are inverted with the page; what is painted after this keeps its colours.
      context.fillStyle = '#ffffff';
      context.fillRect(0, 0, width, height);
      context.globalCompositeOperation = 'source-over';
    }
    if (isOnScreen) {
      if (source) {
        // This runs with each drawing on screen; loadLinks returns at once for a page it has
        // already asked about.
        this.loadLinks(source);
        void this.loadFieldsOf(source);
        this.loadLetters(source);
      }
      const fields = this.shownFieldsOfPage(index).filter((field) => this.canFill(field));
      paint(
        fields.map(({ record }) => record!.rect),
        colors.field,
      );
      for (const { rects, isCurrent } of this.search.rectsOf(page))
        paint(rects, isCurrent ? colors.current : colors.found);
      paint(this.markedRectsOf(index), colors.mark);
      // The words below stay.
      const things = this.markedRectsOf(index, true);
      // Only the lowest two points are painted: [10, 20, 50, 32] becomes [10, 30, 50, 32].
      paint(
        things.map(([left, , right, bottom]) => [left, bottom - lineUnderThings, right, bottom]),
        colors.thing,
      );
    }
    // Their letters are still below, with soft edges.
    const dot = 1 / scale;
    // Each side grows by one pixel, half a point at a scale of 2. This stands outside the check
    // for the screen, so prints and thumbnails are covered, too.
    paint(
      this.blackRectsOf(index).map(([left, top, right, bottom]) => [left - dot, top - dot, right + dot, bottom + dot]),
      colors.black,
    );
    // Takes the shift back before the page draws its own drawings.
    if (part) context.translate(part.x, part.y);
    graphics.forgetStyles();
  },

  // Texts

  /** Who doesn't see the page has its text read; of one with something black on it, only what people have added. */
  getReadableTexts(index: number): ReadableText[] {
    const page = this.pdfPages[index];
    const added = CPresentation.prototype.getReadableTexts.call(this, index);
    if (!page?.source || this.blackRectsOf(index).length) return added;
    const text = this.knownText(page.source).trim();
    // Starts the reading but doesn't wait: this call still answers with the added texts alone.
    if (!text) void this.getPageText(page.source);
    const box = { x: 0, y: 0, w: page.width, h: page.height };
    return text ? [{ id: page.GetId(), text, level: null, box, enter: () => this.showSlide(index) }, ...added] : added;
  },
});
